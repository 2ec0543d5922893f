#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>

#include "core/object.h"
#include "gui/draw/alpha_mask.h"
#include "text/data_block.h"
#include "text/string.h"

struct FT_FaceRec_;
struct FT_Open_Args_;

/// What a face is called, and where it lies.
class YFontDescriptor : public YObject {
 public:
  YFontDescriptor() = default;
  /// A file that nobody has looked into yet.
  explicit YFontDescriptor(YString path) : path_(std::move(path)) {}

  const YString& GetPath() const { return path_; }
  const YString& GetFaceName() const { return faceName_; }
  bool IsBold() const { return isBold_; }
  bool IsItalic() const { return isItalic_; }

  /// Takes name and styles from an open face. A face of an unusual cut, such as a condensed one,
  /// has the cut in its name.
  void SetFromFace(const FT_FaceRec_& face);
  /// By name, without regard to case and accents, then by the number of styles. Negative when `a`
  /// comes first.
  static int32_t Compare(const YFontDescriptor& a, const YFontDescriptor& b);

 protected:
  YString path_;
  YString faceName_;
  bool isBold_ = false;
  bool isItalic_ = false;
};

/// One character as pixels.
struct YGlyph {
  YPoint advance;   // from this character's pen to the next one's
  YPoint place;     // of the mask, from the pen at the top of the line
  YAlphaMask mask;  // empty where there is nothing to draw
};

/// One face at one size. Every text is measured and drawn with glyphs that a font renders at their
/// first use and keeps, so neither allocates anything afterwards.
///
/// A font serves the thread of the user interface.
class YFont : public YFontDescriptor {
 public:
  YFont();
  ~YFont() override;

  /// The installed face of that name and with those styles. With `anyStyle` the plainest one of the
  /// name will do. Throws when there is none. Finds out what is installed when first called.
  static const YFontDescriptor& FindSystemFont(const YString& name, bool bold, bool italic,
                                               bool anyStyle);

  /// Each opens a face, which has no size yet, or throws. A system font that isn't found leaves the
  /// font as it was.
  void LoadSystemFont(const YString& name, bool bold, bool italic, bool anyStyle);
  void LoadFromFile(const YFontDescriptor& file);
  /// The font shares the bytes as long as it uses them.
  void LoadFromMemory(const YDataBlock& file);
  void Unload();

  /// Widens and slants the glyphs for styles that the face itself lacks.
  void SynthesizeStyles(bool bold, bool italic);
  /// The height of an em in pixels, and its width unless that is 0. Negative sizes are rounded to
  /// whole pixels. Throws when the face can't be had at this size.
  void SetSize(double height, double width = 0);
  double GetHeight() const { return height_; }
  double GetWidth() const { return width_; }

  /// From the top of a line to its base line, from there down, and from line to line.
  int32_t GetAscent() const { return ascent_; }
  int32_t GetDescent() const { return descent_; }
  int32_t GetLineHeight() const { return lineHeight_; }
  /// Added behind each character, by all that measures and draws.
  int32_t GetCharacterSpacing() const { return characterSpacing_; }
  void SetCharacterSpacing(int32_t pixels) { characterSpacing_ = pixels; }

  /// Valid until the face, its styles or its size change. A character that the face can't draw is
  /// empty.
  const YGlyph& GetGlyph(char32_t character) {
    if (character < latin_.size() && latin_[character]) return *latin_[character];
    return FindGlyph(character);
  }
  int32_t GetCharacterWidth(char32_t character) {
    return GetGlyph(character).advance.x + characterSpacing_;
  }

  /// The width of a text in one line, whatever characters it holds.
  int32_t GetTextWidth(const YString& text);
  /// How much of a text fits into a width, in units of the text, and how wide that is. `FitWords`
  /// stops behind a word if one fits; both stop at a line feed.
  struct Fit {
    int32_t length;
    int32_t width;
  };
  Fit FitWords(const YString& text, int32_t maxWidth);
  Fit FitCharacters(const YString& text, int32_t maxWidth);

 private:
  struct Face;

  void Open(const FT_Open_Args_& source, const YDataBlock& bytes);
  void ClearGlyphCache();
  const YGlyph& FindGlyph(char32_t character);
  YGlyph RenderGlyph(char32_t character) const;

  std::unique_ptr<Face> face_;
  double height_ = 0;
  double width_ = 0;
  int32_t ascent_ = 0;
  int32_t descent_ = 0;
  int32_t lineHeight_ = 0;
  int32_t characterSpacing_ = 0;
  std::unordered_map<char32_t, YGlyph> glyphs_;
  std::array<const YGlyph*, 256> latin_{};  // the ones that nearly every text consists of
};
