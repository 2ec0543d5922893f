#pragma once

#include <array>

#include "core/event.h"
#include "effect/analyser.h"
#include "effect/corvane_effect.h"
#include "gui/window/control_invalidator.h"

class YAudioPhaseScope;
class YCaptionButton;
class YPeakMeters;

/// What the effect adds to the editor: the band graph, the phase scope, the meters, and a mute and
/// a solo button for each band. They show the sound as long as this object lives, which ends before
/// the controls and the effect.
class YCorvaneFace : public YEventTarget, private YCorvaneAnalyser {
 public:
  static constexpr int kBands = YCorvaneAudioEffectPlugin::kBands;

  struct Places {
    YControl& main;  // below the parameters
    YControl& side;
    /// The panels with the parameters of the bands, from the lowest one up.
    std::array<YControl*, kBands> bands;
  };
  YCorvaneFace(YCorvaneAudioEffectPlugin& effect, const Places& places);
  ~YCorvaneFace() override;

 private:
  void AddToSide(YControl& side);
  void AddButtons(YControl& panel, int band);
  void OnMute(const YOnItemParams<YCaptionButton*>&);
  void OnSolo(const YOnItemParams<YCaptionButton*>& parameters);

  void AddBandPeaks(int band, double left, double right, int frames) override;
  void AddOutput(const float* left, const float* right, int frames) override;
  void Reset(double sampleRate) override;
  void BandStateChanged() override { window_.InvalidateAll(); }

  YCorvaneAudioEffectPlugin& effect_;
  YControlInvalidator window_;
  YAudioPhaseScope* scope_ = nullptr;
  YPeakMeters* meters_ = nullptr;
  std::array<YCaptionButton*, kBands> soloButtons_{};
};
