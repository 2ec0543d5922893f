/*
 * Looks up folders afresh at each call, from the environment first and then from fixed defaults,
 * without creating any. A variable that is unset, empty or relative counts as missing, so all
 * three lead to the same fallback.
 */
#include "platform/folders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <sstream>

#include "platform/file.h"

namespace PlatformFolders {
namespace {
/// The desktop's rules ignore paths that aren't absolute.
std::string Variable(const char* name) {
  const char* value = std::getenv(name);
  return value && *value == '/' ? value : "";
}

std::string InHome(const std::string& path) {
  const std::string home = GetHome();
  // An unknown home stays empty, as "/.local/share" would point into the root.
  return home.empty() ? home : home + '/' + path;
}
}  // namespace

std::string GetHome() {
  const std::string home = Variable("HOME");
  if (!home.empty()) return home;
  const passwd* user = getpwuid(getuid());
  return user && user->pw_dir ? user->pw_dir : "";
}

std::string GetUserData() {
  const std::string folder = Variable("XDG_DATA_HOME");
  return folder.empty() ? InHome(".local/share") : folder;
}

std::string GetSharedData(const std::string& name) {
  const std::string places = Variable("XDG_DATA_DIRS");
  std::istringstream list(places.empty() ? "/usr/local/share:/usr/share" : places);
  std::string first;
  for (std::string place; std::getline(list, place, ':');) {
    if (place.empty() || place[0] != '/') continue;
    // The answer is the place itself, without `name`: "/usr/share", not "/usr/share/fonts".
    if (PlatformFile::IsFolder(place + '/' + name)) return place;
    if (first.empty()) first = place;
  }
  return first;
}

std::string GetUserFolder(const std::string& key, const std::string& usualName) {
  const std::string settings = Variable("XDG_CONFIG_HOME");
  std::ifstream file((settings.empty() ? InHome(".config") : settings) + "/user-dirs.dirs");
  const std::string start = "XDG_" + key + "_DIR=\"";
  for (std::string line; std::getline(file, line);) {
    if (!line.starts_with(start)) continue;
    // The text between the quotes: in XDG_MUSIC_DIR="$HOME/Music" the start takes 15 characters
    // and the last quote is at 26, which leaves the 11 of $HOME/Music.
    std::string folder = line.substr(start.size(), line.rfind('"') - start.size());
    // The rest keeps its slash: "$HOME/Music" becomes the home folder plus "/Music".
    if (folder.starts_with("$HOME")) folder = GetHome() + folder.substr(5);
    // Any other relative entry is passed over, and the search goes on.
    if (folder.starts_with('/')) return folder;
  }
  return InHome(usualName);
}

std::string GetFonts() {
  return "/usr/share/fonts";
}

std::string GetTemporary() {
  const std::string folder = Variable("TMPDIR");
  return folder.empty() ? "/tmp" : folder;
}

}  // namespace PlatformFolders
