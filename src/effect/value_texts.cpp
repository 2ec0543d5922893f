/*
 * Each function here works both ways: an empty text asks for the number as display text, while any
 * other text is read into `record.number.value` and answered with an empty string.
 */
#include "effect/value_texts.h"

#include <cmath>

#include "text/exception.h"
#include "values/unit_values.h"

namespace {

/// Lets a typed value of the kind `Value` write or read the number.
template <class Value>
YString TextThrough(YParameterDescription& record, const YString& text) {
  // The value object writes to this copy, so the record keeps its old number if reading the text
  // throws.
  double number = record.number.value;
  Value value(&number, record.number.minimum, record.number.maximum);
  if (text.IsEmpty()) return value.GetDisplayText();
  value.SetFromUserText(text);
  record.number.value = number;
  return {};
}

}  // namespace

YString WidthValueText(YParameterDescription& record, const YString& text) {
  constexpr double kMono = -1;
  const YString mono = Translate("Mono");
  if (text.EqualsNoCase(mono)) {
    record.number.value = kMono;
    return {};
  }
  // The lowest number has a word instead of a percentage.
  if (text.IsEmpty() && std::abs(record.number.value - kMono) < 1e-50) return mono;
  return YPercentValueText(record, text);
}

YString DelayValueText(YParameterDescription& record, const YString& text) {
  return TextThrough<YValueTimeMS>(record, text);
}

YString PanoramaValueText(YParameterDescription& record, const YString& text) {
  return TextThrough<YValuePan>(record, text);
}
