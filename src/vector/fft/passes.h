// The radix passes of processor levels 1 to 4.
#pragma once

#include "vector/fft/bit_reverse.h"
#include "vector/fft/small.h"

namespace {

/// How a value turns by an eighth of a circle; it decides the last bit.
enum class EighthTurn { kMultiplyFirst, kAddFirst };
using enum EighthTurn;

/// sqrt(1/2) as the passes have always used it, one unit beside the nearest number.
template <typename T>
constexpr T kHalfRoot = 0.7071067811865475;
template <>
constexpr float kHalfRoot<float> = 0.70710683f;

template <FFTDirection D, EighthTurn E, typename V>
VEC_INLINE Complex<V> TurnEighth(Complex<V> a, V root) {
  if constexpr (E == kAddFirst) {
    return (a + QuarterTurn<D>(a)) * root;
  } else {
    return a * root + QuarterTurn<D>(a * root);
  }
}

/// The complex transform of R values in bit-reversed order, into natural order. That of 16 is two
/// radix-4 passes in one.
template <FFTDirection D, EighthTurn E, int R, typename T, int Lanes>
VEC_INLINE void Butterfly(Complex<Vec<T, Lanes>> (&x)[R]) {
  using Value = Complex<Vec<T, Lanes>>;
  if constexpr (R == 4) {
    Butterfly<D>(x);
  } else if constexpr (R == 8) {
    const Vec<T, Lanes> root = kHalfRoot<T>;
    Value even[4] = {x[0], x[1], x[2], x[3]}, odd[4] = {x[4], x[5], x[6], x[7]};
    Butterfly<D>(even);
    Butterfly<D>(odd);
    odd[1] = TurnEighth<D, E>(odd[1], root);
    odd[2] = QuarterTurn<D>(odd[2]);
    odd[3] = QuarterTurn<D>(TurnEighth<D, E>(odd[3], root));
    for (int i = 0; i < 4; ++i) {
      x[i] = even[i] + odd[i];
      x[i + 4] = even[i] - odd[i];
    }
  } else {
    static_assert(R == 16);
    for (int i = 0; i < 16; i += 4) {
      Value y[4] = {x[i], x[i + 1], x[i + 2], x[i + 3]};
      Butterfly<D>(y);
      for (int j = 0; j < 4; ++j) x[i + j] = y[j];
    }
    for (int k = 0; k < 4; ++k) {
      Value y[4] = {x[k], Rotate32<D, false, T>(4 * k, x[k + 4]),
                    Rotate32<D, false, T>(2 * k, x[k + 8]),
                    Rotate32<D, false, T>(6 * k, x[k + 12])};
      Butterfly<D>(y);
      for (int j = 0; j < 4; ++j) x[k + 4 * j] = y[j];
    }
  }
}

/// Points in rows that lie `stride` points apart.
template <typename T>
struct Rows {
  T* data;
  size_t stride;
  VEC_INLINE T* At(size_t row, size_t column) const { return data + 2 * (row * stride + column); }
};

/// Between the first pass and the last, points lie in blocks: a register of real parts, then one of
/// imaginary parts. So no pass in between shuffles. The points of a block stand in the order in
/// which Neighbours loads them.
template <FFTDirection D, int Lanes, typename T>
struct Passes {
  using Points = Neighbours<Lanes, T>;
  using V = Vec<T, Lanes>;
  using Value = Complex<V>;

  /// The first pass, over 2^bits points in natural order. It transforms groups of R points that lie
  /// as far apart as they can. Neighbours belong to different groups, so a register holds one value
  /// of each of many groups. The table reverses the bits that are left.
  template <int R>
  static void Gather(const T* data, T* work, int bits, const uint32_t* table) {
    const size_t part = (size_t{1} << bits) / R, steps = part / Lanes;
    for (size_t step = 0; step < steps; ++step) {
      const T* from = data + 2 * Lanes * size_t{table[step]};
      Value x[R];
      for (int i = 0; i < R; ++i) x[ReverseBits(i, Log2(R))] = Points::Load(from + 2 * i * part);
      Butterfly<D, kAddFirst>(x);
      GroupsToRegisters(x);
      for (int lane = 0; lane < Lanes; ++lane) {
        const size_t group = step + ReverseBits(Points::Place(lane), Log2(Lanes)) * steps;
        StoreGroup(x, lane, work + 2 * R * group);
      }
    }
  }

