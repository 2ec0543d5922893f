#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <limits>
#include <span>
#include <type_traits>

#include "core/object.h"
#include "core/shared_value.h"
#include "io/xml/xml_item.h"
#include "text/enum_identifiers.h"

/// Which way a store-or-load function moves the state. One function over one list of keys serves
/// both directions, so they can't drift apart.
struct YStoreContext {
  bool store;  // into the item; false reads from it
  YXMLItem& item;
};
inline YStoreContext Saving(YXMLItem& item) {
  return {true, item};
}
inline YStoreContext Loading(YXMLItem& item) {
  return {false, item};
}

/// Something that stores itself as one attribute of an element, such as a typed value.
class YStorable : public YObject {
 public:
  virtual YString GetText() const { return {}; }
  virtual void SetText(const YString&) {}
  /// Returns whether the object has changed.
  virtual bool SetDefault() { return false; }

  /// Returns whether anything was written.
  virtual bool Store(YXMLItem& item) const;
  /// Takes the default when the attribute is missing.
  virtual void Load(const YXMLItem& item);

  /// One field as an attribute. What holds the default is left out, and a missing attribute loads
  /// as the default. So does a number too large to be one.
  static void StoreNumber(const YStoreContext& context, const YString& key, double& value,
                          double defaultValue = 0);
  /// Small integers keep the low bits of what is stored.
  template <class Integer>
  static void StoreInteger(const YStoreContext& context, const YString& key, Integer& value,
                           Integer defaultValue = {}) {
    if (context.store) {
      StoreText(context.item, key, value != defaultValue, YString::FromInteger(value));
    } else if (const YString* text = context.item.FindAttribute(key)) {
      using Stored = std::conditional_t<std::is_same_v<Integer, bool>, uint8_t, Integer>;
      value = static_cast<Integer>(static_cast<Stored>(text->ToInteger()));
    } else {
      value = defaultValue;
    }
  }
  /// The same for what several threads use.
  template <class Integer>
  static void StoreInteger(const YStoreContext& context, const YString& key,
                           YShared<Integer>& value,
                           std::type_identity_t<Integer> defaultValue = {}) {
    Integer plain = value;
    StoreInteger(context, key, plain, defaultValue);
    if (!context.store) value = plain;
  }
  /// A text that names no value loads as the first one.
  template <class Enum>
  static void StoreIdentifier(const YStoreContext& context, const YString& key, Enum& value,
                              Enum defaultValue = {}) {
    if (context.store) {
      StoreText(context.item, key, value != defaultValue, YGetIdentifier(value));
    } else {
      const YString* text = context.item.FindAttribute(key);
      value = text ? YParseIdentifier<Enum>(*text) : defaultValue;
    }
  }

  /// An integer that is always written. A missing attribute leaves it as it is, and so does a
  /// number outside the limits: such integers pick entries and size buffers.
  template <std::integral Integer>
  static void StoreAlways(const YStoreContext& context, const YString& key, Integer& value,
                          int64_t low = std::numeric_limits<Integer>::min(),
                          int64_t high = std::numeric_limits<Integer>::max()) {
    if (context.store) {
      context.item.SetAttribute(key, YString::FromInteger(value));
    } else if (const YString* text = context.item.FindAttribute(key)) {
      const int64_t stored = text->ToInteger();
      if (low <= stored && stored <= high) value = static_cast<Integer>(stored);
    }
  }

  template <class Value>
  static void StoreAlways(const YStoreContext& context, const YString& key, YShared<Value>& value) {
    Value plain = value;
    StoreAlways(context, key, plain);
    if (!context.store) value = plain;
  }
  /// The same for a text, and for an identifier. One that names no value loads as the first one.
  static void StoreAlways(const YStoreContext& context, const YString& key, YString& value);
  template <class Enum>
  requires std::is_enum_v<Enum>
  static void StoreAlways(const YStoreContext& context, const YString& key, Enum& value) {
    if (context.store) {
      context.item.SetAttribute(key, YGetIdentifier(value));
    } else if (const YString* text = context.item.FindAttribute(key)) {
      value = YParseIdentifier<Enum>(*text);
    }
  }

  /// Arrays are stored as numbered attributes: prefix "Item" and first index 1 give "Item1",
  /// "Item2" and so on. Documents of older versions hold a child element with the attribute "value"
  /// in place of each attribute; they load too.

  /// The text of one entry in either form, or null.
  static const YString* FindEntry(const YXMLItem& item, const YString& key);

  /// Flags and small integers. An entry that is as true or as false as the default is left out, and
  /// loads as the default.
  static void StoreIntArray(const YStoreContext& context, std::span<int8_t> values,
                            const YString& prefix, int32_t firstIndex, int8_t defaultValue);
  /// A missing entry loads as 0.
  static void StoreDoubleArray(const YStoreContext& context, std::span<float> values,
                               const YString& prefix, int32_t firstIndex);
  static void StoreItemArray(const YStoreContext& context, std::span<float, 32> values,
                             const YString& prefix, int32_t firstIndex) {
    StoreDoubleArray(context, values, prefix, firstIndex);
  }

  /// The name of the attribute.
  YString name = "value";

 private:
  static void StoreText(YXMLItem& item, const YString& key, bool isNeeded, YString text);
};
