#pragma once

#include <memory>

#include "core/object.h"
#include "gui/draw/geometry.h"

class YBitmap;
class YControl;
class YDrawer;

/// Brings controls onto the back buffer of their window. It remembers which part of each control
/// has to be painted again, and may keep the control's last picture.
///
/// Rectangles count from the control's top left corner. The callers hold the lock of its window.
class YRenderer : public YObject {
 public:
  /// Notes that a part of the control is out of date. Returns false when that was known.
  virtual bool AddInvalidRect(YControl& control, const YRect& rect) = 0;
  /// Lets the control paint that part and copies it into the back buffer. What lies behind the
  /// control must have been rendered before.
  virtual void RenderControl(YControl& control, const YRect& rect) = 0;
  /// A drawer for measuring and painting outside of `RenderControl`, bound to the control's style
  /// and state.
  virtual std::unique_ptr<YDrawer> CreateDrawer(YControl& control) = 0;
  /// Forgets what it keeps for the control, which was hidden, has left its style or is dying.
  virtual void DetachControl(YControl& control) = 0;

  /// A bitmap as this renderer draws it best. One that has the size already keeps its pixels.
  virtual void CreateBitmap(YBitmap& bitmap, YPoint size) = 0;
  /// Whoever wrote into the pixels of a bitmap says so here before it is drawn again.
  virtual void UpdateBitmap(YBitmap& bitmap) = 0;
};
