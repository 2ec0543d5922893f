#pragma once

#include <array>
#include <concepts>
#include <cstdint>

#include "text/string.h"

/// Fills a text with numbered places, such as "{0;.2} dB" or "{0:04}-{1:02}", with arguments given
/// in the order of their indices.
///
/// A place is an index from 0 to 31 and options: ' ' or '0' set a fill character and a width, '.'
/// the precision of a real number, '+' a sign for positive numbers, 'x' hexadecimal. Other
/// characters separate. "{{" and "}}" are braces. An index that occurs twice keeps its last place.
class YStringFormatter {
 public:
  explicit YStringFormatter(const YString& format);

  YStringFormatter& operator<<(const YString& text);
  template <std::integral Integer>
  YStringFormatter& operator<<(Integer value) {
    if constexpr (std::signed_integral<Integer>) {
      return InsertSigned(value);
    } else {
      return InsertUnsigned(value);
    }
  }
  YStringFormatter& operator<<(double value);

  /// The text with the arguments given so far; places without one are empty.
  YString GetResult() const { return result_; }

 private:
  friend class YFormatter;
  static constexpr int kPlaces = 32;

  struct Place {
    int32_t position = -1;  // in the result; -1 when the format doesn't use the index
    int16_t order = 0;      // among all places of the format
    char16_t fill = u' ';
    int8_t width = 0;
    int8_t precision = 4;
    bool hexadecimal = false;
    bool sign = false;
  };
  /// Reads a place from behind its opening brace, returns its index and moves `i` behind the
  /// closing one.
  static int ParsePlace(const YString& format, int32_t& i, Place& place);

  YStringFormatter& InsertSigned(int64_t value);
  YStringFormatter& InsertUnsigned(uint64_t value);
  /// The place of the next argument; one that takes nothing when the format has none.
  const Place& Next() const { return next_ < kPlaces ? places_[next_] : places_[kPlaces]; }
  YStringFormatter& InsertNumber(const YString& text, bool isPositive);

  YString result_;
  std::array<Place, kPlaces + 1> places_;  // the last one is never used by a format
  size_t next_ = 0;
};

/// The whole of a message in one call: `YFormat("Could not find \"{0}\".", name)`.
template <class... Arguments>
YString YFormat(const YString& format, const Arguments&... arguments) {
  YStringFormatter formatter(format);
  static_cast<void>((formatter << ... << arguments));
  return formatter.GetResult();
}

/// Reads a text against such a format and hands out what stood in the places, in the order of their
/// indices. Reading stops silently at the first character that doesn't fit.
class YFormatter {
 public:
  YFormatter(const YString& format, const YString& input);

  /// An integer without a single digit reads as 0 and ends the reading.
  YFormatter& operator>>(int8_t& value) { return ReadInteger(value); }
  YFormatter& operator>>(int16_t& value) { return ReadInteger(value); }
  YFormatter& operator>>(int32_t& value) { return ReadInteger(value); }
  /// These two accept a place without a number, as 0.
  YFormatter& operator>>(int64_t& value);
  YFormatter& operator>>(double& value);

  /// How many places were read; fewer after an integer that wasn't one.
  int GetCount() const { return count_; }

 private:
  struct Capture {
    int32_t start = 0;
    int32_t length = 0;
    bool hexadecimal = false;
  };
  template <class Integer>
  YFormatter& ReadInteger(Integer& value) {
    if (cursor_ >= count_) return *this;
    int32_t used = 0;
    value = static_cast<Integer>(TakeInteger(used));
    if (used == 0) count_ = cursor_ - 1;
    return *this;
  }
  int64_t TakeInteger(int32_t& used);
  YString TakeText(const Capture& capture) const {
    return input_.Mid(capture.start, capture.length);
  }

  YString input_;
  std::array<Capture, YStringFormatter::kPlaces> captures_;
  int count_ = 0;
  int cursor_ = 0;
};
