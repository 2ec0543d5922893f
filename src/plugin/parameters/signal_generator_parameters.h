#pragma once

#include <functional>
#include <variant>

#include "plugin/parameters/special_parameters.h"

class YSignalGenerator;

/// Some of the settings of a signal generator. One generator has six of these, so that an effect
/// can place the main settings among its own parameters, and the many others behind them.
class ParameterSignalGenerator final : public ParameterSpecialMainBase {
 public:
  struct Setting {
    YString name;
    YSpecialScale scale;
    std::variant<double*, float*, int8_t*> field;
  };
  using Settings = std::vector<Setting>;

  YString GetName() override;
  YString GetParameterName(int32_t sub) override { return settings_[sub].name; }

  static std::vector<std::unique_ptr<ParameterSpecialMainBase>> CreateAll(
      const YSpecialDescription& record, YPlugin& effect);

 private:
  /// Draws new values for the settings; empty when there is nothing to be drawn.
  using Draws = void (*)(YSignalGenerator& generator, double amount);

  ParameterSignalGenerator(const YSpecialDescription& record, YPlugin& effect, YString group,
                           Settings settings, Draws draws);

  YSpecialScale GetScale(int32_t sub) const override { return settings_[sub].scale; }
  double Read(int32_t sub) const override;
  bool Write(int32_t sub, double value) override;
  bool Draw(double amount) override;

  // The user has changed something in an editor.
  void OnPhaseChange(const YOnNotifyParams&) { TellEdits(0, 1); }
  template <int32_t kFirst, int32_t kStep>
  void OnItemChange(const YOnItemParams<int32_t>& params);
  void OnStepTypeChange(const YOnItemParams<int32_t>& params);

  YSignalGenerator& generator_;
  const YString group_;
  const Settings settings_;
  const Draws draws_;
};
