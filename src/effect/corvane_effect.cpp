#include "effect/corvane_effect.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "effect/analyser.h"
#include "effect/value_texts.h"
#include "io/xml/storable.h"
#include "io/xml/xml_item.h"
#include "library/module.h"
#include "text/exception.h"
#include "vector/array.h"
#include "vector/saturate.h"
#include "vector/statistics.h"

namespace {

constexpr double kInitialLimits[] = {200, 2000, 10000};
constexpr double kMaximumDelay = 0.01;
constexpr double kGlideTime = 0.004;  // until a third of the way to a new level is left
constexpr double kInaudible = 1e-5;   // the rest of it
constexpr double kGainRange = 12;
constexpr char kGainFormat[] = "{+0.2} dB";

/// Amounts this small count as nothing, and their stage is left out.
bool IsSet(double amount) {
  return std::abs(amount) >= 1e-50;
}

double FactorOf(double decibels) {
  return std::pow(10, decibels * 0.05);
}

/// Keeps what the next sample will have, and hands out what the last one had. Before the first one
/// they are the same.
template <class T>
T ExchangePlayed(std::optional<T>& played, const T& next) {
  return std::exchange(played, next).value_or(next);
}

/// What each channel gets from both: left from left and right, then right from left and right.
using Matrix = std::array<double, 4>;

/// Mixes the channels, into the output or on top of what it holds. The gains move in a straight
/// line from `before` to `matrix`.
template <bool kAdds = false, class In, class Out>
void MixChannels(const In* inLeft, const In* inRight, Out* left, Out* right, int frames,
                 const Matrix& before, const Matrix& matrix) {
  const auto mixWith = [&](auto gain) {
    VECTOR_INDEPENDENT
    for (int i = 0; i < frames; ++i) {
      const double l = inLeft[i], r = inRight[i];
      const double toLeft = gain(0, i) * l + gain(1, i) * r;
      const double toRight = gain(3, i) * r + gain(2, i) * l;
      left[i] = static_cast<Out>(kAdds ? left[i] + toLeft : toLeft);
      right[i] = static_cast<Out>(kAdds ? right[i] + toRight : toRight);
    }
  };
  if (before == matrix) return mixWith([&](int k, int) { return matrix[k]; });
  Matrix step;
  for (size_t k = 0; k < step.size(); ++k) step[k] = (matrix[k] - before[k]) / frames;
  mixWith([&](int k, int i) { return matrix[k] + (i + 1 - frames) * step[k]; });
}

/// A width of 0 gives mono, 1 leaves the signal alone, 3 triples what differs between the channels.
Matrix WidthMatrix(double width) {
  const double same = (width + 1) / 2, other = (1 - width) / 2;
  return {same, other, other, same};
}

void ApplyStereoWidth(double* left, double* right, int frames, double before, double width) {
  if (before == 1 && width == 1) return;
  MixChannels(left, right, left, right, frames, WidthMatrix(before), WidthMatrix(width));
}

/// What delayed channels add, most of each on the other side.
Matrix DelayMatrix(double depth) {
  const double same = -depth * depth / 2, other = depth * (depth + 2) / 2;
  return {same, other, other, same};
}

/// Goes a part of the way to a matrix.
Matrix Approach(Matrix matrix, const Matrix& before, double part) {
  for (size_t k = 0; k < matrix.size(); ++k) {
    if (std::abs(matrix[k] - before[k]) < kInaudible) continue;
    matrix[k] = std::lerp(before[k], matrix[k], part);
  }
  return matrix;
}

/// By output mode.
constexpr Matrix kOutputs[] = {{1, 0, 0, 1}, {0.5, 0.5, 0.5, 0.5}, {1, -1, -1, 1}};

YValueNumber<double> GainValue(YShared<double>& gain) {
  return YValueNumber<double>(&gain, -kGainRange, kGainRange);
}

double PeakOf(const double* samples, int frames) {
  double minimum = 0, maximum = 0;
  dMinMax(samples, frames, &minimum, &maximum);
  return std::max(-minimum, maximum);
}

// ---- Descriptions

struct NumberRow {
  const char* name;
  const char* id;
  double minimum;
  double maximum;
  double defaultValue;
  YParameterText text;
  uint32_t added;
  uint32_t removed;
  const char* help;
};

// Gain and panorama need `UpdateProcessing`; the others are read in every block.
constexpr NumberRow kGlobalRows[] = {
    {"Gain", "gain", -24, 24, 0, nullptr, kParameterHighlighted | kParameterOutputGain,
     kParameterRandomizable, "<name>Gain</name> defines global gain."},
    {"Panorama", "panorama", -1, 1, 0, PanoramaValueText, kParameterHighlighted, 0,
     "<name>Panorama</name> defines panorama applied on the input."},
    {"Widening", "widening", -1, 2, 0, WidthValueText, kParameterHighlighted, kParameterNeedsUpdate,
     nullptr},
    {"Exciter", "exciter", 0, 1, 0, YPercentValueText, kParameterHighlighted, kParameterNeedsUpdate,
     "<name>Exciter</name> defines power of the global exciter, which processes the whole signal "
     "through a tube-like saturator that can enhance the global clarity and add some upper "
     "harmonics."},
};

constexpr NumberRow kBandRows[] = {
    {"Widening", "widening", -1, 2, 0, WidthValueText, kParameterHighlighted, kParameterNeedsUpdate,
     "<name>Widening</name> defines stereo field widening depth. The algorithm is fully "
     "mono-compatible, it only extends existing stereo field, no new signal is added."},
    {"Delay", "delay", 0, kMaximumDelay, 0.004, DelayValueText, 0, kParameterNeedsUpdate,
     "<name>Delay</name> determines delay time for the secondary widening algorithm. Note that it "
     "may generate comb filtering effects similar to flanging or chorus."},
    {"Delay width", "delaywidening", 0, 1, 0, YPercentValueText, 0, kParameterNeedsUpdate,
     "<name>Delay width</name> defines delayed stereo field widening depth. The algorithm only "
     "extends existing stereo field, but it changes the sound in mono, too. Note that it may "
     "generate comb filtering effects similar to flanging or chorus."},
    {"Exciter", "exciter", 0, 1, 0, YPercentValueText, kParameterHighlighted, kParameterNeedsUpdate,
     "<name>Exciter</name> defines power of the band exciter, which processes the band signal "
     "through a tube-like saturator that can enhance the band clarity and add some upper "
     "harmonics."},
};

constexpr const char* kBandNames[] = {"Bass", "Low-mid", "High-mid", "High"};
constexpr const char* kCrossoverNames[] = {"Analog", "Linear-phase", "Hybrid"};

YParameterDescription Describe(const NumberRow& row, const YString& idSuffix) {
  YParameterDescription record = YParameterDescription::MakeFloat(
      YString::FromLiteral(row.name), YString::FromLiteral(row.id) + idSuffix, row.minimum,
      row.maximum, row.defaultValue);
  record.text = row.text;
  record.help = YString::FromLiteralOrEmpty(row.help);
  record.flags |= kParameterInterpolated | row.added;
  record.flags &= ~row.removed;
  return record;
}

YParameterDescription DescribeGroup(const YString& name, const YString& help,
                                    std::array<int32_t, 3> columns) {
  YParameterDescription record = YParameterDescription::MakeGroup(name);
  record.help = help;
  std::copy(columns.begin(), columns.end(), record.columns);
  return record;
}

}  // namespace

