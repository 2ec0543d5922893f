/*
 * Translates between the host's values from 0 to 1 and the settings of an object that several
 * parameters share. Derived classes supply the scale and the raw access; the code here adds
 * locking, conversion and notices to the effect and the editor. known_ holds what the host was
 * last told or has set, and TellEdits compares the object with it to find what a user has changed.
 * While a setting glides, the object holds the moving value and glideTargets_ the one that
 * GetValue reports.
 */
#include "plugin/parameters/special_parameters.h"

#include <cmath>
#include <limits>

#include "dsp/signalgenerator/shapes.h"
#include "plugin/audio_plugin.h"
#include "plugin/effect.h"
#include "plugin/parameters/envelope_parameters.h"
#include "plugin/parameters/parameter_description.h"
#include "plugin/parameters/signal_generator_parameters.h"
#include "text/exception.h"
#include "values/unit_values.h"

namespace {

// NaN equals nothing, not even itself, so a setting with this mark always counts as changed in
// TellEdits.
constexpr double kUnknown = std::numeric_limits<double>::quiet_NaN();

}  // namespace

double YSpecialScale::FromNormalized(double normalized) const {
  // The fourth power gives short times more of the range: with high at 10000, 0.5 means 625 ms.
  // ToNormalized takes the fourth root and is the exact inverse when low is 0.
  if (kind == Milliseconds) return high * std::pow(normalized, 4);
  const double value = low + (high - low) * normalized;
  // Rounds to the nearest whole step: on a range from 0 to 37, 0.5 gives 18.5 and so step 19.
  return kind == StepShape ? std::floor(value + 0.5) : value;
}

double YSpecialScale::ToNormalized(double value) const {
  const double place = (value - low) / (high - low);
  return kind == Milliseconds ? std::pow(place, 0.25) : place;
}

YString YSpecialScale::GetText(double value) const {
  switch (kind) {
    case Milliseconds:
      return YValueTimeMS::FormatTime(value);
    case SignalShape:
      return YValueSignalGeneratorShape::FormatShape(value);
    case StepShape:
      return YGetStepShapeName(static_cast<int>(value));
    case Plain:
      return YString::FromDouble(value, 6);
    default:
      return YValuePercents::FormatFraction(value);
  }
}

// The result is normalized, whereas GetText takes a value on the setting's own scale.
double YSpecialScale::Parse(const YString& text) const {
  // Taking the value by reference keeps a derived type whole; a copy into the base type would lose
  // its way of reading text.
  const auto read = [&](YValueNumber<double>&& value) {
    value.SetFromUserText(text);
    return ToNormalized(value.Get());
  };
  switch (kind) {
    case Milliseconds:
      return read(YValueTimeMS(0.0, low, high));
    case SignalShape:
      return read(YValueSignalGeneratorShape(0.0, low, high));
    case Percents:
      return read(YValuePercents(0.0, low, high));
    default:
      return read(YValueNumber<double>(0.0, low, high));
  }
}

// Starts with no glide and with every value unknown to the host, until ConnectEditor or a write
// fills them in.
ParameterSpecialMainBase::ParameterSpecialMainBase(const YSpecialDescription& record,
                                                   YPlugin& owner, int32_t count,
                                                   YSynchronizer& model,
                                                   YEvent<YOnNotifyParams>* automation)
    : description(record),
      effect_(owner),
      model_(model),
      automation_(automation),
      glideTargets_(count),
      known_(count, kUnknown) {
  parameterCount = count;
  name = JoinParameterNames(record.outerContext, record.innerContext);
  order = record.order;
}

YString ParameterSpecialMainBase::GetName() {
  return JoinParameterNames(name, description.name);
}

void ParameterSpecialMainBase::OnWritten() {
  effect_.ParameterChanged(-1);
  if (plugin) plugin->parameters.NeedUpdateEditor(*this);
}

void ParameterSpecialMainBase::SetValue(int32_t sub, double value, bool /*quiet*/) {
  // The effect's lock comes before the model's, as in Randomize. Taking them in the opposite order
  // elsewhere could deadlock.
  const YLocker locker(*effect_.lock);
  const YLocker modelLocker(model_);
  if (!Write(sub, GetScale(sub).FromNormalized(value))) return;
  // Read back rather than copied from the argument, because writing may round: 0.5 on 37 steps is
  // stored as 19 and reads as about 0.514. Keeping 0.5 would make the next TellEdits take the
  // difference for an edit by the user.
  known_[sub] = GetScale(sub).ToNormalized(Read(sub));
  OnWritten();
}

