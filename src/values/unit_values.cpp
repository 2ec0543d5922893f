/*
 * Writes numbers with a unit and reads them back from what the user typed. Most constructors hand
 * `YUnitValue` a writer and a reader, plain functions without state, which its `Format` and `Read`
 * then call; the reader undoes the scale of the writer. Frequencies also replace the mapping
 * between position and number, so that sliders follow octaves. Pitch, notes and stepped values
 * build on `YValueNumber` directly and change only its steps, texts or limits.
 */
#include "values/unit_values.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <string_view>

#include "text/formatter.h"
#include "values/curve_names.h"

namespace {

constexpr double kNothing = 1e-50;  // smaller numbers count as 0

// Halves go up, also below 0: 2.5 becomes 3 and -2.5 becomes -2. A cast alone would cut towards 0.
int64_t ToWhole(double number) {
  return static_cast<int64_t>(std::floor(number + 0.5));
}

constexpr YEnumIdentifiers kShapes = YSignalShapes();

constexpr std::string_view kNoteNames[] = {"C",  "C#", "D",  "D#", "E",  "F",
                                           "F#", "G",  "G#", "A",  "A#", "B"};
constexpr YEnumIdentifiers kNotes(kNoteNames);

bool ReadPercents(const YString& text, double& number) {
  number = text.ToDouble() * 0.01;
  return true;
}

bool ReadDegrees(const YString& text, double& number) {
  number = text.ToDouble() / 360;
  return true;
}

/// The small letter that the unit behind a number begins with, such as 'k' in "4 KHz"; 0 for none.
char16_t GetUnit(const YString& text) {
  const std::u16string typed = text.ToLower().ToStdWide();
  // The e of an exponent and the percent sign count as part of the number: "1e3 kHz" gives 'k' and
  // "30% left" gives 'l'.
  const size_t start = typed.find_first_not_of(u"+-.0123456789e% ");
  return start == typed.npos ? u'\0' : typed[start];
}

bool ReadFrequency(const YString& text, double& number) {
  number = text.ToDouble() * (GetUnit(text) == u'k' ? 1000 : 1);
  return true;
}

YString FormatLogarithm(double number) {
  return YValueFrequency::FormatFrequency(std::pow(10, number));
}

bool ReadLogarithm(const YString& text, double& number) {
  double frequency = 0;
  ReadFrequency(text, frequency);
  // Written as a negation so that NaN is refused too; 0 and negative numbers have no finite
  // logarithm.
  if (!(frequency > 0)) return false;
  number = std::log10(frequency);
  return true;
}

bool ReadVolume(const YString& text, double& number) {
  // Undoes 20 * log10, so "-20" gives 0.1. No number of decibels stands for a gain of 0, hence the
  // word that `FormatVolume` writes.
  number = text.EqualsNoCase("silence") ? 0 : std::pow(10, text.ToDouble() * 0.05);
  return true;
}

bool ReadPan(const YString& text, double& number) {
  ReadPercents(text, number);
  // The word decides the side, whatever the sign: "30% left" and "-30% left" both give -0.3.
  // Without it the sign counts.
  if (GetUnit(text) == u'l') number = -std::abs(number);
  return true;
}

bool ReadTime(const YString& text, double& number) {
  constexpr std::u16string_view kMicro = u"u\u00B5\u03BC";  // keyboards have either sign
  const char16_t unit = GetUnit(text);
  // "micro" begins with the same letter as "ms", so the first letter can't tell them apart and the
  // word is searched for.
  const bool isMicro = kMicro.find(unit) != kMicro.npos || text.Find("micro") >= 0;
  // Without a unit the number is in milliseconds: "5" gives 0.005, "5 s" gives 5.
  number = text.ToDouble() * (unit == u's' ? 1 : isMicro ? 1e-6 : 1e-3);
  return true;
}

bool ReadShape(const YString& text, double& number) {
  // "75% Sine power 8, 25% Sine power 4": the second half says it all.
  const int32_t comma = text.FindChar(u',');
  // Skips the comma and the space behind it.
  const YString half = comma < 0 ? text : text.Mid(comma + 2);
  const int32_t percent = half.FindChar(u'%');
  const int32_t shape = kShapes.Find(percent < 0 ? half : half.Mid(percent + 2));
  if (shape < 0) {
    number = text.ToDouble();
  } else {
    // The percentage belongs to the later of two neighbours, so counting starts one shape before
    // it: 25% of shape 4 gives 3.25. A name alone is its index.
    number = percent < 0 ? shape : shape - 1 + half.ToDouble() * 0.01;
  }
  return !text.IsEmpty();
}

}  // namespace

