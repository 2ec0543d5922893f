#pragma once

#include <gtest/gtest.h>

#include <string>

#include "gui/draw/image_file.h"
#include "gui/markup/stml.h"
#include "gui/style/skin.h"
#include "gui/window/test_windows.h"

/// A window in one of the skins, at (0, 0), without a title.
class SkinnedWindow {
 public:
  /// The size is the one for the factor 1.
  explicit SkinnedWindow(YPoint size, const YString& skin = "Default", int32_t factor = 1)
      : windows({size.x * factor, size.y * factor}) {
    windows.services->makeRichText = [](const YString& markup, bool singleLine) {
      return std::unique_ptr<YContentObject>(std::make_unique<YSTML>(markup, singleLine));
    };
    Skin(skin).Resize(factor).LoadInto(style);
    window.SetStyle(&style);
    window.InitializeWindow(nullptr, {}, size);
    window.SetCaptionType(YCaptionType::None);
    window.moveToScreenCenter = false;
  }
  void Show() {
    window.ShowModeless();
    windows.desktop->Run();
  }
  /// What is on the screen.
  YBitmap GetPicture() {
    windows.desktop->Run();
    const plat::Image screen = windows.desktop->GetScreen();
    YBitmap picture({screen.size.w, screen.size.h}, true);
    for (int32_t i = 0; i < screen.size.w * screen.size.h; ++i) {
      picture.Pixels()[i] = YColor::FromRGB(screen.pixels[i]);
    }
    return picture;
  }
  /// Keeps a picture in the build folder, for whoever changes how something looks.
  void Save(const std::string& name) {
    YStdFileStream file(YString::FromUTF8(PICTURES "/" + name + ".png"), YOpenWrite | YOpenCreate);
    SavePNG(GetPicture(), file);
  }

  TestWindows windows;
  YTexturedStyle style;
  YControl window{nullptr, "window"};
};
