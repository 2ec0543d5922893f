/*
 * Checks how codecs are found by name and how they turn bytes into text and back. Block and Text
 * carry raw bytes, zeros included, between the tests and YDataBlock. The code pages are compared
 * byte by byte with iconv, the Unicode codecs with fixed examples and a long round trip. Names are
 * looked up first, and the codec found then does both directions.
 */
#include "io/files/encoding.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include <algorithm>
#include <string>
#include <vector>

#include "support/printers.h"

namespace {

// A view knows its length, so zero bytes in the middle get through to the codec.
YDataBlock Block(std::string_view text) {
  return YDataBlock({text.begin(), text.end()});
}

std::string Text(const YDataBlock& block) {
  return {reinterpret_cast<const char*>(block.Data()), block.Size()};
}

/// What the system's own converter makes of one byte, 0xFFFD for nothing.
class SystemConverter {
 public:
  // Naming the byte order keeps iconv from putting a byte-order mark in front. The result is read
  // as a char16_t, which suits a little-endian machine.
  explicit SystemConverter(const char* name) : converter_(iconv_open("UTF-16LE", name)) {}
  ~SystemConverter() { iconv_close(converter_); }

  char16_t Decode(uint8_t byte) {
    // Puts the converter back to its start, so that a byte that failed or left a letter waiting
    // can't affect this one.
    iconv(converter_, nullptr, nullptr, nullptr, nullptr);
    char* in = reinterpret_cast<char*>(&byte);
    size_t left = 1;
    // Stays as it is if the converter succeeds without writing a letter.
    char16_t unit = 0xFFFD;
    char* out = reinterpret_cast<char*>(&unit);
    size_t room = sizeof unit;
    // Some converters hold a letter back in case an accent follows; the second call gets it.
    if (iconv(converter_, &in, &left, &out, &room) == static_cast<size_t>(-1)) return 0xFFFD;
    // Without input the call only writes out what is held back; `out` and `room` go on from the
    // first call, so a letter already written is not replaced.
    iconv(converter_, nullptr, nullptr, &out, &room);
    return unit;
  }

