/*
 * Builds the window that makes harmonics from parameters, from an analysed sample file or from a
 * mix of both. Each change by the user is written into the generator under its lock and ends in
 * `Apply`, which generates the harmonics, announces them, shows the analysis and lets the base
 * class compute the shape. `Actualise` brings in what others have changed and calls `FollowPath`,
 * which loads the file named by the settings when it is a new one. Files arrive later in
 * `OnSample`, whether the user chose them or the settings named them, and `path_` and
 * `hasChanged_` remember what has been done about the current file.
 */
#include <optional>
#include <utility>

#include "core/random.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/knob.h"
#include "gui/controls/standard_buttons.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/generators/generator_window.h"
#include "gui/generators/signal_generator_windows.h"
#include "gui/graphs/audio_image_graph.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/line_graph.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "values/unit_values.h"

namespace {

using Harmonics = YSignalGeneratorSettings::Harmonics;
using Controls = YSignalGeneratorEditor::Controls;

/// A percentage, which is also what the control returns to.
struct Setting {
  const char* name;
  const char* label;
  double Harmonics::*field;
  double minimum;
  double defaultValue;
  const char* help;
};

// The two numbers are the minimum and the default; the maximum is 1 for every setting, given in
// `AddControl`. Slope, for example, runs from -100% to 100% and returns to -50%.
constexpr Setting kGenerator[] = {
    {"Harmonicity", "Harmonicity", &Harmonics::harmonicity, -1, 0.5,
     "<name>Harmonicity</name> defines the ratio between natural harmonics and disharmonic ones. "
     "When <value>100%</value>, only octaves are allowed. Lower values allow more and more "
     "disharmonic frequencies, and <value>0%</value> allows all of them. Below 0% the disharmonic "
     "ones are preferred, which makes ringing timbres. The 2nd harmonic is an octave above the "
     "fundamental, the 3rd an octave and a fifth, the 4th two octaves and the 5th two octaves and "
     "a major third."},
    {"Slope", "Slope", &Harmonics::slope, -1, -0.5,
     "<name>Slope</name> defines the amount of higher harmonics compared to lower ones. When 0%, "
     "the higher harmonics have the same levels as lower ones. Typically you use values below 0%, "
     "which attenuates the higher harmonics making the resulting sound darker. Similarly values "
     "above 0% make the sound brighter."},
    {"Fullness", "Fullness", &Harmonics::fullness, 0, 0.5,
     "<name>Fullness</name> controls the number of generated harmonics. With values around 0% the "
     "resulting timbres will contain only a few harmonics making the sound clear. Higher values "
     "increase number of harmonics making the timbre rich."},
    {"FundamentalMinimum", "Fundamental minimum", &Harmonics::fundamentalMinimum, 0, 0.75,
     "<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st "
     "harmonic). Most sounds have the fundamental very strong as it carries the pitch."},
};

constexpr Setting kPostProcessor[] = {
    {"Sharpen", "Sharpen", &Harmonics::sharpen, -1, 0,
     "<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase "
     "the level of silent harmonics, while values above 0% decrease their level."},
    {"Noise", "Noise", &Harmonics::noise, 0, 0,
     "<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results "
     "dirty providing much richer timbres."},
    {"Clean", "Clean", &Harmonics::clean, 0, 0,
     "<name>Clean</name> controls the threshold of a gate. It basically attenuates or removes "
     "harmonics below this level making the output cleaner."},
    {"Compress", "Compress", &Harmonics::compress, 0, 0,
     "<name>Compress</name> reduces the dynamic range of the harmonics by increasing levels of the "
     "silent ones, but keeping levels of the loud ones."},
    {"Harmonize", "Harmonize", &Harmonics::harmonize, 0, 0,
     "<name>Harmonize</name> creates additional higher harmonics from existing ones. This is "
     "especially useful to transform rich dirty disharmonic timbres into similarly rich but more "
     "harmonic timbres."},
};

// Stands apart from the tables because its control belongs to the panel of the analyzer.
constexpr Setting kSampleRatio = {
    "SampleRatio",
    "Sample ratio",
    &Harmonics::sampleRatio,
    0,
    1,
    "<name>Sample ratio</name> controls the ratio between the harmonics generator and the sample "
    "analyzer. When this is 0% the sample analyzer is disabled. When this is 100% the harmonics "
    "generator is disabled."};

constexpr char kWindowHelp[] =
    "<name>Harmonics generator</name> is a powerful tool, that can generate various "
    "harmonics-based timbres and even analyze a sample file and extract harmonics from it.";
constexpr char kGeneratorHelp[] =
    "<name>Generator panel</name> contains parameters of the harmonics generator. By touching any "
    "of the parameters, the harmonics are changed, however only <reference>Random seed</reference> "
    "button changes the structure completely. Other parameters can be used to tweak the results.";
constexpr char kSeedHelp[] =
    "<name>Random seed button</name> generates a new series of harmonics. Pressing this button "
    "will create a whole new timbre.";
constexpr char kPostProcessorHelp[] =
    "<name>Post-processor panel</name> contains parameters of the harmonics post-processor. The "
    "generator and sample analyzer first create a series of harmonics, the timbre. These harmonics "
    "are mixed depending on the <reference>Sample ratio</reference> parameter. After that the "
    "post-processor is engaged, which can further transform the harmonics in several ways.";
constexpr char kAnalyzerHelp[] =
    "<name>Sample analyzer panel</name> contains parameters of the sample analyzer. If there is no "
    "sample loaded, the sample analyzer is turned off. Note that the samples are not stored with "
    "the plugin settings, only path to the target sample file is stored, so it can be used only on "
    "the same computer. However generated harmonics are not destroyed until you modify the "
    "settings somehow.";
constexpr char kFileHelp[] =
    "<name>Load file button</name> lets you select a sample file to analyze.";
constexpr char kSampleHelp[] =
    "<name>Sample graph</name> shows the analyzed sample and contains a position mark which shows "
    "the position in the sample which is analyzed and the harmonics are extracted from. You can "
    "drag this vertical line to specify this position.";
constexpr char kPeriodHelp[] =
    "<name>Period graph</name> shows the image of one period of the analyzed signal.";

// Adds one setting in the form that the caller's `Controls` ask for: a knob in a grid, or a
// tracker or a value button with a separate label. The value gets the default and the range of the
// setting, while the generator's own number is shown by the next `Actualise`.
YControlValue& AddControl(YControl& panel, Controls kind, const Setting& setting) {
  const YString name = YString::FromLiteral(setting.name);
  const auto label = YContentDataRef::FromText(TranslateLiteral(setting.label));
  auto value = std::make_unique<YValuePercents>(setting.defaultValue, setting.minimum, 1);
  if (kind == Controls::Knobs) {
    // It shows its label itself, in the room of two cells. Two of them stand side by side: below
    // each other they would need more than a small screen.
    auto& knob = panel.AddChild<YKnob>(name, std::move(value));
    knob.SetExtraContent(label);
    // The first knob of a panel makes the grid and later ones reuse it. Each knob takes two of the
    // four columns, so the four settings of the generator fill two rows, and the five of the
    // post-processor need three.
    if (panel.layouts.empty()) panel.AddLayout<YLayoutGrid>(4);
    // The cast holds only while the grid is the panel's newest layout, so other layouts must be
    // added after the last knob.
    auto& grid = static_cast<YLayoutGrid&>(*panel.layouts.back());
    grid.AddControl(knob);
    knob.layoutSpanX = 2;
    // Steps over the second cell that the knob covers. Without it the next knob would be put into
    // the same place.
    grid.SkipCells(1);
    return knob;
  }
  YControlValue* control;
  if (kind == Controls::Trackers) {
    control = &panel.AddChild<YTracker>(name, std::move(value));
  } else {
    control = &panel.AddChild<YValueButton>(name, std::move(value));
  }
  YStatic::CreateLabel(panel, label, *control);
  return *control;
}

class HarmonicsWindow final : public YGeneratorWindow {
 public:
  HarmonicsWindow(YSignalGenerator& generator, Controls controls);
  void Actualise() override;

