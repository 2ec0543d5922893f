/*
 * Keeps a number in a variable together with its range, default and steps, and converts it to and
 * from texts, XML attributes and positions from 0 to 1. What a user types passes through Tidy and
 * the display pattern, and then, like the steps, ends in Assign, which limits the number and tells
 * whether it changed. Load and LoadDefinition store what they read without limiting it; Validate
 * applies the range. Differences and sums are taken in Wide where T could overflow.
 */
#include "values/number_value.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <string_view>

#include "text/formatter.h"

namespace {

/// Finds the number in a text that was written with a pattern.
template <class T>
bool ReadFormatted(const YString& pattern, const YString& text, T& number) {
  // Single precision has no reader of its own.
  std::conditional_t<std::same_as<T, float>, double, T> read{};
  YFormatter reader(pattern, text);
  reader >> read;
  // The caller's number stays untouched unless exactly one value was read.
  if (reader.GetCount() != 1) return false;
  number = static_cast<T>(read);
  return true;
}

constexpr bool IsDigit(char16_t character) {
  return character >= u'0' && character <= u'9';
}

/// Whether a number stands at the start: one sign at most, then one point at most, then a digit.
bool StartsWithNumber(const YString& text) {
  int32_t i = text[0] == u'-' || text[0] == u'+';
  if (text[i] == u'.') ++i;
  return IsDigit(text[i]);
}

/// Writes a number as it is read here. People type "1 000 Hz" and "+ 3", half of the world writes
/// 2.5 as 2,5, and web pages have a minus, a dash and blanks of their own.
YString Tidy(const YString& text) {
  constexpr std::u16string_view kMinuses = u"-\u2212\u2013", kBlanks = u" \t\u00A0\u2009\u202F";
  YString typed;
  for (int32_t i = 0; i < text.Length(); ++i) {
    // An empty result counts as ending in a plus, so blanks at the start are dropped like those
    // after a sign.
    const char16_t last = typed.IsEmpty() ? u'+' : typed[typed.Length() - 1];
    const bool isInside = IsDigit(text[i + 1]);
    if (kBlanks.find(text[i]) != kBlanks.npos) {
      // In "1 000 Hz" the first blank stands between digits and goes, while the second is kept:
      // "1000 Hz".
      const bool isGap = last == u'+' || last == u'-' || (IsDigit(last) && isInside);
      if (!isGap) typed += u' ';
    } else if (kMinuses.find(text[i]) != kMinuses.npos) {
      typed += u'-';
    } else {
      // Only a comma in front of a digit becomes a point, so "2,5" turns into "2.5" and a comma
      // between words stays.
      typed += text[i] == u',' && isInside ? u'.' : text[i];
    }
  }
  // "+ 3" has become "+3" by now and ends as "3"; a plus in front of a word is kept.
  return typed[0] == u'+' && StartsWithNumber(typed) ? typed.Mid(1) : typed;
}

}  // namespace

template <class T>
YValueNumber<T>::YValueNumber(YVariableRef<T> ref, T min, T max)
    : variable(ref), minimum(min), maximum(max) {
  YValueNumber::Validate();
  defaultValue = variable.Get();
  // The difference is taken in double because it may not fit in T. A range from 0 to 20000 gives
  // 20; integers from 0 to 127 give 0.127, which is cut to 0 and then raised to 1.
  increment = static_cast<T>((static_cast<double>(max) - static_cast<double>(min)) * 0.001);
  if (kInteger ? increment < 1 : !(increment > 0)) increment = 1;
  maxIncrement = increment * 10;
}

template <class T>
T YValueNumber<T>::ReadPlain(const YString& text) {
  if constexpr (kInteger) {
    return static_cast<T>(text.ToInteger());
  } else {
    return static_cast<T>(text.ToDouble());
  }
}

