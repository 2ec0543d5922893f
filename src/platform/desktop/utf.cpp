/*
 * Converts between UTF-16 and UTF-8, and from UTF-16 down to Latin-1, one character at a time.
 * Broken input never stops a conversion: a replacement goes in its place and reading resumes right
 * behind it. The functions keep no state between calls.
 */
#include "platform/desktop/utf.h"

#include <cstddef>

namespace plat {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

// The mask drops the low 11 bits, so exactly 0xD800 to 0xDFFF match, both halves.
bool IsSurrogate(char32_t character) {
  return (character & 0xFFFFF800) == 0xD800;
}

}  // namespace

std::string ToUtf8(std::u16string_view text) {
  std::string result;
  result.reserve(text.size());
  for (size_t place = 0; place < text.size(); ++place) {
    char32_t character = text[place];
    if (IsSurrogate(character)) {
      // A high half at the very end sees 0 here, which is no low half, so it gets replaced.
      const char32_t next = place + 1 < text.size() ? text[place + 1] : 0;
      const bool isPair = character < 0xDC00 && (next & 0xFC00) == 0xDC00;
      // D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600.
      character = isPair ? 0x10000 + ((character - 0xD800) << 10) + (next - 0xDC00) : kReplacement;
      place += isPair;
    }
    if (character < 0x80) {
      result += static_cast<char>(character);
      continue;
    }
    const int followers = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    // The shifted 0xF00 leaves 0xC0, 0xE0 or 0xF0 for one, two or three followers. U+20AC has two:
    // E2 here, then 82 and AC from the loop.
    result += static_cast<char>((0xF00 >> (followers + 1) & 0xFF) | character >> 6 * followers);
    for (int shift = 6 * (followers - 1); shift >= 0; shift -= 6) {
      result += static_cast<char>(0x80 | (character >> shift & 0x3F));
    }
  }
  return result;
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string result;
  result.reserve(text.size());
  for (size_t place = 0; place < text.size();) {
    const auto first = static_cast<unsigned char>(text[place++]);
    // 0xC0 and 0xC1 could only begin needlessly long forms, so they count as invalid, like a stray
    // follower.
    const int followers = first < 0xC2 || first > 0xF4 ? 0
                          : first < 0xE0               ? 1
                          : first < 0xF0               ? 2
                                                       : 3;
    char32_t character = followers      ? first & (0x3F >> followers)
                         : first < 0x80 ? first
                                        : kReplacement;
    int found = 0;
    // A byte that doesn't fit is left for the next round: E2 82 41 becomes U+FFFD and then "A".
    while (found < followers && place < text.size() && (text[place] & 0xC0) == 0x80) {
      character = character << 6 | (text[place++] & 0x3F);
      ++found;
    }
    // The smallest character that needs each length. E0 80 80 decodes to 0, below 0x800, and is
    // refused.
    constexpr char32_t kFirst[] = {0, 0x80, 0x800, 0x10000};
    if (found < followers || character < kFirst[followers] || character > 0x10FFFF ||
        IsSurrogate(character)) {
      character = kReplacement;
    }
    if (character < 0x10000) {
      result += static_cast<char16_t>(character);
    } else {
      // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000: 0x1F600 gives D83D and DE00.
      result += static_cast<char16_t>(0xD7C0 + (character >> 10));
      result += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
    }
  }
  return result;
}

std::string ToLatin1(std::u16string_view text) {
  std::string result;
  for (const char16_t character : text) {
    // Low halves are skipped, so a surrogate pair yields one question mark, not two.
    if ((character & 0xFC00) != 0xDC00)
      result += static_cast<char>(character < 256 ? character : '?');
  }
  return result;
}

}  // namespace plat
