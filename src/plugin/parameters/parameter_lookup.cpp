/*
 * Turns stored parameter names into indices by binary search in two sorted tables, one of the
 * present identifiers and one of their older spellings. Only an older name that is in neither
 * spelling of the second table, with or without its band, is compared word by word with the
 * identifiers, which stay in index order for that.
 */
#include "plugin/parameters/parameter_lookup.h"

#include <algorithm>
#include <limits>

#include "text/string_list.h"

namespace {

/// Identifiers of older versions had blanks between their parts.
YString ToOlderForm(YString id) {
  // This has to come first, as the next step removes the dashes it looks for. "Tone - Shape -
  // Shape" becomes "Tone Shape", not "Tone Shape Shape".
  id.Replace("- Shape - Shape", "Shape");
  id.Replace(" - ", " ");
  return id;
}

/// Still older ones had some words in parentheses behind the word that they now stand in front of:
/// "Width (Bass)" is "Bass Width".
YString MoveParentheses(YString name) {
  // In "Low Width (Bass)" the search runs back from the blank before the parenthesis to the "W", a
  // capital behind a blank. " (Bass)" is cut out and "Bass " goes in there, which gives "Low Bass
  // Width". Each round uses up one closing parenthesis, so the loop ends.
  for (;;) {
    const int32_t open = name.FindChar(u'(');
    const int32_t close = open < 0 ? -1 : name.FindChar(u')', open);
    if (close < 0) return name;
    int32_t word = std::max(open - 1, 0);
    while (word > 0 && !(name[word - 1] <= u' ' && name[word] >= u'A' && name[word] <= u'Z')) {
      --word;
    }
    const YString inner = name.Mid(open + 1, close - open - 1);
    const int32_t start = std::max(open - 1, 0);
    name.Remove(start, close - start + 1);
    name.Insert(std::min(word, name.Length()), inner + " ");
  }
}

}  // namespace

YParameterLookup::YParameterLookup(std::vector<YString> identifiers)
    : identifiers_(std::move(identifiers)) {
  for (int32_t i = 0; i < static_cast<int32_t>(identifiers_.size()); ++i) {
    current_.push_back({identifiers_[i], i});
    older_.push_back({ToOlderForm(identifiers_[i]), i});
  }
  current_ = Sort(std::move(current_));
  older_ = Sort(std::move(older_));
}

YParameterLookup::Table YParameterLookup::Sort(Table table) {
  // `Search` relies on this same comparison. A stable sort keeps equal names in index order, so
  // the lowest index is the one found.
  std::stable_sort(table.begin(), table.end(), [](const Entry& a, const Entry& b) {
    return YString::CompareNoCaseNoAccents(a.name, b.name) < 0;
  });
  return table;
}

int32_t YParameterLookup::Search(const Table& table, const YString& name) {
  const auto place = std::lower_bound(table.begin(), table.end(), name,
                                      [](const Entry& entry, const YString& key) {
                                        return YString::CompareNoCaseNoAccents(entry.name, key) < 0;
                                      });
  // The place found is merely the first entry not below the name, so it may hold another name or
  // be the end.
  return place != table.end() && place->name.EqualsNoCase(name) ? place->index : -1;
}

int32_t YParameterLookup::Find(const YString& id) const {
  // This answers 0 even when the table is empty.
  if (id.IsEmpty()) return 0;
  const int32_t index = Search(current_, id);
  // The first band's parameters once had no number.
  return index >= 0 ? index : Search(current_, "Band 1 " + id);
}

int32_t YParameterLookup::FindOlder(const YString& name) const {
  // No identifier ever came near that, and comparing thousands of words holds up the host.
  constexpr int32_t kLongest = 100;
  if (name.Length() > kLongest) return 0;
  const YString older = MoveParentheses(name);
  int32_t index = Search(older_, older);
  if (index < 0) index = Search(older_, "Band 1 " + older);
  if (index >= 0) return index;

  index = 0;
  int32_t best = 0;
  for (int32_t i = 1; i < static_cast<int32_t>(identifiers_.size()); ++i) {
    const int32_t score = ScoreNameMatch(older, identifiers_[i]);
    if (score <= best) continue;
    index = i;
    best = score;
  }
  return index;
}

int32_t ScoreNameMatch(const YString& a, const YString& b) {
  YStringList wordsA, wordsB;
  a.Split(u' ', wordsA);
  b.Split(u' ', wordsB);

  const auto common = std::count_if(wordsA.begin(), wordsA.end(), [&](const YString& word) {
    return std::any_of(wordsB.begin(), wordsB.end(), [&](const YString& other) {
      return YString::CompareNoAccents(word, other) == 0;
    });
  });
  // When this many words are shared, their order no longer matters, and the highest number beats
  // any sum of runs.
  if (common >= std::min(wordsA.Count(), wordsB.Count())) {
    return std::numeric_limits<int32_t>::max();
  }

  // Words that follow each other in both count by the square of their number.
  int32_t score = 0;
  // "Low Band Gain X" against "Low Band Gain Y" scores 9 for the run of three, then 4 and 1 for
  // the shorter runs that start at its second and third word, 14 in all. Against "Gain Band Low Y"
  // it scores only 3.
  for (int32_t i = 0; i < wordsA.Count(); ++i) {
    for (int32_t j = 0; j < wordsB.Count();) {
      int32_t run = 0;
      while (i + run < wordsA.Count() && j + run < wordsB.Count() &&
             wordsA[i + run].EqualsNoCase(wordsB[j + run])) {
        ++run;
      }
      score += run * run;
      // A run is skipped as a whole, and without one the search still has to move on by a word.
      j += std::max(run, 1);
    }
  }
  return score;
}