template <class T>
bool YValueNumber<T>::ReadNumber(const YXMLItem& item, const YString& key, T& number) {
  const YString* const text = item.FindAttribute(key);
  if (!text) return false;
  const T read = ReadPlain(*text);
  if constexpr (!kInteger) {
    const bool hasSign = (*text)[0] == u'-' || (*text)[0] == u'+';
    // Three characters after the sign are enough to refuse "nan", "-inf" and "infinity". A refused
    // text leaves the number as it was.
    const YString word = text->Mid(hasSign, 3);
    if (!std::isfinite(read) || word.EqualsNoCase("nan") || word.EqualsNoCase("inf")) return false;
  }
  number = read;
  return true;
}

template <class T>
YString YValueNumber<T>::GetText() const {
  if constexpr (kInteger) {
    return YString::FromInteger(variable.Get());
  } else {
    return YString::FromDouble(variable.Get(), 6);
  }
}

template <class T>
bool YValueNumber<T>::Store(YXMLItem& item) const {
  if constexpr (std::same_as<T, double>) {
    item.SetAttribute(name, YString::FromDouble(variable.Get(), 12));
    return true;
  } else {
    return YValue::Store(item);
  }
}

// A missing attribute brings back the default, but one without a readable number leaves the
// variable alone. The pattern is a bare "{0}", so stored texts do not depend on the display
// format.
template <class T>
void YValueNumber<T>::Load(const YXMLItem& item) {
  const YString* const text = item.FindAttribute(name);
  T number{};
  if (!text) {
    SetDefault();
  } else if (ReadFormatted("{0}", *text, number)) {
    variable.Set(number);
  }
}

template <class T>
void YValueNumber<T>::LoadDefinition(const YXMLItem& item) {
  const auto read = [&](const YString& key, T& number) { return ReadNumber(item, key, number); };
  if (const YString* const id = item.FindAttribute("id")) name = *id;
  // The limits are read into copies so that they are taken together or not at all. For doubles
  // from -1e308 to 1e308 the difference is infinite, and the old range stays.
  T low = minimum;
  T high = maximum;
  read("min", low);
  read("max", high);
  // Every position is a part of the range.
  if (kInteger || std::isfinite(high - low)) {
    minimum = low;
    maximum = high;
  }
  const bool hasDefault = read("default", defaultValue);
  // The default goes into the variable first, and a "value" attribute then replaces it. Without a
  // default, that value serves as both.
  if (hasDefault) variable.Set(defaultValue);
  T value{};
  if (read("value", value)) {
    variable.Set(value);
    if (!hasDefault) defaultValue = value;
  }
  read("inc", increment);
  // Without a limit of its own, the longest step is raised to at least the normal one; otherwise
  // it would cut a large "inc" short.
  if (!read("maxinc", maxIncrement)) maxIncrement = std::max(maxIncrement, increment);
  if (const YString* const pattern = item.FindAttribute("format")) format = *pattern;
}

template <class T>
const YCharFilter& YValueNumber<T>::GetKind() const {
  return kInteger ? YCharFilter::Integer() : YCharFilter::Float();
}

template <class T>
YString YValueNumber<T>::Format(T number) const {
  return YFormat(format, number);
}

template <class T>
bool YValueNumber<T>::Read(const YString& text, T& number) const {
  return ReadFormatted(format, text, number);
}

// False covers a text that cannot be read, a word that does not count and a number that changes
// nothing.
template <class T>
bool YValueNumber<T>::ParseUserText(const YString& text) {
  const YString typed = Tidy(text);
  T number{};
  if (!Read(typed, number)) return false;
  // Words count when the value shows the same: "center" is a place, and "loud" is none.
  if (!StartsWithNumber(typed) && !Format(number).EqualsNoCase(typed)) return false;
  return Assign(number);
}

