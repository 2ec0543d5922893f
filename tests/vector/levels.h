// What the tests of this room share.
#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <random>
#include <string>
#include <vector>

#include "vector/level.h"

/// Runs a check at every level that this processor has.
template <class Check>
void AtEveryLevel(Check check) {
  for (int level = 0; level <= CpuDispatchLevel; ++level) {
    SCOPED_TRACE("level " + std::to_string(level));
    check(level);
  }
}

/// An array that begins any number of bytes behind a multiple of 64, with room around it that must
/// stay as it is.
template <class T>
class PlacedArray {
 public:
  PlacedArray(const std::vector<T>& values, int offset)
      : count_(values.size()), bytes_(count_ * sizeof(T) + 256, kGuard) {
    const auto start = reinterpret_cast<uintptr_t>(bytes_.data()) + 64;
    begin_ = 64 + (-start & 63) + offset;
    std::memcpy(bytes_.data() + begin_, values.data(), count_ * sizeof(T));
  }
  ~PlacedArray() {
    const auto untouched = [](char byte) { return byte == kGuard; };
    const auto first = bytes_.begin() + begin_;
    EXPECT_TRUE(std::all_of(bytes_.begin(), first, untouched)) << "written before the array";
    EXPECT_TRUE(std::all_of(first + count_ * sizeof(T), bytes_.end(), untouched))
        << "written behind the array";
  }
  PlacedArray(const PlacedArray&) = delete;

  T* data() { return reinterpret_cast<T*>(bytes_.data() + begin_); }
  std::vector<T> values() const {
    std::vector<T> result(count_);
    std::memcpy(result.data(), bytes_.data() + begin_, count_ * sizeof(T));
    return result;
  }

 private:
  static constexpr char kGuard = 0x55;
  size_t count_;
  std::vector<char> bytes_;
  size_t begin_;
};

template <class T>
std::vector<T> RandomNumbers(int count, T low = -1, T high = 1) {
  static std::mt19937 random(1);
  std::uniform_real_distribution<T> number(low, high);
  std::vector<T> result(count);
  for (T& value : result) value = number(random);
  return result;
}

/// The numbers as bit patterns, so that comparisons tell zeros apart and know a NaN again.
template <class T>
auto Bits(const std::vector<T>& values) {
  std::vector<std::conditional_t<sizeof(T) == 8, uint64_t, uint32_t>> result(values.size());
  std::memcpy(result.data(), values.data(), values.size() * sizeof(T));
  return result;
}
