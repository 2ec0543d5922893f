// Real transforms of up to 32 samples: fixed networks of sums and products without tables. All
// processor levels and both precisions run the same ones. The order of the operations
// decides the last bits of the results; the tests hold them, so that what was rendered once comes
// out the same again. Each network reads all its input before it writes: source and destination may
// be one.
#pragma once

#include "vector/fft/rotation.h"

namespace vec {
namespace {

/// Scaled transforms multiply the first sums and differences of their input, not their results.
template <class T, bool Scaled>
struct FirstStage {
  T factor;
  VEC_INLINE T operator()(T value) const { return Scaled ? value * factor : value; }
};

template <int Order, class T, bool Scaled>
void ForwardSmall(const T* source, T* y, T factor) {
  const FirstStage<T, Scaled> first{factor};
  constexpr T h = kRotation<T>[4].re;
  constexpr int n = 1 << Order;
  T x[n];
  for (int i = 0; i < n; ++i) x[i] = source[i];
  /// Bin k is a + b, and its mirror N/2 - k the conjugate of a - b.
  const auto store = [&](int k, Complex<T> a, Complex<T> b) {
    y[2 * k] = a.re + b.re;
    y[2 * k + 1] = b.im + a.im;
    y[n - 2 * k] = a.re - b.re;
    y[n - 2 * k + 1] = b.im - a.im;
  };

  if constexpr (Order == 0) {
    y[0] = first(x[0]);
  } else if constexpr (Order == 1) {
    y[0] = first(x[0] + x[1]);
    y[1] = first(x[0] - x[1]);
  } else if constexpr (Order == 2) {
    const T even = first(x[0] + x[2]), odd = first(x[1] + x[3]);
    y[0] = even + odd;
    y[1] = even - odd;
    y[2] = first(x[0] - x[2]);
    y[3] = first(x[3] - x[1]);
  } else if constexpr (Order == 3) {
    T s[4], d[4];
    for (int i = 0; i < 4; ++i) {
      s[i] = first(x[i] + x[i + 4]);
      d[i] = first(x[i] - x[i + 4]);
    }
    y[0] = (s[0] + s[2]) + (s[1] + s[3]);
    y[1] = (s[0] + s[2]) - (s[1] + s[3]);
    y[4] = s[0] - s[2];
    y[5] = s[3] - s[1];
    store(1, {d[0], -d[2]}, {h * (d[1] - d[3]), -h * (d[1] + d[3])});
  } else {
    // Halves of the input added and subtracted, the differences as complex values.
    T s[n / 2];
    Complex<T> z[n / 4];
    for (int i = 0; i < n / 2; ++i) s[i] = first(x[i] + x[i + n / 2]);
    for (int i = 0; i < n / 4; ++i) {
      z[i] = {first(x[i] - x[i + n / 2]), first(x[i + 3 * n / 4] - x[i + n / 4])};
    }
    T p[n / 4], q[n / 4];
    for (int i = 0; i < n / 4; ++i) {
      p[i] = s[i] + s[i + n / 4];
      q[i] = s[i] - s[i + n / 4];
    }
    // The differences turn by multiples of 1/N of a circle; they lead to the odd bins.
    for (int i = 1; i < n / 4; ++i) {
      z[i] = i == n / 8 ? Complex<T>{h * (z[i].im + z[i].re), h * (z[i].im - z[i].re)}
                        : Rotate<kForward>(32 / n * i, z[i]);
    }

    Complex<T> odd[4];
    if constexpr (Order == 4) {
      y[0] = (p[0] + p[2]) + (p[1] + p[3]);
      y[1] = (p[0] + p[2]) - (p[1] + p[3]);
      y[8] = p[0] - p[2];
      y[9] = p[3] - p[1];
      const T a = h * q[1], b = -h * q[3];
      store(2, {q[0], -q[2]}, {b + a, b - a});
      for (int i = 0; i < 4; ++i) odd[i] = z[i];
    } else {
      static_assert(Order == 5);
      const T sum = p[1] + p[5], other = p[3] + p[7], a = h * (p[1] - p[5]), b = h * (p[7] - p[3]);
      y[0] = ((p[0] + p[4]) + (p[2] + p[6])) + (sum + other);
      y[1] = ((p[0] + p[4]) + (p[2] + p[6])) - (sum + other);
      y[16] = (p[0] + p[4]) - (p[2] + p[6]);
      y[17] = other - sum;
      store(4, {p[0] - p[4], p[6] - p[2]}, {a + b, b - a});

      const Complex<T> c0 = {q[0], s[12] - s[4]}, c1 = Rotate<kForward>(2, Complex<T>{q[1], -q[5]});
      const Complex<T> c2 = {h * q[2] - h * q[6], -h * q[6] - h * q[2]};
      const Complex<T> c3 = Rotate<kForward>(6, Complex<T>{q[3], -q[7]});
      store(2, c0 + c2, c1 + c3);
      store(10, c0 - c2, {c1.im - c3.im, c3.re - c1.re});

      Complex<T> d[4];
      for (int i = 0; i < 4; ++i) {
        odd[i] = z[i] + z[i + 4];
        d[i] = z[i] - z[i + 4];
      }
      const Complex<T> turned2 = QuarterTurn<kForward>(d[2]), turned3 = QuarterTurn<kForward>(d[3]);
      const Complex<T> e = (d[1] + turned3) * h, f = (d[1] - turned3) * h;
      store(5, d[0] + turned2, {e.re + e.im, e.im - e.re});
      store(13, d[0] - turned2, {f.im - f.re, -f.im - f.re});
    }
    store(1, odd[0] + odd[2], odd[1] + odd[3]);
    store(n / 4 + 1, odd[0] - odd[2], {odd[1].im - odd[3].im, odd[3].re - odd[1].re});
  }
}

template <class T>
VEC_INLINE T Twice(T value) {
  return value + value;
}

/// What the bins a, b and their mirrors N/2 - a, N/2 - b give to the outputs q modulo 4, but for
/// its rotation. `s` holds the sums, `d` the differences of each bin and its mirror.
template <class T>
VEC_INLINE Complex<T> FoldBins(const Complex<T>* s, const Complex<T>* d, int a, int b, int q) {
  switch (q) {
    case 0:
      return {s[a].re + s[b].re, d[a].im - d[b].im};
    case 1:
      return {d[a].re - s[b].im, s[a].im - d[b].re};
    case 2:
      return {s[a].re - s[b].re, d[a].im + d[b].im};
    default:
      return {d[a].re + s[b].im, s[a].im + d[b].re};
  }
}

template <int Order, class T, bool Scaled>
void InverseSmall(const T* source, T* x, T factor) {
  static_assert(Order >= 2, "Below, both directions are the same.");
  const FirstStage<T, Scaled> first{factor};
  constexpr T h = kRotation<T>[4].re;
  constexpr int n = 1 << Order, half = n / 2;
  T p[n];
  for (int i = 0; i < n; ++i) p[i] = source[i];

  // Each step below doubles the outputs. The last one puts them in their places.
  T y[half];
  const auto put = [&](int order, int i, T value) { (order == Order ? x : y)[i] = value; };
  const auto spread = [&](int order, int i, T turn) {
    const T value = y[i];
    put(order, i, value + turn);
    put(order, i + (1 << order) / 2, value - turn);
  };

  // Bins 0, N/2 and N/4, which are their own mirrors.
  const T sum = first(p[0] + p[1]), difference = first(p[0] - p[1]);
  const T re = first(Twice(p[half])), im = first(Twice(p[half + 1]));
  put(2, 0, sum + re);
  put(2, 1, difference - im);
  put(2, 2, sum - re);
  put(2, 3, difference + im);

  Complex<T> s[half], d[half];
  for (int k = 1; k < half / 2; ++k) {
    const int m = half - k;
    s[k] = {first(p[2 * k] + p[2 * m]), first(p[2 * k + 1] + p[2 * m + 1])};
    d[k] = {first(p[2 * k] - p[2 * m]), first(p[2 * k + 1] - p[2 * m + 1])};
  }

  if constexpr (Order >= 3) {  // Bin N/8.
    constexpr int k = n / 8;
    const T turn[4] = {Twice(s[k].re), Twice(h) * (d[k].re - s[k].im), -Twice(d[k].im),
                       -Twice(h) * (d[k].re + s[k].im)};
    for (int q = 0; q < 4; ++q) spread(3, q, turn[q]);
  }
  if constexpr (Order >= 4) {  // The odd multiples of N/16.
    for (int q = 0; q < 4; ++q) {
      Complex<T> z = FoldBins(s, d, n / 16, 3 * n / 16, q);
      if (q == 2) z = {h * (z.re - z.im), h * (z.re + z.im)};
      if (q % 2 == 1) z = Rotate<kInverse>(2 * q, z);
      spread(4, q, Twice(z.re));
      spread(4, q + 4, -Twice(z.im));
    }
  }
  if constexpr (Order >= 5) {  // The odd bins.
    for (int q = 0; q < 4; ++q) {
      Complex<T> a = FoldBins(s, d, 1, 7, q), b = FoldBins(s, d, 3, 5, q);
      if (q > 0) a = Rotate<kInverse>(q, a);
      if (q == 1 || q == 2) b = Rotate<kInverse>(3 * q, b);
      if (q == 3) b = Twiddle<kInverse>(b, {kRotation<T>[1].im, -kRotation<T>[1].re});
      const Complex<T> both = a + b, apart = a - b;
      const T turn[4] = {Twice(both.re), Twice(h) * (apart.re - both.im), -Twice(apart.im),
                         -Twice(h) * (both.im + apart.re)};
      for (int j = 0; j < 4; ++j) spread(5, q + 4 * j, turn[j]);
    }
  }
}

template <FFTDirection D, int Order, class T>
void TransformSmall(const T* source, T* data, bool scaled, T factor) {
  if constexpr (D == kForward || Order < 2) {
    if (scaled) return ForwardSmall<Order, T, true>(source, data, factor);
    ForwardSmall<Order, T, false>(source, data, factor);
  } else {
    if (scaled) return InverseSmall<Order, T, true>(source, data, factor);
    InverseSmall<Order, T, false>(source, data, factor);
  }
}

/// Transforms 2^order samples, 32 at most.
template <FFTDirection D, class T>
void TransformSmall(const T* source, T* data, int order, bool scaled, T factor) {
  using Transform = void (*)(const T*, T*, bool, T);
  static constexpr Transform kTransforms[] = {TransformSmall<D, 0>, TransformSmall<D, 1>,
                                              TransformSmall<D, 2>, TransformSmall<D, 3>,
                                              TransformSmall<D, 4>, TransformSmall<D, 5>};
  kTransforms[order](source, data, scaled, factor);
}

}  // namespace
}  // namespace vec
