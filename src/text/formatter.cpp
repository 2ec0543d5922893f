/*
 * Fills numbered places of a format with arguments, and reads such places back out of a text.
 * YStringFormatter first reduces the format to its plain text and notes where each place stands;
 * arguments are then inserted there in the order of indices, and the places behind them move.
 * YFormatter walks a format and an input side by side, notes the range of input under each place,
 * and converts a range only when a value is asked for. Both read places through ParsePlace, so
 * they share one syntax.
 */
#include "text/formatter.h"

#include <algorithm>

#include "text/exception.h"

namespace {
/// Reads an integer from at most the next `length` characters; no digits mean 0.
int ReadNumber(const YString& format, int32_t& i, int32_t length) {
  // The limit counts the minus sign too: with 2 characters a width lies between -9 and 99 and fits
  // an int8_t.
  const int32_t end = std::min(i + length, format.Length());
  const bool negative = i < end && format[i] == u'-';
  if (negative) ++i;
  int value = 0;
  for (; i < end && format[i] >= u'0' && format[i] <= u'9'; ++i)
    value = value * 10 + format[i] - u'0';
  return negative ? -value : value;
}
}  // namespace

int YStringFormatter::ParsePlace(const YString& format, int32_t& i, Place& place) {
  // For "{0;.2}" this reads 0; then the ';' is skipped, '.' sets the precision to 2 and the
  // closing brace ends the place.
  const int index = ReadNumber(format, i, 3);
  while (i < format.Length()) {
    const char16_t option = format[i++];
    switch (option) {
      case u'}':
        return index;
      case u' ':
      case u'0':
        place.fill = option;
        place.width = static_cast<int8_t>(ReadNumber(format, i, 2));
        break;
      case u'.':
        place.precision = static_cast<int8_t>(ReadNumber(format, i, 2));
        break;
      case u'+':
        place.sign = true;
        break;
      case u'x':
        place.hexadecimal = true;
        break;
      default:
        break;
    }
  }
  throw YException("Formatting string ends in an argument specification.");
}

YStringFormatter::YStringFormatter(const YString& format) {
  result_.Reserve(format.Length() + 1);
  int16_t order = 0;
  for (int32_t i = 0; i < format.Length();) {
    const char16_t character = format[i++];
    if (character == u'}') {
      // A closing brace drops out and the character behind it is taken as it is, so "}}" gives one
      // brace.
      if (i < format.Length()) result_ += format[i++];
    } else if (character != u'{') {
      result_ += character;
    } else if (format[i] == u'{') {
      result_ += format[i++];
    } else {
      Place place;
      const int index = ParsePlace(format, i, place);
      // Such a place leaves no trace in the result and takes no argument.
      if (index < 0 || index >= kPlaces) continue;
      place.position = result_.Length();
      place.order = order++;
      places_[static_cast<size_t>(index)] = place;
    }
  }
}

YStringFormatter& YStringFormatter::operator<<(const YString& text) {
  const Place& place = Next();
  ++next_;
  if (place.position < 0) return *this;
  result_.Insert(place.position, text);
  // What stands behind this place in the format moves; places without text share a position.
  for (size_t i = next_; i < kPlaces; ++i) {
    // Earlier places must not move: in "{1}-{0}" the first argument goes in at 1, while index 1
    // stays at 0. Unused indices have order 0, which is never greater, and so keep their -1.
    if (places_[i].order > place.order) places_[i].position += text.Length();
  }
  return *this;
}

YStringFormatter& YStringFormatter::InsertNumber(const YString& text, bool isPositive) {
  // Next still means this argument's place here; the operator for texts moves on from it.
  return *this << (Next().sign && isPositive ? "+" + text : text);
}

YStringFormatter& YStringFormatter::InsertSigned(int64_t value) {
  const Place& place = Next();
  const int radix = place.hexadecimal ? 16 : 10;
  return InsertNumber(YString::FromInteger(value, radix, place.width, place.fill), value >= 1);
}

YStringFormatter& YStringFormatter::InsertUnsigned(uint64_t value) {
  const Place& place = Next();
  const int radix = place.hexadecimal ? 16 : 10;
  return InsertNumber(YString::FromUnsigned(value, radix, place.width, place.fill), value != 0);
}

YStringFormatter& YStringFormatter::operator<<(double value) {
  YString text = YString::FromDouble(value, Next().precision);
  // Hosts hand values back in single precision, and a tiny bit below 0 is no "-0.00%".
  if (text[0] == u'-' && text.ToDouble() == 0) text = text.Mid(1);
  return InsertNumber(text, value > 1e-20);
}

YFormatter::YFormatter(const YString& format, const YString& input) : input_(input) {
  const auto isBlank = [](char16_t character) { return character <= u' '; };
  int32_t i = 0;
  int32_t j = 0;
  while (i < format.Length() && j < input.Length()) {
    char16_t character = format[i++];
    if (character == u'{' && format[i] != u'{') {
      YStringFormatter::Place place;
      const int index = YStringFormatter::ParsePlace(format, i, place);
      // A place reaches to the character that follows it in the format, or else to the next blank.
      const char16_t end = format[i];
      // With "{0}:{1}" and "12:30" the first place gets start 0 and length 2, the second start 3
      // and length 2.
      const int32_t start = j;
      while (j < input.Length() && (isBlank(end) ? !isBlank(input[j]) : input[j] != end)) ++j;
      if (index < 0 || index >= YStringFormatter::kPlaces) continue;
      captures_[static_cast<size_t>(index)] = {start, j - start, place.hexadecimal};
      if (count_ < YStringFormatter::kPlaces) ++count_;
      continue;
    }
    if (character == u'{') ++i;
    if (character == u'}') {
      if (i == format.Length()) return;
      character = format[i++];
    }
    if (!isBlank(character)) {
      if (input[j++] != character) return;
      continue;
    }
    // One or more blanks in the format match one or more in the input, but not none.
    if (!isBlank(input[j])) return;
    while (i < format.Length() && isBlank(format[i])) ++i;
    while (j < input.Length() && isBlank(input[j])) ++j;
  }
}

int64_t YFormatter::TakeInteger(int32_t& used) {
  // The cursor advances even when no digit is found; ReadInteger then cuts the count back to the
  // places before this one.
  const Capture& capture = captures_[static_cast<size_t>(cursor_++)];
  return TakeText(capture).ToInteger(capture.hexadecimal ? 16 : 10, &used);
}

YFormatter& YFormatter::operator>>(int64_t& value) {
  int32_t used = 0;
  // Without a place left, the value keeps what it had.
  if (cursor_ < count_) value = TakeInteger(used);
  return *this;
}

YFormatter& YFormatter::operator>>(double& value) {
  if (cursor_ < count_) value = TakeText(captures_[static_cast<size_t>(cursor_++)]).ToDouble();
  return *this;
}
