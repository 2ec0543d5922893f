#include "vector/iir.h"

#include "vector/map.h"
#include "vector/memory.h"

/// The sections follow the header in the same block of memory.
struct alignas(32) IIRState {
  uint32_t kind;
  int32_t sectionCount;

  /// How many samples are filtered in one go.
  static constexpr int kBlock = 8;
  /// Zeros before the impulse response, so that a register can begin before it.
  static constexpr int kZeros = 3;

  /// y = b0 x + d0, then d0 = b1 x + d1 - a1 y and d1 = b2 x - a2 y.
  struct Section {
    double b0, b1, b2, a1, a2;
    double d0, d1;

    // What one unit of a source adds to a block. Sources are the samples of the block and the past,
    // taken as d0 + sign * d1 and d0: in filters for the lowest frequencies d0 and d1 nearly cancel
    // each other, in those for the highest they are nearly equal, and what tells them apart would
    // drown in their rounding.
    double sign;
    double impulse[kZeros + kBlock];  // to the outputs, from the first sample on
    double outputs[2][kBlock];        // to the outputs, from the past
    double past[kBlock + 2][4];       // to the new past, from each source; given twice
  };

  VEC_INLINE Section* Sections() { return reinterpret_cast<Section*>(this + 1); }
};

namespace vec {
namespace {

using Section = IIRState::Section;
constexpr int kBlock = IIRState::kBlock;

/// Follows each unit through one block. Long doubles keep the result true to a double's last bit.
void FindResponses(Section& section) {
  const long double b0 = section.b0, b1 = section.b1, b2 = section.b2;
  const long double a1 = section.a1, a2 = section.a2;
  for (int source = 0; source < kBlock + 2; ++source) {
    const long double sum = source == kBlock;
    long double d0 = source == kBlock + 1, d1 = section.sign * (sum - d0);
    for (int i = 0; i < kBlock; ++i) {
      const long double x = source == i;
      const long double y = b0 * x + d0;
      d0 = b1 * x + d1 - a1 * y;
      d1 = b2 * x - a2 * y;
      if (source == 0) section.impulse[IIRState::kZeros + i] = static_cast<double>(y);
      if (source >= kBlock) section.outputs[source - kBlock][i] = static_cast<double>(y);
    }
    double* past = section.past[source];
    past[0] = past[2] = static_cast<double>(d0 + section.sign * d1);
    past[1] = past[3] = static_cast<double>(d0);
  }
}

/// Sections before a faulty one have their new coefficients already when this fails.
VecStatus SetTaps(const double* taps, IIRState* state) {
  for (int i = 0; i < state->sectionCount; ++i, taps += 6) {
    const double a0 = Get(taps + 3);
    if (a0 == 0 || Get(taps) == 0) return VecStatus::ZeroCoefficient;
    const double scale = 1 / a0;
    Section& section = state->Sections()[i];
    section.b0 = Get(taps) * scale;
    section.b1 = Get(taps + 1) * scale;
    section.b2 = Get(taps + 2) * scale;
    section.a1 = Get(taps + 4) * scale;
    section.a2 = Get(taps + 5) * scale;
    section.sign = section.a1 > 0 ? -1 : 1;
    FindResponses(section);
  }
  return VecStatus::Ok;
}

/// term(0) + term(1) + … + term(Count - 1), added by halves.
template <int Count, int First = 0, class Term>
VEC_INLINE auto SumOf(Term term) {
  if constexpr (Count == 1) {
    return term(First);
  } else {
    return SumOf<Count / 2, First>(term) + SumOf<Count - Count / 2, First + Count / 2>(term);
  }
}

/// Filters whole blocks, as many as there are, and returns their length. All outputs of a block
/// come at once from its samples and the past, so that no sample waits for the one before.
template <int L, class From, class To>
int FilterBlocks(const From* src, To* dst, int len, Section& section) {
  using Register = LevelVec<double, L>;
  constexpr int kLanes = Register::kLanes, kParts = kBlock / kLanes;
  // Fetched here because the compiler must assume that writing to `dst` changes the section.
  Register impulse[kBlock + 4 - kLanes], outputs[2][kParts], past[kBlock + 2];
  for (int i = 0; i < kBlock + 4 - kLanes; ++i) impulse[i] = Register::Load(section.impulse + i);
  for (int i = 0; i < kParts; ++i) {
    outputs[0][i] = Register::Load(section.outputs[0] + i * kLanes);
    outputs[1][i] = Register::Load(section.outputs[1] + i * kLanes);
  }
  for (int i = 0; i < kBlock + 2; ++i) past[i] = Register::Load(section.past[i]);

  Register sum = section.d0 + section.sign * section.d1, d0 = section.d0;
  int at = 0;
  for (; at + kBlock <= len; at += kBlock) {
    Register x[kBlock], y[kParts];
    for (int i = 0; i < kBlock; ++i) x[i] = static_cast<double>(Get(src + at + i));
    for (int part = 0; part < kParts; ++part) {
      const int first = part * kLanes;
      const auto response = [&](int i) { return impulse[IIRState::kZeros + first - i] * x[i]; };
      // Samples behind the first four outputs add nothing to them.
      y[part] = (first < 4 ? SumOf<4>(response) : SumOf<8>(response)) +
                (outputs[0][part] * sum + outputs[1][part] * d0);
    }
    const Register next = SumOf<kBlock>([&](int i) { return past[i] * x[i]; }) +
                          (past[kBlock] * sum + past[kBlock + 1] * d0);
    sum = Rearrange<[](int lane) { return lane & ~1; }>(next, next);
    d0 = Rearrange<[](int lane) { return lane | 1; }>(next, next);
    for (int part = 0; part < kParts; ++part) Convert<To>(y[part]).Store(dst + at + part * kLanes);
  }
  section.d0 = d0[0];
  section.d1 = section.sign * (sum[0] - d0[0]);
  return at;
}

template <int L, class From, class To>
void FilterSection(const From* src, To* dst, int len, Section& section) {
  int at = L == 0 ? 0 : FilterBlocks<L>(src, dst, len, section);
  double d0 = section.d0, d1 = section.d1;
  for (; at < len; ++at) {
    const double x = Get(src + at);
    const double y = section.b0 * x + d0;
    d0 = (section.b1 * x + d1) - section.a1 * y;
    d1 = section.b2 * x - section.a2 * y;
    Put(static_cast<To>(y), dst + at);
  }
  section.d0 = d0;
  section.d1 = d1;
}

/// Four letters, so that a state can be told in a memory dump: II14 for doubles, II18 for floats.
template <class T>
constexpr uint32_t kKind = sizeof(T) == 8 ? 0x49493134 : 0x49493138;

template <class... Kinds>
VecStatus Free(IIRState* state, Kinds... accepted) {
  if (!state) return VecStatus::NullPointer;
  if (((state->kind != accepted) && ...)) return VecStatus::WrongKind;
  VecFree(state);
  return VecStatus::Ok;
}

}  // namespace

template <int L, class T>
VecStatus Filters<L, T>::IIRInitBiquad(IIRState** state, const double* taps, int sectionCount,
                                       const double* initialDelayLine) {
  if (!state || !taps) return VecStatus::NullPointer;
  if (sectionCount < 1) return VecStatus::BadSectionCount;
  void* block = VecMalloc(sizeof(IIRState) + int64_t{sectionCount} * sizeof(Section));
  if (!block) return VecStatus::NoMemory;
  IIRState* made = static_cast<IIRState*>(block);
  made->kind = kKind<T>;
  made->sectionCount = sectionCount;
  for (int i = 0; i < sectionCount; ++i) {
    Section& section = made->Sections()[i];
    section = {};
    if (!initialDelayLine) continue;
    section.d0 = Get(initialDelayLine + 2 * i);
    section.d1 = Get(initialDelayLine + 2 * i + 1);
  }
  const VecStatus status = SetTaps(taps, made);
  if (status != VecStatus::Ok) {
    VecFree(made);
    made = nullptr;
  }
  *state = made;
  return status;
}

template <int L, class T>
VecStatus Filters<L, T>::IIRSetTaps(const double* taps, IIRState* state) {
  if (!taps || !state) return VecStatus::NullPointer;
  return state->kind == kKind<T> ? SetTaps(taps, state) : VecStatus::WrongKind;
}

template <int L, class T>
VecStatus Filters<L, T>::IIRFilter(const T* src, T* dst, int len, IIRState* state) {
  const VecStatus status = CheckArguments(len, state, src, dst);
  if (status != VecStatus::Ok) return status;
  if (state->kind != kKind<T>) return VecStatus::WrongKind;
  // Between sections the samples stay double, in portions that stay in the fastest cache.
  constexpr int kPortion = 1024;
  double samples[kPortion];
  Section* const first = state->Sections();
  Section* const last = first + state->sectionCount - 1;
  for (int at = 0; at < len; at += kPortion) {
    const int count = len - at < kPortion ? len - at : kPortion;
    if (first == last) {
      FilterSection<L>(src + at, dst + at, count, *first);
      continue;
    }
    FilterSection<L>(src + at, samples, count, *first);
    for (Section* section = first + 1; section < last; ++section) {
      FilterSection<L>(samples, samples, count, *section);
    }
    FilterSection<L>(samples, dst + at, count, *last);
  }
  return VecStatus::Ok;
}

template <int L, class T>
VecStatus Filters<L, T>::IIRFree(IIRState* state) {
  return Free(state, kKind<T>);
}

template <int L>
VecStatus OtherFilters<L>::IIRFreeOther(IIRState* state) {
  return Free(state, 0x49493031u, 0x49493032u, 0x49493239u);
}

}  // namespace vec

VECTOR_INSTANTIATE(Filters, float);
VECTOR_INSTANTIATE(Filters, double);
VECTOR_INSTANTIATE(OtherFilters);
