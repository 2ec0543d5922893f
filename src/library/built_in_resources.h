#pragma once

#include <cstdint>
#include <span>

#include "library/resource_archive.h"

/// The archive that the library brings along: the files of data/resources, by their names without
/// the extension. Empty when it was built without any.
std::span<const uint8_t> YGetBuiltInResources();

/// Opens the library's resources. Where it brings none along, they come from the archive beside it
/// that has its name and the extension "yrf", if there is one.
///
/// Every reader opens an archive of its own, since reading moves its streams.
void YLoadGlobalResources(YResourceArchive& resources,
                          std::span<const uint8_t> builtIn = YGetBuiltInResources());
