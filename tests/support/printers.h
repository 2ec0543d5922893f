#pragma once

#include <ostream>

#include "text/exception.h"
#include "text/string.h"

/// Lets failing tests show texts and what was thrown.
inline std::ostream& operator<<(std::ostream& stream, const YString& text) {
  return stream << '"' << text.ToStdString() << '"';
}

/// The message of what `body` throws; "nothing thrown" otherwise.
template <class Body>
YString MessageOf(Body&& body) {
  try {
    body();
  } catch (const YException& exception) {
    return exception.message;
  }
  return "nothing thrown";
}
