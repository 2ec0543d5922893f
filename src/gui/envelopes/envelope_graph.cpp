/*
 * Keeps the graph's copy of an envelope in step with the real one, and carries edits, steps and
 * presets over to it. An edit alters a copy of `shown_.envelope` and hands it to `Change`;
 * `Replace` then exchanges it under the lock, but only if the envelope is still the one that was
 * shown. After that `PostChange` posts the events and has the editor painted. `Load` doesn't
 * compare: what it loads wins over whatever is there.
 */
#include "gui/envelopes/envelope_graph.h"

#include <algorithm>

#include "gui/controls/drawn_picture.h"
#include "gui/controls/window_menu.h"
#include "gui/envelopes/envelope_preview.h"
#include "gui/envelopes/step_sequencer_editor.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/style.h"
#include "io/xml/storable.h"
#include "text/translation.h"

namespace {

// `StorePreset` writes these attributes and `HasRangesOf` compares them, so both go through the
// same table.
constexpr struct {
  const char* key;
  double YEnvelope::*member;
} kRanges[] = {{"minx", &YEnvelope::minX},
               {"maxx", &YEnvelope::maxX},
               {"miny", &YEnvelope::minY},
               {"maxy", &YEnvelope::maxY}};

YString StoreRange(double value) {
  return YString::FromDouble(value, 12);
}

/// All envelopes share their presets, but half of a curve from -100 % makes no sense from 0 %.
bool HasRangesOf(const YEnvelope& envelope, const YXMLItem& preset) {
  return std::ranges::all_of(kRanges, [&](const auto& range) {
    const double present = envelope.*range.member;
    const YString unknown = YString::FromDouble(present, 6);
    const double stored =
        preset.GetAttributeOrDefault(YString::FromLiteral(range.key), unknown).ToDouble();
    // A range such as 1/3 is stored as 0.333333333333 and doesn't come back as the same number. So
    // the present one is also compared after the same way through text.
    return stored == present || stored == StoreRange(present).ToDouble();
  });
}

}  // namespace

YEnvelopeGraph::YEnvelopeGraph() = default;
YEnvelopeGraph::~YEnvelopeGraph() = default;

void YEnvelopeGraph::SetEnvelope(YEnvelope* envelope, YSynchronizer* lock) {
  if (!envelope) own_ = {};
  envelope_ = envelope ? envelope : &own_;
  modelLock_ = envelope ? lock : nullptr;
  // `Refresh` ends a drag only if the number of points differs. Another envelope may have just as
  // many, and the index would then hold a point that the user never took.
  dragged_ = {};
  Refresh();
  Invalidate();
}

// ---- The envelope and its copy

YEnvelope YEnvelopeGraph::GetCopy() const {
  const YOptionalLocker lock(modelLock_);
  return *envelope_;
}

void YEnvelopeGraph::Refresh() {
  // Taken before the copy is overwritten, to tell below whether points have come or gone.
  const size_t count = shown_.envelope.points.size();
  {
    const YOptionalLocker lock(modelLock_);
    if (*envelope_ == shown_.envelope) return;
    shown_.envelope = *envelope_;
  }
  // Works on the copy and after the lock is released, so others wait only for a comparison and a
  // copy, not for the computation.
  shown_.curve.Compute(shown_.envelope);
  // A host that moves points does so all the time.
  if (shown_.envelope.points.size() != count) dragged_ = {};
}

bool YEnvelopeGraph::Replace(YEnvelope changed) {
  // Copied before the lock is taken. The swap below leaves the former points in `changed`, so
  // their memory is freed only after the lock is released.
  YEnvelope copy = changed;
  bool isKnown;
  {
    const YOptionalLocker lock(modelLock_);
    // If somebody has changed the envelope since the last `Refresh`, the edit rests on an old
    // state and would undo that change. It is dropped, and the graph catches up instead.
    isKnown = *envelope_ == shown_.envelope;
    if (isKnown) std::swap(*envelope_, changed);
  }
  if (!isKnown) {
    Refresh();
    return false;
  }
  shown_.envelope = std::move(copy);
  shown_.curve.Compute(shown_.envelope);
  // What is held may have been deleted, or dropped for want of room. Strokes make points all the
  // time.
  if (dragged_.kind < Handle::Stroke && start_.size() != shown_.envelope.points.size())
    dragged_ = {};
  return true;
}

