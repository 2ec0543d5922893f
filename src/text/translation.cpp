/*
 * Maps a pair of text and context to its translation, through one process-wide dictionary pointer
 * that Translate reads and Install replaces.
 */
#include "text/translation.h"

#include <atomic>

namespace {
/// Threads may still translate when the library, or the whole process, ends.
constinit std::atomic<const YTranslationDictionary*> installed = nullptr;
}  // namespace

YString Translate(const YString& text, const YString& context) {
  const YTranslationDictionary* const dictionary = installed;
  return dictionary ? dictionary->Lookup(text, context) : text;
}

void YTranslationDictionary::Add(const YString& text, const YString& context,
                                 const YString& translation) {
  // A pair that differs from an earlier one only in case or accents replaces its translation; the
  // key keeps its first spelling.
  translations_.insert_or_assign({text, context}, translation);
}

YString YTranslationDictionary::Lookup(const YString& text, const YString& context) const {
  const auto found = translations_.find({text, context});
  return found != translations_.end() ? found->second : text;
}

void YTranslationDictionary::Install(
    std::unique_ptr<const YTranslationDictionary> dictionary) noexcept {
  // The new dictionary is in place before the old one goes, but a Translate still using the old
  // pointer would read freed memory.
  delete installed.exchange(dictionary.release());
}

bool YTranslationDictionary::Order::operator()(const Key& left, const Key& right) const noexcept {
  const int32_t order = YString::CompareNoCaseNoAccents(left.first, right.first);
  return order < 0 ||
         (order == 0 && YString::CompareNoCaseNoAccents(left.second, right.second) < 0);
}
