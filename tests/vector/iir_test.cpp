/*
 * Holds the recursive filters at each level the processor has against a simple reference that runs
 * the same recurrence in long double. CheckStream goes the way of a caller: init makes the state,
 * the filter takes block after block, setTaps swaps the coefficients between two blocks and free
 * ends the state. The past lives in that state, so block borders must leave no trace in the
 * output. The other tests pin down single rules: accuracy near both ends of the spectrum, division
 * by a0, doubles between sections and the order of the argument checks.
 */
#include "vector/iir.h"

#include <array>
#include <cmath>
#include <limits>
#include <numbers>

#include "levels.h"

// Picks the function for the current level, so a variable called level must be in scope.
#define AT(name) name.levels[level]

namespace {

using Taps = std::vector<double>;

/// A low-pass filter of second order as b0, b1, b2, a0, a1, a2.
Taps LowPass(double frequency, double q) {
  const double w = 2 * std::numbers::pi * frequency / 44100, alpha = std::sin(w) / (2 * q);
  // The gain at frequency zero is one: b0 + b1 + b2 = 2b, and a0 + a1 + a2 = 2 - 2cos(w) = 2b as
  // well. As a0 is 1 + alpha, the filters also have to divide by it.
  const double b = 1 - std::cos(w);
  return {b / 2, b, b / 2, 1 + alpha, -2 * std::cos(w), 1 - alpha};
}

/// The filter as one writes it down, sample by sample, with digits to spare.
struct PlainCascade {
  std::vector<std::array<long double, 2>> past;