YCorvaneAudioEffectPlugin::YCorvaneAudioEffectPlugin()
    : limits{std::log10(kInitialLimits[0]), std::log10(kInitialLimits[1]),
             std::log10(kInitialLimits[2])},
      limitValues{YValueFrequencyLog(&limits[0]), YValueFrequencyLog(&limits[1]),
                  YValueFrequencyLog(&limits[2])},
      gainValues{GainValue(bandGains[0]), GainValue(bandGains[1]), GainValue(bandGains[2]),
                 GainValue(bandGains[3])} {
  for (YValueNumber<double>& gain : gainValues) gain.format = kGainFormat;
  DescribeParameters();
  info.parameters = parameters_;
  info.flags |= kPluginNoScroller | kPluginSplitLayout | kPluginUserAreaVariant;
}

void YCorvaneAudioEffectPlugin::DescribeParameters() {
  parameters_[kGlobals] = DescribeGroup("Globals",
                                        "<name>Globals panel</name> contains general processing "
                                        "properties affecting broad-band.",
                                        {1, 4, 4});
  static_assert(kGain + std::size(kGlobalRows) == kCrossover);
  for (size_t i = 0; i < std::size(kGlobalRows); ++i) {
    parameters_[kGain + i] = Describe(kGlobalRows[i], {});
  }
  parameters_[kGain].format = kGainFormat;
  parameters_[kWidening].help = YModule::LoadDocumentation("PWidening");

  YParameterDescription& crossover = parameters_[kCrossover];
  crossover = YParameterDescription::MakeEnumeration("Crossover", "Crossover", kCrossoverNames);
  crossover.columns[1] = crossover.columns[2] = 1;  // below the row of knobs or buttons
  crossover.help =
      "<name>Crossover</name> defines type of the filter used to separate bands. "
      "<value>Analog</value> is a minimum phase, fast and usually provides natural results, "
      "however changes phase different way for each frequency, which may not be suitable for some "
      "audio materials. It may raise the peaks of a finished master by 3 dB: lower the gain as "
      "much, or use another type. It separates the bass best: muting <value>Bass</value> lowers "
      "60 Hz by 42 dB, with the other types by 16 dB. <value>Linear-phase</value> crossover takes "
      "more CPU and is very steep above the bass, thus provides better band separation there, "
      "which however may not always be that good. It induces latency, however its phase shift is "
      "equal for all frequencies. You can imagine it only delays the signal, it does not change "
      "anything unless the processor is set to do that. <value>Hybrid crossover</value> is "
      "something in between. It is linear-phase, but it's not that steep as linear-phase "
      "crossover.";

  for (int band = 0; band < kBands; ++band) {
    const YString name = YString::FromLiteral(kBandNames[band]);
    YParameterDescription& group = parameters_[IndexOf(band, BandParameter(0))];
    group = DescribeGroup(
        Translate(name),
        "<name>" + name +
            " </name> contains properties of processing of particular frequency range.",
        {1, 2, 2});
    if (band & 1) {
      group.flags |= kParameterJoinsInSliders | kParameterJoinsInKnobs | kParameterJoinsInButtons;
    }
    static_assert(1 + std::size(kBandRows) == kParametersPerBand);
    for (size_t i = 0; i < std::size(kBandRows); ++i) {
      parameters_[IndexOf(band, BandParameter(1 + i))] =
          Describe(kBandRows[i], YString::FromInteger(band + 1));
    }
  }
}

