#pragma once

#include "plugin/parameters/special_parameters.h"

class YADSR;
struct YEnvelope;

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
  void OnEdit(const YOnNotifyParams&) { SendAllAutomation(); }

  YADSR& adsr_;
  double reserved_ = 0.5;
};

/// The first points of an envelope that the user draws.
class ParameterEnvelope final : public ParameterSpecialMainBase {
 public:
  ParameterEnvelope(const YSpecialDescription& record, YPlugin& effect);

  YString GetParameterName(int32_t sub) override;
  YString GetValueName(int32_t sub) override;

 private:
  YSpecialScale GetScale(int32_t sub) const override;
  double Read(int32_t sub) const override;
  bool Write(int32_t sub, double value) override;
  void MovePoint(size_t index, double x);
  void OnEdit(const YOnNotifyParams&) { SendAllAutomation(); }

  YEnvelope& envelope_;
};
