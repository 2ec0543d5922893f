#pragma once

#include <functional>

#include "core/event.h"
#include "plugin/parameters/automation.h"
#include "plugin/parameters/parameter_description.h"

class YPlugin;

/// The adapter of an ordinary parameter. It holds no value of its own: it reads and writes the
/// record that describes the parameter, and tells whoever is concerned about a change.
class ParameterMainBase : public YAutomationAdapter {
 public:
  explicit ParameterMainBase(YParameterDescription& record);

  void SetValue(int32_t sub, double value, bool quiet) override;
  double GetValue(int32_t /*sub*/) override { return description.GetNormalized(); }
  double GetDefaultValue(int32_t /*sub*/) override { return description.GetNormalizedDefault(); }
  YAutomationType GetType(int32_t sub) override;

  YString GetParameterName(int32_t /*sub*/) override { return parameterName; }
  YString GetName() override;
  YString GetValueName(int32_t /*sub*/) override { return description.GetText(); }
  YString GetValueNameFrom01(int32_t sub, double value) override;
  double ParseValueName(int32_t sub, const YString& text) override;

  bool IsInterpolated(int32_t sub) override;
  void SetInterpolated(int32_t sub, bool on) override;
  void SetGlidingValue(int32_t sub, double value) override;

  bool IsRandomizable() override { return description.Has(kParameterRandomizable); }

  YParameterDescription& description;
  YString parameterName;
  YString context;
  YString groupName;  // of the group that the parameter stands in

 protected:
  virtual void OnValueWritten(bool quiet) = 0;
  /// Processing uses another value from now on: a new one, or the next one of a glide.
  virtual void NeedUpdateProcessing() {}
};

/// A parameter of the effect.
class ParameterBase final : public ParameterMainBase {
 public:
  ParameterBase(YParameterDescription& record, YPlugin& owner, int32_t index)
      : ParameterMainBase(record), effect(owner), effectIndex(index) {}

  void StoreValueAt(int32_t sub, double value, YXMLItem& settings) override;
  void Randomize(double amount) override;
  void UpdateEditor() override;

  YPlugin& effect;
  const int32_t effectIndex;

 private:
  void OnValueWritten(bool quiet) override;
  void NeedUpdateProcessing() override;
};

/// A parameter that belongs to the framework. Who is interested connects to it.
class ParameterBaseCustom final : public ParameterMainBase {
 public:
  using Params = YOnItemParams<ParameterBaseCustom*>;

  using ParameterMainBase::ParameterMainBase;

  void StoreValueAt(int32_t sub, double value, YXMLItem& settings) override;
  void UpdateEditor() override;

  /// Does the work of `StoreValueAt` where settings hold the parameter.
  std::function<void(double value, YXMLItem& settings)> storeValueAt;

  /// Posted to the user-interface thread when controls should show the value again.
  YEvent<Params> OnNotify;
  /// Raised at once on the writing thread, after quiet changes too.
  YCallback<Params> OnValueSet;

 private:
  void OnValueWritten(bool quiet) override;
};