void YCorvaneAudioEffectPlugin::OnMuteChanged() {
  int heard = 0;
  for (const YShared<bool>& muted : mute) heard += !muted;
  for (int band = 0; band < kBands; ++band) solo[band] = heard == 1 && !mute[band];
}

void YCorvaneAudioEffectPlugin::OnSoloChanged(int band) {
  const bool on = solo[band];
  for (int other = 0; other < kBands; ++other) mute[other] = on && other != band;
  OnMuteChanged();
}

void YCorvaneAudioEffectPlugin::OnLimitsChanged() {
  SendRequest(kProcessingChanged);
  // The next block designs the filters. Here, a block might have to wait for that.
  info.updatePending = true;
}

void YCorvaneAudioEffectPlugin::SetAnalyser(YCorvaneAnalyser* analyser) {
  const YLocker locker(*lock);
  analyser_ = analyser;
  if (analyser_ && sampleRate_ > 0) analyser_->Reset(sampleRate_);
}

int32_t YCorvaneAudioEffectPlugin::SetupProcessing(int32_t channels, double sampleRate, int32_t) {
  if (channels == channels_ && sampleRate == sampleRate_) {
    linear_.DropInvalid();
    for (Band& band : bands_) {
      for (YAudioFilters::Delay<double>& delay : band.delays) delay.DropInvalid();
    }
    return 0;
  }
  channels_ = channels;
  sampleRate_ = sampleRate;
  glide_ = 1 - std::exp(-1 / (kGlideTime * std::max(sampleRate, 0.0)));
  for (Band& band : bands_) {
    for (YAudioFilters::Delay<double>& delay : band.delays) {
      // The greatest length that a parameter can ask for, so that turning it later allocates
      // nothing.
      delay.SetDelay(static_cast<int>(kMaximumDelay * std::max(sampleRate, 0.0)));
    }
  }
  ForgetSound();
  if (analyser_) analyser_->Reset(sampleRate);
  return 0;
}

