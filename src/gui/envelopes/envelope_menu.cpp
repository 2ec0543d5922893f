/*
 * Builds the window that offers commands and settings for some points of an envelope, and carries
 * them out on the graph. The Add methods create the controls and connect them to small functions,
 * which mostly lead into one of two routes. SetOption writes a setting straight into the model
 * under its lock, while Change edits a copy and offers it to the graph, again if need be. seen_
 * and targets_ belong together, as the targets are indices into that copy. Closing the window ends
 * the menu object too, so a command must be done with its members by then.
 */
#include "gui/envelopes/envelope_menu.h"

#include <algorithm>

#include "core/random.h"
#include "gui/controls/button_with_info.h"
#include "gui/controls/check_box.h"
#include "gui/controls/menu.h"
#include "gui/controls/standard_buttons.h"
#include "gui/controls/window_menu.h"
#include "gui/envelopes/envelope_graph.h"
#include "gui/envelopes/envelope_type_selector.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "text/formatter.h"

namespace {

/// Marks the points that the menu is about while others come and go around them. Envelopes have no
/// other use for this bit, and never get to see it.
constexpr uint8_t kTarget = 0x80;

// The operators turn the bytes into int, hence the cast back.
void SetFlag(YEnvelopePoint& point, uint8_t flag, bool on) {
  point.flags = static_cast<uint8_t>(on ? point.flags | flag : point.flags & ~flag);
}

/// Lets a function handle an event.
class Action : public YEventTarget {
 public:
  explicit Action(std::function<void()> function) : function_(std::move(function)) {}
  void Run(const YOnNotifyParams&) {
    // It may end the menu, and this with it.
    const std::function<void()> function = function_;
    function();
  }

 private:
  std::function<void()> function_;
};

class YEnvelopeMenu final : public YWindowMenu {
 public:
  explicit YEnvelopeMenu(const YEnvelopeMenuRequest& request);

 private:
  // The name goes to the control as it is, while the title and the description pass through
  // TranslateLiteral.
  struct Text {
    const char* name;
    const char* title;
    const char* description;
  };

  // ---- What it consists of

  YString GetTitle() const;
  void AddOptions();
  void AddSnapToGrid(YLayout& row, YAxis axis);
  void AddCommands(bool offersInsert);
  void AddCurvature();
  void AddSmoothing();
  YCheckBox& AddCheckBox(YControl& group, YLayout& row, const Text& text, bool isOn,
                         const std::function<void(bool on)>& apply);
  YButton& AddButton(YControl& group, YLayout& row, const Text& text, YStdIcon icon,
                     std::function<void()> click);
  YControl& AddPanel(const YString& name, const YString& caption);
  template <class Parameters>
  void Connect(YEvent<Parameters>& event, std::function<void()> function);

  // ---- What it does

  /// Changes what only the editor heeds.
  void SetOption(const std::function<void(YEnvelope&)>& set);
  /// Changes the envelope as it is by now. Once others have added or deleted points, nobody knows
  /// what became of the targets, and the menu ends.
  bool Change(const std::function<void(YEnvelope&)>& change);
  /// Changes the envelope in `seen_`. Returns false when it has another one by now.
  bool ChangeSeen(const std::function<void(YEnvelope&)>& change);
  void ChangePoints(const std::function<void(YEnvelopePoint&)>& change);
  void Distribute(YEnvelope& envelope) const;
  void Randomize(YEnvelope& envelope) const;
  void ClearPoints();
  void OpenGridUnits(YAxis axis);
  void OpenStepSequencer();

