#pragma once

#include <cstdint>
#include <vector>

#include "gui/draw/font.h"

/// Where the lines of a text begin and end that is edited over several lines. A line ends before a
/// line feed, before the blank at which it was broken or, where a word is wider than the field,
/// within the word. So every position belongs to one line, and no character is lost.
class YEditLines {
 public:
  struct Line {
    int32_t start = 0;
    int32_t length = 0;
  };
  static constexpr int32_t kUnlimited = std::numeric_limits<int32_t>::max();

  /// Breaks at line feeds and, unless the width is unlimited, wherever a line would be wider.
  void Build(const YString& text, YFont& font, int32_t width);

  int32_t Count() const { return static_cast<int32_t>(lines_.size()); }
  const Line& operator[](int32_t index) const { return lines_[static_cast<size_t>(index)]; }
  /// The line that holds a position of the text.
  int32_t Find(int32_t position) const;
  /// Of the widest line.
  int32_t GetWidth() const { return width_; }

 private:
  std::vector<Line> lines_ = {{}};
  int32_t width_ = 0;
};
