/*
 * Checks how help is gathered from controls and shown. Two tests call the functions that build the
 * markup and compare strings, without showing a window. The others press F1 on the desktop in
 * memory, where the pointer decides what the help is about, and then look at the list of open
 * windows or at the page that was written. All share a fixture with one plain window, to which a
 * test adds what it needs.
 */
#include "gui/controls/menu.h"
#include "gui/controls/progress_bar.h"
#include "gui/dialogs/control_help.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/window/caption_button.h"
#include "gui/window/content_controls.h"
#include "gui/window/panels.h"
#include "io/files/path.h"
#include "library/module.h"

namespace {

// Expected in front of each collected text, so a result shows where one control's help ends and
// the next begins.
constexpr char kOpener[] = "<justify><s/></justify>";

class HelpTest : public testing::Test {
 protected:
  /// Without the definitions of tags.
  static std::string GetHelp(YControl& control) {
    // The last closing tag counts, as there may be several sets; 9 is the length of "</tagset>".
    // Help without definitions comes back whole.
    const std::string help = YMakeControlHelp(control).ToStdString();
    const size_t end = help.rfind("</tagset>");
    return end == help.npos ? help : help.substr(end + 9);
  }

  // Must stay above the window: members are destroyed in reverse order, so the window goes while
  // the global instance still exists.
  SkinnedWindows windows{"Silver"};
  YWindow window{nullptr, "window", "Title", {300, 200}};
};

TEST_F(HelpTest, CollectsTheTextsOfWhatIsShown) {
  auto& panel = window.AddChild<YContainer>("panel");
  const auto add = [](YControl& parent, const YString& help) -> YControl& {
    auto& child = parent.AddChild<YControl>();
    child.help = help;
    return child;
  };
  add(panel, "one");
  add(panel, "hidden").visible = false;
  add(window, "two");
  window.AddOwnedObject(std::make_unique<YCaptionButton>(YString("mute"), YContentDataRef())).help =
      "mute";
  const std::string opener = kOpener;
  // The caption button was added last, yet its text is expected first. The invisible control
  // leaves neither text nor opener.
  EXPECT_EQ(YCollectSubControlHelp(window).ToStdString(),
            opener + "mute" + opener + "one" + opener + "two");
}

TEST_F(HelpTest, ExplainsAControlWithThoseAroundIt) {
  auto& bar = window.AddChild<YProgressBar>();
  // A bar without help of its own starts straight with the general part, without the heading
  // "Control meaning".
  EXPECT_TRUE(GetHelp(bar).starts_with("<center invert=1 singleline=1><l2>General control usage"));
  bar.help = "bar";
  EXPECT_TRUE(
      GetHelp(bar).starts_with("<center invert=1 singleline=1><l2>Control meaning</l2>"
                               "</center><justify><s/></justify>bar<p/>"));
  window.help = "window";
  bar.useParentHelp = true;
  EXPECT_NE(GetHelp(bar).find("</justify>window"), std::string::npos);
  // Without useParentHelp the window's text must not leak into the help of a child.
  EXPECT_EQ(GetHelp(*new YControl(&window)).find("window"), std::string::npos);

  // The label stands for the bar and the bar uses its parent's help, so the subject is expected to
  // be the window.
  YStatic& label = YStatic::CreateLabel(window, YContentDataRef::FromText("Bar"), bar);
  EXPECT_EQ(GetHelp(label), GetHelp(bar));
  EXPECT_EQ(&YGetHelpSubject(label), &window);
}

TEST_F(HelpTest, ShowsWhatF1AsksFor) {
  window.help =
      "<name>Range mode</name> defines how the parameter range is deduced. <p><value>Up and "
      "down</value> mode makes the values go above and below selected "
      "<reference>Value</reference>, "
      "which is considered the center. The interval is compressed if necessary. For example, when "
      "value is 10% and range 100%, possible outputs are going from 0% to 20%, thus maximal "
      "interval around 10%.";
  auto& bar = window.AddChild<YProgressBar>();
  bar.help = "The <name>bar</name> & its \"<value>value</value>\".";
  bar.SetSize({200, 16});
  window.moveToScreenCenter = false;
  window.ShowModeless();
  windows.desktop->MoveTo({window.x + 50, window.y + 100});
  const auto& shown = YWindows::GetInstance()->windows;
  // The second round shows that help closed with Escape can be opened again.
  for (int time = 0; time < 2; ++time) {
    windows.desktop->PressKey(YKeyF1);
    windows.desktop->Advance(100);
    KeepScreen(*windows.desktop, "help");
    EXPECT_EQ(shown.size(), 2u);
    windows.desktop->PressKey(YKeyEscape);
    windows.desktop->Run();
    EXPECT_EQ(shown.size(), 1u);
  }
  // The title belongs to the window. What is still open goes with it.
  windows.desktop->MoveTo({window.x + 50, window.y + 10});
  windows.desktop->PressKey(YKeyF1);
  windows.desktop->Run();
  EXPECT_EQ(shown.size(), 2u);
  // A double click on "?" asks once more.
  window.OpenHelp(YHelpRequest::Key, window);
  EXPECT_EQ(shown.size(), 2u);
}

/// A menu closes as soon as another window gets the keyboard.
TEST_F(HelpTest, OutlivesTheMenuForWhichItWasAsked) {
  window.moveToScreenCenter = false;
  window.ShowModeless();
  YMenu menu(nullptr, YString("menu"));
  menu.AddItem(std::make_unique<YMenuItem>(YContentDataRef::FromText("Row")));
  windows.desktop->MoveTo({window.x + 50, window.y + 100});
  windows.desktop->Run();
  menu.ShowModeless(&window);
  windows.desktop->MoveTo({window.x + 60, window.y + 110});
  windows.desktop->PressKey(YKeyF1);
  windows.desktop->Run();
  EXPECT_FALSE(menu.visible);
  const YControl& last = *YWindows::GetInstance()->windows.back();
  EXPECT_EQ(last.identifier, "help");
  EXPECT_TRUE(last.IsVisibleOnScreen());
  // The page stays on disk after the menu is gone, so its text tells whether the menu was still
  // there when it was written. What is checked is the reference to the picture, not the picture.
  const YString page =
      YPath::Combine(YModule::GetOwnDataPath(), "Documentations/menu/menu_documentation.htm");
  EXPECT_GT(YStdFileStream(page, YOpenRead).ReadAllText().Find("images/controls/menu.png"), 0)
      << "written as long as there was a menu to show";
}

}  // namespace
