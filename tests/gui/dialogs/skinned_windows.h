#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "gui/dialogs/standard_services.h"
#include "gui/draw/image_file.h"
#include "gui/style/skin.h"
#include "gui/window/test_windows.h"
#include "io/files/file_stream.h"

/// Windows in one of the skins, on a screen in memory.
struct SkinnedWindows {
  explicit SkinnedWindows(
      const YString& skin, double factor = 1, plat::Size screen = {1280, 800},
      std::unique_ptr<YWindowServices> services = std::make_unique<YStandardServices>()) {
    auto style = std::make_unique<YTexturedStyle>();
    Skin(skin).Resize(factor).LoadInto(*style);
    auto ownDesktop = std::make_unique<plat::MemoryDesktop>(screen);
    desktop = ownDesktop.get();
    YWindows::CreateGlobalInstance(std::move(services), std::move(style), std::move(ownDesktop));
  }
  ~SkinnedWindows() { YWindows::DestroyGlobalInstance(); }
  SkinnedWindows(const SkinnedWindows&) = delete;
  SkinnedWindows& operator=(const SkinnedWindows&) = delete;

  /// Delivers what the user does, and all that follows from it.
  static void Run() { YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages(); }
  void PressKey(int key) const {
    desktop->PressKey(key);
    desktop->ReleaseKey(key);
    Run();
  }
  /// The window on top: a question, or a message.
  static YControl& GetTop() {
    return *YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow();
  }
  /// A control by the names on the way to it.
  template <class Control = YControl>
  static Control& Find(YControl& parent, const YString& path) {
    YControl* control = &parent;
    YStringList names;
    path.Split('/', names);
    for (const YString& name : names) {
      control = std::ranges::find(control->children, name, [](const auto& child) {
                  return child->identifier;
                })->get();
    }
    return static_cast<Control&>(*control);
  }

  EmptyHome home;
  plat::MemoryDesktop* desktop;
};

/// Writes a picture into the build folder, for whoever wants to see what a test has drawn.
inline void Keep(const YBitmap& picture, const std::string& name) {
  YStdFileStream file(YString::FromUTF8(PICTURES "/" + name + ".png"), YOpenWrite | YOpenCreate);
  SavePNG(picture, file);
}

/// The same with all that stands on the screen.
inline void KeepScreen(plat::MemoryDesktop& desktop, const std::string& name) {
  const plat::Image screen = desktop.GetScreen();
  YBitmap picture({screen.size.w, screen.size.h});
  for (int32_t y = 0; y < screen.size.h; ++y) {
    for (int32_t x = 0; x < screen.size.w; ++x) {
      picture.Row(y)[x] = YColor::FromRGB(screen.pixels[y * screen.size.w + x]);
    }
  }
  Keep(picture, name);
}

/// Runs something that waits for the user, and cancels its window once there is a picture of it.
template <class Run>
void KeepWindow(plat::MemoryDesktop& desktop, const std::string& name, Run run) {
  desktop.Then([&] {
    desktop.Advance(100);
    KeepScreen(desktop, name);
    YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow()->CancelWindow();
  });
  run();
}
