/*
 * Checks that a module starts with its first YModuleReference and ends with its last, and how
 * services, documentation and foreign libraries are reached. Two subsystems registered as globals
 * take part in each start and end; one counts them and offers a service.
 */
#include "core/module.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <thread>
#include <vector>

#include "core/module_link.h"
#include "support/printers.h"
#include "support/temp_folder.h"

namespace {

// Not atomic: the threads below read running while they hold a reference, when the module neither
// starts nor ends.
int started = 0;
int running = 0;
// Throws an int, which no handler for std::exception catches. The counts below must come out right
// in spite of it.
const YSubsystem rude([](YModule&) { throw 1; }, [] { throw 2; });
const YSubsystem counting(
    [](YModule& module) {
      ++started;
      ++running;
      module.AddService(
          "YCount", [](YModule&, YEventArguments& arguments) { return arguments[0].value + 1; });
    },
    [] { --running; });

TEST(ModuleThreads, RunsWhileSomebodyUsesIt) {
  EXPECT_EQ(YModule::GetInstance(), nullptr);
  // Other tests may have started the module before. From here each round adds one start, since the
  // second reference finds it running.
  started = 0;
  for (int round = 1; round <= 1000; ++round) {
    const YModuleReference first;
    EXPECT_EQ(started, round);
    const YModuleReference second;
    EXPECT_EQ(running, 1);
  }
  EXPECT_EQ(running, 0);
  EXPECT_EQ(YModule::GetInstance(), nullptr);

  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int round = 0; round < 200; ++round) {
        const YModuleReference reference;
        EXPECT_EQ(running, 1);
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(running, 0);
}

TEST(Module, FindsServices) {
  const YModuleReference reference;
  YModule& module = *YModule::GetInstance();
  YEventArguments arguments{{41, 0, 0, 0}};
  // Case doesn't matter: "ycount" finds "YCount", which gives 41 + 1. A longer name that merely
  // begins alike is unknown and gives -1.
  EXPECT_EQ(module.FindService("ycount", arguments), 42);
  EXPECT_EQ(module.FindService("yregisterallplugins", arguments), 0);
  EXPECT_EQ(module.FindService("YCounter", arguments), -1);
}

TEST(Module, ReadsDocumentation) {
  const TempFolder folder;
  setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
  EXPECT_EQ(YModule::GetOwnDataPath(), folder / "Kestova/base_tests");
  EXPECT_EQ(YModule::LoadDocumentation("Help"), "");
  // create_directory makes just the last folder, so its parent has to exist by now.
  std::filesystem::create_directory(folder.Path() / "Kestova/Data/DocEffects");
  folder.Write("Kestova/Data/DocEffects/Help.txt", "<b>Wide</b>");
  EXPECT_EQ(YModule::LoadDocumentation("Help"), "<b>Wide</b>");
  // The variable holds for the whole process and would lead later tests to this folder.
  unsetenv("XDG_DATA_HOME");
}

TEST(Module, TellsWhyALibraryHasNoServices) {
  YEventArguments arguments;
  EXPECT_EQ(MessageOf([&] { YDynamicLibrary("/nowhere.so").CallService("x", arguments); }),
            "Dynamic link library has not been loaded.");
  // The C library's mathematics part can be loaded but offers no services, so the message differs.
  EXPECT_EQ(MessageOf([&] { YDynamicLibrary("libm.so.6").CallService("x", arguments); }),
            "The library does not support Kestova service access.");
}

}  // namespace