bool YEnvelopeGraph::Change(YEnvelope changed) {
  // An edit that leaves everything as it was counts as done, but posts no events.
  if (changed == shown_.envelope) return true;
  changed.Validate();
  if (!Replace(std::move(changed))) return false;
  PostChange();
  return true;
}

bool YEnvelopeGraph::Change(const YEnvelope& seen, YEnvelope changed) {
  Refresh();
  // There are two comparisons: this one finds changes since the caller looked, and the one in
  // `Replace` finds those made between `Refresh` and the lock.
  if (shown_.envelope != seen || !Replace(std::move(changed))) return false;
  PostChange();
  return true;
}

void YEnvelopeGraph::PostChange() {
  OnChange.AddPending({this});
  OnParameterChange.AddPending({this});
  Invalidate();
}

void YEnvelopeGraph::NotifyChanged() {
  // Ended whatever `Refresh` finds, as the points may be others although their number is the same.
  dragged_ = {};
  Refresh();
  PostChange();
}

// ---- Points

std::optional<size_t> YEnvelopeGraph::Insert(YEnvelope& envelope, YPointF place) const {
  std::vector<YEnvelopePoint>& points = envelope.points;
  // A negative maximum counts as 0. Cast as it is, it would become a huge number and allow any
  // count.
  if (points.size() >= static_cast<size_t>(std::max(maxPointCount, 0))) return {};
  place.x = std::max(envelope.minX, std::min(place.x, envelope.maxX));
  // Finds the first point further right, so a new one goes behind those at the same place: 0.5
  // among 0, 0.5 and 1 gets index 2. At 1, if that is `maxX`, the search ends behind the last
  // point and is taken back by one, to index 2 again.
  auto next = std::ranges::upper_bound(points, place.x, {}, &YEnvelopePoint::x);
  // Behind a point at the end there is no room.
  if (next == points.end() && !points.empty() && points.back().x == envelope.maxX) --next;
  YEnvelopePoint point{place.x, place.y};
  if (!points.empty()) {
    constexpr uint8_t kInherited = kEnvelopeLockSides | kEnvelopeProportional;
    // The left neighbour is the model, or the first point if there is none to the left. Only the
    // two flags in the mask are taken over, so the new point isn't selected because its neighbour
    // is.
    const YEnvelopePoint& neighbor = next == points.begin() ? points.front() : *(next - 1);
    point.flags = neighbor.flags & kInherited;
    point.type = neighbor.type;
    point.smoothingType = neighbor.smoothingType;
  }
  // Indices from here on move up by one, so those taken before the insertion no longer fit.
  const auto inserted = points.insert(next, point);
  return static_cast<size_t>(inserted - points.begin());
}

void YEnvelopeGraph::Delete(YEnvelope& envelope, const std::function<bool(size_t)>& isMeant) const {
  std::vector<YEnvelopePoint>& points = envelope.points;
  size_t count = points.size();
  size_t kept = 0;
  for (size_t i = 0; i < points.size(); ++i) {
    // `count` falls with each deletion, so the minimum holds for the envelope as a whole. With 5
    // free points, a minimum of 3 and all of them meant, the first two go and the last three stay.
    const bool mayGo = count > static_cast<size_t>(std::max(minPointCount, 0)) &&
                       !points[i].Has(kEnvelopeFixedX | kEnvelopeFixedY);
    if (mayGo && isMeant(i)) {
      --count;
    } else {
      // `kept` never runs ahead of `i`, so points move down in place and keep their order.
      // `isMeant` still gets the index from before the deletion.
      points[kept++] = points[i];
    }
  }
  points.resize(kept);
}

