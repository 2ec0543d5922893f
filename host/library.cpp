#include "host/library.h"

#include <dlfcn.h>

#include "host/plugin.h"

namespace host {

// The path is made absolute, since the loader looks for a bare name in the system's folders alone.
Library::Library(const std::filesystem::path& path)
    : handle_(dlopen(std::filesystem::absolute(path).c_str(), RTLD_NOW | RTLD_LOCAL)) {
  if (!handle_) throw Failure(dlerror());
}

Library::~Library() {
  dlclose(handle_);
}

void* Library::FindSymbol(const char* name) const {
  return dlsym(handle_, name);
}

}  // namespace host
