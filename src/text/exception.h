#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <type_traits>
#include <utility>

#include "text/string.h"
#include "text/translation.h"

/// What kind of error a `YException` reports.
enum class YErrorCode : uint32_t {
  General = 0,
  NotProvided = 1,
  InvalidArgument = 2,
  Data = 256,
  Open = 257,
  NotInitialized = 258,
  Network = 512,
  Http = 513,
  Drawing = 768,
};

/// The one exception type of the system, thrown by value and caught by reference.
class YException : public std::exception {
 public:
  explicit YException(YString errorMessage, YErrorCode errorCode = YErrorCode::General)
      : message(std::move(errorMessage)), code(errorCode) {}
  YException(YString errorSource, YString errorMessage, YErrorCode errorCode)
      : source(std::move(errorSource)), message(std::move(errorMessage)), code(errorCode) {}

  const char* what() const noexcept override;

  YString source;
  YString message;
  YErrorCode code;

 private:
  mutable std::string what_;
};

/// For a file that isn't what it should be: throws "Invalid file contents. " and the reason.
[[noreturn]] void YThrowInvalidContents(const YString& reason);

/// Is told of everything that went wrong where nobody could be told by an exception. To begin with,
/// that is printed in debug builds and dropped in others; tests install a hook that fails them.
using YReportHook = void (*)(const YString& text);
void YSetReportHook(YReportHook hook);
void YDebugTrace(const YString& text);

/// Reports the exception that is being handled, which has reached a border; `place` is
/// "Class::Operation".
void YReportSystemException(const char* place) noexcept;

/// Runs `body` at a border that no exception may cross, such as a host's call or a destructor. When
/// something is thrown, it is reported under `place` and the answer is `neutral`.
template <class Result, class Body>
Result guarded(const char* place, Result neutral, Body&& body) noexcept {
  try {
    return std::forward<Body>(body)();
  } catch (...) {
    YReportSystemException(place);
    return neutral;
  }
}

template <class Body>
void guarded(const char* place, Body&& body) noexcept {
  try {
    std::forward<Body>(body)();
  } catch (...) {
    YReportSystemException(place);
  }
}
