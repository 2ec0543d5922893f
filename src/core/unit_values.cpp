/*
 * Converts numbers to the text a user sees and back, for percentages, angles, frequencies, gains,
 * pan places, times, signal shapes and notes. Values stay in a plain internal scale, such as
 * fractions, turns, seconds or the logarithm of a frequency, and the scaling happens only here.
 * `Read` changes `number` only when it accepts the text, and the static format functions can also
 * serve callers that have no value object.
 */
#include "core/unit_values.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "core/curve_names.h"
#include "core/formatter.h"

namespace {

constexpr double kNothing = 1e-50;  // smaller numbers count as 0

// Halves go up below zero too: 2.5 gives 3, but -2.5 gives -2, where `std::round` would give -3.
double RoundHalfUp(double number) {
  const double whole = std::floor(number);
  return number - whole >= 0.5 ? whole + 1 : whole;
}

int64_t ToWhole(double number) {
  return static_cast<int64_t>(RoundHalfUp(number));
}

double ReadPercents(const YString& text) {
  return text.ToDouble() * 0.01;
}

// "2.5 kHz" gives 2500; a text without "kHz" counts as plain hertz.
double ReadFrequency(const YString& text) {
  return text.ToDouble() * (text.Find("kHz") >= 0 ? 1000 : 1);
}

constexpr YEnumIdentifiers kShapes = YSignalShapes();

constexpr std::string_view kNoteNames[] = {"C",  "C#", "D",  "D#", "E",  "F",
                                           "F#", "G",  "G#", "A",  "A#", "B"};
constexpr YEnumIdentifiers kNotes(kNoteNames);

}  // namespace

// The limit applies to the fraction, so values below 1 percent in size get the finer format.
YString YValuePercents::FormatFraction(double fraction) {
  return YFormat(std::abs(fraction) < 0.01 ? YString("{0.2}%") : YString("{0.1}%"), fraction * 100);
}

bool YValuePercents::Read(const YString& text, double& number) const {
  number = ReadPercents(text);
  return true;
}

void YValueStepDouble::LoadDefinition(const YXMLItem& item) {
  YValueNumber::LoadDefinition(item);
  if (const YString* const text = item.FindAttribute("step")) step = text->ToDouble();
}

void YValueStepDouble::Validate() {
  // With a step of 0.25, 0.6 becomes 2.4 steps, then 2, then 0.5. The base class validates the
  // rounded value; a step of 0 or less turns rounding off.
  if (step > 0) variable.Set(RoundHalfUp(variable.Get() / step) * step);
  YValueNumber::Validate();
}

bool YValueStepPercents::Read(const YString& text, double& number) const {
  number = ReadPercents(text);
  return true;
}

// One whole turn is 1, so 0.25 shows as 90 degrees and 25 percent.
YString YValueDegreesFrom01::FormatDegrees(double turn) {
  const YString degree = YString::FromCharacter(u'\u00B0');
  if (std::abs(turn) < kNothing) return YFormat("0{0} (0%)", degree);
  return YFormat("{0}{1} ({2.1}%)", ToWhole(turn * 360), degree, turn * 100);
}

bool YValueDegreesFrom01::Read(const YString& text, double& number) const {
  number = text.ToDouble() / 360;
  return true;
}

YString YValueFrequencyLinear::Format(double number) const {
  return YValueFrequency::FormatFrequency(number);
}

bool YValueFrequencyLinear::Read(const YString& text, double& number) const {
  number = ReadFrequency(text);
  return true;
}

YValueFrequency::YValueFrequency(YVariableRef<double> ref, double min, double max)
    : YValueFrequencyLinear(ref, min, max) {
  SetSteps(1, 100);
}

// Larger values get fewer decimals, and kilohertz take over from 10000 Hz on. Each test relies on
// the ones before it having failed, so the limits must stay in rising order.
YString YValueFrequency::FormatFrequency(double frequency) {
  const double size = std::abs(frequency);
  if (size < 1e-5) return "0 Hz";
  if (size < 1) return YFormat("{0;.4} Hz", frequency);
  if (size < 10) return YFormat("{0;.2} Hz", frequency);
  if (size < 100) return YFormat("{0;.1} Hz", frequency);
  if (size < 10000) return YFormat("{0} Hz", ToWhole(frequency));
  return YFormat("{0;.1} kHz", frequency * 0.001);
}

// Spreads the range evenly by ratio: between 20 and 20000, the value 200 lies at log 10 / log
// 1000, a third of the way. Both limits must be above 0. Equal limits would divide by log 1, which
// is 0.
double YValueFrequency::GetPosition() const {
  if (maximum == minimum) return 1;
  return std::log(variable.Get() / minimum) / std::log(maximum / minimum);
}

double YValueFrequency::GetAt(double position) const {
  const double low = std::log10(minimum);
  return std::pow(10, low + position * (std::log10(maximum) - low));
}

// The number is the decimal logarithm of the frequency: 3 stands for 1000 Hz.
YString YValueFrequencyLog::Format(double number) const {
  return YValueFrequency::FormatFrequency(std::pow(10, number));
}

