#pragma once

#include <array>

#include "dsp/envelope/envelope.h"
#include "plugin/parameters/special_parameters.h"

class YADSR;

/// The settings of an envelope made of attack, decay, sustain and release.
class ParameterADSR final : public ParameterSpecialMainBase {
 public:
  ParameterADSR(const YSpecialDescription& record, YPlugin& effect);

  YString GetParameterName(int32_t sub) override;
  bool IsInterpolated(int32_t /*sub*/) override { return false; }

 private:
  YSpecialScale GetScale(int32_t sub) const override;
  double Read(int32_t sub) const override;
  bool Write(int32_t sub, double value) override;
  bool Draw(double amount) override;

  YADSR& adsr_;
  double reserved_ = 0.5;
};

/// The first points of an envelope that the user draws.
class ParameterEnvelope final : public ParameterSpecialMainBase {
 public:
  ParameterEnvelope(const YSpecialDescription& record, YPlugin& effect);

  YString GetParameterName(int32_t sub) override;
  YString GetValueName(int32_t sub) override;
  void SetInterpolated(int32_t sub, bool on) override;

 private:
  static constexpr int32_t kPoints = 5;

  YSpecialScale GetScale(int32_t sub) const override;
  double Read(int32_t sub) const override;
  bool Write(int32_t sub, double value) override;
  void MovePoint(size_t index, double x);

  YEnvelope& envelope_;
  /// The points as they are drawn, while any of their settings glides.
  std::array<YEnvelopePoint, kPoints> drawn_;
  int32_t gliding_ = 0;
};
