/*
 * Looks up errno's description, with empty text for 0 or unknown numbers.
 */
#include "platform/system_error.h"

#include <cerrno>
#include <cstring>

std::string LastSystemErrorText() {
  const char* text = errno ? strerrordesc_np(errno) : nullptr;
  return text ? text : "";
}