bool YValueFrequencyLog::Read(const YString& text, double& number) const {
  const double frequency = ReadFrequency(text);
  // A logarithm needs a positive number. Put this way, the test turns away NaN as well as 0 and
  // negative values.
  if (!(frequency > 0)) return false;
  number = std::log10(frequency);
  return true;
}

// These steps were chosen in single precision, and stored positions depend on them.
YValueVolume::YValueVolume(YVariableRef<double> ref, double min, double max)
    : YValueNumber(ref, min, max) {
  SetSteps(0.0004f, 0.1f);
}

YString YValueVolume::FormatVolume(double gain) {
  // Must come before the logarithm, which is minus infinity for 0. A gain of 0.5 gives about -6.02
  // dB.
  if (std::abs(gain) < kNothing) return "silence";
  const double decibels = 20 * std::log10(gain);
  return YFormat(std::abs(decibels) < 10 ? YString("{0;.2} dB") : YString("{0;.1} dB"), decibels);
}

bool YValueVolume::Read(const YString& text, double& number) const {
  // The factor 0.05 undoes the 20 of `FormatVolume`: -6 gives 10 to the power of -0.3, about
  // 0.501.
  number = text.EqualsNoCase("silence") ? 0 : std::pow(10, text.ToDouble() * 0.05);
  return true;
}

YValuePan::YValuePan(YVariableRef<double> ref, double min, double max)
    : YValueNumber(ref, min, max) {
  SetSteps(0.01f, 0.1f);
}

YString YValuePan::FormatPan(double place) {
  if (std::abs(place) < kNothing) return "center";
  // The little more keeps 29 percent from showing as 28, since 0.29 * 100 falls just short of 29.
  const auto percents = static_cast<int64_t>(std::abs(place) * 100 + 1e-9);
  return YFormat(place < 0 ? YString("{0}% left") : YString("{0}% right"), percents);
}

bool YValuePan::Read(const YString& text, double& number) const {
  number = ReadPercents(text);
  // The absolute value makes "30% left" and "-30% left" both give -0.3.
  if (text.Find("left") >= 0) number = -std::abs(number);
  return true;
}

YValuePitch::YValuePitch(YVariableRef<double> ref, double min, double max)
    : YValueNumber(ref, min, max) {
  SetSteps(0.1f, 1);
  format = "{0;+.02}";
}

YValueTimeMS::YValueTimeMS(YVariableRef<double> ref, double min, double max)
    : YValueNumber(ref, min, max) {
  increment = 0.001f;
  maxIncrement = 0.01f;
}

YString YValueTimeMS::FormatTime(double seconds) {
  const double size = std::abs(seconds);
  const double milliseconds = seconds * 1000;
  if (size < kNothing) return "0 ms";
  if (size >= 0.01) return YString::FromInteger(ToWhole(milliseconds)) + " ms";
  // Decimals grow as times shrink: 0.005 s asks for one, 0.0005 s for two, 0.00005 s for three.
  const int decimals = size < 0.0001 ? 3 : size < 0.001 ? 2 : 1;
  return YString::FromDouble(milliseconds, decimals) + " ms";
}

bool YValueTimeMS::Read(const YString& text, double& number) const {
  number = text.ToDouble() * 0.001;
  return true;
}

YString YValueSignalGeneratorShape::FormatShape(double shape) {
  const double place = std::clamp(shape, 0.0, kShapes.Count() - 1.0);
  // Stops one short of the last shape, so that `first + 1` always has a name. The last shape
  // itself then comes out as 100 percent of the second.
  const int32_t first = std::min(static_cast<int32_t>(place), kShapes.Count() - 2);
  // A shape of 2.25 gives 25: the text names 75 percent of shape 2 and 25 percent of shape 3.
  const int64_t second = ToWhole((place - first) * 100);
  if (second == 0) return kShapes.GetName(first);
  if (second == 100) return kShapes.GetName(first + 1);
  return YFormat("{0}% {1}, {2}% {3}", 100 - second, kShapes.GetName(first), second,
                 kShapes.GetName(first + 1));
}

bool YValueSignalGeneratorShape::Read(const YString& text, double& number) const {
  const int32_t shape = kShapes.Find(text);
  if (shape >= 0) {
    number = shape;
    return true;
  }
  // "75% Sine power 8, 25% Sine power 4": the second half says it all.
  const YString second = text.Mid(text.FindChar(u',') + 2);
  const int32_t secondShape = kShapes.Find(second.Mid(second.FindChar(u'%') + 2));
  // Shape 0 can't be the second of a pair, so it is turned away like an unknown name, and the text
  // is read as a number.
  if (secondShape <= 0) return YValueNumber::Read(text, number);
  // With shape 3 at 25 percent this gives 3 - 1 + 0.25 = 2.25, the value `FormatShape` started
  // from.
  number = secondShape - 1 + ReadPercents(second);
  return true;
}

YString YValueMIDINote::FormatNote(int32_t note) {
  // Notes run from 0 to 127; 60 gives remainder 0 and quotient 5, hence "C5".
  if (note < 0 || note > 127) return {};
  return kNotes.GetName(note % 12) + YString::FromInteger(note / 12);
}
