/*
 * Finds where the lines of a text end and where they stand in the rectangle. The constructor goes
 * through the lines once, for their count, the size and the top, and keeps none of them.
 * `DrawGlyphs` measures them again, starting each at the `next` of the one before, and gets its
 * pen from `PlaceLine`. Both passes must break alike, so they share the same measuring methods.
 */
#include "gui/draw/text_layout.h"

#include <algorithm>

YTextLayout::YTextLayout(const YString& text, YFont& font, const YRect& rect, uint8_t layout)
    : text_(text), font_(font), rect_(rect), layout_(layout) {
  if (layout_ & YTextSingleLine) {
    lineCount_ = text_.IsEmpty() ? 0 : 1;
    size_.x = MeasureSingleLine().width;
  } else {
    // A rectangle too narrow for the next character ends the text.
    for (Line line = MeasureLine(0); line.next > line.start; line = MeasureLine(line.next)) {
      ++lineCount_;
      size_.x = std::max(size_.x, line.width);
    }
  }
  size_.y = lineCount_ * font_.GetLineHeight();

  const int32_t room = rect_.Height() - size_.y;
  int32_t offset = 0;
  if (layout_ & YTextVerticalCenter) {
    offset = room / 2;
  } else if (layout_ & YTextBottom) {
    offset = room;
  }
  top_ = rect_.top + std::max(offset, 0);
}

YTextLayout::Line YTextLayout::MeasureLine(int32_t start) const {
  const int32_t room = rect_.Width();
  Line line{.start = start, .end = start, .next = start};
  Line atBreak = line;  // the line as it is when it ends at the last break character so far
  while (line.next < text_.Length()) {
    const char32_t character = YCharacterAt(text_, line.next);
    const int32_t next = YNextCharacter(text_, line.next);
    int32_t width = 0;
    if (character <= u' ') {
      // Copied before the break character is added, so the line's end and width leave it out,
      // while `next` skips it and the following line doesn't start with a space.
      atBreak = line;
      atBreak.next = next;
      ++atBreak.characters;
      if (character == u'\n') return atBreak;
      if (IsStretchable(character)) ++line.stretches;
    }
    if (YTakesRoom(character)) width = font_.GetCharacterWidth(character);
    // Subtracting avoids the overflow that a sum could run into when the room is close to the
    // largest `int32_t`, the default width of `YMeasureText`.
    if (width > room - line.width) {
      Line& full = atBreak.next > start ? atBreak : line;
      full.isWrapped = true;
      return full;
    }
    line.width += width;
    line.end = line.next = next;
    ++line.characters;
  }
  return line;
}

YTextLayout::Line YTextLayout::MeasureSingleLine() const {
  Line line;
  while (line.end < text_.Length() && text_[line.end] != u'\n') {
    const char32_t character = YCharacterAt(text_, line.end);
    if (YTakesRoom(character)) line.width += font_.GetCharacterWidth(character);
    line.end = YNextCharacter(text_, line.end);
  }
  return line;
}

YTextLayout::Pen YTextLayout::PlaceLine(const Line& line, int32_t top) const {
  const int32_t room = rect_.Width() - line.width;
  Pen pen{.place = {rect_.left, top}};
  switch (layout_ & YTextJustified) {
    case YTextCenter:
      // An odd pixel goes to the left: 5 spare pixels move the line by 3. Room is negative if a
      // single line is too wide, which then sticks out on both sides.
      pen.place.x += (room + 1) >> 1;
      break;
    case YTextRight:
      pen.place.x += room;
      break;
    case YTextJustified:
      // The last line of a paragraph stays as it is. The others get what they lack between their
      // characters, and the rest at their spaces.
      if (!line.isWrapped) break;
      // With 23 spare pixels and 5 characters, each gets 23 / 4 = 5, and the remainder of 3 is
      // left for the spaces. A single character would mean a division by zero.
      if (line.characters > 1) pen.perCharacter = room / (line.characters - 1);
      pen.remainder = room - (line.characters - 1) * pen.perCharacter;
      break;
    default:
      break;
  }
  return pen;
}

YPoint YMeasureText(YFont& font, const YString& text, int32_t width, uint8_t layout) {
  return YTextLayout(text, font, YRect::OfSize({width, 0}), layout).GetSize();
}
