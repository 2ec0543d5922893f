// The library's own life in a host's process.
#include <gtest/gtest.h>
#include <malloc.h>

#include <cstdlib>
#include <filesystem>

#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "library/module_link.h"
#include "support/empty_home.h"

namespace {

std::ptrdiff_t CountThreads() {
  const std::filesystem::directory_iterator tasks("/proc/self/task");
  return std::distance(begin(tasks), end(tasks));
}

TEST(Library, StartsAndEndsAsOftenAsAHostLikes) {
  const EmptyHome home;
  const auto threads = CountThreads();
  std::size_t used = 0;
  for (int i = 0; i < 1000; ++i) {
    if (i % 2) {
      host::Vst2Plugin plugin(LIBRARY);
    } else {
      host::Vst3Plugin plugin(BUNDLE);
    }
    if (i == 100) used = mallinfo2().uordblks;
  }
  EXPECT_EQ(CountThreads(), threads);
  // What the heap keeps at hand counts as used. AddressSanitizer finds smaller leaks.
  EXPECT_LT(mallinfo2().uordblks, used + 900 * 250);
}

/// Both kinds share the library; closing the last of one kind must not end it for the other.
TEST(Library, ServesBothInterfacesInAPlainProgram) {
  const EmptyHome home;
  EXPECT_EQ(std::system(TWO_KINDS " " LIBRARY), 0);
}

TEST(Library, ServesModulesThatLoadIt) {
  const EmptyHome home;
  const YDynamicLibrary library(LIBRARY);
  YEventArguments arguments;
  EXPECT_EQ(library.CallService("YRegisterAllPlugins", arguments), 0);
  EXPECT_EQ(library.CallService("NoSuchService", arguments), -1);
  // It goes on serving hosts.
  EXPECT_EQ(host::Vst2Plugin(LIBRARY).Parameters()[0].text, "0.00 dB");
}

}  // namespace