bool YEnvelopeGraph::InsertPoint(const YGraphEditor& editor, YPoint place) {
  Refresh();
  YEnvelope changed = shown_.envelope;
  // Fails when the envelope is full, and also when somebody changes it after the `Refresh` above.
  return Insert(changed, GetValueAt(editor, place)) && Change(std::move(changed));
}

// ---- Steps

void YEnvelopeGraph::OpenStepSequencer(YGraphEditor& editor) {
  // The first time, all steps lie on the level of the fill. Later the window begins with what was
  // drawn last.
  if (stepCount < 0) {
    stepCount = 8;
    stepValues.fill(static_cast<float>(fillBase));
  }
  const Ranges ranges = GetRanges();
  // The window works on `stepCount` and `stepValues` themselves. The envelope stays as it is until
  // the window closes with "ok".
  stepSequencer_ = std::make_unique<YStepSequencerEditor>(
      &editor, YString("EnvelopeStepSequencerEditor"), stepCount, stepValues,
      YStepSequencerEditor::Levels{ranges.minY, ranges.maxY, fillBase});
  stepSequencer_->OnNotify2.AddHandler<&YEnvelopeGraph::OnStepSequencerClosed>(*this);
  stepSequencer_->ShowModeless();
}

void YEnvelopeGraph::OnStepSequencerClosed(const YOnNotifyParams&) {
  if (!stepSequencer_->HasEndedWith(YModalValue::Ok)) return;
  Refresh();
  YEnvelope changed = shown_.envelope;
  changed.points.clear();
  for (int32_t i = 0; i < stepCount; ++i) {
    // Steps begin at equal distances, and none at the right end: 8 steps from 0 to 1 begin at 0,
    // 0.125 and so on up to 0.875.
    const double place = static_cast<double>(i) / stepCount;
    YEnvelopePoint& point = changed.points.emplace_back();
    point.x = changed.minX + place * (changed.maxX - changed.minX);
    point.y = stepValues[static_cast<size_t>(i)];
    point.type = YEnvelopePointType::Stairs;
  }
  Change(std::move(changed));
}

// ---- In an editor

void YEnvelopeGraph::UpdateMapping(const YGraphEditor& editor) {
  const YEnvelope& envelope = shown_.envelope;
  const YAxisMapping x = editor.GetMapping(YHorizontal, envelope.minX, envelope.maxX);
  // A stroke belongs to the columns that it was drawn in.
  if (dragged_.kind == Handle::Stroke && x != shown_.x) dragged_ = {};
  // The ranges come from the copy, so `Refresh` has to run first if others may have changed them.
  shown_.x = x;
  shown_.y = editor.GetMapping(YVertical, envelope.minY, envelope.maxY);
  // The style's scaling as a fraction: if 100 becomes 150, the factor is 1.5.
  shown_.factor = {editor.GetStyle().ScaleX(100) / 100.0, editor.GetStyle().ScaleY(100) / 100.0};
}

YGraph::Ranges YEnvelopeGraph::GetRanges() const {
  const YOptionalLocker lock(modelLock_);
  // Read from the envelope itself, as the copy may be behind and a const method can't refresh it.
  return {envelope_->minX, envelope_->maxX, envelope_->minY, envelope_->maxY};
}

const YAxisRenderer* YEnvelopeGraph::GetScale(YAxis axis) {
  Refresh();
  const int32_t units =
      axis == YVertical ? shown_.envelope.overrideUnitsY : shown_.envelope.overrideUnitsX;
  // Only 3 to 100 units give a scale of the graph's own: 12 units get the labels 1 to 12. For
  // other counts there is none.
  if (units < 3 || units > 100) return nullptr;
  YAxisRendererIntegers& scale = scales_[axis];
  // Labels are made anew only when their number changes.
  if (scale.labels.size() != static_cast<size_t>(units)) scale.CreateLabels(1, units, 1);
  return &scale;
}

