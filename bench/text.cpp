// The text type beside ICU's UnicodeString: each line of one is followed by the other's.
// pkg: icu-uc
#include <benchmark/benchmark.h>
#include <unicode/unistr.h>

#include <string>
#include <vector>

#include "text/string.h"

namespace {

using icu::UnicodeString;

/// `length` characters of ordinary names, different for each `salt`.
std::u16string Sample(int64_t length, char16_t salt = u'a') {
  std::u16string text;
  while (static_cast<int64_t>(text.size()) < length) text += u"Cross-over frequency ";
  text.resize(static_cast<size_t>(length));
  if (length > 0) text.back() = salt;
  return text;
}

template <class Text>
Text Make(const std::u16string& text) {
  if constexpr (std::is_same_v<Text, YString>) {
    return YString::FromWide(text);
  } else {
    return Text(text.data(), static_cast<int32_t>(text.size()));
  }
}

template <class Text>
void Copy(benchmark::State& state) {
  const Text text = Make<Text>(Sample(state.range(0)));
  for (auto _ : state) {
    Text copy = text;
    benchmark::DoNotOptimize(copy);
  }
}

/// What happens to most texts of the program: a literal is passed by value.
template <class Text>
void CopyLiteral(benchmark::State& state) {
  for (auto _ : state) {
    if constexpr (std::is_same_v<Text, YString>) {
      Text text = "Cross-over frequency";
      benchmark::DoNotOptimize(text);
    } else {
      Text text = u"Cross-over frequency";
      benchmark::DoNotOptimize(text);
    }
  }
}

template <class Text>
void Equal(benchmark::State& state) {
  const Text left = Make<Text>(Sample(state.range(0)));
  const Text right = Make<Text>(Sample(state.range(0)));
  for (auto _ : state) {
    bool equal = left == right;
    benchmark::DoNotOptimize(equal);
  }
}

/// Names differ in case and are the same; this is how attributes and parameters are found.
template <class Text>
void CompareNames(benchmark::State& state) {
  const Text left = Make<Text>(Sample(state.range(0), u'a'));
  const Text right = Make<Text>(Sample(state.range(0), u'A'));
  for (auto _ : state) {
    int order;
    if constexpr (std::is_same_v<Text, YString>) {
      order = YString::CompareNoCaseNoAccents(left, right);
    } else {
      order = left.caseCompare(right, 0);
    }
    benchmark::DoNotOptimize(order);
  }
}

template <class Text>
void AppendCharacters(benchmark::State& state) {
  for (auto _ : state) {
    Text text;
    for (int64_t i = 0; i < state.range(0); ++i) text += static_cast<char16_t>(u'a' + i % 26);
    benchmark::DoNotOptimize(text);
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

template <class Text>
void AppendTexts(benchmark::State& state) {
  const Text piece = Make<Text>(Sample(state.range(0)));
  for (auto _ : state) {
    Text text;
    for (int i = 0; i < 100; ++i) text += piece;
    benchmark::DoNotOptimize(text);
  }
  state.SetItemsProcessed(state.iterations() * 100);
}

template <class Text>
void Concatenate(benchmark::State& state) {
  const Text first = Make<Text>(Sample(state.range(0)));
  const Text second = Make<Text>(Sample(state.range(0)));
  for (auto _ : state) {
    Text text = first + second;
    benchmark::DoNotOptimize(text);
  }
}

#define BESIDE_ICU(operation, ...)           \
  BENCHMARK(operation<YString>) __VA_ARGS__; \
  BENCHMARK(operation<UnicodeString>) __VA_ARGS__

BESIDE_ICU(Copy, ->Arg(8)->Arg(20)->Arg(200));
BESIDE_ICU(CopyLiteral);
BESIDE_ICU(Equal, ->Arg(8)->Arg(20)->Arg(200));
BESIDE_ICU(CompareNames, ->Arg(8)->Arg(20)->Arg(200));
BESIDE_ICU(AppendCharacters, ->Arg(10)->Arg(1000));
BESIDE_ICU(AppendTexts, ->Arg(8)->Arg(200));
BESIDE_ICU(Concatenate, ->Arg(8)->Arg(200));

}  // namespace