void YCorvaneAudioEffectPlugin::ForgetSound() {
  analog_.Reset();
  linear_.Reset();
  playedMatrix_.reset();
  playedWidth_.reset();
  playedOutput_.reset();
  for (Band& band : bands_) {
    for (YAudioFilters::Delay<double>& delay : band.delays) delay.Clear();
    band.width.reset();
    band.depth.reset();
    band.delayedLevel.reset();
    band.level.reset();
  }
}

void YCorvaneAudioEffectPlugin::UpdateProcessing() {
  const YLocker locker(*lock);
  if (!(sampleRate_ > 0)) return;
  UpdateCrossover();

  // What a panorama to one side takes from the other channel appears on this one.
  const double panorama = Amount(kPanorama);
  const double gain = FactorOf(Amount(kGain));
  const double toLeft = std::max(-panorama, 0.0);
  const double toRight = std::max(panorama, 0.0);
  inputMatrix_ = {(1 - toRight) * gain, toLeft * gain, toRight * gain, (1 - toLeft) * gain};
}

void YCorvaneAudioEffectPlugin::UpdateCrossover() {
  Design design;
  design.type = parameters_[kCrossover].CurrentIndex();
  design.sampleRate = sampleRate_;
  for (int i = 0; i < kLimits; ++i) {
    // Filters above half the rate or next to 0 would be unstable; what is stored stays as it is.
    design.frequencies[i] = std::min(std::max(std::pow(10, limits[i]), 1.0), 0.49 * sampleRate_);
  }
  // The one that rested still holds what it heard last.
  const bool wasAnalog = crossoverType_ == kAnalog;
  if (wasAnalog && design.type != kAnalog) linear_.Reset();
  if (!wasAnalog && design.type == kAnalog) analog_.Reset();
  crossoverType_ = design.type;
  // This runs on the audio thread too, for changes that have nothing to do with the filters.
  if (design.type == kAnalog) {
    if (design == analogDesign_) return;
    analog_.Design(design.frequencies, sampleRate_);
    analogDesign_ = design;
  } else {
    if (design == linearDesign_) return;
    linear_.Design(design.frequencies, sampleRate_, design.type == kHybrid);
    linearDesign_ = design;
  }
}

int32_t YCorvaneAudioEffectPlugin::GetLatency() {
  return crossoverType_ == kAnalog ? 0 : LinearCrossover::kLatency;
}

double YCorvaneAudioEffectPlugin::GetLongestDelay() {
  double longest = 0;
  for (int index = 0; index < kBands; ++index) {
    const Band& band = bands_[index];
    if (IsSet(Amount(IndexOf(index, kBandDelayWidth)))) {
      longest = std::max(longest, Amount(IndexOf(index, kBandDelay)));
    }
    // One that has just been turned off, or down, still fades out.
    if (IsSet(band.depth.value_or(0))) {
      longest = std::max(longest, band.delays[0].Length() / sampleRate_);
    }
  }
  return longest;
}

std::vector<double> YCorvaneAudioEffectPlugin::GetLevels() const {
  std::vector<double> levels;
  for (int tenth = 13; tenth <= 43; ++tenth) {  // of a decade, from 20 Hz to 20 kHz
    const auto band = static_cast<int>(std::ranges::count_if(
        limits, [&](const YShared<double>& limit) { return limit < tenth / 10.0; }));
    const double level = mute[band] ? 0 : FactorOf(bandGains[band]);
    levels.push_back(level);
    // Levels change faster than widths, so each counts without the other, too. The output mode may
    // change between two calls, and nobody may get fewer levels then.
    levels.push_back(outputMode == kOutputStereoElements ? level * GetWidth(band) : level);
  }
  return levels;
}

std::vector<double> YCorvaneAudioEffectPlugin::GetValues() const {
  std::vector<double> values = YAudioEffectPlugin::GetValues();
  values.insert(values.end(), limits.begin(), limits.end());
  values.insert(values.end(), bandGains.begin(), bandGains.end());
  values.insert(values.end(), mute.begin(), mute.end());
  return values;
}

/// By which factor a band's difference between left and right grows at most.
double YCorvaneAudioEffectPlugin::GetWidth(int band) const {
  const double depth = Amount(IndexOf(band, kBandDelayWidth));
  const double delayed = depth * (depth + 1);
  return (Amount(kWidening) + 1) * (Amount(IndexOf(band, kBandWidening)) + 1 + delayed);
}

