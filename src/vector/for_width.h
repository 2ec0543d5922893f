#pragma once

#include <type_traits>

/// Picks between the float and the double form of an operation in vector/, so that one template
/// serves both: `ForWidth<T>(sCopy, dCopy)(src, dst, count)`.
template <class T, class Single, class Double>
constexpr const auto& ForWidth(const Single& single, const Double& wide) {
  if constexpr (std::is_same_v<T, float>) {
    return single;
  } else {
    return wide;
  }
}