YUnitValue::YUnitValue(const Unit& unit, YVariableRef<double> ref, double min, double max)
    : YValueNumber(ref, min, max), unit_(unit) {
  // A unit without steps of its own leaves 0 here and keeps those that the base derived from the
  // range.
  if (unit.increment > 0) SetSteps(unit.increment, unit.maxIncrement);
}

YValuePercents::YValuePercents(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatFraction, ReadPercents}, ref, min, max) {}

YString YValuePercents::FormatFraction(double fraction) {
  return YFormat(std::abs(fraction) < 0.01 ? YString("{0.2}%") : YString("{0.1}%"), fraction * 100);
}

YValueDegreesFrom01::YValueDegreesFrom01(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatDegrees, ReadDegrees}, ref, min, max) {}

YString YValueDegreesFrom01::FormatDegrees(double turn) {
  const YString degree = YString::FromCharacter(u'\u00B0');
  if (std::abs(turn) < kNothing) return YFormat("0{0} (0%)", degree);
  // Whole degrees are coarse, so the percents carry the rest: 0.001 of a turn shows 0 degrees but
  // 0.1%.
  return YFormat("{0}{1} ({2.1}%)", ToWhole(turn * 360), degree, turn * 100);
}

// Steps of 1 and 100 Hz; the default range would otherwise give about 20 and 200.
YValueFrequency::YValueFrequency(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatFrequency, ReadFrequency, 1, 100}, ref, min, max) {}

YString YValueFrequency::FormatFrequency(double frequency) {
  const double size = std::abs(frequency);
  if (size < 1e-5) return "0 Hz";
  if (size < 1) return YFormat("{0;.4} Hz", frequency);
  if (size < 10) return YFormat("{0;.2} Hz", frequency);
  if (size < 100) return YFormat("{0;.1} Hz", frequency);
  // From here on decimals are dropped, and from 10000 the text changes to kHz, whose 'k' makes
  // `ReadFrequency` multiply by 1000 again.
  if (size < 10000) return YFormat("{0} Hz", ToWhole(frequency));
  return YFormat("{0;.1} kHz", frequency * 0.001);
}

/// Octaves don't reach down to 0.
bool YValueFrequency::HasOctaves() const {
  return minimum > 0 && maximum > 0;
}

double YValueFrequency::GetPosition() const {
  // Both logarithms below would be 0 for such a range, and their quotient NaN.
  if (maximum == minimum) return 1;
  if (!HasOctaves()) return YValueNumber::GetPosition();
  // The share of the octaves already passed: from 20 to 20000, 200 lies at log(10) / log(1000), a
  // third of the way.
  return std::log(variable.Get() / minimum) / std::log(maximum / minimum);
}

// The inverse of `GetPosition`: a third of the way from 20 to 20000 gives 200 again. Setting a
// position and previewing its text both come through here, so they agree.
double YValueFrequency::GetAt(double position) const {
  if (!HasOctaves()) return YValueNumber::GetAt(position);
  const double low = std::log10(minimum);
  return std::pow(10, low + position * (std::log10(maximum) - low));
}

YValueFrequencyLinear::YValueFrequencyLinear(YVariableRef<double> ref, double min, double max)
    : YUnitValue({YValueFrequency::FormatFrequency, ReadFrequency}, ref, min, max) {}

// A straight scale over the logarithm already makes octaves equally long, so positions need no
// override.
YValueFrequencyLog::YValueFrequencyLog(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatLogarithm, ReadLogarithm}, ref, min, max) {}

// The steps below were chosen in single precision, and users have them in their hands.

YValueVolume::YValueVolume(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatVolume, ReadVolume, 0.0004f, 0.1f}, ref, min, max) {}

