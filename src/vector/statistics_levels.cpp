#include "vector/statistics.h"

#include "vector/map.h"

namespace vec {

namespace {

/// How many bytes an address lies behind the last multiple of `unit`.
VEC_INLINE int64_t Offset(const void* address, int unit) {
  return reinterpret_cast<intptr_t>(address) & (unit - 1);
}

/// How many elements lead to the next address that is a multiple of 16, or, with addresses that are
/// no multiple of the element's size, never get there.
template <class T>
VEC_INLINE int64_t Lead(const T* address) {
  return (-Offset(address, 16) & 15) / sizeof(T);
}

/// N running sums, and the terms that are still to come. The fixed loops turn into registers of
/// sums.
template <class Term, int N>
struct RunningSums {
  using T = decltype(Term()(0));

  Term term;  // gives the term of an index
  int64_t len;
  int64_t at = 0;
  T sums[N] = {};

  /// Adds whole blocks of terms, as many as there are: term j of a block goes to sum j, modulo N.
  template <int Size>
  VEC_INLINE void AddBlocks(int64_t end) {
    for (; at + Size <= end; at += Size) {
      for (int j = 0; j < Size; ++j) sums[j % N] += term(at + j);
    }
  }
  template <int Size>
  VEC_INLINE void AddBlocks() {
    AddBlocks<Size>(len);
  }

  /// Takes the sums as four registers and adds them up to the first one.
  VEC_INLINE void MergeRegisters() {
    constexpr int kLanes = N / 4;
    for (int j = 0; j < kLanes; ++j) {
      sums[j] = (sums[j] + sums[j + kLanes]) + (sums[j + 2 * kLanes] + sums[j + 3 * kLanes]);
    }
  }
  /// Adds the first sums up by halves, to the first one.
  template <int Lanes>
  VEC_INLINE T MergeLanes() {
    for (int half = Lanes / 2; half > 0; half /= 2) {
      for (int j = 0; j < half; ++j) sums[j] += sums[j + half];
    }
    return sums[0];
  }
};

template <class T>
struct Values {
  const T* a;
  VEC_INLINE T operator()(int64_t i) const { return Get(a + i); }
};

template <class T>
struct Products {
  const T *a, *b;
  VEC_INLINE T operator()(int64_t i) const { return Get(a + i) * Get(b + i); }
};

/// Level 0: registers of sums begin where `b` is aligned, and the last few products come one by
/// one.
template <int N, class T>
VEC_INLINE T PlainDotProduct(const T* a, const T* b, int len) {
  RunningSums<Products<T>, N> sums{{a, b}, len};
  const int64_t lead = Lead(b);
  if (Offset(b, sizeof(T)) == 0 && len >= lead + 8) {
    sums.template AddBlocks<1>(lead);
    sums.template AddBlocks<8>();
    sums.template MergeLanes<N>();
  }
  sums.template AddBlocks<1>();
  return sums.sums[0];
}

/// The other levels. Which array is aligned decides how many sums there are.
double BlockDotProduct(const double* a, const double* b, int len) {
  RunningSums<Products<double>, 8> sums{{a, b}, len};
  if (Offset(a, 16) != 0 || Offset(b, 16) != 0) {
    const double* aligned = Offset(b, 8) != 0 && Offset(a, 8) == 0 ? a : b;
    const double* other = aligned == a ? b : a;
    const int64_t lead = Offset(aligned, 8) == 0 ? Lead(aligned) : len;
    sums.AddBlocks<1>(lead < len ? lead : len);
    if (Offset(other + sums.at, 16) != 0) {
      sums.AddBlocks<6>();
      sums.AddBlocks<1>();
    }
  }
  sums.AddBlocks<8>();
  sums.AddBlocks<2>();
  sums.AddBlocks<1>();
  sums.MergeRegisters();
  return sums.MergeLanes<2>();
}

template <int L>
float BlockDotProduct(const float* a, const float* b, int len) {
  if (len < 16) {
    RunningSums<Products<float>, 2> sums{{a, b}, len};
    sums.AddBlocks<2>();
    if (sums.at < len) sums.sums[1] += sums.term(sums.at);
    return sums.MergeLanes<2>();
  }
  RunningSums<Products<float>, 16> sums{{a, b}, len};
  const bool looseA = Offset(a, 4) != 0, looseB = Offset(b, 4) != 0;
  const bool aligned = Offset(a, 16) == 0 && Offset(b, 16) == 0;
  if (L == 1) {
    const float* first = looseB && !looseA ? a : b;
    if (!aligned) sums.template AddBlocks<1>(Offset(first, 4) == 0 ? Lead(first) : len);
    sums.template AddBlocks<16>();
  } else if (!looseA && !looseB) {
    if (Offset(a, 16) != 0 && Offset(b, 16) != 0) sums.template AddBlocks<1>(Lead(b));
    if (Offset(a + sums.at, 16) == 0 && Offset(b + sums.at, 16) == 0) {
      sums.template AddBlocks<16>();
    } else {
      sums.template AddBlocks<4>(sums.at + 4);
      // Blocks of 12, as long as 16 terms are left.
      sums.template AddBlocks<12>(len - 4);
    }
  }
  sums.template AddBlocks<2>();
  sums.template AddBlocks<1>();
  sums.MergeRegisters();
  return sums.template MergeLanes<4>();
}

/// The least and the greatest of some elements. What a NaN or a zero of the other sign does depends
/// on which side of the comparison the newcomer stands: level 0 keeps the old value, the others
/// take the new.
template <int L, class T>
struct Extremes {
  T min, max;

