#pragma once

#include <atomic>

#include "dsp/envelope/envelope_computer.h"
#include "dsp/model_events.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "plugin/group_presets.h"

/// An effect with a signal generator and an envelope, which the product has not. Both sound: the
/// generator swings the level at a few hertz, and the envelope says what comes out of each level.
/// So every editor for them can be seen, heard and recorded in a host.
class YDemoEffect final : public YAudioEffectPlugin {
 public:
  enum Parameter { kSwing, kRate, kDepth, kParameters };

  YDemoEffect();

  int32_t SetupProcessing(int32_t channels, double sampleRate, int32_t largestBlock) override;
  void ForgetSound() override;
  void UpdateProcessing() override;
  void ProcessBlock(const ProcessingContext& context, const float* const* inputs,
                    float* const* outputs, int32_t frames) override;

  /// For a change within the generator or the envelope, which have no number.
  void ParameterChanged(int32_t index) override;
  void OnStoreLoad(const YStoreContext& context) override;
  void AfterLoad() override;

  YSignalGenerator generator;
  YEnvelope envelope;  // from level to gain, guarded by the effect's lock
  YModelEvents envelopeEvents;

 private:
  /// From 0 to 1, as the generator swings; moves on by a sample.
  double Swing();

  YParameterDescription parameters_[kParameters];
  YSpecialDescription specials_[2];
  YPresetManagerPluginGroupBase swing_{*this, kSwing, "YDemoSwing"};

  YEnvelopeComputer gains_;
  std::atomic<bool> shapesOutdated_ = true;
  double sampleRate_ = 44100;
  double place_ = 0;  // in the generator's period, from 0 to 1
  double level_ = 0;
};
