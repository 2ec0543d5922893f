#pragma once

#include <emmintrin.h>

#include <bit>
#include <cstdint>
#include <cstring>

#include "gui/draw/color.h"

/// Two pixels with 16 bits for each of their bytes. That is enough for the product of two bytes and
/// for mixes whose weights add up to 255.
using PixelLanes = uint16_t __attribute__((vector_size(16)));

inline PixelLanes AllLanes(int32_t value) {
  return PixelLanes{} + static_cast<uint16_t>(value);
}
inline PixelLanes AlphaLanes(PixelLanes pixels) {
  return __builtin_shufflevector(pixels, pixels, 3, 3, 3, 3, 7, 7, 7, 7);
}

/// One pixel, in the first half.
inline PixelLanes LanesOf(YColor pixel) {
  return (PixelLanes)_mm_unpacklo_epi8(_mm_cvtsi32_si128(std::bit_cast<int32_t>(pixel)),
                                       _mm_setzero_si128());
}
inline YColor PixelOf(PixelLanes lanes) {
  return std::bit_cast<YColor>(
      _mm_cvtsi128_si32(_mm_packus_epi16((__m128i)lanes, _mm_setzero_si128())));
}

// The same names serve single values, so that one formula does for both.
inline PixelLanes Min(PixelLanes a, PixelLanes b) {
  return a - (PixelLanes)_mm_subs_epu16((__m128i)a, (__m128i)b);
}
inline PixelLanes Min(PixelLanes a, int32_t b) {
  return Min(a, AllLanes(b));
}
inline int32_t Min(int32_t a, int32_t b) {
  return a < b ? a : b;
}

/// Four pixels that lie side by side.
struct FourPixels {
  PixelLanes first, second;

  static FourPixels Of(__m128i bytes) {
    return {(PixelLanes)_mm_unpacklo_epi8(bytes, _mm_setzero_si128()),
            (PixelLanes)_mm_unpackhi_epi8(bytes, _mm_setzero_si128())};
  }
  static FourPixels Load(const YColor* pixels) {
    return Of(_mm_loadu_si128(reinterpret_cast<const __m128i*>(pixels)));
  }
  /// Every byte of a pixel takes the one that belongs to it.
  static FourPixels Spread(const uint8_t* bytes) {
    int32_t four;
    std::memcpy(&four, bytes, sizeof four);
    __m128i spread = _mm_cvtsi32_si128(four);
    spread = _mm_unpacklo_epi8(spread, spread);
    return Of(_mm_unpacklo_epi16(spread, spread));
  }

  __m128i Bytes() const { return _mm_packus_epi16((__m128i)first, (__m128i)second); }
  void Store(YColor* pixels) const {
    _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels), Bytes());
  }
  /// Leaves the alpha of `pixels`.
  void StoreColors(YColor* pixels) const {
    __m128i* to = reinterpret_cast<__m128i*>(pixels);
    const __m128i alpha = _mm_set1_epi32(static_cast<int32_t>(0xff000000));
    const __m128i colors = Bytes();
    _mm_storeu_si128(to, _mm_or_si128(_mm_and_si128(alpha, _mm_loadu_si128(to)),
                                      _mm_andnot_si128(alpha, colors)));
  }
};
