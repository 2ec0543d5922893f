#include "vector/array.h"

#include <string.h>

#include "vector/map.h"
#include "vector/memory.h"

template <int L, typename T>
VecStatus Arrays<L, T>::Copy(const T* src, T* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  if (status == kVecOk) Bytes<L>::Copy(src, dst, int64_t{len} * sizeof(T));
  return status;
}

template <int L, typename T>
VecStatus Arrays<L, T>::Move(const T* src, T* dst, int len) {
  const VecStatus status = CheckArguments(len, src, dst);
  if (status == kVecOk) memmove(dst, src, int64_t{len} * sizeof(T));
  return status;
}

template <int L, typename T>
VecStatus Arrays<L, T>::Set(T value, T* dst, int len) {
  const VecStatus status = CheckArguments(len, dst);
  if (status != kVecOk) return status;
  return Map<L>(dst, len, [=] { return value; });
}

template <int L, typename T>
VecStatus Arrays<L, T>::Zero(T* dst, int len) {
  const VecStatus status = CheckArguments(len, dst);
  if (status == kVecOk) Bytes<L>::Zero(dst, int64_t{len} * sizeof(T));
  return status;
}

template <int L, typename T>
VecStatus Arrays<L, T>::MulScalarInPlace(T value, T* srcDst, int len) {
  const VecStatus status = CheckArguments(len, srcDst);
  if (status != kVecOk || value == 1) return status;
  if (value == 0) return Zero(srcDst, len);
  return Map<L>(
      srcDst, len, [=](auto x) { return x * value; }, srcDst);
}

VECTOR_INSTANTIATE(Arrays, float);
VECTOR_INSTANTIATE(Arrays, double);
