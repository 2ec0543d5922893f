/*
 * Holds what all values share above their virtual methods: the choice between a text function and
 * the class's own texts, and the conversion between positions and indexes.
 */
#include "values/value.h"

#include <algorithm>
#include <cmath>

YString YValue::GetDisplayText() {
  return textFunction ? textFunction(*this, {}) : FormatDisplayText();
}

bool YValue::SetFromUserText(const YString& text) {
  YString typed = text;
  typed.Trim();
  if (typed.IsEmpty()) return false;
  // The display rounds: a value that is only confirmed stays as exact as it was.
  if (text == GetDisplayText()) return true;
  bool changed = true;
  if (textFunction) {
    textFunction(*this, text);
  } else {
    changed = ParseUserText(text);
  }
  // Runs after either way of reading, so typed text can't leave the quantity outside its range.
  Validate();
  return changed;
}

bool YValue::StepPosition(int32_t count) {
  return SetPosition(std::clamp(GetPosition() + count * 0.001, 0.0, 1.0));
}

int32_t YValue::GetIndex() const {
  const int32_t last = std::max(GetCount() - 1, 0);
  // Rounds to the nearest choice: with 5 choices, 0.6 * 4 = 2.4 gives 2.
  return static_cast<int32_t>(std::floor(GetPosition() * last + 0.5));
}

double YValue::GetPositionOfIndex(int32_t index) const {
  const int32_t count = GetCount();
  return count > 1 ? static_cast<double>(index) / (count - 1) : 0;
}
