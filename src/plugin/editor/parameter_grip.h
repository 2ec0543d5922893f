#pragma once

#include <cstdint>

class YAudioPlugin;
class YAutomationAdapter;
class YControl;

/// The user's hand on a parameter. It tells the host each value, and keeps what the host hands back
/// from turning the control back: that comes a block later or more, the last value after the
/// others.
class YParameterGrip {
 public:
  static constexpr int32_t kTick = 50;  // milliseconds

  explicit YParameterGrip(YAudioPlugin& plugin) : plugin_(plugin) {}
  ~YParameterGrip() { LetGo(); }
  YParameterGrip(const YParameterGrip&) = delete;
  YParameterGrip& operator=(const YParameterGrip&) = delete;

  /// The parameter has a new value. The control that was used, if it is known, lives until the grip
  /// has let go.
  void Report(YAutomationAdapter& parameter, const YControl* control);
  /// Lets go some ticks after the last change, once the control isn't pressed any more. Returns
  /// whether it still holds.
  bool Tick();

 private:
  void LetGo();

  YAudioPlugin& plugin_;
  int32_t held_ = -1;  // by the host's index
  const YControl* control_ = nullptr;
  int32_t ticks_ = 0;
};
