// What other modules of the framework find here.
#include "library/module_link.h"
#include "module/export.h"

YEXPORT YModule* YLibraryDLLInitialize(const YLibraryInitBlock* block) {
  return block ? YInitializeForLoader(*block) : nullptr;
}
