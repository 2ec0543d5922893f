/*
 * Edits one signal generator in two modes, as a shape mixed from several sources or as a row of
 * harmonics. The generator holds the truth and the controls only mirror it: a handler writes its
 * change there, mostly under the generator's lock, and then calls OnGeneratorChange. That runs
 * Actualise, which computes the shape and reads settings, mode and harmonic count back into the
 * controls, and then posts a notification. Loading properties or state ends in Actualise alone.
 * Sub-windows work on the same generator and report back through the same handler.
 */
#include "gui/generators/signal_generator_editor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/signalgenerator/signal_generator.h"
#include "gui/controls/button.h"
#include "gui/controls/drawn_picture.h"
#include "gui/controls/help_text.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/envelopes/envelope_editor.h"
#include "gui/envelopes/step_sequencer_editor.h"
#include "gui/generators/signal_generator_viewer.h"
#include "gui/generators/signal_generator_windows.h"
#include "gui/generators/signal_type_menu.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "text/exception.h"
#include "text/formatter.h"
#include "values/unit_values.h"

namespace {

using Handler = YHandlerEntry<YOnClickParams>;

/// Moves in hundredths, so that a shape can be had without any of its neighbours.
class ShapeValue : public YValueSignalGeneratorShape {
 public:
  // One step is 1 / 100 = 0.01 and the largest 10 / 100 = 0.1. kSteps is a double, so neither
  // division is cut down to zero.
  ShapeValue() {
    increment = 1 / kSteps;
    maxIncrement = 10 / kSteps;
  }

 protected:
  // Rounds to the nearest hundredth before the base class applies its own limit, so that limit has
  // the last word. For example, 2.347 becomes 234.7, then 235, then 2.35.
  double Limit(double number) const override {
    return YValueSignalGeneratorShape::Limit(std::round(number * kSteps) / kSteps);
  }

