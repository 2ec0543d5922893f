/*
 * Reads the system clock once per call and splits it into calendar fields, as UTC or local time.
 */
#include "platform/calendar.h"

#include <time.h>

namespace {
template <class Convert>
CalendarTime Now(Convert convert) {
  timespec now{};
  clock_gettime(CLOCK_REALTIME, &now);
  tm parts{};
  convert(&now.tv_sec, &parts);
  // `tm` counts years from 1900 and months from 0: 100 and 0 become 2000 and 1.
  return {parts.tm_year + 1900,
          parts.tm_mon + 1,
          parts.tm_mday,
          parts.tm_hour,
          parts.tm_min,
          parts.tm_sec == 60 ? 59 : parts.tm_sec,  // a leap second
          static_cast<int>(now.tv_nsec / 1000000)};
}
}  // namespace

CalendarTime CurrentUtcTime() {
  return Now(gmtime_r);
}
CalendarTime CurrentLocalTime() {
  return Now(localtime_r);
}
