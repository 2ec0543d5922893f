/*
 * Builds the window for the advanced shape settings of a signal generator: the depth of a custom
 * sample, shape operations, harmonics and two envelopes. Trackers are tied to the generator's
 * fields through `Bind` of the base class, which writes them under the generator's lock, while the
 * envelope editors work on the generator's envelopes directly and are given that lock. The
 * constructor stacks the rows in the order of its calls and ends with `Actualise`, which brings
 * the generator's state into the controls and decides which panels take input.
 */
#include <algorithm>

#include "gui/controls/standard_buttons.h"
#include "gui/controls/tracker.h"
#include "gui/envelopes/envelope_editor.h"
#include "gui/generators/generator_window.h"
#include "gui/generators/signal_generator_windows.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/style.h"
#include "values/unit_values.h"

namespace {

using Operations = YSignalGeneratorSettings::Operations;

// Each entry becomes one tracker in `AddShape`. The pointers to members let a single loop reach
// all of these fields.
constexpr struct {
  const char* name;
  const char* label;
  double Operations::*field;
} kShapeSettings[] = {
    {"Phase", "Phase", &Operations::phase},
    {"Skew", "Skew", &Operations::skew},
    {"FullSkew", "Full skew", &Operations::fullSkew},
    {"Halve", "Halve", &Operations::halve},
};

/// An envelope that bends the finished shape while it is switched on.
struct Bend {
  const char* name;
  const char* title;
  const char* help;
  YEnvelope Operations::*envelope;
  bool Operations::*on;
};
constexpr Bend kBends[] = {
    {"Transform", "Shape transformation",
     "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph "
     "shape. Y axis represents position in the source signal attached to position in the target "
     "signal.",
     &Operations::transform, &Operations::transformEnable},
    {"AmplitudeTransform", "Amplitude transformation",
     "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the "
     "graph amplitude. X axis represents original values, Y axis defines resulting values.",
     &Operations::amplitudeTransform, &Operations::amplitudeTransformEnable},
};

class AdvancedWindow final : public YGeneratorWindow {
 public:
  explicit AdvancedWindow(YSignalGenerator& generator);
  void Actualise() override;

 private:
  /// Below the ones before it.
  YPanel& AddRow(const YString& name, const YString& title, const YString& text);
  void AddSample();
  void AddShape();
  void AddHarmonics();
  void AddBend(const Bend& bend, YLayout& row);

  void OnLoad(const YOnItemParams<YCaptionButton*>&);
  void OnSample(const YOnAnswerParams&);
  void OnSwitch(const YOnItemParams<YCaptionButton*>& click);