 private:
  static constexpr double kSteps = 100;
};

constexpr YPoint kModePictureSize = {32, 24};

void DrawSine(YDrawer& drawer, const YRect& place) {
  const YColor color = drawer.GetStdColor(YStdColor::Text);
  const double middle = (place.top + place.bottom) / 2.0;
  const double reach = place.Height() * 0.36;
  const int32_t border = drawer.ScaleX(2);
  const int32_t first = place.left + border, last = place.right - border;
  const auto row = static_cast<int32_t>(middle);
  // A faint zero line, one pixel high, under the curve.
  drawer.FillRectangle({first, row, last, row}, color.Weakened(90), YColorOp::AlphaBlend);
  // Thin lines side by side make a bold one.
  for (double shift = 0; shift < std::max(drawer.ScaleY(1), 1); shift += 0.5) {
    // The shift grows by half a pixel: a scaled thickness of 1 gives two curves, at 0 and 0.5, and
    // one of 2 gives four. The maximum with 1 keeps the curve from vanishing at small scales.
    drawer.MoveToF({static_cast<double>(first), middle + shift});
    for (int32_t column = first + 1; column <= last; ++column) {
      // The angle runs from 0 at the first column to a full turn at the last, which makes one
      // period. If the place is so narrow that both columns coincide, the loop doesn't run and
      // nothing is divided by zero. Rows count downwards, so the sine is subtracted to make the
      // curve rise first.
      const double angle = 2 * std::numbers::pi * (column - first) / (last - first);
      drawer.LineToF({static_cast<double>(column), middle + shift - reach * std::sin(angle)}, color,
                     YColorOp::AlphaBlend);
    }
  }
}

void DrawHarmonics(YDrawer& drawer, const YRect& place) {
  constexpr int32_t kHeights[] = {18, 11, 14, 7, 9, 4, 5};
  const YColor color = drawer.GetStdColor(YStdColor::Text);
  const int32_t bottom = place.top + drawer.ScaleY(21) - 1;
  int32_t x = 2;
  for (const int32_t barHeight : kHeights) {
    // Both corners belong to the rectangle, hence the + 1 and - 1. At scale 1 the first bar, 18
    // high, covers rows 3 to 20 and columns 2 to 4 of the place; the next one starts at column 6,
    // leaving a gap of one.
    drawer.FillRectangle({place.left + drawer.ScaleX(x), bottom - drawer.ScaleY(barHeight) + 1,
                          place.left + drawer.ScaleX(x + 3) - 1, bottom},
                         color, YColorOp::AlphaBlend);
    x += 4;
  }
}

/// The modes stand in a column on the left, and so do the commands for harmonics.
YButton& AddSideButton(YControl& parent, YLayout& column, const YString& name,
                       const YContentDataRef& content, const Handler& click, const YString& text) {
  auto& button = parent.AddChild<YButton>(name, content, click);
  // Buttons with an icon or text get at least the width of the drawn pictures, so that the column
  // looks even.
  button.minClientWidth = kModePictureSize.x;
  button.SetHelp(text);
  column.AddControl(button);
  return button;
}

constexpr YHelpText kHelp = {
    "Signal-generator editor",
    "Signal-generator is an incredible way to select a custom shape. Click on the preview using "
    "the right mouse button and pick one of the predefined signal shapes in the menu. The main "
    "shape tracker selects a combination of adjacent signals. Custom shape combines the signal "
    "with anything you draw as an envelope, and the result can be combined with a step sequencer. "
    "Smoothness diminishes abrupt edges, for example those from the step sequencer. Advanced "
    "features perform further transformations and add harmonics."};

/// The settings above the preview, in the order of their controls.
struct Setting {
  // Names the control, and with "Edit" in front the button beside it.
  const char* name;
  // Kept untranslated, because the table is built at compile time; FillShapePanel translates it.
  const char* label;
  // Lets one loop read all settings and one handler write whichever has changed.
  double YSignalGeneratorSettings::*field;
};
constexpr Setting kSettings[] = {
    {"Shape", "Main shape", &YSignalGeneratorSettings::shape},
    {"EnvelopeDepth", "Custom shape", &YSignalGeneratorSettings::envelopeDepth},
    {"StepDepth", "Step sequencer", &YSignalGeneratorSettings::stepDepth},
    {"Smoothness", "Smoothness", &YSignalGeneratorSettings::smoothness},
};
// These index kSettings and settings_ alike, so they must change together with the order of the
// table.
constexpr size_t kShape = 0;
constexpr size_t kCustomShape = 1;
constexpr size_t kSteps = 2;
constexpr size_t kSmoothness = 3;
/// A wide editor has two in a row, of which the second one has a button.
constexpr size_t kWideOrder[] = {kShape, kCustomShape, kSmoothness, kSteps};

std::unique_ptr<YValueNumber<double>> MakeValue(const Setting& setting) {
  // Compares addresses, not contents: the argument has to be the element of kSettings itself. A
  // copy of the shape's entry would get a percentage.
  if (&setting == &kSettings[kShape]) return std::make_unique<ShapeValue>();
  return std::make_unique<YValuePercents>();
}

}  // namespace

