/*
 * Checks that stepping through UTF-16 text keeps surrogate pairs whole, lets lone halves count as
 * characters and stops at both ends.
 */
#include "text/characters.h"

#include <gtest/gtest.h>

#include <vector>

#include "support/printers.h"

namespace {

TEST(Characters, AreWalkedOverBothWays) {
  // A pair, and the halves of pairs by themselves at either end.
  const YString text = YString::FromWide(
      u"\xDC01"
      u"a\xD83D\xDE00z\xD83D");
  // The pair at 2 and 3 is one character, 0x10000 + 0x3D * 0x400 + 0x200 = 0x1F600, so the next
  // starts at 4.
  const std::vector<std::pair<int32_t, char32_t>> expected = {
      {0, 0xDC01}, {1, U'a'}, {2, 0x1F600}, {4, U'z'}, {5, 0xD83D}};
  std::vector<std::pair<int32_t, char32_t>> there, back;
  for (int32_t at = 0; at < text.Length(); at = YNextCharacter(text, at))
    there.push_back({at, YCharacterAt(text, at)});
  for (int32_t at = text.Length(); at > 0;) {
    at = YPreviousCharacter(text, at);
    back.insert(back.begin(), {at, YCharacterAt(text, at)});
  }
  EXPECT_EQ(there, expected);
  EXPECT_EQ(back, expected);
  EXPECT_EQ(YNextCharacter(text, 6), 6);
  EXPECT_EQ(YPreviousCharacter(text, 0), 0);
}

}  // namespace
