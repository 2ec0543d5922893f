/*
 * Lets a plug-in's editor wait for file descriptors and timers on the host's thread. The editor
 * asks its EditorFrame for the run loop and registers there, and the host calls Run repeatedly to
 * wait and pass on events. Handlers are kept as plain pointers, so each has to be unregistered
 * before it goes away.
 */
#include "host/run_loop.h"

#include <poll.h>

#include <algorithm>

namespace host {

using namespace Vst3;

tresult RunLoop::registerEventHandler(IEventHandler* handler, int descriptor) {
  if (!handler || descriptor < 0) return kInvalidArgument;
  handlers_.emplace_back(handler, descriptor);
  return kResultOk;
}

tresult RunLoop::unregisterEventHandler(IEventHandler* handler) {
  // Removes the handler from every descriptor it was registered for; an unknown one is an error.
  return std::erase_if(handlers_, [&](const auto& entry) { return entry.first == handler; })
             ? kResultOk
             : kInvalidArgument;
}

tresult RunLoop::registerTimer(ITimerHandler* handler, std::uint64_t milliseconds) {
  if (!handler || milliseconds == 0) return kInvalidArgument;
  const std::chrono::milliseconds interval(milliseconds);
  // The first call comes one interval from now, not at once.
  timers_.push_back({handler, interval, Clock::now() + interval});
  return kResultOk;
}

tresult RunLoop::unregisterTimer(ITimerHandler* handler) {
  return std::erase_if(timers_, [&](const Timer& timer) { return timer.handler == handler; })
             ? kResultOk
             : kInvalidArgument;
}

void RunLoop::Run(std::chrono::milliseconds longest) {
  auto until = Clock::now() + longest;
  for (const Timer& timer : timers_) until = std::min(until, timer.due);
  std::vector<pollfd> files;
  for (const auto& [handler, descriptor] : handlers_) files.push_back({descriptor, POLLIN, 0});
  // poll counts whole milliseconds. Rounding 3.2 down to 3 would wake it before the timer is due,
  // so it becomes 4. An overdue timer gives a negative wait, which poll would take as forever,
  // hence the floor of zero.
  const auto wait = std::chrono::ceil<std::chrono::milliseconds>(until - Clock::now());
  poll(files.data(), files.size(), static_cast<int>(std::max<std::int64_t>(wait.count(), 0)));

  // Each call may take back any registration, so each is looked up again.
  for (const pollfd& file : files) {
    if (!file.revents) continue;
    const auto found = std::find_if(handlers_.begin(), handlers_.end(),
                                    [&](const auto& entry) { return entry.second == file.fd; });
    if (found != handlers_.end()) found->first->onFDIsSet(file.fd);
  }
  const auto now = Clock::now();
  // An index is used because a timer call may add or remove timers, which would invalidate
  // iterators.
  for (std::size_t i = 0; i < timers_.size(); ++i) {
    if (timers_[i].due > now) continue;
    // The next time is set before the call, as the entry may be gone after it. It counts from now,
    // so a timer of 20 ms that is 50 ms late is called once, not several times.
    timers_[i].due = now + timers_[i].interval;
    timers_[i].handler->onTimer();
  }
}

tresult EditorFrame::queryInterface(const char* id, void** object) {
  // The loop is a separate object, but plug-ins ask the frame for it.
  if (IRunLoop::iid == id) return loop.queryInterface(id, object);
  return Lent::queryInterface(id, object);
}

tresult EditorFrame::resizeView(IPlugView* view, ViewRect* size) {
  if (!view || !size) return kInvalidArgument;
  // The host's window goes first, and the view hears of the size only when that worked. Without a
  // callback every request is turned down.
  if (!onResize || !onResize(*size)) return kResultFalse;
  return view->onSize(size);
}

}  // namespace host
