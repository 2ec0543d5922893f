#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "core/lock.h"
#include "library/module.h"

class LoadedLibrary;

/// How separately built modules of this framework load each other: they share one heap and one
/// event lock, and call each other's services. The layouts here are fixed.

struct YMemoryFunctions {
  void* (*allocate)(size_t size);
  void (*release)(void* memory);
  void* (*reallocate)(void* memory, size_t size);
  void (*reserved[2])();

  /// The table that this module hands on: its own, or that of the module that loaded it. Nothing
  /// inside allocates through it, so memory always goes back to where it came from.
  static YMemoryFunctions shared;
};

/// What a loading module passes to the export `YLibraryDLLInitialize` of the loaded one.
struct YLibraryInitBlock {
  const YMemoryFunctions* memoryFunctions;
  YSynchronizer* eventLock;
  const char* name;
  int32_t nameLength;
  uint32_t nameFlags;  // 1: the name is 8-bit text that the loader keeps alive
};
static_assert(sizeof(YLibraryInitBlock) == 32);

/// The work behind the export. Keeps this library in use until it is unloaded; null when that
/// fails.
YModule* YInitializeForLoader(const YLibraryInitBlock& block);

/// Ends that. Runs by itself when the library is unloaded, while its static objects still live.
/// Plug-ins that a host has forgotten stay as they are, since their threads may still run.
void YOnLibraryUnload();

/// Another module that this one loads.
class YDynamicLibrary {
 public:
  explicit YDynamicLibrary(const YString& path);
  ~YDynamicLibrary();

  void EnsureLoaded() const;
  int64_t CallService(const char* service, YEventArguments& arguments) const;

 private:
  std::unique_ptr<LoadedLibrary> library_;
  YModule* instance_ = nullptr;
};
