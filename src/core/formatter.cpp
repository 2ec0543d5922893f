#include "core/formatter.h"

#include <algorithm>
#include <vector>

#include "core/exception.h"

int64_t YStringFormatter::ParsePlace(const YString& format, int32_t& i, Place& place) {
  int32_t used = 0;
  const auto number = [&](int32_t digits) {
    const auto value = format.Mid(i, digits).ToInteger(10, &used);
    i += used;
    return value;
  };
  const int64_t index = number(3);
  while (i < format.Length()) {
    const char16_t option = format[i++];
    switch (option) {
      case u'}':
        return index;
      case u' ':
      case u'0':
        place.fill = option;
        place.width = static_cast<int>(number(2));
        break;
      case u'.':
        place.precision = static_cast<int>(number(2));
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
  int order = 0;
  YStringBuilder literal(literal_);
  int32_t written = 0;
  const auto write = [&](char16_t character) {
    literal.AppendChar(character);
    ++written;
  };
  for (int32_t i = 0; i < format.Length();) {
    const char16_t character = format[i++];
    if (character == u'}') {
      if (i < format.Length()) write(format[i++]);
    } else if (character != u'{') {
      write(character);
    } else if (format[i] == u'{') {
      write(format[i++]);
    } else {
      Place place;
      const int64_t index = ParsePlace(format, i, place);
      if (index < 0 || index >= kPlaces) continue;
      place.position = written;
      place.order = order++;
      places_[static_cast<size_t>(index)] = place;
    }
  }
  literal.Flush();
}

YStringFormatter::Place& YStringFormatter::Next() {
  const int index = next_++;
  return index < kPlaces ? places_[static_cast<size_t>(index)] : unused_;
}

YStringFormatter& YStringFormatter::operator<<(const YString& text) {
  Next().text = text;
  return *this;
}

YStringFormatter& YStringFormatter::InsertSigned(int64_t value) {
  Place& place = Next();
  place.text = YString::FromInteger(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
  if (place.sign && value >= 1) place.text = "+" + place.text;
  return *this;
}

YStringFormatter& YStringFormatter::InsertUnsigned(uint64_t value) {
  Place& place = Next();
  place.text = YString::FromUnsigned(value, place.hexadecimal ? 16 : 10, place.width, place.fill);
  if (place.sign && value != 0) place.text = "+" + place.text;
  return *this;
}

YStringFormatter& YStringFormatter::operator<<(double value) {
  Place& place = Next();
  place.text = YString::FromDouble(value, place.precision);
  if (place.sign && value > 1e-20) place.text = "+" + place.text;
  return *this;
}

YString YStringFormatter::GetResult() const {
  std::array<const Place*, kPlaces> filled;
  int count = 0;
  for (const Place& place : places_) {
    if (place.position >= 0 && !place.text.IsEmpty()) filled[static_cast<size_t>(count++)] = &place;
  }
  std::sort(filled.begin(), filled.begin() + count,
            [](const Place* a, const Place* b) { return a->order < b->order; });
  if (count == 0) return literal_;
  YString result;
  int32_t done = 0;
  for (int i = 0; i < count; ++i) {
    const Place& place = *filled[static_cast<size_t>(i)];
    result += literal_.Mid(done, place.position - done);
    result += place.text;
    done = place.position;
  }
  return result += literal_.Mid(done);
}

YFormatter::YFormatter(const YString& format, const YString& input) {
  const auto isBlank = [](char16_t character) { return character <= u' '; };
  int32_t i = 0;
  int32_t j = 0;
  while (i < format.Length() && j < input.Length()) {
    char16_t character = format[i++];
    if (character == u'{' && format[i] != u'{') {
      YStringFormatter::Place place;
      const int64_t index = YStringFormatter::ParsePlace(format, i, place);
      // A place reaches to the character that follows it in the format, or else to the next blank.
      const char16_t end = format[i];
      const int32_t start = j;
      while (j < input.Length() && (isBlank(end) ? !isBlank(input[j]) : input[j] != end)) ++j;
      if (index < 0 || index >= YStringFormatter::kPlaces) continue;
      captures_[static_cast<size_t>(index)] = {input.Mid(start, j - start), place.hexadecimal};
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
    if (!isBlank(input[j])) return;
    while (i < format.Length() && isBlank(format[i])) ++i;
    while (j < input.Length() && isBlank(input[j])) ++j;
  }
}

int64_t YFormatter::TakeInteger(int32_t& used) {
  const Capture& capture = captures_[static_cast<size_t>(cursor_++)];
  return capture.text.ToInteger(capture.hexadecimal ? 16 : 10, &used);
}

YFormatter& YFormatter::operator>>(int64_t& value) {
  int32_t used = 0;
  if (cursor_ < count_) value = TakeInteger(used);
  return *this;
}

YFormatter& YFormatter::operator>>(double& value) {
  if (cursor_ < count_) value = captures_[static_cast<size_t>(cursor_++)].text.ToDouble();
  return *this;
}
