/*
 * Wraps the dynamic loader, with each library handle held for its object's lifetime.
 */
#include "platform/library.h"

#include <dlfcn.h>

std::string OwnLibraryPath() {
  Dl_info info;
  // The function's own address leads to the file that contains it.
  if (!dladdr(reinterpret_cast<void*>(&OwnLibraryPath), &info) || !info.dli_fname) return {};
  return info.dli_fname;
}

LoadedLibrary::LoadedLibrary(const std::string& path)
    : handle_(dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL)) {}

LoadedLibrary::~LoadedLibrary() {
  if (handle_) dlclose(handle_);
}

void* LoadedLibrary::Find(const char* name) const {
  return dlsym(handle_, name);
}
