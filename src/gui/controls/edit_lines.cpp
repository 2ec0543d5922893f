#include "gui/controls/edit_lines.h"

#include <algorithm>

#include "text/characters.h"

void YEditLines::Build(const YString& text, YFont& font, int32_t width) {
  lines_.clear();
  width_ = 0;
  int32_t start = 0;
  int32_t blank = -1;  // the last one in the line
  int32_t lineWidth = 0;
  const auto endLine = [&](int32_t end, int32_t next) {
    lines_.push_back({start, end - start});
    start = next;
    blank = -1;
    width_ = std::max(width_, lineWidth);
    lineWidth = 0;
  };
  for (int32_t at = 0; at < text.Length();) {
    const char32_t character = YCharacterAt(text, at);
    const int32_t next = YNextCharacter(text, at);
    if (character == u'\n') {
      endLine(at, next);
      at = next;
      continue;
    }
    if (character <= u' ') blank = at;
    const int32_t advance = YTakesRoom(character) ? font.GetCharacterWidth(character) : 0;
    if (advance > width - lineWidth && at > start) {
      // What stands behind the blank goes to the next line, and is measured there.
      if (blank >= 0) {
        at = blank + 1;
        endLine(blank, at);
      } else {
        endLine(at, at);
      }
      continue;
    }
    lineWidth += advance;
    at = next;
  }
  endLine(text.Length(), text.Length());
}

int32_t YEditLines::Find(int32_t position) const {
  const auto after = std::ranges::upper_bound(lines_, position, {}, &Line::start);
  return std::max(static_cast<int32_t>(after - lines_.begin()) - 1, 0);
}
