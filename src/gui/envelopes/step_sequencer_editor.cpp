/*
 * Edits a sequence of steps in a window, writing changes into the owner's variables at once.
 * Handlers copy the steps with GetSteps, alter the copy and pass it to ChangeSteps, which limits
 * and stores it, refreshes the controls and notifies. The graph differs: it works on the owner's
 * values directly and its events are forwarded. With a generator, steps are copied and stored
 * under its lock and changes are reported through its events; without one, there are no shapes and
 * no choice of base. The steps found at the start stay in backup_, and Cancel puts them back.
 */
#include "gui/envelopes/step_sequencer_editor.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "gui/controls/drawn_picture.h"
#include "gui/controls/standard_buttons.h"
#include "gui/controls/tracker.h"
#include "gui/draw/hsv.h"
#include "gui/graphs/bar_graph.h"
#include "gui/graphs/filled_curve.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "presets/window/preset_buttons.h"

namespace {

using Handler = YHandlerEntry<YOnClickParams>;

constexpr YStepSequencerEditor::Levels kGeneratorLevels = {-1, 1, 0};

/// One step of a type, in the colours of the button that it lies on.
void DrawStepShape(YDrawer& drawer, const YRect& place, int32_t type) {
  // A sample of 1 rises by the height less one, which is 31 pixels in a place 32 high.
  const YSignalStep& form = YGetStepShape(type);
  const YColor color = drawer.GetStdColor(YStdColor::Shape);
  YDrawFilledCurve(drawer, place.left, place.right, place.bottom, InvertBrightness(color), color,
                   [&](int32_t column) {
                     return place.bottom -
                            YGetSampleAt(form, column, place) * (place.Height() - 1.0);
                   });
}

}  // namespace

/// The steps of a generator are shown as they sound, with their shapes.
class YStepSequencerEditor::Graph : public YStepSequencerGraph {
 public:
  explicit Graph(const YSignalGenerator* generator) : generator_(generator) {}

  void Draw(YGraphEditor& editor, YDrawer& drawer) override {
    // Without a generator there is no waveform to compute, and the base class draws the steps.
    if (!generator_) return YStepSequencerGraph::Draw(editor, drawer);
    {
      // The lock is held just while the shape is computed into waveform_. The drawing below works
      // on that result and doesn't keep the generator waiting.
      const YOptionalLocker locker(lock);
      generator_->ComputeStepShape(waveform_, 1);
    }
    const YRect& plot = editor.GetPlot();
    const YDrawerClipGuard clip(drawer, plot);
    const YAxisMapping rows = editor.GetMapping(YVertical, minimum, maximum);
    const YColor color = GetColor(drawer);
    // The base is rounded to the nearest whole row, while the curve itself keeps its fractions.
    YDrawFilledCurve(drawer, plot.left, plot.right,
                     static_cast<int32_t>(std::floor(rows.ToPixel(base) + 0.5)),
                     color.Weakened(100), color, [&](int32_t column) {
                       const float level = YGetSampleAt(waveform_, column, plot);
                       // Samples beyond the range are cut off at its edges.
                       return rows.ToPixel(std::clamp(level, -1.0F, 1.0F));
                     });
  }

 private:
  const YSignalGenerator* const generator_;
  YSignalPeriod waveform_;
};

YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name,
                                           YSignalGenerator& generator)
    : YStepSequencerEditor(owner, name, generator.stepCount, generator.stepValues, kGeneratorLevels,
                           &generator) {}

YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name, int32_t& count,
                                           std::array<float, 32>& values, const Levels& levels)
    : YStepSequencerEditor(owner, name, count, values, levels, nullptr) {}

YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name, int32_t& count,
                                           std::array<float, kMostSteps>& values,
                                           const Levels& levels, YSignalGenerator* generator)
    : YControl(nullptr, name),
      stepCount_(count),
      stepValues_(values),
      levels_(levels),
      generator_(generator),
      graph_(std::make_unique<Graph>(generator)) {
  InitializeWindow(owner, Translate("Step sequencer"),
                   generator ? YPoint{920, 492} : YPoint{608, 420});
  SetShowHelp(ButtonHelp);
  saveSubControlState = false;  // the owner of the steps keeps them
  // Writes the owner's steps back within their limits. This has to come before the backup, so that
  // Cancel doesn't bring back a count or value outside of them.
  SetSteps(GetSteps());
  backup_ = GetSteps();
  // The default of the control is thus the count with which the window was opened.
  count_.defaultValue = backup_.count;

  AddCount();
  YOkCancelButtons(*this, true);
  OnNotify2.AddHandler<&YStepSequencerEditor::OnClosed>(*this);
  if (generator) {
    baseButton_ = &AddOwnedObject(std::make_unique<YCaptionButton>(
        YString("StepBaseLowest"), YContentDataRef::FromText(Translate("Base on 0%"))));
    baseButton_->switchable = true;
    baseButton_->OnClick.AddHandler<&YStepSequencerEditor::OnBaseButton>(*this);
    AddTypes();
    AddRandomButtons();
    generator->events.OnAutomation.AddHandler<&YControl::OnActualiseEvent>(*this);
  }
  presetButtons_ = std::make_unique<YPresetButtons>(presets_, *this, YPresetButtons::WithRandom);
  AddGraph();
  // Needs the control that AddCount makes and, with a generator, the base button, so it comes
  // after both.
  YStepSequencerEditor::Actualise();
}

YStepSequencerEditor::~YStepSequencerEditor() = default;

// ---- The steps

YStepSequencerEditor::Steps YStepSequencerEditor::GetSteps() const {
  // Without a generator, types and base keep the defaults of Steps.
  if (!generator_) return {stepCount_, stepValues_};
  // Taken under the lock, the four parts of the copy belong together.
  const YLocker locker(generator_->lock);
  return {stepCount_, stepValues_, generator_->stepTypes, generator_->stepBaseLowest};
}

/// Steps come from presets and older settings, too.
YStepSequencerEditor::Steps YStepSequencerEditor::Limit(Steps steps) const {
  steps.count = std::clamp(steps.count, 2, kMostSteps);
  for (float& value : steps.values) {
    // Clamping would let a NaN through and turn an infinite value into a full step, so both become
    // the base instead.
    value = static_cast<float>(std::isfinite(value)
                                   ? std::clamp<double>(value, levels_.minimum, levels_.maximum)
                                   : levels_.base);
  }
  for (int8_t& type : steps.types) type = std::clamp<int8_t>(type, 0, kStepShapes - 1);
  return steps;
}

// Stores the steps without refreshing the controls or notifying the window's listeners;
// ChangeSteps does that as well. The old steps are fetched before the lock is taken, and the
// events are queued after it has been released.
void YStepSequencerEditor::SetSteps(const Steps& wanted) {
  const Steps steps = Limit(wanted);
  const Steps before = GetSteps();
  {
    const YOptionalLocker locker(generator_ ? &generator_->lock : nullptr);
    stepCount_ = steps.count;
    stepValues_ = steps.values;
    // Types and base have no place to go without a generator, and there is nobody to hear the
    // events.
    if (!generator_) return;
    generator_->stepTypes = steps.types;
    generator_->stepBaseLowest = steps.baseLowest;
  }
  // A host that records what the user does must also hear what takes it back.
  YSignalGeneratorEvents& events = generator_->events;
  // Compares all steps, also those beyond the count, since their values are stored too. If just
  // the value at index 3 differs, one event with index 3 is queued. A change of count or base adds
  // none here.
  for (int32_t i = 0; i < kMostSteps; ++i) {
    if (steps.values[i] != before.values[i]) events.OnStepChange.AddPending({{}, i});
    if (steps.types[i] != before.types[i]) events.OnStepTypeChange.AddPending({{}, i});
  }
}

void YStepSequencerEditor::ChangeSteps(const Steps& steps) {
  SetSteps(steps);
  // The controls show the new steps before listeners are notified.
  Actualise();
  PostNotify();
}

