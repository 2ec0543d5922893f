#pragma once

#include "text/list.h"
#include "text/string.h"

/// Texts, often kept in the order of names: without regard to case and accents.
class YStringList : public YList<YString> {
 public:
  YStringList() = default;
  YStringList(std::initializer_list<YString> texts) { items_ = texts; }

  void Sort() { Sort(0, Count() - 1); }
  void Sort(int32_t first, int32_t last);
  /// Binary search in a sorted range; returns the index or -1.
  int32_t Find(const YString& text) const { return Find(0, Count() - 1, text); }
  int32_t Find(int32_t first, int32_t last, const YString& text) const;
  /// Inserts in front of the first text that is not smaller; returns the index.
  int32_t AddSorted(YString text);
  YString Join(const YString& separator) const;
  /// Cleans words split from a name: keeps letters and digits, joins a number to the word before it
  /// and drops what is empty then.
  void NormalizeWords();
};

/// Items in a list are sorted and found by a key that is a name. These work on any list whose
/// elements `key(element)` turns into a `YString`.
template <class List, class Key>
int32_t YFindByName(const List& list, int32_t first, int32_t last, const YString& name, Key key) {
  while (first <= last) {
    const int32_t middle = first + (last - first) / 2;
    const int32_t order = YString::CompareNoCaseNoAccents(key(list[middle]), name);
    if (order == 0) return middle;
    if (order > 0) {
      last = middle - 1;
    } else {
      first = middle + 1;
    }
  }
  return -1;
}

/// The place for a new element: in front of the first one whose name is not smaller.
template <class List, class Key>
int32_t YSortedPlace(const List& list, const YString& name, Key key) {
  int32_t place = 0;
  while (place < list.Count() && YString::CompareNoCaseNoAccents(key(list[place]), name) < 0)
    ++place;
  return place;
}
