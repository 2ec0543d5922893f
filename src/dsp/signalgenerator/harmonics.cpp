// Where the harmonics of a signal generator come from: a period, a recorded tone, or chance.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/random.h"
#include "dsp/pitch_detector.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "text/exception.h"
#include "text/formatter.h"
#include "vector/array.h"
#include "vector/complex.h"
#include "vector/functions.h"

namespace {

using Harmonics = YSignalGeneratorSettings::Harmonics;
constexpr int kHarmonics = YSignalGeneratorSettings::kHarmonics;
constexpr int kLength = YSignalGenerator::kTableLength;

/// How well a harmonic fits the fundamental, by its distance in semitones within the octave.
constexpr double kConsonance[12] = {1.0, 0.1, 0.6, 0.3, 0.3, 0.5, 0.15, 0.8, 0.15, 0.4, 0.45, 0.2};

/// The draws behind one seed. Presets store the seed alone, so their order and number are fixed.
class SeededDraws {
 public:
  explicit SeededDraws(int64_t seed) {
    // Unsigned, so that the products here and in Next wrap around instead of overflowing.
    const auto start = static_cast<uint64_t>(seed);
    state_ = start * (start + 1) * 0xABCDEF12;
  }

  // From 0 to 1. The largest states round up to 2^64 as a double, so 1 itself can come out.
  double DrawUnit() { return static_cast<double>(Next()) * 0x1p-64; }
  double DrawSigned() { return static_cast<double>(Next()) * 0x1p-63 - 1; }

 private:
  uint64_t Next() { return state_ = state_ * 0x343FD + 0x269EC3; }

