/*
 * Checks that exceptions can be caught as std::exception, that guarded() turns them into a report
 * and an answer, and that failed assertions end only builds with YCORVANE_CHECKS.
 */
#include "text/exception.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "support/printers.h"
#include "support/reports.h"
#include "text/assert.h"

namespace {

TEST(Exception, IsOneOfTheStandardLibrary) {
  try {
    throw YException(YString::FromUTF8("größer"));
  } catch (const std::exception& exception) {
    EXPECT_STREQ(exception.what(), "größer");
  }
}

TEST(Guarded, ReportsWhatItCatchesAndAnswersNeutrally) {
  // These live until the test ends, after the calls below, and then check that their report came.
  const ExpectedReport own("A::Own: full");
  const ExpectedReport standard("A::Standard: out of range");
  const ExpectedReport number("A::Number: something else");
  EXPECT_EQ(guarded("A::Own", 1, []() -> int { throw YException("full"); }), 1);
  guarded("A::Standard", [] { throw std::out_of_range("out of range"); });
  guarded("A::Number", [] { throw 1; });
}

TEST(AssertionDeathTest, EndsCheckedBuildsAlone) {
  [[maybe_unused]] const auto fail = [] { YAssert(1 + 1 == 3); };
#ifdef YCORVANE_CHECKS
  // The plus is escaped because the text is a regular expression.
  EXPECT_DEATH(fail(), "this must hold: 1 \\+ 1 == 3");
#else
  fail();
#endif
}

}  // namespace
