#include "io/files/file.h"

#include <algorithm>
#include <filesystem>

#include "io/files/path.h"
#include "platform/file.h"
#include "platform/folders.h"
#include "text/exception.h"
#include "text/formatter.h"
#include "text/loose_text.h"

namespace {
constexpr char kMaker[] = "Kestova";

template <class... Arguments>
[[noreturn]] void Fail(const YString& message, const Arguments&... arguments) {
  const YString reason = YString::GetSystemErrorText();  // before anything else can change it
  throw YException(YFormat(Translate(message), arguments...) + " " + reason);
}

/// Names of files are bytes to the system; those that aren't UTF-8 come back as they were.
YString FromSystem(const std::string& path) {
  return YDecodeLoosely(path, true);
}

/// Paths in documents from other systems start with a drive.
bool HasDrive(const YString& path) {
  return path.Length() > 1 && path[1] == u':';
}

YString WithoutFinalSlashes(YString path) {
  while (path.Length() > 1 && path[path.Length() - 1] == u'/') path.Remove(path.Length() - 1, 1);
  return path;
}

bool IsAccepted(const YFileTypeFilterList* filter, const YString& name) {
  return !filter || std::any_of(filter->begin(), filter->end(),
                                [&](const YFileTypeFilter& type) { return type.Accepts(name); });
}

/// Lists a folder and, if asked, those below it.
class Collector {
 public:
  Collector(const YFile::Search& search, YStringList& list) : search_(search), list_(list) {}

  void Collect(const YString& path, const YString& shown) {
    if (search_.enters && !search_.enters(path)) return;
    // A link may lead back to a folder that is being listed.
    const std::string identity = PlatformFile::GetIdentity(path.ToStdString());
    if (std::find(inside_.begin(), inside_.end(), identity) != inside_.end()) return;
    inside_.push_back(identity);
    YDirectoryEnumerator entries(path, search_.directories || search_.recursive, search_.files,
                                 search_.filter);
    for (YDirectoryEntry entry; entries.Next(entry);) {
      const YString name = YPath::Combine(shown, entry.name);
      if (!entry.isDirectory || search_.directories) list_.Append(name);
      if (entry.isDirectory && search_.recursive) {
        Collect(YPath::Combine(path, entry.name), name);
      }
    }
    inside_.pop_back();
  }

 private:
  const YFile::Search& search_;
  YStringList& list_;
  std::vector<std::string> inside_;
};
}  // namespace

bool YFileTypeFilter::Accepts(const YString& fileName) const {
  const YString extension = YPath::GetExtension(fileName);
  return extensions.IsEmpty() ||
         std::any_of(extensions.begin(), extensions.end(),
                     [&](const YString& accepted) { return accepted.EqualsNoCase(extension); });
}

YString YFileTypeFilterList::GetDefaultExtension() const {
  for (const YFileTypeFilter& filter : *this) {
    if (!filter.extensions.IsEmpty()) return filter.GetDefaultExtension();
  }
  return {};
}

