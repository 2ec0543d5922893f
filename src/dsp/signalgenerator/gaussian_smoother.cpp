/*
 * Convolves one period of a signal with a normalised Gaussian, by shifted sums or, for a wide
 * kernel on a power-of-two period, by a product of spectra. SetWidth builds half of the kernel and
 * drops its spectrum, which the next transform builds again.
 */
#include "dsp/signalgenerator/gaussian_smoother.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "vector/array.h"
#include "vector/complex.h"

void YGaussianSmoother::SetWidth(double width) {
  if (width == width_) return;
  width_ = width;
  const auto half = static_cast<size_t>(std::max(std::ceil(width), 0.0));
  spectrum_.clear();
  kernel_.assign(half + 1, 1);
  double sum = 1;
  for (size_t i = 1; i <= half; ++i) {
    kernel_[i] = static_cast<float>(std::exp(-std::pow(2 * static_cast<double>(i) / width, 2)));
    // Counts twice, as the stored half stands for both sides.
    sum += 2 * double{kernel_[i]};
  }
  ScaleArrayInPlace(kernel_.data(), static_cast<int>(half) + 1, static_cast<float>(1 / sum));
}

void YGaussianSmoother::Apply(float* out, const float* in, int length) {
  constexpr int kWide = 31;  // from here on a transform is quicker
  const int half = static_cast<int>(kernel_.size()) - 1;
  // With 2 * half at length or more, the two sides of the kernel would overlap in the transform's
  // period.
  const bool fitsTransform =
      std::has_single_bit(static_cast<unsigned>(length)) && 2 * half < length;
  if (half >= kWide && fitsTransform) {
    ApplyThroughFFT(out, in, length);
  } else {
    ApplyDirectly(out, in, length);
  }
}

void YGaussianSmoother::ApplyDirectly(float* out, const float* in, int length) {
  const int half = static_cast<int>(kernel_.size()) - 1;
  work_.resize(static_cast<size_t>(length) + 2 * half);
  float* const centre = work_.data() + half;
  // The end of the period goes before its start, so that shifted reads wrap around.
  std::copy_n(in + length - half, half, work_.data());
  std::copy_n(in, length, centre);
  std::copy_n(in, half, centre + length);
  ScaleArray(out, centre, length, kernel_[0]);
  for (int i = 1; i <= half; ++i) {
    AddScaledArray(out, centre - i, length, kernel_[i]);
    AddScaledArray(out, centre + i, length, kernel_[i]);
  }
}

/// A transform takes what it gets for a period, just as it is needed here.
void YGaussianSmoother::ApplyThroughFFT(float* out, const float* in, int length) {
  const auto size = static_cast<size_t>(length);
  if (spectrum_.size() != size) {
    spectrum_.assign(size, 0);
    std::copy(kernel_.begin(), kernel_.end(), spectrum_.begin());
    // Filled from the back: kernel_[1] lands at size - 1, which is offset -1 in a period.
    std::copy(kernel_.begin() + 1, kernel_.end(), spectrum_.rbegin());
    fft_.Prepare(length);
    fft_.Forward(spectrum_.data());
  }
  work_.assign(in, in + length);
  fft_.Forward(work_.data());
  // The first pair is two real values. A complex product would mix them, so they are multiplied
  // apart and put back.
  const float constant = work_[0] * spectrum_[0], highest = work_[1] * spectrum_[1];
  sComplexMul(work_.data(), spectrum_.data(), work_.data(), length / 2);
  work_[0] = constant;
  work_[1] = highest;
  fft_.Inverse(work_.data());
  std::copy_n(work_.data(), length, out);
}
