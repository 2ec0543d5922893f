#pragma once

#include <atomic>

/// A plain value that the host's threads, the editor and the audio thread read and write without a
/// lock. Each access is atomic and relaxed: it orders nothing else. Reads and copies like the value
/// itself.
template <class T>
class YShared {
 public:
  YShared(T value = T()) : value_(value) {}
  YShared(const YShared& other) : value_(other) {}
  YShared& operator=(const YShared& other) { return *this = static_cast<T>(other); }
  YShared& operator=(T value) {
    std::atomic_ref<T>(value_).store(value, std::memory_order_relaxed);
    return *this;
  }
  operator T() const {
    return std::atomic_ref<T>(const_cast<T&>(value_)).load(std::memory_order_relaxed);
  }

  YShared& operator|=(T bits) {
    std::atomic_ref<T>(value_).fetch_or(bits, std::memory_order_relaxed);
    return *this;
  }
  YShared& operator&=(T bits) {
    std::atomic_ref<T>(value_).fetch_and(bits, std::memory_order_relaxed);
    return *this;
  }

 private:
  // Typed values and controls bind to the variable.
  template <class>
  friend class YVariableRef;

  alignas(std::atomic_ref<T>::required_alignment) T value_;
};
