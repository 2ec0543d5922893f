/*
 * Finds the value that a word names and the word for a value, both by position in one table.
 */
#include "text/enum_identifiers.h"

#include "text/folding.h"

int32_t YEnumIdentifiers::Find(const YString& text) const noexcept {
  const auto length = static_cast<size_t>(text.Length());
  const auto names = [&](std::string_view identifier) {
    // Most identifiers differ in length already, which makes this walk as quick as a hash table.
    if (identifier.size() != length) return false;
    for (size_t i = 0; i < length; ++i) {
      const char16_t character = text[static_cast<int32_t>(i)];
      // The cast keeps a byte above 127 from turning negative before it widens to 16 bits.
      if (YLowerCase(character) != YLowerCase(static_cast<unsigned char>(identifier[i])))
        return false;
    }
    return true;
  };
  for (size_t i = 0; i < identifiers_.size(); ++i) {
    if (names(identifiers_[i])) return static_cast<int32_t>(i);
  }
  return -1;
}

YString YEnumIdentifiers::GetName(int32_t value) const noexcept {
  if (value < 0 || value >= Count()) return {};
  // Passes only a pointer without the length, so identifiers have to end in a zero, as literals
  // do.
  return YString::FromLiteral(identifiers_[static_cast<size_t>(value)].data());
}
