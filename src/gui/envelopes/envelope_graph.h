#pragma once

#include <array>
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "core/lock.h"
#include "gui/envelopes/envelope_view.h"
#include "gui/envelopes/freehand_stroke.h"
#include "gui/graphs/axis_renderer.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_picture.h"

class YStepSequencerEditor;
class YWindowMenu;

/// Shows an envelope in a `YGraphEditor` and lets the user draw it: points, the curves between
/// them, and how far their corners are smoothed.
///
/// The envelope may be played meanwhile, or loaded by the host. So the graph works on a copy, and
/// holds the owner's lock only to compare and to exchange: a step that began with another envelope
/// than there is now changes nothing.
class YEnvelopeGraph : public YEventTarget,
                       public YGraph,
                       public YPresetBase,
                       public YPresetPicture {
 public:
  YEnvelopeGraph();
  ~YEnvelopeGraph() override;

  /// Edits the envelope of somebody who outlives the graph. `lock` guards it against others; null
  /// when there are none. Without an envelope the graph has an empty one of its own.
  void SetEnvelope(YEnvelope* envelope, YSynchronizer* lock = nullptr);
  YEnvelope& GetEnvelope() const { return *envelope_; }
  YSynchronizer* GetModelLock() const { return modelLock_; }
  /// The envelope as it is now, read under the lock.
  YEnvelope GetCopy() const;

  /// Whoever changes the envelope beside the graph calls it afterwards, without the lock, on the
  /// thread of the user interface. It ends a drag, whose point may be gone, posts both events and
  /// has the editor painted again.
  void NotifyChanged();
  YEvent<YOnNotifyParams> OnChange;           // for the window around it
  YEvent<YOnNotifyParams> OnParameterChange;  // for the host's parameters

  /// Adds a point at a place in the editor, unless there are enough. Returns whether it did.
  bool InsertPoint(const YGraphEditor& editor, YPoint place);
  /// Lets the user draw steps, which take the place of all points.
  void OpenStepSequencer(YGraphEditor& editor);
  /// The one way in which points go, locked ones included. Fixed ones stay, and so do the last
  /// `minPointCount`.
  void Delete(YEnvelope& envelope, const std::function<bool(size_t index)>& isMeant) const;
  /// Gives the envelope a new, validated state in place of the one in `seen`, and tells everybody.
  /// Returns false when it has yet another one by now.
  bool Change(const YEnvelope& seen, YEnvelope changed);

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

  Ranges GetRanges() const override;
  const YAxisRenderer* GetScale(YAxis axis) override;
  void UpdateMapping(const YGraphEditor& editor) override;
  void Draw(YGraphEditor& editor, YDrawer& drawer) override;
  bool HandleEvent(YGraphEditor& editor, const YSystemEvent& event) override;
  bool LetsSelect() const override { return true; }
  bool GetPointerShape(const YGraphEditor& editor, YPoint point, YStdCursor& shape) const override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool Store(YXMLItem& item) const override;
  void Load(const YXMLItem& item) override;
  void StorePreset(YXMLItem& preset) override;
  bool LoadPreset(YXMLItem& preset) override;
  /// Presets of envelopes with other ranges have no picture, and aren't loaded.
  bool DrawPreset(const YXMLItem& preset, YContentData& content, const YControl& control) override;

 private:
  // ---- The envelope and its copy

  /// Takes over what others have changed. A drag goes on unless points have come or gone.
  void Refresh();
  /// Gives the envelope a new state in place of the one in `shown_`. Returns false, and takes
  /// over what there is, when the envelope has another one by now.
  bool Replace(YEnvelope changed);
  /// The same for what can be heard.
  bool Change(YEnvelope changed);
  void PostChange();

  // ---- Input

  using Handle = YEnvelopeHandle;
  bool Press(YGraphEditor& editor, YPoint place, uint8_t modifiers);
  bool DoubleClick(YGraphEditor& editor, YPoint place, uint8_t modifiers);
  bool Turn(YPoint place, int32_t notches);
  bool HandleKey(const YSystemEvent& event);
  void OpenMenu(YGraphEditor& editor, YPoint place);
  void OnMenuClosed(const YOnNotifyParams&);
  void OnStepSequencerClosed(const YOnNotifyParams&);

  void BeginDrag(const YGraphEditor& editor, Handle handle, YPoint place);
  void Drag(const YGraphEditor& editor, YPoint place, uint8_t modifiers);
  void EndDrag(uint8_t modifiers);
  /// Whether a point moves along when another one is taken.
  bool IsDraggedWith(size_t taken, size_t index) const;
  bool IsInSelection(const YEnvelopePoint& point) const;
  void DragPoints(const YGraphEditor& editor, YPoint place, bool fine);
  double LimitWay(double way) const;
  void DragCurvature(YPoint place);
  void DragLine(const YGraphEditor& editor, YPoint place, bool fine);
  void DragSmoothing(YPoint place);
  void DrawStroke(const YGraphEditor& editor);
  void Erase(YPoint place);
  void Clear(YEnvelope& envelope, int32_t first, int32_t last) const;
  std::vector<int32_t> LayOnto(const YFreehandStroke& stroke, YEnvelope& envelope, int32_t first,
                               int32_t last) const;

  /// The value at a place, on the grid if the user wants that.
  YPointF GetValueAt(const YGraphEditor& editor, YPoint place) const;
  double Snap(const YGraphEditor& editor, YAxis axis, double value) const;

  void Select(const std::function<bool(const YEnvelopePoint&)>& isMeant);
  std::optional<size_t> Insert(YEnvelope& envelope, YPointF place) const;

  // ---- Drawing

  class Painter;
  YString GetHint(const YGraphEditor& editor) const;

  YEnvelope own_;
  YEnvelope* envelope_ = &own_;
  YSynchronizer* modelLock_ = nullptr;

  /// The envelope as it was last seen. All indices belong to it.
  YEnvelopeView shown_;
  YAxisRendererIntegers scales_[2];

  Handle dragged_;
  YPoint lastPlace_;
  /// Where the points were when the user took one, and how far that one has gone.
  std::vector<YPointF> start_;
  YPointF way_;
  /// Two corners of the rectangle that selects, the first one where it began.
  YPointF selection_[2];
  YFreehandStroke stroke_{YPoint{}};

  std::unique_ptr<YWindowMenu> menu_;
  std::unique_ptr<YStepSequencerEditor> stepSequencer_;
};
