/*
 * Checks that raising the rate and lowering it again gives the samples of a tenth-order
 * Butterworth low pass, run at the raised rate over input with zeros between its samples. The
 * reference is filtered in place, with one filter state for the way up and another for the way
 * down, and both ways are compared within 1e-5.
 */
#include "dsp/upsampler.h"

#include <gtest/gtest.h>

#include <cmath>

#include "dsp/iir_filter.h"

namespace {

TEST(Upsampler, FiltersAsACascadeBetweenZerosDoes) {
  constexpr int kFrames = 400;
  for (const int factor : {2, 3, YUpsampler::kMostFactor}) {
    YIIRFilterCascade<10> cascade;
    DesignButterworthLowPass(cascade, 20000, factor * 44100.0, 10);
    YIIRFilter<float> up, down;
    std::vector<float> input(kFrames), expected(kFrames * factor);
    for (int i = 0; i < kFrames; ++i) {
      input[i] = static_cast<float>(std::sin(i * i));
      // The factor makes up for the zeros: at factor 3, one sample in three carries all the
      // signal.
      expected[i * factor] = input[i] * static_cast<float>(factor);
    }
    up.Process(cascade, expected.data(), expected.data(), kFrames * factor);

    YUpsampler upsampler;
    upsampler.Setup(factor, false, 44100, 1, kFrames);
    const float* raised = upsampler.Up(0, input.data(), kFrames);
    for (int i = 0; i < kFrames * factor; ++i) ASSERT_NEAR(raised[i], expected[i], 1e-5) << i;

    std::copy_n(raised, kFrames * factor, upsampler.GetOutput(0, kFrames));
    std::vector<float> output(kFrames);
    upsampler.Down(0, output.data(), kFrames);
    down.Process(cascade, expected.data(), expected.data(), kFrames * factor);
    for (int i = 0; i < kFrames; ++i) ASSERT_NEAR(output[i], expected[i * factor], 1e-5) << i;
  }
}

}  // namespace
