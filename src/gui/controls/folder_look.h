#pragma once

#include "gui/window/content.h"

/// How lists and trees show a folder. The folder may have a say in it: a file ".directoryicon" in
/// it is its picture and that of the folders in it that have none, and a file ".dirsettings" names
/// the font of its row.
///
/// Drives aren't asked, since one that doesn't answer would keep the user waiting.
YContentDataRef YMakeFolderContent(const YString& path, const YString& name);
