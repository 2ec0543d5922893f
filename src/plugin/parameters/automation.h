#pragma once

#include <atomic>
#include <cstdint>

#include "core/object.h"
#include "text/string.h"

class YAudioPlugin;
class YXMLItem;

enum class YAutomationType : int32_t { Continuous = 1, Integer, Enumeration, Switch };

/// Joins two parts of a compound name with " - "; an empty part leaves the other one alone.
YString JoinParameterNames(const YString& first, const YString& second);

/// One object of the plug-in as the host sees it: a run of parameters with values from 0 to 1. The
/// host counts all parameters in one row; the adapters share it out, and each counts its own from 0
/// (`sub`). `YAudioPlugin::AutomationAdapter` is the same class.
class YAutomationAdapter : public YObject {
 public:
  /// `quiet` leaves out telling the effect and the editor.
  virtual void SetValue(int32_t /*sub*/, double /*value*/, bool /*quiet*/) {}
  void SetValueIfChanged(int32_t sub, double value, bool quiet);
  virtual double GetValue(int32_t /*sub*/) { return 0; }

  virtual YString GetParameterName(int32_t /*sub*/) { return {}; }
  YString GetParameterShortName(int32_t sub) { return GetParameterName(sub); }
  virtual YString GetName() { return name; }
  virtual YString GetValueName(int32_t /*sub*/) { return {}; }
  virtual YString GetValueNameFrom01(int32_t /*sub*/, double /*value*/) { return {}; }
  virtual double ParseValueName(int32_t sub, const YString& text);
  virtual YString GetUnitsName(int32_t /*sub*/) { return {}; }
  virtual YAutomationType GetType(int32_t /*sub*/) { return YAutomationType::Continuous; }
  virtual double GetDefaultValue(int32_t /*sub*/) { return 0.5; }
  /// Writes another value than the present one into stored settings.
  virtual void StoreValueAt(int32_t /*sub*/, double /*value*/, YXMLItem& /*settings*/) {}

  /// A parameter that glides: while that is on, processing uses the values of `SetGlidingValue`,
  /// and `SetValue` changes what the glide leads to.
  virtual bool IsInterpolated(int32_t /*sub*/) { return false; }
  virtual void SetInterpolated(int32_t /*sub*/, bool /*on*/) {}
  virtual void SetGlidingValue(int32_t /*sub*/, double /*value*/) {}

  /// Both run on the user-interface thread: after an editor was built, and when the controls that
  /// show the parameter should read it again.
  virtual void ConnectEditor() {}
  virtual void UpdateEditor() {}

  virtual bool IsRandomizable() { return true; }
  virtual void Randomize(double amount);

  /// Tell the host a value of its parameters.
  void SendAutomation(int32_t sub);
  void SendAutomationValue(int32_t sub, double value);
  /// Sends a minutely different value first, for hosts that ignore a repeated one.
  void SendAutomationValueWithChange(int32_t sub, double value);
  void SendAllAutomation();
  /// The same when the user has changed them, as a part of his edit.
  void SendEdit();

  int32_t parameterCount = 1;
  int32_t firstIndex = 0;
  /// From the effect's dynamic descriptions, and not in the host's parameter count.
  bool temporary = false;
  YAudioPlugin* plugin = nullptr;
  YString prefix;
  YString name;
  int32_t order = 0;
  std::atomic<bool> needsRefresh{false};     // `UpdateEditor` is due
  std::atomic<bool> needsAutomation{false};  // and so is `SendAllAutomation`
};
