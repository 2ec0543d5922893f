#pragma once

/// What the loop of the program around us had to do. Programs without one that we know have none:
/// that of GTK and Qt is known.
enum class HostLoop { None, Idle, Busy };

/// Gives that loop one turn. A host would stand still behind a modal window of ours otherwise,
/// since that window's loop holds the host's thread.
///
/// The host may end our window meanwhile, and the plug-in with it. The calls that it waits in have
/// to return before the next turn then, as the host may go on deleting what they lie in.
HostLoop RunHostLoop();

/// Has that loop call `run` with `object` every so many milliseconds, until the timer is destroyed,
/// be it within such a call. Calls come on the thread that has made the timer, or not at all.
class HostTimer {
 public:
  HostTimer(unsigned milliseconds, void (*run)(void* object), void* object);
  ~HostTimer();
  HostTimer(const HostTimer&) = delete;
  HostTimer& operator=(const HostTimer&) = delete;

 private:
  unsigned source_ = 0;  // as the loop knows it; 0 for none
};