  uint64_t state_;
};

// ---- From a recorded tone

bool RisesThroughZero(const float* sample) {
  // Reads the sample before the given one, so callers must not pass the first of an array.
  return sample[-1] < 0 && sample[0] >= 0;
}

/// Cuts one period out of the sample. Says in the message what came of it, and returns false when
/// there is none.
bool ExtractPeriod(Harmonics& harmonics, YSignalPeriod& period) {
  const YAudioSampleBuffer& sample = harmonics.analysisSample;
  const int length = sample.Length();
  const bool isLoaded = harmonics.analysisSamplePath == harmonics.sampleFilePath;
  if (!isLoaded || sample.ChannelCount() < 1 || length < kLength) {
    harmonics.analysisMessage = Translate("Sample not loaded or too short.");
    return false;
  }
  // Leaves two tables of samples behind the start. A shorter sample is taken from its beginning,
  // so at least kLength samples are available either way.
  const int latest = std::max(length - 2 * kLength, 0);
  const int start =
      static_cast<int>(std::clamp<double>(length * harmonics.samplePosition, 0, latest));
  const float* const samples = sample.Channel(0) + start;
  const int available = length - start;

  YPitchDetectorFFT detector;
  detector.Setup(sample.sampleRate);
  detector.minimumFrequency = 20;
  const double second = std::floor(sample.sampleRate + 0.5);
  // Listens to about a second, but to no less than kLength samples and no more than there are. The
  // bounds are in order because available is at least kLength.
  detector.Process(samples, static_cast<int>(std::clamp<double>(second, kLength, available)));
  const double pitch = detector.GetPitch();
  // Written this way round so that a pitch that is not a number fails too, like the 0 of a
  // detector that found none.
  if (!(pitch > 10)) {
    harmonics.analysisMessage = Translate("Unable to detect sample pitch.");
    return false;
  }

  // From a rising edge to the next one that lies about a period behind it. Where there is none, as
  // much as fits is taken.
  const int lastStart = std::min(kLength, available - 1);
  // Starts at 1 because the test looks one sample back.
  int first = 1;
  while (first <= lastStart && !RisesThroughZero(samples + first)) ++first;
  // Without an edge the loop ends one past lastStart. This fallback leaves room for a whole table
  // behind first.
  if (first > lastStart) first = std::min(kLength, available - kLength);
  const int room = std::min(available - first, kLength);
  // Starts two samples early, as the pitch is an estimate: 441 Hz at a rate of 44100 means 100
  // samples, so the search for the next edge begins at 98.
  int last = static_cast<int>(std::min(sample.sampleRate / pitch, double{kLength})) - 2;
  for (last = std::max(last, 0); last < room && !RisesThroughZero(samples + first + last);) ++last;
  // A search without an edge ends with last equal to room; the minimum then keeps the copy within
  // the samples and the table.
  const int count = std::min(last + 1, room);
  std::copy_n(samples + first, count, period.data());
  ResampleArrayLinear(period.data(), count, kLength);

  harmonics.analysisPeriod.Allocate(1, kLength);
  harmonics.analysisPeriod.sampleRate = sample.sampleRate;
  std::ranges::copy(period, harmonics.analysisPeriod.Channel(0));
  harmonics.analysisMessage = YFormat(
      Translate(
          "Sample analyzed successfully.\nDetected pitch {0}Hz, length of a period {1} samples"),
      pitch, int64_t{count});
  return true;
}

// ---- From chance

/// How much there is of harmonic `number` because of its interval to the fundamental.
double GetConsonance(double harmonicity, int number) {
  // Harmonic 3 lies 19.02 semitones up. The nearest is 19, which is 7 within the octave and has
  // 0.8; the detune of 0.04 takes away almost nothing. Harmonic 7 lies at 33.69, so 34 gives 0.45,
  // and the detune of -0.62 brings that down to about 0.06.
  const double semitones = 12 * std::log2(number);
  const double nearest = std::floor(semitones + 0.5);
  const double detune = 2 * (semitones - nearest);
  const double fit = std::max(kConsonance[static_cast<int>(nearest) % 12] - detune * detune, 0.0);
  // The four ranges join without a jump: the result is fit at 0.5, 1 for every harmonic at 0, and
  // 1 - fit at -0.5. Beyond 0.5 to either side the exponent grows from 1 to 5, which sharpens the
  // contrast.
  if (harmonicity >= 0.5) return std::pow(fit, (harmonicity - 0.5) * 8 + 1);
  if (harmonicity >= 0) return 2 * harmonicity * fit + 1 - 2 * harmonicity;
  if (harmonicity > -0.5) return 1 + 2 * harmonicity * fit;
  return std::pow(1 - fit, (-harmonicity - 0.5) * 8 + 1);
}

/// `mix` is the share of what is drawn; the rest stays as it is.
void DrawHarmonics(Harmonics& harmonics, SeededDraws& draws, double mix) {
  // Sets how many harmonics survive the clamp below. At fullness 1 the range is 0 to 1, and each
  // draw counts as it is. At fullness 0 it is -1000 to 201: draws up to about 0.833 end at 0, and
  // nearly all above it at 1.
  const double emptiness = std::pow(1 - harmonics.fullness, 10);
  const double low = -1000 * emptiness, high = 200 * emptiness + 1;
  // A slope of 0 gives the exponent 0, hence a factor of 1 everywhere. At 1 or -1 the exponent is
  // 10, and a harmonic halfway up keeps about 0.001.
  const double steepness = harmonics.slope * harmonics.slope * 10;
  std::array<float, kHarmonics> drawn;
  drawn[0] = static_cast<float>(harmonics.fundamentalMinimum +
                                (1 - harmonics.fundamentalMinimum) * draws.DrawUnit());
  // The fundamental gets no random phase and takes no draw for it; its phase just fades towards 0.
  harmonics.phases[0] = static_cast<float>(harmonics.phases[0] * (1 - mix));
  for (int k = 1; k < kHarmonics; ++k) {
    float& phase = harmonics.phases[k];
    phase = static_cast<float>(draws.DrawUnit() * mix + phase * (1 - mix));
    // Each harmonic takes two draws, first for the phase, then for the amplitude. Swapping or
    // skipping one would change what stored seeds sound like.
    const double draw = draws.DrawUnit();
    const double amplitude = std::clamp((1 - draw) * low + draw * high, 0.0, 1.0);
    const double place = k / double{kHarmonics};
    const double slope = std::pow(harmonics.slope >= 0 ? place : 1 - place, steepness);
    drawn[k] = static_cast<float>(amplitude * slope * GetConsonance(harmonics.harmonicity, k + 1));
  }
  // A full share replaces the old levels without reading them.
  if (std::abs(mix - 1) < 1e-50) {
    harmonics.magnitudes = drawn;
  } else {
    MixArrays(harmonics.magnitudes.data(), harmonics.magnitudes.data(), static_cast<float>(1 - mix),
              drawn.data(), static_cast<float>(mix), kHarmonics);
  }
}

// ---- Post-processing

void PostProcess(Harmonics& harmonics, SeededDraws& draws) {
  constexpr double kLeast = 1e-5;
  std::array<float, kHarmonics>& levels = harmonics.magnitudes;
  const auto change = [&](auto&& function) {
    for (float& level : levels) level = static_cast<float>(function(double{level}));
  };
  if (std::abs(harmonics.sharpen) >= 1e-50) {
    // From 1/4 at -1 to 4 at 1: a level of 0.5 becomes 0.84 or 0.0625, while 0 and 1 stay.
    const double exponent = std::pow(4, harmonics.sharpen);
    change([&](double level) { return std::pow(level, exponent); });
  }
  if (harmonics.noise > kLeast) {
    // Leaves out the fundamental. These draws follow those of DrawHarmonics, so turning noise on
    // doesn't alter the harmonics drawn before.
    for (int k = 1; k < kHarmonics; ++k) {
      levels[k] = static_cast<float>(
          std::clamp(levels[k] + draws.DrawSigned() * harmonics.noise, 0.0, 1.0));
    }
  }
  if (harmonics.clean > kLeast) {
    // The ramp between begin and end avoids a hard gate. With clean at 0.5, levels below 0.45
    // vanish, 0.475 becomes 0.25, and those from 0.5 on stay.
    const double end = harmonics.clean, begin = 0.9 * end;
    change([&](double level) {
      return level < begin ? 0 : level < end ? (level - begin) * end / (end - begin) : level;
    });
  }
  if (harmonics.compress > kLeast) {
    // Two straight lines that meet where centre becomes rest. With compress at 0.5, a level of
    // 0.2505 rises to 0.7495, and what lies above is squeezed into the remainder up to 1. Even at
    // 1 the centre is 0.001, so the division holds.
    const double centre = 0.5 - 0.499 * harmonics.compress, rest = 1 - centre;
    change([&](double level) {
      return level < centre ? level * rest / centre : (level - centre) * centre / rest + rest;
    });
  }
  if (harmonics.harmonize > kLeast) {
    // Each harmonic brings its octaves along, the higher ones first.
    for (int i = kHarmonics / 2; i >= 1; --i) {
      // Going downwards, this level is read before any lower harmonic adds to it, so nothing is
      // passed on twice. With harmonize at 0.5, a fundamental of 1 adds 0.5 to harmonic 2 and 0.25
      // to harmonic 4.
      double level = levels[i - 1];
      for (int octave = 2 * i; octave <= kHarmonics && level >= kLeast; octave *= 2) {
        level *= harmonics.harmonize;
        levels[octave - 1] = static_cast<float>(levels[octave - 1] + level);
      }
    }
  }
  // The added octaves can exceed 1.
  ClampArray(levels.data(), kHarmonics, 0.0f, 1.0f);
}

}  // namespace

