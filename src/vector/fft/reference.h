// The complex transforms of processor level 0.
#pragma once

#include "vector/fft/rotation.h"
#include "vector/fft/tables.h"

namespace vec {
namespace {

/// The complex transforms of processor level 0, plain and scalar. Up to 1024 points they are radix
/// passes on data in bit-reversed order. Longer ones are cut into rows of at most 1024 points, and
/// the columns across the rows are transformed four at a time in the work buffer, which keeps all
/// work inside the first-level cache.
template <class T>
struct ReferenceFFT {
  static constexpr int kLanes = 1;         // of the tables for the real passes
  static constexpr int kDirectOrders = 5;  // up to here one small network does it all
  static constexpr int kPassBits = 10;
  static constexpr bool kDouble = sizeof(T) == 8;

  /// log2 of the number of rows that 2^bits points are cut into; 0 leaves them whole. Up to four
  /// times 1024 points stay whole and are joined by radix-2 passes.
  static constexpr int SplitBits(int bits) {
    // Both lists have 14 entries, so they reach 2^25 points in doubles and 2^26 in floats, which
    // is what the greatest orders, 26 and 27, come down to after halving. Raising kMaxOrder means
    // lengthening them.
    constexpr int kFirst = kDouble ? 12 : 13;
    constexpr int8_t kDoubleBits[] = {4, 5, 6, 7, 7, 8, 9, 9, 9, 8, 8, 9, 9, 9};
    constexpr int8_t kSingleBits[] = {6, 6, 7, 8, 8, 8, 10, 10, 10, 10, 10, 10, 10, 10};
    if (bits < kFirst) return 0;
    return (kDouble ? kDoubleBits : kSingleBits)[bits - kFirst];
  }

  /// Radix-4 factors for 2^bits points: w^k, w^2k, w^3k for each k of the first quarter.
  static size_t RecordValues(int bits) { return ((size_t{1} << bits) / 4) * 6; }

  static void Lay(FFTSpec<T>& spec, TableSpace& space, int bits) {
    // One entry stands for 16 points, and Fill passes the matching bits - 4. Transforms that get
    // here have 64 points or more, so there are at least 4 entries.
    spec.bitReverseTable = space.Take<uint32_t>((size_t{1} << bits) / 16);
    LayLevel(spec, space, bits, 0);
  }

  // Descends into the rows first, then lays the tables that join them. FillLevel and
  // TransformReversed split and stop by the same test; change it in all three together, because it
  // decides which pointers of the spec are set and how long their tables are.
  static void LayLevel(FFTSpec<T>& spec, TableSpace& space, int bits, int depth) {
    const int split = SplitBits(bits);
    if (split == 0 || depth == kFFTDepths) {
      spec.twiddleTable = space.Take<T>(RecordValues(Smaller(bits, kPassBits)));
      if (bits > kPassBits) spec.combineTable = space.Take<T>((size_t{1} << bits) / 2);
      return;
    }
    LayLevel(spec, space, bits - split, depth + 1);
    spec.columnTwiddleTables[depth] = space.Take<T>(RecordValues(split));
    // One complex factor, hence two values, for each of the 2^bits points.
    spec.columnRecords[depth] = space.Take<T>(size_t{2} << bits);
    // Room for four columns of 2^split complex values: 1024 rows of floats take 32 << 10 = 32768
    // bytes. The depths share one buffer, since a row is finished before the columns across it are
    // gathered, so the largest need is enough.
    spec.workSize = Larger(spec.workSize, static_cast<int32_t>(8 * sizeof(T)) << split);
  }

  static void Fill(const FFTSpec<T>& spec, const SineTable<T>& sine, int bits) {
    FillBitReverseTable(spec.bitReverseTable, bits - 4);
    FillLevel(spec, sine, bits, 0);
  }