namespace YFile {

YString NormalizePath(const YString& path) {
  if (path.IsEmpty()) return path;
  YString normal = path;
  normal.ReplaceChar(u'\\', "/");
  if (normal[0] != u'/' && !HasDrive(normal)) normal = GetCurrentDirectory() + "/" + normal;
  return WithoutFinalSlashes(normal);
}

YString GetCurrentDirectory() {
  return FromSystem(PlatformFile::GetCurrentFolder());
}

YString GetSystemPath(YSystemFolder folder) {
  const auto find = [folder]() -> std::string {
    switch (folder) {
      case YSystemFolder::SharedData:
        return PlatformFolders::GetSharedData(kMaker);
      case YSystemFolder::UserData:
        return PlatformFolders::GetUserData();
      case YSystemFolder::Home:
        return PlatformFolders::GetHome();
      case YSystemFolder::Documents:
        return PlatformFolders::GetUserFolder("DOCUMENTS", "Documents");
      case YSystemFolder::Desktop:
        return PlatformFolders::GetUserFolder("DESKTOP", "Desktop");
      case YSystemFolder::Fonts:
        return PlatformFolders::GetFonts();
      case YSystemFolder::Temporary:
        return PlatformFolders::GetTemporary();
    }
    return {};
  };
  const YString path = NormalizePath(FromSystem(find()));
  if (path.IsEmpty()) Fail("Could not retrieve system path.");
  const bool isData = folder == YSystemFolder::SharedData || folder == YSystemFolder::UserData;
  return isData ? YPath::Combine(path, kMaker) : path;
}

void GetLogicalDrives(YStringList& list) {
  list.Append("/");
  for (const std::string& place : PlatformFile::GetMountPoints()) {
    const auto isIn = [&](const char* folder) { return place.starts_with(folder); };
    if (isIn("/media/") || isIn("/run/media/") || isIn("/mnt/")) list.Append(FromSystem(place));
  }
}

bool HoldsDrive(const YString& path) {
  const std::vector<std::string> places = PlatformFile::GetMountPoints();
  // The way there may lead through links; the folder itself counts as it is.
  const std::string folder = PlatformFile::Resolve(YPath::GetDirectory(path).ToStdString());
  const std::string below =
      (folder == "/" ? "" : folder) + '/' + YPath::GetFileName(path).ToStdString();
  return places.empty() || std::ranges::any_of(places, [&](const std::string& place) {
           return place == below || place.starts_with(below + '/');
         });
}

bool HoldsHome(const YString& path) {
  return PlatformFile::IsAround(path.ToStdString(), PlatformFolders::GetHome());
}

bool MayHoldDirectories(const YString& path) {
  return HoldsDrive(path) || PlatformFile::MayHoldFolders(path.ToStdString());
}

bool Exists(const YString& path) {
  return path.IsEmpty() || PlatformFile::Exists(path.ToStdString());
}

bool DirectoryExists(const YString& path) {
  const bool isDrive = path.Length() == 2 && HasDrive(path);
  return path.IsEmpty() || isDrive || PlatformFile::IsFolder(path.ToStdString());
}

bool IsAccessibleDirectory(const YString& path) {
  return path.IsEmpty() || PlatformFile::CanList(path.ToStdString());
}

void CreateDirectory(const YString& path) {
  if (DirectoryExists(path) || PlatformFile::CreateFolder(path.ToStdString())) return;
  Fail("Could not create path \"{0}\".", path);
}

void CreatePath(const YString& path) {
  if (DirectoryExists(path)) return;
  for (int32_t end = 0; (end = path.FindChar(u'/', end)) >= 0; ++end) {
    CreateDirectory(path.Mid(0, end));
  }
  CreateDirectory(path);
}

void Rename(const YString& from, const YString& to) {
  if (from == to || PlatformFile::Move(from.ToStdString(), to.ToStdString())) return;
  Fail("Could not rename file \"{0}\" to \"{1}\".", from, to);
}

void Delete(const YString& path) {
  if (!PlatformFile::DeleteFile(path.ToStdString())) Fail("Could not delete file \"{0}\".", path);
}

void RemoveDirectory(const YString& path) {
  if (PlatformFile::RemoveFolder(path.ToStdString())) return;
  Fail("Could not remove directory \"{0}\".", path);
}

void WalkDirectory(const YString& path, const Visitor& visit, bool skipRoot) {
  // A '/' at the end would lead through a link. Nothing else may change: normalizing takes a '\' in
  // a name for the end of a folder, and the visitor may delete what it is given.
  const YString root = WithoutFinalSlashes(path);
  if (root.IsEmpty()) Fail("Could not access path \"{0}\" to get file list.", path);
  if (!DirectoryExists(root) || PlatformFile::IsLink(root.ToStdString())) {
    visit(root, false);
    return;
  }
  YDirectoryEnumerator entries(root, true, true);
  for (YDirectoryEntry entry; entries.Next(entry);) {
    WalkDirectory(YPath::Combine(root, entry.name), visit);
  }
  if (!skipRoot) visit(root, true);
}

void DeleteCallback(const YString& path, bool isDirectory) {
  isDirectory ? RemoveDirectory(path) : Delete(path);
}

Content CountContent(const YString& path, std::chrono::milliseconds limit) {
  const std::string root = path.ToStdString();
  if (PlatformFile::IsLink(root)) return {};
  std::error_code error;
  const std::filesystem::recursive_directory_iterator end;
  std::filesystem::recursive_directory_iterator entry(
      root, std::filesystem::directory_options::skip_permission_denied, error);
  const auto latest = std::chrono::steady_clock::now() + limit;
  int32_t count = 0;
  for (; entry != end && std::chrono::steady_clock::now() < latest; entry.increment(error)) ++count;
  return {count, entry == end && !error};
}

void FindFiles(const YString& base, const YString& path, const Search& search, YStringList& list) {
  const YString place = NormalizePath(path);
  const YString shown = base.IsEmpty() ? place : YPath::MakeRelative(place, NormalizePath(base));
  if (!DirectoryExists(place)) {
    if (search.files && Exists(place) && IsAccepted(search.filter, place)) list.Append(shown);
    return;
  }
  Collector(search, list).Collect(place, shown);
  if (!search.recursive) list.Sort();
}

}  // namespace YFile

YDirectoryEnumerator::YDirectoryEnumerator(const YString& path, bool includeDirectories,
                                           bool includeFiles, const YFileTypeFilterList* filter) {
  if (path.IsEmpty()) {
    YStringList drives;
    if (includeDirectories) YFile::GetLogicalDrives(drives);
    for (const YString& drive : drives) entries_.push_back({drive, true});
    return;
  }
  const auto found = PlatformFile::List(path.ToStdString());
  if (!found) Fail("Could not access path \"{0}\" to get file list.", path);
  for (const auto& [systemName, isFolder] : *found) {
    const YString name = FromSystem(systemName);
    if (isFolder ? includeDirectories : includeFiles && IsAccepted(filter, name)) {
      entries_.push_back({name, isFolder});
    }
  }
}

bool YDirectoryEnumerator::Next(YDirectoryEntry& entry) {
  if (next_ == entries_.size()) return false;
  entry = entries_[next_++];
  return true;
}
