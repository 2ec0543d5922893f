#include "vector/rate_filter.h"
#include "vector/vec.h"

namespace {

/// One number for each section.
template <int L>
struct Sections {
  using Register = LevelVec<double, L>;
  static constexpr int kRegisters = RateFilter::kSections / Register::kLanes;
  Register part[kRegisters];

  VEC_INLINE static Sections Load(const double* from) {
    Sections result;
    for (int i = 0; i < kRegisters; ++i) {
      result.part[i] = Register::Load(from + i * Register::kLanes);
    }
    return result;
  }
  VEC_INLINE void Store(double* to) const {
    for (int i = 0; i < kRegisters; ++i) part[i].Store(to + i * Register::kLanes);
  }

  VEC_INLINE friend Sections operator+(Sections a, Sections b) {
    for (int i = 0; i < kRegisters; ++i) a.part[i] = a.part[i] + b.part[i];
    return a;
  }
  VEC_INLINE friend Sections operator*(Sections a, Sections b) {
    for (int i = 0; i < kRegisters; ++i) a.part[i] = a.part[i] * b.part[i];
    return a;
  }
  VEC_INLINE friend Sections operator+(Sections a, double b) {
    for (Register& part : a.part) part = part + b;
    return a;
  }
  VEC_INLINE friend Sections operator*(Sections a, double b) {
    for (Register& part : a.part) part = part * b;
    return a;
  }

  VEC_INLINE double Sum() const {
    Register sum = part[0];
    for (int i = 1; i < kRegisters; ++i) sum = sum + part[i];
    if constexpr (Register::kLanes == 4) {
      return (sum[0] + sum[2]) + (sum[1] + sum[3]);
    } else {
      return sum[0] + sum[1];
    }
  }
};

}  // namespace

template <int L>
void RateFiltering<L>::Up(const RateFilter* filter, RateFilterPast* past, const float* src,
                          float* dst, int len, double guard) {
  using Numbers = Sections<L>;
  const Numbers f1 = Numbers::Load(filter->f1), f2 = Numbers::Load(filter->f2);
  Numbers w1 = Numbers::Load(past->first), w2 = Numbers::Load(past->second);
  for (int i = 0; i < len; ++i) {
    const double x = (src[i] + guard) * filter->factor;
    const Numbers w = f2 * w2 + x + f1 * w1;
    double direct = filter->direct * x;
    for (int k = 0; k < filter->factor; ++k) {
      const RateFilter::Share& share = filter->shares[k];
      *dst++ = static_cast<float>(
          direct + (Numbers::Load(share.now) * w + Numbers::Load(share.before) * w1).Sum());
      direct = 0;
    }
    w2 = w1;
    w1 = w;
  }
  w1.Store(past->first);
  w2.Store(past->second);
}

template <int L>
void RateFiltering<L>::Down(const RateFilter* filter, RateFilterPast* past, const float* src,
                            float* dst, int len, double guard) {
  // The way up in reverse: each share of a sample flows into a section instead of out of it.
  using Numbers = Sections<L>;
  const Numbers f1 = Numbers::Load(filter->f1), f2 = Numbers::Load(filter->f2);
  Numbers d0 = Numbers::Load(past->first), d1 = Numbers::Load(past->second);
  for (int i = 0; i < len; ++i) {
    const double x = *src++ + guard;
    const Numbers w = Numbers::Load(filter->shares[0].now) * x + d0;
    dst[i] = static_cast<float>(filter->direct * x + w.Sum());
    d0 = Numbers::Load(filter->shares[0].before) * x + d1;
    d1 = {};
    for (int k = filter->factor - 1; k > 0; --k) {
      const double next = *src++ + guard;
      d0 = d0 + Numbers::Load(filter->shares[k].now) * next;
      d1 = d1 + Numbers::Load(filter->shares[k].before) * next;
    }
    d0 = d0 + f1 * w;
    d1 = d1 + f2 * w;
  }
  d0.Store(past->first);
  d1.Store(past->second);
}

VECTOR_INSTANTIATE(RateFiltering);