 private:
  iconv_t converter_;
};

TEST(Encoding, FindsCodecsByName) {
  const struct {
    YString name, own;
  } cases[] = {{"", "ascii"},
               {"UTF-8", "utf8"},
               {"utf8", "utf8"},
               {"Utf-16", "utf16"},
               {"cp1250", "windows-1250"},
               {"iso-8859-1", "windows-1252"},
               {"LATIN10", "ISO-8859-16"}};
  // Case and a missing hyphen don't matter for the Unicode names, and iso-8859-1 leads to
  // windows-1252, which has more characters.
  for (const auto& [name, own] : cases) EXPECT_EQ(YEncoding::FindCodec(name).GetName(), own);
  EXPECT_EQ(MessageOf([] { YEncoding::FindCodec("latin1"); }),
            "No codec found for encoding latin1.");
  // The codec calls itself "ascii", but it is the empty name that finds it.
  EXPECT_EQ(MessageOf([] { YEncoding::FindCodec("ascii"); }), "No codec found for encoding ascii.");
}

TEST(Encoding, CodePagesAgreeWithTheSystem) {
  struct Page {
    const char* name;
    const char* systemName;
    std::string_view different;  // bytes that an older edition of the page leaves to nothing else
  };
  const Page pages[] = {{"KOI8-R", "KOI8-R", ""},
                        {"KOI8-U", "KOI8-U", ""},
                        {"ISO-8859-2", "ISO-8859-2", ""},
                        {"ISO-8859-3", "ISO-8859-3", ""},
                        {"ISO-8859-4", "ISO-8859-4", ""},
                        {"ISO-8859-5", "ISO-8859-5", ""},
                        {"ISO-8859-6", "ISO-8859-6", ""},
                        {"ISO-8859-7", "ISO-8859-7", "\xA4\xA5\xAA"},
                        {"ISO-8859-8", "ISO-8859-8", "\xAF\xFD\xFE"},
                        {"ISO-8859-9", "ISO-8859-9", ""},
                        {"ISO-8859-10", "ISO-8859-10", ""},
                        {"ISO-8859-13", "ISO-8859-13", ""},
                        {"ISO-8859-14", "ISO-8859-14", ""},
                        {"ISO-8859-16", "ISO-8859-16", ""},
                        {"IBM850", "CP850", ""},
                        {"IBM874", "WINDOWS-874", ""},
                        {"IBM866", "CP866", ""},
                        {"windows-1250", "CP1250", ""},
                        {"windows-1251", "CP1251", ""},
                        {"windows-1252", "CP1252", ""},
                        {"windows-1253", "CP1253", ""},
                        {"windows-1254", "CP1254", ""},
                        {"windows-1255", "CP1255", ""},
                        {"windows-1256", "CP1256", ""},
                        {"windows-1257", "CP1257", ""},
                        {"windows-1258", "CP1258", ""},
                        {"Apple Roman", "MACINTOSH", "\xC6\xF0"},
                        {"roman8", "HP-ROMAN8", ""}};
  for (const Page& page : pages) {
    const auto& codec = YEncoding::FindCodec(YString::FromLiteral(page.name));
    SystemConverter system(page.systemName);
    // Only the upper half is compared, since that is where these pages differ from each other.
    for (int byte = 0x80; byte < 0x100; ++byte) {
      const char character = static_cast<char>(byte);
      // The bytes 0x80 to 0x9F of roman8 are control codes and are left out of the comparison.
      const bool isControl = byte < 0xA0 && page.name == std::string_view("roman8");
      if (isControl || page.different.find(character) != std::string_view::npos) continue;
      const YString decoded = codec.Decode(Block({&character, 1}));
      // For a byte without a meaning both sides have to give 0xFFFD.
      EXPECT_EQ(decoded[0], system.Decode(static_cast<uint8_t>(byte)))
          << page.name << ' ' << std::hex << byte;
    }
  }
}

TEST(Encoding, ConvertsBlocks) {
  const auto& utf8 = YEncoding::FindCodec("utf-8");
  const auto& utf16 = YEncoding::FindCodec("utf-16");
  const auto& ascii = YEncoding::FindCodec("");
  const auto& koi8 = YEncoding::FindCodec("KOI8-R");

  using namespace std::string_view_literals;
  // Decoding ends at the first zero, so the B is lost.
  EXPECT_EQ(utf8.Decode(Block("A\0B"sv)), "A");
  // The byte-order mark goes, and so does 0x80, which can't begin a character; C3 A9 is é.
  EXPECT_EQ(utf8.Decode(Block("\xEF\xBB\xBF\x80\xC3\xA9")), YString::FromCharacter(0xE9));
  // Without a mark the low byte comes first: 10 04 is U+0410.
  EXPECT_EQ(utf16.Decode(Block("a\0\x10\x04"sv)).ToStdWide(), u"a\u0410");
  EXPECT_EQ(ascii.Decode(Block("\xE9")), YString::FromCharacter(0xE9));

  const YString text = YString::FromWide(u"a\u00E9\u2500");
  // The second argument asks for a terminator: one zero byte here, two in UTF-16.
  EXPECT_EQ(Text(utf8.Encode(text, true)), "a\xC3\xA9\xE2\x94\x80\0"sv);
  EXPECT_EQ(Text(utf16.Encode(text, true)), "a\0\xE9\0\0\x25\0\0"sv);
  // KOI8-R has no é, so it leaves no byte; U+2500 is 0x80 there.
  EXPECT_EQ(Text(koi8.Encode(text, true)), "a\x80\0"sv);
  EXPECT_EQ(Text(ascii.Encode(text)), "ae\0"sv);
  // A terminator is no partner that half a pair could take with it.
  EXPECT_EQ(Text(utf8.Encode(YString::FromCharacter(0xD83D), true)), "\0"sv);
}

TEST(Encoding, LongTextsSurviveTheRoundTrip) {
  YString text;
  for (int i = 0; i < 1500; ++i) {
    text += static_cast<char16_t>(u'a' + i % 26);
    // Adds characters of one, two, three and four bytes in UTF-8, the last a surrogate pair in
    // UTF-16. The step of 37 spreads them over the text.
    if (i % 37 == 0) text += YString::FromWide(u"\t\u00E9\u20AC\U0001F600\n");
  }
  for (const YString& name : {YString("utf-8"), YString("utf-16")}) {
    const auto& codec = YEncoding::FindCodec(name);
    // Each start moves the text by one unit, so that long characters meet the edge of a possible
    // inner buffer in different ways.
    for (int32_t start = 0; start < 40; ++start) {
      const YString part = text.Mid(start);
      // A start inside a surrogate pair leaves a half that can't survive. The first letter, tab, é
      // and € take units 0 to 3 and the pair 4 and 5, so start 5 is skipped.
      if (part[0] >= 0xDC00 && part[0] < 0xE000) continue;
      ASSERT_EQ(codec.Decode(codec.Encode(part)), part) << name << ' ' << start;
    }
  }
}

}  // namespace
