/*
 * Opens faces with FreeType, measures texts and renders characters into masks. Each way of loading
 * ends in `Open`, which replaces the face and resets the line metrics, so `SetSize` has to follow
 * before glyphs are asked for. Rendered glyphs are kept in `glyphs_`, with pointers to some of
 * them in `latin_`; whatever changes the face, its styles or its size empties both.
 */
#include "gui/draw/font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_BITMAP_H

#include <algorithm>
#include <cmath>
#include <utility>

#include "text/characters.h"
#include "text/exception.h"

namespace {
/// Started by the first font and kept until the last one is gone, so that a plug-in that only plays
/// never loads it.
std::shared_ptr<FT_LibraryRec_> GetFreeType() {
  // The static holds one reference and each face another, so a face closed after the static is
  // gone still finds the library running. If the start fails, the next call tries again.
  static const std::shared_ptr<FT_LibraryRec_> library = [] {
    FT_Library started = nullptr;
    if (FT_Init_FreeType(&started) != 0) throw YException("Could not initialize FreeType.");
    return std::shared_ptr<FT_LibraryRec_>(started, FT_Done_FreeType);
  }();
  return library;
}

/// FreeType counts in 64ths of a pixel.
int32_t ToPixels(FT_Pos value) {
  return static_cast<int32_t>(value / 64);
}

/// What FreeType rendered, with a byte for each pixel.
struct GrayBitmap : FT_Bitmap {
  GrayBitmap(FT_Library freeType, const FT_Bitmap& source) : FT_Bitmap{}, library(freeType) {
    // A failed conversion leaves no rows and no columns, which `RenderGlyph` treats like a
    // character without pixels.
    if (FT_Bitmap_Convert(library, &source, this, 1) != 0) rows = width = 0;
  }
  GrayBitmap(const GrayBitmap&) = delete;
  GrayBitmap& operator=(const GrayBitmap&) = delete;
  ~GrayBitmap() { FT_Bitmap_Done(library, this); }

  FT_Library library;
};
}  // namespace

/// An open face with what it reads from.
struct YFont::Face {
  Face() = default;
  Face(const Face&) = delete;
  Face& operator=(const Face&) = delete;
  // Runs before the members go, so the face is closed while its library and bytes still exist.
  ~Face() { FT_Done_Face(handle); }

  std::shared_ptr<FT_LibraryRec_> library = GetFreeType();
  YDataBlock bytes;
  FT_Face handle = nullptr;
};

void YFontDescriptor::SetFromFace(const FT_FaceRec_& face) {
  faceName_ = YString::FromCString(face.family_name);
  const YString style = YString::FromCString(face.style_name);
  const bool isPlain = style.IsEmpty() || style.EqualsNoCase("regular") ||
                       style.EqualsNoCase("italic") || style.EqualsNoCase("bold");
  if (!isPlain) faceName_ += " " + style;
  isItalic_ = (face.style_flags & FT_STYLE_FLAG_ITALIC) != 0;
  isBold_ = (face.style_flags & FT_STYLE_FLAG_BOLD) != 0;
}

int32_t YFontDescriptor::Compare(const YFontDescriptor& a, const YFontDescriptor& b) {
  const int32_t names = YString::CompareNoCaseNoAccents(a.faceName_, b.faceName_);
  // Plain counts 0, bold or italic 1, both 2; bold and italic of one name therefore compare as
  // equal.
  return names != 0 ? names : a.isBold_ - b.isBold_ + a.isItalic_ - b.isItalic_;
}

YFont::YFont() = default;
YFont::~YFont() = default;

void YFont::LoadSystemFont(const YString& name, bool bold, bool italic, bool anyStyle) {
  LoadFromFile(FindSystemFont(name, bold, italic, anyStyle));
  SynthesizeStyles(bold, italic);
}

void YFont::LoadFromFile(const YFontDescriptor& file) {
  const YDataBlock path = file.GetPath().ToUTF8(true);
  FT_Open_Args source{};
  source.flags = FT_OPEN_PATHNAME;
  source.pathname = reinterpret_cast<char*>(const_cast<uint8_t*>(path.Data()));
  Open(source, {});
  path_ = file.GetPath();
}

void YFont::LoadFromMemory(const YDataBlock& file) {
  FT_Open_Args source{};
  source.flags = FT_OPEN_MEMORY;
  source.memory_base = file.Data();
  source.memory_size = static_cast<FT_Long>(file.Size());
  // FreeType reads from these bytes as long as the face is open, so `Open` stores the block beside
  // it.
  Open(source, file);
}

void YFont::Open(const FT_Open_Args_& source, const YDataBlock& bytes) {
  // The old face goes first, so a failure below leaves the font without any.
  Unload();
  auto face = std::make_unique<Face>();
  face->bytes = bytes;
  const FT_Error error = FT_Open_Face(face->library.get(), &source, 0, &face->handle);
  if (error != 0) {
    YThrowInvalidContents(error == FT_Err_Unknown_File_Format ? YString("Unknown font file format.")
                                                              : "Invalid font file format.");
  }
  face_ = std::move(face);
  SetFromFace(*face_->handle);
  ascent_ = descent_ = lineHeight_ = 0;
}

void YFont::Unload() {
  ClearGlyphCache();
  face_.reset();
}

void YFont::SynthesizeStyles(bool bold, bool italic) {
  ClearGlyphCache();
  const bool widens = bold && !isBold_;
  const bool slants = italic && !isItalic_;
  if (!face_ || (!widens && !slants)) return;
  FT_Matrix matrix{widens ? 0x14000 : 0x10000, slants ? 0x4000 : 0, 0, 0x10000};
  FT_Set_Transform(face_->handle, &matrix, nullptr);
  isBold_ |= widens;
  isItalic_ |= slants;
}

