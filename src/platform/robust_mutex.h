#pragma once

#include <cstdint>
#include <memory>

/// A re-entrant mutex with a time limit that survives the end of the thread that holds it.
class RobustMutex {
 public:
  RobustMutex();
  ~RobustMutex();
  RobustMutex(const RobustMutex&) = delete;
  RobustMutex& operator=(const RobustMutex&) = delete;

  /// Waits for a number of milliseconds, not at all for 0, or without limit for 0xFFFFFFFF.
  bool Lock(uint32_t milliseconds);
  void Unlock();

 private:
  struct Native;
  std::unique_ptr<Native> native_;
};
