// How a transform goes. The shortest ones are fixed networks of sums and products (small.h). The
// others take their samples as half as many complex points, with the even ones as real and the odd
// ones as imaginary parts. The points are transformed: 16 or 32 of them by half.h, more of them by
// reference.h at level 0 and by registers.h above, which cuts the work into the passes of passes.h
// as plan.h says. Between the spectrum of the points and that of the samples stands real.h. What
// can be computed beforehand lies in a spec (spec.h, tables.h).
#include "vector/fft/fft.h"

#include "vector/fft/half.h"
#include "vector/fft/real.h"
#include "vector/fft/reference.h"
#include "vector/fft/registers.h"
#include "vector/fft/small.h"
#include "vector/memory.h"

namespace vec {

namespace {

template <int L, class T>
using Complexes = std::conditional_t<L == 0, ReferenceFFT<T>, RegisterFFT<L, T>>;

template <class T>
constexpr uint32_t kId = sizeof(T) == 8 ? 9 : 6;
template <class T>
constexpr int kMaxOrder = sizeof(T) == 8 ? 26 : 27;

/// The sines for smaller transforms are always there.
constexpr int kBuiltInOrder = 10;
/// From here on a transform has radix passes and tables for them.
constexpr int kFirstOrderWithPasses = 7;

void* Align(void* address) {
  return reinterpret_cast<void*>((reinterpret_cast<uintptr_t>(address) + 31) & ~uintptr_t{31});
}

VecStatus CheckFlag(int32_t flag) {
  return flag == 1 || flag == 2 || flag == 4 || flag == 8 ? VecStatus::Ok : VecStatus::BadScaling;
}

template <class T>
VecStatus CheckSpec(const FFTSpec<T>* spec) {
  if (!spec) return VecStatus::NullPointer;
  return spec->id == kId<T> ? VecStatus::Ok : VecStatus::WrongKind;
}

/// Places the tables behind a spec at `address` and returns where they end.
template <int L, class T>
int64_t LayTables(FFTSpec<T>& spec, int order, uintptr_t address) {
  TableSpace space(address + sizeof(spec));
  if (order > Complexes<L, T>::kDirectOrders) {
    if (order >= kFirstOrderWithPasses) Complexes<L, T>::Lay(spec, space, order - 1);
    spec.splitTable = space.Take<T>((size_t{1} << order) / 2);
    spec.mergeTable = space.Take<T>((size_t{1} << order) / 2);
  }
  return static_cast<int64_t>(space.End() - address);
}

template <int L, class T>
void FillTables(const FFTSpec<T>& spec, const SineTable<T>& sine) {
  if (spec.order >= kFirstOrderWithPasses) Complexes<L, T>::Fill(spec, sine, spec.order - 1);
  Complexes<L, T>::WithLanes(spec.order - 1,
                             [&]<int N>(Lanes<N>) { FillRealTables<N>(spec, sine); });
}

/// The sizes that `GetSpecSize` states in single precision. They are part of the interface, larger
/// than the tables need, and don't follow them when those change.
template <int L>
void StatedSizes(int order, int64_t& spec, int64_t& init) {
  using Passes = Complexes<L, float>;
  const auto room = [](int64_t bytes) { return (bytes + 31) & ~int64_t{31}; };
  const int64_t count = int64_t{1} << order;
  spec = 168;
  init = 0;
  if (order <= Passes::kDirectOrders) return;

  spec = 192 + 2 * room(2 * count);
  if (order > kBuiltInOrder) init = room(count + 4) + 32;
  if (order < kFirstOrderWithPasses) return;

  spec += room(count / 2 + 4);
  int bits = order - 1;
  while (const int split = Passes::SplitBits(bits)) {
    spec += int64_t{8} << bits;
    if (L == 0) {
      spec += room((8 << split) + 8);
      init += room((1 << split) + 4) + (32 << split);
    }
    bits -= split;
  }
  const int64_t points = int64_t{1} << bits;
  spec += bits > Passes::kPassBits ? room(2 * points) + 8224 : room(8 * points + 8);
}

/// The complex transform under a real one that needs no passes. Only where the small networks end
/// below 32 samples are there transforms of 16 points.
template <int L, FFTDirection D, int N, class T>
void TransformShort(const T* from, T* to, int bits, T factor) {
  if constexpr (Complexes<L, T>::kDirectOrders < 5) {
    if (bits == 4) return TransformHalf<16, D, N>(from, to, factor);
  }
  TransformHalf<32, D, N>(from, to, factor);
}

template <int L, int N, class T>
void Forward(const FFTSpec<T>& spec, T* data, T* work, T factor) {
  const int bits = spec.order - 1;
  T blocks[64];
  const T* spectrum = blocks;
  if (bits > 5) {
    spectrum = Complexes<L, T>::template Forward<N>(spec, data, bits, work);
  } else if constexpr (N <= 4) {
    TransformShort<L, kForward, N>(data, blocks, bits, T(1));
  }
  RealPass<kForward, N, true>(spectrum, data, size_t{1} << bits, spec.splitTable, factor);
}

template <int L, int N, class T>
void Inverse(const FFTSpec<T>& spec, T* data, T* work, T factor) {
  const int bits = spec.order - 1;
  const size_t points = size_t{1} << bits;
  if (bits > 5) {
    if (Complexes<L, T>::StartsInWork(bits)) {
      RealPass<kInverse, N, true>(data, work, points, spec.mergeTable, factor);
    } else {
      RealPass<kInverse, N, false>(data, data, points, spec.mergeTable, factor);
    }
    Complexes<L, T>::template Inverse<N>(spec, data, bits, work);
  } else if constexpr (N <= 4) {
    // The tests hold every bit of results this short, which are scaled at the end.
    RealPass<kInverse, N, false>(data, data, points, spec.mergeTable, T(1));
    TransformShort<L, kInverse, N>(data, data, bits, factor);
  }
}

template <int L, FFTDirection D, class T>
VecStatus Transform(const T* source, T* data, const FFTSpec<T>* spec, void* buffer) {
  using C = Complexes<L, T>;
  if (const VecStatus status = CheckSpec(spec); status != VecStatus::Ok) return status;
  if (!source || !data) return VecStatus::NullPointer;
  const bool scaled = D == kForward ? spec->scaleForward : spec->scaleInverse;
  if (spec->order <= C::kDirectOrders) {
    if constexpr (L == 4) {
      // Scalar code gains nothing from AVX, and the compiler makes it slower there.
      return D == kForward ? RealFFT<3, T>::ForwardReal(source, data, spec, buffer)
                           : RealFFT<3, T>::InverseReal(source, data, spec, buffer);
    } else {
      TransformSmall<D>(source, data, spec->order, scaled, spec->scaleFactor);
      return VecStatus::Ok;
    }
  }

  void* allocated = nullptr;
  if (spec->workSize > 0 && !buffer) {
    buffer = allocated = VecMalloc(spec->workSize);
    if (!buffer) return VecStatus::NoMemory;
  }
  if (source != data) Bytes<L>::Copy(source, data, int64_t{sizeof(T)} << spec->order);

  const T factor = scaled ? spec->scaleFactor : 1;
  T* work = static_cast<T*>(Align(buffer));
  C::WithLanes(spec->order - 1, [&]<int N>(Lanes<N>) {
    if constexpr (D == kForward) {
      Forward<L, N>(*spec, data, work, factor);
    } else {
      Inverse<L, N>(*spec, data, work, factor);
    }
  });
  VecFree(allocated);
  return VecStatus::Ok;
}

}  // namespace

template <int L, class T>
VecStatus RealFFT<L, T>::GetSpecSize(int32_t order, int32_t flag, int32_t, int32_t* specSize,
                                     int32_t* initSize, int32_t* bufferSize) {
  if (order < 0 || order > 30) return VecStatus::BadOrder;
  if (!specSize || !initSize || !bufferSize) return VecStatus::NullPointer;
  if (const VecStatus status = CheckFlag(flag); status != VecStatus::Ok) return status;
  if (order > kMaxOrder<T>) return VecStatus::BadOrder;

  FFTSpec<T> measured{};
  int64_t spec = LayTables<L>(measured, order, 0) + 32, init = 0;
  if constexpr (sizeof(T) == 4) {
    StatedSizes<L>(order, spec, init);
  } else if (order > kBuiltInOrder) {
    init = static_cast<int64_t>(SineTable<T>::Count(order) * sizeof(T)) + 32;
  }
  *specSize = static_cast<int32_t>(spec);
  *initSize = static_cast<int32_t>(init);
  *bufferSize = measured.workSize > 0 ? measured.workSize + 32 : 0;
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus RealFFT<L, T>::Init(FFTSpec<T>** result, int32_t order, int32_t flag, int32_t hint,
                              void* memory, void* initBuffer) {
  if (!result) return VecStatus::NullPointer;
  if (order < 0 || order > kMaxOrder<T>) return VecStatus::BadOrder;
  if (!memory) return VecStatus::NullPointer;
  auto* spec = static_cast<FFTSpec<T>*>(Align(memory));
  *spec = {};
  if (const VecStatus status = CheckFlag(flag); status != VecStatus::Ok) return status;
  spec->id = kId<T>;
  spec->order = order;
  spec->hint = hint;
  spec->scaleForward = flag == 1 || flag == 4;
  spec->scaleInverse = flag == 2 || flag == 4;
  const double count = static_cast<double>(int64_t{1} << order);
  if (flag != 8) spec->scaleFactor = static_cast<T>(1 / (flag == 4 ? sqrt(count) : count));

  if (order > kBuiltInOrder) {
    if (!initBuffer) return VecStatus::NullPointer;
    LayTables<L>(*spec, order, reinterpret_cast<uintptr_t>(spec));
    FillTables<L>(*spec, SineTable<T>(order, static_cast<T*>(Align(initBuffer))));
  } else if (order > Complexes<L, T>::kDirectOrders) {
    static T quarter[(1 << kBuiltInOrder) / 4 + 1];
    static const SineTable<T> builtIn(kBuiltInOrder, quarter);
    LayTables<L>(*spec, order, reinterpret_cast<uintptr_t>(spec));
    FillTables<L>(*spec, builtIn);
  }
  *result = spec;
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus RealFFT<L, T>::InitAlloc(FFTSpec<T>** result, int32_t order, int32_t flag, int32_t hint) {
  if (!result) return VecStatus::NullPointer;
  int32_t specSize, initSize, bufferSize;
  VecStatus status = GetSpecSize(order, flag, hint, &specSize, &initSize, &bufferSize);
  if (status != VecStatus::Ok) return status;
  void* memory = VecMalloc(specSize);
  void* initBuffer = VecMalloc(initSize);
  FFTSpec<T>* spec;
  if (!memory || (initSize > 0 && !initBuffer)) {
    status = VecStatus::NoMemory;
  } else {
    status = Init(&spec, order, flag, hint, memory, initBuffer);
  }
  VecFree(initBuffer);
  if (status != VecStatus::Ok) {
    VecFree(memory);
    return status;
  }
  spec->allocated = 1;
  *result = spec;
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus RealFFT<L, T>::Free(FFTSpec<T>* spec) {
  if (const VecStatus status = CheckSpec(spec); status != VecStatus::Ok) return status;
  spec->id = 0;
  if (spec->allocated) VecFree(spec);
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus RealFFT<L, T>::GetBufferSize(const FFTSpec<T>* spec, int32_t* size) {
  if (!size) return VecStatus::NullPointer;
  if (const VecStatus status = CheckSpec(spec); status != VecStatus::Ok) return status;
  *size = spec->workSize > 0 ? spec->workSize + 32 : 0;
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus RealFFT<L, T>::ForwardInPlace(T* data, const FFTSpec<T>* spec, void* buffer) {
  return Transform<L, kForward>(data, data, spec, buffer);
}

template <int L, class T>
VecStatus RealFFT<L, T>::InverseInPlace(T* data, const FFTSpec<T>* spec, void* buffer) {
  return Transform<L, kInverse>(data, data, spec, buffer);
}

template <int L, class T>
VecStatus RealFFT<L, T>::ForwardReal(const T* source, T* destination, const FFTSpec<T>* spec,
                                     void* buffer) {
  return Transform<L, kForward>(source, destination, spec, buffer);
}

template <int L, class T>
VecStatus RealFFT<L, T>::InverseReal(const T* source, T* destination, const FFTSpec<T>* spec,
                                     void* buffer) {
  return Transform<L, kInverse>(source, destination, spec, buffer);
}

}  // namespace vec

VECTOR_INSTANTIATE(RealFFT, float);
VECTOR_INSTANTIATE(RealFFT, double);
