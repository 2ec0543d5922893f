// Runs the host program as a user does.
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cmath>
#include <cstdio>
#include <filesystem>

#include "host/read_all.h"

namespace host {
namespace {

// The code is -1 when the command did not end by a normal exit, for instance because a signal
// stopped it.
struct Result {
  int code;
  std::string text;  // what it printed, errors included
};

// The command goes through the shell: `before` can set variables for this one run, and arguments
// with special characters need quotes of their own. Errors join the output through 2>&1.
Result RunHost(const std::string& arguments, const std::string& before = "") {
  const std::string command = before + " " + HOST_PROGRAM + " " + arguments + " 2>&1";
  std::FILE* const pipe = popen(command.c_str(), "r");
  Result result;
  char piece[4096];
  while (const std::size_t count = std::fread(piece, 1, sizeof piece, pipe)) {
    result.text.append(piece, count);
  }
  // The loop above has read to the end by now, so the program can't be stuck on a full pipe while
  // pclose waits for it.
  const int status = pclose(pipe);
  result.code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  return result;
}

const std::string kGain = std::string("--plugin ") + GAIN_PLUGIN;
const std::string kBundle = std::string("--plugin ") + GAIN_BUNDLE;

TEST(HostProgram, AnswersWrongUseWithOneLine) {
  const std::string wrong[] = {
      "",
      "--foo",
      "--out",
      "--block 0",
      "--block random:x",
      "--rate 44,1",
      "--seconds nan",
      "--midi 1:07",
      "--set Gain",
      "--set Gain=1.5",
      kGain + " --list --set Loudness=1",
      kGain + " --list --set '#2=1'",
  };
  for (const std::string& arguments : wrong) {
    const Result result = RunHost(arguments);
    EXPECT_EQ(result.code, 2) << arguments;
    // The first newline has to be the last character, so a second line of output would fail here.
    EXPECT_EQ(result.text.find('\n'), result.text.size() - 1) << result.text;
  }
  EXPECT_EQ(RunHost("--list --plugin /no/such/library.so").code, 1);
}

TEST(HostProgram, RendersListsAndKeepsStates) {
  const std::filesystem::path folder = testing::TempDir();
  const std::string state = folder / "gain.state";
  const std::string wav = folder / "gain.wav";
  // In a language with a decimal comma, as desktop hosts run.
  const std::string german = "LC_ALL=de_DE.UTF-8";
  // The state is saved with one build of the plugin and loaded into the other, the bundle, so it
  // must not depend on which of them wrote it.
  const Result first = RunHost(kGain + " --set Gain=0.25 --state-out " + state, german);
  ASSERT_EQ(first.code, 0) << first.text;
  // The quotes round #1=1 keep the shell from taking it as a comment.
  const Result second =
      RunHost(kBundle + " --state-in " + state +
                  " --in impulse --seconds 0.5 --rate 48000 --block random:3 --out " + wav +
                  " --midi 0.1:B00740 --set '#1=1' --list",
              german);
  ASSERT_EQ(second.code, 0) << second.text;
  // The controller's value 0x40 is 64, and 64 / 127 gives 0.5039.
  EXPECT_NE(second.text.find("0  Gain    0.5039"), std::string::npos) << second.text;
  EXPECT_NE(second.text.find("1  Invert  1.0000  on"), std::string::npos) << second.text;

  const Sound sound = ReadAll(ReadWav(wav));
  EXPECT_EQ(sound.rate, 48000);
  // Half a second at 48000 frames a second, although blocks of random size don't add up to it by
  // themselves.
  EXPECT_EQ(sound.Frames(), 24000u);
  // Frame 0 comes before the controller at 0.1 s, so it still has the gain from the state, with
  // its sign turned by Invert.
  EXPECT_EQ(sound.channels[0][0], -0.5f);
}

}  // namespace
}  // namespace host