void YEnvelopeGraph::GetHelpDescription(YXMLItem& item) const {
  const auto add = [&](const char* text) {
    item.AddSubItem("controlitem").SetText(TranslateLiteral(text));
  };
  add("<control>Left mouse button</control> can be used to select points. If there is a "
      "<i>point</i>, you can move it (or the entire selection) by dragging it. If there is a "
      "<i>curvature circle</i>, you can set up tension by dragging it. If there is a <i>line</i>, "
      "you can drag both edge points of it. If there is a <i>smoothing controller</i>, you can "
      "drag its size. Hold <control>Shift</control> to drag more accurately. Hold "
      "<control>Ctrl</control> to create a new point and remove any points above or below.");
  add("<control>Left mouse button double click</control> can be used to create a new point. If "
      "there is a <i>point</i>, it will be removed instead. If there is a <i>curvature "
      "circle</i>, zero tension will be set. If there is a <i>smoothing controller</i>, zero "
      "size will be set.");
  add("<control>Right mouse button</control> shows a context menu relevant to object under the "
      "cursor or the entire selection. Hold <control>Ctrl</control> to create or remove any "
      "points above or below.");
  add("<control>Middle mouse button</control> drag creates a new point and removes any points "
      "above or below. It is equal to holding Ctrl and dragging using left mouse button.");
  add("<control>Mouse wheel</control> over a point modifies its smoothing controller. If the "
      "point is selected, the entire selection is modified.");
  add("<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all "
      "selected points.");
}

// ---- Storage

bool YEnvelopeGraph::Store(YXMLItem& item) const {
  // Written from a copy, so the lock isn't held while the XML grows.
  GetCopy().Store(Saving(item));
  return true;
}

void YEnvelopeGraph::Load(const YXMLItem& item) {
  // `Store` serves both directions and the item is const here, so loading works on a copy of it.
  YXMLItem copy = item;
  YEnvelope loaded = GetCopy();
  loaded.Store(Loading(copy));
  {
    const YOptionalLocker lock(modelLock_);
    // `NotifyChanged` takes the lock itself, so this block has to end before the call.
    std::swap(*envelope_, loaded);
  }
  NotifyChanged();
}

void YEnvelopeGraph::StorePreset(YXMLItem& preset) {
  YEnvelope envelope = GetCopy();
  envelope.Store(Saving(preset));
  // Always there: a list of presets shows only those that fit the ranges.
  for (const auto& [key, member] : kRanges) {
    preset.SetAttribute(YString::FromLiteral(key), StoreRange(envelope.*member));
  }
}

bool YEnvelopeGraph::DrawPreset(const YXMLItem& preset, YContentData& content, const YControl&) {
  YEnvelope envelope = GetCopy();
  if (!HasRangesOf(envelope, preset)) return false;
  envelope.storeRanges = false;  // they stay
  YXMLItem copy = preset;
  envelope.Store(Loading(copy));
  constexpr YPoint kSize = {48, 48};
  // The picture is drawn after this function has returned, so the envelope is captured by value.
  const auto draw = [envelope](YDrawer& drawer, const YRect& place) {
    drawer.Rectangle(place, drawer.GetStdColor(YStdColor::Blue).Weakened(32), YColorOp::AlphaBlend);
    YDrawer view(drawer, place.TopLeft(), place.Size());
    DrawEnvelopePreview(envelope, view, YColorOp::AlphaBlend);
  };
  content.SetAttachedObject(std::make_unique<YDrawnPicture>(kSize, draw));
  return true;
}

bool YEnvelopeGraph::LoadPreset(YXMLItem& preset) {
  // Checked before anything is loaded, so a preset that doesn't fit leaves the envelope untouched.
  if (!HasRangesOf(GetCopy(), preset)) return false;
  Load(preset);
  return true;
}
