/*
 * Pins down how YString and YStringList behave at their edges. Some tests make copies, packed
 * texts or arguments that are the text itself, change one and look whether the others have stayed.
 * Others feed in ranges, numbers and encodings that are out of bounds or malformed and fix the
 * value that comes out. The last lets threads edit copies of one text at once.
 */
#include "text/string.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <cstring>
#include <limits>
#include <thread>
#include <vector>

#include "support/printers.h"
#include "text/exception.h"
#include "text/string_list.h"

namespace {

// Goes through FromCString instead of the constructor for literals, so that tests can cover texts
// made both ways.
YString Owned(const char* text) {
  return YString::FromCString(text);
}

TEST(String, LiteralsAndCopiesAreFreeUntilTheyChange) {
  const YString literal = "abc";
  YString copy = literal;
  EXPECT_TRUE(copy.IsLiteral());
  copy += u'd';
  EXPECT_FALSE(copy.IsLiteral());
  EXPECT_EQ(literal, "abc");

  YString first = Owned("hello");
  const YString second = first;
  first += " world";
  first.Remove(0, 1);
  EXPECT_EQ(first, "ello world");
  EXPECT_EQ(second, "hello");
}

TEST(String, SurvivesItselfAsArgument) {
  YString text = Owned("ab");
  YString& same = text;
  text = same;
  text += text;
  EXPECT_EQ(text, "abab");
  // Inserting abab after the first letter of abab gives a + abab + bab; the argument must be read
  // as it was before the change.
  text.Insert(1, text);
  EXPECT_EQ(text, "aababbab");
  text.Replace(text, text);
  EXPECT_EQ(text, "aababbab");
}

TEST(String, PackedTextsDontTouchTheirNeighbours) {
  std::vector<YString> texts;
  {
    // The packer ends before its texts are used, so they must not depend on it.
    YStringPacker packer;
    for (int i = 0; i < 2000; ++i) texts.push_back(packer.Pack(u"packed"));
    EXPECT_TRUE(packer.Pack(u"").IsLiteral()) << "holds a block for nothing";
  }
  // Growing these in place would overwrite the text packed behind them.
  for (size_t i = 0; i < texts.size(); i += 2) texts[i] += "!";
  for (size_t i = 1; i < texts.size(); i += 2) ASSERT_EQ(texts[i], "packed");
  // The last one in a block may grow in place.
  YString last = texts[1];
  texts.clear();
  last += " alone";
  EXPECT_EQ(last, "packed alone");
}

TEST(String, ClipsRanges) {
  for (const YString& text : {YString("abcdef"), Owned("abcdef")}) {
    EXPECT_EQ(text.Mid(2, 100), "cdef");
    // A start before the text yields nothing, not the part that would overlap it.
    EXPECT_EQ(text.Mid(-1, 3), "");
    EXPECT_EQ(text.Mid(6, 1), "");
    EXPECT_EQ(text.Mid(YString::kWhole), "");
    YString shorter = text;
    shorter.Remove(4, YString::kWhole);
    shorter.Remove(-1, 2);
    shorter.Remove(9, 2);
    EXPECT_EQ(shorter, "abcd");
  }
}

TEST(String, FindsAndReplaces) {
  EXPECT_EQ(YString("aBc").Find("B"), 1);
  EXPECT_EQ(Owned("abc").Find("B"), 1);
  EXPECT_EQ(YString("abc").Find(""), -1);
  EXPECT_EQ(YString("abc").Find("a", 4), -1);
  // Searches backwards from index 2, so the a at 3 is not seen.
  EXPECT_EQ(YString("abca").ReverseFindChar(u'a', 2), 0);

  YString text = "ABab";
  EXPECT_EQ(text.Replace("ab", "x"), 2);
  EXPECT_EQ(text, "xx");
  text = "aba";
  // The inserted letters are not replaced again.
  EXPECT_EQ(text.ReplaceChar(u'a', "aa"), 2);
  EXPECT_EQ(text, "aabaa");
  text = "  a b \t";
  text.Trim();
  EXPECT_EQ(text, "a b");
}

TEST(String, Hashes) {
  // Case must not count, so abc and ABC agree. Equal hashes prove nothing: a and the sixteen
  // letters share 97.
  const struct {
    YString text;
    uint32_t hash;
  } cases[] = {{"abc", 297},
               {"ABC", 297},
               {"a", 97},
               {"", 0},
               {"ABCDEFGHIJKLMNOP", 97},
               {"abcdefghijklmnopqrst", 1585}};
  for (const auto& [text, hash] : cases) EXPECT_EQ(text.GetHash(), hash) << text;
}

TEST(String, EncodesAndDecodesUtf8) {
  // The bytes EF BB BF are a byte order mark, which is dropped even inside a text.
  const YString text = YString::FromUTF8("A\xEF\xBB\xBF\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80");
  EXPECT_EQ(text.ToStdWide(), u"A\u00E9\u20AC\U0001F600");
  EXPECT_EQ(text.ToStdString(), "A\xC3\xA9\xE2\x82\xAC\xF0\x9F\x98\x80");
  // The byte that breaks a sequence is read again: it may be a closing quote.
  EXPECT_EQ(YString::FromUTF8("\xC3"
                              "AB")
                .ToStdWide(),
            u"\1AB");
  // Half a pair is left out, and a first half takes the unit after it along: 0xD800 and A give
  // nothing.
  const std::pair<std::u16string, std::string> cases[] = {
      {{0xDC00}, ""}, {{0xD800, u'A'}, ""}, {u"\U0010FE41", "A"}, {{0xD800}, ""}};
  for (const auto& [units, bytes] : cases) EXPECT_EQ(YString::FromWide(units).ToStdString(), bytes);
}

TEST(String, FoldsAccentsInBytesAndComparisons) {
  EXPECT_EQ(YString::FromCharacter(0xC4).ToBytes().Bytes()[0], 'A');
  const YString accented = YString::FromUTF8(
      "\xC3\x89"
      "clair");
  EXPECT_EQ(YString::CompareNoCaseNoAccents(accented, "ECLAIR"), 0);
  EXPECT_GT(YString::CompareNoAccents(accented, "ECLAIR"), 0);
  EXPECT_LT(YString::CompareNoAccents("abc", "abcd"), 0);
  EXPECT_EQ(YString::CompareNoAccents("abc", "abcd", 3), 0);
  // Folding does not turn one character into two, so Æ differs from AE.
  EXPECT_FALSE(YString::FromCharacter(0xC6).EqualsNoCase("AE"));
  EXPECT_TRUE(YString::FromCharacter(0x401).EqualsNoCase(YString::FromCharacter(0x415)));
}

TEST(String, WritesIntegers) {
  EXPECT_EQ(YString::FromInteger(0), "0");
  EXPECT_EQ(YString::FromInteger(-255, 16), "-FF");
  // The fill goes between sign and digits, and the width leaves the sign out.
  EXPECT_EQ(YString::FromInteger(-7, 10, 3, u'0'), "-007");
  EXPECT_EQ(YString::FromInteger(-5, 10, 4, u' '), "-   5");
  EXPECT_EQ(YString::FromInteger(12345, 10, 3), "12345");
  // This value has no positive counterpart in 64 bits, so simply negating it would overflow.
  EXPECT_EQ(YString::FromInteger(std::numeric_limits<int64_t>::min()), "-9223372036854775808");
  EXPECT_EQ(YString::ToHex64(255), "00000000000000FF");
}

TEST(String, ReadsIntegers) {
  struct Case {
    YString text;
    int radix;
    int64_t value;
    int32_t used;
  };
  // Reading stops at the first character that is no digit of the radix: 19 in base 8 gives 1 after
  // one character. A plus is not accepted, while a lone minus counts as used.
  const Case cases[] = {{"-12ab", 10, -12, 3}, {"ff", 16, 255, 2}, {"19", 8, 1, 1},
                        {"+5", 10, 0, 0},      {"-", 10, 0, 1},    {"", 10, 0, 0}};
  for (const Case& c : cases) {
    int32_t used = -1;
    EXPECT_EQ(c.text.ToInteger(c.radix, &used), c.value) << c.text;
    EXPECT_EQ(used, c.used) << c.text;
  }
}

TEST(String, RealNumbersIgnoreTheLocale) {
  // German writes a decimal comma, which would show in the results if the locale had a say.
  ASSERT_NE(std::setlocale(LC_ALL, "de_DE.UTF-8"), nullptr) << "the package locales-all is missing";
  EXPECT_EQ(YString::FromDouble(1.5, 4), "1.5000");
  EXPECT_EQ(YString::FromDouble(1.5, 12), "1.5");
  EXPECT_EQ(YString::FromDouble(1.5, 0), "2");
  // 301 digits, the point and 6 decimals.
  EXPECT_EQ(YString::FromDouble(1e300, 6).Length(), 308);
  const struct {
    YString text;
    double value;
  } cases[] = {{"1.5", 1.5},
               {" \t+6.02 dB", 6.02},
               {"2.5e3x", 2500},
               {"abc", 0},
               {"1,5", 1},
               {"-.5", -0.5},
               {"nan", 0},
               {"-inf", 0},
               {"0x10", 0},
               {"+-5", 0},
               {"1e999", HUGE_VAL},
               {"-1e999", -HUGE_VAL},
               {"1e-999", 0},
               {"0.0001e-400", 0},
               {"1e9223372036854775807", HUGE_VAL}};
  for (const auto& [text, value] : cases) EXPECT_EQ(text.ToDouble(), value) << text;
  // The locale belongs to the whole process and would reach later tests.
  std::setlocale(LC_ALL, "C");
}

TEST(String, SplitsAndJoins) {
  YStringList parts;
  YString(";;a;;b;").Split(u';', parts);
  // Empty parts survive in the middle but not at the ends; SplitByText below keeps the leading
  // one.
  EXPECT_EQ(parts.Join("|"), "a||b");
  parts.Clear();
  YString(";;;").Split(u';', parts);
  EXPECT_EQ(parts.Count(), 0);
  YString("; a; b").SplitByText("; ", parts);
  EXPECT_EQ(parts.Join("|"), "|a|b");
}

TEST(StringList, SortsAndFindsNames) {
  YStringList names{"gamma", "Beta", "alpha"};
  names.Sort();
  EXPECT_EQ(names.Find("BETA"), 1);
  EXPECT_EQ(names.Find("delta"), -1);
  EXPECT_EQ(names.Find(0, -1, "alpha"), -1);
  EXPECT_EQ(names.AddSorted("beta"), 1);
  // The 4 shows that beta was added beside Beta, making four names before this one.
  EXPECT_EQ(names.AddSorted("zeta"), 4);
  EXPECT_THROW(names.RemoveAt(5), YException);

  YStringList words{"12", "Main", "Mix!", "2", " "};
  // The exclamation mark goes, 2 joins the word before it, 12 has none to join and the blank is
  // dropped.
  words.NormalizeWords();
  EXPECT_EQ(words.Join("|"), "12|Main|Mix 2");
}

TEST(StringThreads, CopiesAreEditedApart) {
  const YString original = Owned("shared text of some length");
  std::vector<std::thread> threads;
  for (int thread = 0; thread < 8; ++thread) {
    threads.emplace_back([&original, thread] {
      for (int round = 0; round < 2000; ++round) {
        YString copy = original;
        copy += static_cast<char16_t>(u'0' + thread);
        copy.Remove(0, 7);
        ASSERT_EQ(copy.Length(), original.Length() - 6);
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(original, "shared text of some length");
}

}  // namespace
