/*
 * Writes integers and doubles as text and reads them back. Both integer writers pass a magnitude
 * and a sign to one helper; the reader takes digits one by one in a radix up to 16. Doubles go
 * through the standard to_chars and from_chars, which ignore the locale, so reading first copies
 * the candidate characters into a narrow buffer. Text without a number reads as 0.
 */
#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <string_view>

#include "text/folding.h"
#include "text/string.h"

namespace {
YString NumberText(uint64_t magnitude, bool negative, int radix, int width, char16_t fill) {
  // A 64-bit magnitude has at most 64 digits, in radix 2; the last place is for the terminator.
  char digits[65];
  char* end = std::to_chars(digits, digits + sizeof digits - 1, magnitude, radix).ptr;
  *end = 0;
  YString text;
  text.Reserve(std::max<int64_t>(width, end - digits) + 2);
  if (negative) text += u'-';
  // The width counts digits but not the sign: -5 with width 3 and fill 0 gives -005.
  for (auto count = end - digits; count < width; ++count) text += fill;
  for (const char* digit = digits; digit < end; ++digit)
    text += YUpperCase(static_cast<unsigned char>(*digit));
  return text;
}

bool IsPartOfNumber(char16_t c) {
  return (c >= u'0' && c <= u'9') || c == u'.' || c == u'-' || c == u'+' || c == u'e' || c == u'E';
}

int DigitOf(char16_t character) {
  if (character >= u'0' && character <= u'9') return character - u'0';
  if (character >= u'A' && character <= u'F') return character - u'A' + 10;
  if (character >= u'a' && character <= u'f') return character - u'a' + 10;
  // 16 is too large for any radix up to 16, so it ends the loop in ToInteger.
  return 16;
}

/// Whether a number that no double can hold is too large, not too small: its digits before the
/// point and its exponent together leave it above 1.
bool IsHuge(std::string_view number) {
  const size_t exponentAt = std::min(number.find_first_of("eE"), number.size());
  const std::string_view mantissa = number.substr(0, exponentAt);
  const size_t point = std::min(mantissa.find('.'), mantissa.size());
  const size_t first = mantissa.find_first_of("123456789");
  // 123 gives 3 - 0 = 3 and 0.001 gives 1 - 4 = -3. A minus in front shifts both positions alike.
  const auto scale = static_cast<int64_t>(point) - static_cast<int64_t>(first);
  if (exponentAt == number.size()) return scale > 0;
  const char* digits = number.data() + exponentAt + 1;
  const bool isDown = *digits == '-';
  if (isDown || *digits == '+') ++digits;
  int32_t exponent = 0;  // so that the sum below can't overflow
  const auto result = std::from_chars(digits, number.data() + number.size(), exponent);
  // An exponent beyond 32 bits outweighs the mantissa, so its sign decides.
  if (result.ec != std::errc()) return !isDown;
  return scale + (isDown ? -int64_t{exponent} : exponent) > 0;
}
}  // namespace

YString YString::FromInteger(int64_t value, int radix, int width, char16_t fill) {
  const auto bits = static_cast<uint64_t>(value);
  // Negating as unsigned also works for the lowest int64_t, whose magnitude 2^63 no int64_t can
  // hold.
  return NumberText(value < 0 ? 0 - bits : bits, value < 0, radix, width, fill);
}

YString YString::FromUnsigned(uint64_t value, int radix, int width, char16_t fill) {
  return NumberText(value, false, radix, width, fill);
}

YString YString::FromDouble(double value, int precision) {
  char text[512];  // the longest double has 309 digits before the point
  const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
  *std::to_chars(text, text + sizeof text - 1, value, format, std::clamp(precision, 0, 99)).ptr = 0;
  return FromCString(text);
}

int64_t YString::ToInteger(int radix, int32_t* used) const noexcept {
  // An empty text has its terminator at index 0, so this needs no length check.
  const bool negative = (*this)[0] == u'-';
  uint64_t value = 0;
  int32_t index = negative;
  for (; index < length_; ++index) {
    const int digit = DigitOf((*this)[index]);
    if (digit >= radix) break;
    // Too many digits wrap modulo 2^64.
    value = value * static_cast<uint64_t>(radix) + static_cast<uint64_t>(digit);
  }
  if (used) *used = index;
  return static_cast<int64_t>(negative ? 0 - value : value);
}

double YString::ToDouble() const {
  int32_t i = 0;
  while ((*this)[i] == u' ' || ((*this)[i] >= u'\t' && (*this)[i] <= u'\r')) ++i;
  // from_chars takes no plus, so it is skipped here; without the second test "+-5" would read as
  // -5.
  if ((*this)[i] == u'+' && (*this)[++i] == u'-') return 0;
  // Only characters that a number can hold get through: from_chars would also read "inf" and "nan".
  std::string number;
  for (; i < length_ && IsPartOfNumber((*this)[i]); ++i) {
    number += static_cast<char>((*this)[i]);
  }
  const char* end = number.data() + number.size();
  double value = 0;
  const auto result = std::from_chars(number.data(), end, value);
  if (result.ec != std::errc::result_out_of_range) return value;
  const double limit = IsHuge({number.data(), result.ptr}) ? HUGE_VAL : 0.0;
  return number[0] == '-' ? -limit : limit;
}
