/*
 * Checks the work with paths, files, folders, locks and file type filters. The path tests are
 * tables of text in and text out and need no disk; the others build small trees in a TempFolder
 * and look at what is left afterwards. Many cases guard deletion: links are removed but not
 * followed, odd names must not lead out of the tree, and folders that hold the home or a drive are
 * recognized. Errors are compared by their full message, with the path and the system's reason.
 * Tests that change environment variables put them back at their end, because the whole process
 * shares them.
 */
#include "io/files/file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "io/files/file_lock.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "platform/file.h"
#include "support/printers.h"
#include "support/temp_folder.h"
#include "text/exception.h"

namespace {

TEST(Path, TakesPathsApart) {
  const struct {
    YString path, directory, name, extension, bare, without, changed;
  } cases[] = {
      {"C:/a/b.tar.gz", "C:/a", "b.tar.gz", "gz", "b.tar", "C:/a/b.tar", "C:/a/b.tar.yrf"},
      {"b.txt", "", "b.txt", "txt", "b", "b", "b.yrf"},
      {"/x.2/Effect", "/x.2", "Effect", "", "Effect", "/x.2/Effect", "/x.2/Effect.yrf"},
      {"C:\\a/b", "C:", "a/b", "", "a/b", "C:\\a/b", "C:\\a/b.yrf"},
      {"/x", "/", "x", "", "x", "/x", "/x.yrf"},
      {"/a/b\\c", "/a", "b\\c", "", "b\\c", "/a/b\\c", "/a/b\\c.yrf"},
      {"/a/.cfg", "/a", ".cfg", "cfg", "", "/a/", "/a/.yrf"},
      {"x.", "", "x.", "", "x", "x.", "x.yrf"},
  };
  // In "C:\a/b" the backslash is the separator and the slash part of the name; in "/a/b\c" it is
  // the other way round. A dot in a folder's name starts no extension, and ".cfg" is all extension
  // with an empty name. "x." keeps its dot in RemoveExtension, but ChangeExtension doesn't double
  // it.
  for (const auto& expected : cases) {
    const YString& path = expected.path;
    EXPECT_EQ(YPath::GetDirectory(path), expected.directory) << path;
    EXPECT_EQ(YPath::GetFileName(path), expected.name) << path;
    EXPECT_EQ(YPath::GetExtension(path), expected.extension) << path;
    EXPECT_EQ(YPath::GetFileNameWithoutExtension(path), expected.bare) << path;
    EXPECT_EQ(YPath::RemoveExtension(path), expected.without) << path;
    EXPECT_EQ(YPath::ChangeExtension(path, "yrf"), expected.changed) << path;
  }
}

TEST(Path, GoesFromFolderToFolder) {
  const struct {
    YString base, relative, combined;
  } joined[] = {{"C:/a/b", "../c", "C:/a/c"},
                {"C:/a", "/x", "C:/a/x"},
                {"C:/a", "../../x", "x"},
                {"..", "..", "../.."},
                {"/a/", "b", "/a/b"},
                {"", "b", "b"},
                {"/", "a", "/a"},
                {"a", "", "a"},
                {"/a/b", "..", "/a/"}};
  // A leading slash in the second path doesn't start again at the root: "/x" on "C:/a" is
  // "C:/a/x". Each ".." takes one part away, even the drive, and is kept when there is nothing
  // left to take: ".." on ".." is "../..".
  for (const auto& [base, relative, combined] : joined) {
    EXPECT_EQ(YPath::Combine(base, relative), combined) << base << ' ' << relative;
  }
  const struct {
    YString target, base, relative;
  } ways[] = {{"C:/a/b/c", "C:/a/x", "../b/c"},
              {"D:/x", "C:/y", "D:/x"},
              {"/a", "/a", ""},
              {"/home/me/a", "/usr/share", "../../home/me/a"},
              {"/a/B", "/a/b", "../B"},
              {"/a/b", "/", "a/b"}};
  // Another drive can't be reached by "..", so the target comes back whole. Case counts: from
  // "/a/b" to "/a/B" the way leads up and down again.
  for (const auto& [target, base, relative] : ways) {
    EXPECT_EQ(YPath::MakeRelative(target, base), relative) << target << ' ' << base;
    // The way back is tried only for bases at the root, since NormalizePath would put the current
    // folder before the others.
    if (base[0] != u'/') continue;
    EXPECT_EQ(YFile::NormalizePath(YPath::Combine(base, relative)), target);
  }
}

TEST(File, NormalizesPaths) {
  EXPECT_EQ(YFile::NormalizePath("C:\\a\\b\\"), "C:/a/b");
  // The root keeps its slash, while other paths lose one at the end.
  EXPECT_EQ(YFile::NormalizePath("/"), "/");
  EXPECT_EQ(YFile::NormalizePath("/a//"), "/a");
  EXPECT_EQ(YFile::NormalizePath("sub"), YFile::GetCurrentDirectory() + "/sub");
}

TEST(File, CreatesRenamesAndDeletes) {
  TempFolder folder;
  YFile::CreatePath(folder / "x/y/z");
  EXPECT_TRUE(YFile::DirectoryExists(folder / "x/y/z"));
  folder.Write("Caf\xC3\xA9", "1");
  folder.Write("other", "2");
  // The system's own rename would replace the target without a word; this one has to refuse and
  // leave both files.
  EXPECT_EQ(MessageOf([&] { YFile::Rename(folder / "other", folder / "Caf\xC3\xA9"); }),
            "Could not rename file \"" + (folder / "other") + "\" to \"" +
                (folder / "Caf\xC3\xA9") + "\". File exists");
  YFile::Rename(folder / "Caf\xC3\xA9", folder / "Cafe");
  EXPECT_EQ(folder.Read("Cafe"), "1");

  // The message names the part that failed, here the file in the way, not the whole path asked
  // for.
  EXPECT_EQ(MessageOf([&] { YFile::CreatePath(folder / "Cafe/z"); }),
            "Could not create path \"" + (folder / "Cafe") + "\". File exists");
  // Only an empty folder can be removed this way; a whole tree takes WalkDirectory.
  EXPECT_EQ(MessageOf([&] { YFile::RemoveDirectory(folder / "x"); }),
            "Could not remove directory \"" + (folder / "x") + "\". Directory not empty");
  EXPECT_EQ(MessageOf([&] { YFile::Delete(folder / "none"); }),
            "Could not delete file \"" + (folder / "none") + "\". No such file or directory");
}

TEST(File, DeletesTreesButNothingBehindLinks) {
  TempFolder folder;
  YFile::CreatePath(folder / "kept");
  folder.Write("kept/file", "1");
  // The name starts with two dots but is an ordinary folder, so a check for ".." must compare the
  // whole name.
  YFile::CreatePath(folder / "tree/inner/..odd");
  folder.Write("tree/inner/.a", "");
  // The target is relative to the link's own folder, so it leads out of the tree to "kept".
  std::filesystem::create_symlink("../kept", folder.Path() / "tree/link");
  std::filesystem::create_symlink("kept", folder.Path() / "outer");

  const auto count = [&](const std::string& path, std::chrono::milliseconds limit) {
    const YFile::Content content = YFile::CountContent(folder / path, limit);
    return std::pair(content.count, content.isWhole);
  };
  // The four are inner, ..odd, .a and the link itself; the file behind the link doesn't count.
  EXPECT_EQ(count("tree", std::chrono::minutes(1)), std::pair(4, true));
  EXPECT_EQ(count("outer", std::chrono::minutes(1)), std::pair(0, true));
  // With no time at all the count stops before the first entry and says that it is not whole.
  EXPECT_EQ(count("tree", {}), std::pair(0, false));
  // A folder can go only when it is empty, so the walk has to hand over the content before the
  // folder around it.
  YFile::WalkDirectory(folder / "tree", YFile::DeleteCallback);
  // The slash at the end would make the system follow the link; still only the link may go.
  YFile::WalkDirectory(folder / "outer/", YFile::DeleteCallback);
  EXPECT_FALSE(YFile::Exists(folder / "tree"));
  EXPECT_FALSE(YFile::Exists(folder / "outer"));
  EXPECT_EQ(folder.Read("kept/file"), "1");
  bool visited = false;
  // An empty path must throw before the callback sees anything, or the walk could start in a
  // folder nobody named.
  EXPECT_NE(
      MessageOf([&] { YFile::WalkDirectory("", [&](const YString&, bool) { visited = true; }); }),
      "nothing thrown");
  EXPECT_FALSE(visited);
}

TEST(File, KnowsTheHomeByWhateverWay) {
  TempFolder folder;
  // The real place is disk/users/me. The links make it reachable as home/me and link/users/me too,
  // and HOME uses the first of these.
  std::filesystem::create_directories(folder.Path() / "disk/users/me/Music");
  std::filesystem::create_directory_symlink("disk/users", folder.Path() / "home");
  std::filesystem::create_directory_symlink("disk", folder.Path() / "link");
  const std::string home = std::getenv("HOME");
  setenv("HOME", (folder.Path() / "home/me").c_str(), 1);
  for (const char* place : {"", "/disk", "/disk/users", "/disk/users/me", "/home", "/home/me",
                            "/link", "/link/users/me"}) {
    // A folder holds the home if the home is in it or is the folder itself, whichever links either
    // path goes through.
    EXPECT_TRUE(YFile::HoldsHome(folder / "" + YString::FromCString(place))) << place;
  }
  for (const char* place : {"/home/me/Music", "/link/users/me/Music", "/none"})
    EXPECT_FALSE(YFile::HoldsHome(folder / "" + YString::FromCString(place))) << place;
  // The checks above are EXPECT, which go on after a failure, so this line is still reached.
  setenv("HOME", home.c_str(), 1);
}

TEST(File, KnowsFoldersThatHoldDrives) {
  TempFolder folder;
  std::filesystem::create_directory_symlink("/", folder.Path() / "link");
  EXPECT_TRUE(YFile::HoldsDrive("/"));
  EXPECT_TRUE(YFile::HoldsDrive("/proc"));
  // Links on the way to the last part are followed, so this is /proc, a mount point.
  EXPECT_TRUE(YFile::HoldsDrive(folder / "link/proc"));
  // The last part is not followed: the link leads to the root but is itself only an entry in the
  // folder.
  EXPECT_FALSE(YFile::HoldsDrive(folder / "link"));
  EXPECT_FALSE(YFile::HoldsDrive("/proc/self"));
  for (const std::string& place : PlatformFile::GetMountPoints()) {
    const YString around = YPath::GetDirectory(YString::FromUTF8(place));
    // A folder counts as soon as a drive is mounted in it, even if it is no mount point itself.
    EXPECT_TRUE(YFile::HoldsDrive(around)) << around;
  }
  YStringList drives;
  YFile::GetLogicalDrives(drives);
  EXPECT_EQ(drives[0], "/");

  // The link to a folder is the only entry here and is enough for a yes; the plain file below is
  // not.
  EXPECT_TRUE(YFile::MayHoldDirectories(folder / ""));
  std::filesystem::remove(folder.Path() / "link");
  folder.Write("file", "");
  EXPECT_FALSE(YFile::MayHoldDirectories(folder / ""));
}

TEST(File, DeletesNothingOutsideATreeWhateverItsFilesAreCalled) {
  TempFolder folder;
  YFile::CreatePath(folder / "tree");
  folder.Write("kept", "1");
  // Names that could turn into "../kept" on their way through text, and one with a byte-order mark.
  for (const char* name :
       {"..\\kept", "\xF4\x8F\xB8\xAE\xF4\x8F\xB8\xAE\xF4\x8F\xB8\xAFkept", "\xEF\xBB\xBFmarked"}) {
    // On Linux a backslash is an ordinary character, so the first name is one file inside the
    // tree.
    folder.Write(std::string("tree/") + name, "");
  }
  YFile::WalkDirectory(folder / "tree", YFile::DeleteCallback);
  // The tree can be gone only if each file was deleted under its exact name; a changed name would
  // have left it behind or hit another file.
  EXPECT_FALSE(YFile::Exists(folder / "tree"));
  EXPECT_EQ(folder.Read("kept"), "1");
}

TEST(File, FindsFiles) {
  TempFolder folder;
  YFile::CreatePath(folder / "sub/deep");
  for (const char* name : {"sub/b.txt", "sub/A.TXT", "sub/c.log", "sub/deep/d.txt"}) {
    folder.Write(name, "");
  }
  // Leads from deep back to sub, so a recursive search that followed it would go round in circles.
  std::filesystem::create_directory_symlink("..", folder.Path() / "sub/deep/circle");
  const auto find = [&](const YString& base, const YString& path, const YFile::Search& search) {
    YStringList list;
    YFile::FindFiles(base, path, search, list);
    // The order across folders is not fixed, so the list is sorted first. Without recursion it
    // stays as found, and the order of FindFiles itself is checked.
    if (search.recursive) list.Sort();
    return list.Join(" ");
  };
  const YFileTypeFilterList texts = {{"Texts", "txt;csv"}};
  const YString root = folder / "";
  // The filter ignores case, and the results are relative to the base, which may lie above the
  // searched folder.
  EXPECT_EQ(find(root, folder / "sub", {.filter = &texts}), "sub/A.TXT sub/b.txt");
  // A file as the path gives just that file, and an empty base leaves the path whole. The filter
  // applies to it as well, as the next check shows.
  EXPECT_EQ(find("", folder / "sub/c.log", {}), folder / "sub/c.log");
  EXPECT_EQ(find(root, folder / "sub/c.log", {.filter = &texts}), "");
  EXPECT_EQ(find(root, root, {.directories = true, .files = false}), "sub");
  EXPECT_EQ(find(folder / "sub", folder / "sub", {.recursive = true, .filter = &texts}),
            "A.TXT b.txt deep/d.txt");
  // `enters` is asked about folders; without "deep" its file d.txt is missing from the list.
  EXPECT_EQ(
      find(root, root,
           {.recursive = true,
            .enters = [](const YString& path) { return YPath::GetFileName(path) != "deep"; }}),
      "sub/A.TXT sub/b.txt sub/c.log");
  EXPECT_EQ(MessageOf([&] { YDirectoryEnumerator(folder / "none", true, true); }),
            "Could not access path \"" + (folder / "none") +
                "\" to get file list. No such file or directory");
}

TEST(File, KeepsNamesThatAreNoText) {
  TempFolder folder;
  // The single byte E9 is no valid UTF-8, as in names from systems with an older encoding.
  folder.Write("Caf\xE9.xml", "<a/>");
  YStringList list;
  YFile::FindFiles("", folder / "", {}, list);
  ASSERT_EQ(list.Count(), 1);
  // Opening the file by the listed name works only if the odd byte survived the way into text and
  // back.
  EXPECT_EQ(YStdFileStream(list[0], YOpenRead).GetSize(), 4);
}

TEST(File, KnowsTheSystemsFolders) {
  TempFolder folder;
  const char* const names[] = {"HOME", "XDG_DATA_HOME", "XDG_DATA_DIRS", "XDG_CONFIG_HOME"};
  std::vector<std::string> old;
  // A variable that is not set is kept as an empty text, which the loop at the end turns into
  // unsetenv.
  for (const char* name : names) old.push_back(std::getenv(name) ? std::getenv(name) : "");
  const std::string root = folder.Path();
  YFile::CreatePath(folder / "second/Kestova");
  YFile::CreatePath(folder / ".config");
  // Names only the desktop, so the folder for documents has to come from the default.
  folder.Write(".config/user-dirs.dirs", "XDG_DESKTOP_DIR=\"$HOME/Schreibtisch\"\n");
  setenv("HOME", root.c_str(), 1);
  // An empty variable counts as not set, so the default below HOME is used.
  setenv("XDG_DATA_HOME", "", 1);
  setenv("XDG_DATA_DIRS", (root + "/first:" + root + "/second").c_str(), 1);
  setenv("XDG_CONFIG_HOME", "", 1);

  EXPECT_EQ(YFile::GetSystemPath(YSystemFolder::UserData), folder / ".local/share/Kestova");
  // The folder "first" doesn't exist, so the search goes on to the second entry.
  EXPECT_EQ(YFile::GetSystemPath(YSystemFolder::SharedData), folder / "second/Kestova");
  EXPECT_EQ(YFile::GetSystemPath(YSystemFolder::Desktop), folder / "Schreibtisch");
  EXPECT_EQ(YFile::GetSystemPath(YSystemFolder::Documents), folder / "Documents");
  setenv("XDG_DATA_HOME", (root + "/mine/").c_str(), 1);
  // The slash at the end of the variable must not appear twice in the result.
  EXPECT_EQ(YFile::GetSystemPath(YSystemFolder::UserData), folder / "mine/Kestova");

  for (size_t i = 0; i < old.size(); ++i) {
    old[i].empty() ? unsetenv(names[i]) : setenv(names[i], old[i].c_str(), 1);
  }
}

TEST(FileLock, KeepsOthersOutWhileItIsHeld) {
  TempFolder folder;
  using namespace std::chrono_literals;
  {
    const YFileLock lock(folder / "file");
    // A lock on another file is free to take at the same time.
    const YFileLock other(folder / "other");
    // The second lock tries for 5 ms and then gives up with the system's reason.
    EXPECT_EQ(MessageOf([&] { YFileLock(folder / "file", 5ms); }),
              "File \"" + (folder / "file") +
                  "\" can't be changed now. Resource temporarily unavailable");
  }
  // Both locks ended with the block above, so even a wait of 0 ms is enough now.
  EXPECT_EQ(MessageOf([&] { YFileLock(folder / "file", 0ms); }), "nothing thrown");
  // Locking a path must not leave a file there that did not exist before.
  EXPECT_FALSE(YFile::Exists(folder / "file"));
}

TEST(FileTypeFilter, GivesTheFirstExtensionAsWritten) {
  const YFileTypeFilterList filters = {{"All files", ""}, {"Texts", "txt;log"}};
  // The first filter has no extension to give, so the second one supplies it.
  EXPECT_EQ(filters.GetDefaultExtension(), "txt");
  EXPECT_TRUE(filters[1].Accepts("a.LOG"));
  EXPECT_FALSE(filters[1].Accepts("a.doc"));
  // An empty list gives an empty text and doesn't throw.
  EXPECT_EQ(YFileTypeFilterList().GetDefaultExtension(), "");
}

}  // namespace