void YCorvaneAudioEffectPlugin::ProcessBlock(const ProcessingContext&, const float* const* inputs,
                                             float* const* outputs, int32_t frames) {
  const YLocker locker(*lock);
  hasPlayed_ = true;
  if (channels_ != 2) {
    for (int32_t channel = 0; channel < channels_; ++channel) {
      std::copy_n(inputs[channel], frames, outputs[channel]);
    }
    return;
  }
  // Read once: the plug-in has to know with which sample another part begins.
  info.heardPart = outputMode << kBands;
  for (int band = 0; band < kBands; ++band) info.heardPart |= mute[band] << band;
  for (int32_t done = 0; done < frames; done += kPart) {
    ProcessPart(inputs[0] + done, inputs[1] + done, outputs[0] + done, outputs[1] + done,
                std::min(frames - done, int32_t{kPart}));
  }
  analog_.DropInvalid();
}

/// When the host has stopped or bypasses the plug-in, no blocks come. What the editor shows would
/// stand still as if it were playing, so it gets to see silence.
void YCorvaneAudioEffectPlugin::ProcessUpdate() {
  constexpr int kPatience = 5;  // updates: longer than any host takes between two blocks
  constexpr double kUpdateTime = 0.05;
  idleUpdates_ = hasPlayed_.exchange(false) ? 0 : std::min(idleUpdates_ + 1, kPatience);
  if (idleUpdates_ < kPatience) return;
  const YTryLocker locker(*lock);
  if (!locker || !IsWatched()) return;
  constexpr float kSilence[kPart] = {};
  for (int rest = static_cast<int>(kUpdateTime * sampleRate_); rest > 0; rest -= kPart) {
    const int frames = std::min(rest, kPart);
    for (int band = 0; band < kBands; ++band) analyser_->AddBandPeaks(band, 0, 0, frames);
    analyser_->AddOutput(kSilence, kSilence, frames);
  }
}

void YCorvaneAudioEffectPlugin::ProcessPart(const float* inLeft, const float* inRight,
                                            float* outLeft, float* outRight, int frames) {
  MixChannels(inLeft, inRight, input_.left, input_.right, frames,
              ExchangePlayed(playedMatrix_, inputMatrix_), inputMatrix_);
  const double width = Amount(kWidening) + 1;
  ApplyStereoWidth(input_.left, input_.right, frames, ExchangePlayed(playedWidth_, width), width);
  if (const double exciter = Amount(kExciter); IsSet(exciter)) {
    dSaturateInPlace(exciter, input_.left, frames);
    dSaturateInPlace(exciter, input_.right, frames);
  }

  double* lanes[2 * kBands];
  for (int band = 0; band < kBands; ++band) {
    lanes[2 * band] = bands_[band].left;
    lanes[2 * band + 1] = bands_[band].right;
  }
  if (crossoverType_ == kAnalog) {
    analog_.Split(input_.left, input_.right, lanes, frames);
  } else {
    linear_.Split(input_.left, input_.right, lanes, frames);
  }

  for (int band = 0; band < kBands; ++band) ProcessBand(band, frames);
  WriteOutput(outLeft, outRight, frames);
  if (IsWatched()) analyser_->AddOutput(outLeft, outRight, frames);
}

void YCorvaneAudioEffectPlugin::ProcessBand(int index, int frames) {
  Band& band = bands_[index];
  const double depth = Amount(IndexOf(index, kBandDelayWidth));
  const double lastDepth = ExchangePlayed(band.depth, depth);
  const bool isDelayed = IsSet(depth) || IsSet(lastDepth);
  // The delays take the band as it was before it is widened.
  if (isDelayed) {
    DelayBand(band, Amount(IndexOf(index, kBandDelay)), frames);
  } else {
    band.delayedLevel = 0;
  }
  const double width = Amount(IndexOf(index, kBandWidening)) + 1;
  ApplyStereoWidth(band.left, band.right, frames, ExchangePlayed(band.width, width), width);
  if (isDelayed) {
    MixChannels<true>(delayed_.left, delayed_.right, band.left, band.right, frames,
                      DelayMatrix(lastDepth), DelayMatrix(depth));
  }
  if (const double exciter = Amount(IndexOf(index, kBandExciter)); IsSet(exciter)) {
    dSaturateInPlace(exciter, band.left, frames);
    dSaturateInPlace(exciter, band.right, frames);
  }
  const bool muted = info.heardPart >> index & 1;
  const double gain = bandGains[index];
  GlideToLevel(band, band.level, muted ? 0 : IsSet(gain) ? FactorOf(gain) : 1, frames);
  if (!IsWatched()) return;
  analyser_->AddBandPeaks(index, muted ? 0 : PeakOf(band.left, frames),
                          muted ? 0 : PeakOf(band.right, frames), frames);
}

