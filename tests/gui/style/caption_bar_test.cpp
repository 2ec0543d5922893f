/*
 * Checks the bar of buttons that a style puts into captions: which buttons it holds, what clicks
 * on them do and how it follows changes of control and style. The fixture shows one window with
 * one panel on a desktop in memory. Clicks are fed to that desktop, and its Run lets them take
 * effect before a test looks at the outcome. The tests find the bar as a child with the identifier
 * "CaptionPanel" or ask the style for the button that stands for a YCaptionButton.
 */
#include <gtest/gtest.h>

#include "gui/controls/button.h"
#include "gui/style/skin.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/test_windows.h"

namespace {
/// A window in the style "Silver" with a panel that can be collapsed, muted and played alone.
class CaptionBarTest : public testing::Test {
 protected:
  CaptionBarTest() {
    auto ownStyle = std::make_unique<YTexturedStyle>();
    // The plain pointers are taken before the objects are moved into the global instance, which
    // holds them until the destructor ends it.
    style = ownStyle.get();
    Skin().LoadInto(*style);
    auto ownDesktop = std::make_unique<plat::MemoryDesktop>(plat::Size{800, 600});
    desktop = ownDesktop.get();
    auto ownServices = std::make_unique<TestServices>();
    services = ownServices.get();
    YWindows::CreateGlobalInstance(std::move(ownServices), std::move(ownStyle),
                                   std::move(ownDesktop));

    window = std::make_unique<YControl>(nullptr, YString("window"));
    window->InitializeWindow(nullptr, "Title", {300, 200}, {100, 100});
    // Keeps the window at {100, 100}, which Click and MovesTheWindow count on.
    window->moveToScreenCenter = false;
    window->help = "Helps.";
    panel = &window->AddChild<YPanel>("panel", true);
    panel->SetCaption("Bass", YCaptionType::Normal);
    panel->collapsable = true;
    panel->minClientWidth = 200;
    panel->minClientHeight = 50;
    window->SetClientControl(panel);
    solo = &panel->AddOwnedObject(
        std::make_unique<YCaptionButton>(YString("solo"), YContentDataRef::FromText("S")));
    mute = &panel->AddOwnedObject(
        std::make_unique<YCaptionButton>(YString("mute"), YContentDataRef::FromText("M"), muted));
    window->ShowModeless();
    desktop->Run();
  }
  ~CaptionBarTest() override {
    // The window goes first, while the window system that shows it still exists.
    window.reset();
    YWindows::DestroyGlobalInstance();
  }

  /// The buttons in a caption, from the left.
  static std::string GetButtons(const YControl& control) {
    // The map sorts the names by their x, whatever the order of the children. A hidden bar counts
    // as none and gives an empty text.
    std::map<int32_t, std::string> shown;
    for (const auto& child : control.children) {
      if (child->identifier != "CaptionPanel" || !child->visible) continue;
      for (const auto& button : child->children) {
        if (button->visible) shown[button->x] = button->identifier.ToStdString() + " ";
      }
    }
    std::string names;
    for (const auto& [x, name] : shown) names += name;
    return names;
  }
  void Click(const YControl& control, plat::Held button = plat::Left) {
    // The place is 5 pixels inside the control. Adding 100 turns window coordinates into desktop
    // ones, so this works only while the window stands where the constructor put it.
    const YPoint place = control.GetAbsolutePosition() + YPoint{5, 5};
    desktop->Click({100 + place.x, 100 + place.y}, button);
    desktop->Run();
  }