void YStepSequencerEditor::Actualise() {
  const Steps steps = GetSteps();
  const YControlLock lock(*this);
  count_.variable.Set(steps.count);
  countControl_->Actualise();
  if (baseButton_) baseButton_->SetSwitched(steps.baseLowest);

  // The graph looks straight into the owner's array, limited to the steps in use. A new count
  // therefore needs a new span, while new values appear by themselves.
  graph_->values = {stepValues_.data(), static_cast<size_t>(steps.count)};
  // With the lowest base, steps rise from the bottom of the graph instead of from the usual base.
  graph_->base = steps.baseLowest ? levels_.minimum : levels_.base;
  numbers_.CreateLabels(0, steps.count, 1);
  const auto percent = [&](double level) { return static_cast<int32_t>(std::lround(level * 100)); };
  // Levels from -1 to 1 are labelled -100 to 100. With the lowest base the labels start at 0,
  // although the stored levels keep their range.
  percents_.CreateLabels(steps.baseLowest ? 0 : percent(levels_.minimum), percent(levels_.maximum),
                         20);
  Invalidate();
}

void YStepSequencerEditor::OnClosed(const YOnNotifyParams&) {
  // The owner has the changes already, so any other way of closing has nothing left to do.
  if (!HasEndedWith(YModalValue::Cancel)) return;
  SetSteps(backup_);
  // Whoever handles the end of the window may delete it, and with it what is posted.
  RaiseNotify();
}

// ---- Controls

void YStepSequencerEditor::AddCount() {
  count_.maxIncrement = 10;
  countControl_ = &AddChild<YTracker>("Count", count_);
  YStatic::CreateLabel(*this, YContentDataRef::FromText(Translate("Number of steps")),
                       *countControl_);
  countControl_->OnNotify.AddHandler<&YStepSequencerEditor::OnCountChange>(*this);
}

void YStepSequencerEditor::OnCountChange(const YOnNotifyParams&) {
  // The copy holds the values of all steps, so those cut off by a smaller count are still there
  // when it grows again.
  Steps steps = GetSteps();
  steps.count = count_.Get();
  ChangeSteps(steps);
}

void YStepSequencerEditor::OnBaseButton(const YOnNotifyParams&) {
  Steps steps = GetSteps();
  steps.baseLowest = baseButton_->IsSwitched();
  ChangeSteps(steps);
}

void YStepSequencerEditor::AddGraph() {
  auto& editor = AddChild<YGraphEditor>("graph");
  editor.minClientWidth = 300;
  editor.minClientHeight = 200;
  editor.SetZoomable(false, false);
  editor.bottom.renderer = &numbers_;
  editor.left.renderer = &percents_;
  SetClientControl(&editor);

  graph_->minimum = levels_.minimum;
  graph_->maximum = levels_.maximum;
  if (generator_) {
    // The graph has to use the generator's own lock, as both work on the same steps.
    graph_->lock = &generator_->lock;
    graph_->types = generator_->stepTypes;
    graph_->onTypeChange = &generator_->events.OnStepTypeChange;
    graph_->OnChange.ForwardTo(generator_->events.OnStepChange);
  }
  // What the user draws doesn't pass through ChangeSteps, so listeners of the editor hear of it by
  // this way. With a generator, its step event is served above as well.
  graph_->OnChange.ForwardTo(OnNotify);
  editor.AddGraph(*graph_);
}

void YStepSequencerEditor::AddTypes() {
  auto& panel = AddChild<YContainer>("Types");
  AddLayout<YLayoutLeft>().AddControl(panel);
  auto& top = panel.AddLayout<YLayoutTop>();
  auto& grid = panel.AddLayout<YLayoutGrid>(4);
  grid.verticalFill = true;
  // Type 0 goes into the row at the top, the others into the grid of four columns.
  for (int32_t type = 0; type < kStepShapes; ++type) {
    auto& button = panel.AddChild<YButton>(
        "Type" + YString::FromInteger(type),
        YDrawnPicture::Make(
            {32, 32},
            [type](YDrawer& drawer, const YRect& place) { DrawStepShape(drawer, place, type); }),
        Handler::To<&YStepSequencerEditor::OnTypeButton>(*this));
    // OnTypeButton reads the type from here, and compares it to find out which button to show as
    // pressed.
    button.switchedValue = type;
    (type == 0 ? static_cast<YLayout&>(top) : grid).AddControl(button);
    typeButtons_.push_back(&button);
  }
}

