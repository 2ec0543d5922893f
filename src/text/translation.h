#pragma once

#include <map>
#include <memory>
#include <utility>

#include "text/string.h"

/// Every text that a user may read passes through here. Returns it unchanged while no dictionary is
/// installed, or when the dictionary lacks it. `context` tells equal texts apart.
YString Translate(const YString& text, const YString& context = {});
/// The same for texts that stand in tables.
inline YString TranslateLiteral(const char* text) {
  return Translate(YString::FromLiteral(text));
}

/// The texts of one language, found regardless of case and accents.
class YTranslationDictionary {
 public:
  void Add(const YString& text, const YString& context, const YString& translation);
  YString Lookup(const YString& text, const YString& context) const;

  /// Makes `Translate` use a dictionary; null ends that. Nobody may translate meanwhile.
  static void Install(std::unique_ptr<const YTranslationDictionary> dictionary) noexcept;

 private:
  using Key = std::pair<YString, YString>;
  struct Order {
    bool operator()(const Key& left, const Key& right) const noexcept;
  };
  std::map<Key, YString, Order> translations_;
};
