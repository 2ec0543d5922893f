#include "platform/file.h"

#include <dirent.h>
#include <fcntl.h>
#include <mntent.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string_view>
#include <thread>

namespace PlatformFile {
namespace {
std::string IdentityOf(const struct stat& status) {
  return std::to_string(status.st_dev) + ':' + std::to_string(status.st_ino);
}

std::string IdentityOf(int file) {
  struct stat status;
  return fstat(file, &status) == 0 ? IdentityOf(status) : std::string();
}
}  // namespace

std::FILE* Open(const std::string& path, const char* mode) {
  struct stat status;
  if (stat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode)) {
    errno = S_ISDIR(status.st_mode) ? EISDIR : EINVAL;
    return nullptr;
  }
  return std::fopen(path.c_str(), (std::string(mode) + "e").c_str());
}

std::FILE* CreateBeside(const std::string& path, std::string& newPath) {
  // What only its owner may read must not be open to everybody while it is written.
  mode_t rights = 0666;
  struct stat status;
  if (stat(path.c_str(), &status) == 0) {
    if (!S_ISREG(status.st_mode)) return nullptr;
    rights &= status.st_mode | S_IRUSR | S_IWUSR;
  }
  // Another program may be saving the same file: the lock tells its new file from one that a crash
  // has left behind, which is taken over unless it belongs to somebody else.
  constexpr int kAttempts = 100;
  for (int attempt = 0; attempt < kAttempts; ++attempt) {
    newPath = path + ".new" + std::to_string(attempt);
    const int file = open(newPath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, rights);
    if (file < 0) {
      if (lstat(newPath.c_str(), &status) == 0) continue;
      return nullptr;
    }
    const bool isTaken = flock(file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    // Between opening and locking, the other program may have put its file in place.
    if (!isTaken && GetIdentity(newPath) == IdentityOf(file) && ftruncate(file, 0) == 0) {
      return fdopen(file, "w+b");
    }
    close(file);
  }
  return nullptr;
}

std::FILE* OpenExclusively(const std::string& path, std::chrono::milliseconds limit) {
  const auto end = std::chrono::steady_clock::now() + limit;
  std::FILE* const file = Open(path, "ab");
  if (!file) return nullptr;
  while (flock(fileno(file), LOCK_EX | LOCK_NB) != 0) {
    // On a file system without locks, going on is better than never writing anything.
    if (errno != EWOULDBLOCK && errno != EINTR) return file;
    if (std::chrono::steady_clock::now() >= end) {
      std::fclose(file);
      errno = EWOULDBLOCK;
      return nullptr;
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
  }
  return file;
}

bool Truncate(std::FILE* file, int64_t size) {
  return ftruncate(fileno(file), size) == 0;
}

bool Sync(std::FILE* file) {
  // Pipes and the like have nothing to wait for.
  return fsync(fileno(file)) == 0 || errno == EINVAL;
}

bool Exists(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0;
}

bool IsFolder(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool CanList(const std::string& path) {
  return IsFolder(path) && access(path.c_str(), R_OK | X_OK) == 0;
}

bool CanWrite(const std::string& path) {
  return access(path.c_str(), W_OK) == 0;
}

bool IsLink(const std::string& path) {
  struct stat status;
  return lstat(path.c_str(), &status) == 0 && S_ISLNK(status.st_mode);
}

std::string GetIdentity(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 ? IdentityOf(status) : std::string();
}

std::string Resolve(std::string path) {
  constexpr int kMostLinks = 40;
  for (int links = 0; links < kMostLinks; ++links) {
    const std::unique_ptr<char, decltype(&std::free)> resolved(realpath(path.c_str(), nullptr),
                                                               &std::free);
    if (resolved) return resolved.get();
    // A link may lead to a file that is still to be created.
    std::error_code error;
    const std::filesystem::path target = std::filesystem::read_symlink(path, error);
    if (error) break;
    path = std::filesystem::path(path).parent_path() / target;
  }
  return path;
}

bool IsAround(const std::string& folder, const std::string& path) {
  std::filesystem::path place;
  for (const std::filesystem::path& part : std::filesystem::path(Resolve(path))) {
    place /= part;
    std::error_code missing;
    // The texts don't tell: besides links, drives can be mounted twice.
    if (std::filesystem::equivalent(place, folder, missing)) return true;
  }
  return false;
}

bool CreateFolder(const std::string& path) {
  if (mkdir(path.c_str(), 0777) == 0) return true;
  // Another program may have been faster.
  const int error = errno;
  if (error == EEXIST && IsFolder(path)) return true;
  errno = error;
  return false;
}

bool Move(const std::string& from, const std::string& to) {
  if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0) return true;
  if (errno != EINVAL) return false;
  // Some file systems don't know the flag.
  struct stat status;
  if (lstat(to.c_str(), &status) == 0) {
    errno = EEXIST;
    return false;
  }
  return Replace(from, to);
}

bool Replace(const std::string& from, const std::string& to) {
  return std::rename(from.c_str(), to.c_str()) == 0;
}

bool CopyRights(const std::string& from, const std::string& to) {
  struct stat status;
  if (stat(from.c_str(), &status) != 0) return false;
  // Few may give files away, but most to their groups. The mode comes last: a new owner resets it.
  const bool isGiven = chown(to.c_str(), status.st_uid, status.st_gid) == 0 ||
                       chown(to.c_str(), static_cast<uid_t>(-1), status.st_gid) == 0;
  return chmod(to.c_str(), status.st_mode & 07777) == 0 && isGiven;
}

bool DeleteFile(const std::string& path) {
  return unlink(path.c_str()) == 0;
}

bool RemoveFolder(const std::string& path) {
  return rmdir(path.c_str()) == 0;
}

std::optional<std::vector<Entry>> List(const std::string& path) {
  const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(path.c_str()), &closedir);
  if (!folder) return std::nullopt;
  std::vector<Entry> entries;
  while (const dirent* found = readdir(folder.get())) {
    const std::string name = found->d_name;
    if (name == "." || name == "..") continue;
    const bool isFolder =
        found->d_type == DT_DIR || (found->d_type != DT_REG && IsFolder(path + '/' + name));
    entries.push_back({name, isFolder});
  }
  return entries;
}

bool MayHoldFolders(const std::string& path) {
  const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(path.c_str()), &closedir);
  if (!folder) return false;
  while (const dirent* found = readdir(folder.get())) {
    const std::string_view name = found->d_name;
    const bool mayBeFolder =
        found->d_type == DT_DIR || found->d_type == DT_LNK || found->d_type == DT_UNKNOWN;
    if (mayBeFolder && name != "." && name != "..") return true;
  }
  return false;
}

std::vector<std::string> GetMountPoints() {
  std::vector<std::string> places;
  const std::unique_ptr<std::FILE, int (*)(std::FILE*)> table(setmntent("/proc/self/mounts", "re"),
                                                              &endmntent);
  if (!table) return places;
  // The table lacks the root where that is a folder of another system, as in a container.
  places.push_back("/");
  mntent entry;
  std::array<char, 8192> line;
  while (getmntent_r(table.get(), &entry, line.data(), line.size()))
    places.push_back(entry.mnt_dir);
  // Drives that are mounted when somebody looks are there twice.
  std::ranges::sort(places);
  places.erase(std::unique(places.begin(), places.end()), places.end());
  return places;
}

std::string GetCurrentFolder() {
  const std::unique_ptr<char, decltype(&std::free)> folder(getcwd(nullptr, 0), &std::free);
  return folder ? folder.get() : "/";
}

}  // namespace PlatformFile