void YFont::SetSize(double height, double width) {
  ClearGlyphCache();
  const auto isPossible = [](double size) { return std::abs(size) < 0x8000; };
  const auto whole = [](double size) { return static_cast<FT_UInt>(std::max(-size, 0.0)); };
  // 12.5 becomes 800. With the resolutions of 0 below, FreeType assumes 72 dots per inch, where a
  // point is a pixel.
  const auto fine = [](double size) { return static_cast<FT_F26Dot6>(size * 64); };

  // Stands when there is no face or a size is out of range, so that the check below throws before
  // it touches `face_`.
  FT_Error error = FT_Err_Invalid_Pixel_Size;
  if (face_ && isPossible(height) && isPossible(width)) {
    error = width >= 0 && height >= 0
                ? FT_Set_Char_Size(face_->handle, fine(width), fine(height), 0, 0)
                : FT_Set_Pixel_Sizes(face_->handle, whole(width), whole(height));
  }
  if (error != 0 || face_->handle->size->metrics.height <= 0) {
    throw YException(Translate("Unable to accept required font size."));
  }
  const FT_Size_Metrics& metrics = face_->handle->size->metrics;
  ascent_ = ToPixels(metrics.ascender);
  descent_ = -ToPixels(metrics.descender);
  // A face may ask for less than its own extent: with height 18, ascent 15 and descent 4, lines
  // stand 19 apart.
  lineHeight_ = std::max(ToPixels(metrics.height), ascent_ + descent_);
  height_ = height;
  width_ = width;
}

void YFont::ClearGlyphCache() {
  latin_.fill(nullptr);
  glyphs_.clear();
}

const YGlyph& YFont::FindGlyph(char32_t character) {
  auto found = glyphs_.find(character);
  // Characters that fail are kept too, as empty glyphs, and aren't tried again. The map never
  // moves its entries when it grows, so pointers in `latin_` stay valid.
  if (found == glyphs_.end()) found = glyphs_.emplace(character, RenderGlyph(character)).first;
  if (character < latin_.size()) latin_[character] = &found->second;
  return found->second;
}

YGlyph YFont::RenderGlyph(char32_t character) const {
  YGlyph glyph;
  if (!face_) return glyph;
  constexpr FT_Int32 kFlags = FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT;
  if (FT_Load_Char(face_->handle, character, kFlags) != 0) return glyph;
  const FT_GlyphSlot slot = face_->handle->glyph;
  glyph.advance = {ToPixels(slot->advance.x), ToPixels(slot->advance.y)};
  // `bitmap_top` counts up from the base line, `place` down from the top of the line: ascent 12
  // and top 9 put the mask 3 pixels down.
  glyph.place = {slot->bitmap_left, ascent_ - slot->bitmap_top};
  // Few faces have a tab. It takes the room of the box that stands for a missing character, which
  // nobody wants to see.
  if (character < u' ') return glyph;

  // Fonts made of pixels have fewer bits for each.
  const GrayBitmap gray(face_->library.get(), slot->bitmap);
  const auto columns = static_cast<int32_t>(gray.width);
  const auto rows = static_cast<int32_t>(gray.rows);
  glyph.mask.SetSize({columns, rows});
  if (glyph.mask.IsEmpty()) return glyph;
  for (int32_t y = 0; y < rows; ++y) {
    const uint8_t* const row = gray.buffer + static_cast<ptrdiff_t>(y) * gray.pitch;
    std::transform(row, row + columns, glyph.mask.Row(y), [&](uint8_t level) {
      // Stretches the levels to 0 to 255: of 2 levels, 1 becomes 255; of 4, 2 becomes 170.
      return static_cast<uint8_t>(level * 255 / (gray.num_grays - 1));
    });
  }
  glyph.mask.BuildSpans();
  return glyph;
}

int32_t YFont::GetTextWidth(const YString& text) {
  int32_t width = 0;
  for (int32_t at = 0; at < text.Length(); at = YNextCharacter(text, at)) {
    width += GetCharacterWidth(YCharacterAt(text, at));
  }
  return width;
}

YFont::Fit YFont::FitWords(const YString& text, int32_t maxWidth) {
  Fit fit{};
  Fit words{};
  while (fit.length < text.Length()) {
    const char32_t character = YCharacterAt(text, fit.length);
    // The break is noted before the blank is measured, so a blank that no longer fits still ends
    // the line. Its unit counts in the length but not in the width: "ab cd" at 10 pixels a
    // character and a maximum of 45 gives length 3 and width 20.
    if (character <= u' ') words = {fit.length + 1, fit.width};
    if (character == u'\n') return words;
    if (YTakesRoom(character)) {
      const int32_t width = GetCharacterWidth(character);
      // Without a word that fits, the line is cut between characters. The length is 0 if even the
      // first one is too wide, so a caller that loops has to advance by itself.
      if (width > maxWidth - fit.width) return words.length > 0 ? words : fit;
      fit.width += width;
    }
    fit.length = YNextCharacter(text, fit.length);
  }
  return fit;
}

YFont::Fit YFont::FitCharacters(const YString& text, int32_t maxWidth) {
  Fit fit{};
  // The line feed isn't counted here, whereas `FitWords` includes it in the length.
  while (fit.length < text.Length() && text[fit.length] != u'\n') {
    const char32_t character = YCharacterAt(text, fit.length);
    if (YTakesRoom(character)) {
      const int32_t width = GetCharacterWidth(character);
      if (width > maxWidth - fit.width) break;
      fit.width += width;
    }
    fit.length = YNextCharacter(text, fit.length);
  }
  return fit;
}
