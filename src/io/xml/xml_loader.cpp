/*
 * Reads documents from plain or compressed streams into an element and the tree below it. Every
 * way in ends in Load, which empties the element and lets YXMLParser turn the tags and texts
 * reported by the markup parser into child elements. Compressed input passes through Unpacker,
 * which inflates it and charges each read to an allowance. The caller owns that allowance, so it
 * can tell an exceeded limit from other errors after an exception.
 */
#include <algorithm>
#include <string_view>

#include "io/files/file_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/markup_parser.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace YLibraryInternals {

/// Builds the tree of a document below its root.
class YXMLParser : public YMLParser {
 public:
  explicit YXMLParser(YXMLItem& root) : root_(root) {}

  /// Whether the root was closed.
  bool IsComplete() const { return complete_; }

 protected:
  bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override {
    if (closing) return CloseElement(name);
    // The first element does not create a child but becomes the root that was passed in.
    if (current_) {
      // The root is at depth 0, so depths up to YXMLMostLevels - 1 are accepted.
      if (++depth_ >= YXMLMostLevels) YThrowInvalidContents("Too many nested elements.");
      current_ = &current_->AddSubItem(name);
    } else {
      current_ = &root_;
      root_.SetName(name);
    }
    current_->TakeAttributes(attributes);
    return false;
  }

  // Control characters count as blanks at both ends, but inner ones stay. Blank text is dropped
  // before the check for an open element, so line breaks ahead of the root are no error. Pieces
  // between child elements are joined by AddText.
  bool OnText(std::u16string_view text) override {
    while (!text.empty() && text.front() <= u' ') text.remove_prefix(1);
    while (!text.empty() && text.back() <= u' ') text.remove_suffix(1);
    if (text.empty()) return false;
    if (!current_) throw YException(Translate("Text outside of any element."));
    current_->AddText(YString::FromWide(text));
    return false;
  }

 private:
  bool CloseElement(const YString& name) {
    // The exact comparison comes first and settles the usual case; `<a>` may also be closed by
    // `</A>`.
    if (!current_ || !(name == current_->GetName() || name.EqualsNoCase(current_->GetName()))) {
      YThrowInvalidContents("Invalid closing element name.");
    }
    // Only the closing tag of the root returns true; every other event returns false.
    if (current_ == &root_) return complete_ = true;
    current_ = current_->GetParent();
    --depth_;
    return false;
  }

  YXMLItem& root_;
  YXMLItem* current_ = nullptr;
  int depth_ = 0;
  bool complete_ = false;
};

}  // namespace YLibraryInternals

namespace {

/// The text of a compressed document, as far as it is allowed.
class Unpacker : public YStream {
 public:
  Unpacker(YStream& packed, YXMLAllowance& allowance)
      : inflater_(packed, false), allowance_(allowance) {}

  int64_t Read(void* buffer, int64_t count) override {
    const int64_t read = inflater_.Read(buffer, count);
    const std::string_view text(static_cast<const char*>(buffer), static_cast<size_t>(read));
    // The limit is checked after the read, so it can be passed by one buffer at most before the
    // exception.
    allowance_.bytes -= read;
    // Parts are estimated from the raw bytes, before any parsing: `<a b="1"></a>` costs three, two
    // for its tags and one for the equals sign.
    allowance_.parts -= std::ranges::count(text, '<') + std::ranges::count(text, '=');
    if (allowance_.IsExceeded()) YThrowInvalidContents("It is too large.");
    return read;
  }

 private:
  YZLibStream inflater_;
  YXMLAllowance& allowance_;
};

}  // namespace

bool YXMLItem::Load(YStream& stream, bool whole) {
  ClearAttributes();
  ClearSubItems();
  SetText({});
  YTextReader reader(stream, "utf-8", 16 * 1024);
  YMLSource source(reader);
  YLibraryInternals::YXMLParser parser(*this);
  if (!parser.Parse(source)) return false;
  // The old name was not cleared above, so this only strikes an element that had no name before.
  if (name_.IsEmpty()) throw YException(Translate("The XML does not contain any elements."));
  if (whole && !parser.IsComplete()) YThrowInvalidContents("The document breaks off.");
  return true;
}

bool YXMLItem::LoadFromStream(YStream& stream) {
  return Load(stream, false);
}

bool YXMLItem::LoadWholeFile(const YString& path) {
  YStdFileStream file(path, YOpenRead);
  return LoadWholeStream(file);
}

void YXMLItem::LoadFromFile(const YString& path) {
  YStdFileStream file(path, YOpenRead);
  LoadFromStream(file);
}

void YXMLItem::LoadFromCompressed(YStream& stream) {
  const int64_t start = stream.GetPosition();
  YXMLAllowance allowance;
  try {
    Unpacker unpacker(stream, allowance);
    // Input that yields only blanks falls through to the plain attempt, just like input that
    // fails.
    if (LoadFromStream(unpacker)) return;
  } catch (const YException&) {
    // A document that was too large did inflate, so reading it again as plain text would only hide
    // the real error.
    if (allowance.IsExceeded()) throw;
    // It may be a plain document.
  }
  // The failed attempt has moved the stream, which therefore must be seekable. What it left in the
  // tree is cleared by the second Load.
  stream.Seek(start);
  LoadFromStream(stream);
}

bool YXMLItem::LoadWholeCompressed(YStream& stream, YXMLAllowance& allowance) {
  Unpacker unpacker(stream, allowance);
  return LoadWholeStream(unpacker);
}
