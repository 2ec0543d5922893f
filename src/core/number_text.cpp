#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <string_view>

#include "core/string.h"

namespace {
YString NumberText(uint64_t magnitude, bool negative, int radix, int width, char16_t fill) {
  char digits[64];
  char* end = std::to_chars(digits, digits + sizeof digits, magnitude, radix).ptr;
  std::transform(digits, end, digits,
                 [](char digit) { return digit >= 'a' ? static_cast<char>(digit - 32) : digit; });
  std::u16string text(digits, end);
  if (static_cast<int>(text.size()) < width)
    text.insert(0, static_cast<size_t>(width) - text.size(), fill);
  if (negative) text.insert(0, 1, u'-');
  return YString::FromWide(text);
}

int DigitOf(char16_t character) {
  if (character >= u'0' && character <= u'9') return character - u'0';
  if (character >= u'A' && character <= u'F') return character - u'A' + 10;
  if (character >= u'a' && character <= u'f') return character - u'a' + 10;
  return 16;
}

/// Whether a number that no double can hold is too large, not too small: its digits before the
/// point and its exponent together leave it above 1.
bool IsHuge(std::string_view number) {
  const size_t exponentAt = std::min(number.find_first_of("eE"), number.size());
  const std::string_view mantissa = number.substr(0, exponentAt);
  const size_t point = std::min(mantissa.find('.'), mantissa.size());
  const size_t first = mantissa.find_first_of("123456789");
  const auto scale = static_cast<int64_t>(point) - static_cast<int64_t>(first);
  if (exponentAt == number.size()) return scale > 0;
  const char* digits = number.data() + exponentAt + 1;
  const bool isDown = *digits == '-';
  if (isDown || *digits == '+') ++digits;
  int64_t exponent = 0;
  const auto result = std::from_chars(digits, number.data() + number.size(), exponent);
  if (result.ec != std::errc()) return !isDown;
  return scale + (isDown ? -exponent : exponent) > 0;
}
}  // namespace

YString YString::FromInteger(int64_t value, int radix, int width, char16_t fill) {
  const auto bits = static_cast<uint64_t>(value);
  return NumberText(value < 0 ? 0 - bits : bits, value < 0, radix, width, fill);
}

YString YString::FromUnsigned(uint64_t value, int radix, int width, char16_t fill) {
  return NumberText(value, false, radix, width, fill);
}

YString YString::FromDouble(double value, int precision) {
  char text[512];  // the longest double has 309 digits before the point
  const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
  const auto result =
      std::to_chars(text, text + sizeof text, value, format, std::clamp(precision, 0, 99));
  return FromWide(std::u16string(text, result.ptr));
}

int64_t YString::ToInteger(int radix, int32_t* used) const noexcept {
  const bool negative = (*this)[0] == u'-';
  uint64_t value = 0;
  int32_t index = negative;
  for (; index < length_; ++index) {
    const int digit = DigitOf((*this)[index]);
    if (digit >= radix) break;
    value = value * static_cast<uint64_t>(radix) + static_cast<uint64_t>(digit);
  }
  if (used) *used = index;
  return static_cast<int64_t>(negative ? 0 - value : value);
}

double YString::ToDouble() const {
  const YDataBlock bytes = ToBytes();
  const char* begin = reinterpret_cast<const char*>(bytes.Data());
  const char* end = begin + bytes.Size();
  while (begin < end && (*begin == ' ' || (*begin >= '\t' && *begin <= '\r'))) ++begin;
  if (begin < end && *begin == '+') ++begin;
  const char* digits = begin + (begin < end && *begin == '-');
  // from_chars also reads words such as "inf" and "nan", which are no numbers here; and a second
  // sign after the one skipped above must not count.
  if (digits == end || !((*digits >= '0' && *digits <= '9') || *digits == '.')) return 0;
  if (digits != begin && begin != reinterpret_cast<const char*>(bytes.Data()) && begin[-1] == '+')
    return 0;
  double value = 0;
  const auto result = std::from_chars(begin, end, value);
  if (result.ec != std::errc::result_out_of_range) return value;
  const double limit = IsHuge({begin, result.ptr}) ? HUGE_VAL : 0.0;
  return *begin == '-' ? -limit : limit;
}
