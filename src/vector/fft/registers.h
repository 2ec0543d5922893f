// The complex transforms of processor levels 1 to 4.
#pragma once

#include "vector/fft/passes.h"
#include "vector/fft/plan.h"
#include "vector/fft/tables.h"

namespace vec {
namespace {

/// A transform first makes groups of a few points and then joins them, pass by pass. A long one
/// cuts its points into rows and does so with each. The rows are joined by the same passes, a strip
/// of columns at a time, which keeps a strip in the cache until it is done.
template <int L, class T>
struct RegisterFFT {
  static constexpr int kLanes = LevelVec<T, L>::kLanes;
  static constexpr int kDirectOrders = sizeof(T) == 8 ? 5 : 4;
  static constexpr int kPassBits = kPlan<L, T>.passBits;

  static constexpr int SplitBits(int bits) {
    return bits <= kPassBits ? 0 : kPlan<L, T>.split[bits - kPassBits - 1];
  }

  /// Calls a function with the number of lanes that 2^bits points fill. Registers of eight are too
  /// long for the shortest transforms.
  template <class Function>
  VEC_INLINE static void WithLanes(int bits, Function function) {
    if (bits > 6 || kLanes < 8) {
      function(Lanes<kLanes>());
    } else {
      function(Lanes<Smaller(kLanes, 4)>());
    }
  }

  static void Lay(FFTSpec<T>& spec, TableSpace& space, int bits) {
    spec.bitReverseTable = space.Take<uint32_t>(size_t{1} << ReversedBits(bits));
    LayRows(spec, space, bits, 0);
    if (bits >= kPlan<L, T>.firstTiled) {
      spec.workSize = Larger(spec.workSize, PointBytes(2 * kPlan<L, T>.tileBits + 1));
    }
  }

  static void Fill(const FFTSpec<T>& spec, const SineTable<T>& sine, int bits) {
    FillBitReverseTable(spec.bitReverseTable, ReversedBits(bits));
    FillRows(spec, sine, bits, 0);
  }

  /// Transforms 2^bits points that lie side by side. The spectrum ends in blocks, where it says.
  template <int Lanes>
  static const T* Forward(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    if (bits > kPassBits) {
      Long<kForward>(spec, data, bits, work);
      return data;
    }
    Whole<kForward, Lanes>(spec, data, bits, work);
    return work;
  }

  /// The way back. The spectrum must be where this says: in `work` in blocks, or in `data` side by
  /// side.
  static bool StartsInWork(int bits) { return bits <= kPassBits; }
  template <int Lanes>
  static void Inverse(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    if (bits > kPassBits) return Long<kInverse>(spec, data, bits, work);
    Whole<kInverse, Lanes>(spec, work, bits, data);
  }

 private:
  static constexpr int32_t PointBytes(int bits) { return int32_t{2 * sizeof(T)} << bits; }

  /// What the first pass does: with eight lanes two radix-4 passes in one.
  template <int Lanes>
  static constexpr int FirstBits(int bits) {
    return Lanes == 8 ? 4 : NextRadixBits<L, T>(bits, 0);
  }

  /// How many bits the table for the bit reversal covers.
  static int ReversedBits(int bits) {
    if (bits > kPassBits) {
      return bits - 2 * (bits < kPlan<L, T>.firstTiled ? 2 : kPlan<L, T>.tileBits);
    }
    int reversed = 0;
    WithLanes(bits, [&]<int N>(Lanes<N>) { reversed = bits - FirstBits<N>(bits) - Log2(N); });
    return reversed;
  }

  static void LayRows(FFTSpec<T>& spec, TableSpace& space, int bits, int depth) {
    const int split = SplitBits(bits);
    if (split == 0 || depth == kFFTDepths) {
      spec.twiddleTable = space.Take<T>(size_t{2} << bits);
      spec.workSize = PointBytes(bits);
      return;
    }
    LayRows(spec, space, bits - split, depth + 1);
    spec.columnRecords[depth] = space.Take<T>(size_t{2} << bits);
    spec.workSize = Larger(spec.workSize, PointBytes(StripBits(bits)));
  }
  static constexpr int StripBits(int bits) { return kPlan<L, T>.strip[bits - kPassBits - 1]; }

  static void FillRows(const FFTSpec<T>& spec, const SineTable<T>& sine, int bits, int depth) {
    const int split = SplitBits(bits);
    if (split == 0 || depth == kFFTDepths) {
      WithLanes(bits, [&]<int N>(Lanes<N>) {
        const int first = FirstBits<N>(bits);
        FillFactors<N>(spec.twiddleTable, sine, bits, first, first, NextRadixBits<L, T>);
      });
      return;
    }
    FillRows(spec, sine, bits - split, depth + 1);
    FillFactors<kLanes>(spec.columnRecords[depth], sine, bits, bits - split,
                        StripBits(bits) - split, NextColumnRadixBits);
  }