 private:
  YPanel& AddGenerator();
  YPanel& AddPostProcessor();
  void AddAnalyzer();
  void AddSetting(YPanel& panel, const Setting& setting);
  YGraphEditor& AddGraphEditor(YPanel& panel, const YString& name, const YString& title,
                               const char* text);

  /// Draws or finds the harmonics anew.
  void Apply() override;
  void OnNewSeed(const YOnNotifyParams&);
  void OnPositionChange(const YOnNotifyParams&);
  void OnLoadFile(const YOnNotifyParams&);
  void OnSample(const YOnAnswerParams& answer);
  /// Loads the file that the settings name, unless that was done.
  void FollowPath();
  void ShowSample();
  void ShowAnalysis();

  const Controls controls_;
  YAxisRenderer time_;  // without labels or lines
  YAxisRendererPercents levels_;
  // The window's own copy of the sample position, to which `positionLine_` points. Dragging the
  // line changes this copy, and `OnPositionChange` then writes it to the generator under the lock,
  // which the line knows nothing of.
  double position_ = 0;
  YLineGraphVertical positionLine_{&position_};
  YAudioImageGraph sampleImage_;
  /// The generator may find another one at any time.
  YAudioSampleBuffer period_;
  YAudioImageGraph periodImage_;
  YGraphEditor* sampleEditor_ = nullptr;
  YGraphEditor* periodEditor_ = nullptr;
  YEdit* log_ = nullptr;
  // Without a value it differs from every path, even an empty one, so the first call of
  // `FollowPath` goes all the way through.
  std::optional<YString> path_;  // the last one that was followed
  bool hasChanged_ = false;      // by the user, since then
};

HarmonicsWindow::HarmonicsWindow(YSignalGenerator& generator, Controls controls)
    : YGeneratorWindow("YSignalGeneratorHarmonicsGenerator", Translate("Harmonics generator"),
                       {920, 520}, generator),
      controls_(controls) {
  SetHelp(TranslateLiteral(kWindowHelp));
  YCloseButtons(*this);
  auto& row = AddLayout<YLayoutTop>();
  // The two parameter panels share the top row, while the analyzer becomes the client control and
  // is not added to it.
  row.AddControl(AddGenerator());
  row.AddControl(AddPostProcessor());
  AddAnalyzer();
  // Must come last, because it uses the graph editors and the log, which are null until
  // `AddAnalyzer` has run.
  HarmonicsWindow::Actualise();
}

// ---- What it consists of

void HarmonicsWindow::AddSetting(YPanel& panel, const Setting& setting) {
  YControlValue& control = AddControl(panel, controls_, setting);
  control.SetHelp(TranslateLiteral(setting.help));
  Bind(control, generator_.harmonics.*setting.field, [] {});
}

YPanel& HarmonicsWindow::AddGenerator() {
  YPanel& panel = AddPanel("Generator", Translate("Generator"), TranslateLiteral(kGeneratorHelp));
  for (const Setting& setting : kGenerator) AddSetting(panel, setting);
  auto& seed = panel.AddChild<YButton>(
      "NewSeed", YContentDataRef::FromText(Translate("Random seed")),
      YHandlerEntry<YOnClickParams>::To<&HarmonicsWindow::OnNewSeed>(*this));
  seed.SetHelp(TranslateLiteral(kSeedHelp));
  // Added behind all settings, since `AddControl` expects the grid of knobs to be the newest
  // layout while it works.
  panel.AddLayout<YLayoutTop>().AddControl(seed);
  return panel;
}

YPanel& HarmonicsWindow::AddPostProcessor() {
  YPanel& panel =
      AddPanel("PostProcessor", Translate("Post-processor"), TranslateLiteral(kPostProcessorHelp));
  for (const Setting& setting : kPostProcessor) AddSetting(panel, setting);
  return panel;
}

void HarmonicsWindow::AddAnalyzer() {
  YPanel& panel =
      AddPanel("SampleAnalyzer", Translate("Sample analyzer"), TranslateLiteral(kAnalyzerHelp));
  SetClientControl(&panel);
  AddSetting(panel, kSampleRatio);
  auto& file = panel.AddChild<YButton>(
      "File", YContentDataRef::FromText(Translate("Load file")),
      YHandlerEntry<YOnClickParams>::To<&HarmonicsWindow::OnLoadFile>(*this));
  file.SetHelp(TranslateLiteral(kFileHelp));
  panel.AddLayout<YLayoutTop>().AddControl(file);
  // The same handler receives files that the user chose and files that `FollowPath` asked for.
  // `OnSample` tells them apart by `WasChosen`.
  sampleLoader_.OnLoaded.AddHandler<&HarmonicsWindow::OnSample>(*this);

  log_ = &panel.AddChild<YEdit>("Log");
  log_->SetMultiLine(true);
  log_->SetReadOnly(true);
  log_->SetControlType(YControlType::NoBackground);
  log_->contentLines = 2;
  log_->layoutRatioX = 100;
  panel.AddLayout<YLayoutBottom>().AddControl(*log_);

  time_.hasGrid = true;
  // In percent, to match the left axis from -1 to 1 that `AddGraphEditor` sets for both graphs.
  levels_.CreateLabels(-100, 100, 50);
  auto& graphs = panel.AddLayout<YLayoutHorizontal>();
  sampleEditor_ = &AddGraphEditor(panel, "Sample", Translate("Sample"), kSampleHelp);
  positionLine_.styleColor = YStdColor::Red;
  positionLine_.bold = true;
  sampleEditor_->AddGraph(positionLine_, true);
  sampleEditor_->AddGraph(sampleImage_);
  positionLine_.OnChange.AddHandler<&HarmonicsWindow::OnPositionChange>(*this);
  graphs.AddControl(*sampleEditor_);
  periodEditor_ = &AddGraphEditor(panel, "SamplePeriod", Translate("Period"), kPeriodHelp);
  periodEditor_->AddGraph(periodImage_, true);
  graphs.AddControl(*periodEditor_);
}

YGraphEditor& HarmonicsWindow::AddGraphEditor(YPanel& panel, const YString& name,
                                              const YString& title, const char* text) {
  auto& editor = panel.AddChild<YGraphEditor>(name);
  editor.SetCaption(title, YCaptionType::Small);
  editor.SetShowHelp(0);
  editor.SetHelp(TranslateLiteral(text));
  editor.SetZoomable(false, false);
  editor.minClientWidth = 250;
  editor.minClientHeight = 150;
  editor.bottom.labels = false;
  // Both editors point to the same two renderers, which are members of the window. A change to
  // `time_` or `levels_` therefore shows in both.
  editor.bottom.renderer = &time_;
  editor.left.renderer = &levels_;
  editor.left.minimum = -1;
  editor.left.maximum = 1;
  return editor;
}

// ---- What it does

void HarmonicsWindow::Actualise() {
  YGeneratorWindow::Actualise();
  const YControlLock controlLock(*this);
  {
    const YLocker locker(generator_.lock);
    // Only the copy is set here, so showing a position that came from outside does not generate
    // harmonics.
    position_ = generator_.harmonics.samplePosition;
  }
  sampleEditor_->Invalidate();
  // Called after the lock is released, as it takes the lock itself.
  FollowPath();
}

void HarmonicsWindow::FollowPath() {
  const YSignalGenerator::Harmonics& harmonics = generator_.harmonics;
  bool isLoaded;
  {
    const YLocker locker(generator_.lock);
    // Most calls end here, since `Actualise` comes by for every kind of change. `OnSample` sets
    // `path_` too, so a file that has just arrived is not loaded a second time.
    if (path_ == harmonics.sampleFilePath) return;
    path_ = harmonics.sampleFilePath;
    // True when the generator already holds the sample of this path, for example from an earlier
    // window. It is then shown as it is, without loading the file or generating anything.
    isLoaded = harmonics.analysisSamplePath == *path_;
  }
  // Counts from the new file on: what the user changed under an earlier path must not make
  // `OnSample` generate harmonics for this one.
  hasChanged_ = false;
  if (isLoaded) {
    ShowSample();
    return ShowAnalysis();
  }
  // The old sample and its analysis no longer belong to the path, so they vanish before the new
  // file arrives. They stay away if the path is empty or the file cannot be loaded.
  sampleImage_.SetBuffer(nullptr);
  periodImage_.SetBuffer(nullptr);
  log_->SetText({});
  Invalidate();
  if (!path_->IsEmpty()) sampleLoader_.Load(*path_);
}

void HarmonicsWindow::Apply() {
  // If a file is still being loaded, `OnSample` sees this and generates once more, with the
  // sample.
  hasChanged_ = true;
  // Comes first, so that the listeners, the analysis shown below and the shape computed by the
  // base class all find the new harmonics.
  generator_.GenerateHarmonics();
  generator_.events.OnHarmonicsChange.AddPending({this});
  ShowAnalysis();
  YGeneratorWindow::Apply();
}

void HarmonicsWindow::ShowAnalysis() {
  YString message;
  {
    // Held only while the message and the period are taken over. The controls are set afterwards
    // and use what the window holds itself.
    const YLocker locker(generator_.lock);
    message = generator_.harmonics.analysisMessage;
    period_ = generator_.harmonics.analysisPeriod;
  }
  log_->SetText(message);
  periodImage_.SetBuffer(&period_);
  periodEditor_->Invalidate();
}

void HarmonicsWindow::OnNewSeed(const YOnNotifyParams&) {
  {
    const YLocker locker(generator_.lock);
    // The seed is an integer, so it cannot go through `Bind`, which handles fields of type double.
    generator_.harmonics.seed = static_cast<int64_t>(YRandomState::Next());
  }
  Apply();
}

void HarmonicsWindow::OnPositionChange(const YOnNotifyParams&) {
  {
    const YLocker locker(generator_.lock);
    // The line has already moved `position_` when it notifies, so this only passes the number on.
    generator_.harmonics.samplePosition = position_;
  }
  Apply();
}

void HarmonicsWindow::OnLoadFile(const YOnNotifyParams&) {
  sampleLoader_.Choose(Translate("Analyse audio file"));
}

void HarmonicsWindow::OnSample(const YOnAnswerParams& answer) {
  // With an error the text is the message for the log, otherwise it is the path of the file. After
  // an error the generator keeps its sample and its paths.
  if (answer.isError) return log_->SetText(answer.text);
  // Takes the sample out, which leaves the loader with an empty one.
  YAudioSampleBuffer sample = std::exchange(sampleLoader_.sample, {});
  {
    // A file A that `FollowPath` asked for is dropped when the settings name B by now, whereas a
    // file that the user chose replaces whatever path is there.
    const YLocker locker(generator_.lock);
    YSignalGenerator::Harmonics& harmonics = generator_.harmonics;
    // The host may have loaded settings with another file meanwhile, or without any.
    if (!sampleLoader_.WasChosen() && harmonics.sampleFilePath != answer.text) return;
    // After the swap the earlier sample is in the local variable, which is destroyed at the end of
    // the method, when the lock has long been released.
    std::swap(harmonics.analysisSample, sample);
    // Equal paths mark the sample as loaded, which is what `FollowPath` tests for `isLoaded`.
    harmonics.sampleFilePath = harmonics.analysisSamplePath = answer.text;
    // Keeps the next `Actualise` from loading the same file again.
    path_ = answer.text;
  }
  ShowSample();
  // What was made of a sample stays until the user changes something, which may have been while
  // the file was on its way.
  if (sampleLoader_.WasChosen() || hasChanged_) Apply();
}

void HarmonicsWindow::ShowSample() {
  // The image is given the generator's own buffer, while the period is shown from a member of the
  // window. `FollowPath` may have set the image to null before, so it must be set again for each
  // sample that arrives.
  sampleImage_.SetBuffer(&generator_.harmonics.analysisSample);
  sampleEditor_->Invalidate();
}

}  // namespace

std::unique_ptr<YControl> YMakeHarmonicsGeneratorWindow(YSignalGenerator& generator,
                                                        Controls controls) {
  return std::make_unique<HarmonicsWindow>(generator, controls);
}