  // Each section keeps two past values and takes six taps. d0 must be renewed before d1, because
  // it needs the old d1. The result of one section is the input of the next.
  double operator()(const Taps& taps, long double x) {
    for (size_t i = 0; i < past.size(); ++i) {
      const double* t = &taps[6 * i];
      auto& [d0, d1] = past[i];
      const long double y = t[0] / t[3] * x + d0;
      d0 = t[1] / t[3] * x + d1 - t[4] / t[3] * y;
      d1 = t[2] / t[3] * x - t[5] / t[3] * y;
      x = y;
    }
    return static_cast<double>(x);
  }
};

/// Filters noise in blocks of any size, with new coefficients halfway, and holds it against the
/// plain filter.
template <class T, class Init, class SetTaps, class Filter, class Free>
void CheckStream(Init init, SetTaps setTaps, Filter filter, Free free, double tolerance) {
  constexpr int kLength = 60000;
  const auto both = [](Taps a, const Taps& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
  };
  // With one section only the first six taps are used, so the same arrays serve both rounds of the
  // loop below.
  const Taps first = both(LowPass(2000, 0.7), LowPass(500, 2));
  const Taps second = both(LowPass(800, 1.5), LowPass(2000, 0.7));
  const auto noise = RandomNumbers<T>(kLength);

  for (int sections : {1, 2}) {
    AtEveryLevel([&](int level) {
      PlainCascade plain{std::vector<std::array<long double, 2>>(sections, {0.25, -0.125})};
      const double initial[] = {0.25, -0.125, 0.25, -0.125};
      IIRState* state = nullptr;
      ASSERT_EQ(init.levels[level](&state, first.data(), sections, initial), VecStatus::Ok);
      std::mt19937 random(2);
      std::vector<T> output(kLength);
      const Taps* current = &first;
      for (int at = 0; at < kLength;) {
        // The switch waits for the first block border past sample 30000. Blocks have at most 3000
        // samples, so it comes by sample 33000. The plain filter keeps its past here, and setTaps
        // has to do the same.
        if (at > kLength / 2 && current == &first) {
          current = &second;
          ASSERT_EQ(setTaps.levels[level](second.data(), state), VecStatus::Ok);
        }
        const int len = std::min<int>(1 + random() % 3000, kLength - at);
        const bool inPlace = random() % 2;
        // For work in place the input must already stand in the output array, since source and
        // destination are then the same address.
        if (inPlace) std::copy_n(&noise[at], len, &output[at]);
        ASSERT_EQ(filter.levels[level](inPlace ? &output[at] : &noise[at], &output[at], len, state),
                  VecStatus::Ok);
        for (int i = at; i < at + len; ++i) {
          ASSERT_NEAR(output[i], plain(*current, noise[i]), tolerance) << "sample " << i;
        }
        at += len;
      }
      EXPECT_EQ(free.levels[level](state), VecStatus::Ok);
    });
  }
}

TEST(Filters, EqualThePlainFilterWhateverTheBlocks) {
  CheckStream<double>(dIIRInitBiquad, dIIRSetTaps, dIIRFilter, dIIRFree, 1e-12);
  CheckStream<float>(sIIRInitBiquad, sIIRSetTaps, sIIRFilter, sIIRFree, 1e-6);
}

/// Where poles lie close together, the two halves of the past all but cancel each other.
TEST(Filters, StayExactAtBothEndsOfTheSpectrum) {
  const auto noise = RandomNumbers<double>(20000);
  for (const double a1 : {-1.99995, 1.99995}) {
    // With a1 = -1.99995 the gain at frequency zero is 1 / (1 - 1.99995 + 0.99996) = 100000, and
    // the other sign moves this peak to the highest frequency. The outputs grow accordingly, so
    // the tolerance below is relative to the largest one.
    const Taps taps = {1, 0, 0, 1, a1, 0.99996};
    PlainCascade plain{{{0, 0}}};
    std::vector<double> expected;
    for (const double x : noise) expected.push_back(plain(taps, x));
    const double largest = *std::max_element(expected.begin(), expected.end());
    AtEveryLevel([&](int level) {
      IIRState* state = nullptr;
      ASSERT_EQ(AT(dIIRInitBiquad)(&state, taps.data(), 1, nullptr), VecStatus::Ok);
      auto output = noise;
      AT(dIIRFilter)(output.data(), output.data(), 20000, state);
      AT(dIIRFree)(state);
      for (int i = 0; i < 20000; ++i) ASSERT_NEAR(output[i], expected[i], 1e-11 * largest) << i;
    });
  }
}

TEST(Filters, DivideByA0AndStartFromTheGivenPast) {
  // Divided by a0 = 2 this is y = x + 0.5 * y1 + 0.25 * y2. An impulse gives 1, 0.5, then 0.25 +
  // 0.25 = 0.5, then 0.25 + 0.125 = 0.375. All of these are exact in binary, so no tolerance is
  // needed.
  const double taps[] = {2, 0, 0, 2, -1, -0.5}, past[] = {0.5, 0};
  AtEveryLevel([&](int level) {
    IIRState* state = nullptr;
    std::vector<double> impulse(12);
    impulse[0] = 1;
    ASSERT_EQ(AT(dIIRInitBiquad)(&state, taps, 1, nullptr), VecStatus::Ok);
    AT(dIIRFilter)(impulse.data(), impulse.data(), 12, state);
    EXPECT_THAT(std::vector(impulse.begin(), impulse.begin() + 5),
                testing::ElementsAre(1, 0.5, 0.5, 0.375, 0.3125));
    AT(dIIRFree)(state);

    // The given past is added as it stands, not divided by a0: 3 + 0.5 = 3.5.
    ASSERT_EQ(AT(dIIRInitBiquad)(&state, taps, 1, past), VecStatus::Ok);
    double x = 3;
    AT(dIIRFilter)(&x, &x, 1, state);
    EXPECT_EQ(x, 3.5);
    AT(dIIRFree)(state);
  });
}

TEST(Filters, FloatsStayDoubleBetweenSections) {
  // The first section leaves the range of floats, the second one comes back.
  const double taps[] = {1e30, 0, 0, 1, 0, 0, 1e-30, 0, 0, 1, 0, 0};
  const std::vector<float> input(20, 1e20f);
  AtEveryLevel([&](int level) {
    IIRState* state = nullptr;
    std::vector<float> output(20);
    ASSERT_EQ(AT(sIIRInitBiquad)(&state, taps, 2, nullptr), VecStatus::Ok);
    AT(sIIRFilter)(input.data(), output.data(), 20, state);
    EXPECT_EQ(output, input);
    AT(sIIRFree)(state);
    ASSERT_EQ(AT(sIIRInitBiquad)(&state, taps, 1, nullptr), VecStatus::Ok);
    AT(sIIRFilter)(input.data(), output.data(), 20, state);
    EXPECT_THAT(output, testing::Each(std::numeric_limits<float>::infinity()));
    AT(sIIRFree)(state);
  });
}

TEST(Filters, RefuseWhatTheyCannotUse) {
  const Taps good = LowPass(1000, 1), noA0 = {1, 0, 0, 0, 0, 0}, noB0 = {0, 1, 0, 1, 0, 0};
  AtEveryLevel([&](int level) {
    int nothing;
    // Serves only as an address to compare with and is never read through.
    IIRState* const untouched = reinterpret_cast<IIRState*>(&nothing);
    IIRState* state = untouched;
    EXPECT_EQ(AT(dIIRInitBiquad)(nullptr, good.data(), 0, nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(dIIRInitBiquad)(&state, nullptr, 0, nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(dIIRInitBiquad)(&state, good.data(), 0, nullptr), VecStatus::BadSectionCount);
    // A bad section count leaves the caller's pointer alone, while a zero a0 sets it to null.
    EXPECT_EQ(state, untouched);
    EXPECT_EQ(AT(dIIRInitBiquad)(&state, noA0.data(), 1, nullptr), VecStatus::ZeroCoefficient);
    EXPECT_EQ(state, nullptr);
    EXPECT_EQ(AT(sIIRInitBiquad)(&state, noB0.data(), 1, nullptr), VecStatus::ZeroCoefficient);

    ASSERT_EQ(AT(sIIRInitBiquad)(&state, good.data(), 1, nullptr), VecStatus::Ok);
    double x = 7;
    float y = 7;
    // Several arguments are wrong at once here, which fixes the order of the checks: null pointers
    // first, then the length, then whether the state is one of doubles or floats.
    EXPECT_EQ(AT(dIIRFilter)(&x, &x, 0, nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(dIIRFilter)(&x, &x, 0, state), VecStatus::BadLength);
    EXPECT_EQ(AT(dIIRFilter)(&x, &x, 1, state), VecStatus::WrongKind);
    EXPECT_EQ(x, 7);
    EXPECT_EQ(AT(sIIRFilter)(&y, nullptr, 1, state), VecStatus::NullPointer);
    EXPECT_EQ(AT(dIIRSetTaps)(good.data(), state), VecStatus::WrongKind);
    EXPECT_EQ(AT(sIIRSetTaps)(noA0.data(), state), VecStatus::ZeroCoefficient);
    // A refused free must leave the state alive, because the last call still has to succeed with
    // it.
    EXPECT_EQ(AT(dIIRFree)(state), VecStatus::WrongKind);
    EXPECT_EQ(AT(IIRFreeOther)(state), VecStatus::WrongKind);
    EXPECT_EQ(AT(sIIRFree)(nullptr), VecStatus::NullPointer);
    EXPECT_EQ(AT(sIIRFree)(state), VecStatus::Ok);
  });
}

}  // namespace
