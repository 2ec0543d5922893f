/*
 * Joins separately built modules from both sides. As the loaded one, this library takes over the
 * loader's memory functions and event lock and holds one module reference until it is unloaded. As
 * the loader, YDynamicLibrary opens a file, hands it the same table and lock, and keeps the
 * returned module for service calls.
 */
#include "library/module_link.h"

#include <cstdlib>
#include <utility>

#include "core/event.h"
#include "platform/library.h"
#include "text/exception.h"

namespace {

void* CheckMemory(void* memory) {
  if (!memory) throw YException(Translate("Out of memory."));
  return memory;
}

void* Allocate(size_t size) {
  return CheckMemory(std::malloc(size));
}

void Release(void* memory) {
  if (!memory) throw YException("NULL cannot be released.");
  std::free(memory);
}

void* Reallocate(void* memory, size_t size) {
  // Size 0 means release, and null with size 0 does nothing, since Release would throw for it.
  // When realloc fails below, the old block is still valid and remains the caller's.
  if (size == 0) {
    if (memory) Release(memory);
    return nullptr;
  }
  return CheckMemory(std::realloc(memory, size));
}

void DoNothing() {}

/// Held for the module that loaded this one, until the library is unloaded.
constinit YModuleReference* loaderReference = nullptr;

}  // namespace

constinit YMemoryFunctions YMemoryFunctions::shared = {
    Allocate, Release, Reallocate, {DoNothing, DoNothing}};

YModule* YInitializeForLoader(const YLibraryInitBlock& block) {
  return guarded("YLibraryDLLInitialize", static_cast<YModule*>(nullptr), [&] {
    YMemoryFunctions::shared = *block.memoryFunctions;
    YEventLockGuard::SetLock(*block.eventLock);
    // A repeated call adds neither a second reference nor a second exit handler, so a single
    // delete balances it.
    if (!loaderReference) {
      loaderReference = new YModuleReference;
      std::atexit(YOnLibraryUnload);
    }
    return YModule::GetInstance();
  });
}

void YOnLibraryUnload() {
  delete std::exchange(loaderReference, nullptr);
}

YDynamicLibrary::YDynamicLibrary(const YString& path) {
  const std::string file = path.ToStdString();
  auto library = std::make_unique<LoadedLibrary>(file);
  // A failed load doesn't throw here; EnsureLoaded reports it on first use.
  if (!*library) return;
  library_ = std::move(library);
  using Initialize = YModule* (*)(YLibraryInitBlock*);
  if (const auto initialize =
          reinterpret_cast<Initialize>(library_->Find("YLibraryDLLInitialize"))) {
    YLibraryInitBlock block{&YMemoryFunctions::shared, &YEventLockGuard::GetLock(), file.c_str(),
                            static_cast<int32_t>(file.size()), 1};
    instance_ = initialize(&block);
  }
}

// Defined here because the header only declares LoadedLibrary, and unique_ptr needs the complete
// type to delete it.
YDynamicLibrary::~YDynamicLibrary() = default;

void YDynamicLibrary::EnsureLoaded() const {
  if (!library_) throw YException(Translate("Dynamic link library has not been loaded."));
}

int64_t YDynamicLibrary::CallService(const char* service, YEventArguments& arguments) const {
  EnsureLoaded();
  if (!instance_)
    throw YException(Translate("The library does not support Kestova service access."));
  return instance_->FindService(service, arguments);
}