  YPanel* samplePanel_ = nullptr;
  // Holds references only: `on` is the generator's own flag, so it is read and written under the
  // generator's lock.
  struct ShownBend {
    YEnvelopeEditorControl& control;
    YCaptionButton& button;
    bool& on;
  };
  std::vector<ShownBend> bends_;
};

/// Lower screens than this have no room for editors as high as the style wants them.
constexpr int32_t kLowScreen = 640;
// Width and height before the style scales them.
constexpr YPoint kLeastEditor = {300, 110};

/// Labels of one width put the trackers of several panels in line.
constexpr int32_t kLabelWidth = 66;

// The tracker is made first because the label is created for an existing control. A `labelWidth`
// of 0, as for the harmonics, asks for no minimum width.
YTracker& AddTracker(YControl& panel, const YString& name, const YString& label,
                     std::unique_ptr<YUnitValue> value, int32_t labelWidth = kLabelWidth) {
  auto& tracker = panel.AddChild<YTracker>(name, std::move(value));
  YStatic::CreateLabel(panel, YContentDataRef::FromText(label), tracker).minClientWidth =
      labelWidth;
  return tracker;
}

/// Lets the user reach what a control holds, or not.
void SetOpen(YControl& control, bool open) {
  // `Actualise` comes here for every panel each time, so an unchanged state must not cause a
  // refresh.
  if (control.childrenTakeInput == open) return;
  control.childrenTakeInput = open;
  control.Refresh();
}

AdvancedWindow::AdvancedWindow(YSignalGenerator& generator)
    : YGeneratorWindow("AdvancedShapeEditor", Translate("Advanced settings"), {752, 758},
                       generator) {
  minClientWidth = 300;
  YOkCancelButtons(*this, false);
  AddSample();
  AddShape();
  AddHarmonics();
  // Both envelope editors share this one row, side by side.
  auto& row = AddLayout<YLayoutHorizontal>();
  for (const Bend& bend : kBends) AddBend(bend, row);
  // Must come last, since it uses `samplePanel_` and `bends_`, which the calls above fill. The
  // class name makes it plain that no override of a derived class can run during construction.
  AdvancedWindow::Actualise();
}

YPanel& AdvancedWindow::AddRow(const YString& name, const YString& title, const YString& text) {
  YPanel& panel = AddPanel(name, title, text);
  AddLayout<YLayoutTop>().AddControl(panel);
  return panel;
}

void AdvancedWindow::AddSample() {
  samplePanel_ = &AddRow(
      "CustomSample", Translate("Custom sample"),
      Translate("<name>Custom sample panel</name> contains parameters of the custom sample you can "
                "load and mix with the other sources."));
  // Nothing is announced for the depth, but the function may not be left empty: `OnSettingChange`
  // calls it without a test, and an empty `std::function` would throw.
  Bind(AddTracker(*samplePanel_, "Depth", Translate("Depth"), std::make_unique<YValuePercents>()),
       generator_.sampleDepth, [] {});
  samplePanel_
      ->AddOwnedObject(std::make_unique<YCaptionButton>(
          YString("Load"), YContentDataRef::FromText(Translate("Load sample"))))
      .OnClick.AddHandler<&AdvancedWindow::OnLoad>(*this);
  sampleLoader_.OnLoaded.AddHandler<&AdvancedWindow::OnSample>(*this);
}

void AdvancedWindow::AddShape() {
  YPanel& panel =
      AddRow("Shape", Translate("Shape"),
             Translate("<name>Shape panel</name> contains parameters modifying shape of the "
                       "signal."));
  const auto announce = [this] { generator_.events.OnTransformationChange.AddPending({this}); };
  for (const auto& [name, label, field] : kShapeSettings) {
    std::unique_ptr<YUnitValue> value;
    // All of these settings run from -1 to 1. Only the phase is shown as an angle and so needs
    // another class of value.
    if (field == &Operations::phase) {
      value = std::make_unique<YValueDegreesFrom01>(0, -1, 1);
    } else {
      value = std::make_unique<YValuePercents>(0, -1, 1);
    }
    Bind(AddTracker(panel, YString::FromLiteral(name), TranslateLiteral(label), std::move(value)),
         generator_.operations.*field, announce);
  }
}

void AdvancedWindow::AddHarmonics() {
  YPanel& panel = AddRow("Harmonics", Translate("Harmonics"),
                         Translate("<name>Harmonics panel</name> lets you add separate harmonics "
                                   "of the original signal."));
  auto& grid = panel.AddLayout<YLayoutGrid>(3);
  YSignalGeneratorEvents& events = generator_.events;
  // The fundamental is not listed, so index 0 is the 2nd harmonic: its controls are named "2" and
  // "2phase", and they edit `harmonicLevels[0]` and `harmonicPhases[0]`.
  for (int32_t i = 0; i < YSignalGeneratorSettings::kRepeats; ++i) {
    const YString number = YString::FromInteger(i + 2);
    // The lambda is called long after the loop, so it copies `i`. `events` is taken by reference
    // and lives in the generator, not on this stack.
    Bind(AddTracker(panel, number, number, std::make_unique<YValuePercents>(0, -1, 1), 0),
         generator_.operations.harmonicLevels[i], [&events, i] {
           events.OnShapeHarmonicChange.AddPending({{}, i});
         });
    auto& phase =
        panel.AddChild<YTracker>(number + "phase", std::make_unique<YValueDegreesFrom01>());
    grid.AddControl(phase);
    Bind(phase, generator_.operations.harmonicPhases[i], [&events, i] {
      events.OnShapeHarmonicPhaseChange.AddPending({{}, i});
    });
  }
}

void AdvancedWindow::AddBend(const Bend& bend, YLayout& row) {
  Operations& operations = generator_.operations;
  // The editor changes the generator's envelope in place, so there is no `Bind` here. Its
  // notification goes to `OnChange` and from there to `Apply`.
  auto& control = AddChild<YEnvelopeEditorControl>(YString::FromLiteral(bend.name),
                                                   &(operations.*bend.envelope), &generator_.lock);
  control.SetCaption(TranslateLiteral(bend.title), YCaptionType::Small);
  control.SetShowHelp(0);
  control.SetHelp(TranslateLiteral(bend.help));
  YStyle& style = GetStyle();
  // At a scale of 1, a work area 600 high takes this branch and one 640 high does not. The
  // automatic minimum is switched off so that the smaller, fixed one counts.
  if (GetWorkArea(nullptr).Height() < style.ScaleY(kLowScreen)) {
    control.autoDetectMinimalSize = false;
    control.minWidth = style.ScaleX(kLeastEditor.x);
    control.minHeight = style.ScaleY(kLeastEditor.y);
    // Relies on the client control being a graph editor, which `static_cast` does not check.
    static_cast<YGraphEditor&>(*control.clientControl).SetZoomable(true, false);
  }
  control.OnNotify.AddHandler<&AdvancedWindow::OnChange>(*this);
  row.AddControl(control);
  auto& button = control.AddOwnedObject(std::make_unique<YCaptionButton>(
      YString("Enabled"), YContentDataRef::FromStdIcon(YStdIcon::Enable)));
  button.switchable = true;
  // It stands before those for presets.
  std::ranges::rotate(control.ownedObjects, control.ownedObjects.end() - 1);
  button.OnClick.AddHandler<&AdvancedWindow::OnSwitch>(*this);
  bends_.push_back({control, button, operations.*bend.on});
}

void AdvancedWindow::Actualise() {
  YGeneratorWindow::Actualise();
  const YControlLock controlLock(*this);
  // Copied out under the lock, so that the panels can be refreshed after it is released.
  bool hasSample;
  {
    const YLocker locker(generator_.lock);
    hasSample = generator_.customSample;
    for (const ShownBend& bend : bends_) bend.button.SetSwitched(bend.on);
  }
  SetOpen(*samplePanel_, hasSample);
  // Asks the button, which was set from the flag just above, because the flag itself may not be
  // read without the lock.
  for (const ShownBend& bend : bends_) SetOpen(bend.control, bend.button.IsSwitched());
  Invalidate();
}

void AdvancedWindow::OnLoad(const YOnItemParams<YCaptionButton*>&) {
  sampleLoader_.Choose(Translate("Load custom sample"));
}

void AdvancedWindow::OnSample(const YOnAnswerParams&) {
  generator_.PrepareCustomSample(sampleLoader_.sample);
  sampleLoader_.sample.Release();
  Actualise();
  Apply();
}

void AdvancedWindow::OnSwitch(const YOnItemParams<YCaptionButton*>& click) {
  for (const ShownBend& bend : bends_) {
    // One handler serves the buttons of all envelopes, so the address tells which one was clicked.
    if (&bend.button != click.item) continue;
    // Ends with this pass of the loop, so the lock is free again when `Actualise` takes it.
    const YLocker locker(generator_.lock);
    bend.on = bend.button.IsSwitched();
  }
  Actualise();
  Apply();
}

}  // namespace

// The window keeps references to the generator and its fields, so the generator must outlive it.
std::unique_ptr<YControl> YMakeAdvancedGeneratorWindow(YSignalGenerator& generator) {
  return std::make_unique<AdvancedWindow>(generator);
}
