#pragma once

#include <string>

/// The operating system's words for the calling thread's last error; empty when it has none.
std::string LastSystemErrorText();
