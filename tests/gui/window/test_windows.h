#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <utility>
#include <vector>

#include "gui/window/bitmap_renderer.h"
#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/plain_style.h"
#include "gui/window/windows.h"
#include "platform/desktop/memory_desktop.h"
#include "support/empty_home.h"
#include "values/value.h"

/// What windows ask the rooms above for, answered by the test.
struct TestServices : YWindowServices {
  bool AskQuestion(const YContentDataRef&, YControl*) override {
    ++questions;
    return answer;
  }
  void ShowError(const YString& message, YControl*) override {
    ADD_FAILURE() << message.ToStdString();
  }
  void ShowHelp(YHelpRequest, YControl& control) override { helped = &control; }
  void LoadChildren(YControl&, const YXMLItem&, bool) override {}
  std::unique_ptr<YValue> LoadValue(const YXMLItem&) override { return nullptr; }
  std::unique_ptr<YContentObject> MakeRichText(const YString& markup, bool singleLine) override {
    return makeRichText ? makeRichText(markup, singleLine) : nullptr;
  }
  std::unique_ptr<YStyle> MakeDefaultStyle() override { return nullptr; }

  int questions = 0;
  bool answer = true;
  YControl* helped = nullptr;
  std::unique_ptr<YContentObject> (*makeRichText)(const YString& markup, bool singleLine) = nullptr;
};

/// Windows without a display, for the life of a test: `desktop` is the user and the screen, and the
/// style is made of numbers. Nothing of the user's own data is touched.
struct TestWindows {
  explicit TestWindows(YPoint screen = {800, 600}) {
    auto ownStyle = std::make_unique<PlainStyle>();
    ownStyle->SetRenderer(std::make_unique<YRenderer_YBitmap>());
    style = ownStyle.get();
    auto ownServices = std::make_unique<TestServices>();
    services = ownServices.get();
    auto ownDesktop = std::make_unique<plat::MemoryDesktop>(plat::Size{screen.x, screen.y});
    desktop = ownDesktop.get();
    YWindows::CreateGlobalInstance(std::move(ownServices), std::move(ownStyle),
                                   std::move(ownDesktop));
  }
  ~TestWindows() { YWindows::DestroyGlobalInstance(); }
  TestWindows(const TestWindows&) = delete;
  TestWindows& operator=(const TestWindows&) = delete;

  /// The colour at a place of the screen, as 0xRRGGBB.
  uint32_t GetPixel(YPoint point) const {
    const plat::Image screen = desktop->GetScreen();
    return screen.pixels[point.y * screen.size.w + point.x] & 0xFFFFFF;
  }

  EmptyHome home;
  PlainStyle* style;
  TestServices* services;
  plat::MemoryDesktop* desktop;
};