  /// The factors for joining rows of 2^rowBits points into 2^bits, in the order in which the passes
  /// use them: strip after strip of 2^columnBits columns, pass after pass.
  template <int Lanes>
  static void FillFactors(T* table, const SineTable<T>& sine, int bits, int rowBits, int columnBits,
                          int (*nextRadixBits)(int, int)) {
    const size_t length = size_t{1} << rowBits, columns = size_t{1} << columnBits;
    for (size_t strip = 0; strip < length; strip += columns) {
      for (int done = rowBits; done < bits;) {
        const int radixBits = nextRadixBits(bits, done);
        for (size_t row = 0; row < size_t{1} << (done - rowBits); ++row) {
          for (size_t column = strip; column < strip + columns; column += Lanes) {
            for (uint32_t i = 1; i < 1u << radixBits; ++i, table += 2 * Lanes) {
              for (int lane = 0; lane < Lanes; ++lane) {
                const size_t place = row * length + column + Neighbours<Lanes, T>::Place(lane);
                const Complex<T> factor =
                    sine.Root(ReverseBits(i, radixBits) * place, done + radixBits);
                table[lane] = factor.re;
                table[lane + Lanes] = factor.im;
              }
            }
          }
        }
        done += radixBits;
      }
    }
  }

  template <FFTDirection D, int Lanes>
  static void Whole(const FFTSpec<T>& spec, const T* from, int bits, T* to) {
    using P = Passes<D, Lanes, T>;
    const int first = FirstBits<Lanes>(bits);
    if constexpr (Lanes == 8) {
      P::template Gather<16>(from, to, bits, spec.bitReverseTable);
    } else if (first == 3) {
      P::template Gather<8>(from, to, bits, spec.bitReverseTable);
    } else {
      P::template Gather<4>(from, to, bits, spec.bitReverseTable);
    }
    JoinGroups<D, Lanes, D == kInverse>(spec, to, to, bits, first);
  }

  /// Joins the groups of 2^first points that the first pass has left in `work`.
  template <FFTDirection D, int Lanes, bool Interleave>
  static void JoinGroups(const FFTSpec<T>& spec, T* work, T* result, int bits, int first) {
    const size_t length = size_t{1} << first;
    JoinRows<D, Lanes, kMultiplyFirst, Interleave>({work, length}, work, {result, length}, bits,
                                                   first, length, spec.twiddleTable,
                                                   NextRadixBits<L, T>);
  }

  /// Joins rows into one transform of 2^bits points, for `columns` of their columns. `work` takes
  /// what lies between the first pass and the last.
  template <FFTDirection D, int Lanes, EighthTurn E, bool Interleave>
  VEC_INLINE static const T* JoinRows(Rows<const T> from, T* work, Rows<T> to, int bits,
                                      int rowBits, size_t columns, const T* factors,
                                      int (*nextRadixBits)(int, int)) {
    using P = Passes<D, Lanes, T>;
    const size_t rows = size_t{1} << (bits - rowBits);
    for (int done = rowBits; done < bits;) {
      const int radixBits = nextRadixBits(bits, done);
      const size_t joined = size_t{1} << (done - rowBits);
      done += radixBits;
      if (done < bits) {
        const Rows<T> between = {work, columns};
        factors =
            radixBits == 3
                ? P::template Join<8, E, false>(from, between, rows, joined, columns, factors)
                : P::template Join<4, E, false>(from, between, rows, joined, columns, factors);
        from = {work, columns};
      } else {
        factors =
            radixBits == 3
                ? P::template Join<8, E, Interleave>(from, to, rows, joined, columns, factors)
                : P::template Join<4, E, Interleave>(from, to, rows, joined, columns, factors);
      }
    }
    return factors;
  }

  template <FFTDirection D>
  static void Long(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    auto* points = reinterpret_cast<Complex<T>*>(data);
    if (bits < kPlan<L, T>.firstTiled) {
      Complex<T> squares[2 * 16];
      BitReverseInPlace<2>(points, bits, spec.bitReverseTable, squares);
    } else {
      BitReverseInPlace<kPlan<L, T>.tileBits>(points, bits, spec.bitReverseTable,
                                              reinterpret_cast<Complex<T>*>(work));
    }
    LongRow<D, 0>(spec, data, bits, work);
  }

  /// Transforms 2^bits points in bit-reversed order. The result stays in blocks, but for that of a
  /// whole inverse transform.
  template <FFTDirection D, int Depth>
  static void LongRow(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    const int split = SplitBits(bits);
    if constexpr (Depth == kFFTDepths) {
      Row<D>(spec, data, bits, work);
    } else {
      if (split == 0) return Row<D>(spec, data, bits, work);
      const int rowBits = bits - split;
      const size_t length = size_t{1} << rowBits, columns = size_t{1} << (StripBits(bits) - split);
      for (size_t row = 0; row < size_t{1} << split; ++row) {
        LongRow<D, Depth + 1>(spec, data + 2 * row * length, rowBits, work);
      }
      constexpr bool kInterleave = D == kInverse && Depth == 0;
      const T* factors = spec.columnRecords[Depth];
      for (size_t column = 0; column < length; column += columns) {
        const Rows<T> strip = {data + 2 * column, length};
        factors = JoinRows<D, kLanes, kAddFirst, kInterleave>({strip.data, length}, work, strip,
                                                              bits, rowBits, columns, factors,
                                                              NextColumnRadixBits);
      }
    }
  }

  template <FFTDirection D>
  static void Row(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    using P = Passes<D, kLanes, T>;
    const int first = FirstBits<kLanes>(bits);
    if constexpr (kLanes == 8) {
      P::template Read<16>(data, work, bits);
    } else if (first == 3) {
      P::template Read<8>(data, work, bits);
    } else {
      P::template Read<4>(data, work, bits);
    }
    JoinGroups<D, kLanes, false>(spec, work, data, bits, first);
  }
};

}  // namespace
}  // namespace vec
