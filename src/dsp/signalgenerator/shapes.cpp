/*
 * Computes the built-in waveforms into tables once, at the first request, and then hands out
 * references that stay valid. Periods come from mirrored quarter waves, sums of sines, ramps and
 * integer sequences; steps come from a list that pairs a function with a name and a direction.
 * Each group of tables is a static inside its getter, so threads that ask at the same time wait
 * for the first to finish. The two table getters don't check the index; their callers have to keep
 * it in range.
 */
#include "dsp/signalgenerator/shapes.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

constexpr double kPi = std::numbers::pi;
// These lengths repeat the sizes of YSignalPeriod and YSignalStep and have to change with them.
constexpr int kPeriod = 8192, kQuarter = kPeriod / 4;
constexpr int kLast = 1023;  // of a step

// ---- Periods. Most are made from a quarter of a wave.

using Quarter = double (*)(int i);

// Goes from 0 at i = 0 to 1 at i = 2048, the peak of the wave; 1024 gives about 0.707.
double QuarterSine(int i) {
  return std::sin(i * kPi / (2 * kQuarter));
}
// The index is the place in the finished list; ComputeSignalShapes fills the places left out here.
// Exponents above 1 make the wave thinner, those below 1 fuller.
constexpr struct {
  int index;
  Quarter quarter;
} kSymmetricShapes[] = {
    {0, [](int i) { return std::pow(i / double{kQuarter}, 4); }},
    {1, [](int i) { return i / double{kQuarter}; }},
    {2, [](int i) { return std::pow(QuarterSine(i), 8); }},
    {3, [](int i) { return std::pow(QuarterSine(i), 4); }},
    {4, [](int i) { return std::pow(QuarterSine(i), 2); }},
    {5, QuarterSine},
    {9, [](int i) { return std::sqrt(QuarterSine(i)); }},
    {10, [](int i) { return std::pow(QuarterSine(i), 0.2); }},
};

void FillSymmetric(YSignalPeriod& shape, Quarter quarter) {
  shape[0] = shape[2 * kQuarter] = 0;
  // One value lands in four places: i = 1 sets samples 1 and 4095, and negated 4097 and 8191. The
  // quarter's end, 2048, is its own mirror image, and the zero crossings at 0 and 4096 are set
  // above.
  for (int i = 1; i <= kQuarter; ++i) {
    const auto value = static_cast<float>(quarter(i));
    shape[i] = shape[2 * kQuarter - i] = value;
    shape[2 * kQuarter + i] = shape[kPeriod - i] = -value;
  }
}

/// The sine that runs `turns` times through the period.
double Sine(int n, double turns) {
  return std::sin(turns * n * 2 * kPi / kPeriod);
}

void FillDisharmonics(YSignalPeriod& shape) {
  for (int n = 0; n < kPeriod; ++n) {
    shape[n] = static_cast<float>(0.2 * Sine(n, 1.1) + 0.3 * Sine(n, 1) + 0.2 * Sine(n, 1.2) +
                                  0.2 * Sine(n, 1.3) + 0.1 * Sine(n, 1.4));
  }
  // Sines that run 1.1 or 1.3 times don't close at the end of the period. Fading the first and
  // last 1024 samples, from 0 at the very edge, lets the ends meet.
  for (int k = 0; k <= kLast; ++k) {
    const auto gain = static_cast<float>(k * (1.0 / kLast));
    shape[k] *= gain;
    shape[kPeriod - 1 - k] *= gain;
  }
}

void FillRectangle(YSignalPeriod& shape) {
  constexpr int kEdge = 15;
  for (int n = 0; n < kPeriod / 2; ++n) {
    // The distance to the nearer edge, capped at 15: each half climbs from 0 to 1 within 15
    // samples, stays there and falls back the same way, so there is no jump between the halves.
    const int fromEdge = std::min({n, kPeriod / 2 - 1 - n, kEdge});
    shape[n] = static_cast<float>(fromEdge / double{kEdge});
    shape[n + kPeriod / 2] = -shape[n];
  }
}

std::vector<YSignalPeriod> ComputeSignalShapes() {
  std::vector<YSignalPeriod> shapes(kSignalShapes);
  for (const auto& [index, quarter] : kSymmetricShapes) FillSymmetric(shapes[index], quarter);
  FillDisharmonics(shapes[8]);
  FillRectangle(shapes[11]);
  // Fixed starting values and unsigned arithmetic, which wraps by definition, give the same noise
  // in every run.
  uint32_t noise = 0, mess = 0;
  for (int n = 0; n < kPeriod; ++n) {
    shapes[6][n] = static_cast<float>(0.5 * Sine(n, 1) + 0.3 * Sine(n, 2) + 0.1 * Sine(n, 4));
    // Has to precede the next line, which adds two higher sines to this sample.
    shapes[7][n] = static_cast<float>(shapes[6][n] + 0.05 * Sine(n, 8) + 0.02 * Sine(n, 16));
    shapes[12][n] = static_cast<float>(1 - n / double{kPeriod});
    shapes[13][n] = static_cast<float>(1 - n / double{kPeriod / 2});
    noise = noise * 214013 + 2531011;
    // Bits 16 to 30 give 0 to 32767, spread over −1 to 1.
    shapes[14][n] = static_cast<float>((noise >> 16 & 32767) * (2 / 32767.0) - 1);
    shapes[15][n] = static_cast<float>((mess ^ 0xCCDD1122) % 1000000 * 0.000002 - 1);
    mess += 0x4246859A;
  }
  return shapes;
}

