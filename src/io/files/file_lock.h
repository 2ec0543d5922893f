#pragma once

#include <chrono>
#include <cstdio>
#include <memory>

#include "text/string.h"

/// Keeps everybody else from changing a file while it is read, changed and saved: other threads,
/// and other programs that run the same plug-in. A lock ends with the program that holds it.
///
/// It is taken on a file beside the one that it guards, since saving replaces that one. It is not
/// re-entrant.
class YFileLock {
 public:
  explicit YFileLock(const YString& guardedFile,
                     std::chrono::milliseconds limit = std::chrono::seconds(10));

 private:
  std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
};