  EmptyHome home;
  YTexturedStyle* style;
  TestServices* services;
  plat::MemoryDesktop* desktop;
  std::unique_ptr<YControl> window;
  YPanel* panel;
  YCaptionButton* solo;
  YCaptionButton* mute;
  bool muted = false;
};

TEST_F(CaptionBarTest, HoldsWhatTheControlWants) {
  EXPECT_EQ(GetButtons(*window), "Help Minimize Close ");
  EXPECT_EQ(GetButtons(*panel), "Button0 Button1 Collapse ");

  panel->useParentHelp = true;
  panel->collapsable = false;
  solo->visible = false;
  window->Refresh();
  // The number belongs to the place among the owned buttons: mute stays Button1 though solo is
  // hidden.
  EXPECT_EQ(GetButtons(*panel), "Button1 ");

  panel->SetCaptionType(YCaptionType::None);
  EXPECT_EQ(GetButtons(*panel), "");
  panel->SetCaptionType(YCaptionType::Normal);
  // From here on solo and mute point to deleted objects.
  panel->DeleteOwnedObjects();
  panel->Refresh();
  EXPECT_EQ(GetButtons(*panel), "");
}

TEST_F(CaptionBarTest, LeavesTheWindowOfTheHostOnTheScreen) {
  YControl other(nullptr, YString("other"));
  other.InitializeWindow(nullptr, "Other", {300, 200}, {100, 100});
  other.SetOwner(window.get());
  other.Show();
  EXPECT_EQ(GetButtons(other), "Minimize Close ");
  // An owned window loses its Minimize button once its owner is anchored, and Refresh brings its
  // bar up to date.
  window->anchored = true;
  other.Refresh();
  EXPECT_EQ(GetButtons(other), "Close ");
}

TEST_F(CaptionBarTest, ButtonsDoWhatTheySay) {
  Click(*style->GetCaptionButton(*panel, *mute));
  EXPECT_TRUE(muted);
  Click(*style->GetCaptionButton(*panel, *mute));
  EXPECT_FALSE(muted);

  // With the right button only those that are no switches.
  struct Owner : YEventTarget {
    void On(const YOnItemParams<YCaptionButton*>& click) { clicked.push_back(click.item); }
    std::vector<YCaptionButton*> clicked;
  } owner;
  for (YCaptionButton* const button : {mute, solo}) {
    button->OnClick.AddHandler<&Owner::On>(owner);
    Click(*style->GetCaptionButton(*panel, *button), plat::Right);
  }
  // The switch mute is clicked first, so an event from it would stand ahead of solo.
  EXPECT_EQ(owner.clicked, std::vector{solo});

  const auto find = [&](const YControl& control, const YString& name) -> YControl& {
    // Both the bar and the button must exist, as the results are dereferenced at once.
    const YControl& bar =
        **std::ranges::find(control.children, YString("CaptionPanel"), &YControl::identifier);
    return **std::ranges::find(bar.children, name, &YControl::identifier);
  };
  Click(find(*panel, "Collapse"));
  EXPECT_TRUE(panel->collapsed);
  Click(find(*window, "Help"));
  EXPECT_EQ(services->helped, window.get());
  // Close comes last because it hides the window that the other clicks need.
  Click(find(*window, "Close"));
  EXPECT_FALSE(window->IsVisibleOnScreen());
}

TEST_F(CaptionBarTest, MovesTheWindow) {
  // The press lands in the caption at {60, 8} of the window. The pointer then goes 30 right and 40
  // down, which takes {100, 100} to {130, 140}.
  desktop->MoveTo({160, 108});
  desktop->Press();
  desktop->MoveTo({190, 148});
  desktop->Release();
  desktop->Run();
  const YRect rect = YWindows::GetInstance()->GetWindowSystem().GetRectangle(*window);
  EXPECT_EQ(rect.TopLeft(), (YPoint{130, 140}));
}

TEST_F(CaptionBarTest, SwitchesAGroupOnAgain) {
  // The bar is itself a child of the panel, yet its buttons must still work, or a muted group
  // could not be switched on again.
  panel->childrenTakeInput = false;
  Click(*style->GetCaptionButton(*panel, *mute));
  EXPECT_TRUE(muted);
}

TEST_F(CaptionBarTest, GoesWithTheStyle) {
  YTexturedStyle other;
  Skin("Default").LoadInto(other);
  window->SetStyle(&other);
  EXPECT_EQ(GetButtons(*panel), "Button0 Button1 Collapse ");
  EXPECT_EQ(panel->children.size(), 1u) << "the bar of the former style is gone";
  // Takes the window off the local style before that is destroyed; the window lives on until the
  // fixture ends.
  window->SetStyle(nullptr);
  EXPECT_EQ(GetButtons(*panel), "Button0 Button1 Collapse ");
}
}  // namespace
