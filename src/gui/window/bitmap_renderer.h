#pragma once

#include "gui/window/renderer.h"

/// The renderer of styles that draw with bitmaps: each control keeps its last picture, so that a
/// child starts from what lies behind it without having that drawn again.
///
/// Controls of the type "empty" have no picture. What they and their children show belongs to the
/// next control above that has one.
class YRenderer_YBitmap final : public YRenderer {
 public:
  bool AddInvalidRect(YControl& control, const YRect& rect) override;
  void RenderControl(YControl& control, const YRect& rect) override;
  std::unique_ptr<YDrawer> CreateDrawer(YControl& control) override;
  void DetachControl(YControl& control) override;

  void CreateBitmap(YBitmap& bitmap, YPoint size) override;
  void UpdateBitmap(YBitmap& bitmap) override;
};
