// What other modules of the framework find here, and the end of the library.
#include "core/exception.h"
#include "core/module_link.h"
#include "module/export.h"

YEXPORT YModule* YLibraryDLLInitialize(const YLibraryInitBlock* block) {
  return block ? YInitializeForLoader(*block) : nullptr;
}

namespace {
[[gnu::destructor]] void OnUnload() {
  guarded("YOnLibraryUnload", YOnLibraryUnload);
}
}  // namespace