  static void FillLevel(const FFTSpec<T>& spec, const SineTable<T>& sine, int bits, int depth) {
    const int split = SplitBits(bits);
    if (split == 0 || depth == kFFTDepths) {
      FillRecords(spec.twiddleTable, sine, Smaller(bits, kPassBits));
      if (bits > kPassBits) {
        auto* pairs = reinterpret_cast<Complex<T>*>(spec.combineTable);
        // These fit the last join, which spans all points. The shorter joins step through the same
        // table.
        for (size_t k = 0; k < (size_t{1} << bits) / 4; ++k) pairs[k] = sine.Root(k, bits);
      }
      return;
    }
    const int rest = bits - split;
    FillLevel(spec, sine, rest, depth + 1);
    FillRecords(spec.columnTwiddleTables[depth], sine, split);
    auto* factor = reinterpret_cast<Complex<T>*>(spec.columnRecords[depth]);
    for (size_t column = 0; column < size_t{1} << rest; column += 4) {
      // The row number is reversed because the points are: of 16 rows, row 1 holds samples 8, 24,
      // 40 and so on, so its place c needs the power 8 * c. Four columns of one row, then the next
      // row, is the order in which TransformReversed reads the factors.
      for (uint32_t row = 0; row < 1u << split; ++row) {
        for (size_t j = 0; j < 4; ++j) {
          *factor++ = sine.Root((column + j) * ReverseBits(row, split), bits);
        }
      }
    }
  }

  static void FillRecords(T* table, const SineTable<T>& sine, int bits) {
    auto* factor = reinterpret_cast<Complex<T>*>(table);
    for (size_t k = 0; k < (size_t{1} << bits) / 4; ++k) {
      for (size_t power = 1; power <= 3; ++power) *factor++ = sine.Root(power * k, bits);
    }
  }

  template <class Function>
  static void WithLanes(int, Function function) {
    function(Lanes<1>());
  }

  template <int>
  static const T* Forward(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    // The spectrum stays in `data`. The caller reads it as blocks, which with one lane are the
    // same as plain pairs.
    Transform<kForward>(spec, data, bits, work);
    return data;
  }
  // So the real pass before an inverse transform works in place, and the work buffer needs to hold
  // nothing but columns.
  static bool StartsInWork(int) { return false; }
  template <int>
  static void Inverse(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    Transform<kInverse>(spec, data, bits, work);
  }

  template <FFTDirection D>
  static void Transform(const FFTSpec<T>& spec, T* data, int bits, T* work) {
    auto* points = reinterpret_cast<Complex<T>*>(data);
    Complex<T> squares[2 * 16];
    // Reversing the points first lets all later passes run in place and end in natural order.
    BitReverseInPlace<2>(points, bits, spec.bitReverseTable, squares);
    TransformReversed<D>(spec, points, bits, 0, reinterpret_cast<Complex<T>*>(work));
  }

  template <FFTDirection D>
  static void TransformReversed(const FFTSpec<T>& spec, Complex<T>* data, int bits, int depth,
                                Complex<T>* work) {
    // The points come in bit-reversed order. Each row of them is then in that order itself, so the
    // recursion needs no further reversal, and rows of equal length share their tables.
    const int split = SplitBits(bits);
    if (split == 0 || depth == kFFTDepths) return TransformWhole<D>(spec, data, bits);

    const size_t rows = size_t{1} << split, length = size_t{1} << (bits - split);
    for (size_t row = 0; row < rows; ++row) {
      TransformReversed<D>(spec, data + row * length, bits - split, depth + 1, work);
    }
    // This pointer runs on through all columns and isn't reset between strips.
    const auto* factor = reinterpret_cast<const Complex<T>*>(spec.columnRecords[depth]);
    for (size_t column = 0; column < length; column += 4) {
      for (size_t row = 0; row < rows; ++row) {
        for (size_t j = 0; j < 4; ++j) {
          // Each column becomes contiguous in `work`, so that Passes can treat it as a short
          // transform of its own.
          work[j * rows + row] = Twiddle<D>(data[row * length + column + j], *factor++);
        }
      }
      for (size_t j = 0; j < 4; ++j) {
        Passes<D>(work + j * rows, split, spec.columnTwiddleTables[depth]);
      }
      for (size_t row = 0; row < rows; ++row) {
        for (size_t j = 0; j < 4; ++j) data[row * length + column + j] = work[j * rows + row];
      }
    }
  }

