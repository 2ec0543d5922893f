/*
 * Breaks styled text and embedded objects into lines, and measures and paints them. MeasureLine is
 * the core: from a position it finds one line, its size and the start of the next, and both the
 * height for a width and the drawing walk the text with it. Lines are not kept, so Draw finds them
 * again and needs the width of the layout to arrive at the same breaks. Positions count UTF-16
 * units in a run, of which a character may take two.
 */
#include "gui/markup/paragraph.h"

#include <algorithm>
#include <limits>

#include "gui/draw/drawer.h"
#include "gui/draw/font.h"
#include "gui/draw/hsv.h"
#include "text/characters.h"

namespace {

/// Takes the character at `unit` and moves on to the next one.
char32_t TakeCharacter(std::u16string_view text, size_t& unit) {
  const char32_t character = text[unit++];
  // A surrogate without its partner is returned as it is, and takes one unit.
  if (!YIsHighSurrogate(text[unit - 1]) || unit == text.size() || !YIsLowSurrogate(text[unit])) {
    return character;
  }
  // For the units D83D and DE00 the lower ten bits are 3D and 200; joined they make F600, and
  // adding 10000 gives 1F600, all in hexadecimal.
  return 0x10000 + ((character & 0x3FF) << 10 | (text[unit++] & 0x3FF));
}

constexpr bool IsBreak(char32_t character) {
  // Control characters break a line too, but a no-break space, U+00A0, lies above this limit and
  // does not.
  return character <= U' ';
}
constexpr bool IsBlank(char32_t character) {
  return character == U' ' || character == U'\t';
}

}  // namespace

YSTMLParagraph::YSTMLParagraph(const YSTMLParagraph& other)
    : YSTMLItem(other), alignment(other.alignment), isSingleLine(other.isSingleLine) {
  // A run owns its object, so the vector cannot be copied as a whole; each object is cloned.
  for (const YSTMLRun& run : other.runs) {
    runs.push_back({run.text, run.object ? run.object->CloneObject() : nullptr, run.font, run.color,
                    run.alpha, run.isInverse});
  }
}

std::unique_ptr<YSTMLItem> YSTMLParagraph::Clone() const {
  return std::unique_ptr<YSTMLItem>(new YSTMLParagraph(*this));
}

// ---- Sizes

void YSTMLParagraph::Line::Add(const YFont& font) {
  height = std::max(height, font.GetLineHeight());
  ascent = std::max(ascent, font.GetAscent());
}

YSTMLParagraph::Line YSTMLParagraph::MeasureLine(YSTMLContext& context, Position start,
                                                 int32_t room) const {
  Line line{.start = start, .end = start, .next = start};
  Line atBreak = line;  // the line as it is when it ends at the last blank so far
  // A line takes at least one character, however narrow it is.
  const auto isFull = [&](int32_t width) {
    return !isSingleLine && line.characters > 0 && width > room - line.width;
  };
  const auto wrap = [&] {
    // With a break behind it, the line goes back there and the begun word moves down whole.
    // Otherwise the cut comes right before the character that did not fit.
    Line& full = atBreak.characters > 0 ? atBreak : line;
    full.isWrapped = true;
    return full;
  };
  const auto take = [&](int32_t width, Position next) {
    line.width += width;
    line.end = line.next = next;
    ++line.characters;
  };

  for (size_t i = start.run; i < runs.size(); ++i) {
    const YSTMLRun& run = runs[i];
    if (run.object) {
      const YPoint size = run.object->GetNaturalSize(context);
      // The test comes before the height is raised, so that an object that moves to the next line
      // does not make this one taller.
      if (isFull(size.x)) return wrap();
      line.height = std::max(line.height, size.y);
      take(size.x, {i + 1, 0});
      continue;
    }
    if (run.text.empty()) continue;
    YFont& font = context.GetFont(run.font);
    for (size_t unit = i == start.run ? start.unit : 0; unit < run.text.size();) {
      const char32_t character = TakeCharacter(run.text, unit);
      const int32_t width = YTakesRoom(character) ? font.GetCharacterWidth(character) : 0;
      if (IsBreak(character)) {
        // The font counts even if the character is dropped at the break; a line with nothing but a
        // line feed gets its height from this.
        line.Add(font);
        atBreak = line;
        // The break itself is skipped but counted. For "ab cd" broken at the blank, the end stands
        // behind b, the next line starts at c, and there are 3 characters, though the width holds
        // only two.
        atBreak.next = {i, unit};
        ++atBreak.characters;
        // This line is not marked as wrapped, so DrawLine does not stretch it.
        if (character == U'\n') return atBreak;
        if (isFull(width)) return wrap();
        // Counted after atBreak was copied, so a blank at which the line breaks gets no share when
        // the line is justified.
        if (IsBlank(character)) ++line.blanks;
      } else {
        if (isFull(width)) return wrap();
        line.Add(font);
      }
      take(width, {i, unit});
    }
  }
  // The two positions agree only if the last thing taken was a break; a single line then drops it
  // from its width.
  const bool endsInBlank = atBreak.characters > 0 && atBreak.next == line.next;
  return isSingleLine && endsInBlank ? atBreak : line;
}

int32_t YSTMLParagraph::GetHeightForWidth(YSTMLContext& context, int32_t width,
                                          int32_t& usedWidth) {
  int32_t total = 0;
  for (Position next;;) {
    const Line line = MeasureLine(context, next, width);
    // Only the end of the text gives a line without characters, as even an empty line counts its
    // line feed.
    if (line.characters == 0) break;
    total += line.height;
    usedWidth = std::max(usedWidth, line.width);
    if (isSingleLine) break;
    next = line.next;
  }
  // Text without any line still takes the height of its first font, which is why there must be a
  // run.
  return total > 0 ? total : context.GetFont(runs.front().font).GetLineHeight();
}

