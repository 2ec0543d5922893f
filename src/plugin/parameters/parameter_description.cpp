#include "plugin/parameters/parameter_description.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "text/formatter.h"
#include "values/unit_values.h"

namespace {

double RoundHalfUp(double value) {
  return std::floor(value + 0.5);
}

double ApplyLaw(YParameterLaw law, double x) {
  switch (law) {
    case YParameterLaw::Square:
      return x * x;
    case YParameterLaw::FourthPower:
      return x * x * x * x;
    default:
      return x;
  }
}

double UndoLaw(YParameterLaw law, double y) {
  // A typed text may lie below the range, where the other laws have no answer.
  if (law != YParameterLaw::Linear) y = std::max(y, 0.0);
  switch (law) {
    case YParameterLaw::Square:
      return std::sqrt(y);
    case YParameterLaw::FourthPower:
      return std::sqrt(std::sqrt(y));
    default:
      return y;
  }
}

/// Where a value lies in its range; 0 in a range without extent.
double Fraction(double value, double minimum, double maximum) {
  return maximum > minimum ? (value - minimum) / (maximum - minimum) : 0;
}

double NormalizeNumber(const YParameterDescription& record, double value) {
  const auto& number = record.number;
  return UndoLaw(number.law, Fraction(value, number.minimum, number.maximum));
}

double DenormalizeNumber(const YParameterDescription& record, double x) {
  const auto& number = record.number;
  const double value = number.minimum + (number.maximum - number.minimum) * ApplyLaw(number.law, x);
  return record.Has(kParameterWholeNumbers) ? RoundHalfUp(value) : value;
}

int32_t DenormalizeInteger(const YParameterDescription& record, double x) {
  const auto& integer = record.integer;
  return static_cast<int32_t>(
      RoundHalfUp(integer.minimum + (double(integer.maximum) - integer.minimum) * x));
}

bool ReadSwitch(const YString& text) {
  return text.EqualsNoCase("On") || text.ToDouble() >= 0.5;
}

template <class Value>
YString FormatNumber(const YParameterDescription& record, Value value, const YString& plain) {
  return record.format.IsEmpty() ? plain : YFormat(record.format, value);
}

YParameterDescription Make(YParameterKind kind, YString name, YString id) {
  YParameterDescription record;
  record.kind = kind;
  record.name = std::move(name);
  record.id = std::move(id);
  return record;
}

}  // namespace

YParameterDescription YParameterDescription::MakeFloat(YString name, YString id, double minimum,
                                                       double maximum, double defaultValue) {
  YParameterDescription record = Make(YParameterKind::Float, std::move(name), std::move(id));
  record.number.minimum = minimum;
  record.number.maximum = maximum;
  record.number.defaultValue = record.number.latched = defaultValue;
  record.number.value = record.number.gliding = defaultValue;
  return record;
}

YParameterDescription YParameterDescription::MakeInteger(YString name, YString id, int32_t minimum,
                                                         int32_t maximum, int32_t defaultValue) {
  YParameterDescription record = Make(YParameterKind::Integer, std::move(name), std::move(id));
  record.integer.minimum = minimum;
  record.integer.maximum = maximum;
  record.integer.defaultValue = defaultValue;
  record.integer.value = record.integer.gliding = defaultValue;
  return record;
}

YParameterDescription YParameterDescription::MakeEnumeration(YString name, YString id,
                                                             std::span<const char* const> names,
                                                             int32_t defaultIndex) {
  YParameterDescription record = Make(YParameterKind::Enumeration, std::move(name), std::move(id));
  record.list.names = names;
  record.list.index = record.list.defaultIndex = defaultIndex;
  return record;
}

YParameterDescription YParameterDescription::MakeSwitch(YString name, YString id,
                                                        bool defaultValue) {
  YParameterDescription record = Make(YParameterKind::Switch, std::move(name), std::move(id));
  record.toggle.value = record.toggle.defaultValue = defaultValue;
  return record;
}

YParameterDescription YParameterDescription::MakeGroup(YString name) {
  return Make(YParameterKind::Group, std::move(name), {});
}

