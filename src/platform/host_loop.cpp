#include "platform/host_loop.h"

#include <dlfcn.h>

namespace {

/// `g_main_context_iteration` of GLib, which GTK always runs on, and Qt as Linux ships it.
using Iterate = int (*)(void* context, int mayBlock);

Iterate FindIterate() {
  // A program that hasn't loaded the library has no such loop.
  void* const library = dlopen("libglib-2.0.so.0", RTLD_LAZY | RTLD_NOLOAD);
  return library ? reinterpret_cast<Iterate>(dlsym(library, "g_main_context_iteration")) : nullptr;
}

}  // namespace

HostLoop RunHostLoop() {
  static const Iterate iterate = FindIterate();
  if (!iterate) return HostLoop::None;
  return iterate(nullptr, false) ? HostLoop::Busy : HostLoop::Idle;
}
