#include "text/loose_text.h"

#include <cstdint>

namespace {
constexpr uint32_t kRawBytes = 0x10FE00;

/// Reads the sequence at the start of `bytes`; returns its length, or 0 when it isn't valid.
size_t ReadSequence(std::string_view bytes, uint32_t& code) {
  const auto first = static_cast<uint8_t>(bytes[0]);
  if (first < 0x80) {
    code = first;
    return 1;
  }
  const size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
  if (first < 0xC2 || first > 0xF4 || bytes.size() < length) return 0;
  code = first & (0x7F >> length);
  for (size_t i = 1; i < length; ++i) {
    const auto byte = static_cast<uint8_t>(bytes[i]);
    if ((byte & 0xC0) != 0x80) return 0;
    code = code << 6 | (byte & 0x3F);
  }
  constexpr uint32_t kLeast[] = {0, 0, 0x80, 0x800, 0x10000};
  const bool isSurrogate = code >= 0xD800 && code <= 0xDFFF;
  return code < kLeast[length] || code > 0x10FFFF || isSurrogate ? 0 : length;
}
}  // namespace

YString YDecodeLoosely(std::string_view bytes, bool keepRaw) {
  YString text;
  YStringBuilder builder(text);
  while (!bytes.empty()) {
    uint32_t code = 0;
    size_t length = ReadSequence(bytes, code);
    // A text that holds such a private character itself comes back whole only in single bytes.
    if (keepRaw && (code & ~0xFFu) == kRawBytes) length = 0;
    if (length == 0) {
      code = static_cast<uint8_t>(bytes[0]);
      if (keepRaw) code += kRawBytes;
    }
    if (code > 0xFFFF) {
      builder.AppendChar(static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10)));
      builder.AppendChar(static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF)));
    } else if (code != 0xFEFF || keepRaw) {
      builder.AppendChar(static_cast<char16_t>(code));
    }
    bytes.remove_prefix(length > 0 ? length : 1);
  }
  builder.Flush();
  return text;
}
