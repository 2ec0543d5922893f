#pragma once

#include <chrono>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <string>
#include <vector>

/// Files and folders of the operating system, by their UTF-8 paths. What returns a bool is false on
/// failure, and `LastSystemErrorText` then says why.
namespace PlatformFile {

/// Opens a file with a mode of the C library. Programs that the host starts don't inherit it.
/// Folders can't be opened, nor pipes and devices, which may keep the host waiting for good.
std::FILE* Open(const std::string& path, const char* mode);
/// Creates a file next to another one that it will replace, under a name that nobody uses, and
/// hands out the name. It stays reserved until the file is closed. Folders and devices can't be
/// replaced.
std::FILE* CreateBeside(const std::string& path, std::string& newPath);
/// Opens a file, created if need be, that nobody else holds open in this way, in this program or
/// another. Waits at most for the given time; then, as on failure, the answer is null.
std::FILE* OpenExclusively(const std::string& path, std::chrono::milliseconds limit);
/// Cuts the file behind a flushed stream.
bool Truncate(std::FILE* file, int64_t size);
/// Waits until the written bytes of a flushed stream are safe on the disk.
bool Sync(std::FILE* file);

bool Exists(const std::string& path);
bool IsFolder(const std::string& path);
/// Whether it is a folder that this user may look into.
bool CanList(const std::string& path);
/// Whether this user may write to what is there.
bool CanWrite(const std::string& path);
bool IsLink(const std::string& path);
/// Identifies the file or folder behind a path, whatever links lead to it; empty when there is
/// none.
std::string GetIdentity(const std::string& path);
/// The path behind all links, whether there is a file or not.
std::string Resolve(std::string path);
/// Whether a folder is that of a path, or one around it, by whatever ways one gets to both.
bool IsAround(const std::string& folder, const std::string& path);

/// Creates one folder, unless it is there.
bool CreateFolder(const std::string& path);
/// Moves a file or folder; fails when the new name is taken.
bool Move(const std::string& from, const std::string& to);
/// Moves a file over another one. Whoever looks sees the old file or the new one, never none.
bool Replace(const std::string& from, const std::string& to);
/// Gives a file the access rights of another one, and its owners as far as this user may.
bool CopyRights(const std::string& from, const std::string& to);
/// Deletes a file or a link.
bool DeleteFile(const std::string& path);
/// Removes an empty folder.
bool RemoveFolder(const std::string& path);

struct Entry {
  std::string name;
  bool isFolder;
};
/// What a folder holds, in the system's order, without "." and "..".
std::optional<std::vector<Entry>> List(const std::string& path);
/// Whether a folder seems to hold others. It asks for nothing behind links or on other drives,
/// which may not answer.
bool MayHoldFolders(const std::string& path);

/// Where drives and other file systems stand; none when the system doesn't tell.
std::vector<std::string> GetMountPoints();

std::string GetCurrentFolder();

}  // namespace PlatformFile
