// The library's own life in a host's process.
#include <gtest/gtest.h>
#include <malloc.h>

#include <cstdlib>
#include <filesystem>
#include <set>

#include "gui/forms/form_services.h"
#include "gui/window/control.h"
#include "gui/window/style.h"
#include "gui/window/windows.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "library/module_link.h"
#include "platform/desktop/memory_desktop.h"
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

const YControl& Find(const YControl& parent, const YString& name) {
  return **std::ranges::find(parent.children, name,
                             [](const auto& child) { return child->identifier; });
}

/// Here is no display but that of the module that loads it.
TEST(Library, SharesTheWindowsOfModulesThatLoadIt) {
  const EmptyHome home;
  for (int i = 0; i < 2; ++i) {  // the library stays, and the windows of its loader don't
    auto ownDesktop = std::make_unique<plat::MemoryDesktop>(plat::Size{1280, 800});
    plat::MemoryDesktop& desktop = *ownDesktop;
    YWindows::CreateGlobalInstance(std::make_unique<YFormServices>(), nullptr,
                                   std::move(ownDesktop));
    const std::vector<YControl*>& windows = YWindows::GetInstance()->windows;
    {
      const YDynamicLibrary library(LIBRARY);
      YWindowsModule::DLLLoaded(library);
      host::Vst2Plugin plugin(LIBRARY);
      const plat::NativeWindow window = desktop.AddHostWindow({0, 0, 1280, 800});
      plugin.Dispatch(Vst2::Opcode::kEditorOpen, 0, 0, reinterpret_cast<void*>(window));
      EXPECT_EQ(windows.size(), 1u);
      plugin.Dispatch(Vst2::Opcode::kEditorIdle);
      const plat::Image screen = desktop.GetScreen();
      const std::span pixels(screen.pixels, size_t{1280} * 800);
      EXPECT_GT(std::set(pixels.begin(), pixels.end()).size(), 100u) << "it paints nothing";
      // The loader's loop delivers the click, and what the library posts for it.
      const YPoint morph = Find(Find(*windows[0], "container"), "Morph").GetAbsolutePosition();
      desktop.Click({morph.x + 5, morph.y + 5});
      YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
      EXPECT_EQ(windows.size(), 2u) << "no window opens";
      plugin.Dispatch(Vst2::Opcode::kEditorClose);
    }
    EXPECT_TRUE(windows.empty());
    YWindows::DestroyGlobalInstance();
  }
}

}  // namespace
