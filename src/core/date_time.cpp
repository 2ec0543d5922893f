/*
 * Takes dates and times from the clock, turns them into text and back, and counts days and seconds
 * for comparing them. Writing and reading share the same format strings, so a change to one
 * affects both directions and the texts already stored.
 */
#include "core/date_time.h"

#include <algorithm>

#include "platform/calendar.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {
constexpr char kDateFormat[] = "{0:04}-{1:02}-{2:02}";
constexpr char kTimeFormat[] = "{0:02}:{1:02}:{2:02}";
constexpr char kPreciseTimeFormat[] = "{0:02}:{1:02}:{2:02}.{3}";
constexpr int32_t kSecondsPerDay = 86400;

// Microseconds come out as multiples of 1000, since the source counts milliseconds.
YDateTime FromCalendar(const CalendarTime& time) {
  return {.hour = static_cast<uint8_t>(time.hour),
          .minute = static_cast<uint8_t>(time.minute),
          .second = static_cast<uint8_t>(time.second),
          .microseconds = static_cast<uint32_t>(time.millisecond) * 1000,
          .year = static_cast<uint16_t>(time.year),
          .month = static_cast<uint8_t>(time.month),
          .day = static_cast<uint8_t>(time.day)};
}
}  // namespace

YDateTime YDateTime::GetSystemTime() {
  return FromCalendar(CurrentUtcTime());
}
YDateTime YDateTime::GetLocalTime() {
  return FromCalendar(CurrentLocalTime());
}

int32_t YDateTime::GetDayNumber() const {
  static constexpr int32_t kDaysBefore[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
  const int32_t y = static_cast<int16_t>(year);
  const bool isLeapYear = y >= 1 && y % 4 == 0 && (y % 100 != 0 || y % 400 == 0);
  // Keeps the table index in range: month 0 counts as January, 13 as December.
  const int32_t m = std::clamp<int32_t>(month, 1, 12);
  // Leap days of the years before, plus this year's own once February is over.
  const int32_t leapDays = (y - 1) / 4 - (y - 1) / 100 + (y - 1) / 400 + (isLeapYear && m > 2);
  // The 366 makes 0001-01-01 day 0. For 2000-03-01: 730000 + 485 + 59 + 1 - 366 = 730179.
  return 365 * y + leapDays + kDaysBefore[m - 1] + day - 366;
}

int64_t YDateTime::GetTotalSeconds() const {
  // Widened before multiplying, as 32 bits would overflow after 24855 days.
  return int64_t{GetDayNumber()} * kSecondsPerDay + (hour * 60 + minute) * 60 + second;
}

YString YDateTime::DateToText() const {
  return YFormat(kDateFormat, year, month, day);
}

YString YDateTime::TimeToText(bool withMicroseconds) const {
  return withMicroseconds ? YFormat(kPreciseTimeFormat, hour, minute, second, microseconds)
                          : YFormat(kTimeFormat, hour, minute, second);
}

YString YDateTime::ToText() const {
  // Leaves out the microseconds, so they are lost on the way through text.
  return DateToText() + " " + TimeToText();
}

YDateTime YDateTime::Parse(const YString& text) {
  YString trimmed = text;
  trimmed.Trim();
  const int32_t space = trimmed.FindChar(u' ');
  if (space < 0) throw YException("Invalid datetime format.");
  // The time's result carries the default date, which the parsed one then replaces.
  YDateTime result = ParseTime(trimmed.Mid(space + 1));
  const YDateTime date = ParseDate(trimmed.Mid(0, space));
  result.year = date.year;
  result.month = date.month;
  result.day = date.day;
  return result;
}

YDateTime YDateTime::ParseDate(const YString& text) {
  // These values remain for whatever can't be read, and match the defaults of YDateTime.
  int16_t y = 1980;
  int8_t m = 1;
  int8_t d = 1;
  YFormatter(kDateFormat, text) >> y >> m >> d;
  return {.year = static_cast<uint16_t>(y),
          .month = static_cast<uint8_t>(m),
          .day = static_cast<uint8_t>(d)};
}

YDateTime YDateTime::ParseTime(const YString& text) {
  int8_t h = 0;
  int8_t m = 0;
  int8_t s = 0;
  int32_t fraction = 0;
  // The longer format serves both forms: with 17:05:09 reading ends after the seconds, and the
  // fraction stays 0.
  YFormatter(kPreciseTimeFormat, text) >> h >> m >> s >> fraction;
  return {.hour = static_cast<uint8_t>(h),
          .minute = static_cast<uint8_t>(m),
          .second = static_cast<uint8_t>(s),
          .microseconds = static_cast<uint32_t>(fraction)};
}

// Smaller units are cut off, not rounded: 93784 seconds are 26 hours and 3 minutes, shown as 1
// days, 2 hours.
YString YFormatTimeSpan(int64_t seconds) {
  const int64_t minutes = seconds / 60;
  const int64_t hours = minutes / 60;
  const int64_t days = hours / 24;
  if (days >= 1) return YFormat(Translate("{0} days, {1} hours"), days, hours % 24);
  if (hours >= 1) return YFormat(Translate("{0} hours, {1} min"), hours, minutes % 60);
  return YFormat(Translate("{0} min, {1} sec"), minutes, seconds % 60);
}