YString YValueVolume::FormatVolume(double gain) {
  // Caught before the logarithm, which is infinite at 0.
  if (std::abs(gain) < kNothing) return "silence";
  const double decibels = 20 * std::log10(gain);
  return YFormat(std::abs(decibels) < 10 ? YString("{0;.2} dB") : YString("{0;.1} dB"), decibels);
}

YValuePan::YValuePan(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatPan, ReadPan, 0.01f, 0.1f}, ref, min, max) {}

YString YValuePan::FormatPan(double place) {
  if (std::abs(place) < kNothing) return "center";
  // The little more keeps 29 percent from showing as 28: 0.29 * 100 falls just short of 29, and
  // hosts hand over values of single precision.
  const auto percents = static_cast<int64_t>(std::abs(place) * 100 + 1e-4);
  return YFormat(place < 0 ? YString("{0}% left") : YString("{0}% right"), percents);
}

YValueTimeMS::YValueTimeMS(YVariableRef<double> ref, double min, double max)
    : YUnitValue({FormatTime, ReadTime}, ref, min, max) {
  // Set directly and not through `SetSteps`, so they stay 1 and 10 ms however small the range is.
  increment = 0.001f;
  maxIncrement = 0.01f;
}

YString YValueTimeMS::FormatTime(double seconds) {
  const double size = std::abs(seconds);
  const double milliseconds = seconds * 1000;
  if (size < kNothing) return "0 ms";
  if (size >= 0.01) return YString::FromInteger(ToWhole(milliseconds)) + " ms";
  // More decimals for shorter times: 0.0025 s gets one, 0.00025 s two.
  const int decimals = size < 0.0001 ? 3 : size < 0.001 ? 2 : 1;
  return YString::FromDouble(milliseconds, decimals) + " ms";
}

YValueSignalGeneratorShape::YValueSignalGeneratorShape(YVariableRef<double> ref, double min,
                                                       double max)
    : YUnitValue({FormatShape, ReadShape}, ref, min, max) {}

YString YValueSignalGeneratorShape::FormatShape(double shape) {
  const double place = std::clamp(shape, 0.0, kShapes.Count() - 1.0);
  // Stops one before the last shape, so that `first + 1` always has a name. The last shape itself
  // then comes out as 100 percent of the second. This needs at least two shapes.
  const int32_t first = std::min(static_cast<int32_t>(place), kShapes.Count() - 2);
  // Rounded before the choice below, so 3.001 shows shape 3 alone and 3.996 shape 4 alone, never
  // "0%" of anything.
  const int64_t second = ToWhole((place - first) * 100);
  if (second == 0) return kShapes.GetName(first);
  if (second == 100) return kShapes.GetName(first + 1);
  return YFormat("{0}% {1}, {2}% {3}", 100 - second, kShapes.GetName(first), second,
                 kShapes.GetName(first + 1));
}

YValuePitch::YValuePitch(YVariableRef<double> ref, double min, double max)
    : YValueNumber(ref, min, max) {
  SetSteps(0.1f, 1);
  format = "{0;+.02}";
}

YString YValueMIDINote::FormatNote(int32_t note) {
  if (note < 0 || note > 127) return {};
  // Octaves count from 0 at note 0: note 69 is 69 % 12 = 9 and 69 / 12 = 5, "A5". Numbers that
  // aren't MIDI notes have an empty text.
  return kNotes.GetName(note % 12) + YString::FromInteger(note / 12);
}

void YValueStepDouble::LoadDefinition(const YXMLItem& item) {
  YValueNumber::LoadDefinition(item);
  ReadNumber(item, "step", step);
}

double YValueStepDouble::Limit(double number) const {
  // Rounds to a multiple of the step, counted from 0: with a step of 0.25, 0.6 becomes 0.5. The
  // base limits afterwards, since rounding can leave the range. A step of 0 or less turns rounding
  // off.
  return YValueNumber::Limit(step > 0 ? std::floor(number / step + 0.5) * step : number);
}

bool YValueStepPercents::Read(const YString& text, double& number) const {
  return ReadPercents(text, number);
}
