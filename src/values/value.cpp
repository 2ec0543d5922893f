#include "values/value.h"

#include <algorithm>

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
  Validate();
  return changed;
}

bool YValue::StepPosition(int32_t count) {
  return SetPosition(std::clamp(GetPosition() + count * 0.001, 0.0, 1.0));
}

double YValue::GetPositionOfIndex(int32_t index) const {
  const int32_t count = GetCount();
  return count > 1 ? static_cast<double>(index) / (count - 1) : 0;
}