void YSTMLParagraph::Layout(YSTMLContext& context, YPoint room) {
  int32_t usedWidth = 0;
  height_ = GetHeightForWidth(context, room.x, usedWidth);
}

int32_t YSTMLParagraph::GetMinWidth(YSTMLContext& context) {
  // The room of 0 has no effect, since a single line is never full.
  if (isSingleLine) return MeasureLine(context, {}, 0).width;
  int32_t widest = 0;
  int32_t word = 0;
  // A word goes on across runs, as its style may change midway, and an object counts as part of
  // the word it touches. Only a break ends the sum.
  for (const YSTMLRun& run : runs) {
    if (run.object) word += run.object->GetNaturalSize(context).x;
    for (size_t unit = 0; unit < run.text.size();) {
      const char32_t character = TakeCharacter(run.text, unit);
      if (IsBreak(character)) {
        widest = std::max(widest, word);
        word = 0;
      } else {
        word += context.GetFont(run.font).GetCharacterWidth(character);
      }
    }
  }
  return std::max(widest, word);
}

int32_t YSTMLParagraph::GetMinHeight(YSTMLContext& context) {
  int32_t tallest = 0;
  for (const YSTMLRun& run : runs) {
    tallest = std::max(tallest, run.object ? run.object->GetNaturalSize(context).y
                                           : context.GetFont(run.font).GetLineHeight());
  }
  return tallest;
}

// ---- Drawing

void YSTMLParagraph::Draw(YSTMLContext& context, const YRect& rect, bool inverted) {
  inverted = DrawBackground(context, rect, inverted);
  const YRect clip = context.drawer.GetClipRect();
  int32_t top = rect.top;
  for (Position next; top <= std::min(rect.bottom, clip.bottom);) {
    const Line line = MeasureLine(context, next, rect.Width());
    if (line.characters == 0) return;
    // Lines above the clip rectangle are still measured, because each one tells where the next
    // starts.
    if (top + line.height > clip.top) {
      DrawLine(context, line, {rect.left, top}, rect.Width(), inverted);
    }
    if (isSingleLine) return;
    top += line.height;
    next = line.next;
  }
}

void YSTMLParagraph::DrawLine(YSTMLContext& context, const Line& line, YPoint place, int32_t room,
                              bool inverted) const {
  YDrawer& drawer = context.drawer;
  YPoint pen = place;
  int32_t gap = 0;        // behind each character of a justified line
  int32_t remainder = 0;  // shared by its blanks
  int32_t blanks = line.blanks;
  const int32_t free = room - line.width;
  // 5 free pixels move the pen by 3. For a line wider than the room the number is negative, and
  // the pen moves left.
  if (alignment == YTextCenter) pen.x += (free + 1) >> 1;
  if (alignment == YTextRight) pen.x += free;
  if (alignment == YTextJustified && line.isWrapped && free > 0) {
    // With 23 free pixels and 11 characters, each of 10 gaps gets 2, and the 3 that remain go to
    // the blanks.
    const int32_t gaps = line.characters - 1;
    if (gaps > 0) gap = free / gaps;
    remainder = free - gaps * gap;
  }

  // A line that ends with an object has its end at the start of the following run, which may be
  // one past the last; hence both conditions.
  for (size_t i = line.start.run; i < runs.size() && i <= line.end.run; ++i) {
    const YSTMLRun& run = runs[i];
    if (run.object) {
      // The line ended in front of this object, which belongs to the next one.
      if (line.end == Position{i, 0}) return;
      // The object gets the full height of the line, so that its own vertical alignment works
      // within it.
      const YPoint size = {run.object->GetNaturalSize(context).x, line.height};
      run.object->Draw(context, YRect::At(pen, size), inverted);
      pen.x += size.x + gap;
      continue;
    }
    const size_t end = i == line.end.run ? line.end.unit : run.text.size();
    size_t unit = i == line.start.run ? line.start.unit : 0;
    if (unit >= end) continue;
    YFont& font = context.GetFont(run.font);
    // This puts all fonts of a line on one baseline: with ascents of 20 and 14, the smaller one
    // moves down by 6.
    const int32_t baseTop = line.ascent - font.GetAscent();
    YColor color = context.GetColor(run.color).Weakened(run.alpha);
    // An inverse run on an inverted ground has its usual colour, as the two cancel out.
    if (run.isInverse != inverted) color = InvertBrightness(color);
    YColor highlight;
    if (run.isInverse) {
      highlight = drawer.GetStdColor(YStdColor::Text);
      if (inverted) highlight = highlight.Inverted();
    }
    while (unit < end) {
      const char32_t character = TakeCharacter(run.text, unit);
      if (!YTakesRoom(character)) continue;
      const YGlyph& glyph = font.GetGlyph(character);
      int32_t width = glyph.advance.x + font.GetCharacterSpacing();
      if (IsBlank(character) && blanks > 0) {
        // Dividing by the blanks still to come uses up the remainder exactly: 7 pixels on 3 blanks
        // give 2, 2 and 3.
        const int32_t share = remainder / blanks--;
        width += share;
        remainder -= share;
      }
      if (run.isInverse) {
        // The gap belongs to the block, or a justified line would show stripes.
        drawer.FillRectangle(YRect::At(pen, {width + gap, line.height}), highlight,
                             YColorOp::AlphaBlend);
      }
      if (!glyph.mask.IsEmpty()) {
        drawer.AlphaMask(YRect::At(pen + glyph.place + YPoint{0, baseTop}, glyph.mask.Size()),
                         glyph.mask, {}, color, YColorOp::AlphaBlend);
      }
      pen.x += width + gap;
    }
  }
}
