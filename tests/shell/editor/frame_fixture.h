/*
 * Builds a plug-in with an open editor on a simulated desktop and gives tests the means to use it
 * like a person would. Controls are looked up by their identifiers, clicks and keys go in through
 * the desktop, and Run lets the editor act on them. Time moves on only when a test advances the
 * desktop. Menus adds the way through the main menu, whose commands are told apart by the values
 * of their rows.
 */
#pragma once

#include <algorithm>
#include <vector>

#include "gui/controls/menu.h"
#include "gui/markup/stml.h"
#include "gui/window/test_windows.h"
#include "plugin/test_host.h"
#include "shell/editor/kestova_editor.h"
#include "shell/shell_fixture.h"

/// The editor of a plug-in, used on a desktop without a display.
class Frame : public testing::Test {
 protected:
  struct Host : TestHost {
    using TestHost::TestHost;
    void SendBypassAutomation(bool on) override { bypasses.push_back(on); }
    std::vector<bool> bypasses;
  };

  Frame() {
    windows.style->icon = YBitmap({16, 16});
    windows.services->makeRichText = [](const YString& markup, bool singleLine) {
      return std::unique_ptr<YContentObject>(std::make_unique<YSTML>(markup, singleLine));
    };
    plugin.makeEditor = [this] { return YKestovaEditor::Make(plugin); };
    EXPECT_TRUE(plugin.ShowEditor(windows.desktop->AddHostWindow({0, 0, 1000, 900})));
    windows.desktop->Run();
  }
  // Runs before the members are destroyed, so the editor goes while its desktop, plug-in and host
  // still exist.
  ~Frame() override { plugin.DestroyEditor(); }

  YAudioPlugin::YEditor& Root() { return static_cast<YEditorWindow&>(*plugin.editor).GetRoot(); }
  // The name has to exist, because the result of the search is dereferenced unchecked. The same
  // holds for Find.
  YCaptionButton& Caption(const YString& name) {
    return **std::ranges::find(Root().ownedObjects, name,
                               [](const auto& button) { return button->identifier; });
  }
  static YControl& Find(YControl& parent, const YString& name) {
    return **std::ranges::find(parent.children, name,
                               [](const auto& child) { return child->identifier; });
  }
  // The cast is unchecked, so the caller has to name the control's real class.
  template <class Control>
  Control& InRow(const YString& name) {
    return static_cast<Control&>(Find(Find(Root(), "container"), name));
  }

  /// The point counts from the control's top left corner.
  void Click(const YControl& control, YPoint point = {5, 5}) {
    ClickLater(control, point);
    windows.desktop->Run();
  }
  void ClickLater(const YControl& control, YPoint point = {5, 5}) {
    // Turns a point within the control into one on the desktop: the window's position plus the
    // control's position in that window.
    point += control.rootWindow->GetPositionInParent() + control.GetAbsolutePosition();
    windows.desktop->Click({point.x, point.y});
  }

  TestWindows windows{{1280, 1000}};
  Plugin plugin;
  Host host{plugin};
};

/// The same with the menu behind "Settings".
class Menus : public Frame {
 protected:
  /// Opens the main menu and takes the row with that value.
  void Choose(int64_t value) {
    // The menu that this opens is the newest window, hence back() below.
    Caption("settings").Click(false);
    auto& menu = static_cast<YMenu&>(*YWindows::GetInstance()->windows.back());
    int32_t row = 0;
    while (menu.GetMenuItem(row).value != value) ++row;
    menu.SelectIndex(row);
    windows.desktop->PressKey(kEnter);
    windows.desktop->ReleaseKey(kEnter);
    windows.desktop->Run();
  }
  /// The window opened last that is still there.
  YControl* FindWindow(const YString& name) {
    const auto& all = YWindows::GetInstance()->windows;
    const auto found = std::ranges::find(all, name, &YControl::identifier);
    return found == all.end() ? nullptr : *found;
  }

  static constexpr int kEnter = 13;
};
