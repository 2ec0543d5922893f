// The radix passes of processor levels 1 to 4.
#pragma once

#include "vector/fft/bit_reverse.h"
#include "vector/fft/half.h"

namespace vec {
namespace {

/// sqrt(1/2) as the passes use it, one unit beside the nearest number: another one would change the
/// last bits of every spectrum.
template <class T>
constexpr T kHalfRoot = 0.7071067811865475;
template <>
constexpr float kHalfRoot<float> = 0.70710683f;

/// The complex transform of R values in bit-reversed order, into natural order. That of 16 is two
/// radix-4 passes in one.
template <FFTDirection D, EighthTurn E, int R, class T, int Lanes, class Load>
VEC_INLINE void Transform(Complex<Vec<T, Lanes>> (&x)[R], Load load) {
  using Value = Complex<Vec<T, Lanes>>;
  if constexpr (R == 4) {
    for (int i = 0; i < 4; ++i) x[i] = load(i);
    Butterfly<D>(x);
  } else if constexpr (R == 8) {
    Butterfly<D, E, Vec<T, Lanes>>(x, kHalfRoot<T>, load);
  } else {
    static_assert(R == 16);
    for (int i = 0; i < 16; i += 4) {
      Value y[4] = {load(i), load(i + 1), load(i + 2), load(i + 3)};
      Butterfly<D>(y);
      for (int j = 0; j < 4; ++j) x[i + j] = y[j];
    }
    const auto turn = [](int k, Value a) {
      const Complex<T> root = Root32<T, false>(2 * k);
      return Twiddle<D>(a, Value{root.re, root.im});
    };
    for (int k = 0; k < 4; ++k) {
      Value y[4] = {x[k], x[k + 4], x[k + 8], x[k + 12]};
      if (k > 0) {
        y[1] = turn(2 * k, y[1]);
        y[2] = turn(k, y[2]);
        y[3] = turn(3 * k, y[3]);
      }
      Butterfly<D>(y);
      for (int j = 0; j < 4; ++j) x[k + 4 * j] = y[j];
    }
  }
}

/// Points in rows that lie `stride` points apart.
template <class T>
struct Rows {
  T* data;
  size_t stride;
  VEC_INLINE T* At(size_t row, size_t column) const { return data + 2 * (row * stride + column); }
};

/// Passes work on points in blocks, so that only the first one shuffles. Forward transforms read
/// the caller's samples and leave their spectrum in blocks; inverse ones begin with blocks.
template <FFTDirection D, int Lanes, class T>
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
      Transform<D, kAddFirst>(
          x, [&](int i) __attribute__((always_inline)) {
            const T* point = from + 2 * ReverseBits(i, Log2(R)) * part;
            return D == kForward ? Points::Load(point) : Points::LoadBlock(point);
          });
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
      Transform<D, kAddFirst>(
          x, [&](int i) __attribute__((always_inline)) { return x[i]; });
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
          Value x[R];
          Transform<D, E>(
              x, [&](int i) __attribute__((always_inline)) {
                const Value value = Points::LoadBlock(from.At(row + i * joined, column));
                if (i == 0) return value;
                return Twiddle<D>(value, Points::LoadBlock(factor + 2 * Lanes * (i - 1)));
              });
          factor += 2 * Lanes * (R - 1);
          for (int i = 0; i < R; ++i) {
            T* place = to.At(row + i * joined, column);
            Interleave ? Points::Store(x[i], place) : Points::StoreBlock(x[i], place);
          }
        }
      }
    }
    return factor;
  }

 private:
  /// From registers that hold value i of all groups to registers that hold a block of one group:
  /// x[i + lane] is the block that starts at value i.
  template <int R>
  VEC_INLINE static void GroupsToRegisters(Value (&x)[R]) {
    for (int block = 0; block < R; block += Lanes) {
      Value y[Lanes];
      for (int i = 0; i < Lanes; ++i) y[i] = x[block + Points::Place(i)];
      Points::Transpose(y);
      for (int i = 0; i < Lanes; ++i) x[block + i] = y[i];
    }
  }
  template <int R>
  VEC_INLINE static void GroupsToLanes(Value (&x)[R]) {
    for (int block = 0; block < R; block += Lanes) {
      Value y[Lanes];
      for (int i = 0; i < Lanes; ++i) y[i] = x[block + i];
      Points::Transpose(y);
      for (int i = 0; i < Lanes; ++i) x[block + Points::Place(i)] = y[i];
    }
  }
  template <int R>
  VEC_INLINE static void StoreGroup(const Value (&x)[R], int lane, T* to) {
    for (int i = 0; i < R; i += Lanes) Points::StoreBlock(x[i + lane], to + 2 * i);
  }
};

}  // namespace
}  // namespace vec
