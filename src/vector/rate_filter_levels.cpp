/*
 * Runs all sections of a RateFilter side by side in registers. Up turns each input into `factor`
 * outputs; Down reads `factor` inputs for each output. Both keep the past in local registers and
 * store it at the end, so a stream can be passed in consecutive blocks. Up stores earlier section
 * values there and Down stores sums meant for later samples, so the two can't share one past.
 */
#include "vector/rate_filter.h"

#include "vector/numbers.h"

namespace vec {

namespace {

/// One for each section.
template <int L>
using Sections = Numbers<RateFilter::kSections, L>;

// At either width the even sections and the odd ones are summed apart and joined last.
template <int L>
VEC_INLINE double Sum(const Sections<L>& sections) {
  auto sum = sections.registers[0];
  for (int i = 1; i < Sections<L>::kRegisters; ++i) sum = sum + sections.registers[i];
  if constexpr (Sections<L>::kLanes == 4) {
    return (sum[0] + sum[2]) + (sum[1] + sum[3]);
  } else {
    return sum[0] + sum[1];
  }
}

}  // namespace

template <int L>
void RateFiltering<L>::Up(const RateFilter* filter, RateFilterPast* past, const float* src,
                          float* dst, int len, double guard) {
  const Sections<L> f1 = Sections<L>::Load(filter->f1), f2 = Sections<L>::Load(filter->f2);
  Sections<L> w1 = Sections<L>::Load(past->first), w2 = Sections<L>::Load(past->second);
  for (int i = 0; i < len; ++i) {
    const double x = (src[i] + guard) * filter->factor;
    const Sections<L> w = f2 * w2 + x + f1 * w1;
    double direct = filter->direct * x;
    for (int k = 0; k < filter->factor; ++k) {
      const RateFilter::Share& share = filter->shares[k];
      *dst++ = static_cast<float>(
          direct + Sum<L>(Sections<L>::Load(share.now) * w + Sections<L>::Load(share.before) * w1));
      direct = 0;
    }
    // Only now, because the outputs above need w1 as the value before w.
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
  const Sections<L> f1 = Sections<L>::Load(filter->f1), f2 = Sections<L>::Load(filter->f2);
  // d0 holds what is already due to the next w, d1 what is due to the one after.
  Sections<L> d0 = Sections<L>::Load(past->first), d1 = Sections<L>::Load(past->second);
  for (int i = 0; i < len; ++i) {
    const double x = *src++ + guard;
    const Sections<L> w = Sections<L>::Load(filter->shares[0].now) * x + d0;
    dst[i] = static_cast<float>(filter->direct * x + Sum<L>(w));
    d0 = Sections<L>::Load(filter->shares[0].before) * x + d1;
    d1 = {};
    // Later inputs lie nearer to the next output, so k falls: with factor 4 they meet shares 3, 2
    // and 1.
    for (int k = filter->factor - 1; k > 0; --k) {
      const double next = *src++ + guard;
      d0 = d0 + Sections<L>::Load(filter->shares[k].now) * next;
      d1 = d1 + Sections<L>::Load(filter->shares[k].before) * next;
    }
    d0 = d0 + f1 * w;
    d1 = d1 + f2 * w;
  }
  d0.Store(past->first);
  d1.Store(past->second);
}

}  // namespace vec

VECTOR_INSTANTIATE(RateFiltering);
