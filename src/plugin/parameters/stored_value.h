#pragma once

#include <type_traits>

#include "io/xml/storable.h"

/// Stores or loads one attribute of the settings. The default isn't written, and what is missing
/// loads as the default.
template <class Value, class Variable>
void StoreValue(const YStoreContext& context, const YString& key, Variable& variable,
                Value defaultValue) {
  if (!context.store) {
    const YString* text = context.item.FindAttribute(key);
    if (!text) {
      variable = defaultValue;
    } else if constexpr (std::is_floating_point_v<Value>) {
      variable = text->ToDouble();
    } else {
      variable = static_cast<Value>(text->ToInteger());
    }
    return;
  }
  const Value value = variable;
  if (value == defaultValue) {
    context.item.RemoveAttribute(key);
  } else if constexpr (std::is_floating_point_v<Value>) {
    context.item.SetAttributeDouble(key, value);
  } else {
    context.item.SetAttributeInt(key, value);
  }
}