double ParameterSpecialMainBase::GetValue(int32_t sub) {
  const YLocker locker(model_);
  if (const std::optional<double>& target = glideTargets_[sub]) return *target;
  return GetScale(sub).ToNormalized(Read(sub));
}

YString ParameterSpecialMainBase::GetValueName(int32_t sub) {
  const YLocker locker(model_);
  return GetScale(sub).GetText(Read(sub));
}

YString ParameterSpecialMainBase::GetValueNameFrom01(int32_t sub, double value) {
  const YSpecialScale scale = GetScale(sub);
  return scale.GetText(scale.FromNormalized(value));
}

double ParameterSpecialMainBase::ParseValueName(int32_t sub, const YString& text) {
  return GetScale(sub).Parse(text);
}

/// The object has no second place for a value. While it glides, what it leads to is kept here.
void ParameterSpecialMainBase::SetInterpolated(int32_t sub, bool on) {
  const YLocker locker(model_);
  std::optional<double>& target = glideTargets_[sub];
  if (on) {
    target = GetScale(sub).ToNormalized(Read(sub));
  } else if (target) {
    // Ends the glide exactly on its target, wherever the last gliding value stopped. The call
    // locks the model again, so that lock has to allow nesting. Switching off without a glide does
    // nothing.
    SetGlidingValue(sub, *target);
    target.reset();
  }
}

void ParameterSpecialMainBase::SetGlidingValue(int32_t sub, double value) {
  const YLocker locker(model_);
  // known_ stays as it is and the editor isn't refreshed, since a step of a glide is no new value
  // for the host.
  if (Write(sub, GetScale(sub).FromNormalized(value))) effect_.ParameterChanged(-1);
}

void ParameterSpecialMainBase::Randomize(double amount) {
  guarded("YAudioPlugin::AutomationAdapter::Randomize", [&] {
    const YLocker locker(*effect_.lock);
    const YLocker modelLocker(model_);
    if (!Draw(amount)) return;
    // A draw may change any of the settings, so none of the known values can be relied on.
    ForgetKnown();
    OnWritten();
  });
}

// ---- Edits

void ParameterSpecialMainBase::BeginEdit(int32_t sub) {
  // Noted before the value is sent, so that a further event for the same edit finds nothing new.
  known_[sub] = GetValue(sub);
  if (plugin) plugin->parameters.HoldParameter(firstIndex + sub);
}

void ParameterSpecialMainBase::ForgetKnown() {
  for (YShared<double>& value : known_) value = kUnknown;
}

/// The user hasn't changed anything there yet.
void ParameterSpecialMainBase::ConnectEditor() {
  // Remembered along with the values, so that TellEdits keeps them until settings are loaded
  // again.
  if (plugin) settingsLoads_ = plugin->settingsLoads;
  for (int32_t sub = 0; sub < parameterCount; ++sub) known_[sub] = GetValue(sub);
}

void ParameterSpecialMainBase::TellEdits(int32_t first, int32_t count) {
  // Loaded settings may have changed the object without the host, so the known values no longer
  // count. The first call after a load therefore sends each parameter in its range, even one that
  // looks the same.
  if (plugin && plugin->settingsLoads != settingsLoads_) {
    settingsLoads_ = plugin->settingsLoads;
    ForgetKnown();
  }
  for (int32_t sub = first; sub < first + count; ++sub) {
    // Comparing exactly is sound here: both sides come from the same conversion, so an untouched
    // field gives the same number again.
    if (GetValue(sub) == known_[sub]) continue;
    BeginEdit(sub);
    SendAutomation(sub);
  }
}

std::vector<std::unique_ptr<ParameterSpecialMainBase>> CreateSpecialParameters(
    const YSpecialDescription& record, YPlugin& effect) {
  std::vector<std::unique_ptr<ParameterSpecialMainBase>> created;
  // A signal generator yields several adapters, the other listed kinds one each, and an unlisted
  // kind an empty vector.
  switch (record.kind) {
    case YSpecialKind::SignalGenerator:
    case YSpecialKind::HarmonicsGenerator:
      return ParameterSignalGenerator::CreateAll(record, effect);
    case YSpecialKind::ADSR:
      created.push_back(std::make_unique<ParameterADSR>(record, effect));
      break;
    case YSpecialKind::Envelope:
    case YSpecialKind::EnvelopeGraph:
      created.push_back(std::make_unique<ParameterEnvelope>(record, effect));
      break;
    default:
      break;
  }
  return created;
}
