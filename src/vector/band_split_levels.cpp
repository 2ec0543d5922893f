#include "vector/band_split.h"
#include "vector/vec.h"

namespace {

/// The chains that share a register. Every section works on another frame: while the first filters
/// frame t, the second filters frame t − 1 and so on, so that none has to wait for the one before.
template <int L, int Lane>
struct Chains {
  using Register = LevelVec<double, L>;

  static constexpr int Longest() {
    int most = 0;
    for (int band = Lane / 2; band < (Lane + Register::kLanes) / 2; ++band) {
      if (BandSplitter::kSections[band] > most) most = BandSplitter::kSections[band];
    }
    return most;
  }
  static constexpr int kLength = Longest();

  /// What each section filters next; the last entry is what leaves the chain.
  Register between[kLength + 1];

  VEC_INLINE void Run(BandSplitter::Section& section, int index, Register guard) {
    const Register x = between[index];
    const Register y = Register::Load(section.b0 + Lane) * x + Register::Load(section.d0 + Lane);
    const Register d0 = Register::Load(section.b1 + Lane) * x + Register::Load(section.d1 + Lane) +
                        Register::Load(section.f1 + Lane) * y;
    const Register d1 =
        Register::Load(section.b2 + Lane) * x + Register::Load(section.f2 + Lane) * y;
    d0.Store(section.d0 + Lane);
    d1.Store(section.d1 + Lane);
    between[index + 1] = y + guard;
  }

  template <int... Index>
  VEC_INLINE void RunAll(BandSplitter& splitter, Register guard,
                         std::integer_sequence<int, Index...>) {
    (Run(splitter.sections[kLength - 1 - Index], kLength - 1 - Index, guard), ...);
  }

  VEC_INLINE void Take(const double* left, const double* right, int frame) {
    const double l = left[frame], r = right[frame];
    if constexpr (Register::kLanes == 4) {
      between[0] = typename Register::Register{l, r, l, r};
    } else {
      between[0] = typename Register::Register{l, r};
    }
  }
  VEC_INLINE void Give(double* const* lanes, int frame) {
    lanes[Lane][frame] = between[kLength][0];
    lanes[Lane + 1][frame] = between[kLength][1];
    if constexpr (Register::kLanes == 4) {
      lanes[Lane + 2][frame] = between[kLength][2];
      lanes[Lane + 3][frame] = between[kLength][3];
    }
  }

  /// Filters the frames at the start and the end of a block, where some sections have nothing to
  /// do.
  void RunEdge(BandSplitter& splitter, const double* left, const double* right,
               double* const* lanes, int from, int to, int len, Register guard) {
    for (int t = from; t < to; ++t) {
      const int first = t < len ? 0 : t - len + 1;
      const int last = t < kLength ? t : kLength - 1;
      if (t < len) Take(left, right, t);
      for (int s = last; s >= first; --s) Run(splitter.sections[s], s, guard);
      if (t >= kLength - 1) Give(lanes, t - kLength + 1);
    }
  }

  static void Split(BandSplitter& splitter, const double* left, const double* right,
                    double* const* lanes, int len, Register guard) {
    Chains chains;
    const int filled = len < kLength - 1 ? len : kLength - 1;
    chains.RunEdge(splitter, left, right, lanes, 0, filled, len, guard);
    for (int t = filled; t < len; ++t) {
      chains.Take(left, right, t);
      chains.RunAll(splitter, guard, std::make_integer_sequence<int, kLength>());
      chains.Give(lanes, t - kLength + 1);
    }
    chains.RunEdge(splitter, left, right, lanes, len, len + kLength - 1, len, guard);
    if constexpr (Lane + Register::kLanes < BandSplitter::kLanes) {
      Chains<L, Lane + Register::kLanes>::Split(splitter, left, right, lanes, len, guard);
    }
  }
};

}  // namespace

template <int L>
void BandSplitting<L>::SplitStereo(BandSplitter* splitter, const double* left, const double* right,
                                   double* const* lanes, int len, double guard) {
  Chains<L, 0>::Split(*splitter, left, right, lanes, len, guard);
}

VECTOR_INSTANTIATE(BandSplitting);