// Without a generator the editor makes one of its own. own_ has to be initialised before
// generator_, which may refer to what it holds, and generator_ before presetButtons_, which takes
// its presets. A generator passed in is only referred to and must outlive the editor.
YSignalGeneratorEditor::YSignalGeneratorEditor(YControl* parentControl, const YString& name,
                                               YSignalGenerator* generator, Controls controls,
                                               bool wide)
    : YControl(parentControl, name),
      own_(generator ? nullptr : std::make_unique<YSignalGenerator>()),
      generator_(generator ? *generator : *own_),
      controls_(controls),
      presetButtons_(generator_.presets, *this, YPresetButtons::WithRandom),
      count_(32, 1, YSignalGenerator::kHarmonics) {
  // The controls mirror the generator, which SaveState stores as a whole.
  saveSubControlState = false;
  ApplyStyleDefaultSize();
  generator_.presets.OnChange.AddHandler<&YSignalGeneratorEditor::OnGeneratorChange>(*this);
  generator_.events.OnAutomation.AddHandler<&YControl::OnActualiseEvent>(*this);

  auto& buttons = AddLayout<YLayoutLeft>();
  YButton& shapeButton = AddSideButton(
      *this, buttons, "ShapeMode", YDrawnPicture::Make(kModePictureSize, DrawSine),
      Handler::To<&YSignalGeneratorEditor::OnShapeMode>(*this),
      Translate("<name>Shape button</name> lets you edit shape of the oscillator. This is "
                "especially advantageous for low-frequency oscillators, where the shape matters "
                "despite it doesn't have any physical meaning."));
  convertButton_ = &AddSideButton(
      *this, buttons, "Convert", YContentDataRef::FromStdIcon(YStdIcon::Down),
      Handler::To<&YSignalGeneratorEditor::OnConvert>(*this),
      Translate("<name><img icon=down> button</name> converts current shape into harmonic-based "
                "representation. Note that since the number of harmonics is limited, the result "
                "will not perfectly resemble the original shape."));
  YButton& harmonicsButton = AddSideButton(
      *this, buttons, "HarmonicsMode", YDrawnPicture::Make(kModePictureSize, DrawHarmonics),
      Handler::To<&YSignalGeneratorEditor::OnHarmonicsMode>(*this),
      Translate("<name>Harmonics button</name> lets you edit levels and phases of individual "
                "harmonics. This is especially advantageous for high-frequency oscillators, hence "
                "sound generators."));

  auto& panels = AddLayout<YLayoutSwitch>();
  // The order matters: Actualise uses 0 for the shape and 1 for the harmonics as an index here.
  modes_ = {Mode{&shapeButton, &AddChild<YPanel>("ModeNormal", false)},
            Mode{&harmonicsButton, &AddChild<YPanel>("ModeHarmonics", false)}};
  for (const Mode& mode : modes_) panels.AddControl(*mode.panel);
  FillShapePanel(*modes_[0].panel, wide);
  FillHarmonicsPanel(*modes_[1].panel);
  // Comes last, as it uses the setting controls, the count tracker, both modes and the convert
  // button made above.
  YSignalGeneratorEditor::Actualise();
}

YSignalGeneratorEditor::~YSignalGeneratorEditor() = default;

// ---- The shape, mixed from several sources

void YSignalGeneratorEditor::FillShapePanel(YPanel& panel, bool wide) {
  auto& trackers = panel.AddChild<YContainer>("Trackers");
  panel.AddLayout<YLayoutTop>().AddControl(trackers);
  trackers.AddLayout<YLayoutRight>().AddControl(
      trackers.AddChild<YButton>("Advanced", YContentDataRef::FromText(Translate("Advanced")),
                                 Handler::To<&YSignalGeneratorEditor::OnAdvanced>(*this)));
  // A label and its control take two cells and an edit button a third. The wide grid thus holds a
  // setting without a button and one with it in each row, 2 + 3 = 5; the narrow one holds a single
  // setting.
  auto& grid = trackers.AddLayout<YLayoutGrid>(wide ? 5 : 3);
  const auto addEditButton = [&](const YString& settingName, const Handler& click) {
    auto& button = trackers.AddChild<YButton>("Edit" + settingName,
                                              YContentDataRef::FromText(Translate("Edit")), click);
    button.layoutRatioX = 0;
    grid.AddControl(button);
  };
  for (size_t i = 0; i < settings_.size(); ++i) {
    // Only the order of creation differs in a wide editor; each entry still lands at its own index
    // in settings_. The third one made, for instance, is Smoothness, stored at index 3.
    const size_t index = wide ? kWideOrder[i] : i;
    const Setting& setting = kSettings[index];
    const YString name = YString::FromLiteral(setting.name);
    auto& [value, control] = settings_[index];
    // The value has to exist before its control, which is built on it.
    value = MakeValue(setting);
    if (controls_ == Controls::ValueButtons) {
      control = &trackers.AddChild<YValueButton>(name, *value);
    } else {
      control = &trackers.AddChild<YTracker>(name, *value);
    }
    YStatic::CreateLabel(trackers, YContentDataRef::FromText(TranslateLiteral(setting.label)),
                         *control);
    control->OnNotify.AddHandler<&YSignalGeneratorEditor::OnSettingChange>(*this);
    if (index == kCustomShape) {
      addEditButton(name, Handler::To<&YSignalGeneratorEditor::OnEditCustomShape>(*this));
    } else if (index == kSteps) {
      addEditButton(name, Handler::To<&YSignalGeneratorEditor::OnEditSteps>(*this));
    } else if (!wide) {
      // With no edit button in the row, the control takes that cell too, and the grid skips it so
      // that the next label starts a new row.
      control->layoutSpanX = 2;
      grid.SkipCells(1);
    }
  }

  auto& viewer = panel.AddChild<YSignalGeneratorViewer>("Viewer", generator_);
  viewer.editsPhase = true;
  viewer.OnRightClick.AddHandler<&YSignalGeneratorEditor::OnPreviewClick>(*this);
  viewer.OnNotify.AddHandler<&YSignalGeneratorEditor::OnGeneratorChange>(*this);
  panel.SetClientControl(&viewer);
}

