#pragma once

#include <algorithm>
#include <atomic>
#include <vector>

/// Hands stereo frames from the audio thread to that of the user interface. Neither ever waits:
/// when nobody takes the frames, new ones are dropped.
class YFrameQueue {
 public:
  /// Takes one in so many frames.
  void Write(const float* left, const float* right, int count, int every) {
    const unsigned end = written_.load(std::memory_order_relaxed);
    if (end - read_.load(std::memory_order_acquire) + count > kCapacity) return;
    int taken = 0;
    for (; next_ < count; next_ += every) {
      frames_[(end + taken++) % kCapacity] = {left[next_], right[next_]};
    }
    next_ -= count;
    written_.store(end + taken, std::memory_order_release);
  }

  /// Takes the oldest frames, or none when there are fewer.
  bool Read(float* left, float* right, int count) {
    const unsigned start = read_.load(std::memory_order_relaxed);
    if (written_.load(std::memory_order_acquire) - start < static_cast<unsigned>(count)) {
      return false;
    }
    for (int i = 0; i < count; ++i) {
      const Frame& frame = frames_[(start + i) % kCapacity];
      left[i] = frame.left;
      right[i] = frame.right;
    }
    read_.store(start + count, std::memory_order_release);
    return true;
  }

 private:
  struct Frame {
    float left;
    float right;
  };
  /// More than half a second at the rates that are shown.
  static constexpr unsigned kCapacity = 1 << 15;

  std::vector<Frame> frames_ = std::vector<Frame>(kCapacity);
  int next_ = 0;  // of the frames still to come
  std::atomic<unsigned> written_{0};
  std::atomic<unsigned> read_{0};
};