  /// The first pass over points that are in bit-reversed order already.
  template <int R>
  static void Read(const T* data, T* work, int bits) {
    for (size_t at = 0; at < size_t{2} << bits; at += 2 * R * Lanes) {
      Value x[R];
      for (int lane = 0; lane < Lanes; ++lane) {
        for (int i = 0; i < R; i += Lanes) {
          x[i + lane] = Points::Load(data + at + 2 * (lane * R + i));
        }
      }
      GroupsToLanes(x);
      Butterfly<D, kAddFirst>(x);
      GroupsToRegisters(x);
      for (int lane = 0; lane < Lanes; ++lane) StoreGroup(x, lane, work + at + 2 * R * lane);
    }
  }

  /// One later pass. The rows hold finished transforms, each as long as `joined` rows together; R
  /// neighbours of these become one. Returns the end of the factors it has used.
  template <int R, EighthTurn E, bool Interleave>
  static const T* Join(Rows<const T> from, Rows<T> to, size_t rows, size_t joined, size_t columns,
                       const T* factors) {
    const T* factor = factors;
    for (size_t group = 0; group < rows; group += R * joined) {
      factor = factors;
      for (size_t row = group; row < group + joined; ++row) {
        for (size_t column = 0; column < columns; column += Lanes) {
          Value x[R] = {LoadBlock(from.At(row, column))};
          for (int i = 1; i < R; ++i, factor += 2 * Lanes) {
            x[i] = Twiddle<D>(LoadBlock(from.At(row + i * joined, column)), LoadBlock(factor));
          }
          Butterfly<D, E>(x);
          for (int i = 0; i < R; ++i) {
            T* place = to.At(row + i * joined, column);
            Interleave ? Points::Store(x[i], place) : StoreBlock(x[i], place);
          }
        }
      }
    }
    return factor;
  }

 private:
  static constexpr int Log2(int value) { return __builtin_ctz(value); }

  VEC_INLINE static Value LoadBlock(const T* from) {
    return {V::Load(from), V::Load(from + Lanes)};
  }
  VEC_INLINE static void StoreBlock(Value value, T* to) {
    value.re.Store(to);
    value.im.Store(to + Lanes);
  }

  /// From registers that hold value i of all groups to registers that hold a block of one group:
  /// x[i + lane] is the block that starts at value i.
  template <int R>
  VEC_INLINE static void GroupsToRegisters(Value (&x)[R]) {
    for (int block = 0; block < R; block += Lanes) {
      V re[Lanes], im[Lanes];
      for (int i = 0; i < Lanes; ++i) {
        re[i] = x[block + Points::Place(i)].re;
        im[i] = x[block + Points::Place(i)].im;
      }
      Points::Transpose(re);
      Points::Transpose(im);
      for (int i = 0; i < Lanes; ++i) x[block + i] = {re[i], im[i]};
    }
  }
  template <int R>
  VEC_INLINE static void GroupsToLanes(Value (&x)[R]) {
    for (int block = 0; block < R; block += Lanes) {
      V re[Lanes], im[Lanes];
      for (int i = 0; i < Lanes; ++i) {
        re[i] = x[block + i].re;
        im[i] = x[block + i].im;
      }
      Points::Transpose(re);
      Points::Transpose(im);
      for (int i = 0; i < Lanes; ++i) x[block + Points::Place(i)] = {re[i], im[i]};
    }
  }
  template <int R>
  VEC_INLINE static void StoreGroup(const Value (&x)[R], int lane, T* to) {
    for (int i = 0; i < R; i += Lanes) StoreBlock(x[i + lane], to + 2 * i);
  }
};

}  // namespace
