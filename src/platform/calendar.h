#pragma once

/// A moment as people write it.
struct CalendarTime {
  int year;
  int month;  // 1 to 12
  int day;
  int hour;
  int minute;
  int second;
  int millisecond;
};

CalendarTime CurrentUtcTime();
CalendarTime CurrentLocalTime();
