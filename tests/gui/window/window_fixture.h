/*
 * Puts a window with two coloured child controls on a test desktop and has those controls append
 * their events to one shared text. The fixture's constructor shows the window, runs the desktop
 * and then empties the text, so a test starts without the events of opening. Tests queue input on
 * the desktop; Take runs it and hands back what the controls wrote.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>

#include "gui/draw/drawer.h"
#include "gui/window/test_windows.h"
#include "gui/window/window_state.h"

/// A control of one colour that writes down what happens to it.
struct Box : YControl {
  Box(YControl* parent, const YString& name, const YRect& rect, uint32_t rgb, std::string& events)
      : YControl(parent, name), color(YColor::FromRGB(rgb)), log(events) {
    x = rect.left;
    y = rect.top;
    width = rect.Width();
    height = rect.Height();
    autoDetectMinimalSize = false;
  }

  void PaintContent(YDrawer& drawer) override {
    ++paints;
    drawer.FillRectangle(YRect::OfSize(GetEffectiveSize()), color, YColorOp::Copy);
  }
  // Writes its note before the base class acts. A double click or a character returns from here
  // and never reaches the base.
  bool HandleEvent(const YSystemEvent& event) override {
    switch (event.kind) {
      case YSystemEvent::LeftButtonDown:
        Note("down");
        break;
      case YSystemEvent::LeftButtonUp:
        Note("up");
        break;
      case YSystemEvent::LeftDoubleClick:
        Note("double");
        return takesDoubleClicks;
      case YSystemEvent::MouseWheel:
        Note("wheel");
        break;
      case YSystemEvent::FocusGot:
        Note("focus");
        break;
      case YSystemEvent::FocusLost:
        Note("blur");
        break;
      case YSystemEvent::Character:
        Note(YString::FromCharacter(event.character).ToStdString().c_str());
        return true;
      default:
        break;
    }
    return YControl::HandleEvent(event);
  }
  void OnMouseEnter() override {
    YControl::OnMouseEnter();
    ++enters;
  }
  void OnMouseLeave() override {
    YControl::OnMouseLeave();
    ++leaves;
  }
  void OnClick(const YOnClickParams&) { Note("click"); }
  // One line per event, such as "red down", so comparing the text checks order and number too.
  void Note(const char* what) { log += identifier.ToStdString() + " " + what + "\n"; }

  YColor color;
  // Refers to text owned elsewhere, which has to outlive the control.
  std::string& log;
  bool takesDoubleClicks = false;
  int paints = 0;
  int enters = 0;
  int leaves = 0;
};

struct TestWindow : YControl {
  explicit TestWindow(YControl* owner = nullptr, YPoint position = {100, 100},
                      YPoint size = {200, 100}, const YString& name = "Test")
      : YControl(nullptr, name) {
    InitializeWindow(owner, "Title", size, position);
    moveToScreenCenter = autoDetectMinimalSize = false;
  }
};

/// A blue window at (100, 100) with a red and a green control, open and active.
class WindowTest : public testing::Test {
 protected:
  WindowTest() {
    windows.style->color = YColor::FromRGB(0x0000FF);
    window.ShowModeless();
    windows.desktop->Run();
    log.clear();
  }
  /// What has been written down since the last call.
  std::string Take() {
    windows.desktop->Run();
    return std::exchange(log, {});
  }

  // Members go in reverse order: the window with its boxes first, then the text they write to,
  // then the desktop.
  TestWindows windows;
  std::string log;
  TestWindow window;
  // With the window at (100, 100), a click at (120, 120) on the desktop lands at (20, 20) inside
  // it, on red.
  Box& red = window.AddChild<Box>("red", YRect{10, 10, 49, 49}, 0xFF0000u, log);
  Box& green = window.AddChild<Box>("green", YRect{60, 10, 99, 49}, 0x00FF00u, log);
};
