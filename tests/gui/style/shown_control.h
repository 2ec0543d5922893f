/*
 * Lets a test hand a style a control of any type, size and state without a window or user input.
 * The answers to the style's questions come straight from public fields, so set these after
 * construction and before the style measures or draws.
 */
#pragma once

#include "gui/draw/drawer.h"
#include "gui/window/control.h"
#include "gui/window/control_faces.h"

/// A control of any type and in any state, as styles see it.
class ShownControl : public YControl,
                     public YValueFace,
                     public YCheckBoxFace,
                     public YScrollBarFace {
 public:
  ShownControl(YControlType type, YPoint size, uint8_t drawState = YDrawEnabled)
      : YControl(nullptr, "shown"), state(drawState) {
    controlType = type;
    width = size.x;
    height = size.y;
    visibleRect = YRect::OfSize(size);
    resizableX = resizableY = false;
  }

  uint8_t GetDrawState() const override { return state; }
  Span GetShownSpan() const override { return span; }
  bool HasValueButton() const override { return valueButton; }
  YCheckBoxState GetShownState() const override { return check; }
  bool IsRadioButton() const override { return radioButton; }
  // Only notes the arrow size that the style passes along; the event itself has no effect.
  void ProcessMouseEvent(int32_t arrowSize, const YSystemEvent&) override { arrow = arrowSize; }

  uint8_t state;
  Span span;
  bool valueButton = false;
  YCheckBoxState check = YCheckBoxState::Off;
  bool radioButton = false;
  int32_t arrow = 0;
};
