/*
 * Orders, searches, joins and cleans texts, with one comparison behind Sort, Find and AddSorted so
 * that each can rely on the order the others leave.
 */
#include "text/string_list.h"

#include <algorithm>
#include <functional>

#include "text/char_filter.h"

void YStringList::Sort(int32_t first, int32_t last) {
  // For an empty list Sort() passes 0 and -1, which ends here.
  if (last <= first) return;
  std::sort(
      items_.begin() + first, items_.begin() + last + 1,
      [](const YString& a, const YString& b) { return YString::CompareNoCaseNoAccents(a, b) < 0; });
}

int32_t YStringList::Find(int32_t first, int32_t last, const YString& text) const {
  return YFindByName(*this, first, last, text, std::identity());
}

int32_t YStringList::AddSorted(YString text) {
  const int32_t place = YSortedPlace(*this, text, std::identity());
  return InsertAt(place, std::move(text));
}

YString YStringList::Join(const YString& separator) const {
  YString result;
  for (int32_t i = 0; i < Count(); ++i) {
    if (i > 0) result += separator;
    result += (*this)[i];
  }
  return result;
}

void YStringList::NormalizeWords() {
  std::vector<YString> words;
  for (const YString& item : items_) {
    YString word;
    bool isNumber = true;
    for (int32_t i = 0; i < item.Length(); ++i) {
      if (!YCharFilter::AlphaStrict().Accepts(item[i])) continue;
      word += item[i];
      isNumber = isNumber && item[i] >= u'0' && item[i] <= u'9';
    }
    // A word left empty still counts as a number and would add a bare blank to the word before it.
    if (word.IsEmpty()) continue;
    // The items "Saw" and "2" become "Saw 2"; a number that comes first stays a word of its own.
    if (isNumber && !words.empty()) {
      words.back() += YString(" ") + word;
    } else {
      words.push_back(std::move(word));
    }
  }
  items_ = std::move(words);
}
