/*
 * Measures and draws text through YFont and holds the results against FreeType itself, against a
 * tiny font made in memory and against the fonts installed on the machine. A face has to be loaded
 * before a size can be set, and both come before measuring, so the fixture does these steps in
 * that order. The later tests without the fixture start from a bare font, to show what happens
 * with no face, with data that is no font, and when a face is looked up by name and style. They
 * need the DejaVu fonts in the system's folder.
 */
#include "gui/draw/font.h"

#include <ft2build.h>
#include <gmock/gmock.h>
#include FT_FREETYPE_H

#include <cmath>
#include <filesystem>

#include "support/allocations.h"
#include "support/pixel_font.h"
#include "support/printers.h"
#include "support/temp_folder.h"

namespace {
const std::filesystem::path kFolder = "/usr/share/fonts/truetype/dejavu";
constexpr char kPangram[] = "The quick brown fox jumps over the lazy dog. 0123456789";

YFontDescriptor DejaVu(const std::string& file) {
  return YFontDescriptor(YString::FromUTF8((kFolder / file).native()));
}

// GoogleTest builds a new fixture for each test, so a test may change the spacing, size or face
// without disturbing the next one.
class FontTest : public testing::Test {
 protected:
  FontTest() {
    font_.LoadFromFile(DejaVu("DejaVuSans.ttf"));
    font_.SetSize(12);
  }
  YFont font_;
};

/// What FreeType says by itself.
int32_t AdvancesOf(const std::filesystem::path& path, const std::string& text) {
  FT_Library library;
  FT_Face face;
  EXPECT_EQ(FT_Init_FreeType(&library), 0);
  EXPECT_EQ(FT_New_Face(library, path.c_str(), 0, &face), 0);
  // Sizes are given in 64ths of a point. A resolution of 0 means 72 dots per inch, where a point
  // is one pixel, so this asks for 12 pixels.
  FT_Set_Char_Size(face, 0, 12 * 64, 0, 0);
  int32_t sum = 0;
  for (const char character : text) {
    // Bytes are taken for characters here, which holds for plain ASCII text such as the pangram.
    // The hinting mode affects the advances, so the sums agree only if the font is loaded with a
    // matching one.
    FT_Load_Char(face, static_cast<FT_ULong>(character), FT_LOAD_FORCE_AUTOHINT);
    // Advances are also in 64ths of a pixel: 448 would be 7 pixels.
    sum += static_cast<int32_t>(face->glyph->advance.x / 64);
  }
  // This also releases the face, which belongs to the library.
  FT_Done_FreeType(library);
  return sum;
}

TEST_F(FontTest, MeasuresLikeFreeType) {
  EXPECT_EQ(font_.GetAscent(), 12);
  EXPECT_EQ(font_.GetDescent(), 3);
  EXPECT_EQ(font_.GetLineHeight(), 15);
  const int32_t width = AdvancesOf(kFolder / "DejaVuSans.ttf", kPangram);
  EXPECT_EQ(font_.GetTextWidth(kPangram), width);
  font_.SetCharacterSpacing(2);
  // The array's size counts the closing zero, hence the 1 taken off: 55 characters with a spacing
  // of 2 add 110 pixels, the last character included.
  EXPECT_EQ(font_.GetTextWidth(kPangram), width + 2 * static_cast<int32_t>(sizeof kPangram - 1));
}

TEST_F(FontTest, MeasuresWithoutAllocatingAnything) {
  const YString text = YString::FromUTF8("Größe: 3 · 4");
  // The first measurement may still allocate while glyphs are loaded. The counter is read after
  // it, so that the second one has to do without.
  const int32_t width = font_.GetTextWidth(text);
  const int before = g_allocations;
  EXPECT_EQ(font_.GetTextWidth(text), width);
  EXPECT_EQ(g_allocations, before);
}

TEST_F(FontTest, PlacesCoveredPixelsInTheLine) {
  const YGlyph& glyph = font_.GetGlyph(U'T');
  EXPECT_EQ(glyph.place.y + glyph.mask.Size().y, font_.GetAscent());  // it stands on the base line
  // The loop below dereferences the spans, so the test has to stop here if there are none.
  ASSERT_TRUE(glyph.mask.Spans());
  int32_t covered = 0;
  for (const auto& run : *glyph.mask.Spans()) {
    // The last column of a run belongs to it.
    for (int32_t x = run.first; x <= run.last; ++x) covered += glyph.mask.Row(run.row)[x] > 0;
  }
  int32_t all = 0;
  for (int32_t y = 0; y < glyph.mask.Size().y; ++y) {
    for (int32_t x = 0; x < glyph.mask.Size().x; ++x) all += glyph.mask.Row(y)[x] > 0;
  }
  // Without this, a blank glyph would pass the comparison as 0 equal to 0.
  EXPECT_GT(all, 10);
  EXPECT_EQ(covered, all);

  // A space and a tab take room, and show nothing: neither does a character that nobody has.
  EXPECT_GT(font_.GetGlyph(U' ').advance.x, 0);
  EXPECT_TRUE(font_.GetGlyph(U' ').mask.IsEmpty());
  EXPECT_GT(font_.GetGlyph(U'\t').advance.x, 0);
  EXPECT_TRUE(font_.GetGlyph(U'\t').mask.IsEmpty());
}

TEST_F(FontTest, TakesPairsOfUnitsForOneCharacter) {
  const YString text = YString::FromUTF8("𝔸");  // beyond the first 65,536 characters
  ASSERT_EQ(text.Length(), 2);
  EXPECT_EQ(font_.GetTextWidth(text), font_.GetGlyph(U'𝔸').advance.x);
  EXPECT_FALSE(font_.GetGlyph(U'𝔸').mask.IsEmpty());
  // One pixel more than the first character needs is too little for the second. The length counts
  // units of the string, so the one character that fits gives 2.
  EXPECT_EQ(font_.FitCharacters(text + text, font_.GetTextWidth(text) + 1).length, 2);
}

TEST_F(FontTest, SynthesizesMissingStyles) {
  const int32_t width = font_.GetTextWidth(kPangram);
  const int32_t slanted = font_.GetGlyph(U'l').mask.Size().x;
  font_.SynthesizeStyles(false, true);
  EXPECT_TRUE(font_.IsItalic());
  // Slanting widens the picture of the letter but not its advance, so the text keeps its width.
  EXPECT_GT(font_.GetGlyph(U'l').mask.Size().x, slanted);
  EXPECT_EQ(font_.GetTextWidth(kPangram), width);
  font_.SynthesizeStyles(true, true);
  EXPECT_TRUE(font_.IsBold());
  // Bold text grows by about a quarter: anything from 1.15 to 1.35 times the old width passes.
  EXPECT_NEAR(font_.GetTextWidth(kPangram), width * 1.25, width * 0.1);

  font_.LoadFromFile(DejaVu("DejaVuSans-Bold.ttf"));
  font_.SetSize(12);
  const int32_t bold = font_.GetTextWidth(kPangram);
  // This face is bold by itself, so nothing may be added to its widths.
  font_.SynthesizeStyles(true, false);
  EXPECT_EQ(font_.GetTextWidth(kPangram), bold);
}

TEST_F(FontTest, KeepsItsSizeWhenAnotherIsImpossible) {
  for (const double size : {1e9, -1e300, std::nan("")}) {
    EXPECT_EQ(MessageOf([&] { font_.SetSize(size); }), "Unable to accept required font size.");
  }
  EXPECT_EQ(font_.GetHeight(), 12);
  EXPECT_EQ(font_.GetLineHeight(), 15);
  // Negative sizes within range are accepted, and give the same line height as 12.
  font_.SetSize(-12, -12);
  EXPECT_EQ(font_.GetLineHeight(), 15);
}

TEST(Font, DrawsNothingWithoutAFace) {
  YFont font;
  EXPECT_EQ(MessageOf([&] { font.SetSize(12); }), "Unable to accept required font size.");
  EXPECT_EQ(font.GetTextWidth("abc"), 0);
  EXPECT_TRUE(font.GetGlyph(U'a').mask.IsEmpty());

  const YDataBlock text(std::vector<uint8_t>(1000, 'x'));
  // Whether the format is unknown or invalid is for the font library to say.
  EXPECT_THAT(MessageOf([&] { font.LoadFromMemory(text); }).ToStdString(),
              testing::EndsWith(" font file format."));
  EXPECT_EQ(MessageOf([&] { font.LoadFromFile(YFontDescriptor("/nowhere.ttf")); }),
            "Invalid file contents. Invalid font file format.");
  EXPECT_EQ(font.GetTextWidth("abc"), 0);
}

TEST(Font, ReadsGlyphsOfOneBitAPixelFromMemoryThatItShares) {
  YFont font;
  font.LoadFromMemory(MakePixelFont());
  EXPECT_EQ(font.GetFaceName(), "Pixels");
  font.SetSize(8);
  EXPECT_EQ(font.GetAscent(), 6);
  EXPECT_EQ(font.GetLineHeight(), 8);
  const YAlphaMask& mask = font.GetGlyph(U'a').mask;
  ASSERT_EQ(mask.Size(), (YPoint{3, 2}));
  const uint8_t expected[] = {0, 255, 0, 255, 255, 255};
  // Reading six bytes from the first row relies on rows of 3 bytes that follow each other without
  // padding.
  EXPECT_TRUE(std::equal(expected, expected + 6, mask.Row(0)));
}

TEST(Font, FindsInstalledFaces) {
  const struct {
    YString name;
    bool bold, italic;
    const char* file;
  } cases[] = {
      {"DejaVu Sans Book", false, false, "DejaVuSans.ttf"},
      {"DejaVu Sans", true, false, "DejaVuSans-Bold.ttf"},
      {"DejaVu Sans", false, false, "DejaVuSans-Bold.ttf"},  // the only one of that name
      {YString::FromUTF8("déjàvu SANS condensed"), false, false, "DejaVuSansCondensed.ttf"},
      {"DejaVu Serif Bold Italic", true, true, "DejaVuSerif-BoldItalic.ttf"},
  };
  for (const auto& wanted : cases) {
    // The last argument lets a face of the right name stand in when its style differs, as in the
    // third case. With false, as further down, such a face is refused.
    EXPECT_EQ(YFont::FindSystemFont(wanted.name, wanted.bold, wanted.italic, true).GetPath(),
              DejaVu(wanted.file).GetPath());
  }
  EXPECT_EQ(MessageOf([] { YFont::FindSystemFont("Nosuch", false, false, true); }),
            "Font Nosuch was not found in the system.");
  EXPECT_EQ(MessageOf([] { YFont::FindSystemFont("DejaVu Sans", false, true, false); }),
            "Font DejaVu Sans was not found in the system with correct styles.");

  int faces = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("/usr/share/fonts")) {
    if (!entry.is_regular_file()) continue;
    YFont font;
    try {
      font.LoadFromFile(YFontDescriptor(YString::FromUTF8(entry.path().native())));
    } catch (const YException&) {
      // Files that don't load as fonts are passed over, and the count below makes sure that enough
      // others were left.
      continue;
    }
    ++faces;
    // Each face must be found again by the name and styles it reports, with no substitute allowed.
    const auto& found =
        YFont::FindSystemFont(font.GetFaceName(), font.IsBold(), font.IsItalic(), false);
    EXPECT_EQ(YFontDescriptor::Compare(found, font), 0) << entry;
  }
  EXPECT_GT(faces, 10);

  YFont font;
  // The face of this name is bold but upright, so the font has to slant it by itself to be italic.
  font.LoadSystemFont("DejaVu Sans", false, true, true);
  EXPECT_TRUE(font.IsItalic());
}

TEST(Font, OpensFilesBelowAccentedFolders) {
  const TempFolder folder;
  const auto accented = folder.Path() / "Schriften für Gérard";
  std::filesystem::create_directory(accented);
  std::filesystem::create_symlink(kFolder / "DejaVuSans.ttf", accented / "é.ttf");
  YFont font;
  font.LoadFromFile(YFontDescriptor(YString::FromUTF8((accented / "é.ttf").native())));
  EXPECT_EQ(font.GetFaceName(), "DejaVu Sans Book");
}
}  // namespace
