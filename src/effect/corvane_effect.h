#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <optional>
#include <string_view>

#include "dsp/delay_line.h"
#include "effect/analog_crossover.h"
#include "effect/linear_crossover.h"
#include "plugin/effect.h"
#include "text/enum_identifiers.h"
#include "values/list_value.h"
#include "values/unit_values.h"

class YCorvaneAnalyser;

/// The stereo image processor. It turns, widens and excites the input, splits it into four bands,
/// treats each of them alike, and puts together what isn't muted.
///
/// Widening changes only the difference between left and right, so that the mono sum stays whole.
class YCorvaneAudioEffectPlugin : public YAudioEffectPlugin {
 public:
  static constexpr int kBands = 4;
  static constexpr int kLimits = kBands - 1;

  enum YOutputMode : int32_t {
    kOutputStereo,
    kOutputMono,
    kOutputStereoElements,  // the difference alone, in opposite polarity left and right
  };
  static constexpr std::string_view kOutputModeNames[] = {"Stereo", "Mono", "Stereo elements"};
  friend constexpr YEnumIdentifiers GetIdentifiers(YOutputMode) {
    return YEnumIdentifiers(kOutputModeNames);
  }

  /// Places in `info.parameters`. Each band has a heading, then its four parameters.
  enum Parameter : int32_t {
    kGlobals,
    kGain,
    kPanorama,
    kWidening,
    kExciter,
    kCrossover,
    kFirstBand,
    kParametersPerBand = 5,
    kParameterCount = kFirstBand + kBands * kParametersPerBand,
  };
  enum BandParameter : int32_t { kBandWidening = 1, kBandDelay, kBandDelayWidth, kBandExciter };
  static constexpr int32_t IndexOf(int band, BandParameter parameter) {
    return kFirstBand + band * kParametersPerBand + parameter;
  }

  YCorvaneAudioEffectPlugin();

  // ---- Band state: stored with the settings, but no host parameters

  /// Cross-over frequencies as the decimal logarithm of Hz, and gains in dB.
  std::array<YShared<double>, kLimits> limits;
  std::array<YShared<double>, kBands> bandGains;
  /// The same for an editor: with their ranges, steps and texts.
  std::array<YValueFrequencyLog, kLimits> limitValues;
  std::array<YValueNumber<double>, kBands> gainValues;
  std::array<YShared<bool>, kBands> mute;
  /// Follows from `mute`: a band is solo when it alone is heard.
  std::array<YShared<bool>, kBands> solo;
  /// For checking a mix; not stored.
  YShared<int32_t> outputMode = kOutputStereo;
  YValueEnum outputModeValue{&outputMode, GetIdentifiers(YOutputMode())};

  /// Follow a change of `mute`, of the `solo` of one band, and of `limits`.
  void OnMuteChanged();
  void OnSoloChanged(int band);
  void OnLimitsChanged();

  /// Null while there is no editor. Nothing is measured for one that nobody sees.
  void SetAnalyser(YCorvaneAnalyser* analyser);

  int32_t SetupProcessing(int32_t channels, double sampleRate, int32_t largestBlock) override;
  void ForgetSound() override;
  void UpdateProcessing() override;
  void ProcessBlock(const ProcessingContext& context, const float* const* inputs,
                    float* const* outputs, int32_t frames) override;
  void ProcessUpdate() override;
  int32_t GetLatency() override;
  int32_t GetTailSize() override { return 8192; }
  double GetLongestDelay() override;
  std::vector<double> GetLevels() const override;
  std::vector<double> GetValues() const override;
  void OnStoreLoad(const YStoreContext& context) override;

 private:
  /// Longer blocks are processed in parts of this size, which stay in the processor's nearest
  /// cache.
  static constexpr int kPart = 256;

  enum CrossoverType : int32_t { kAnalog, kLinearPhase, kHybrid };

  /// What the filters of a cross-over were last designed for.
  struct Design {
    int32_t type = -1;
    double frequencies[kLimits] = {};
    double sampleRate = 0;
    bool operator==(const Design&) const = default;
  };

  struct Stereo {
    alignas(32) double left[kPart];
    alignas(32) double right[kPart];
  };

  struct Band : Stereo {
    YAudioFilters::Delay<double> delays[2];
    // What the last sample had; none before the first one.
    std::optional<double> width;
    std::optional<double> depth;         // of the delays
    std::optional<double> delayedLevel;  // with which they take the band; 0 while they rest
    std::optional<double> level;         // 0 for a muted band
  };

  void DescribeParameters();
  void UpdateCrossover();
  void ProcessPart(const float* inLeft, const float* inRight, float* outLeft, float* outRight,
                   int frames);
  void ProcessBand(int band, int frames);
  void DelayBand(Band& band, double seconds, int frames);
  void GlideToLevel(Stereo& sound, std::optional<double>& played, double level, int frames);
  void WriteOutput(float* left, float* right, int frames);
  bool IsWatched() const {
    const std::atomic<bool>* const visible = info.sharedState->editorVisible;
    return analyser_ && (!visible || *visible);
  }
  double GetWidth(int band) const;
  double Amount(int32_t parameter) const { return parameters_[parameter].CurrentNumber(); }

  std::array<YParameterDescription, kParameterCount> parameters_;

  int32_t channels_ = 0;
  double sampleRate_ = 0;
  double glide_ = 1;  // the part of the way to a new level that a band makes in one sample
  YShared<int32_t> crossoverType_ = kAnalog;  // the one in use, which the latency follows
  AnalogCrossover analog_;
  Design analogDesign_;
  LinearCrossover linear_;
  Design linearDesign_;
  /// Left from left and right, then right from left and right.
  std::array<double, 4> inputMatrix_ = {1, 0, 0, 1};
  std::optional<std::array<double, 4>> playedMatrix_;  // what the last sample had
  std::optional<double> playedWidth_;
  std::optional<std::array<double, 4>> playedOutput_;

  Stereo input_;
  Stereo delayed_;
  std::array<Band, kBands> bands_;
  YCorvaneAnalyser* analyser_ = nullptr;
  std::atomic<bool> hasPlayed_{false};  // since the last update
  int idleUpdates_ = 0;
};
