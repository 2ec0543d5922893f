#include "io/xml/storable.h"

#include <cmath>

namespace {
YString KeyFor(const YString& prefix, int32_t firstIndex, size_t i) {
  return prefix + YString::FromInteger(firstIndex + static_cast<int64_t>(i));
}

}  // namespace

const YString* YStorable::FindEntry(const YXMLItem& item, const YString& key) {
  const YXMLItem* older = item.FindSubItem(key);
  return older ? &older->GetRequiredAttribute("value") : item.FindAttribute(key);
}

bool YStorable::Store(YXMLItem& item) const {
  item.SetAttribute(name, GetText());
  return true;
}

void YStorable::Load(const YXMLItem& item) {
  if (const YString* text = item.FindAttribute(name)) {
    SetText(*text);
  } else {
    SetDefault();
  }
}

void YStorable::StoreText(YXMLItem& item, const YString& key, bool isNeeded, YString text) {
  if (isNeeded) {
    item.SetAttribute(key, std::move(text));
  } else {
    item.RemoveAttribute(key);
  }
}

void YStorable::StoreNumber(const YStoreContext& context, const YString& key, double& value,
                            double defaultValue) {
  if (context.store) {
    StoreText(context.item, key, std::abs(value - defaultValue) >= 1e-50,
              YString::FromDouble(value, 12));
    return;
  }
  const YString* text = context.item.FindAttribute(key);
  value = text ? text->ToDouble() : defaultValue;
  if (!std::isfinite(value)) value = defaultValue;
}

void YStorable::StoreAlways(const YStoreContext& context, const YString& key, YString& value) {
  if (context.store) {
    context.item.SetAttribute(key, value);
  } else if (const YString* text = context.item.FindAttribute(key)) {
    value = *text;
  }
}

void YStorable::StoreIntArray(const YStoreContext& context, std::span<int8_t> values,
                              const YString& prefix, int32_t firstIndex, int8_t defaultValue) {
  for (size_t i = 0; i < values.size(); ++i) {
    const YString key = KeyFor(prefix, firstIndex, i);
    if (!context.store) {
      const YString* text = FindEntry(context.item, key);
      values[i] = text ? static_cast<int8_t>(text->ToInteger()) : defaultValue;
    } else if ((values[i] != 0) == (defaultValue != 0)) {
      context.item.RemoveAttribute(key);
    } else {
      context.item.SetAttributeInt(key, values[i]);
    }
  }
}

void YStorable::StoreDoubleArray(const YStoreContext& context, std::span<float> values,
                                 const YString& prefix, int32_t firstIndex) {
  for (size_t i = 0; i < values.size(); ++i) {
    const YString key = KeyFor(prefix, firstIndex, i);
    if (context.store) {
      context.item.SetAttribute(key, YString::FromDouble(values[i], 6));
    } else {
      const YString* text = FindEntry(context.item, key);
      values[i] = text ? static_cast<float>(text->ToDouble()) : 0;
    }
  }
}
