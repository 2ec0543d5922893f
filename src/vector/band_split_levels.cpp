#include "vector/band_split.h"
#include "vector/vec.h"

namespace {

/// A number for each lane, in one register or in two.
template <int L>
struct Lanes {
  using Register = LevelVec<double, L>;
  static constexpr int kRegisters = BandSplitter::kLanes / Register::kLanes;
  Register registers[kRegisters];

  VEC_INLINE static Lanes Load(const double* from) {
    Lanes lanes;
    for (int i = 0; i < kRegisters; ++i) {
      lanes.registers[i] = Register::Load(from + i * Register::kLanes);
    }
    return lanes;
  }
  VEC_INLINE void Store(double* to) const {
    for (int i = 0; i < kRegisters; ++i) registers[i].Store(to + i * Register::kLanes);
  }

  VEC_INLINE double LowPassed(int channel) const { return registers[0][channel]; }
  VEC_INLINE double AllPassed(int channel) const {
    return registers[kRegisters - 1][Register::kLanes - 2 + channel];
  }
  /// Starts the all-passes anew, from what the low-passes have left in `start`.
  VEC_INLINE Lanes WithAllPassesFrom(Lanes start) const {
    if constexpr (kRegisters == 1) {
      return {Shuffle<0, 1, 4, 5>(registers[0], start.registers[0])};
    } else {
      return {registers[0], start.registers[0]};
    }
  }

  VEC_INLINE friend Lanes operator+(Lanes a, Lanes b) {
    for (int i = 0; i < kRegisters; ++i) a.registers[i] = a.registers[i] + b.registers[i];
    return a;
  }
  VEC_INLINE friend Lanes operator*(Lanes a, Lanes b) {
    for (int i = 0; i < kRegisters; ++i) a.registers[i] = a.registers[i] * b.registers[i];
    return a;
  }
};

/// A section at work, with its memory in registers.
template <int L>
class Filter {
 public:
  VEC_INLINE explicit Filter(BandSplitter::Section& section)
      : section_(section), d0_(Lanes<L>::Load(section.d0)), d1_(Lanes<L>::Load(section.d1)) {}
  VEC_INLINE ~Filter() {
    d0_.Store(section_.d0);
    d1_.Store(section_.d1);
  }
  VEC_INLINE Lanes<L> operator()(Lanes<L> x) {
    const Lanes<L> y = Lanes<L>::Load(section_.b0) * x + d0_;
    d0_ = Lanes<L>::Load(section_.b1) * x + d1_ + Lanes<L>::Load(section_.f1) * y;
    d1_ = Lanes<L>::Load(section_.b2) * x + Lanes<L>::Load(section_.f2) * y;
    return y;
  }

 private:
  BandSplitter::Section& section_;
  Lanes<L> d0_, d1_;
};

// Registers have room for the memory of half of the sections, so a part of the signal passes the
// first half of them before it goes on to the others.
constexpr int kPart = 64;

}  // namespace

template <int L>
void BandSplitting<L>::SplitStereo(BandSplitter* splitter, const double* left, const double* right,
                                   double* const* bands, int len, double guard) {
  BandSplitter::Section* const sections = splitter->sections;
  alignas(32) double between[kPart][BandSplitter::kLanes];
  for (int start = 0; start < len; start += kPart) {
    const int end = len - start < kPart ? len : start + kPart;
    {
      Filter<L> first(sections[0]), second(sections[1]), third(sections[2]);
      for (int i = start; i < end; ++i) {
        const double l = left[i] + guard, r = right[i] + guard;
        const double input[] = {l, r, l, r};
        const Lanes<L> x = second(first(Lanes<L>::Load(input)));
        const Lanes<L> y = third(x);
        y.WithAllPassesFrom(x).Store(between[i - start]);
        for (int c = 0; c < 2; ++c) bands[6 + c][i] = y.AllPassed(c);
      }
    }
    Filter<L> fourth(sections[3]), fifth(sections[4]), sixth(sections[5]);
    for (int i = start; i < end; ++i) {
      const Lanes<L> x = fourth(Lanes<L>::Load(between[i - start]));
      const Lanes<L> y = fifth(x);
      const Lanes<L> z = sixth(y.WithAllPassesFrom(x));
      for (int c = 0; c < 2; ++c) {
        bands[c][i] = z.LowPassed(c);
        bands[2 + c][i] = z.AllPassed(c) - z.LowPassed(c);
        bands[4 + c][i] = y.AllPassed(c) - z.AllPassed(c);
        bands[6 + c][i] -= y.AllPassed(c);
      }
    }
  }
}

VECTOR_INSTANTIATE(BandSplitting);
