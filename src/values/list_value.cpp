/*
 * Keeps an index in a variable within the number of choices. Texts from users and XML attributes
 * are turned into an index by ParseUserText. After construction, changes made here go through
 * Assign, which limits the index and reports whether it moved.
 */
#include "values/list_value.h"

#include <algorithm>
#include <utility>

// The count comes as an argument because GetCount belongs to the derived class, which is not
// constructed yet.
YValueChoice::YValueChoice(YVariableRef<int32_t> ref, int32_t count) : variable(ref) {
  const int32_t index = variable.Get();
  defaultValue = std::clamp(index, 0, std::max(count - 1, 0));
  if (defaultValue != index) variable.Set(defaultValue);
}

void YValueChoice::Validate() {
  Assign(variable.Get());
}

bool YValueChoice::Assign(int64_t index) {
  // With no choices the upper limit would be -1, so it is raised to 0.
  const auto limited =
      static_cast<int32_t>(std::clamp<int64_t>(index, 0, std::max(GetCount() - 1, 0)));
  const bool changed = limited != variable.Get();
  if (changed) variable.Set(limited);
  return changed;
}

double YValueChoice::GetPosition() const {
  return GetCount() > 1 ? static_cast<double>(variable.Get()) / (GetCount() - 1) : 0;
}

YValueList::YValueList(YVariableRef<int32_t> ref, YStringList names)
    : YValueChoice(ref, names.Count()), names_(std::move(names)) {}

void YValueList::LoadDefinition(const YXMLItem& item) {
  if (const YString* const id = item.FindAttribute("id")) name = *id;
}

YString YValueList::GetChoice(int32_t index) const {
  return index >= 0 && index < names_.Count() ? names_[index] : YString();
}

// False means no change: either nothing matched or the match was chosen already.
bool YValueList::ParseUserText(const YString& text) {
  for (int32_t i = 0; i < names_.Count(); ++i) {
    if (names_[i].EqualsNoCase(text)) return Assign(i);
  }
  return false;
}

void YValueEnum::LoadDefinition(const YXMLItem& item) {
  if (const YString* const id = item.FindAttribute("id")) name = *id;
  const YString* const usual = item.FindAttribute("default");
  if (usual) {
    ParseUserText(*usual);
    defaultValue = variable.Get();
  }
  // Read after the default, so that the current value stays in the variable; it also becomes the
  // default when none is given.
  if (const YString* const current = item.FindAttribute("value")) {
    ParseUserText(*current);
    if (!usual) defaultValue = variable.Get();
  }
}
