#pragma once

#include <cstdint>

#include "text/string.h"

/// A date and a time of day, as presets store them: 2011-09-30 17:05:09.
struct YDateTime {
  uint8_t hour = 0;
  uint8_t minute = 0;
  uint8_t second = 0;
  uint32_t microseconds = 0;
  uint16_t year = 1980;
  uint8_t month = 1;
  uint8_t day = 1;

  static YDateTime GetSystemTime();  // UTC
  static YDateTime GetLocalTime();

  /// Days since 0001-01-01. A day beyond its month counts on into the next one.
  int32_t GetDayNumber() const;
  int64_t GetTotalSeconds() const;

  YString DateToText() const;
  YString TimeToText(bool withMicroseconds = false) const;
  YString ToText() const;

  /// Reads "date time". Throws "Invalid datetime format." when there is no space between two parts.
  /// Otherwise reading stops silently at the first character that doesn't fit, and the fields from
  /// there on keep their defaults.
  static YDateTime Parse(const YString& text);
  static YDateTime ParseDate(const YString& text);
  static YDateTime ParseTime(const YString& text);

  friend bool operator==(const YDateTime&, const YDateTime&) = default;
};

/// A duration in the two largest units that it fills: "3 hours, 20 min".
YString YFormatTimeSpan(int64_t seconds);
