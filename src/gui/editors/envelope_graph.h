#pragma once

#include <array>
#include <functional>
#include <limits>

#include "core/lock.h"
#include "dsp/envelope/envelope.h"
#include "dsp/envelope/envelope_computer.h"
#include "gui/graphs/graph.h"
#include "presets/preset_manager.h"

/// Shows an envelope in a `YGraphEditor` and lets the user draw it: points, the curves between
/// them, and how far their corners are smoothed.
///
/// The envelope may be played meanwhile. The graph holds the owner's lock for each change, and only
/// as long as that takes.
class YEnvelopeGraph : public YObject, public YGraphWithRanges, public YPresetBase {
 public:
  YEnvelopeGraph();
  ~YEnvelopeGraph() override;

  /// Edits the envelope of somebody who outlives the graph. `lock` guards it against others; null
  /// when there are none. Without an envelope the graph has an empty one of its own.
  void SetEnvelope(YEnvelope* envelope, YSynchronizer* lock = nullptr);
  YEnvelope& GetEnvelope() const { return *envelope_; }
  YSynchronizer* GetModelLock() const { return modelLock_; }

  /// Whoever changes the envelope beside the graph calls it afterwards, without the lock. It ends a
  /// drag, whose point may be gone, and posts both events.
  void NotifyChanged();
  YEvent<YOnNotifyParams> OnChange;           // for the window around it
  YEvent<YOnNotifyParams> OnParameterChange;  // for the host's parameters

  int32_t minPointCount = 0;
  int32_t maxPointCount = std::numeric_limits<int32_t>::max();
  /// The hint on a point, in place of its position.
  std::function<YString(const YEnvelopePoint& point)> pointText;
  /// The level from which the curve is filled.
  double fillBase = 0;
  bool fillsUnderCurve = true;

  /// What the step sequencer was last left with; a count below 0 means never.
  int32_t stepCount = -1;
  std::array<float, 32> stepValues{};

 private:
  YEnvelope own_;
  YEnvelope* envelope_ = &own_;
  YSynchronizer* modelLock_ = nullptr;
};
