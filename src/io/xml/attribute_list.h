#pragma once

#include <vector>

#include "text/string.h"

/// A value with a name: an attribute of an element, a field of a form, a line of a reply's head.
struct YAttribute {
  YString name;
  YString value;
};

/// Attributes in the order of their names. Names are the same when they differ only in case or
/// accents.
class YAttributeList {
 public:
  /// The index of the attribute, or -1.
  int32_t Find(const YString& name) const;
  /// Inserts in front of an attribute with the same name; returns the index.
  int32_t AddSorted(YAttribute attribute);
  /// For many at once: adds behind the others, where `Find` can't see it before `Sort`. The order
  /// is then the same as with `AddSorted`.
  void Add(YAttribute attribute) { items_.push_back(std::move(attribute)); }
  void Sort();

  int32_t Count() const { return static_cast<int32_t>(items_.size()); }
  YAttribute& operator[](int32_t index) { return items_[static_cast<size_t>(index)]; }
  const YAttribute& operator[](int32_t index) const { return items_[static_cast<size_t>(index)]; }
  void RemoveAt(int32_t index) { items_.erase(items_.begin() + index); }
  /// Empties another list into this one, which takes just the room that it needs.
  void TakeAll(YAttributeList& source);
  void Clear() { items_.clear(); }
  auto begin() const { return items_.begin(); }
  auto end() const { return items_.end(); }

 private:
  std::vector<YAttribute> items_;
};
