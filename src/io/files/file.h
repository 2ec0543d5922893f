#pragma once

#include <chrono>
#include <functional>
#include <vector>

#include "text/string_list.h"

/// Which files a file dialog or a search shows.
struct YFileTypeFilter {
  YFileTypeFilter(YString text, const YString& types) : description(std::move(text)) {
    types.Split(u';', extensions);
  }
  bool Accepts(const YString& fileName) const;
  /// The first extension as written, for a name without one; empty when every file is accepted.
  YString GetDefaultExtension() const { return extensions.IsEmpty() ? YString() : extensions[0]; }

  YString description;
  YStringList extensions;  // without dots; none accepts every file
};

class YFileTypeFilterList : public std::vector<YFileTypeFilter> {
 public:
  using vector::vector;
  /// That of the first filter that has one.
  YString GetDefaultExtension() const;
};

/// The folders that the system keeps for programs and users.
enum class YSystemFolder {
  SharedData = 0,  // the makers' folder in the data of all users
  UserData = 1,    // the makers' folder in the user's data
  Home = 2,
  Documents = 4,
  Desktop = 12,
  Fonts = 14,
  Temporary = 15,
};

/// Files and folders on the disk. What fails throws, with the system's reason.
namespace YFile {

/// An absolute path with '/' between its parts and none at the end.
YString NormalizePath(const YString& path);
YString GetCurrentDirectory();
YString GetSystemPath(YSystemFolder folder);
/// "/", and what the user has plugged in or connected to.
void GetLogicalDrives(YStringList& list);
/// Whether a drive stands there or further below. What happens to such a folder would happen to the
/// whole drive.
bool HoldsDrive(const YString& path);
/// Whether it is the user's home or a folder around it, by whatever way.
bool HoldsHome(const YString& path);
/// Whether there seem to be folders to open. Unlike a list it never waits for a drive.
bool MayHoldDirectories(const YString& path);

/// The empty path stands for the place above all drives: it exists and is a folder.
bool Exists(const YString& path);
bool DirectoryExists(const YString& path);
/// Whether the folder can be listed.
bool IsAccessibleDirectory(const YString& path);

void CreateDirectory(const YString& path);
/// Creates every folder of the path that is missing.
void CreatePath(const YString& path);
/// Moves a file or folder; fails when the new name is taken.
void Rename(const YString& from, const YString& to);
void Delete(const YString& path);
void RemoveDirectory(const YString& path);

/// Visits a folder with everything in it, each folder after what it holds; or a single file. Links
/// count as files, wherever they lead.
using Visitor = std::function<void(const YString& path, bool isDirectory)>;
void WalkDirectory(const YString& path, const Visitor& visit, bool skipRoot = false);
/// The visitor that deletes.
void DeleteCallback(const YString& path, bool isDirectory);

/// How much a folder holds at all depths, as far as it can be counted in time. Links count as
/// files.
struct Content {
  int32_t count = 0;
  bool isWhole = true;
};
Content CountContent(const YString& path, std::chrono::milliseconds limit);

struct Search {
  bool directories = false;
  bool files = true;
  bool recursive = false;
  const YFileTypeFilterList* filter = nullptr;
  /// Asked before a folder is listed.
  std::function<bool(const YString& path)> enters = {};
};
/// Appends what lies in a folder, or the path itself when it is a file. The names start at `base`,
/// or are whole paths when that is empty. One folder's list is sorted.
void FindFiles(const YString& base, const YString& path, const Search& search, YStringList& list);

}  // namespace YFile

struct YDirectoryEntry {
  YString name;
  bool isDirectory = false;
};

/// Lists one folder; for the empty path, the drives.
class YDirectoryEnumerator {
 public:
  YDirectoryEnumerator(const YString& path, bool includeDirectories, bool includeFiles,
                       const YFileTypeFilterList* filter = nullptr);
  bool Next(YDirectoryEntry& entry);

 private:
  std::vector<YDirectoryEntry> entries_;
  size_t next_ = 0;
};
