/*
 * Checks YFormat, which writes arguments into numbered places, and YFormatter, which reads them
 * back out of a text by the same kind of format.
 */
#include "text/formatter.h"

#include <gtest/gtest.h>

#include "support/printers.h"

namespace {

TEST(Formatter, FillsPlaces) {
  EXPECT_EQ(YFormat("{0.6}", 1.5), "1.500000");
  EXPECT_EQ(YFormat("{0}", 1.5), "1.5000");
  EXPECT_EQ(YFormat("{0.1}%", 12.34), "12.3%");
  EXPECT_EQ(YFormat("{+0.2} dB", 3.14159), "+3.14 dB");
  EXPECT_EQ(YFormat("{+0.2} dB", 0.0), "0.00 dB");
  // The sign follows the rounded value: -0.004 becomes 0.00 without a minus, -0.006 becomes -0.01.
  EXPECT_EQ(YFormat("{+0.2} dB", -0.004), "0.00 dB");
  EXPECT_EQ(YFormat("{+0.2} dB", -0.006), "-0.01 dB");
  EXPECT_EQ(YFormat("{0;+.02}", 2.0), "+2.00");
  EXPECT_EQ(YFormat("{0x;02}", 10), "0A");
  // The width counts digits only, so the minus comes on top of the four.
  EXPECT_EQ(YFormat("{0:04}", -7), "-0007");
  EXPECT_EQ(YFormat("{{0}}", 1), "{0}");
  EXPECT_EQ(YFormat("{0}-{1}-{2:02}", YString("a"), 7u), "a-7-");
}

TEST(Formatter, KeepsPlacesInTheOrderOfTheFormat) {
  EXPECT_EQ(YFormat("{1}{0}", YString("A"), YString("B")), "BA");
  EXPECT_EQ(YFormat("{2}{0}{1}", YString("a"), YString("b"), YString("c")), "cab");
  EXPECT_EQ(YFormat("{1} and {0}", YString("x"), YString("y")), "y and x");
  // An argument fills one place; the second {0} stays empty.
  EXPECT_EQ(YFormat("{0}a{0}", YString("x")), "ax");
  EXPECT_EQ(YFormat("{99}{-1}{0}", YString("x")), "x");
  EXPECT_EQ(MessageOf([] { YFormat("{0", 1); }),
            "Formatting string ends in an argument specification.");
}

TEST(Formatter, ReadsBack) {
  int32_t first = -1;
  int32_t second = -1;
  int32_t third = -1;
  YFormatter("{0}-{1}", "12-34") >> first >> second >> third;
  EXPECT_EQ(first, 12);
  EXPECT_EQ(second, 34);
  EXPECT_EQ(third, -1);

  double real = -1;
  YFormatter("{0;.4} Hz", "440.5 Hz") >> real;
  EXPECT_EQ(real, 440.5);
  YFormatter("{0;.4} Hz", "abc Hz") >> real;
  EXPECT_EQ(real, 0);

  // After text that is no number, first becomes 0 and second keeps the 34 from above.
  YFormatter noNumber("{0} {1}", "abc 5");
  noNumber >> first >> second;
  EXPECT_EQ(first, 0);
  EXPECT_EQ(second, 34);

  int32_t high = 0;
  // Values go by place number, not by position: first takes the 7 of {0}, high the hexadecimal FF.
  YFormatter("x{1x} \t{0}", "xFF   7") >> first >> high;
  EXPECT_EQ(first, 7);
  EXPECT_EQ(high, 255);
}

}  // namespace
