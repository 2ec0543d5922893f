// What a VST 3 host lends to an open editor: the frame around it, and the loop that runs it.
#pragma once

#include <chrono>
#include <functional>
#include <utility>
#include <vector>

#include "host/vst3_objects.h"

namespace host {

/// Waits for everybody who registered here. A plug-in on Linux has no other way to hear of its
/// windows.
class RunLoop final : public Lent<Vst3::IRunLoop> {
 public:
  Vst3::tresult registerEventHandler(Vst3::IEventHandler* handler, int descriptor) override;
  Vst3::tresult unregisterEventHandler(Vst3::IEventHandler* handler) override;
  Vst3::tresult registerTimer(Vst3::ITimerHandler* handler, std::uint64_t milliseconds) override;
  Vst3::tresult unregisterTimer(Vst3::ITimerHandler* handler) override;

  /// Tells whoever is due, and waits for the first one at most that long.
  void Run(std::chrono::milliseconds longest);
  /// How many handlers and timers have not been taken back.
  std::size_t Registered() const { return handlers_.size() + timers_.size(); }

 private:
  using Clock = std::chrono::steady_clock;
  struct Timer {
    Vst3::ITimerHandler* handler;
    std::chrono::milliseconds interval;
    Clock::time_point due;
  };

  std::vector<std::pair<Vst3::IEventHandler*, int>> handlers_;
  std::vector<Timer> timers_;
};

class EditorFrame final : public Lent<Vst3::IPlugFrame> {
 public:
  /// Answers whether the editor gets the size that it asks for.
  std::function<bool(const Vst3::ViewRect&)> onResize;
  RunLoop loop;

  Vst3::tresult queryInterface(const char* id, void** object) override;
  Vst3::tresult resizeView(Vst3::IPlugView* view, Vst3::ViewRect* size) override;
};

}  // namespace host
