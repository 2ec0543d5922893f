#include "io/xml/attribute_list.h"

#include <algorithm>
#include <functional>
#include <iterator>

namespace {
bool IsBefore(const YAttribute& attribute, const YString& name) {
  return YString::CompareNoCaseNoAccents(attribute.name, name) < 0;
}
}  // namespace

int32_t YAttributeList::Find(const YString& name) const {
  const auto found = std::lower_bound(items_.begin(), items_.end(), name, IsBefore);
  if (found == items_.end() || !found->name.EqualsNoCase(name)) return -1;
  return static_cast<int32_t>(found - items_.begin());
}

int32_t YAttributeList::AddSorted(YAttribute attribute) {
  const auto place = std::lower_bound(items_.begin(), items_.end(), attribute.name, IsBefore);
  const auto index = static_cast<int32_t>(place - items_.begin());
  items_.insert(place, std::move(attribute));
  return index;
}

void YAttributeList::Sort() {
  const auto inOrder = [](const YAttribute& a, const YAttribute& b) { return IsBefore(a, b.name); };
  // Documents are mostly in order already.
  if (std::adjacent_find(items_.begin(), items_.end(), std::not_fn(inOrder)) == items_.end()) {
    return;
  }
  std::reverse(items_.begin(), items_.end());
  std::stable_sort(items_.begin(), items_.end(), inOrder);
}

void YAttributeList::TakeAll(YAttributeList& source) {
  items_.assign(std::make_move_iterator(source.items_.begin()),
                std::make_move_iterator(source.items_.end()));
  source.Clear();
}
