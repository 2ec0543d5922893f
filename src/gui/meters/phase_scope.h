#pragma once

#include <atomic>

#include "gui/meters/frame_queue.h"
#include "gui/meters/phase_cloud.h"
#include "gui/meters/phase_scope_base.h"
#include "gui/window/control_invalidator.h"

/// Shows the stereo field of what the effect puts out.
class YAudioPhaseScope : public YAudioPhaseScopeBase {
 public:
  YAudioPhaseScope(YControl* parent, const YString& name);

  /// While no frames come. The picture is the same at any rate, up-sampled ones included.
  void SetSampleRate(double rate);
  /// For the audio thread.
  void AddFrames(const float* left, const float* right, int count, float peak);

  /// Takes what has come since the last time. The picture doesn't depend on how often it is
  /// painted.
  void Actualise() override;
  void PaintContent(YDrawer& drawer) override;

 private:
  void AddSetting(const YString& name, double& variable, const YString& settingHelp);
  bool RenderBitmap(YColor ink) override;
  void DrawEllipse(YDrawer& drawer, const YPhaseCloud::Ellipse& ellipse) const;

  YFrameQueue queue_;
  int every_ = 1;         // so many frames gives a point
  int silentFrames_ = 0;  // until they make a whole block
  std::atomic<bool> hasFaded_{false};
  YPhaseCloud cloud_;
  YControlInvalidator invalidator_{*this};
};
