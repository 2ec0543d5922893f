// Help as a page for the browser.
#include <regex>
#include <set>
#include <thread>

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/scroller.h"
#include "gui/dialogs/documentation_page.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/html_text.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "io/files/file.h"
#include "io/files/path.h"
#include "library/module.h"

namespace {

// Holds a window with a panel, a caption button, a progress bar and a hidden bar, each with its
// own help text. The tests write help pages into the temporary home of `windows` and read them
// back, together with the pictures made for them.
class DocumentationTest : public testing::Test {
 protected:
  DocumentationTest() {
    window.help = YString::FromUTF8("<name>Wide</name> für <value>you</value>");
    // The slash must not reach the file names of pictures, where this control appears as
    // `window_a_b`.
    auto& panel = window.AddChild<YPanel>("a/b", true);
    window.SetClientControl(&panel);
    panel.SetCaption("Panel", YCaptionType::Normal);
    // The page can't show such an icon within a text and puts the word "the" in its place, so this
    // reads "Press the to go".
    panel.help = "<name>Panel</name><p>Press <img icon=left> to go";
    panel
        .AddOwnedObject(
            std::make_unique<YCaptionButton>(YString("mute"), YContentDataRef::FromText("M")))
        .help = "<name><img icon=left> button</name> mutes";
    bar = &panel.AddChild<YProgressBar>("bar");
    panel.AddLayout<YLayoutTop>().AddControl(*bar);
    bar->help = "<name>Bar</name>";
    auto& hidden = panel.AddChild<YProgressBar>("hidden");
    hidden.help = "<name>Hidden</name>";
    // Has help, but isn't visible and must not turn up on the page.
    hidden.visible = false;
    window.ShowModeless();
    windows.desktop->Run();
  }

  // Each call writes the same file, so a page replaces the one before. Callers that need an
  // earlier one keep the returned text.
  std::string MakePage(YControl& control) {
    YGenerateDocumentation(control, windows.home / "page.htm");
    return windows.home.Read("page.htm");
  }
  /// The pictures that a page shows, each of which must be one.
  std::set<std::string> GetPictures(const std::string& page) {
    std::set<std::string> names;
    static const std::regex kPicture("<img src=\"([^\"]*)\"");
    // Sources are relative to the page, which lies in the home folder. Loading each file shows
    // that it exists and is a PNG; the set counts a picture once however often it is used.
    for (std::sregex_iterator at(page.begin(), page.end(), kPicture), end; at != end; ++at) {
      const std::string name = (*at)[1];
      YStdFileStream file(windows.home / name, YOpenRead);
      YBitmap picture;
      LoadPNG(picture, file);
      names.insert(name);
    }
    return names;
  }
  static bool Contains(const std::string& text, const std::string& part) {
    return text.find(part) != text.npos;
  }

