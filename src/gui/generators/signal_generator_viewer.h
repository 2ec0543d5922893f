#pragma once

#include "gui/window/control.h"

class YSignalGenerator;

/// Shows one period of a signal generator. The user may move it along the time: that is its phase.
class YSignalGeneratorViewer : public YControl {
 public:
  /// The generator outlives the viewer.
  YSignalGeneratorViewer(YControl* parent, const YString& name, YSignalGenerator& generator);

  /// Else it only shows. Each change is posted as `OnNotify` and as an event of the generator,
  /// whose shape is then to be computed anew.
  bool editsPhase = false;

  YPoint GetContentSize() override;
  uint8_t GetStretchFlags() const override { return StretchX | StretchY; }
  void PaintContent(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;

 private:
  double GetPhase() const;
  void SetPhase(double phase);
  void FollowDrag();

  YSignalGenerator& generator_;
  bool isDragged_ = false;
  /// Where the pointer is held meanwhile, so that it never meets the edge of the screen.
  YPoint anchor_;
};
