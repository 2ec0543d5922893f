#pragma once

#include <sys/resource.h>

#include <csignal>

/// Lets no file grow beyond a size, as a full disk does.
class FullDisk {
 public:
  explicit FullDisk(rlim_t size = 0) {
    getrlimit(RLIMIT_FSIZE, &old_);
    signal_ = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full = {size, old_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &old_);
    std::signal(SIGXFSZ, signal_);
  }
  FullDisk(const FullDisk&) = delete;
  FullDisk& operator=(const FullDisk&) = delete;

 private:
  rlimit old_;
  void (*signal_)(int);
};
