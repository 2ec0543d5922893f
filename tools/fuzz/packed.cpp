// Compressed data and hexadecimal text, as they stand in presets and host states.
#include "io/files/memory_stream.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 1) return 0;
  // The first byte steers the run: bit 0 picks compressed decoding, bit 1 takes the input as text,
  // this byte included. Otherwise the bytes after it are encoded first.
  const bool compressed = data[0] & 1;
  YXMLItem item;
  if (data[0] & 2) {
    item.SetText(YString::FromUTF8({reinterpret_cast<const char*>(data), size}));
  } else {
    YHexaStream::EncodeValue(item, data + 1, static_cast<int64_t>(size - 1), false);
  }
  try {
    uint8_t value[100];
    YHexaStream::DecodeValue(item, value, sizeof value, compressed);
  } catch (const YException&) {
  }
  // Has its own try, so it runs even if decoding into the fixed buffer threw.
  try {
    YMemoryStream stream;
    YHexaStream::DecodeToStream(item, stream, compressed);
    item.LoadFromCompressed(stream);
  } catch (const YException&) {
  }
  return 0;
}
