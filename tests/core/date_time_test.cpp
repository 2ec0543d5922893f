/*
 * Checks YDateTime's day numbers, its text in both directions and the system clocks, and the
 * wording of durations. Most checks are tables of input and expected text, and several inputs are
 * out of range or damaged on purpose, to pin down what becomes of them.
 */
#include "core/date_time.h"

#include <gtest/gtest.h>

#include "support/printers.h"

namespace {

YDateTime Date(uint16_t year, uint8_t month, uint8_t day) {
  return {.year = year, .month = month, .day = day};
}

TEST(DateTime, NumbersDays) {
  EXPECT_EQ(Date(1, 1, 1).GetDayNumber(), 0);
  EXPECT_EQ(Date(1980, 1, 1).GetDayNumber(), 722814);
  EXPECT_EQ(Date(2000, 3, 1).GetDayNumber(), 730179);
  EXPECT_EQ(Date(1900, 3, 1).GetDayNumber(), 693654);
  // February 2000 has 29 days, so day 30 runs over into 1 March, 730179. A month beyond 12 counts
  // as December instead.
  EXPECT_EQ(Date(2000, 2, 30).GetDayNumber(), Date(2000, 3, 1).GetDayNumber());
  EXPECT_EQ(Date(2001, 13, 5).GetDayNumber(), Date(2001, 12, 5).GetDayNumber());
}

TEST(DateTime, WritesAndReadsText) {
  EXPECT_EQ(YDateTime().ToText(), "1980-01-01 00:00:00");
  EXPECT_EQ((YDateTime{.hour = 12, .microseconds = 5}.TimeToText(true)), "12:00:00.5");

  struct Case {
    YString text;
    YString read;
  };
  // Missing parts of the time become 0. In the last two cases an unreadable month gives month 0
  // and day 1, while slashes leave just the year, with month and day 1; the time is read all the
  // same.
  const Case cases[] = {{"  1999-12-31 23:59:58  ", "1999-12-31 23:59:58.0"},
                        {"2011-09-30 17:05:09.250", "2011-09-30 17:05:09.250"},
                        {"2011-09-30 17:05", "2011-09-30 17:05:00.0"},
                        {"1999-12-31 7", "1999-12-31 07:00:00.0"},
                        {"1999-x-31 1:2:3", "1999-00-01 01:02:03.0"},
                        {"1999/12/31 1:2:3", "1999-01-01 01:02:03.0"}};
  for (const Case& c : cases) {
    const YDateTime read = YDateTime::Parse(c.text);
    EXPECT_EQ(read.DateToText() + " " + read.TimeToText(true), c.read) << c.text;
  }
  // A date with no time after it is refused, though a lone hour, as in "1999-12-31 7", is enough.
  for (const YString& text : {YString("1999-12-31"), YString("")})
    EXPECT_EQ(MessageOf([&] { YDateTime::Parse(text); }), "Invalid datetime format.");
}

TEST(DateTime, KnowsTheClocks) {
  const YDateTime utc = YDateTime::GetSystemTime();
  const YDateTime local = YDateTime::GetLocalTime();
  EXPECT_GE(utc.year, 2024);
  // Time zones reach as far as 14 hours from UTC; the rest allows for the moment between the two
  // readings.
  EXPECT_LE(std::abs(local.GetTotalSeconds() - utc.GetTotalSeconds()), 15 * 3600);
}

TEST(DateTime, NamesDurations) {
  const struct {
    int64_t seconds;
    // Two units are named and the rest is dropped: 90061 is 86400 + 3600 + 61, and the 61 seconds
    // vanish.
    YString text;
  } cases[] = {{90061, "1 days, 1 hours"},
               {3599, "59 min, 59 sec"},
               {3600, "1 hours, 0 min"},
               {0, "0 min, 0 sec"}};
  for (const auto& [seconds, text] : cases) EXPECT_EQ(YFormatTimeSpan(seconds), text);
}

}  // namespace
