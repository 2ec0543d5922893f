// Numbers that are computed together though no single register holds them all: one for each of a
// filter's sections, for example. Each operation runs on all registers, so that the processor
// always finds one that needn't wait for the operation before.
#pragma once

#include "vector/vec.h"

namespace vec {

template <int Count, int L>
struct Numbers {
  using Register = LevelVec<double, L>;
  static constexpr int kLanes = Register::kLanes, kRegisters = Count / kLanes;
  static_assert(Count % kLanes == 0);
  Register registers[kRegisters];

  VEC_INLINE static Numbers Load(const double* from) {
    Numbers result;
    for (int i = 0; i < kRegisters; ++i) result.registers[i] = Register::Load(from + i * kLanes);
    return result;
  }
  VEC_INLINE void Store(double* to) const {
    for (int i = 0; i < kRegisters; ++i) registers[i].Store(to + i * kLanes);
  }

  VEC_INLINE double operator[](int i) const { return registers[i / kLanes][i % kLanes]; }

  VEC_INLINE friend Numbers operator+(Numbers a, Numbers b) {
    for (int i = 0; i < kRegisters; ++i) a.registers[i] = a.registers[i] + b.registers[i];
    return a;
  }
  VEC_INLINE friend Numbers operator-(Numbers a, Numbers b) {
    for (int i = 0; i < kRegisters; ++i) a.registers[i] = a.registers[i] - b.registers[i];
    return a;
  }
  VEC_INLINE friend Numbers operator*(Numbers a, Numbers b) {
    for (int i = 0; i < kRegisters; ++i) a.registers[i] = a.registers[i] * b.registers[i];
    return a;
  }
  VEC_INLINE friend Numbers operator+(Numbers a, double b) {
    for (Register& part : a.registers) part = part + b;
    return a;
  }
  VEC_INLINE friend Numbers operator*(Numbers a, double b) {
    for (Register& part : a.registers) part = part * b;
    return a;
  }
};

}  // namespace vec
