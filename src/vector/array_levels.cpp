/*
 * Does elementwise arithmetic on arrays, with the outcome returned as a VecStatus. Most operations
 * hand Map a small lambda, the destination, the length and then the sources, in the order of the
 * lambda's parameters. In-place forms pass the same array as destination and source. Plain copies
 * and fills with zero work on bytes instead, after CheckArguments has accepted the pointers and
 * the length. No state is kept between calls.
 */
#include "vector/array.h"

#include <string.h>

#include "vector/map.h"
#include "vector/memory.h"

namespace vec {

template <int L, class T>
VecStatus Arrays<L, T>::Copy(const T* src, T* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  // The byte count is computed in 64 bits: 2^29 doubles already make 2^32 bytes, more than an int
  // holds.
  if (status == VecStatus::Ok) Bytes<L>::Copy(src, dst, int64_t{len} * sizeof(T));
  return status;
}

template <int L, class T>
VecStatus Arrays<L, T>::Move(const T* src, T* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  // memmove allows the two ranges to overlap.
  if (status == VecStatus::Ok) memmove(dst, src, int64_t{len} * sizeof(T));
  return status;
}

template <int L, class T>
VecStatus Arrays<L, T>::Set(T value, T* dst, int len) {
  return Map<L>([=] { return value; }, dst, len);
}

template <int L, class T>
VecStatus Arrays<L, T>::Zero(T* dst, int len) {
  const VecStatus status = CheckArguments(len, dst);
  if (status == VecStatus::Ok) Bytes<L>::Zero(dst, int64_t{len} * sizeof(T));
  return status;
}

template <int L, class T>
VecStatus Arrays<L, T>::AddScalarInPlace(T value, T* srcDst, int len) {
  // Adding 0 leaves the array unwritten, but the arguments still decide the status.
  if (value == 0) return CheckArguments(len, srcDst);
  return Map<L>([=](auto x) { return x + value; }, srcDst, len, srcDst);
}

template <int L, class T>
VecStatus Arrays<L, T>::MulScalarInPlace(T value, T* srcDst, int len) {
  if (value == 1) return CheckArguments(len, srcDst);
  // Writes zeros whatever the elements hold, so an infinity or NaN becomes 0 here, where
  // multiplying would give NaN.
  if (value == 0) return Zero(srcDst, len);
  return Map<L>([=](auto x) { return x * value; }, srcDst, len, srcDst);
}

template <int L, class T>
VecStatus Arrays<L, T>::AddInPlace(const T* src, T* srcDst, int len) {
  return Map<L>([](auto x, auto y) { return x + y; }, srcDst, len, srcDst, src);
}

template <int L, class T>
VecStatus Arrays<L, T>::MulScalar(const T* src, T value, T* dst, int len) {
  if (value == 1) return Copy(src, dst, len);
  // Zero doesn't get to see `src`, so a null one must not take this shortcut and goes on to Map.
  if (value == 0 && src) return Zero(dst, len);
  return Map<L>([=](auto x) { return x * value; }, dst, len, src);
}

template <int L, class T>
VecStatus Arrays<L, T>::Mul(const T* a, const T* b, T* dst, int len) {
  return Map<L>([](auto x, auto y) { return x * y; }, dst, len, a, b);
}

template <int L, class T>
VecStatus Arrays<L, T>::AddScaledInPlace(const T* src, T value, T* srcDst, int len) {
  return Map<L>([=](auto sum, auto x) { return sum + x * value; }, srcDst, len, srcDst, src);
}

template <int L>
VecStatus MoreArrays<L>::sAddScalar(const float* src, float value, float* dst, int len) {
  if (value == 0) return Arrays<L, float>::Copy(src, dst, len);
  return Map<L>([=](auto x) { return x + value; }, dst, len, src);
}

template <int L>
VecStatus MoreArrays<L>::sAdd(const float* a, const float* b, float* dst, int len) {
  return Map<L>([](auto x, auto y) { return x + y; }, dst, len, a, b);
}

// Subtracts the first source from the second: 3 in `a` and 10 in `b` give 7.
template <int L>
VecStatus MoreArrays<L>::sSub(const float* a, const float* b, float* dst, int len) {
  return Map<L>([](auto x, auto y) { return y - x; }, dst, len, a, b);
}

template <int L>
VecStatus MoreArrays<L>::sSubInPlace(const float* src, float* srcDst, int len) {
  // `srcDst` is the lambda's first argument, so 10 there and 3 in `src` leave 7, as in sSub with
  // `src` as `a`.
  return Map<L>([](auto x, auto y) { return x - y; }, srcDst, len, srcDst, src);
}

template <int L>
VecStatus MoreArrays<L>::sSquare(const float* src, float* dst, int len) {
  return Map<L>([](auto x) { return x * x; }, dst, len, src);
}

template <int L>
VecStatus MoreArrays<L>::sSquareInPlace(float* srcDst, int len) {
  return sSquare(srcDst, srcDst, len);
}

template <int L>
VecStatus MoreArrays<L>::sAddProduct(const float* a, const float* b, float* srcDst, int len) {
  const auto overlaps = [=](const float* other) {
    const int64_t distance = reinterpret_cast<intptr_t>(srcDst) - reinterpret_cast<intptr_t>(other);
    const int64_t size = int64_t{len} * sizeof(float);
    // Equal pointers don't count, since each element is then read and written at the same index.
    // With 8 floats, size is 32: a distance of 4 bytes overlaps, one of 32 doesn't. A `len` of 0
    // or below overlaps nothing and leaves the call to Map.
    return distance != 0 && -size < distance && distance < size;
  };
  const auto addProduct = [](auto sum, auto x, auto y) { return sum + x * y; };
  if (!overlaps(a) && !overlaps(b)) return Map<L>(addProduct, srcDst, len, srcDst, a, b);
  const VecStatus status = CheckArguments(len, a, b, srcDst);
  if (status != VecStatus::Ok) return status;
  // One element at a time, in rising order: if `srcDst` is `a + 1`, the sum stored in step 0 is
  // the `a[1]` that step 1 reads.
  for (int i = 0; i < len; ++i) {
    Put(addProduct(Get(srcDst + i), Get(a + i), Get(b + i)), srcDst + i);
  }
  return VecStatus::Ok;
}

namespace {
template <class Integer>
VecStatus ConvertToFloat(const Integer* src, float* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  // The status doesn't change in the loop, so a failed check means that nothing is written.
  for (int i = 0; i < len && status == VecStatus::Ok; ++i)
    Put(static_cast<float>(Get(src + i)), dst + i);
  return status;
}
}  // namespace

template <int L>
VecStatus MoreArrays<L>::sConvertFromInt16(const int16_t* src, float* dst, int len) {
  return ConvertToFloat(src, dst, len);
}

// A float holds 24 significant bits, so large values are rounded: 16777217 becomes 16777216 in the
// default rounding mode. Values from int16_t are always exact.
template <int L>
VecStatus MoreArrays<L>::sConvertFromInt32(const int32_t* src, float* dst, int len) {
  return ConvertToFloat(src, dst, len);
}

}  // namespace vec

VECTOR_INSTANTIATE(Arrays, float);
VECTOR_INSTANTIATE(Arrays, double);
VECTOR_INSTANTIATE(MoreArrays);