double YParameterDescription::GetNormalized() const {
  switch (kind) {
    case YParameterKind::Float:
      return NormalizeNumber(*this, number.value);
    case YParameterKind::Integer:
      return Fraction(integer.value, integer.minimum, integer.maximum);
    case YParameterKind::Enumeration:
      return Fraction(list.index, 0, double(list.names.size()) - 1);
    case YParameterKind::Switch:
      return IsOn() ? 1 : 0;
    case YParameterKind::Group:
      return group.on && *group.on ? 1 : 0;
    default:
      return 0;
  }
}

double YParameterDescription::GetNormalizedDefault() const {
  switch (kind) {
    case YParameterKind::Float:
      return NormalizeNumber(*this, number.defaultValue);
    case YParameterKind::Integer:
      return Fraction(integer.defaultValue, integer.minimum, integer.maximum);
    case YParameterKind::Enumeration:
      return Fraction(list.defaultIndex, 0, double(list.names.size()) - 1);
    case YParameterKind::Switch:
      return toggle.defaultValue ? 1 : 0;
    case YParameterKind::Group:
      return group.defaultValue ? 1 : 0;
    default:
      return 0;
  }
}

void YParameterDescription::SetNormalized(double x) {
  x = x > 0 ? std::min(x, 1.0) : 0;  // hosts ask for the text of any number, or of none
  switch (kind) {
    case YParameterKind::Float:
      number.value = DenormalizeNumber(*this, x);
      break;
    case YParameterKind::Integer:
      integer.value = DenormalizeInteger(*this, x);
      break;
    case YParameterKind::Enumeration: {
      const double count = double(list.names.size());
      list.index =
          static_cast<int32_t>(std::min(RoundHalfUp(count * x - 0.5), std::max(count - 1, 0.0)));
      break;
    }
    case YParameterKind::Switch:
      toggle.value = x >= 0.5;
      break;
    case YParameterKind::Group:
      if (group.on) *group.on = x >= 0.5;
      break;
    default:
      break;
  }
}

void YParameterDescription::SetGlidingNormalized(double x) {
  if (kind == YParameterKind::Float) number.gliding = DenormalizeNumber(*this, x);
  if (kind == YParameterKind::Integer) integer.gliding = DenormalizeInteger(*this, x);
}

YString YParameterDescription::GetText() const {
  if (text && kind != YParameterKind::Switch && kind != YParameterKind::Group) {
    YParameterDescription copy = *this;
    return text(copy, {});
  }
  switch (kind) {
    case YParameterKind::Float:
      return FormatNumber(*this, double(number.value), YString::FromDouble(number.value, 6));
    case YParameterKind::Integer:
      return FormatNumber(*this, int32_t(integer.value), YString::FromInteger(integer.value));
    case YParameterKind::Enumeration:
      return GetItemName(list.index);
    case YParameterKind::Switch:
    case YParameterKind::Group:
      return GetNormalized() > 0 ? YString("On") : YString("Off");
    default:
      return {};
  }
}

void YParameterDescription::SetText(const YString& typed) {
  if (text && kind != YParameterKind::Switch && kind != YParameterKind::Group) {
    // Without a word, the function would answer the value instead of reading one.
    if (!typed.IsEmpty()) text(*this, typed);
    return;
  }
  switch (kind) {
    case YParameterKind::Float:
      number.value = typed.ToDouble();
      break;
    case YParameterKind::Integer:
      integer.value = static_cast<int32_t>(typed.ToInteger());
      break;
    case YParameterKind::Enumeration:
      list.index = std::max(FindItem(typed), 0);
      break;
    case YParameterKind::Switch:
      toggle.value = ReadSwitch(typed);
      break;
    case YParameterKind::Group:
      if (group.on) *group.on = ReadSwitch(typed);
      break;
    default:
      break;
  }
}

YString YParameterDescription::GetItemName(int32_t index) const {
  const bool known = index >= 0 && index < static_cast<int32_t>(list.names.size());
  return known ? YString::FromCString(list.names[index]) : YString();
}

int32_t YParameterDescription::FindItem(const YString& itemName) const {
  for (size_t i = 0; i < list.names.size(); ++i) {
    if (GetItemName(static_cast<int32_t>(i)).EqualsNoCase(itemName)) return static_cast<int32_t>(i);
  }
  return -1;
}

YString YPercentValueText(YParameterDescription& record, const YString& text) {
  if (!text.IsEmpty()) {
    record.number.value = text.ToDouble() * 0.01;
    return {};
  }
  return YValuePercents::FormatFraction(record.number.value);
}