/// Others may have changed the rest meanwhile, so one setting alone is written.
void YSignalGeneratorEditor::OnSettingChange(const YOnNotifyParams& change) {
  // The position of the sender's entry selects the field: the control at index 1 writes
  // envelopeDepth. An unknown sender must stop here, since its index would lie past the end of
  // kSettings.
  const auto changed = std::ranges::find(settings_, change.sender, &SettingControl::control);
  if (changed == settings_.end()) return;
  {
    // Held for the write alone. Actualise, reached through OnGeneratorChange, takes the lock again
    // for itself.
    const YLocker locker(generator_.lock);
    generator_.*kSettings[changed - settings_.begin()].field = changed->value->Get();
  }
  generator_.events.OnShapeChange.AddPending({this});
  OnGeneratorChange(change);
}

void YSignalGeneratorEditor::OnEditCustomShape(const YOnNotifyParams&) {
  ShowWindow(std::make_unique<YEnvelopeEditor>(this, YString("signalenvelopeeditor"),
                                               Translate("Edit signal shape"), generator_.envelope,
                                               &generator_.lock));
}

void YSignalGeneratorEditor::OnEditSteps(const YOnNotifyParams&) {
  ShowWindow(
      std::make_unique<YStepSequencerEditor>(this, YString("StepSequencerEditor"), generator_));
}

void YSignalGeneratorEditor::OnPreviewClick(const YOnNotifyParams&) {
  menu_ = std::make_unique<YSignalTypeMenu>(this);
  menu_->OnNotify2.AddHandler<&YSignalGeneratorEditor::OnMenuClosed>(*this);
  menu_->ShowModeless(this);
}

void YSignalGeneratorEditor::OnMenuClosed(const YOnNotifyParams&) {
  // Two results are commands and one means that the menu was left without a choice; what remains
  // is the number of a shape.
  const int64_t result = menu_->GetResult();
  if (result == YSignalTypeMenu::kPresets) {
    presetButtons_.ShowPresetWindow();
  } else if (result == YSignalTypeMenu::kRandomize) {
    presetButtons_.Randomize();
  } else if (result != YMenu::kNothingChosen) {
    // Takes the same path as a move of the tracker: the value is set first, then its control is
    // named as the sender, so OnSettingChange finds the entry and reads the value. A result of 3
    // ends up as 3.0 in the generator's shape.
    settings_[kShape].value->variable.Set(static_cast<double>(result));
    OnSettingChange({settings_[kShape].control});
  }
}

void YSignalGeneratorEditor::OnAdvanced(const YOnNotifyParams&) {
  ShowWindow(YMakeAdvancedGeneratorWindow(generator_));
}

// ---- Harmonics

