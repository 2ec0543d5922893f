#include "platform/desktop/utf.h"

#include <gtest/gtest.h>

using namespace plat;

TEST(Utf, ReplacesWhatIsNotValid) {
  const struct {
    std::string_view utf8;
    std::u16string_view utf16;
  } valid[] = {{"aä€", u"aä€"},
               {"\x7F\xC2\x80\xDF\xBF\xE0\xA0\x80\xEF\xBF\xBF", u"\x7F\x80\x7FF\x800\xFFFF"},
               {"\xF0\x90\x80\x80\xF4\x8F\xBF\xBF", u"\xD800\xDC00\xDBFF\xDFFF"}};
  for (const auto& each : valid) {
    EXPECT_EQ(ToUtf16(each.utf8), each.utf16);
    EXPECT_EQ(ToUtf8(each.utf16), each.utf8);
  }
  // A lone continuation, an overlong slash, half a pair, a character too large, and a cut end.
  EXPECT_EQ(ToUtf16("\x80"
                    "a\xC0\xAF\xED\xA0\x80\xF4\x90\x80\x80\xE2\x82"),
            u"\uFFFDa\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD");
  EXPECT_EQ(ToUtf8(u"\xDC00x\xD800"), "\xEF\xBF\xBDx\xEF\xBF\xBD");
  EXPECT_EQ(ToLatin1(u"ä€\xD834\xDD1E"), "\xE4??");
}
