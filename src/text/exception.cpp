#include "text/exception.h"

#include "text/formatter.h"

void YThrowInvalidContents(const YString& reason) {
  throw YException(Translate("Invalid file contents. ") + Translate(reason), YErrorData);
}

void YDebugTrace(const YString&) {}

void YReportSystemException(const char* place) noexcept {
  try {
    YDebugTrace(YFormat("SYSTEM EXCEPTION! {0}", YString::FromLiteral(place)));
  } catch (...) {
    // Not even the report could be built; the caller goes on with its neutral answer.
  }
}
