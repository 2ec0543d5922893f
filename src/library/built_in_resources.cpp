/*
 * Embeds the resource archive in the library's read-only data and opens it in place. With an empty
 * span the archive comes from the file beside the library instead; without that file, `resources`
 * stays as it was.
 */
#include "library/built_in_resources.h"

#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "library/module.h"

// The archive comes in as it is, without a detour through C++ text.
asm(".section .rodata\n"
    "builtInResources: .incbin \"" RESOURCE_ARCHIVE
    "\"\n"
    "builtInResourcesEnd:\n"
    ".previous");
extern "C" const uint8_t builtInResources[];
extern "C" const uint8_t builtInResourcesEnd[];

std::span<const uint8_t> YGetBuiltInResources() {
  // The second label stands just past the archive's last byte, so the distance between the two is
  // its size.
  return {builtInResources, builtInResourcesEnd};
}

void YLoadGlobalResources(YResourceArchive& resources, std::span<const uint8_t> builtIn) {
  if (!builtIn.empty()) {
    YMemoryStream stream;
    stream.Attach(builtIn.data(), static_cast<int64_t>(builtIn.size()));
    return resources.OpenFromMemory(stream);
  }
  const YString path = YPath::ChangeExtension(YModule::GetPath(), "yrf");
  if (!YFile::Exists(path)) return;
  YStdFileStream file(path, YOpenRead);
  resources.Open(file);
}
