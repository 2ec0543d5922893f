// A document that can be read can also be saved, and reads the same from there.
#include <algorithm>
#include <cstdlib>

#include "io/files/memory_stream.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {
YDataBlock Saved(const YXMLItem& item, bool compact) {
  YMemoryStream stream;
  item.SaveToStream(stream, compact);
  return stream.GetDataBlock();
}

bool Load(YXMLItem& item, YDataBlock bytes) {
  YMemoryStream stream(std::move(bytes));
  return item.LoadFromStream(stream);
}

/// Two attributes with the same name change places each time, so such a document is never the same.
bool HasTwins(const YXMLItem& item) {
  const YAttributeList& attributes = item.GetAttributes();
  for (int32_t i = 1; i < attributes.Count(); ++i) {
    if (attributes[i].name.EqualsNoCase(attributes[i - 1].name)) return true;
  }
  return std::ranges::any_of(item.SubItems(), HasTwins);
}
}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  YXMLItem item;
  try {
    if (!Load(item, YDataBlock::Borrow(data, size))) return 0;
  } catch (const YException&) {
    return 0;
  }
  if (HasTwins(item)) return 0;
  // Characters that no file can hold are gone after the first time.
  Load(item, Saved(item, true));
  const YDataBlock saved = Saved(item, true);
  for (const bool compact : {false, true}) {
    YXMLItem again;
    Load(again, Saved(item, compact));
    if (!std::ranges::equal(saved.Bytes(), Saved(again, true).Bytes())) std::abort();
  }
  return 0;
}