void YSignalGeneratorEditor::FillHarmonicsPanel(YPanel& panel) {
  auto& buttons = panel.AddLayout<YLayoutLeft>();
  AddSideButton(
      panel, buttons, "Generator", YContentDataRef::FromStdIcon(YStdIcon::Process),
      Handler::To<&YSignalGeneratorEditor::OnGenerator>(*this),
      Translate("<name><img icon=process> button</name> shows a powerful harmonics "
                "generator, which can create unlimited number of various timbres and even "
                "analyze a sample and extract harmonics from it."));
  AddSideButton(
      panel, buttons, "Randomize", YContentDataRef::FromText(Translate("Random")),
      Handler::To<&YSignalGeneratorEditor::OnRandomHarmonics>(*this),
      Translate("<name>Randomize button</name> selects random parameters for the harmonics "
                "generator, so you can use it to instantly get a random sound character. Hold "
                "<control>Ctrl</control> to slightly modify existing generator settings instead of "
                "completely changing them."));

  panel.AddLayout<YLayoutGrid>(2);
  countControl_ = &panel.AddChild<YTracker>("Count", count_);
  YStatic::CreateLabel(panel, YContentDataRef::FromText(Translate("Count")), *countControl_);
  countControl_->OnNotify.AddHandler<&YSignalGeneratorEditor::OnCountChange>(*this);

  levelScale_.CreateLabels(0, 100, 100);
  auto& graphs = panel.AddLayout<YLayoutVertical>();
  const auto addGraph = [&](const YString& name, YBarGraph& graph, auto& event,
                            const YString& text) {
    auto& editor = panel.AddChild<YGraphEditor>(name);
    editor.SetZoomable(false, false);
    editor.SetControlType(YControlType::NoBackground);
    editor.SetHelp(text);
    editor.bottom.labels = false;
    // Both graphs share this scale, so ShowHarmonics renews the labels of both at once.
    editor.bottom.renderer = &harmonicScale_;
    editor.left.renderer = &levelScale_;
    // The graph's values are the generator's own arrays, as ShowHarmonics sets them, so editing
    // them needs the generator's lock.
    graph.lock = &generator_.lock;
    // An edit in the graph is passed on as the generator's own event, a different one for levels
    // and phases; the handler below then refreshes this editor.
    graph.OnChange.ForwardTo(event);
    graph.OnChange.template AddHandler<&YSignalGeneratorEditor::OnGeneratorChange>(*this);
    editor.AddGraph(graph, true);
    graphs.AddControl(editor);
  };
  addGraph("Magnitudes", magnitudes_, generator_.events.OnMagnitudeChange,
           Translate("<name>Magnitudes graph</name> contains levels of the individual harmonics."));
  addGraph("Phases", phases_, generator_.events.OnPhasesGraphChange,
           Translate("<name>Phases graph</name> contains phases of the individual harmonics."));
}

void YSignalGeneratorEditor::OnCountChange(const YOnNotifyParams& change) {
  {
    const YLocker locker(generator_.lock);
    generator_.harmonics.count = count_.Get();
  }
  OnGeneratorChange(change);
}

void YSignalGeneratorEditor::OnGenerator(const YOnNotifyParams&) {
  ShowWindow(YMakeHarmonicsGeneratorWindow(generator_, controls_));
}

void YSignalGeneratorEditor::OnRandomHarmonics(const YOnNotifyParams& click) {
  // The keyboard is read at the moment of the click. With Ctrl the settings are randomized by 0.1
  // instead of 1.
  const bool slightly =
      YWindows::GetInstance()->GetWindowSystem().GetKeyboardState() & YModifierCtrl;
  generator_.RandomizeHarmonicsSettings(slightly ? 0.1 : 1);
  // The harmonics are generated from the settings, so these have to be randomized first.
  generator_.GenerateHarmonics();
  generator_.events.OnHarmonicsChange.AddPending({this});
  OnGeneratorChange(click);
}

// ---- Both modes

void YSignalGeneratorEditor::SetMode(YSignalGeneratorKind mode) {
  {
    const YLocker locker(generator_.lock);
    generator_.mode = mode;
  }
  // The buttons and panels aren't switched here; Actualise does it from the mode just written.
  OnGeneratorChange({this});
}

void YSignalGeneratorEditor::OnShapeMode(const YOnNotifyParams&) {
  SetMode(YSignalGeneratorKind::Normal);
}

void YSignalGeneratorEditor::OnHarmonicsMode(const YOnNotifyParams&) {
  SetMode(YSignalGeneratorKind::Harmonics);
}

// Analyses the generator's current table to get the harmonics. The mode isn't set here, so the
// user goes to the harmonics with their own button. Actualise enables this command only in shape
// mode.
void YSignalGeneratorEditor::OnConvert(const YOnNotifyParams& click) {
  generator_.AnalyseShape(generator_.GetTable().data());
  generator_.events.OnHarmonicsChange.AddPending({this});
  OnGeneratorChange(click);
}

