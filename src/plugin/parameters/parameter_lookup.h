#pragma once

#include <cstdint>
#include <vector>

#include "text/string.h"

/// Finds parameters by the identifiers under which stored assignments name them, also as older
/// versions wrote them. Names are the same when they differ only in case or accents.
class YParameterLookup {
 public:
  explicit YParameterLookup(std::vector<YString> identifiers);

  /// The index of an identifier, or -1. An empty text names the first parameter.
  int32_t Find(const YString& id) const;
  /// The index of an older form of an identifier, or else of the one with the most words in common.
  /// 0 where there is none.
  int32_t FindOlder(const YString& name) const;

 private:
  struct Entry {
    YString name;
    int32_t index;
  };
  using Table = std::vector<Entry>;

  static Table Sort(Table table);
  static int32_t Search(const Table& table, const YString& name);

  std::vector<YString> identifiers_;
  Table current_;
  Table older_;
};

/// How alike two names are, by their words. The highest number stands for one that holds all words
/// of the other.
int32_t ScoreNameMatch(const YString& a, const YString& b);
