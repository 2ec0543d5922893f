// Parameters of whole objects, such as an envelope: the host sees one for each of their settings.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/event.h"
#include "core/lock.h"
#include "core/shared_value.h"
#include "plugin/parameters/automation.h"

class YPlugin;
struct YSpecialDescription;

/// How a setting lies on the host's range from 0 to 1, and how it reads.
struct YSpecialScale {
  enum Kind { Percents, Milliseconds, SignalShape, StepShape, Plain };

  Kind kind = Percents;
  double low = 0;
  double high = 1;

  double FromNormalized(double normalized) const;
  double ToNormalized(double value) const;
  YString GetText(double value) const;
  /// Reads a text as `GetText` writes it.
  double Parse(const YString& text) const;
};

/// What all of them have in common. A derived class says what its settings are, and how they are
/// read and written.
class ParameterSpecialMainBase : public YAutomationAdapter, public YEventTarget {
 public:
  /// A change of any one of them tells the effect that something has changed, however quiet.
  void SetValue(int32_t sub, double value, bool quiet) override;
  double GetValue(int32_t sub) override;
  YString GetName() override;
  YString GetValueName(int32_t sub) override;
  YString GetValueNameFrom01(int32_t sub, double value) override;
  double ParseValueName(int32_t sub, const YString& text) override;

  bool IsInterpolated(int32_t /*sub*/) override { return true; }
  void SetInterpolated(int32_t sub, bool on) override;
  void SetGlidingValue(int32_t sub, double value) override;

  void UpdateEditor() override {
    if (automation_) automation_->Raise({});
  }
  void Randomize(double amount) override;

  void ConnectEditor() override;

  const YSpecialDescription& description;

 protected:
  /// `model` guards the object itself. `automation`, if there is one, is raised when editors should
  /// show it again.
  ParameterSpecialMainBase(const YSpecialDescription& record, YPlugin& owner, int32_t count,
                           YSynchronizer& model, YEvent<YOnNotifyParams>* automation);

  virtual YSpecialScale GetScale(int32_t sub) const = 0;
  /// Both are called with the locks held.
  virtual double Read(int32_t sub) const = 0;
  /// Returns whether the effect should hear of it.
  virtual bool Write(int32_t sub, double value) = 0;
  /// Draws new settings; the answer means the same.
  virtual bool Draw(double /*amount*/) { return false; }
  YSynchronizer& GetModelLock() const { return model_; }

  // For the object's events: they tell the host what the user has changed among some of the
  // parameters, or among all.
  void TellEdits(int32_t first, int32_t count);
  void OnEdit(const YOnNotifyParams&) { TellEdits(0, parameterCount); }
  /// The parameter's value is sent next.
  void BeginEdit(int32_t sub);

 private:
  void OnWritten();
  void ForgetKnown();

  YPlugin& effect_;
  YSynchronizer& model_;
  YEvent<YOnNotifyParams>* const automation_;
  std::vector<std::optional<double>> glideTargets_;

  /// What the host knows, so that it records the parameters alone that have changed. It is no
  /// number where the object may have changed without the host.
  std::vector<YShared<double>> known_;
  uint32_t settingsLoads_ = 0;
};

/// The adapters of an object that an effect describes, in the order in which the host gets them.
std::vector<std::unique_ptr<ParameterSpecialMainBase>> CreateSpecialParameters(
    const YSpecialDescription& record, YPlugin& effect);