template <class T>
bool YValueNumber<T>::Assign(Wide number) {
  if constexpr (kInteger) {
    using Limits = std::numeric_limits<T>;
    // Limited before the cast: 40000 cast to int16_t would become -25536 and land at the wrong end
    // of the range.
    number = std::clamp<Wide>(number, Limits::min(), Limits::max());
  }
  // Whoever reads the variable meanwhile never finds a number outside the range.
  const T limited = Limit(static_cast<T>(number));
  const T old = variable.Get();
  variable.Set(limited);
  return limited != old;
}

template <class T>
void YValueNumber<T>::Validate() {
  const T old = variable.Get();
  const T limited = Limit(old);
  if (limited != old) variable.Set(limited);
}

template <class T>
T YValueNumber<T>::Limit(T number) const {
  // The order matters to a range that is the wrong way round: such a value stays at its minimum.
  if (number > maximum) number = maximum;
  // With minimum 10 and maximum 0, the number 5 first becomes 0 and then 10.
  if (number < minimum) number = minimum;
  return number;
}

template <class T>
void YValueNumber<T>::SetSteps(T fine, T coarse) {
  const T small = static_cast<T>((maximum - minimum) * 0.01);
  // A fine step is at most a hundredth of the range. From 0 to 100, steps of 5 and 20 become 1 and
  // 10, while 1 and 20 stay as they are.
  increment = std::min(fine, small);
  maxIncrement = small < fine ? small * 10 : coarse;
}

template <class T>
bool YValueNumber<T>::Step(int32_t count, int32_t level) {
  // Each level doubles the step up to maxIncrement: with 1 and 10, level 3 gives 8 and level 4
  // gives 10 instead of 16. Working in double keeps the doubling from overflowing T.
  const T longer = static_cast<T>(std::min(std::ldexp(static_cast<double>(increment), level),
                                           static_cast<double>(maxIncrement)));
  return Assign(static_cast<Wide>(variable.Get()) + static_cast<Wide>(longer) * count);
}

template <class T>
bool YValueNumber<T>::StepFine(int32_t count) {
  // Integers take a quarter of the count but at least one step: 10 gives 2, -3 gives -1, and 0
  // stays 0.
  if constexpr (kInteger) {
    // A hand needs a few pixels to the next integer.
    if (count != 0) count = std::max(std::abs(count) / 4, 1) * (count < 0 ? -1 : 1);
  }
  return Assign(static_cast<Wide>(variable.Get()) + static_cast<Wide>(increment) * count);
}

template <class T>
double YValueNumber<T>::Locate(T number, T minimum, T maximum) {
  // Equal limits would divide by zero below.
  if (maximum == minimum) return 0;
  const double range = static_cast<double>(static_cast<Wide>(maximum) - minimum);
  const double way = static_cast<double>(static_cast<Wide>(number) - minimum);
  return std::clamp(way / range, 0.0, 1.0);
}

template <class T>
T YValueNumber<T>::GetAt(double position) const {
  const Wide range = static_cast<Wide>(maximum) - minimum;
  if constexpr (kInteger) {
    // Rounds the distance from the minimum, not the number itself, so negative ranges round alike:
    // from -10 to 10, position 0.5 gives 10.5, cut to 10, and the result is 0.
    return static_cast<T>(minimum + static_cast<Wide>(static_cast<double>(range) * position + 0.5));
  } else {
    return minimum + static_cast<T>(position) * range;
  }
}

template <class T>
int32_t YValueNumber<T>::GetCount() const {
  if constexpr (kInteger) {
    const Wide count = static_cast<Wide>(maximum) - minimum + 1;
    // A range over every int32_t has 4294967296 numbers, more than the result can hold, so the
    // count stops at 2147483647. A reversed range gives 0.
    return static_cast<int32_t>(std::clamp<Wide>(count, 0, std::numeric_limits<int32_t>::max()));
  } else {
    return 0;
  }
}

// The member templates are defined in this source file, so other files can link only against the
// types instantiated here.
template class YValueNumber<double>;
template class YValueNumber<float>;
template class YValueNumber<int16_t>;
template class YValueNumber<int32_t>;
template class YValueNumber<int64_t>;
