#include "effect/band_split.h"

#include "vector/numbers.h"

namespace vec {

namespace {

template <int L>
using Lanes = Numbers<BandSplitter::kLanes, L>;

// Two lanes for the channels of the low-passed signal, then two for the all-passed one.

template <int L>
VEC_INLINE double LowPassed(const Lanes<L>& lanes, int channel) {
  return lanes[channel];
}
template <int L>
VEC_INLINE double AllPassed(const Lanes<L>& lanes, int channel) {
  return lanes[2 + channel];
}
/// Starts the all-passes anew, from what the low-passes have left in `start`.
template <int L>
VEC_INLINE Lanes<L> WithAllPassesFrom(const Lanes<L>& lanes, const Lanes<L>& start) {
  if constexpr (Lanes<L>::kRegisters == 1) {
    return {Shuffle<0, 1, 4, 5>(lanes.registers[0], start.registers[0])};
  } else {
    return {lanes.registers[0], start.registers[0]};
  }
}

/// A signal on its way, with its past in registers.
template <int L>
class Signal {
 public:
  VEC_INLINE explicit Signal(BandSplitter::Past& past)
      : past_(past), now_(Lanes<L>::Load(past.last)), last_(Lanes<L>::Load(past.before)) {}
  VEC_INLINE ~Signal() {
    now_.Store(past_.last);
    last_.Store(past_.before);
  }

  VEC_INLINE const Lanes<L>& Now() const { return now_; }
  VEC_INLINE void Append(Lanes<L> next) {
    before_ = last_;
    last_ = now_;
    now_ = next;
  }
  VEC_INLINE void AppendFiltered(const BandSplitter::Section& section, const Signal& x) {
    // The newest sample comes last, so that the next section needn't wait for all the sums.
    Append(Lanes<L>::Load(section.b1) * x.last_ + Lanes<L>::Load(section.b2) * x.before_ +
           Lanes<L>::Load(section.f2) * last_ + Lanes<L>::Load(section.f1) * now_ +
           Lanes<L>::Load(section.b0) * x.now_);
  }

 private:
  BandSplitter::Past& past_;
  Lanes<L> now_, last_, before_;
};

// Registers have room for the past of half of the signals, so a part of the sound passes the first
// half of the sections before it goes on to the others.
constexpr int kPart = 64;

}  // namespace

template <int L>
void BandSplitting<L>::SplitStereo(BandSplitter* splitter, const double* left, const double* right,
                                   double* const* bands, int len, double guard) {
  const auto& sections = splitter->sections;
  auto& pasts = splitter->pasts;
  alignas(32) double between[kPart][BandSplitter::kLanes];
  for (int start = 0; start < len; start += kPart) {
    const int end = len - start < kPart ? len : start + kPart;
    {
      Signal<L> input(pasts[0]), first(pasts[1]), second(pasts[2]), third(pasts[3]);
      for (int i = start; i < end; ++i) {
        const double l = left[i] + guard, r = right[i] + guard;
        const double both[] = {l, r, l, r};
        input.Append(Lanes<L>::Load(both));
        first.AppendFiltered(sections[0], input);
        second.AppendFiltered(sections[1], first);
        third.AppendFiltered(sections[2], second);
        WithAllPassesFrom<L>(third.Now(), second.Now()).Store(between[i - start]);
        for (int c = 0; c < 2; ++c) bands[6 + c][i] = AllPassed<L>(third.Now(), c);
      }
    }
    Signal<L> lower(pasts[4]), fourth(pasts[5]), fifth(pasts[6]), lowest(pasts[7]), sixth(pasts[8]);
    for (int i = start; i < end; ++i) {
      lower.Append(Lanes<L>::Load(between[i - start]));
      fourth.AppendFiltered(sections[3], lower);
      fifth.AppendFiltered(sections[4], fourth);
      lowest.Append(WithAllPassesFrom<L>(fifth.Now(), fourth.Now()));
      sixth.AppendFiltered(sections[5], lowest);
      for (int c = 0; c < 2; ++c) {
        const double one = LowPassed<L>(sixth.Now(), c), two = AllPassed<L>(sixth.Now(), c);
        const double three = AllPassed<L>(fifth.Now(), c);
        bands[c][i] = one;
        bands[2 + c][i] = two - one;
        bands[4 + c][i] = three - two;
        bands[6 + c][i] -= three;
      }
    }
  }
}

}  // namespace vec

VECTOR_INSTANTIATE(BandSplitting);
