#pragma once

#include "text/string.h"

/// Paths as texts; nothing here touches the disk. Inside the program a path is absolute, uses '/'
/// and has none at its end, except for the root. Paths from elsewhere are taken apart at '\' as
/// well.
namespace YPath {

YString GetDirectory(const YString& path);
YString GetFileName(const YString& path);
/// The text behind the last dot of the file name.
YString GetExtension(const YString& path);
YString GetFileNameWithoutExtension(const YString& path);

YString RemoveExtension(const YString& path);
YString AppendExtension(const YString& path, const YString& extension);
YString ChangeExtension(const YString& path, const YString& extension);

/// Joins a folder and a path below it, which may start with steps up.
YString Combine(const YString& base, const YString& relative);
YString CombineWithDirectoryOf(const YString& filePath, const YString& relative);
/// A text as the name of one file or folder, which links can hold as it stands. Empty when it can't
/// be one.
YString MakeFileName(const YString& text);
/// The way from the folder `base` to `target`.
YString MakeRelative(const YString& target, const YString& base);

}  // namespace YPath
