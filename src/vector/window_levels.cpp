#include "vector/window.h"

#include <math.h>

#include "vector/map.h"

namespace vec {

namespace {

constexpr double kTwoPi = 6.283185307179586;

/// Calls weight() for one place after the other from the ends inwards, and multiplies the elements
/// at this distance from both ends by what it gives.
template <class T, class Weight>
VEC_INLINE void Weigh(T* srcDst, int len, Weight weight, int from = 0) {
  for (int i = from; i < len / 2; ++i) {
    const auto factor = weight();
    T *first = srcDst + i, *last = srcDst + len - 1 - i;
    Put(static_cast<T>(Get(first) * factor), first);
    Put(static_cast<T>(Get(last) * factor), last);
  }
}

template <class T>
VecStatus CheckWindow(T* srcDst, int len) {
  return CheckArguments(int64_t{len} - 2, srcDst);  // Three elements are the least.
}

template <class T>
VecStatus ClearEnds(T* srcDst, int len) {
  Put(T{0}, srcDst);
  Put(T{0}, srcDst + len - 1);
  return VecStatus::Ok;
}

/// The cosines of 0, θ, 2θ, … by turning a pointer, for level 0.
struct Turn {
  double stepCosine, stepSine, cosine = 1, sine = 0;

  explicit Turn(int len)
      : stepCosine(cos(kTwoPi / (len - 1))), stepSine(sqrt(1 - stepCosine * stepCosine)) {}
  void Next() {
    const double turned = cosine * stepCosine - sine * stepSine;
    sine = sine * stepCosine + cosine * stepSine;
    cosine = turned;
  }
};

/// Half the cosines of 0, θ, 2θ, … for the other levels: each from those one and two steps before.
struct HalfCosines {
  double factor, now = 0.5, next;

  explicit HalfCosines(int len) {
    const double step = cos(kTwoPi / (len - 1));
    factor = step + step;
    next = 0.5 * factor - 0.5 * step;
  }
  double Take() {
    const double taken = now;
    now = next;
    next = now * factor - taken;
    return taken;
  }
};

/// The same in two chains, one of even and one of odd places, each with steps of 2θ.
struct HalfCosinePairs {
  double factor, values[4];

  explicit HalfCosinePairs(int len) {
    const double step = cos(2 * kTwoPi / (len - 1));
    factor = step + step;
    HalfCosines first(len);
    for (double& value : values) value = first.Take();
  }
  double Take() {
    const double taken = values[0];
    values[0] = values[1];
    values[1] = values[2];
    values[2] = values[3];
    values[3] = values[1] * factor - taken;
    return taken;
  }
};

}  // namespace

template <int L, class T>
VecStatus Windows<L, T>::WindowBartlettInPlace(T* srcDst, int len) {
  const VecStatus status = CheckWindow(srcDst, len);
  if (status != VecStatus::Ok) return status;
  const double slope = 2.0 / (len - 1);
  if (L == 0 || len == 3) {
    double weight = 0;
    Weigh(
        srcDst, len, [&] { return weight += slope; }, 1);
    return ClearEnds(srcDst, len);
  }
  // Weights grow in registers; the places that fill none follow step by step.
  constexpr int kLanes = 16 / sizeof(T);
  const T step = static_cast<T>(slope);
  T weights[kLanes];
  for (int lane = 0; lane < kLanes; ++lane) weights[lane] = lane * step;
  int at = 0;
  const int registersEnd = len / 2 / kLanes * kLanes;
  Weigh(srcDst, len, [&] {
    T& weight = weights[at < registersEnd ? at % kLanes : 0];
    const T taken = weight;
    weight += at < registersEnd ? kLanes * step : step;
    ++at;
    return taken;
  });
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus Windows<L, T>::WindowBlackmanInPlace(T* srcDst, int len) {
  const VecStatus status = CheckWindow(srcDst, len);
  if (status != VecStatus::Ok) return status;
  if (len == 3) return ClearEnds(srcDst, len);
  constexpr T kShape = static_cast<T>(-0.16);
  if constexpr (L == 0) {
    const double offset = (kShape + 1.0) * 0.5, second = kShape * 0.5;
    Turn turn(len);
    double doubled = 1;  // The cosine of twice the angle.
    Weigh(srcDst, len, [&] {
      const double weight = (offset - turn.cosine * 0.5) - doubled * second;
      turn.Next();
      doubled = (turn.cosine + turn.cosine) * turn.cosine - 1;
      return weight;
    });
    return VecStatus::Ok;
  }
  const T offset = T(0.5) + kShape, square = kShape * -4;
  if constexpr (sizeof(T) == 8) {
    HalfCosinePairs cosines(len);
    Weigh(srcDst, len, [&] {
      const T u = cosines.Take();
      return (offset - u) + (u * u) * square;
    });
  } else {
    HalfCosines cosines(len);
    int left = len / 2 / 4 * 4;  // The last places, which fill no register, are rounded otherwise.
    Weigh(srcDst, len, [&] {
      const T u = static_cast<T>(cosines.Take());
      return left-- > 0 ? (u * u) * square + (offset - u) : (offset - u) + (square * u) * u;
    });
  }
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus Windows<L, T>::WindowHannInPlace(T* srcDst, int len) {
  const VecStatus status = CheckWindow(srcDst, len);
  if (status != VecStatus::Ok) return status;
  if (len == 3 && sizeof(T) == 4) return ClearEnds(srcDst, len);
  if constexpr (L == 0) {
    Turn turn(len);
    Weigh(srcDst, len, [&] {
      const double weight = 0.5 - turn.cosine * 0.5;
      turn.Next();
      return weight;
    });
  } else {
    HalfCosinePairs cosines(len);
    Weigh(srcDst, len, [&] { return static_cast<T>(0.5 - cosines.Take()); });
  }
  return VecStatus::Ok;
}

}  // namespace vec

VECTOR_INSTANTIATE(Windows, float);
VECTOR_INSTANTIATE(Windows, double);
