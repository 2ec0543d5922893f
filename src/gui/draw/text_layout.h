#pragma once

#include <cstdint>
#include <limits>

#include "gui/draw/font.h"
#include "gui/draw/geometry.h"
#include "gui/draw/text_flags.h"
#include "text/characters.h"
#include "text/string.h"

/// Breaks a text into lines and places them in a rectangle. What measures a text and what draws it
/// use the same layout, so a control is exactly as large as its text. Text, font and rectangle stay
/// the caller's; nothing is allocated.
class YTextLayout {
 public:
  /// `layout` holds bits of `YTextFlags`. A text wraps at spaces, and within a word
  /// that is wider than the rectangle.
  YTextLayout(const YString& text, YFont& font, const YRect& rect, uint8_t layout);

  /// The width of the widest line and the height of all.
  YPoint GetSize() const { return size_; }

  /// Calls `draw(const YAlphaMask&, YPoint)` for each glyph that has pixels, with the place of its
  /// mask. Lines that start below the rectangle are left out, but for the first.
  template <class Draw>
  void DrawGlyphs(Draw&& draw) const;

 private:
  /// Positions count units, as everywhere; characters are what justified lines spread.
  struct Line {
    int32_t start = 0;
    int32_t end = 0;   // of what is drawn
    int32_t next = 0;  // where the next line starts
    int32_t width = 0;
    int32_t characters = 0;
    int32_t stretches = 0;  // spaces and tabs that can be widened
    bool isWrapped = false;
  };
  struct Pen {
    YPoint place;
    int32_t perCharacter = 0;
    int32_t remainder = 0;
  };

  static bool IsStretchable(char32_t character) { return character == u' ' || character == u'\t'; }

  Line MeasureLine(int32_t start) const;
  Line MeasureSingleLine() const;
  Pen PlaceLine(const Line& line, int32_t top) const;

  const YString& text_;
  YFont& font_;
  YRect rect_;
  uint8_t layout_;
  int32_t lineCount_ = 0;
  YPoint size_;
  int32_t top_ = 0;
};

template <class Draw>
void YTextLayout::DrawGlyphs(Draw&& draw) const {
  int32_t top = top_;
  Line line;
  for (int32_t i = 0; i < lineCount_ && (i == 0 || top <= rect_.bottom); ++i) {
    line = layout_ & YTextSingleLine ? MeasureSingleLine() : MeasureLine(line.next);
    Pen pen = PlaceLine(line, top);
    for (int32_t at = line.start; at < line.end; at = YNextCharacter(text_, at)) {
      const char32_t character = YCharacterAt(text_, at);
      if (!YTakesRoom(character)) continue;
      const YGlyph& glyph = font_.GetGlyph(character);
      if (!glyph.mask.IsEmpty()) draw(glyph.mask, pen.place + glyph.place);
      pen.place += glyph.advance;
      pen.place.x += font_.GetCharacterSpacing() + pen.perCharacter;
      if (IsStretchable(character) && line.stretches > 0) {
        const int32_t share = pen.remainder / line.stretches--;
        pen.place.x += share;
        pen.remainder -= share;
      }
    }
    top += font_.GetLineHeight();
  }
}

/// How much room a text takes: the width of its widest line, and its height. Without a width only
/// line feeds break lines.
YPoint YMeasureText(YFont& font, const YString& text,
                    int32_t width = std::numeric_limits<int32_t>::max(), uint8_t layout = 0);
