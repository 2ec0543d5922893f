#pragma once

#include "text/enum_identifiers.h"

/// The languages and countries that settings can name. Value 0 is "Default" in both.
namespace YLocale {

const YEnumIdentifiers& Languages() noexcept;
const YEnumIdentifiers& Countries() noexcept;

inline YString GetLanguageName(int32_t language) noexcept {
  return Languages().GetName(language);
}
inline YString GetCountryName(int32_t country) noexcept {
  return Countries().GetName(country);
}

}  // namespace YLocale