// ---- Steps

double Power(int j, double exponent) {
  return std::pow(j / double{kLast}, exponent);
}
double Linear(int j) {
  return Power(j, 1);
}
double Square(int j) {
  return Power(j, 2);
}
double Fourth(int j) {
  return Power(j, 4);
}
double SquareRoot(int j) {
  return std::sqrt(Power(j, 1));
}
double FourthRoot(int j) {
  return Power(j, 0.25);
}
double HalfSine(int j) {
  return 0.5 + 0.5 * std::sin(j * kPi / kLast - kPi / 2);
}
double Bump(int j) {
  return std::pow(0.5 + 0.5 * std::cos(j * kPi / kLast - kPi / 2), 8);
}
double Jump(int j) {
  // 511 is still 0 and 512 is 1, so both halves have 512 samples and mirroring swaps them exactly.
  return j > kLast / 2 ? 1 : 0;
}
double Saw(int j) {
  return 1 - std::abs(2 * j / double{kLast} - 1);
}
double SineSaw(int j) {
  return 0.5 + 0.5 * std::sin(j * 2 * kPi / kLast - kPi / 2);
}
/// Rises several times, to a little more each time. The exponent is given in thousandths.
template <int kTimes, int kExponent>
double Wobble(int j) {
  constexpr double kPower = kExponent / 1000.0;
  // For a single rise fmod would throw the last sample from 1 back to 0. With two rises the first
  // ends near 0.9 and the second near 1, by the factor below.
  if (kTimes == 1) return Power(j, kPower);
  return std::pow(std::fmod(kTimes * j / double{kLast}, 1), kPower) * (0.8 + j * 0.2 / kLast);
}

// kMirrored reads the function backwards in time, kInverted turns its levels over. A list shorter
// than kStepShapes would leave null functions at its end, so the two change together.
struct Step {
  const char* name;
  double (*value)(int j);
  enum { kAsIs, kMirrored, kInverted } way = kAsIs;
};
// Names that stand twice are known to users by their place in the list.
constexpr Step kSteps[kStepShapes] = {
    {"Default", [](int) { return 1.0; }},
    {"Linear up", Linear},
    {"Linear down", Linear, Step::kMirrored},
    {"Sqr up", Square},
    {"Sqr down", Square, Step::kMirrored},
    {"4th up", Fourth},
    {"4th down", Fourth, Step::kMirrored},
    {"SqrRoot up", SquareRoot},
    {"SqrRoot down", SquareRoot, Step::kMirrored},
    {"1/4th up", FourthRoot},
    {"1/4th down", FourthRoot, Step::kMirrored},
    {"Sine up", HalfSine},
    {"Sine down", HalfSine, Step::kMirrored},
    {"Step left smooth", Bump},
    {"Step right smooth", Bump, Step::kMirrored},
    {"Step left", Jump},
    {"Step right", Jump, Step::kMirrored},
    {"Saw", Saw},
    {"Saw down", Saw, Step::kInverted},
    {"Sine saw", SineSaw},
    {"Sine saw down", SineSaw, Step::kInverted},
    {"Wobble 1", Wobble<1, 1600>},
    {"Wobble 2", Wobble<2, 1600>},
    {"Wobble 3", Wobble<3, 1600>},
    {"Wobble 4", Wobble<4, 1600>},
    {"Wobble 1", Wobble<1, 625>},
    {"Wobble 2", Wobble<2, 625>},
    {"Wobble 3", Wobble<3, 625>},
    {"Wobble 4", Wobble<4, 625>},
    {"Wobble 1 mirror", Wobble<1, 1600>, Step::kMirrored},
    {"Wobble 2 mirror", Wobble<2, 1600>, Step::kMirrored},
    {"Wobble 3 mirror", Wobble<3, 1600>, Step::kMirrored},
    {"Wobble 4 mirror", Wobble<4, 1600>, Step::kMirrored},
    {"Wobble 1 mirror", Wobble<1, 625>, Step::kMirrored},
    {"Wobble 2 mirror", Wobble<2, 625>, Step::kMirrored},
    {"Wobble 3 mirror", Wobble<3, 625>, Step::kMirrored},
    {"Wobble 4 mirror", Wobble<4, 625>, Step::kMirrored},
};

std::vector<YSignalStep> ComputeStepShapes() {
  std::vector<YSignalStep> shapes(kStepShapes);
  for (int index = 0; index < kStepShapes; ++index) {
    const Step& step = kSteps[index];
    for (int j = 0; j <= kLast; ++j) {
      const auto value =
          static_cast<float>(step.value(step.way == Step::kMirrored ? kLast - j : j));
      shapes[index][j] = step.way == Step::kInverted ? 1 - value : value;
    }
  }
  return shapes;
}

}  // namespace

const YSignalPeriod& YGetSignalShape(int index) {
  static const std::vector<YSignalPeriod> shapes = ComputeSignalShapes();
  return shapes[index];
}

const YSignalStep& YGetStepShape(int index) {
  static const std::vector<YSignalStep> shapes = ComputeStepShapes();
  return shapes[index];
}

// Unlike the tables, names may be asked for with any index.
YString YGetStepShapeName(int index) {
  return index >= 0 && index < kStepShapes ? YString::FromLiteral(kSteps[index].name) : YString();
}
