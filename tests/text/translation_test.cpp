/*
 * Shows that Translate returns its key until a dictionary is installed, that the installed one
 * finds "Left" when asked for "left", and that installing null brings the untranslated answers
 * back.
 */
#include "text/translation.h"

#include <gtest/gtest.h>

#include "support/printers.h"

namespace {

TEST(Translation, UsesTheInstalledDictionary) {
  EXPECT_EQ(Translate("Left"), "Left");
  auto dictionary = std::make_unique<YTranslationDictionary>();
  dictionary->Add("Left", "", "Links");
  dictionary->Add("Left", "remaining", "Rest");
  YTranslationDictionary::Install(std::move(dictionary));
  EXPECT_EQ(Translate("left"), "Links");
  EXPECT_EQ(Translate("Left", "remaining"), "Rest");
  EXPECT_EQ(Translate("Right"), "Right");
  YTranslationDictionary::Install(nullptr);
  EXPECT_EQ(Translate("Left"), "Left");
}

}  // namespace
