/*
 * Follows the louder of two input channels sample by sample, takes a gain for that level from the
 * envelope and lowers it by the swing of the signal generator. A change to either shape only sets
 * a flag through ParameterChanged(-1); UpdateProcessing later computes from the shapes what
 * ProcessBlock reads. The followed level and the place in the period carry over from block to
 * block until ForgetSound clears them.
 */
#include "demo/effect.h"

#include <algorithm>
#include <cmath>

#include "io/xml/storable.h"
#include "io/xml/xml_item.h"

namespace {

constexpr double kReleaseTime = 0.05;  // until a third of a peak is left

constexpr char kGenerator[] = "Generator", kEnvelope[] = "Envelope";

}  // namespace

YDemoEffect::YDemoEffect() {
  parameters_[kSwing] = YParameterDescription::MakeGroup("Swing");
  parameters_[kSwing].group.presets = &swing_.presets;
  parameters_[kRate] = YParameterDescription::MakeFloat("Rate", "rate", 0.1, 20, 2);
  parameters_[kRate].number.law = YParameterLaw::Square;
  parameters_[kRate].format = "{0.2} Hz";
  parameters_[kRate].help = "<name>Rate</name> defines how often the signal generator repeats.";
  parameters_[kDepth] = YParameterDescription::MakeFloat("Depth", "depth", 0, 1, 0.5);
  parameters_[kDepth].text = YPercentValueText;
  parameters_[kDepth].help =
      "<name>Depth</name> defines how far the signal generator moves the level.";
  for (const Parameter parameter : {kRate, kDepth})
    parameters_[parameter].flags |= kParameterInterpolated;
  info.parameters = parameters_;

  specials_[0].kind = YSpecialKind::SignalGenerator;
  specials_[0].name = "Shape";
  specials_[0].outerContext = "Swing";
  specials_[0].generator = &generator;
  specials_[1].kind = YSpecialKind::Envelope;
  specials_[1].name = "Levels";
  specials_[1].envelope = &envelope;
  specials_[1].envelopeEvents = &envelopeEvents;
  info.specials = specials_;

  envelope.AddEndPoints(1, 0.5);
  // Goes in at index 1 to keep the points in order of level: a level of 0.25 gets a gain of 1.
  envelope.points.insert(envelope.points.begin() + 1, {0.25, 1});
}

int32_t YDemoEffect::SetupProcessing(int32_t, double sampleRate, int32_t) {
  sampleRate_ = sampleRate;
  return 0;
}

void YDemoEffect::ForgetSound() {
  place_ = level_ = 0;
}

void YDemoEffect::ParameterChanged(int32_t index) {
  // Rate and depth are read during processing, so only the shapes, which come with -1, have to be
  // computed again.
  if (index >= 0) return;
  shapesOutdated_ = true;
  info.updatePending = true;
}

void YDemoEffect::UpdateProcessing() {
  // The flag is cleared before the work, so a change that arrives meanwhile sets it again and gets
  // a pass of its own.
  if (!shapesOutdated_.exchange(false)) return;
  const YLocker locker(*lock);
  gains_.Compute(envelope);
  generator.ComputeShape();
}

double YDemoEffect::Swing() {
  const double index = place_ * YSignalGenerator::kTableLength;
  const auto whole = static_cast<size_t>(index);
  const auto& table = generator.GetTable();
  const double value = std::lerp(table[whole], table[whole + 1], index - std::floor(index));
  place_ += parameters_[kRate].CurrentNumber() / sampleRate_;
  // Keeping the fraction avoids drift and holds the index below the table's length; the table
  // needs one entry more for the upper neighbour. At 2 Hz and 44100 samples a second a period
  // takes 22050 samples.
  place_ -= std::floor(place_);
  return (1 + value) / 2;
}

void YDemoEffect::ProcessBlock(const ProcessingContext&, const float* const* inputs,
                               float* const* outputs, int32_t frames) {
  const YLocker locker(generator.lock);
  const double depth = parameters_[kDepth].CurrentNumber();
  const double release = std::exp(-1 / (kReleaseTime * sampleRate_));
  for (int32_t i = 0; i < frames; ++i) {
    const double peak = std::max(std::abs(inputs[0][i]), std::abs(inputs[1][i]));
    // A higher peak is taken at once, while a fall is held to the release: at 44100 samples a
    // second, 1/e of the level is left after 2205 samples. The limit of 1 also keeps the lower
    // bound of the clamp from passing the upper one.
    level_ = std::clamp(peak, level_ * release, 1.0);
    const double gain = gains_.GetValue(level_) * (1 - depth * Swing());
    for (int channel = 0; channel < 2; ++channel)
      outputs[channel][i] = static_cast<float>(inputs[channel][i] * gain);
  }
}

// ---- Settings

void YDemoEffect::OnStoreLoad(const YStoreContext& context) {
  if (context.store) {
    generator.Store(context.item.GetOrAddSubItem(kGenerator));
    YEnvelope copy;
    {
      // Only the copy needs the lock; the XML is written after its release.
      const YLocker locker(*lock);
      copy = envelope;
    }
    copy.Store(Saving(context.item.GetOrAddSubItem(kEnvelope)));
    return;
  }
  // An item that is absent leaves its shape as it is.
  if (YXMLItem* const item = context.item.FindSubItem(kGenerator)) generator.Load(*item);
  if (YXMLItem* const item = context.item.FindSubItem(kEnvelope)) envelope.Store(Loading(*item));
}

/// Open editors show what has been loaded.
void YDemoEffect::AfterLoad() {
  ParameterChanged(-1);
  generator.events.OnAutomation.AddPending({});
  envelopeEvents.OnAutomation.AddPending({});
}