/// A second click leaves the types of the steps alone again.
void YStepSequencerEditor::OnTypeButton(const YOnClickParams& click) {
  const int32_t type = static_cast<YButton*>(click.sender)->switchedValue;
  // -1 stands for no chosen type. As the buttons count from 0, none of them matches it, and the
  // loop releases them all. If 3 is chosen, a click on 5 presses 5 and releases 3.
  graph_->chosenType = graph_->chosenType == type ? -1 : type;
  for (YButton* button : typeButtons_) {
    button->SetSwitched(button->switchedValue == graph_->chosenType);
  }
}

void YStepSequencerEditor::AddRandomButtons() {
  auto& layout = AddLayout<YLayoutTop>();
  const auto add = [&](const YString& name, const YString& text, const Handler& click) {
    layout.AddControl(AddChild<YButton>(name, YContentDataRef::FromText(text), click));
  };
  add("RandomValues", Translate("Random values"),
      Handler::To<&YStepSequencerEditor::OnRandomValues>(*this));
  add("RandomShapes", Translate("Random shapes"),
      Handler::To<&YStepSequencerEditor::OnRandomShapes>(*this));
}

void YStepSequencerEditor::OnRandomValues(const YOnNotifyParams&) {
  Steps steps = GetSteps();
  // A draw of 0 becomes -16383/16384, one of 16383 becomes 0 and one of 32767 becomes 1. Steps
  // beyond the count keep their values.
  std::generate_n(steps.values.begin(), steps.count,
                  [] { return static_cast<float>(YSharedRandomState::Draw15() - 16383) / 16384; });
  ChangeSteps(steps);
}

void YStepSequencerEditor::OnRandomShapes(const YOnNotifyParams&) {
  Steps steps = GetSteps();
  // The remainder keeps each type below kStepShapes. As with the values, just the steps in use
  // change.
  std::generate_n(steps.types.begin(), steps.count,
                  [] { return static_cast<int8_t>(YSharedRandomState::Draw() % kStepShapes); });
  ChangeSteps(steps);
}

// ---- Presets

void YStepSequencerEditor::Store(const YStoreContext& context, Steps& steps) const {
  // Serves both directions: the context decides whether the steps are written to the preset or
  // read from it. The count takes a detour through a wider integer, in which a loaded number can
  // be limited before it is narrowed.
  int64_t count = steps.count;
  YStorable::StoreAlways(context, "Count", count);
  // Can't be left to Limit, which runs later: the span below takes the count as its length and
  // would reach past the array.
  steps.count = static_cast<int32_t>(std::clamp<int64_t>(count, 2, kMostSteps));
  YStorable::StoreItemArray(context, steps.values, "Item", 0);
  if (!generator_) return;
  // Values are handed over as a whole array, types just for the steps in use.
  YStorable::StoreIntArray(context, std::span(steps.types.data(), static_cast<size_t>(steps.count)),
                           "Types", 0, 0);
}

void YStepSequencerEditor::StorePreset(YXMLItem& preset) {
  Steps steps = GetSteps();
  Store(Saving(preset), steps);
}

bool YStepSequencerEditor::LoadPreset(YXMLItem& preset) {
  // Starts from the current steps because a preset doesn't contain everything: the base, and the
  // types beyond its count, stay as they are.
  Steps steps = GetSteps();
  Store(Loading(preset), steps);
  // Brings loaded values and types into their limits before they reach the owner.
  ChangeSteps(steps);
  return true;
}
