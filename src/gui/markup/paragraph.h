#pragma once

#include <string>

#include "gui/draw/text_flags.h"
#include "gui/markup/objects.h"
#include "gui/window/content.h"

/// Text in one style, or an object that stands in the text like a character.
struct YSTMLRun {
  std::u16string text;
  std::unique_ptr<YSTMLObject> object;
  YStdFont font = kControlFont;    // or the default one
  std::optional<YStdColor> color;  // the default one without
  uint8_t alpha = 255;
  bool isInverse = false;

  bool IsEmpty() const { return text.empty() && !object; }
};

/// Text that wraps at blanks, and within a word that is wider than the line. A line feed ends a
/// line.
class YSTMLParagraph : public YSTMLItem {
 public:
  YSTMLParagraph() = default;

  std::unique_ptr<YSTMLItem> Clone() const override;
  void Layout(YSTMLContext& context, YPoint room) override;
  int32_t GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t GetMinWidth(YSTMLContext& context) override;
  int32_t GetMinHeight(YSTMLContext& context) override;
  bool IsWrapping() const override { return !isSingleLine; }
  void Draw(YSTMLContext& context, const YRect& rect, bool inverted) override;

  /// At least one.
  std::vector<YSTMLRun> runs;
  YTextFlags alignment = YTextJustified;
  /// Stays on one line, however long; a line feed ends the text.
  bool isSingleLine = false;

 private:
  struct Position {
    size_t run = 0;
    size_t unit = 0;  // in its text
    friend bool operator==(const Position&, const Position&) = default;
  };
  struct Line {
    Position start;
    Position end;   // of what is drawn
    Position next;  // where the next line starts
    int32_t width = 0;
    int32_t height = 0;
    int32_t ascent = 0;
    int32_t characters = 0;  // the one at which the line breaks included
    int32_t blanks = 0;
    bool isWrapped = false;

    void Add(const YFont& font);
  };

  YSTMLParagraph(const YSTMLParagraph& other);
  Line MeasureLine(YSTMLContext& context, Position start, int32_t room) const;
  void DrawLine(YSTMLContext& context, const Line& line, YPoint place, int32_t room,
                bool inverted) const;
};
