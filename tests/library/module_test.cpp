/*
 * Checks how long the module lives and what it offers: services, documentation and resources. The
 * first YModuleReference starts the subsystems registered in a table and the end of the last one
 * stops them, which the tests observe through the shared variables started and worker. A test that
 * registers other subsystems or another lock has to put the usual ones back, because the state
 * belongs to the whole process.
 */
#include "library/module.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "core/event.h"
#include "core/thread.h"
#include "library/built_in_resources.h"
#include "library/module_link.h"
#include "support/printers.h"
#include "support/reports.h"
#include "support/temp_folder.h"

namespace {

int started = 0;
// Set by the start function of the subsystem and reset by its stop function, so it's empty
// whenever no module is running.
std::unique_ptr<YThread> worker;

class Worker : public YThread {
 public:
  // Ends the thread while the object is still a Worker; in the destructor of the base, Thread
  // would no longer be the override below.
  ~Worker() override { Stop(); }

 private:
  uint32_t Thread() override {
    while (!IsTerminationRequested()) signal.Wait(1000);
    return 0;
  }
};

constexpr YSubsystem kSubsystems[] = {
    {[](YModule& module) {
       ++started;
       worker = std::make_unique<Worker>();
       worker->Resume();
       module.AddService(
           "YCount", [](YModule&, YEventArguments& arguments) { return arguments[0].value + 1; });
     },
     [] { worker.reset(); }}};
// Initializing this variable registers the table before main runs, and so before a test can create
// a reference. The comma operator supplies the value.
[[maybe_unused]] const bool known = (YModule::SetSubsystems(kSubsystems), true);

// Linux lists each thread of the process as one directory there.
size_t CountThreads() {
  const std::filesystem::directory_iterator tasks("/proc/self/task");
  return static_cast<size_t>(std::distance(begin(tasks), end(tasks)));
}

TEST(ModuleThreads, StartsAnewAsOftenAsHostsLike) {
  EXPECT_EQ(YModule::GetInstance(), nullptr);
  { const YModuleReference first; }
  // Measured after one complete start and end, so that what is allocated just once doesn't count
  // as a leak.
  const size_t threads = CountThreads();
  const size_t memory = mallinfo2().uordblks;
  started = 0;
  for (int round = 1; round <= 1000; ++round) {
    const YModuleReference vst2;
    // A second reference while the first exists must not start anything, so started grows by one
    // per round.
    const YModuleReference vst3;
    ASSERT_EQ(started, round);
    ASSERT_TRUE(worker);
  }
  EXPECT_FALSE(worker);
  EXPECT_EQ(YModule::GetInstance(), nullptr);
  EXPECT_EQ(CountThreads(), threads);
  // Allows 1000 bytes for 1000 rounds, so even 16 bytes lost in each would be noticed.
  EXPECT_LE(mallinfo2().uordblks, memory + 1000);
}

TEST(ModuleThreads, ShareOneModule) {
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([] {
      for (int round = 0; round < 100; ++round) {
        // The module may end and start again between any two rounds, but as long as a thread holds
        // a reference, the worker must exist.
        const YModuleReference reference;
        EXPECT_TRUE(worker);
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_FALSE(worker);
}

TEST(Module, StartsAndEndsInOrder) {
  // Static, so that the lambdas below can use it without capturing anything.
  static std::string log;
  // The middle one throws both when starting and when ending, and the others must still run.
  // Ending goes in reverse order.
  static constexpr YSubsystem kOrdered[] = {
      {[](YModule&) { log += "fonts "; }, [] { log += "/fonts "; }},
      {[](YModule&) { throw 1; }, [] { throw 2; }},
      {[](YModule& module) {
         // A reference taken while the module is starting must neither block nor start a second
         // one; GetInstance already gives the module being started.
         const YModuleReference meanwhile;
         log += YModule::GetInstance() == &module ? "styles " : "another module ";
       },
       [] {
         const YModuleReference meanwhile;
         log += "/styles ";
       }}};
  YModule::SetSubsystems(kOrdered);
  const ExpectedReport start("YModule::StartSubsystems"), stop("YModule::StopSubsystems");
  { const YModuleReference reference; }
  { const YModuleReference reference; }
  // The other tests count on the worker and its service.
  YModule::SetSubsystems(kSubsystems);
  EXPECT_EQ(log, "fonts styles /styles /fonts fonts styles /styles /fonts ");
  EXPECT_EQ(YModule::GetInstance(), nullptr);
}

TEST(Module, TakesTheLockOfTheModuleThatLoadsIt) {
  YSynchronizer& own = YEventLockGuard::GetLock();
  YLock loaders;
  {
    // Whoever holds the old lock gives back that one.
    const YEventLockGuard guard;
    const YLibraryInitBlock block{&YMemoryFunctions::shared, &loaders, "Effect", 6, 1};
    EXPECT_TRUE(YInitializeForLoader(block));
    // A second call for the same loader gives the module that already runs.
    EXPECT_EQ(YInitializeForLoader(block), YModule::GetInstance());
    EXPECT_EQ(&YEventLockGuard::GetLock(), &loaders);
  }
  // Tried from another thread, because success on this one would prove nothing if the holder may
  // enter the lock again.
  std::thread([&] { EXPECT_TRUE(YTryLocker(own)); }).join();
  { const YModuleReference plugin; }
  // The loader's own hold keeps the module alive after the last reference; it ends with the unload
  // call.
  EXPECT_TRUE(YModule::GetInstance());
  YOnLibraryUnload();
  EXPECT_FALSE(YModule::GetInstance());
  // The lock of the loader is a local variable, so it must not stay registered beyond this test.
  YEventLockGuard::SetLock(own);
}

TEST(Module, FindsServices) {
  const YModuleReference reference;
  YModule& module = *YModule::GetInstance();
  YEventArguments arguments{{41, 0, 0, 0}};
  // The name is found without regard to case, and the service adds one to 41. A name that merely
  // begins like a known one isn't found and gives -1.
  EXPECT_EQ(module.FindService("ycount", arguments), 42);
  EXPECT_EQ(module.FindService("yregisterallplugins", arguments), 0);
  EXPECT_EQ(module.FindService("YCounter", arguments), -1);
}

TEST(Module, ReadsDocumentation) {
  const TempFolder folder;
  setenv("XDG_DATA_HOME", folder.Path().c_str(), 1);
  EXPECT_EQ(YModule::GetOwnDataPath(), folder / "Kestova/library_tests");
  // Missing documentation is an empty text and no error.
  EXPECT_EQ(YModule::LoadDocumentation("Help"), "");
  // Creates just the last level, so Kestova/Data has to exist when this line is reached.
  std::filesystem::create_directory(folder.Path() / "Kestova/Data/DocEffects");
  folder.Write("Kestova/Data/DocEffects/Help.txt", "<b>Wide</b>");
  EXPECT_EQ(YModule::LoadDocumentation("Help"), "<b>Wide</b>");
  unsetenv("XDG_DATA_HOME");
}

TEST(Module, BringsResourcesAlong) {
  YResourceArchive resources;
  YLoadGlobalResources(resources);
  YXMLItem presets;
  EXPECT_TRUE(presets.LoadFromStream(resources.Find("YPresets").GetContents()));
  EXPECT_EQ(presets.GetName(), "presets");

  // A build without resources of its own reads them from a file beside it.
  const std::filesystem::path beside = YModule::GetPath().ToStdString() + ".yrf";
  const auto archive = YGetBuiltInResources();
  std::ofstream(beside, std::ios::binary)
      .write(reinterpret_cast<const char*>(archive.data()),
             static_cast<std::streamsize>(archive.size()));
  YResourceArchive others;
  // The empty second argument stands in for a build without resources, so the entries must come
  // from the file written above.
  YLoadGlobalResources(others, {});
  std::filesystem::remove(beside);
  EXPECT_EQ(others.GetEntries().Count(), resources.GetEntries().Count());
  YLoadGlobalResources(others, {});  // and does without when there is none
}

TEST(Module, TellsWhyALibraryHasNoServices) {
  YEventArguments arguments;
  EXPECT_EQ(MessageOf([&] { YDynamicLibrary("/nowhere.so").CallService("x", arguments); }),
            "Dynamic link library has not been loaded.");
  // The math library loads but has no entry for services, which must be told apart from a library
  // that didn't load.
  EXPECT_EQ(MessageOf([&] { YDynamicLibrary("libm.so.6").CallService("x", arguments); }),
            "The library does not support Kestova service access.");
}

}  // namespace
