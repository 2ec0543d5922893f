#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "text/string.h"

/// The words by which files and settings name the values of an enumeration, in the order of the
/// values:
///
///     constexpr std::string_view kFillNames[] = {"Stretch", "HPattern", "VPattern", "Pattern"};
///     constexpr YEnumIdentifiers kFills(kFillNames);
class YEnumIdentifiers {
 public:
  constexpr explicit YEnumIdentifiers(std::span<const std::string_view> identifiers)
      : identifiers_(identifiers) {}

  constexpr int32_t Count() const noexcept { return static_cast<int32_t>(identifiers_.size()); }
  /// The value that a text names, regardless of the case of A-Z; -1 when there is none.
  int32_t Find(const YString& text) const noexcept;
  /// The identifier of a value; the empty text for a value outside the enumeration.
  YString GetName(int32_t value) const noexcept;

 private:
  std::span<const std::string_view> identifiers_;
};

/// Enumerations come with a function `GetIdentifiers` that returns the table for a value of theirs;
/// these two find it. A text that names no value gives the first one.
template <class Enum>
Enum YParseIdentifier(const YString& text) {
  const int32_t value = GetIdentifiers(Enum()).Find(text);
  return static_cast<Enum>(value < 0 ? 0 : value);
}
template <class Enum>
YString YGetIdentifier(Enum value) {
  return GetIdentifiers(value).GetName(static_cast<int32_t>(value));
}
