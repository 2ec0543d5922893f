/*
 * Builds the controls that go with the effect's parameters and feeds them from the sound. The
 * constructor fills the side column and the band panels, then registers the object as the effect's
 * analyser; from then on peaks and output frames arrive through the overridden callbacks and go to
 * the meters and the phase scope. Clicks travel the other way: the buttons share the effect's mute
 * and solo flags, and the handlers let the effect follow a change before the window is redrawn.
 */
#include "effect/editor/corvane_face.h"

#include <algorithm>

#include "effect/editor/band_graph.h"
#include "gui/controls/selector.h"
#include "gui/meters/peak_meters.h"
#include "gui/meters/phase_scope.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "vector/array.h"

namespace {

constexpr int32_t kMainWidth = 460;
// The place of the output in the meters, right after the bands: they take 0 to 3, and 4 is the
// label "Master" in AddToSide.
constexpr int kMaster = YCorvaneFace::kBands;

YCaptionButton& AddButton(YControl& panel, const YString& name, const YString& letter,
                          YShared<bool>& state, const YString& help) {
  YContentDataRef content = YContentDataRef::FromText(letter);
  content.MakeUnique().font = YStdFont::Bold;
  YCaptionButton& button =
      panel.AddOwnedObject(std::make_unique<YCaptionButton>(name, content, state));
  button.help = help;
  return button;
}

}  // namespace

YCorvaneFace::YCorvaneFace(YCorvaneAudioEffectPlugin& effect, const Places& places)
    : effect_(effect), window_(*places.main.rootWindow) {
  places.main.AddLayout<YLayoutTop>().AddControl(
      places.main.AddChild<YSpacer>("spacer", YPoint{kMainWidth, 1}));
  AddToSide(places.side);
  places.main.SetClientControl(&places.main.AddChild<YBandGraphEditor>("bands", effect));
  for (int i = 0; i < kBands; ++i) AddButtons(*places.bands[i], i);
  // Has to come last: the callbacks use meters_ and scope_ without a null check, and only
  // AddToSide sets them.
  effect.SetAnalyser(this);
}

YCorvaneFace::~YCorvaneFace() {
  // Takes the pointer back while the members still exist, so that the effect doesn't keep one to a
  // destroyed object.
  effect_.SetAnalyser(nullptr);
}

void YCorvaneFace::AddToSide(YControl& side) {
  auto& column = side.AddLayout<YLayoutVertical>();
  auto& mode = side.AddChild<YSelector>("outputmode", effect_.outputModeValue);
  mode.layoutRatioY = 0;
  mode.help = Translate(
      "<name>Output mode</name> lets you check your recording is mono-compatible and also provides "
      "a closer look into the stereo field. What you export has it, too, so go back to "
      "<value>Stereo</value> when you have listened.");
  column.AddControl(mode);
  scope_ = &side.AddChild<YAudioPhaseScope>("scope");
  scope_->help = Translate(
      "<name>Phase scope</name> shows current phase distribution. Ideal recording is represented "
      "by not too thick but not too thin vertical ellipse.");
  column.AddControl(*scope_);
  meters_ = &side.AddChild<YPeakMeters>(
      "meters", std::initializer_list<YString>{"Bass", "Low-mid", "High-mid", "High", "Master"});
  meters_->help = Translate(
      "<name>Meters</name> show how loud the bands and the output are. The numbers below are the "
      "highest peaks so far, in decibels: click on one to begin anew. If that of "
      "<value>Master</value> is above 0, lower the gain.");
  column.AddControl(*meters_);
}

// ---- Mute and solo

void YCorvaneFace::AddButtons(YControl& panel, int band) {
  const YString number = YString::FromInteger(band);
  AddButton(panel, "mute" + number, "M", effect_.mute[band],
            Translate("<name>M button</name> mutes or unmutes the band."))
      .OnClick.AddHandler<&YCorvaneFace::OnMute>(*this);
  soloButtons_[band] = &AddButton(panel, "solo" + number, "S", effect_.solo[band],
                                  Translate("<name>S button</name> solos or unsolos the band. It "
                                            "also takes back what <value>M</value> has muted."));
  soloButtons_[band]->OnClick.AddHandler<&YCorvaneFace::OnSolo>(*this);
}

void YCorvaneFace::OnMute(const YOnItemParams<YCaptionButton*>&) {
  // The band isn't needed here, as solo is derived from all the mute flags together. For the same
  // reason one click can change the buttons of other bands, hence the redraw of the whole window.
  effect_.OnMuteChanged();
  window_.InvalidateAll();
}

void YCorvaneFace::OnSolo(const YOnItemParams<YCaptionButton*>& parameters) {
  // Buttons are stored by band, so the place in the array is the band: the third button gives 2.
  const auto found = std::ranges::find(soloButtons_, parameters.item);
  effect_.OnSoloChanged(static_cast<int>(found - soloButtons_.begin()));
  window_.InvalidateAll();
}

// ---- What the sound tells

void YCorvaneFace::AddBandPeaks(int band, double left, double right, int frames) {
  meters_->AddPeaks(band, std::array{left, right}, frames);
}

void YCorvaneFace::AddOutput(const float* left, const float* right, int frames) {
  // Measured once for both uses: with peaks of 0.5 and 0.8 the meters get the pair, the scope just
  // 0.8.
  const std::array<double, 2> peaks{MaxAbsArray(left, frames), MaxAbsArray(right, frames)};
  meters_->AddPeaks(kMaster, peaks, frames);
  scope_->AddFrames(left, right, frames, static_cast<float>(std::max(peaks[0], peaks[1])));
}

void YCorvaneFace::Reset(double sampleRate) {
  meters_->Reset(sampleRate);
  scope_->SetSampleRate(sampleRate);
}
