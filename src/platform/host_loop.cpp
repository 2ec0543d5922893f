#include "platform/host_loop.h"

#include <dlfcn.h>

#include <thread>

namespace {

/// An operation of GLib, on whose main loop GTK always runs, and Qt as Linux ships it. Null in a
/// program that hasn't loaded the library, and so has no such loop.
template <class Operation>
Operation* FindInGLib(const char* name) {
  void* const library = dlopen("libglib-2.0.so.0", RTLD_LAZY | RTLD_NOLOAD);
  return library ? reinterpret_cast<Operation*>(dlsym(library, name)) : nullptr;
}

/// What the loop holds of a timer, until it has returned from the last call.
struct Tick {
  std::thread::id thread;
  void (*run)(void* object);
  void* object;
};

int Run(void* data) {
  const Tick& tick = *static_cast<const Tick*>(data);
  if (tick.thread == std::this_thread::get_id()) tick.run(tick.object);
  return true;  // once more
}

}  // namespace

HostLoop RunHostLoop() {
  static const auto iterate = FindInGLib<int(void*, int)>("g_main_context_iteration");
  if (!iterate) return HostLoop::None;
  return iterate(nullptr, false) ? HostLoop::Busy : HostLoop::Idle;
}

HostTimer::HostTimer(unsigned milliseconds, void (*run)(void* object), void* object) {
  using Add = unsigned(int priority, unsigned, int (*)(void*), void*, void (*destroy)(void*));
  const auto add = FindInGLib<Add>("g_timeout_add_full");
  if (!add) return;
  source_ = add(0, milliseconds, Run, new Tick{std::this_thread::get_id(), run, object},
                [](void* data) { delete static_cast<Tick*>(data); });
}

HostTimer::~HostTimer() {
  if (source_) FindInGLib<int(unsigned)>("g_source_remove")(source_);
}
