#include "values/number_value.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "text/formatter.h"

namespace {

/// Finds the number in a text that was written with a pattern.
template <class T>
bool ReadFormatted(const YString& pattern, const YString& text, T& number) {
  // Single precision has no reader of its own.
  std::conditional_t<std::same_as<T, float>, double, T> read{};
  YFormatter reader(pattern, text);
  reader >> read;
  if (reader.GetCount() != 1) return false;
  number = static_cast<T>(read);
  return true;
}

}  // namespace

template <class T>
YValueNumber<T>::YValueNumber(YVariableRef<T> ref, T min, T max)
    : variable(ref), minimum(min), maximum(max) {
  YValueNumber::Validate();
  defaultValue = variable.Get();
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
  if (hasDefault) variable.Set(defaultValue);
  T value{};
  if (read("value", value)) {
    variable.Set(value);
    if (!hasDefault) defaultValue = value;
  }
  read("inc", increment);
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

template <class T>
bool YValueNumber<T>::ParseUserText(const YString& text) {
  T number{};
  return Read(text, number) && Assign(number);
}

template <class T>
bool YValueNumber<T>::Assign(Wide number) {
  if constexpr (kInteger) {
    using Limits = std::numeric_limits<T>;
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
  if (number < minimum) number = minimum;
  return number;
}

template <class T>
void YValueNumber<T>::SetSteps(T fine, T coarse) {
  const T small = static_cast<T>((maximum - minimum) * 0.01);
  increment = std::min(fine, small);
  maxIncrement = small < fine ? small * 10 : coarse;
}

template <class T>
bool YValueNumber<T>::Step(int32_t count, int32_t level) {
  const T longer = static_cast<T>(std::min(std::ldexp(static_cast<double>(increment), level),
                                           static_cast<double>(maxIncrement)));
  return Assign(static_cast<Wide>(variable.Get()) + static_cast<Wide>(longer) * count);
}

template <class T>
bool YValueNumber<T>::StepFine(int32_t count) {
  if constexpr (kInteger) {
    // A hand needs a few pixels to the next integer.
    if (count != 0) count = std::max(std::abs(count) / 4, 1) * (count < 0 ? -1 : 1);
  }
  return Assign(static_cast<Wide>(variable.Get()) + static_cast<Wide>(increment) * count);
}

template <class T>
double YValueNumber<T>::Locate(T number, T minimum, T maximum) {
  if (maximum == minimum) return 0;
  const double range = static_cast<double>(static_cast<Wide>(maximum) - minimum);
  const double way = static_cast<double>(static_cast<Wide>(number) - minimum);
  return std::clamp(way / range, 0.0, 1.0);
}

template <class T>
T YValueNumber<T>::GetAt(double position) const {
  const Wide range = static_cast<Wide>(maximum) - minimum;
  if constexpr (kInteger) {
    return static_cast<T>(minimum + static_cast<Wide>(static_cast<double>(range) * position + 0.5));
  } else {
    return minimum + static_cast<T>(position) * range;
  }
}

template <class T>
int32_t YValueNumber<T>::GetCount() const {
  if constexpr (kInteger) {
    const Wide count = static_cast<Wide>(maximum) - minimum + 1;
    return static_cast<int32_t>(std::clamp<Wide>(count, 0, std::numeric_limits<int32_t>::max()));
  } else {
    return 0;
  }
}

template class YValueNumber<double>;
template class YValueNumber<float>;
template class YValueNumber<int16_t>;
template class YValueNumber<int32_t>;
template class YValueNumber<int64_t>;
