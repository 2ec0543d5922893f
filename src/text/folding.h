#pragma once

/// The letter under an accented letter, or the character itself. Letters without a decomposition,
/// such as U+00C6 or U+0141, stay.
char16_t YFoldAccent(char16_t character) noexcept;

/// Both change the letters A to Z only.
constexpr char16_t YLowerCase(char16_t character) noexcept {
  return character >= u'A' && character <= u'Z' ? static_cast<char16_t>(character + 32) : character;
}
constexpr char16_t YUpperCase(char16_t character) noexcept {
  return character >= u'a' && character <= u'z' ? static_cast<char16_t>(character - 32) : character;
}