  SkinnedWindows windows{"Silver"};
  YWindow window{nullptr, "window", "Title", {300, 200}};
  YControl* bar;
};

// The program's own tags are translated whatever their case, with `l1` becoming `h2` and `l3`
// becoming `h1`. An opening `p` turns into a line break and its end is dropped, while `p/`, `li`
// and a `p` with attributes stay. A second pass must change nothing, so text that has already been
// translated can go through again.
TEST(HtmlText, KeepsWhatBrowsersKnow) {
  YString text = "<NAME>A</name><p>b</p><p/><l1>c</l1><l3>d</l3><li><b>e</b> & <p align=left>";
  YSTMLToHTML(text);
  const YString once = text;
  EXPECT_EQ(once,
            "<span class=\"name\">A</span><br />b<p/><h2>c</h2><h1>d</h1><li><b>e</b> & "
            "<p align=left>");
  YSTMLToHTML(text);
  EXPECT_EQ(text, once);
}

TEST_F(DocumentationTest, ShowsAWindowWithAllThatStandsInIt) {
  // A tag that never ends. It has to be left out without taking the rest of the page along.
  bar->help += " <img icon";
  const std::string page = MakePage(window);
  const std::set<std::string> pictures = GetPictures(page);
  EXPECT_EQ(pictures.size(), 5u) << "window, panel, button, bar and its type";
  // Headings follow the depth: `h1` for the window, `h2` for the panel and `h3` for what is in it.
  // The general description of each type of control comes in a part of its own.
  for (const char* part : {
           "charset=utf-8",
           "<h1>Wide</h1>\n<img src=\"images/window.png\" align=\"center\" />",
           "<span class=\"name\">Wide</span> für <span class=\"value\">you</span>",
           "<h2>Panel</h2>\n<img src=\"images/window_a_b.png\"",
           "<br />Press the to go",
           "/> button</h3>\n<p>\n<span class=\"name\">the button</span> mutes",
           "<h3><img src=\"images/window_a_b_bar.png\" />\nBar</h3>\n<p>\n"
           "<span class=\"name\">Bar</span> \n</p>",
           "<h1>Control specification</h1>",
           "<h2>Progress-bar</h2>",
       }) {
    EXPECT_TRUE(Contains(page, part)) << part << "\nin\n" << page;
  }
  EXPECT_FALSE(Contains(page, "Hidden"));
  EXPECT_TRUE(page.ends_with("\n</body>\n"));

  YWindow dialog(nullptr, "dialog", "Dialog", {100, 100});
  // This bar has no help text, unlike the one in the fixture.
  auto& barOfDialog = dialog.AddChild<YProgressBar>("bar");
  dialog.ShowModeless(&window);
  EXPECT_FALSE(Contains(MakePage(dialog), "Control specification"));
  EXPECT_TRUE(Contains(MakePage(barOfDialog), "<h2>Progress-bar</h2>")) << "else it were empty";
  // A caption button isn't among the children of its panel but belongs to an owned object, so the
  // style has to be asked for the control.
  YControl& button = *window.GetStyle().GetCaptionButton(
      *window.clientControl, *window.clientControl->ownedObjects.front());
  EXPECT_TRUE(Contains(MakePage(button), "</span> mutes")) << "listed with its panel otherwise";
}

TEST_F(DocumentationTest, ShowsWhatIsScrolledOutOfView) {
  YWindow list(nullptr, "list", "List", {300, 200});
  auto& panel = list.AddChild<YPanel>("panel", true);
  list.SetClientControl(&panel);
  auto& scroller = panel.AddChild<YScroller>("scroller", YScroller::Vertical);
  panel.SetClientControl(&scroller);
  auto& column = scroller.container.AddLayout<YLayoutVertical>();
  for (const char* name : {"first", "middle", "last"}) {
    auto& bar = scroller.container.AddChild<YProgressBar>(YString::FromLiteral(name));
    bar.help = "<name>Bar</name>";
    bar.SetPosition(40);
    // Three bars of 100 pixels don't fit into a window of 200, so the last has to be scrolled to.
    bar.minClientHeight = 100;
    column.AddControl(bar);
  }
  list.ShowModeless();
  windows.desktop->Run();
  // Makes sure that the last bar really is out of view, or the comparison below would prove
  // nothing.
  EXPECT_TRUE(scroller.container.children.back()->visibleRect.IsEmpty());
  MakePage(list);
  // File names join the identifiers from the window down to the control with underscores.
  const auto load = [&](const std::string& name) {
    YStdFileStream file(windows.home / ("images/list_panel_scroller_container_" + name), YOpenRead);
    YBitmap picture;
    LoadPNG(picture, file);
    return picture;
  };
  const YBitmap inView = load("first.png");
  for (const char* name : {"middle.png", "last.png"}) {
    const YBitmap drawn = load(name);
    // Must stop the test on a difference, as the loop below reads both pictures by the same index.
    ASSERT_EQ(drawn.Size(), inView.Size());
    int off = 0;
    for (int32_t i = 0; i < drawn.Width() * drawn.Height(); ++i)
      off = std::max(off, std::abs(drawn.Pixels()[i].green - inView.Pixels()[i].green));
    // The bars are alike but for their names, so their pictures should be, too. One step of
    // difference in the green channel is allowed.
    EXPECT_LE(off, 1) << name;
  }
}

TEST_F(DocumentationTest, LeavesTheUsersPicturesAlone) {
  const std::string page = MakePage(window);
  // Covers another format, a PNG beside the generated ones, subfolders and a file outside the
  // picture folder. The page below names some of them directly and some by a detour through `..`,
  // so being mentioned in the old page must not be enough to lose a file.
  const std::string own[] = {"images/holiday.jpg", "images/holiday.png", "images/controls/own.png",
                             "images/2026/shown.png", "elsewhere.png"};
  std::filesystem::create_directory(windows.home.Path() / "images/2026");
  for (const std::string& name : own) windows.home.Write(name, "mine");
  // The user has written into the page, too.
  windows.home.Write("page.htm",
                     page +
                         "<img src=\"images/holiday.jpg\" />"
                         "<img src=\"images/2026/shown.png\" />"
                         "<img src=\"images/../elsewhere.png\" />"
                         "<img src=\"images/controls/../holiday.png\" /><img src=\"images/");
  // The old page is read with a broken tag at its end, and the new one still comes out the same.
  EXPECT_EQ(MakePage(window), page) << "the pictures have their names again";
  for (const std::string& name : own) EXPECT_EQ(windows.home.Read(name), "mine") << name;
}

TEST_F(DocumentationTest, TellsTheUserWhatFails) {
  // The folder doesn't exist, so the page can't be written. The second window is the message about
  // it.
  YGenerateDocumentation(window, windows.home / "missing/page.htm");
  windows.desktop->Run();
  EXPECT_EQ(YWindows::GetInstance()->windows.size(), 2u);
}

TEST_F(DocumentationTest, LiesWhereTheUserWants) {
  window.OpenHelp(YHelpRequest::Page, window);
  // The request opens a file dialog, which as the newest window is the last in the list.
  auto& dialog = static_cast<YFileDialog&>(*YWindows::GetInstance()->windows.back());
  dialog.SetPath(windows.home / "");
  // Typed without an extension; the page is expected as `mine.htm`.
  windows.Find<YEdit>(dialog, "filename").SetText("mine");
  windows.PressKey(YKeyEnter);
  EXPECT_TRUE(Contains(windows.home.Read("mine.htm"), "<h1>Wide</h1>"));
  EXPECT_EQ(YWindows::GetInstance()->windows.size(), 1u);
}

TEST_F(DocumentationTest, OpensInTheBrowserFromTheHelp) {
  // Stands in for the command that opens the browser and notes the address it was given. It writes
  // to another name and renames the file when it is complete, so that the test, which waits for
  // `opened` to exist, can't read half of it.
  windows.home.Write("xdg-open",
                     "#!/bin/sh\necho \"$1\" > \"$XDG_DATA_HOME/new\"\n"
                     "mv \"$XDG_DATA_HOME/new\" \"$XDG_DATA_HOME/opened\"\n");
  std::filesystem::permissions(windows.home.Path() / "xdg-open", std::filesystem::perms::owner_all);
  // Copied, since the pointer from `getenv` may not survive the `setenv` that follows.
  const std::string path = getenv("PATH");
  // The home folder comes first, so the script is found before any real command of that name. The
  // old value may return only when the script has run.
  setenv("PATH", (windows.home.Path().string() + ":" + path).c_str(), 1);
  YControl& panel = *window.clientControl;
  // The first word is dropped and the slash becomes an underscore, so the folder is called `.._A`
  // and lies below `Documentations` instead of leading out of it.
  panel.identifier = "Kestova ../A";
  panel.OpenHelp(YHelpRequest::Key, panel);
  // A reference to the live list, so the later checks see windows come and go.
  const auto& all = YWindows::GetInstance()->windows;
  ASSERT_EQ(all.size(), 2u);
  windows.desktop->Advance(100);
  KeepScreen(*windows.desktop, "help-with-browser");
  const auto& buttons = all.back()->children;
  // The children are held by pointers, which the projection follows by itself to compare
  // identifiers.
  const auto button = std::ranges::find(buttons, "Generate", &YControl::identifier);
  ASSERT_NE(button, buttons.end());
  static_cast<YButton&>(**button).Click({});
  windows.desktop->Run();
  // Generating the page has closed the help window.
  EXPECT_EQ(all.size(), 1u);

  while (!std::filesystem::exists(windows.home.Path() / "opened")) std::this_thread::yield();
  setenv("PATH", path.c_str(), 1);
  const YString page =
      YPath::Combine(YModule::GetOwnDataPath(), "Documentations/.._A/.._A_documentation.htm");
  // The line break is the one that `echo` adds.
  EXPECT_EQ(windows.home.Read("opened"), page.ToStdString() + "\n");
  EXPECT_TRUE(YFile::Exists(page));

  // Help on a control that goes takes its window along.
  panel.OpenHelp(YHelpRequest::Key, panel);
  EXPECT_EQ(all.size(), 2u);
  // Destroys the panel while its help is open; `panel` must not be used after this.
  window.DestroyChildren();
  windows.desktop->Run();
  EXPECT_EQ(all.size(), 1u);
}

}  // namespace
