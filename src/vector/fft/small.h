// Real transforms of up to 32 samples: fixed networks of sums and products without tables. All
// processor levels and both precisions run the same ones. Callers compare results bit for bit, so
// the order of the operations is part of them. Each network reads all its input before it writes:
// source and destination may be one.
#pragma once

#include "vector/fft/rotation.h"

namespace {

/// Scaled transforms multiply the first sums and differences of their input, not their results.
template <typename T, bool Scaled>
struct FirstStage {
  T factor;
  VEC_INLINE T operator()(T value) const { return Scaled ? value * factor : value; }
};

template <int Order, typename T, bool Scaled>
void ForwardSmall(const T* source, T* y, T factor) {
  const FirstStage<T, Scaled> first{factor};
  constexpr T h = kRotation<T>[4].re;
  T x[1 << Order];
  for (int i = 0; i < 1 << Order; ++i) x[i] = source[i];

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
    const T p = h * (d[1] - d[3]), q = -h * (d[1] + d[3]);
    y[0] = (s[0] + s[2]) + (s[1] + s[3]);
    y[1] = (s[0] + s[2]) - (s[1] + s[3]);
    y[2] = d[0] + p;
    y[3] = q - d[2];
    y[4] = s[0] - s[2];
    y[5] = s[3] - s[1];
    y[6] = d[0] - p;
    y[7] = q + d[2];
  } else if constexpr (Order == 4) {
    T s[8];
    Complex<T> z[4];
    for (int i = 0; i < 8; ++i) s[i] = first(x[i] + x[i + 8]);
    for (int i = 0; i < 4; ++i) z[i] = {first(x[i] - x[i + 8]), first(x[i + 12] - x[i + 4])};

    T p[4], q[4];
    for (int i = 0; i < 4; ++i) {
      p[i] = s[i] + s[i + 4];
      q[i] = s[i] - s[i + 4];
    }
    y[0] = (p[0] + p[2]) + (p[1] + p[3]);
    y[1] = (p[0] + p[2]) - (p[1] + p[3]);
    y[8] = p[0] - p[2];
    y[9] = p[3] - p[1];
    const T g = h * q[1], k = -h * q[3];
    y[4] = q[0] + (k + g);
    y[5] = (k - g) - q[2];
    y[12] = q[0] - (k + g);
    y[13] = q[2] + (k - g);

    z[1] = Rotate<kForward>(2, z[1]);
    z[2] = {h * (z[2].im + z[2].re), h * (z[2].im - z[2].re)};
    z[3] = Rotate<kForward>(6, z[3]);
    const Complex<T> a = z[0] + z[2], b = z[1] + z[3], c = z[0] - z[2];
    const Complex<T> d = {z[1].im - z[3].im, z[3].re - z[1].re};
    y[2] = a.re + b.re;
    y[3] = b.im + a.im;
    y[14] = a.re - b.re;
    y[15] = b.im - a.im;
    y[10] = c.re + d.re;
    y[11] = c.im + d.im;
    y[6] = c.re - d.re;
    y[7] = d.im - c.im;
  } else {
    static_assert(Order == 5);
    T s[16];
    Complex<T> z[8];
    for (int i = 0; i < 16; ++i) s[i] = first(x[i] + x[i + 16]);
    for (int i = 0; i < 8; ++i) z[i] = {first(x[i] - x[i + 16]), first(x[i + 24] - x[i + 8])};

    T u[8], v[8];
    for (int i = 0; i < 8; ++i) {
      u[i] = s[i] + s[i + 8];
      v[i] = s[i] - s[i + 8];
    }

    // Bins 0, 4, 8, 12 and 16.
    const T p0 = u[0] + u[4], p1 = u[0] - u[4], p2 = u[2] + u[6], p3 = u[6] - u[2];
    const T p4 = u[1] + u[5], p6 = u[3] + u[7], m1 = h * (u[1] - u[5]), m2 = h * (u[7] - u[3]);
    y[0] = (p0 + p2) + (p4 + p6);
    y[1] = (p0 + p2) - (p4 + p6);
    y[16] = p0 - p2;
    y[17] = p6 - p4;
    y[8] = p1 + (m1 + m2);
    y[9] = p3 + (m2 - m1);
    y[24] = p1 - (m1 + m2);
    y[25] = (m2 - m1) - p3;

    // Bins 2, 6, 10 and 14.
    const Complex<T> y1 = Rotate<kForward>(2, Complex<T>{v[1], -v[5]});
    const Complex<T> y2 = {h * v[2] - h * v[6], -h * v[6] - h * v[2]};
    const Complex<T> y3 = Rotate<kForward>(6, Complex<T>{v[3], -v[7]});
    const Complex<T> y0 = {v[0], s[12] - s[4]}, ya = y0 + y2, yb = y0 - y2;
    const Complex<T> ys = y1 + y3, yd = {y1.im - y3.im, y3.re - y1.re};
    y[4] = ya.re + ys.re;
    y[5] = ya.im + ys.im;
    y[28] = ya.re - ys.re;
    y[29] = ys.im - ya.im;
    y[20] = yb.re + yd.re;
    y[21] = yb.im + yd.im;
    y[12] = yb.re - yd.re;
    y[13] = yd.im - yb.im;

    // The odd bins: a complex transform of eight points.
    for (int j = 1; j < 8; ++j) {
      z[j] = j == 4 ? Complex<T>{h * (z[4].im + z[4].re), h * (z[4].im - z[4].re)}
                    : Rotate<kForward>(j, z[j]);
    }
    Complex<T> a[4], b[4];
    for (int i = 0; i < 4; ++i) {
      a[i] = z[i] + z[i + 4];
      b[i] = z[i] - z[i + 4];
    }
    const Complex<T> a02 = a[0] + a[2], a13 = a[1] + a[3], d02 = a[0] - a[2];
    const Complex<T> d13 = {a[1].im - a[3].im, a[3].re - a[1].re};
    y[2] = a02.re + a13.re;
    y[3] = a13.im + a02.im;
    y[30] = a02.re - a13.re;
    y[31] = a13.im - a02.im;
    y[18] = d02.re + d13.re;
    y[19] = d02.im + d13.im;
    y[14] = d02.re - d13.re;
    y[15] = d13.im - d02.im;

    const Complex<T> e = b[0] + QuarterTurn<kForward>(b[2]), g = b[0] - QuarterTurn<kForward>(b[2]);
    const Complex<T> v1 = b[1] + QuarterTurn<kForward>(b[3]);
    const Complex<T> u1 = b[1] - QuarterTurn<kForward>(b[3]);
    const Complex<T> w = {h * v1.re + h * v1.im, h * v1.im - h * v1.re};
    const Complex<T> t = {h * u1.im - h * u1.re, -h * u1.im - h * u1.re};
    y[10] = e.re + w.re;
    y[11] = w.im + e.im;
    y[22] = e.re - w.re;
    y[23] = w.im - e.im;
    y[26] = t.re + g.re;
    y[27] = t.im + g.im;
    y[6] = g.re - t.re;
    y[7] = t.im - g.im;
  }
}

