#pragma once

#include <cstdint>

#include "gui/draw/style_items.h"

class YBitmap;
struct YSystemEvent;

/// What a style must know of some controls to draw them. Those derive from one of these, beside
/// `YControl`, and the style finds it by itself.

/// Trackers, progress bars, rotators and knobs.
class YValueFace {
 public:
  /// The part that is filled, from 0 to 1. The dot of a dial stands at its end.
  struct Span {
    double from = 0;
    double to = 0;
  };
  virtual Span GetShownSpan() const = 0;
  /// Whether a tracker wants a button for its value, where the style has one.
  virtual bool HasValueButton() const { return false; }

 protected:
  ~YValueFace() = default;
};

class YCheckBoxFace {
 public:
  virtual YCheckBoxState GetShownState() const = 0;
  virtual bool IsRadioButton() const { return false; }
  /// A picture of its own in place of the style's mark; null for none.
  struct Picture {
    const YBitmap* bitmap = nullptr;
    uint8_t alpha = 255;
  };
  virtual Picture GetStateImage(YCheckBoxState) const { return {}; }

 protected:
  ~YCheckBoxFace() = default;
};

class YScrollBarFace {
 public:
  int32_t minimum = 0;
  int32_t maximum = 0;
  int32_t position = 0;
  int32_t pageSize = 1;
  bool dragging = false;
  /// Where the style has drawn the thumb, from its first pixel to its last.
  int32_t thumbStart = 0;
  int32_t thumbEnd = 0;

  /// The arrow buttons at both ends are that long.
  virtual void ProcessMouseEvent(int32_t arrowSize, const YSystemEvent& event) = 0;

 protected:
  ~YScrollBarFace() = default;
};
