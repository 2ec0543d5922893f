#pragma once

#include "io/resource_archive.h"

/// Opens the resources that the library brings along: the files of data/resources, by their names
/// without the extension. Every reader opens an archive of its own, since reading moves its streams.
void YLoadGlobalResources(YResourceArchive& resources);
