/*
 * Checks how programs, documents, web pages and mail addresses are started. The fixture puts a
 * script in a folder of its own, also under the name xdg-open, and sets that folder first on the
 * search path. The script logs its arguments, and TakeArguments waits for the log, reads it and
 * removes it. Each log has to be taken before the next start, or an old one would be read in its
 * place.
 */
#include "io/files/execute.h"

#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cerrno>
#include <cstdlib>
#include <thread>

#include "support/printers.h"
#include "support/temp_folder.h"

namespace {

/// A folder with programs of its own: one that writes down its arguments and, on the search path,
/// the one that opens files for the desktop.
class ExecuteTest : public ::testing::Test {
 protected:
  ExecuteTest() {
    const std::string log = folder_.Path() / "log";
    // Each argument gets its own brackets, so that one with a space can be told from two. The log
    // is written under another name and then moved, so it never appears half written.
    const std::string script =
        "#!/bin/sh\n{ for a in \"$@\"; do printf '[%s]' \"$a\"; done; pwd; } > " + log +
        ".new\nmv " + log + ".new " + log + "\nexit 7\n";
    AddProgram("program with space", script);
    AddProgram("xdg-open", script);
    // With the folder in front, this xdg-open is found before one of the system.
    setenv("PATH", (folder_.Path().string() + ":" + path_).c_str(), 1);
  }
  // The variable belongs to the whole process, so later tests would see the change.
  ~ExecuteTest() override { setenv("PATH", path_.c_str(), 1); }

  void AddProgram(const std::string& name, const std::string& script) {
    folder_.Write(name, script);
    std::filesystem::permissions(folder_.Path() / name, std::filesystem::perms::owner_all);
  }
  /// What the program wrote, without the folder it ran in, once it has written it.
  std::string TakeArguments() {
    while (!std::filesystem::exists(folder_.Path() / "log")) std::this_thread::yield();
    const std::string text = folder_.Read("log");
    // Makes the next call wait for a new log.
    std::filesystem::remove(folder_.Path() / "log");
    return text.substr(0, text.rfind(']') + 1);
  }

  /// How the program writes down a file of the folder.
  std::string Logged(const char* name) const {
    std::string text = "[";
    return text.append(folder_.Path() / name).append("]");
  }

  TempFolder folder_;
  // Set before the body of the constructor runs, so it still holds the old search path.
  const std::string path_ = std::getenv("PATH");
};

TEST_F(ExecuteTest, StartsPrograms) {
  const auto before = std::filesystem::current_path();
  const YString program = folder_ / "program with space";
  // With true the call waits and gives the script's exit code. The space and $HOME arrive
  // unchanged, so no shell reads the arguments.
  EXPECT_EQ(YFile::Execute(program, {"-a", "b c", YString::FromUTF8("é$HOME")}, "/usr", true), 7);
  EXPECT_EQ(folder_.Read("log"), "[-a][b c][é$HOME]/usr\n");
  EXPECT_EQ(std::filesystem::current_path(), before);
  TakeArguments();

  // Without waiting the result is 0, not the 7 that the script ends with.
  EXPECT_EQ(YFile::Execute(program, {"x"}), 0);
  EXPECT_EQ(TakeArguments(), "[x]");
  // The started program must not stay behind as a child that nobody waits for.
  EXPECT_EQ(waitpid(-1, nullptr, WNOHANG), -1);  // no child is left
  EXPECT_EQ(errno, ECHILD);
}

TEST_F(ExecuteTest, LeavesTheRestToTheDesktop) {
  folder_.Write("help.htm", "<p>");
  // The file is not executable, so it goes to xdg-open.
  YFile::Execute(folder_ / "help.htm");
  EXPECT_EQ(TakeArguments(), Logged("help.htm"));
  EXPECT_EQ(MessageOf([] { YFile::Execute("/no such file"); }),
            "Could not execute file \"/no such file\".");

  // Starts nothing; otherwise its log could be taken for that of the next call.
  YFile::ExecuteWWW("");
  YFile::ExecuteWWW("example.org/a");
  EXPECT_EQ(TakeArguments(), "[http://example.org/a]");
  YFile::ExecuteWWW("https://example.org");
  EXPECT_EQ(TakeArguments(), "[https://example.org]");
  YFile::ExecuteWWW(folder_ / "program with space");  // a page, not a program
  EXPECT_EQ(TakeArguments(), Logged("program with space"));
  // The script ends with 7, which counts as a failure for mail, although it ran and left a log.
  EXPECT_EQ(MessageOf([] { YFile::ExecuteMail("me@example.org"); }),
            "Could not open your mail client. There is probably none configured in your system.");
  EXPECT_EQ(TakeArguments(), "[mailto:me@example.org]");
  // This one still logs through the other script but ends with 0, so the mail call succeeds.
  AddProgram("xdg-open", "#!/bin/sh\n\"program with space\" \"$@\"\nexit 0\n");
  YFile::ExecuteMail("me@example.org", "A & B");
  EXPECT_EQ(TakeArguments(), "[mailto:me@example.org?subject=A%20%26%20B]");

  std::filesystem::remove(folder_.Path() / "xdg-open");
  // Leaves no other folder in which an xdg-open could be found. ExecuteWWW then stays silent,
  // while Execute throws.
  setenv("PATH", folder_.Path().c_str(), 1);
  YFile::ExecuteWWW("example.org");
  EXPECT_EQ(MessageOf([&] { YFile::Execute(folder_ / "help.htm"); }),
            YString("Could not execute file \"") + (folder_ / "help.htm") + "\".");
}

}  // namespace