  YGraphEditor& editor_;
  YEnvelopeGraph& graph_;
  const YPoint point_;
  // The envelope by which targets_ counts. Change replaces it with newer copies, so a reference to
  // one of its points must not be kept in a handler.
  YEnvelope seen_;
  // In ascending order, since Distribute takes the first and the last as the ends of the stretch.
  // ChangeSeen gathers them anew after a change.
  std::vector<size_t> targets_;
  // Held by pointers, so that the objects stay at their addresses when the vector grows, for the
  // events are bound to those.
  std::vector<std::unique_ptr<Action>> actions_;
  // Shown without waiting for a choice, so it has to outlive OpenGridUnits. The next opening
  // replaces it.
  std::unique_ptr<YMenu> gridUnits_;
};

// ---- What it consists of

YEnvelopeMenu::YEnvelopeMenu(const YEnvelopeMenuRequest& request)
    : YWindowMenu("EnvelopeMenu"),
      editor_(request.editor),
      graph_(request.graph),
      point_(request.point),
      seen_(request.graph.GetCopy()),
      targets_(request.targets) {
  // The envelope is copied after the targets were chosen and may have fewer points by then.
  // Indices past its end have to go before the methods below read the points.
  std::erase_if(targets_, [&](size_t i) { return i >= seen_.points.size(); });
  InheritStyle(editor_);
  SetControlType(YControlType::Window);
  SetCaption(GetTitle(), YCaptionType::Large);
  SetShowHelp(0);
  movable = true;
  captionMoveOnly = false;
  minClientWidth = 904;  // leaves some room behind the longest description

  YOkCancelButtons(*this, false);
  AddOptions();
  AddCommands(request.offersInsert);
  // The two panels take their values from the first target, so they can't be built without one.
  if (targets_.empty()) {
    AddLayout<YLayoutOccupyBorder>(0, 2, 0, 0);
    return;
  }
  AddCurvature();
  AddSmoothing();
}

YString YEnvelopeMenu::GetTitle() const {
  // Checked before the single target, so the sole point of an envelope is announced as all points,
  // and so is an envelope without points. Three targets among eight points get the last title,
  // with 3 in place of {0}.
  if (targets_.size() == seen_.points.size()) return Translate("Properties of all points");
  if (targets_.size() == 1) return Translate("Point properties");
  return YFormat(Translate("Properties of {0} points"), static_cast<int32_t>(targets_.size()));
}

void YEnvelopeMenu::AddOptions() {
  YLayout& row = AddLayout<YLayoutTop>();
  AddCheckBox(*this, row,
              {"DrawingMode", "Drawing mode",
               "Drawing mode hides smoothing and curvatures and lets you draw the shape."},
              seen_.drawingMode, [this](bool on) {
                // Concerns the envelope as a whole, so it goes around Change and its targets.
                SetOption([&](YEnvelope& envelope) { envelope.drawingMode = on; });
              });
  // A mixed group shows as not locked, and switching the box on locks the rest of it.
  const bool areLocked =
      std::ranges::all_of(targets_, [&](size_t i) { return seen_.points[i].Has(kEnvelopeLocked); });
  AddCheckBox(*this, row, {"Locked", "Locked", "Locked points cannot be moved or changed."},
              areLocked, [this](bool on) {
                ChangePoints([&](YEnvelopePoint& point) { SetFlag(point, kEnvelopeLocked, on); });
              });
  YLayout& snapRow = AddLayout<YLayoutTop>();
  for (const YAxis axis : {YHorizontal, YVertical}) {
    // An axis without a grid has nothing to snap to and gets no box.
    if (!editor_.GetGrid(axis).empty()) AddSnapToGrid(snapRow, axis);
  }
}

void YEnvelopeMenu::AddSnapToGrid(YLayout& row, YAxis axis) {
  const bool upright = axis == YVertical;
  // Chosen once for the axis, so the same code reads the setting from seen_ now and writes it when
  // the box is clicked.
  bool YEnvelope::*const option = upright ? &YEnvelope::snapToGridY : &YEnvelope::snapToGridX;
  YCheckBox& box = AddCheckBox(
      *this, row,
      {upright ? "SnaptogridY" : "SnaptogridX", upright ? "Snap to grid Y" : "Snap to grid X",
       "In snap to grid mode most operations are moved to the nearest grid."},
      seen_.*option,
      [this, option](bool on) { SetOption([&](YEnvelope& envelope) { envelope.*option = on; }); });
  // A child of the box and not of the menu, so it lies within the box, at the right of the switch
  // whose grid it sets up.
  auto& units = box.AddChild<YButton>("Menu", YContentDataRef::FromStdIcon(YStdIcon::Process));
  units.layoutBorderY = 6;
  box.AddLayout<YLayoutRight>().AddControl(units);
  Connect(units.OnClick, [this, axis] { OpenGridUnits(axis); });
}

void YEnvelopeMenu::AddCommands(bool offersInsert) {
  YLayout& row = AddLayout<YLayoutTop>();
  // Counted once, so the buttons are enabled by the number of points at the time the menu is
  // built.
  const auto count = static_cast<int64_t>(seen_.points.size());
  if (offersInsert) {
    AddButton(*this, row, {"Insert", "Insert point", "Creates a point at mouse position."},
              YStdIcon::Pencil,
              [this] {
                graph_.InsertPoint(editor_, point_);
                // Comes after the insertion, which still needs the members of the menu.
                EndWindow(YModalValue::Ok);
              })
        .SetEnabled(count < graph_.maxPointCount);
  }
  AddButton(*this, row,
            {"StepSequencer", "Step sequencer", "Generates the envelope from step sequencer."},
            YStdIcon::Process, [this] { OpenStepSequencer(); });
  // The commands below act on the targets and would have nothing to do.
  if (targets_.empty()) return;

  YLayout& pointRow = AddLayout<YLayoutTop>();
  // The two outer targets stay in place, so it takes a third one to have something to move.
  if (targets_.size() > 2) {
    AddButton(*this, pointRow,
              {"Distribute", "Distribute points", "Makes all points equally spaced."},
              YStdIcon::Process,
              [this] { Change([this](YEnvelope& envelope) { Distribute(envelope); }); });
  }
  AddButton(*this, pointRow, {"Randomize", "Randomize", "Modifies Y coordinates slightly."},
            YStdIcon::Process,
            [this] { Change([this](YEnvelope& envelope) { Randomize(envelope); }); });
  AddButton(*this, pointRow, {"Clear", "Clear points", "Deletes all points."}, YStdIcon::Delete,
            [this] { ClearPoints(); })
      .SetEnabled(count > graph_.minPointCount);
}

void YEnvelopeMenu::AddCurvature() {
  YControl& panel = AddPanel("Curvature", Translate("Curvature"));
  // Shows the kind of the first target, even if the others differ. A choice then applies to all
  // targets.
  auto& type = panel.AddChild<YEnvelopeTypeSelector>("Value", seen_.points[targets_.front()].type);
  panel.AddLayout<YLayoutTop>().AddControl(type);
  Connect(type.OnNotify, [this, &type] {
    ChangePoints([&](YEnvelopePoint& point) { point.type = type.GetType(); });
  });
  AddButton(panel, panel.AddLayout<YLayoutTop>(),
            {"Clear", "Clear curvature", "Makes the curvature default value, thus straight line."},
            YStdIcon::Delete, [this] {
              ChangePoints([](YEnvelopePoint& point) { point.curvatureX = point.curvature = 0; });
            });
}

void YEnvelopeMenu::AddSmoothing() {
  YControl& panel = AddPanel("Smoothing", Translate("Smoothing"));
  // Read while the boxes are made, and not captured by the handlers: once Change has put another
  // envelope into seen_, the reference could no longer be used.
  const YEnvelopePoint& first = seen_.points[targets_.front()];
  const auto addFlag = [&](YLayout& row, const Text& text, uint8_t flag) {
    AddCheckBox(panel, row, text, first.Has(flag), [this, flag](bool on) {
      ChangePoints([&](YEnvelopePoint& point) { SetFlag(point, flag, on); });
    });
  };
  YLayout& sides = panel.AddLayout<YLayoutTop>();
  addFlag(sides,
          {"LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides."},
          kEnvelopeLockSides);
  addFlag(sides,
          {"Proportional", "Proportional",
           "If enabled the smoothing area size will be defined by the smaller side."},
          kEnvelopeProportional);
  // Anything but Mode1 shows as on. A click sets one of the two kinds for all targets, whatever
  // they had before.
  AddCheckBox(panel, panel.AddLayout<YLayoutTop>(),
              {"FasterSmoothness", "Faster smoothing",
               "Enables slightly faster algorithm, which can however often cause unnecessary "
               "curving."},
              first.smoothingType != YEnvelopeSmoothingType::Mode1, [this](bool on) {
                ChangePoints([&](YEnvelopePoint& point) {
                  point.smoothingType =
                      on ? YEnvelopeSmoothingType::Mode2 : YEnvelopeSmoothingType::Mode1;
                });
              });
  AddButton(panel, panel.AddLayout<YLayoutTop>(),
            {"Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled."},
            YStdIcon::Delete, [this] {
              ChangePoints([](YEnvelopePoint& point) { point.smoothX1 = point.smoothX2 = 0; });
            });
}

YCheckBox& YEnvelopeMenu::AddCheckBox(YControl& group, YLayout& row, const Text& text, bool isOn,
                                      const std::function<void(bool on)>& apply) {
  auto& box = group.AddChild<YCheckBoxWithInfo>(
      YString::FromLiteral(text.name), TranslateLiteral(text.title),
      TranslateLiteral(text.description), static_cast<int8_t>(isOn));
  row.AddControl(box);
  // The handler gets its own copy of apply, because the caller's function is gone by the time of a
  // click. The box is asked for its state at that time too.
  Connect(box.OnNotify, [&box, apply] { apply(box.IsOn()); });
  return box;
}

YButton& YEnvelopeMenu::AddButton(YControl& group, YLayout& row, const Text& text, YStdIcon icon,
                                  std::function<void()> click) {
  auto& button =
      group.AddChild<YButtonWithInfo>(YString::FromLiteral(text.name), TranslateLiteral(text.title),
                                      TranslateLiteral(text.description), icon);
  row.AddControl(button);
  Connect(button.OnClick, std::move(click));
  return button;
}

// Gives the panel its place in the menu; its controls and their layouts are up to the caller.
YControl& YEnvelopeMenu::AddPanel(const YString& name, const YString& caption) {
  auto& panel = AddChild<YPanel>(name, true);
  panel.SetCaption(caption, YCaptionType::Normal);
  AddLayout<YLayoutTop>().AddControl(panel);
  return panel;
}

template <class Parameters>
void YEnvelopeMenu::Connect(YEvent<Parameters>& event, std::function<void()> function) {
  // The event calls the Action for as long as the control lives, so actions_ takes it before it is
  // bound, and nothing takes it out again while the menu exists.
  actions_.push_back(std::make_unique<Action>(std::move(function)));
  event.template AddHandler<&Action::Run>(*actions_.back());
}

// ---- What it does

void YEnvelopeMenu::SetOption(const std::function<void(YEnvelope&)>& set) {
  {
    // The setting is made twice, here in the model and below in seen_, so that the two don't drift
    // apart. So set must give the same result both times. The block ends before Invalidate, which
    // thus runs without this lock.
    const YOptionalLocker lock(graph_.GetModelLock());
    set(graph_.GetEnvelope());
  }
  set(seen_);
  graph_.Invalidate();
}

bool YEnvelopeMenu::Change(const std::function<void(YEnvelope&)>& change) {
  // A host that moves points may do so again at this very moment.
  constexpr int kTries = 10;
  // Noted before seen_ is replaced, as targets_ was counted by the old one. If the graph turns a
  // change down, a newer copy with the same number of points gets another try. So change may run
  // several times and must not build on an earlier run.
  const size_t count = seen_.points.size();
  for (int i = 0; i < kTries; ++i) {
    seen_ = graph_.GetCopy();
    if (seen_.points.size() != count) break;
    if (ChangeSeen(change)) return true;
  }
  // Reached when the number of points differs or ten tries have failed. The menu ends here, so
  // whoever gets false must not touch its members again.
  EndWindow(YModalValue::Cancel);
  return false;
}

bool YEnvelopeMenu::ChangeSeen(const std::function<void(YEnvelope&)>& change) {
  YEnvelope changed = seen_;
  // A bit that was set already would turn a point into a target that nobody chose.
  for (YEnvelopePoint& point : changed.points) SetFlag(point, kTarget, false);
  for (const size_t i : targets_) SetFlag(changed.points[i], kTarget, true);
  change(changed);
  // The marks are still on, so the targets are found again below even if points have changed
  // places or are gone.
  changed.Validate();
  std::vector<size_t> targets;
  // Finds the new indices in ascending order, and takes the marks off before the graph gets to see
  // the envelope.
  for (size_t i = 0; i < changed.points.size(); ++i) {
    if (changed.points[i].Has(kTarget)) targets.push_back(i);
    SetFlag(changed.points[i], kTarget, false);
  }
  // If the graph refuses, seen_ and targets_ are still the old pair, and Change can go on with the
  // same targets.
  if (!graph_.Change(seen_, changed)) return false;
  seen_ = std::move(changed);
  targets_ = std::move(targets);
  return true;
}

void YEnvelopeMenu::ChangePoints(const std::function<void(YEnvelopePoint&)>& change) {
  Change([&](YEnvelope& envelope) {
    // The old indices still fit here, since ChangeSeen replaces targets_ after the change has been
    // accepted.
    for (const size_t i : targets_) change(envelope.points[i]);
  });
}

/// Between the first and the last target. Other points stay where they are.
void YEnvelopeMenu::Distribute(YEnvelope& envelope) const {
  if (targets_.size() < 3) return;  // some had no room
  std::vector<YEnvelopePoint>& points = envelope.points;
  const double first = points[targets_.front()].x, last = points[targets_.back()].x;
  const auto count = static_cast<double>(targets_.size());
  // The outer targets stay. With targets at 0, 1 and 10, the middle one goes to 0 + 1 * 10 / 2 =
  // 5.
  for (size_t i = 1; i + 1 < targets_.size(); ++i) {
    points[targets_[i]].x = first + static_cast<double>(i) * (last - first) / (count - 1);
  }
  // A target may have passed a point that stays: one that went from 1 to 5 now lies behind a point
  // at 2. After the sorting targets_ no longer fits these points, and ChangeSeen goes by the marks
  // instead.
  std::ranges::stable_sort(points, {}, &YEnvelopePoint::x);
}

void YEnvelopeMenu::Randomize(YEnvelope& envelope) const {
  const double spread = (envelope.maxY - envelope.minY) / 10;
  for (const size_t i : targets_) {
    // A draw of 16383 leaves the point where it is, and 24575 gives 8192 / 16384, half the spread.
    // In a range from -1 to 1 the spread is 0.2, so that point rises by 0.1. If Change has to try
    // again, new numbers are drawn.
    envelope.points[i].y += (YSharedRandomState::Draw15() - 16383) / 16384.0 * spread;
  }
}

void YEnvelopeMenu::ClearPoints() {
  const bool isDone = Change([this](YEnvelope& envelope) {
    // Deletes by the indices of the untouched copy, so nothing may be added to it or moved in it
    // before this.
    graph_.Delete(envelope, [&](size_t i) { return std::ranges::count(targets_, i) > 0; });
  });
  // After a failure Change has already ended the menu, so only the local result is looked at.
  if (isDone) EndWindow(YModalValue::Ok);
}

/// It would open below the menu, which lies above all windows.
void YEnvelopeMenu::OpenStepSequencer() {
  // Local references, because graph_ and editor_ are members and can't be read once the menu has
  // ended.
  YEnvelopeGraph& graph = graph_;
  YGraphEditor& editor = editor_;
  EndWindow(YModalValue::Ok);  // and this object with it
  graph.OpenStepSequencer(editor);
}

void YEnvelopeMenu::OpenGridUnits(YAxis axis) {
  int32_t YEnvelope::*const option =
      axis == YVertical ? &YEnvelope::overrideUnitsY : &YEnvelope::overrideUnitsX;
  gridUnits_ = std::make_unique<YMenu>(this);
  const auto add = [&](const YString& text, int32_t value) {
    const bool isPresent = value == seen_.*option;
    gridUnits_->AddItem(YMenuItem::CreateWithIcon(
        text, isPresent ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff, value));
  };
  // The value of an item is also its result. Besides 0 there are 3 to 16, so 1 and 2 can't be
  // chosen here.
  add(Translate("Disable"), 0);
  for (int32_t value = 3; value <= 16; ++value) add(YString::FromInteger(value), value);
  Connect(gridUnits_->OnNotify2, [this, option] {
    const int64_t chosen = gridUnits_->GetResult();
    // Closing the list without a choice has a result of its own, which must not end up in the
    // envelope as a number of units.
    if (chosen == YMenu::kNothingChosen) return;
    SetOption([&](YEnvelope& envelope) { envelope.*option = static_cast<int32_t>(chosen); });
  });
  gridUnits_->ShowModeless(this);
}

}  // namespace

// The class is hidden in the unnamed namespace, so others create the menu through this and know it
// as a YWindowMenu. The caller owns it. The editor and the graph in the request must outlive it,
// as it keeps references to both.
std::unique_ptr<YWindowMenu> YMakeEnvelopeMenu(const YEnvelopeMenuRequest& request) {
  return std::make_unique<YEnvelopeMenu>(request);
}
