#pragma once

#include "gui/draw/bitmap.h"
#include "gui/draw/hsv.h"
#include "gui/window/control.h"

/// Where a colour is picked with the mouse: a square for two of hue, saturation and value, and a
/// strip beside it for the third. `OnNotify` tells of each step.
class YColorEditorField : public YControl {
 public:
  YColorEditorField(YControl* parent, const YString& name);

  /// What the strip shows.
  enum class Mode { Hue, Saturation, Value };
  Mode GetMode() const { return mode_; }
  void SetMode(Mode mode);

  YHSV GetHSV() const;
  void SetHSV(YHSV hsv);

  /// Of the marks beside the strip, which stand on the ground of the parent.
  void SetMarkColor(YColor color);

  YPoint GetContentSize() override;
  void ApplyLayout() override;
  uint8_t GetStretchFlags() const override { return 0; }
  void PaintContent(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;

 private:
  int32_t GrowX(int32_t length) const;
  int32_t GrowY(int32_t length) const;
  void CreatePictures();
  void RenderStrip();
  void RenderSquare();

  YHSV hsv_ = {0, 128, 128};
  Mode mode_ = Mode::Hue;
  YColor markColor_;
  YBitmap square_;
  YBitmap strip_;
};
