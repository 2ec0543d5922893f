/*
 * Carries text, named blocks of bytes and XML documents to and from the clipboard of the desktop.
 * Documents pass through a memory stream and then take the same way as data blocks. What is read
 * goes through `Require`, which turns a missing value into an exception.
 */
#include "gui/window/clipboard.h"

#include <algorithm>
#include <string>

#include "gui/window/windows.h"
#include "io/files/memory_stream.h"
#include "io/xml/xml_item.h"
#include "platform/desktop.h"
#include "text/exception.h"
#include "text/translation.h"

namespace {

plat::Desktop& GetDesktop() {
  if (!YWindows::GetInstance()) throw YException(Translate("Error opening system clipboard. "));
  return YWindows::GetInstance()->GetWindowSystem().GetDesktop();
}

template <class Value>
Value Require(std::optional<Value> value) {
  // Only a missing value throws. An empty text or block that is there passes.
  if (!value) throw YException(Translate("No data present in clipboard. "));
  return *std::move(value);
}

}  // namespace

void YClipboard::SetString(const YString& text) {
  GetDesktop().CopyText(text.ToStdWide());
}

YString YClipboard::GetString() {
  const std::u16string text = Require(GetDesktop().PasteText());
  // The text ends at its first null character: "ab\0c" gives "ab". Without one, `find` returns
  // `npos` and `substr` keeps it all.
  return YString::FromWide(std::u16string_view(text).substr(0, text.find(u'\0')));
}

void YClipboard::SetData(const YString& format, const YDataBlock& data) {
  if (data.Size() == 0) return;
  const auto bytes = std::as_bytes(data.Bytes());
  GetDesktop().Copy(format.ToStdString(), {bytes.begin(), bytes.end()});
}

YDataBlock YClipboard::GetData(const YString& format) {
  const plat::Bytes bytes = Require(GetDesktop().Paste(format.ToStdString()));
  std::vector<uint8_t> data(bytes.size());
  std::ranges::transform(bytes, data.begin(), std::to_integer<uint8_t>);
  return YDataBlock(std::move(data));
}

void YClipboard::SetDocument(const YString& format, const YXMLItem& document) {
  YMemoryStream stream;
  document.SaveToStream(stream);
  SetData(format, stream.GetDataBlock());
}

void YClipboard::GetDocument(const YString& format, YXMLItem& document) {
  YMemoryStream stream(GetData(format));
  document.LoadFromStream(stream);
}