  template <FFTDirection D>
  static void TransformWhole(const FFTSpec<T>& spec, Complex<T>* data, int bits) {
    // For example, 4096 points are four blocks of 1024, then joined with spans of 1024 and 2048.
    // Up to 1024 points the join loop doesn't run, and no combineTable is laid.
    const size_t count = size_t{1} << bits, block = Smaller(count, size_t{1} << kPassBits);
    for (size_t start = 0; start < count; start += block) {
      Passes<D>(data + start, Smaller(bits, kPassBits), spec.twiddleTable);
    }
    const auto* factors = reinterpret_cast<const Complex<T>*>(spec.combineTable);
    for (size_t span = block; span < count; span *= 2) Join<D>(data, count, span, factors);
  }

  /// One radix-2 pass. The factors cover a quarter circle; the second half of a block takes the
  /// same ones, turned by another quarter.
  template <FFTDirection D>
  static void Join(Complex<T>* data, size_t count, size_t span, const Complex<T>* factors) {
    // With 4096 points and a span of 1024 the step is 2, as a joined block of 2048 needs every
    // second factor.
    const size_t half = span / 2, step = count / (2 * span);
    for (Complex<T>* low = data; low < data + count; low += 2 * span) {
      Complex<T>* high = low + span;
      for (size_t k = 0; k < half; ++k) {
        const Complex<T> a = low[k], b = Twiddle<D>(high[k], factors[k * step]);
        const Complex<T> c = low[k + half];
        const Complex<T> d = QuarterTurn<D>(Twiddle<D>(high[k + half], factors[k * step]));
        low[k] = a + b;
        high[k] = a - b;
        low[k + half] = c + d;
        high[k + half] = c - d;
      }
    }
  }

  /// Transforms 2^bits points in bit-reversed order, 4 at least.
  template <FFTDirection D>
  static void Passes(Complex<T>* x, int bits, const T* records) {
    // An even number of bits takes radix-4 passes alone. An odd one puts a radix-2 pass after the
    // first: 128 = 4 * 2 * 4 * 4.
    const size_t count = size_t{1} << bits;
    for (size_t i = 0; i < count; i += 4) Join4<D>(x + i, 1, x[i], x[i + 1], x[i + 2], x[i + 3]);

    const auto* factors = reinterpret_cast<const Complex<T>*>(records);
    size_t span = 4;
    if (bits % 2 == 1) {
      // The record for k = count / 8 holds the turns by 1, 2 and 3 eighths of a circle. With 32
      // points that is k = 4, at index 12.
      const Complex<T>* eighth = factors + count / 8 * 3;
      for (size_t i = 0; i < count; i += 8) {
        Complex<T>* y = x + i;
        const Complex<T> t[4] = {y[4], Twiddle<D>(y[5], eighth[0]), QuarterTurn<D>(y[6]),
                                 Twiddle<D>(y[7], eighth[2])};
        for (int k = 0; k < 4; ++k) {
          y[k + 4] = y[k] - t[k];
          y[k] = y[k] + t[k];
        }
      }
      span = 8;
    }
    for (; span < count; span *= 4) {
      // Records are three factors long, and place k of a block of 4 * span points uses record k *
      // count / (4 * span).
      const size_t step = count / (4 * span) * 3;
      for (Complex<T>* y = x; y < x + count; y += 4 * span) {
        // At place 0 all factors are 1, so the products are left out.
        Join4<D>(y, span, y[0], y[span], y[2 * span], y[3 * span]);
        const Complex<T>* w = factors + step;
        for (size_t k = 1; k < span; ++k, w += step) {
          // The second and third quarters are swapped by the bit reversal, so the second takes
          // w^2k, at w[1], and the third w^k, at w[0].
          Join4<D>(y + k, span, y[k], Twiddle<D>(y[k + span], w[1]),
                   Twiddle<D>(y[k + 2 * span], w[0]), Twiddle<D>(y[k + 3 * span], w[2]));
        }
      }
    }
  }

  // The values are passed as copies, so the results may overwrite the places they came from.
  template <FFTDirection D>
  VEC_INLINE static void Join4(Complex<T>* y, size_t span, Complex<T> a, Complex<T> b, Complex<T> c,
                               Complex<T> d) {
    Complex<T> x[4] = {a, b, c, d};
    Butterfly<D>(x);
    for (size_t i = 0; i < 4; ++i) y[i * span] = x[i];
  }
};

}  // namespace
}  // namespace vec
