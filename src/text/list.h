#pragma once

#include <algorithm>
#include <cstdint>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

#include "text/exception.h"

/// The growable array of the system. Indices are checked: one outside the list throws "Index out of
/// range." and changes nothing.
template <class T>
class YList {
 public:
  int32_t Count() const noexcept { return static_cast<int32_t>(items_.size()); }
  bool IsEmpty() const noexcept { return items_.empty(); }
  T& operator[](int32_t index) { return items_[Checked(index)]; }
  const T& operator[](int32_t index) const { return items_[Checked(index)]; }

  void Append(T item) { items_.push_back(std::move(item)); }
  /// An index outside the list inserts at its nearer end. Returns the index used.
  int32_t InsertAt(int32_t index, T item) {
    index = std::clamp(index, 0, Count());
    items_.insert(items_.begin() + index, std::move(item));
    return index;
  }
  /// Takes the element out and hands it back. An owned object that the caller doesn't keep is
  /// deleted.
  T RemoveAt(int32_t index) {
    T item = std::move(items_[Checked(index)]);
    items_.erase(items_.begin() + index);
    return item;
  }
  void Clear() noexcept { std::vector<T>().swap(items_); }
  /// Moves all elements to the end of `target`.
  void MoveAppend(YList& target) {
    if (target.IsEmpty()) {
      target.items_ = std::move(items_);
    } else {
      std::move(items_.begin(), items_.end(), std::back_inserter(target.items_));
    }
    Clear();
  }

  auto begin() noexcept { return items_.begin(); }
  auto end() noexcept { return items_.end(); }
  auto begin() const noexcept { return items_.begin(); }
  auto end() const noexcept { return items_.end(); }

 protected:
  size_t Checked(int32_t index) const {
    if (index < 0 || index >= Count()) throw YException("Index out of range.");
    return static_cast<size_t>(index);
  }

  std::vector<T> items_;
};

/// A list that owns the objects in it.
template <class T>
using YOwnedList = YList<std::unique_ptr<T>>;
