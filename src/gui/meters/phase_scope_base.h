#pragma once

#include <cstdint>
#include <limits>

#include "gui/draw/bitmap.h"
#include "gui/window/control.h"

class YAudioSampleBuffer;

/// Shows the stereo field: up is what both channels have in common, sideways what differs. By
/// itself it draws a part of a recording, each frame a point.
class YAudioPhaseScopeBase : public YControl {
 public:
  YAudioPhaseScopeBase(YControl* parent, const YString& name);

  /// Of two channels. The owner keeps it until it sets another one or null, and has the control
  /// painted then.
  const YAudioSampleBuffer* sound = nullptr;
  int32_t rangeStart = 0;  // both are frames that are shown
  int32_t rangeEnd = std::numeric_limits<int32_t>::max();

  void PaintContent(YDrawer& drawer) override;

 protected:
  /// Draws the points. Without any the control stays empty.
  virtual bool RenderBitmap(YColor ink);

  YBitmap picture_;

 private:
  void DrawGround(YDrawer& drawer) const;
};
