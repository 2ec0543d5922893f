#pragma once

#include <atomic>
#include <concepts>
#include <utility>

#include "core/shared_value.h"

/// Where a typed value or a control keeps its quantity: in a variable of somebody who outlives it,
/// or inside. Other threads may use the variable, which is best a `YShared`: each access is
/// atomic.
template <class T>
class YVariableRef {
 public:
  YVariableRef() = default;
  YVariableRef(T value) : own_(value), holdsValue_(true) {}
  // Templates, so that a plain 0 is a number and not a pointer.
  template <std::same_as<T*> Pointer>
  YVariableRef(Pointer variable) : outside_(variable) {}
  template <std::same_as<YShared<T>*> Pointer>
  YVariableRef(Pointer variable) : outside_(&variable->value_) {}

  T Get() const { return Access().load(std::memory_order_relaxed); }
  void Set(T value) { Access().store(value, std::memory_order_relaxed); }

  /// What controls do with a reference that they are given later: they move to the variable that it
  /// names, store the value that it holds or, when it has neither, return to what they keep inside.
  /// Tells whether that changed anything.
  bool Follow(const YVariableRef& other) {
    if (!other.outside_ && other.holdsValue_) {
      const bool changed = !(Get() == other.own_);
      if (changed) Set(other.own_);
      return changed;
    }
    return std::exchange(outside_, other.outside_) != other.outside_;
  }

 private:
  std::atomic_ref<T> Access() const { return std::atomic_ref<T>(outside_ ? *outside_ : own_); }

  mutable T own_ = {};
  T* outside_ = nullptr;
  bool holdsValue_ = false;
};
