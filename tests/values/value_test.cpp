/*
 * Moves numeric, unit and list values by steps, positions and indices, shows them as text and
 * reads that text back, and stores, loads or defines them through XML items. The moving calls
 * return whether the value changed, while SetFromUserText can return true with nothing changed.
 * Many tests carry one object through a chain of assertions, so a line often relies on the value
 * that the line before it left behind.
 */
#include "values/value.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "core/thread.h"
#include "support/printers.h"
#include "values/curve_names.h"
#include "values/list_value.h"
#include "values/unit_values.h"

namespace {

// While a target is followed, Follow(7) writes through to it, which is why outside becomes 7. The
// reference's own 1 is untouched meanwhile and returns once Follow({}) lets go of the target.
TEST(VariableRef, FollowsOthers) {
  int32_t outside = 5;
  YVariableRef<int32_t> state = 1;
  EXPECT_TRUE(state.Follow(&outside));
  EXPECT_FALSE(state.Follow(&outside));
  EXPECT_TRUE(state.Follow(7));
  EXPECT_EQ(outside, 7);
  EXPECT_FALSE(state.Follow(7));
  EXPECT_TRUE(state.Follow({}));
  EXPECT_FALSE(state.Follow({}));
  EXPECT_EQ(state.Get(), 1);
}

TEST(NumberValue, MovesWithinItsRange) {
  double real = 0.5;
  YValueNumber<double> value(&real, 0, 1);
  EXPECT_TRUE(value.Step(3, 4));  // sixteen fine steps are longer than the coarse one
  // Three steps moved the value by 0.03, so each was held to 0.01, a hundredth of the range.
  EXPECT_DOUBLE_EQ(real, 0.53);
  // A position past the end is clamped to 1, so the next step upwards has nowhere to go and
  // returns false.
  EXPECT_TRUE(value.SetPosition(1.5));
  EXPECT_EQ(real, 1);
  EXPECT_FALSE(value.Step(1, 0));
  EXPECT_TRUE(value.SetDefault());
  EXPECT_EQ(real, 0.5);

  YValueNumber<int32_t> integer(0, 0, 3);
  // The middle of 0 to 3 is 1.5, which rounds up to 2. Both ends belong to the range, hence four
  // values.
  EXPECT_TRUE(integer.SetPosition(0.5));
  EXPECT_EQ(integer.Get(), 2);
  EXPECT_EQ(integer.GetCount(), 4);
  YValueNumber<int32_t> around(0, -5, 5);
  // Indices count from the minimum: -5 + 3 is -2, and index 10 is the maximum, 5.
  EXPECT_TRUE(around.SetIndex(3));
  EXPECT_EQ(around.Get(), -2);
  EXPECT_EQ(around.GetContentAtIndex(10), "5");
  // A fine step is less than one whole number: three of them move the value by 1, eight by 2.
  EXPECT_TRUE(around.StepFine(3));
  EXPECT_EQ(around.Get(), -1);
  EXPECT_TRUE(around.StepFine(-8));
  EXPECT_EQ(around.Get(), -3);
  EXPECT_FALSE(around.StepFine(0));

  using Limits = std::numeric_limits<int64_t>;
  // The width of this range does not fit into int64_t, and neither does a step of 2^31 - 1 times
  // 2^60. The result must stop at the maximum instead of wrapping.
  YValueNumber<int64_t> whole(0, Limits::min(), Limits::max());
  EXPECT_TRUE(whole.Step(std::numeric_limits<int32_t>::max(), 60));
  EXPECT_EQ(whole.Get(), Limits::max());
  EXPECT_EQ(whole.GetPosition(), 1);
  // A sum that wrapped in 16 bits would land among the negative numbers and count as a change.
  YValueNumber<int16_t> narrow(32767, -32768, 32767);
  EXPECT_FALSE(narrow.Step(5, 3));
}

TEST(NumberValue, StoresAndLoads) {
  YXMLItem item;
  YValueNumber<double> value(0, 0, 100);
  value.name = "Level";
  value.SetText("12.3456789012345");
  EXPECT_TRUE(value.Store(item));
  // Storing keeps twelve significant digits, and attribute names are matched without regard to
  // case.
  EXPECT_EQ(item.GetRequiredAttribute("level"), "12.3456789012");
  value.SetPosition(1);
  value.Load(item);
  EXPECT_EQ(value.Get(), 12.3456789012);
  // Load accepts a number outside the range; it takes Validate to bring 250 down to 100.
  item.SetAttribute("Level", "250");
  value.Load(item);
  EXPECT_EQ(value.Get(), 250);
  value.Validate();
  EXPECT_EQ(value.Get(), 100);
  // Without its attribute the value goes back to the 0 it was constructed with.
  value.Load(YXMLItem());
  EXPECT_EQ(value.Get(), 0);

  // A value without a name uses the attribute "value". Text that is no number leaves it at 7.
  YValueNumber<int32_t> integer(7, 0, 100);
  item.SetAttribute("value", "x");
  integer.Load(item);
  EXPECT_EQ(integer.Get(), 7);
}

TEST(NumberValue, ReadsItsDefinition) {
  YXMLItem item;
  item.SetAttribute("id", "Delay");
  item.SetAttribute("min", "10");
  item.SetAttribute("max", "20");
  item.SetAttribute("value", "12");
  item.SetAttribute("inc", "5");
  item.SetAttribute("format", "{0} x");
  YValueNumber<int32_t> value(0);
  value.LoadDefinition(item);
  EXPECT_EQ(value.name, "Delay");
  // With no "default" attribute, "value" supplies the default too.
  EXPECT_EQ(value.defaultValue, 12);
  // The limit is 10, the width of the range, although ten increments would be 50.
  EXPECT_EQ(value.maxIncrement, 10);
  EXPECT_EQ(value.GetDisplayText(), "12 x");
  item.SetAttribute("default", "15");
  value.LoadDefinition(item);
  EXPECT_EQ(value.Get(), 12);
  EXPECT_EQ(value.defaultValue, 15);
  // The number is read in spite of the text around it, then clamped from 25 to 20.
  EXPECT_TRUE(value.SetFromUserText("25 x"));
  EXPECT_EQ(value.Get(), 20);
  EXPECT_FALSE(value.SetFromUserText("abc"));
  EXPECT_FALSE(value.SetFromUserText(""));

  // The distance between these limits is about 2e308, more than a double can hold, so positions
  // would be useless. The definition's range is not taken, and 40 lies at 0.4 as it does between 0
  // and 100.
  YXMLItem endless("value");
  endless.SetAttribute("min", "-1e308");
  endless.SetAttribute("max", "1e308");
  YValueNumber<double> real(40);
  real.LoadDefinition(endless);
  EXPECT_EQ(real.GetPosition(), 0.4) << "no such range";

  // This shows as "10.0 kHz", which would read back as 10000. Text equal to what is already shown
  // is therefore accepted without touching the value.
  YValueFrequency exact(10049.96);
  EXPECT_TRUE(exact.SetFromUserText(exact.GetDisplayText()));
  EXPECT_FALSE(exact.SetFromUserText(" ")) << "no text, no change";
  EXPECT_EQ(exact.Get(), 10049.96);
  EXPECT_EQ(value.Get(), 20);
}

// The expected texts fix how digits are dropped. Pan cuts -0.257 to 25% but must still give 29%
// for 0.29, whose product with 100 lies just below 29 in binary. The unit follows from the
// unrounded number, so 9999.5 becomes "10000 Hz" and not kHz. Octaves are the note divided by 12:
// 61 is 5 with remainder 1, C#5. A shape of 2.25 mixes 75% of shape 2 with 25% of shape 3.
TEST(UnitValue, WritesUnits) {
  const struct {
    YString text;
    YString expected;
  } cases[] = {
      {YValuePercents::FormatFraction(0.005), "0.50%"},
      {YValuePercents::FormatFraction(0.5), "50.0%"},
      {YValueVolume::FormatVolume(0), "silence"},
      {YValueVolume::FormatVolume(1), "0.00 dB"},
      {YValueVolume::FormatVolume(0.5), "-6.02 dB"},
      {YValueVolume::FormatVolume(0.1), "-20.0 dB"},
      {YValueFrequency::FormatFrequency(1e-6), "0 Hz"},
      {YValueFrequency::FormatFrequency(0.5), "0.5000 Hz"},
      {YValueFrequency::FormatFrequency(440.4), "440 Hz"},
      {YValueFrequency::FormatFrequency(9999.5), "10000 Hz"},
      {YValueFrequency::FormatFrequency(12345), "12.3 kHz"},
      {YValuePan::FormatPan(0), "center"},
      {YValuePan::FormatPan(-0.257), "25% left"},
      {YValuePan::FormatPan(0.29), "29% right"},
      {YValueDegreesFrom01::FormatDegrees(0.5), YString::FromUTF8("180° (50.0%)")},
      {YValueDegreesFrom01::FormatDegrees(0), YString::FromUTF8("0° (0%)")},
      {YValueTimeMS::FormatTime(0.00005), "0.050 ms"},
      {YValueTimeMS::FormatTime(0.0005), "0.50 ms"},
      {YValueTimeMS::FormatTime(0.005), "5.0 ms"},
      {YValueTimeMS::FormatTime(0.25), "250 ms"},
      {YValueMIDINote::FormatNote(61), "C#5"},
      {YValueMIDINote::FormatNote(127), "G10"},
      {YValueMIDINote::FormatNote(-1), ""},
      {YValueSignalGeneratorShape::FormatShape(5), "Sine"},
      {YValueSignalGeneratorShape::FormatShape(20), "Mess"},
      {YValueSignalGeneratorShape::FormatShape(-3), "Exponencial"},
      {YValueSignalGeneratorShape::FormatShape(2.25), "75% Sine power 8, 25% Sine power 4"},
  };
  for (const auto& each : cases) EXPECT_EQ(each.text, each.expected);
}

/// A dialog shows the display text and gives it back unchanged. That must not move the value
/// further than the text rounds it.
TEST(UnitValue, ReadsWhatItShows) {
  const auto decibels = [](double gain) { return 20 * std::log10(gain); };
  const auto plain = [](double number) { return number; };
  /// The largest distance, in the unit that is shown, that counts as the same.
  const auto frequencyStep = [](double f) {
    // Half of the last digit shown. From 10000 on, one decimal of a kHz is 100 Hz: 12345 reads
    // back as 12300, which is 45 away and within 50.
    return f < 10 ? 0.005 : f < 100 ? 0.05 : f < 10000 ? 0.5 : 50;
  };
  struct Case {
    const char* name;
    std::unique_ptr<YValueNumber<double>> value;
    std::function<double(double)> shown;
    std::function<double(double)> precision;
  };
  std::vector<Case> cases;
  const auto add = [&](const char* name, auto value, auto shown, auto precision) {
    // decltype(value) keeps the derived type, so the copy behind the base pointer still formats
    // and parses in its own unit.
    cases.push_back({name, std::make_unique<decltype(value)>(value), shown, precision});
  };
  add(
      "percents", YValuePercents(), [](double x) { return x * 100; },
      [](double x) { return x < 1 ? 0.005 : 0.05; });
  add(
      "degrees", YValueDegreesFrom01(), [](double x) { return x * 360; },
      [](double) { return 0.5; });
  add("frequency", YValueFrequency(1000, 1), plain, frequencyStep);
  add("linear frequency", YValueFrequencyLinear(), plain, frequencyStep);
  // The value holds the base-ten logarithm, so it is turned back into Hz before distances are
  // measured.
  add(
      "logarithm", YValueFrequencyLog(), [](double x) { return std::pow(10, x); }, frequencyStep);
  add("volume", YValueVolume(), decibels, [](double x) { return x > -10 ? 0.005 : 0.05; });
  // Pan texts are cut, not rounded, so the distance may come close to a whole percent.
  add(
      "pan", YValuePan(), [](double x) { return x * 100; }, [](double) { return 1; });
  add("pitch", YValuePitch(), plain, [](double) { return 0.005; });
  add(
      "time", YValueTimeMS(), [](double x) { return x * 1000; },
      [](double x) {
        return x < 0.1 ? 0.0005 : x < 1 ? 0.005 : x < 10 ? 0.05 : 0.5;
      });
  add(
      "shape", YValueSignalGeneratorShape(), [](double x) { return x * 100; },
      [](double) { return 0.5; });

  for (const Case& each : cases) {
    YValueNumber<double>& value = *each.value;
    for (int i = 0; i <= 1000; ++i) {
      value.SetPosition(i / 1000.0);
      const double before = each.shown(value.Get());
      const YString text = value.GetDisplayText();
      // Goes to the farther end first. If the value stayed, its own text would be accepted without
      // being parsed, and the round trip would prove nothing.
      value.SetPosition(i < 500 ? 1 : 0);
      value.SetFromUserText(text);
      const double after = each.shown(value.Get());
      // A gain of 0 is minus infinity in decibels. The difference of two infinities is NaN, which
      // ASSERT_NEAR would reject.
      if (before == after) continue;
      ASSERT_NEAR(after, before, each.precision(before) * (1 + 1e-9)) << each.name << " " << text;
    }
  }
  YValueMIDINote note;
  EXPECT_TRUE(note.SetFromUserText(note.GetDisplayText()));
  EXPECT_EQ(note.Get(), 48);
  EXPECT_TRUE(note.SetFromUserText("60"));
}

TEST(UnitValue, ReadsWhatPeopleType) {
  YValueTimeMS time(0.0, 0, 1);
  YValueFrequency frequency;
  YValuePan pan;
  YValueNumber<int32_t> integer(0, -10'000, 10'000);
  const struct {
    YValue& value;
    YString typed;
    YString shown;
  } cases[] = {
      {time, "0.5 s", "500 ms"},
      {time, "0.25 Sec", "250 ms"},
      {time, "5 milliseconds", "5.0 ms"},
      {time, "500 us", "0.50 ms"},
      {time, YString::FromUTF8("400 µs"), "0.40 ms"},
      {time, "300 microseconds", "0.30 ms"},
      {time, "5.", "5.0 ms"},
      {frequency, "4 KHz", "4000 Hz"},
      {frequency, "1,2k", "1200 Hz"},
      {frequency, YString::FromUTF8("1\u00A0000 Hz"), "1000 Hz"},
      {frequency, "2e3 Hz", "2000 Hz"},
      {pan, "25L", "25% left"},
      {pan, "+ 30", "30% right"},
      {pan, YString::FromUTF8("\u201320%"), "20% left"},
      {pan, "-+10", "20% left"},
      {integer, "+3", "3"},
      {integer, YString::FromUTF8("\u22121 000"), "-1000"},
      {integer, "-", "-1000"},
  };
  // The cases run in order on shared values. "-+10" and "-" cannot be read, so they must still
  // show what the case before them set. A bare number takes the shown unit: "5." is 5 ms.
  for (const auto& each : cases) {
    each.value.SetFromUserText(each.typed);
    EXPECT_EQ(each.value.GetDisplayText(), each.shown) << each.typed;
  }
}

TEST(UnitValue, KeepsToItsScale) {
  YValueFrequency frequency;
  // The scale is logarithmic: the middle of 20 to 20000 is the square root of 20 * 20000, about
  // 632.46.
  EXPECT_TRUE(frequency.SetPosition(0.5));
  EXPECT_NEAR(frequency.Get(), 632.46, 0.01);
  EXPECT_NEAR(frequency.GetPosition(), 0.5, 1e-12);
  EXPECT_TRUE(frequency.StepFine(-500));
  EXPECT_NEAR(frequency.Get(), 20, 1e-9);
  // Zero has no logarithm, so a range that starts there is linear: 1000 of 4000 is 0.25.
  YValueFrequency fromZero(1000, 0, 4000);
  EXPECT_EQ(fromZero.GetPosition(), 0.25);
  EXPECT_TRUE(fromZero.SetPosition(0.5));
  EXPECT_EQ(fromZero.Get(), 2000);
  YValueFrequencyLog logarithm;
  // Refused because the stored logarithm of 0 would be infinite.
  EXPECT_FALSE(logarithm.SetFromUserText("0 Hz"));

  YValueStepDouble stepped;
  stepped.step = 0.25;
  // 0.375 lies halfway between 0.25 and 0.5 and goes up.
  stepped.SetText("0.375");
  stepped.Validate();
  EXPECT_EQ(stepped.Get(), 0.5);
  // The maximum can be reached even though 0.6 is no multiple of the step.
  stepped.maximum = 0.6;
  stepped.Step(100, 0);
  EXPECT_EQ(stepped.Get(), 0.6);

  // These are the digits of 0.0004 rounded to a float and widened again; the comparison is exact.
  EXPECT_EQ(YValueVolume().increment, 0.00039999998989515007);
  EXPECT_DOUBLE_EQ(YValuePitch().increment, 0.0375);
  EXPECT_DOUBLE_EQ(YValuePitch().maxIncrement, 0.375);
}

TEST(UnitValue, LeavesTheTextsToItsOwner) {
  YValuePercents value(0.5);
  // One function serves both directions: an empty text asks for the display text, another one is
  // what the user typed.
  value.textFunction = [](YValue& self, const YString& text) {
    if (!text.IsEmpty()) self.SetPosition(text == "full" ? 1 : 0);
    return YString("half");
  };
  EXPECT_EQ(value.GetDisplayText(), "half");
  EXPECT_TRUE(value.SetFromUserText("full"));
  EXPECT_EQ(value.Get(), 1);
}

TEST(ListValue, ChoosesTexts) {
  YValueList list(7, {"One", "Two", "Three"});
  EXPECT_EQ(list.Get(), 2);
  // 0.74 of the way from index 0 to 2 is 1.48, which rounds to 1, the middle.
  EXPECT_TRUE(list.SetPosition(0.74));
  EXPECT_EQ(list.GetPosition(), 0.5);
  EXPECT_TRUE(list.Step(5, 0));
  EXPECT_FALSE(list.SetFromUserText("four"));
  EXPECT_TRUE(list.SetFromUserText("TWO"));
  EXPECT_EQ(list.GetDisplayText(), "Two");
  list.SetIndex(99);
  EXPECT_EQ(list.GetText(), "Three");
  EXPECT_EQ(list.GetContentAtIndex(-1), "");
  // With no texts there is no index to move to, yet the position must remain a usable number.
  YValueList none(0, {});
  EXPECT_FALSE(none.Step(1, 0));
  EXPECT_EQ(none.GetPosition(), 0);
}

TEST(ListValue, ChoosesFromEnumerations) {
  YValueEnum curve(2, GetIdentifiers(YEnvelopePointType()));
  YXMLItem item;
  curve.Store(item);
  // The item holds the identifier, not the index 2, and reading it back ignores case.
  EXPECT_EQ(item.GetRequiredAttribute("value"), "Mode 3");
  item.SetAttribute("value", "FREE 1");
  curve.Load(item);
  EXPECT_EQ(curve.Get(), static_cast<int32_t>(YEnvelopePointType::Free1));
  // Unlike YValueList, an unknown identifier is accepted here and selects the first entry.
  EXPECT_TRUE(curve.SetFromUserText("sideways"));
  EXPECT_EQ(curve.Get(), 0);

  YValueEnum priority(0, GetIdentifiers(YThread::Priority()));
  item.SetAttribute("value", "lowest");
  priority.LoadDefinition(item);
  EXPECT_EQ(priority.defaultValue, 1);
  // Once "default" is present it alone sets the default, while "value" still sets the current one.
  item.SetAttribute("default", "LOW");
  priority.LoadDefinition(item);
  EXPECT_EQ(priority.Get(), 1);
  EXPECT_EQ(priority.defaultValue, 2);
}

TEST(Enumerations, KeepTheirIdentifiers) {
  EXPECT_EQ(YGetIdentifier(YEnvelopePointType::Sines), "Sines");
  EXPECT_EQ(YParseIdentifier<YThread::Priority>("highest"), YThread::Highest);
  EXPECT_EQ(YParseIdentifier<YThread::Priority>("x"), YThread::Idle);
}

}  // namespace
