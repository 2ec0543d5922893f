#pragma once

#include <array>
#include <cstdint>

#include "core/event.h"
#include "core/lock.h"
#include "dsp/audiofile/sample_buffer.h"
#include "dsp/envelope/envelope.h"
#include "dsp/real_fft.h"
#include "dsp/signalgenerator/gaussian_smoother.h"
#include "dsp/signalgenerator/shapes.h"
#include "presets/preset_manager.h"
#include "values/curve_names.h"

/// What describes one periodic signal. Editors and parameters change the fields in place, while
/// they hold the generator's lock.
struct YSignalGeneratorSettings {
  static constexpr int kSteps = 32;
  static constexpr int kHarmonics = 256;
  static constexpr int kRepeats = 7;

  YSignalGeneratorSettings();

  YSignalGeneratorKind mode = YSignalGeneratorKind::Normal;

  // ---- Normal mode: up to four sources are mixed. A depth of 1 leaves its source alone.

  double shape = kSineShape;  // a place between two of the built-in shapes
  YEnvelope envelope;         // a drawn period
  double envelopeDepth = 0;
  std::array<float, kSteps> stepValues;  // −1 to 1
  std::array<int8_t, kSteps> stepTypes{};
  int32_t stepCount = 8;
  bool stepBaseLowest = true;  // steps rise from −1 instead of 0
  double stepDepth = 0;
  bool customSample = false;  // there is something in `sampleTable`
  YSignalPeriod sampleTable{};
  double sampleDepth = 0;
  double smoothness = 0;

  /// What happens to the mixed period, in this order.
  struct Operations {
    double phase = 0;     // −1 to 1, as the three below
    double skew = 0;      // bends the time at both ends
    double fullSkew = 0;  // pushes everything to one end
    double halve = 0;     // moves the middle
    /// The period repeated 2 to 8 times, and added.
    std::array<double, kRepeats> harmonicLevels{};  // −1 to 1
    std::array<double, kRepeats> harmonicPhases{};  // 0 to 1
    bool transformEnable = false;
    YEnvelope transform;  // from a place in the result to one in the source
    bool amplitudeTransformEnable = false;
    YEnvelope amplitudeTransform;  // from level to level, after smoothing
  } operations;

  // ---- Harmonics mode

  struct Harmonics {
    int32_t count = 32;
    std::array<float, kHarmonics> magnitudes{1};  // their squares are heard
    std::array<float, kHarmonics> phases{};       // in periods

    /// For `GenerateHarmonics`.
    double harmonicity = 0.5;
    double slope = -0.5;
    double fullness = 0.5;
    double fundamentalMinimum = 0.75;
    int64_t seed = 0;
    double sampleRatio = 1;  // how much of the analysed sample there is in the result
    double samplePosition = 0.2;
    YString sampleFilePath;
    YAudioSampleBuffer analysisSample;  // the file; who wants it analysed loads it
    YString analysisSamplePath;         // where it came from; that of another file isn't analysed
    YAudioSampleBuffer analysisPeriod;  // what was taken from it
    YString analysisMessage;
    double sharpen = 0, noise = 0, clean = 0, compress = 0, harmonize = 0;
  } harmonics;
};

/// How the editors of a generator and its host parameters hear of each other.
struct YSignalGeneratorEvents {
  /// Posted by an editor when the user has changed something; `item` says which one of several.
  YEvent<YOnNotifyParams> OnShapeChange;
  YEvent<YOnNotifyParams> OnPhaseChange;
  YEvent<YOnNotifyParams> OnTransformationChange;
  YEvent<YOnNotifyParams> OnHarmonicsChange;
  YEvent<YOnItemParams<int32_t>> OnStepChange;
  YEvent<YOnItemParams<int32_t>> OnStepTypeChange;
  YEvent<YOnItemParams<int32_t>> OnShapeHarmonicChange;
  YEvent<YOnItemParams<int32_t>> OnShapeHarmonicPhaseChange;
  YEvent<YOnItemParams<int32_t>> OnMagnitudeChange;
  YEvent<YOnItemParams<int32_t>> OnPhasesGraphChange;

  /// Raised on the user-interface thread some time after the host has changed something.
  YEvent<YOnNotifyParams> OnAutomation;
};

/// Turns such settings into one period of the signal, for oscillators and shapes of all kinds.
///
/// No setting takes effect before the next `ComputeShape`. Everybody who writes settings or reads
/// the table while others might change it holds `lock`.
class YSignalGenerator final : public YObject, public YPresetBase, public YSignalGeneratorSettings {
 public:
  static constexpr int kTableLength = 8192;

  YSignalGenerator();
  /// Takes over settings and table. Presets, lock and connections stay each generator's own.
  void CopySettings(const YSignalGenerator& source);
  /// Leaves what the user has drawn or loaded alone, and the shape.
  void SetDefaults();

  void ComputeShape();
  /// The last element repeats the first one, for interpolation.
  const std::array<float, kTableLength + 1>& GetTable() const { return table_; }

  /// Writes the step sequence alone.
  void ComputeStepShape(YSignalPeriod& out, double depth) const;

  /// Makes a period the custom sample: the first channel, stretched or squeezed. Throws when there
  /// is none.
  void PrepareCustomSample(const YAudioSampleBuffer& sample);
  /// Goes to harmonics mode, with the harmonics of a period: that of a table, or any other.
  void AnalyseShape(const float* period);
  /// Draws harmonics anew from their settings. One seed always gives the same ones.
  /// `ComputeShape` comes next.
  void GenerateHarmonics();
  /// Draws those settings anew for 1; less moves each by at most that part.
  void RandomizeHarmonicsSettings(double amount);

  /// Only the settings of the present mode are stored, and only they change.
  bool Store(YXMLItem& item);
  void Load(YXMLItem& item);
  void StorePreset(YXMLItem& preset) override { Store(preset); }
  bool LoadPreset(YXMLItem& preset) override {
    Load(preset);
    return true;
  }

  YSignalGeneratorEvents events;
  YPresetManagerT<YSignalGenerator> presets{*this, "YSignalGenerator"};
  mutable YLock lock;

 private:
  using Period = YSignalPeriod;

  void ComputeHarmonics();
  void MixSources();
  void ApplyOperations();
  void FinishShape();
  void StoreMode(const YStoreContext& context);

  std::array<float, kTableLength + 1> table_{};
  // The period on its way through the operations, what it was before each, and room for more.
  Period mix_{}, source_{}, aux_{};
  YGaussianSmoother smoother_;
  YFloatFFT fft_;
};
