#pragma once

#include <string>

/// A test fails when a border of the system catches an exception and has to go on with a neutral
/// answer. A test that provokes this holds one of these meanwhile; it fails when no report with
/// `part` in it comes.
class ExpectedReport {
 public:
  explicit ExpectedReport(std::string part);
  ~ExpectedReport();
  ExpectedReport(const ExpectedReport&) = delete;
  ExpectedReport& operator=(const ExpectedReport&) = delete;

  const std::string part;
  bool came = false;
};