template <typename T>
VEC_INLINE T Twice(T value) {
  return value + value;
}

/// What the bins a, b and their mirrors N/2 - a, N/2 - b give to the outputs q modulo 4, but for
/// its rotation. `s` holds the sums, `d` the differences of each bin and its mirror.
template <typename T>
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

template <int Order, typename T, bool Scaled>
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

template <FFTDirection D, int Order, typename T>
void TransformSmall(T* data, bool scaled, T factor) {
  if constexpr (D == kForward || Order < 2) {
    if (scaled) return ForwardSmall<Order, T, true>(data, data, factor);
    ForwardSmall<Order, T, false>(data, data, factor);
  } else {
    if (scaled) return InverseSmall<Order, T, true>(data, data, factor);
    InverseSmall<Order, T, false>(data, data, factor);
  }
}

/// Transforms 2^order samples, 32 at most.
template <FFTDirection D, typename T>
void TransformSmall(T* data, int order, bool scaled, T factor) {
  using Transform = void (*)(T*, bool, T);
  static constexpr Transform kTransforms[] = {TransformSmall<D, 0>, TransformSmall<D, 1>,
                                              TransformSmall<D, 2>, TransformSmall<D, 3>,
                                              TransformSmall<D, 4>, TransformSmall<D, 5>};
  kTransforms[order](data, scaled, factor);
}

}  // namespace