void YSignalGenerator::PrepareCustomSample(const YAudioSampleBuffer& sample) {
  const int64_t length = sample.Length();
  // Checked before anything changes: an empty sample leaves the old table in use.
  if (length < 1 || sample.ChannelCount() < 1) {
    throw YException(Translate("Specified sample is empty"));
  }
  const YLocker locker(lock);
  // Takes the sample at or before each place, skipping or repeating some to fit the table. The
  // 64-bit length keeps the product from overflowing for long samples.
  for (int i = 0; i < kLength; ++i) sampleTable[i] = sample.Channel(0)[i * length / kLength];
  const float peak = MaxAbsArray(sampleTable.data(), kLength);
  // Near silence is left as it is rather than blown up.
  if (peak > 1e-8f) ScaleArrayInPlace(sampleTable.data(), kLength, 1 / peak);
  customSample = true;
}

void YSignalGenerator::AnalyseShape(const float* period) {
  // GenerateHarmonics already holds this lock when it calls, so the lock has to allow the same
  // thread in twice.
  const YLocker locker(lock);
  std::copy_n(period, kLength, mix_.data());
  fft_.Prepare(kLength);
  fft_.Forward(mix_.data());
  // The first pair holds the constant part and the highest frequency.
  float* const magnitudes = harmonics.magnitudes.data();
  sComplexMagnitude(mix_.data() + 2, magnitudes, kHarmonics);
  sComplexPhase(mix_.data() + 2, harmonics.phases.data(), kHarmonics);
  // Lifts weak harmonics: 0.01 of the strongest becomes 0.1.
  sSqrt(magnitudes, magnitudes, kHarmonics);
  NormalizeToUnitRange(magnitudes, magnitudes, kHarmonics);
  constexpr double kTurn = 2 * std::numbers::pi;
  // The added quarter turn makes a sine's -π/2 into 0; the whole turn on top keeps the argument of
  // fmod positive, as the phase may be as low as -π.
  for (int k = 0; k < kHarmonics; ++k) {
    // Sines have phase 0 here, where the transform gives it to cosines.
    const double phase = std::fmod(harmonics.phases[k] + 1.25 * kTurn, kTurn) / kTurn;
    // Rounding can leave a sine just below a full turn, which counts as 0. The phase of an
    // inaudible harmonic is mere rounding noise and is dropped.
    const bool isHeard = magnitudes[k] > 0.001f;
    harmonics.phases[k] = isHeard && phase < 0.99999 ? static_cast<float>(phase) : 0;
  }
  mode = YSignalGeneratorKind::Harmonics;
  ComputeShape();
}

