/*
 * Checks that looking up a name leads back to its index whatever its case, and that near misses
 * and indices outside the table are turned down.
 */
#include "text/enum_identifiers.h"

#include <gtest/gtest.h>

#include "support/printers.h"
#include "text/locale.h"

namespace {

TEST(EnumIdentifiers, FindEveryNameInAnyCase) {
  for (const YEnumIdentifiers* names : {&YLocale::Languages(), &YLocale::Countries()}) {
    for (int32_t i = 0; i < names->Count(); ++i) {
      // Fails as well if two names of a table differ only in case, since one index could not be
      // found again.
      EXPECT_EQ(names->Find(names->GetName(i)), i);
      EXPECT_EQ(names->Find(names->GetName(i).ToUpper()), i);
    }
  }
  EXPECT_EQ(YLocale::GetLanguageName(141), "Nynorsk");
  EXPECT_EQ(YLocale::GetCountryName(240), "Zimbabwe");
  EXPECT_EQ(YLocale::GetCountryName(241), "");
  EXPECT_EQ(YLocale::GetCountryName(-1), "");
}

TEST(EnumIdentifiers, RejectWhatOnlyResembles) {
  static constexpr std::string_view kNames[] = {"Left + Right", "Left", "Right"};
  constexpr YEnumIdentifiers names(kNames);
  for (const YString& text : {YString("Leftx"), YString("Lef"),
                              YString::FromWide(u"L\xC9"
                                                u"ft"),
                              YString("")})
    EXPECT_EQ(names.Find(text), -1) << text;
}

}  // namespace
