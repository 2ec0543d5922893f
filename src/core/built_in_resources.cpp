#include "core/built_in_resources.h"

// The archive comes in as it is, without a detour through C++ text.
asm(".section .rodata\n"
    "builtInResources: .incbin \"" RESOURCE_ARCHIVE "\"\n"
    "builtInResourcesEnd:\n"
    ".previous");
extern "C" const uint8_t builtInResources[];
extern "C" const uint8_t builtInResourcesEnd[];

void YLoadGlobalResources(YResourceArchive& resources) {
  YMemoryStream stream;
  stream.Attach(builtInResources, builtInResourcesEnd - builtInResources);
  resources.OpenFromMemory(stream);
}
