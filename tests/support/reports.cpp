/*
 * Fails the running test on a report that no live ExpectedReport claims. The hook is set while the
 * program starts, and one mutex guards the list, as reports may come from other threads.
 */
#include "support/reports.h"

#include <gtest/gtest.h>

#include <mutex>
#include <utility>
#include <vector>

#include "text/exception.h"

namespace {

std::mutex mutex;
std::vector<ExpectedReport*> expected;

void Check(const YString& text) {
  const std::string report = text.ToStdString();
  const std::scoped_lock lock(mutex);
  for (ExpectedReport* each : expected) {
    // The oldest match takes the report alone, so expectations held together need distinct parts.
    if (report.find(each->part) == std::string::npos) continue;
    each->came = true;
    return;
  }
  ADD_FAILURE() << report;
}

[[maybe_unused]] const bool installed = (YSetReportHook(Check), true);

}  // namespace

ExpectedReport::ExpectedReport(std::string part) : part(std::move(part)) {
  const std::scoped_lock lock(mutex);
  expected.push_back(this);
}

ExpectedReport::~ExpectedReport() {
  const std::scoped_lock lock(mutex);
  std::erase(expected, this);
  EXPECT_TRUE(came) << "Nothing was reported with: " << part;
}