// Takes over the window and puts it in place of the previous one, so the envelope, step, advanced
// and harmonics windows are never held side by side. The handler is added before the window is
// shown, so that no notification is missed.
void YSignalGeneratorEditor::ShowWindow(std::unique_ptr<YControl> window) {
  window_ = std::move(window);
  window_->OnNotify.AddHandler<&YSignalGeneratorEditor::OnGeneratorChange>(*this);
  window_->ShowModeless(this);
}

// The common end of changes made here, in the graphs, the preview, the presets and the
// sub-windows. The controls are brought up to date before the notification is posted.
void YSignalGeneratorEditor::OnGeneratorChange(const YOnNotifyParams&) {
  Actualise();
  PostNotify();
}

// Copies what the controls need while holding the generator's lock and updates them after
// releasing it. It posts no notification itself, so restoring a state can use it without reporting
// a change by the user.
void YSignalGeneratorEditor::Actualise() {
  generator_.ComputeShape();
  const YControlLock controlLock(*this);
  size_t mode = 0;
  int32_t count = 0;
  {
    const YLocker locker(generator_.lock);
    for (size_t i = 0; i < settings_.size(); ++i) {
      settings_[i].value->variable.Set(generator_.*kSettings[i].field);
    }
    // The comparison gives 0 or 1, which serves as the index into modes_.
    mode = generator_.mode == YSignalGeneratorKind::Harmonics;
    // Limits only the local copy: a stored count of 0 is shown as 1, while the generator keeps its
    // 0. ShowHarmonics relies on this range.
    count = std::clamp(generator_.harmonics.count, 1, YSignalGenerator::kHarmonics);
  }
  for (const SettingControl& setting : settings_) setting.control->Actualise();
  ShowHarmonics(count);
  for (size_t i = 0; i < modes_.size(); ++i) {
    modes_[i].button->SetSwitched(i == mode);
    modes_[i].panel->SetVisible(i == mode);
  }
  convertButton_->SetEnabled(mode == 0);
  Invalidate();
}

// Expects a count from 1 to kHarmonics, as Actualise passes it; a negative one would turn into a
// huge size in the casts below. The graphs get views of the generator's arrays, not copies, so
// edits go straight into them. With a count of 32 they show the first 32 harmonics, and the levels
// and phases beyond stay untouched.
void YSignalGeneratorEditor::ShowHarmonics(int32_t count) {
  count_.variable.Set(count);
  countControl_->Actualise();
  YSignalGenerator::Harmonics& harmonics = generator_.harmonics;
  magnitudes_.values = {harmonics.magnitudes.data(), static_cast<size_t>(count)};
  phases_.values = {harmonics.phases.data(), static_cast<size_t>(count)};
  harmonicScale_.CreateLabels(0, count, 1);
}

// ---- Properties, state and help

void YSignalGeneratorEditor::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  const YString* const type = element.FindAttribute("type");
  // Without the attribute the generator keeps its shape.
  if (!type) return;
  const int32_t shape = YSignalShapes().Find(*type);
  // An unknown name is refused before anything is written to the generator, though the base class
  // has already loaded its properties.
  if (shape < 0) {
    throw YException(YFormat(Translate("Invalid caption type identifier to parse ({0})."), *type));
  }
  {
    const YLocker locker(generator_.lock);
    generator_.shape = shape;
  }
  Actualise();
}

bool YSignalGeneratorEditor::SaveState(YXMLItem& item) {
  YControl::SaveState(item);
  // The result tells how storing the generator went. Its data go under "value", where RestoreState
  // looks for them.
  return generator_.Store(item.GetOrAddSubItem("value"));
}

void YSignalGeneratorEditor::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  YXMLItem* const value = item.FindSubItem("value");
  // A state without this item leaves the generator as it is.
  if (!value) return;
  generator_.Load(*value);
  Actualise();
}

void YSignalGeneratorEditor::GetHelpDescription(YXMLItem& item) const {
  YControl::GetHelpDescription(item);
  YWriteHelp(kHelp, item);
}
