/*
 * Turns failures into text for one replaceable hook that the program shares. At a border,
 * YReportSystemException gets the message by rethrowing the exception being handled and passes it
 * to YDebugTrace with the place.
 */
#include "text/exception.h"

#include <atomic>
#include <cstdio>

#include "text/formatter.h"

namespace {

void Print([[maybe_unused]] const YString& text) {
#ifdef YCORVANE_CHECKS
  std::fprintf(stderr, "%s\n", text.ToStdString().c_str());
#endif
}

// Set before any constructor of a static object runs, so that early reports find a hook.
constinit std::atomic<YReportHook> reportHook{Print};

/// What the exception that is being handled says.
YString DescribeException() {
  try {
    // Works only while an exception is being handled; with nothing to rethrow the program would
    // terminate.
    throw;
  } catch (const std::exception& exception) {
    return YString::FromUTF8(exception.what());
  } catch (...) {
    return "something else than an exception was thrown";
  }
}

}  // namespace

const char* YException::what() const noexcept {
  try {
    // Kept in the exception, since the pointer has to outlive this call.
    what_ = message.ToStdString();
    return what_.c_str();
  } catch (...) {
    return "YException";
  }
}

void YThrowInvalidContents(const YString& reason) {
  throw YException(Translate("Invalid file contents. ") + Translate(reason), YErrorCode::Data);
}

void YSetReportHook(YReportHook hook) {
  reportHook.store(hook, std::memory_order_relaxed);
}

void YDebugTrace(const YString& text) {
  reportHook.load(std::memory_order_relaxed)(text);
}

void YReportSystemException(const char* place) noexcept {
  try {
    YDebugTrace(
        YFormat("SYSTEM EXCEPTION! {0}: {1}", YString::FromLiteral(place), DescribeException()));
  } catch (...) {
    // Not even the report could be built; the caller goes on with its neutral answer.
  }
}