void YSignalGenerator::GenerateHarmonics() {
  const YLocker locker(lock);
  double mix = 1;
  // Without a usable period the mix stays 1 and everything is drawn. With one, AnalyseShape must
  // come first, since DrawHarmonics blends into the levels and phases it leaves.
  if (Period period; ExtractPeriod(harmonics, period)) {
    AnalyseShape(period.data());
    mix = 1 - harmonics.sampleRatio;
  }
  SeededDraws draws(harmonics.seed);
  if (std::abs(mix) >= 1e-50) DrawHarmonics(harmonics, draws, mix);
  float* const magnitudes = harmonics.magnitudes.data();
  // Post-processing has thresholds that refer to a full level of 1, so the strongest harmonic is
  // brought there first, unless there is only silence.
  const float largest = *std::ranges::max_element(harmonics.magnitudes);
  if (largest > 1e-10f) ScaleArrayInPlace(magnitudes, kHarmonics, 1 / largest);
  PostProcess(harmonics, draws);
}

void YSignalGenerator::RandomizeHarmonicsSettings(double amount) {
  // The order of the draws is fixed: one state of the generator gives one result.
  const YLocker locker(lock);
  Harmonics& set = harmonics;
  // Below 1 each setting moves by at most amount from where it is, and the seed stays. From 1 on
  // everything is drawn afresh, the seed too.
  if (amount < 1) {
    const auto move = [&](double& value, double low) {
      const double step = (YSharedRandomState::Draw15() - 16383) / 16384.0;
      value = std::clamp(value + step * amount, low, 1.0);
    };
    move(set.harmonicity, -1);
    move(set.slope, -1);
    move(set.fullness, 0);
    move(set.fundamentalMinimum, 0);
    move(set.sharpen, -1);
    for (double* value :
         {&set.noise, &set.clean, &set.compress, &set.harmonize, &set.sampleRatio}) {
      move(*value, 0);
    }
    return;
  }
  const auto draw = [] { return YSharedRandomState::Draw15() / 32767.0; };
  // Takes one draw or two, so later settings depend on how this one fell.
  const auto drawSometimes = [&] { return draw() <= 0.5 ? draw() : 0; };
  // The root favours high values: a draw of 0.25 already gives 0, so three in four are positive.
  // The square for the slope does the opposite and favours the lower harmonics.
  set.harmonicity = 2 * std::sqrt(draw()) - 1;
  set.slope = 2 * std::pow(draw(), 2) - 1;
  set.fullness = draw();
  set.fundamentalMinimum = std::sqrt(draw());
  set.seed = static_cast<int64_t>(YRandomState::Next());
  set.sharpen = 2 * drawSometimes() - 1;
  set.noise = drawSometimes();
  set.clean = drawSometimes();
  set.compress = drawSometimes();
  set.harmonize = drawSometimes();
  set.sampleRatio = drawSometimes();
}