  VEC_INLINE void Take(T x) {
    if constexpr (L == 0) {
      min = x < min ? x : min;
      max = x > max ? x : max;
    } else {
      min = min < x ? min : x;
      max = max > x ? max : x;
    }
  }
};

/// The greatest of at least one element, and the least if `Both`.
template <int L, bool Both>
VEC_INLINE Extremes<L, float> FindExtremes(const float* src, int64_t len) {
  using Floats = LevelVec<float, L>;
  constexpr int kLanes = Floats::kLanes, kRegisters = 4;
  Floats min[kRegisters], max[kRegisters];
  for (int i = 0; i < kRegisters; ++i) min[i] = max[i] = Get(src);
  const auto take = [&](int i, Floats x) {
    if (Both) min[i] = Min(min[i], x);
    max[i] = Max(max[i], x);
  };
  int64_t at = 0;
  for (; at + kRegisters * kLanes <= len; at += kRegisters * kLanes) {
    for (int i = 0; i < kRegisters; ++i) take(i, Floats::Load(src + at + i * kLanes));
  }
  for (; at + kLanes <= len; at += kLanes) take(0, Floats::Load(src + at));
  for (int i = 1; i < kRegisters; ++i) {
    if (Both) min[0] = Min(min[0], min[i]);
    max[0] = Max(max[0], max[i]);
  }
  Extremes<L, float> result{min[0][0], max[0][0]};
  for (int lane = 1; lane < kLanes; ++lane) {
    if (Both) result.Take(min[0][lane]);
    result.Take(max[0][lane]);
  }
  for (; at < len; ++at) result.Take(Get(src + at));
  return result;
}

}  // namespace

template <int L>
VecStatus Statistics<L>::dSum(const double* src, int len, double* sum) {
  const VecStatus status = CheckArguments(len, src, sum);
  if (status != VecStatus::Ok) return status;
  if (L == 0) {
    RunningSums<Values<double>, 2> sums{{src}, len};
    sums.template AddBlocks<4>();
    sums.template AddBlocks<1>();
    *sum = sums.template MergeLanes<2>();
  } else {
    RunningSums<Values<double>, 8> sums{{src}, len};
    sums.template AddBlocks<1>(Offset(src, 16) / 8);
    sums.template AddBlocks<8>();
    sums.MergeRegisters();
    sums.template AddBlocks<2>();
    sums.template AddBlocks<1>();
    *sum = sums.template MergeLanes<2>();
  }
  return VecStatus::Ok;
}

template <int L>
VecStatus Statistics<L>::dDotProduct(const double* a, const double* b, int len, double* result) {
  const VecStatus status = CheckArguments(len, a, b, result);
  if (status != VecStatus::Ok) return status;
  *result = L == 0 ? PlainDotProduct<4>(a, b, len) : BlockDotProduct(a, b, len);
  return VecStatus::Ok;
}

template <int L>
VecStatus Statistics<L>::sDotProduct(const float* a, const float* b, int len, float* result) {
  const VecStatus status = CheckArguments(len, a, b, result);
  if (status != VecStatus::Ok) return status;
  *result = L == 0 ? PlainDotProduct<8>(a, b, len) : BlockDotProduct<L>(a, b, len);
  return VecStatus::Ok;
}

template <int L>
VecStatus Statistics<L>::dMinMax(const double* src, int len, double* min, double* max) {
  const VecStatus status = CheckArguments(len, src, min, max);
  if (status != VecStatus::Ok) return status;
  // Two lanes take the elements of even and odd places, and the even one what lies around them.
  Extremes<L, double> even{Get(src), Get(src)};
  int64_t at = 0, pairsEnd = len & ~3;
  if (L == 0) {
    const int64_t lead = Lead(src);
    const bool pairs = Offset(src, 8) == 0 && len >= lead + 8;
    pairsEnd = pairs ? len - (len - lead) % 8 : 0;
    for (; pairs && at < lead; ++at) even.Take(Get(src + at));
  }
  Extremes<L, double> odd = even;
  for (; at < pairsEnd; at += 2) {
    even.Take(Get(src + at));
    odd.Take(Get(src + at + 1));
  }
  const auto merge = [&] {
    if constexpr (L == 0) {
      even.min = even.min < odd.min ? even.min : odd.min;
      even.max = even.max > odd.max ? even.max : odd.max;
    } else {
      even.min = odd.min < even.min ? odd.min : even.min;
      even.max = odd.max > even.max ? odd.max : even.max;
    }
  };
  if (L == 0) merge();
  for (; at < len; ++at) even.Take(Get(src + at));
  if (L != 0) merge();
  *min = even.min;
  *max = even.max;
  return VecStatus::Ok;
}

template <int L>
VecStatus Statistics<L>::sMinMax(const float* src, int len, float* min, float* max) {
  const VecStatus status = CheckArguments(len, src, min, max);
  if (status != VecStatus::Ok) return status;
  const auto extremes = FindExtremes<L, true>(src, len);
  *min = extremes.min;
  *max = extremes.max;
  return VecStatus::Ok;
}

template <int L>
VecStatus Statistics<L>::sMax(const float* src, int len, float* max) {
  const VecStatus status = CheckArguments(len, src, max);
  if (status == VecStatus::Ok) *max = FindExtremes<L, false>(src, len).max;
  return status;
}

template <int L>
VecStatus Statistics<L>::sMaxIndex(const float* src, int len, float* max, int* index) {
  if (!index) return sMax(src, len, max);
  const VecStatus status = CheckArguments(len, src, max);
  if (status != VecStatus::Ok) return status;
  // The value alone is found faster than its place, so the place is searched for only in the first
  // chunk that holds the greatest value.
  constexpr int64_t kChunk = 2048;
  int64_t best = 0;
  float greatest = Get(src);
  for (int64_t at = 0; at < len; at += kChunk) {
    const float found = FindExtremes<L, false>(src + at, len - at < kChunk ? len - at : kChunk).max;
    if (found > greatest) {
      greatest = found;
      best = at;
    }
  }
  using Floats = LevelVec<float, L>;
  while (best + Floats::kLanes < len && !Any(Floats::Load(src + best) == greatest)) {
    best += Floats::kLanes;
  }
  while (best < len - 1 && Get(src + best) != greatest) ++best;
  *max = greatest;
  *index = static_cast<int>(best);
  return VecStatus::Ok;
}

}  // namespace vec

VECTOR_INSTANTIATE(Statistics);