void YCorvaneAudioEffectPlugin::DelayBand(Band& band, double seconds, int frames) {
  for (YAudioFilters::Delay<double>& delay : band.delays) {
    // What they hold is from long ago.
    if (band.delayedLevel == 0.0) delay.Clear();
    delay.SetDelay(static_cast<int>(seconds * sampleRate_));
  }
  std::copy_n(band.left, frames, delayed_.left);
  std::copy_n(band.right, frames, delayed_.right);
  GlideToLevel(delayed_, band.delayedLevel, 1, frames);
  band.delays[0].Process(delayed_.left, delayed_.left, frames);
  band.delays[1].Process(delayed_.right, delayed_.right, frames);
}

/// The gain that the user drags and the buttons that mute are no parameters of the host, which
/// would glide by themselves.
void YCorvaneAudioEffectPlugin::GlideToLevel(Stereo& sound, std::optional<double>& played,
                                             double level, int frames) {
  double present = played.value_or(level);
  if (std::abs(level - present) < kInaudible) {
    played = level;
    if (level == 0 || level == 1) return;
    ScaleArrayInPlace(sound.left, frames, level);
    ScaleArrayInPlace(sound.right, frames, level);
    return;
  }
  for (int i = 0; i < frames; ++i) {
    present += (level - present) * glide_;
    sound.left[i] *= present;
    sound.right[i] *= present;
  }
  played = present;
}

void YCorvaneAudioEffectPlugin::WriteOutput(float* left, float* right, int frames) {
  Matrix output = kOutputs[info.heardPart >> kBands];
  const Matrix before = playedOutput_.value_or(output);
  if (output != before) output = Approach(output, before, 1 - std::pow(1 - glide_, frames));
  playedOutput_ = output;
  Stereo* sum = nullptr;
  for (int index = 0; index < kBands; ++index) {
    Band& band = bands_[index];
    if (band.level == 0.0) continue;
    if (!sum) {
      sum = &band;
      continue;
    }
    AddScaledArray(sum->left, band.left, frames, 1.0);
    AddScaledArray(sum->right, band.right, frames, 1.0);
  }
  if (!sum) {
    std::fill_n(left, frames, 0.0f);
    std::fill_n(right, frames, 0.0f);
    return;
  }
  MixChannels(sum->left, sum->right, left, right, frames, before, output);
}

void YCorvaneAudioEffectPlugin::OnStoreLoad(const YStoreContext& context) {
  // A number that is missing or none leaves the initial value, so that a damaged state still
  // sounds.
  const auto read = [&](const YString& key, int index, double initial) {
    const YString* text = YStorable::FindEntry(context.item, key + YString::FromInteger(index));
    const double value = text && !text->IsEmpty() ? text->ToDouble() : initial;
    return std::isfinite(value) ? value : initial;
  };
  const auto store = [&](const YString& key, int index, YShared<double>& value, double initial) {
    if (context.store) {
      context.item.SetAttributeDouble(key + YString::FromInteger(index), value);
    } else {
      value = read(key, index, initial);
    }
  };
  for (int i = 0; i < kLimits; ++i) store("Limit", i, limits[i], std::log10(kInitialLimits[i]));
  for (int i = 0; i < kBands; ++i) {
    YShared<double> muted(mute[i]);
    store("Gain", i, bandGains[i], 0);
    store("Mute", i, muted, 0);
    if (!context.store) mute[i] = muted != 0;
  }
  if (context.store) return;

  // Settings of older versions hold the cross-overs under this name alone.
  for (int i = 0; i < kLimits; ++i) limits[i] = read("parametercutoff", i + 1, limits[i]);
  // Some have kept them out of order, which makes the sum of the bands louder than the input.
  std::sort(limits.begin(), limits.end());
  for (YShared<double>& gain : bandGains) {
    gain = std::clamp<double>(gain, -kGainRange, kGainRange);
  }
  OnMuteChanged();
  if (analyser_) analyser_->BandStateChanged();
}
