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
        third.Now().WithAllPassesFrom(second.Now()).Store(between[i - start]);
        for (int c = 0; c < 2; ++c) bands[6 + c][i] = third.Now().AllPassed(c);
      }
    }
    Signal<L> lower(pasts[4]), fourth(pasts[5]), fifth(pasts[6]), lowest(pasts[7]), sixth(pasts[8]);
    for (int i = start; i < end; ++i) {
      lower.Append(Lanes<L>::Load(between[i - start]));
      fourth.AppendFiltered(sections[3], lower);
      fifth.AppendFiltered(sections[4], fourth);
      lowest.Append(fifth.Now().WithAllPassesFrom(fourth.Now()));
      sixth.AppendFiltered(sections[5], lowest);
      for (int c = 0; c < 2; ++c) {
        const double one = sixth.Now().LowPassed(c), two = sixth.Now().AllPassed(c);
        const double three = fifth.Now().AllPassed(c);
        bands[c][i] = one;
        bands[2 + c][i] = two - one;
        bands[4 + c][i] = three - two;
        bands[6 + c][i] -= three;
      }
    }
  }
}

VECTOR_INSTANTIATE(BandSplitting);
