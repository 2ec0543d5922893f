/*
 * Provides the ready-made filters of edit fields, each a kind and a test that looks at one
 * character alone. Each function returns a constant built at compile time, so the reference stays
 * valid and names the same object on every call. As no filter sees the text around a character,
 * Integer lets "5-3" through, and whoever reads the value has to check its form.
 */
#include "text/char_filter.h"

namespace {
constexpr bool Within(char16_t c, char16_t first, char16_t last) {
  return c >= first && c <= last;
}
constexpr bool IsDigit(char16_t c) {
  return Within(c, u'0', u'9');
}
// Only A to Z in both cases: an accented letter such as U+00E9 fails.
constexpr bool IsLetter(char16_t c) {
  return Within(c, u'a', u'z') || Within(c, u'A', u'Z');
}
}  // namespace

const YCharFilter& YCharFilter::All() noexcept {
  static constexpr YCharFilter filter(AllKind, [](char16_t) { return true; });
  return filter;
}
const YCharFilter& YCharFilter::Letters() noexcept {
  static constexpr YCharFilter filter(LettersKind, IsLetter);
  return filter;
}
const YCharFilter& YCharFilter::AlphaStrict() noexcept {
  static constexpr YCharFilter filter(AlphaStrictKind,
                                      [](char16_t c) { return IsLetter(c) || IsDigit(c); });
  return filter;
}
const YCharFilter& YCharFilter::Alpha() noexcept {
  static constexpr YCharFilter filter(AlphaKind, [](char16_t c) {
    return IsLetter(c) || IsDigit(c) || c == u'-' || c == u'.' || c == u' ';
  });
  return filter;
}
const YCharFilter& YCharFilter::Integer() noexcept {
  static constexpr YCharFilter filter(IntegerKind,
                                      [](char16_t c) { return IsDigit(c) || c == u'-'; });
  return filter;
}
const YCharFilter& YCharFilter::Float() noexcept {
  static constexpr YCharFilter filter(
      FloatKind, [](char16_t c) { return IsDigit(c) || c == u'-' || c == u'.'; });
  return filter;
}
const YCharFilter& YCharFilter::Quantity() noexcept {
  // Takes everything, like All, yet reports FloatKind, so GetKind doesn't tell it from Float.
  static constexpr YCharFilter filter(FloatKind, [](char16_t) { return true; });
  return filter;
}
const YCharFilter& YCharFilter::IntegerHexa() noexcept {
  static constexpr YCharFilter filter(IntegerHexaKind, [](char16_t c) {
    return IsDigit(c) || Within(c, u'a', u'f') || Within(c, u'A', u'F');
  });
  return filter;
}
