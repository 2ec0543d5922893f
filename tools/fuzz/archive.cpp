// Resource archives. The index is given in plain text, so that the fuzzer can change it.
#include "library/resource_archive.h"
#include "text/exception.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  for (const bool fromMemory : {false, true}) {
    YMemoryStream stream;
    stream.Attach(data, static_cast<int64_t>(size));
    YResourceArchive archive;
    try {
      fromMemory ? archive.OpenFromMemory(stream) : archive.Open(stream);
    } catch (const YException&) {
      continue;
    }
    for (const auto& entry : archive.GetEntries()) {
      try {
        entry->GetContents().ReadAllText();
      } catch (const YException&) {
      }
    }
  }
  return 0;
}
