#pragma once

#include <atomic>

class YControl;

/// Lets any thread have a control painted, the audio thread too: meters and graphs whose values
/// change elsewhere hold one. However often it is asked, the control actualises itself once in
/// 50 ms, and only while its window is open.
///
/// It belongs to the thread of the user interface but for `InvalidateAll`, and ends before the
/// control.
class YControlInvalidator {
 public:
  explicit YControlInvalidator(YControl& control);
  ~YControlInvalidator();
  YControlInvalidator(const YControlInvalidator&) = delete;
  YControlInvalidator& operator=(const YControlInvalidator&) = delete;

  void InvalidateAll() noexcept { marked_.store(true, std::memory_order_release); }

 private:
  friend class YNativeWindow;
  void UpdateTimer();
  /// Passes on what was asked for.
  void Process();

  YControl& control_;
  std::atomic<bool> marked_{false};
};
