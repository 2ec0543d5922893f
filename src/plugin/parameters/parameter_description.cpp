/*
 * Builds parameter records with consistent starting values and translates between list items and
 * their names. Each factory takes a bare record from one helper and fills in only the part that
 * belongs to its kind; all else keeps its default until the caller changes it. The percent
 * function has the form that a record's `text` expects.
 */
#include "plugin/parameters/parameter_description.h"

#include <utility>

#include "values/unit_values.h"

namespace {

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
  // The glide starts where the value is, so `CurrentNumber` answers the same with or without the
  // gliding flag.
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
  // Only a view is kept: the array of names must outlive the record and its copies.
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
  // A group gets no identifier, and it has no switch until `group.on` points to one.
  return Make(YParameterKind::Group, std::move(name), {});
}

YString YParameterDescription::GetItemName(int32_t index) const {
  // A span does not check its index, so the -1 that `FindItem` may return has to stop here.
  const bool known = index >= 0 && index < static_cast<int32_t>(list.names.size());
  return known ? YString::FromCString(list.names[index]) : YString();
}

int32_t YParameterDescription::FindItem(const YString& itemName) const {
  for (size_t i = 0; i < list.names.size(); ++i) {
    // Case makes no difference, and the first of equal names wins.
    if (GetItemName(static_cast<int32_t>(i)).EqualsNoCase(itemName)) return static_cast<int32_t>(i);
  }
  return -1;
}

YString YPercentValueText(YParameterDescription& record, const YString& text) {
  if (!text.IsEmpty()) {
    // The range is not applied here: "50" writes 0.5, but "250" writes 2.5 whatever the maximum
    // is.
    record.number.value = text.ToDouble() * 0.01;
    return {};
  }
  return YValuePercents::FormatFraction(record.number.value);
}
