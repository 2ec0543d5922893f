/*
 * Tests the windows in which the user picks a skin, its scale and its colours, and those that load
 * and save a skin definition. The fixture writes skin files into a home folder, applies Silver and
 * shows an editor window; a test then opens the window in question, changes the look through its
 * controls and compares the current style, as one line of text, with what is expected. All of them
 * act on the one global style, so a look that is accepted carries over to whatever the same test
 * opens next.
 */
#include "gui/appearance/style_configuration.h"

#include <algorithm>
#include <functional>

#include "gui/appearance/color_button.h"
#include "gui/controls/button.h"
#include "gui/controls/list_box.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/style/style_settings.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "presets/preset_manager.h"

namespace {

/// The user's skins, one of which lacks the colour of its icons, and a window that is no smaller
/// than the user has made it.
class StyleWindow : public testing::Test {
 protected:
  StyleWindow() {
    const std::string folder = "Kestova/YTexturedStyles";
    std::filesystem::create_directories(windows_.home.Path() / folder);
    for (const char* name : {"Default", "Silver", "Worn"}) {
      // Worn is a copy of Silver without its icon colour, which makes it the faulty skin of the
      // tests below.
      Skin skin(YString::FromCString(std::string_view(name) == "Default" ? name : "Silver"));
      if (std::string_view(name) == "Worn") skin.Definition().RemoveAttribute("iconcolor");
      YStdFileStream file(windows_.home / (folder + "/" + name + ".yrf"), YOpenWrite | YOpenCreate);
      skin.SaveTo(file);
    }
    YXMLItem settings;
    settings.SetAttribute("Style", "Silver");
    GetStyle().ApplySettings(settings);

    editor_.autoSaveState = false;
    editor_.SetClientControl(&editor_.AddChild<YTracker>("gain"));
    editor_.ShowModeless();
    // Differs from the 600 by 400 the window is made with, so a look that came back with the first
    // size instead of the user's would be noticed.
    editor_.SetSize({601, 403});
    windows_.Run();
  }

  static YTexturedStyle& GetStyle() {
    return static_cast<YTexturedStyle&>(YWindows::GetInstance()->GetCurrentStyle());
  }
  // Joins the four settings with a space after each, the last one too, as in "Silver 1 1 407392FF
  // ".
  static std::string GetChoice(YStyle& style) {
    YXMLItem settings;
    style.StoreSettings(settings);
    std::string choice;
    for (const char* name : {"Style", "ResizeX", "ResizeY", "maincolor1"})
      choice += settings.GetRequiredAttribute(YString::FromCString(name)).ToStdString() + " ";
    return choice;
  }
  template <class Control>
  Control& Find(const YString& path) {
    return windows_.Find<Control>(*window_, path);
  }
  void Open(std::unique_ptr<YControl> window) {
    window_ = std::move(window);
    window_->ShowModeless();
    windows_.Run();
  }
  void PickStyle(const YString& name) {
    auto& list = Find<YListBox>("styles");
    list.SelectIndex(list.FindItemByText(name), true);
    windows_.Run();
  }
  // Stands in for the colour window: sets the button's colour, then posts the notice that makes
  // the style window take it over.
  void PickColor(const YString& button, YColor color) {
    auto& chosen = Find<YColorSelectButton>(button);
    chosen.SetColorVariable(color);
    chosen.PostNotify();
    windows_.Run();
  }
  void PickAnotherLook() {
    PickStyle("Default");
    // Five steps of 0.1 take the factor from 1 to 1.5.
    Find<YTracker>("size/resizex").StepValue(5);
    windows_.Run();
    PickColor("colors/maincoloreditor1", YColor::FromRGB(0x804020));
  }

  // The order matters: the desktop and the global style have to exist before the editor window,
  // and the window under test is destroyed first, before the editor it was made for.
  SkinnedWindows windows_{"Silver"};
  YWindow editor_{nullptr, YString("editor"), YString("Editor"), {600, 400}};
  std::unique_ptr<YControl> window_;
};

TEST_F(StyleWindow, GivesBackTheOldLookHoweverItCloses) {
  YBitmap before, changed, after;
  YWindowSystem& system = YWindows::GetInstance()->GetWindowSystem();
  system.CopyWindowImage(editor_, before);
  const auto isSame = [&](const YBitmap& picture) {
    return picture.Size() == before.Size() &&
           std::equal(picture.Pixels(), picture.Pixels() + before.Width() * before.Height(),
                      before.Pixels());
  };
  // Cancel button, cancel call, plain destruction, and closing the editor window while a colour
  // window is open as well. The last one shows the editor again, as its picture is taken
  // afterwards.
  const std::function<void()> ends[] = {
      [&] { Find<YButton>("buttoncancel").Click({}); },
      [&] { window_->CancelWindow(); },
      [&] { window_.reset(); },
      [&] {
        Find<YButton>("colors/maincoloreditor1").Click({});
        editor_.CloseWindow();
        windows_.Run();
        editor_.Show();
      },
  };
  for (const auto& end : ends) {
    Open(YMakeStyleWindow(editor_));
    EXPECT_EQ(YFindStyleWindow(), window_.get());
    PickAnotherLook();
    EXPECT_EQ(GetChoice(GetStyle()), "Default 1.5 1 804020FF ");
    system.CopyWindowImage(editor_, changed);
    EXPECT_FALSE(isSame(changed));
    // The old look must come back without its file, so it has to be kept in memory. The file is
    // gone from the first round on; removing it again does no harm, since remove just returns
    // false for a missing file.
    std::filesystem::remove(windows_.home.Path() / "Kestova/YTexturedStyles/Silver.yrf");
    end();
    windows_.Run();
    system.CopyWindowImage(editor_, after);
    EXPECT_TRUE(isSame(after)) << "close number " << &end - ends;
    EXPECT_EQ(YFindStyleWindow(), nullptr);
  }
}

TEST_F(StyleWindow, KeepsTheLookForLaterStarts) {
  Open(YMakeStyleWindow(editor_));
  KeepScreen(*windows_.desktop, "style-window");
  PickAnotherLook();
  KeepScreen(*windows_.desktop, "style-window-changed");
  Find<YButton>("buttonok").Click({});
  windows_.Run();
  // Reads the choice from a newly created style, not the current one, so it must have been stored.
  EXPECT_EQ(GetChoice(*YStyleSettings::CreateStyle()), "Default 1.5 1 804020FF ");
}

TEST_F(StyleWindow, RefusesAFaultySkin) {
  Open(YMakeStyleWindow(editor_));
  const std::string before = GetChoice(GetStyle());
  PickStyle("Worn");
  YControl& error = windows_.GetTop();
  EXPECT_EQ(error.caption, "Error");
  windows_.desktop->Run();
  KeepScreen(*windows_.desktop, "style-window-faulty");
  error.CancelWindow();
  EXPECT_EQ(GetChoice(GetStyle()), before);
  const auto& list = Find<YListBox>("styles");
  EXPECT_EQ(list.GetItemAt(list.GetCurrentIndex()).GetText(), "Silver");
}

/// No row is selected, and the second key comes after the first skin has failed.
TEST_F(StyleWindow, OutlivesAFolderOfFaultySkins) {
  const std::filesystem::path folder = windows_.home.Path() / "Kestova/YTexturedStyles";
  std::filesystem::copy(folder / "Worn.yrf", folder / "Torn.yrf");
  for (const char* name : {"Default.yrf", "Silver.yrf"}) std::filesystem::remove(folder / name);
  Open(YMakeStyleWindow(editor_));
  Find<YListBox>("styles").SetFocus();
  // Both keys are sent before the desktop runs. Only the two faulty skins are left in the folder,
  // so whichever row is reached fails, and the Silver look already loaded must stay.
  for (int i = 0; i < 2; ++i) windows_.desktop->PressKey(YKeyDown);
  windows_.Run();
  EXPECT_EQ(windows_.GetTop().caption, "Error");
  EXPECT_EQ(GetChoice(GetStyle()), "Silver 1 1 407392FF ");
}

/// Else the tracker would run away from the pointer.
TEST_F(StyleWindow, ResizesOnceTheTrackerIsLetGo) {
  Open(YMakeStyleWindow(editor_));
  const auto& tracker = Find<YTracker>("size/resizey");
  const YPoint place = tracker.GetAbsolutePosition() + YPoint{window_->x, window_->y};
  const int32_t height = window_->height;
  // Near the right end of the tracker, which stands for the factor 2. The height may change only
  // after the release.
  windows_.desktop->MoveTo({place.x + tracker.width - 2, place.y + 5});
  windows_.desktop->Press();
  windows_.Run();
  EXPECT_EQ(window_->height, height);
  windows_.desktop->Release();
  windows_.Run();
  EXPECT_GT(window_->height, height);
  EXPECT_EQ(GetChoice(GetStyle()), "Silver 1 2 407392FF ");
}

TEST_F(StyleWindow, KeepsItsButtonsOnTheScreen) {
  for (const bool isLive : {true, false}) {
    Open(YMakeStyleWindow(editor_));
    for (const char* factor : {"size/resizex", "size/resizey"}) {
      // The first round scales the open window by ten steps, from 1 to 2, and accepts. The second
      // moves no tracker: it opens with the look kept from the first, so the window is large from
      // the start.
      if (isLive) Find<YTracker>(YString::FromCString(factor)).StepValue(10);
      windows_.Run();
    }
    EXPECT_EQ(GetChoice(GetStyle()), "Silver 2 2 407392FF ");
    const YRect place = YWindows::GetInstance()->GetWindowSystem().GetRectangle(*window_);
    EXPECT_EQ(place & YRect::OfSize({1280, 800}), place);
    windows_.desktop->Advance(100);
    KeepScreen(*windows_.desktop, isLive ? "style-large-live" : "style-large");
    window_->EndWindow(YModalValue::Ok);
    windows_.Run();
  }
}

TEST_F(StyleWindow, HasPresetsOfItsColours) {
  Open(YMakeStyleWindow(editor_));
  auto& presets = dynamic_cast<YPresetBase&>(*window_);
  YXMLItem preset("preset");
  presets.StorePreset(preset);
  EXPECT_EQ(preset.GetRequiredAttribute("value0"), "877C507C");
  YXMLItem other("preset");
  // Gives the second colour alone, without alpha, which becomes FF. The first colour is missing
  // here and must stay as it was, which storing into the same item then shows.
  other.SetAttribute("value1", "102030");
  EXPECT_TRUE(presets.LoadPreset(other));
  presets.StorePreset(other);
  EXPECT_EQ(GetChoice(GetStyle()), "Silver 1 1 102030FF ");
  EXPECT_EQ(other.GetRequiredAttribute("value0"), "877C507C");

  // Their window follows, and stays as large as it is.
  for (const auto& button : Find<YControl>("colors").ownedObjects) {
    if (button->identifier == "presetbutton") button->Click(false);
  }
  windows_.Run();
  const YControl& list = windows_.GetTop();
  ASSERT_EQ(list.caption, "Presets");
  const int32_t width = list.width;
  presets.LoadPreset(preset);
  EXPECT_EQ(list.width, width);
}

TEST_F(StyleWindow, LoadsAndSavesDefinitions) {
  Open(YMakeDefinitionWindow(editor_));
  KeepScreen(*windows_.desktop, "definition-window");
  // Cancels the real dialog and then queues its file event by hand, as if the file had been chosen
  // there. The dialog is still used after the cancel, so this has to happen before the desktop
  // runs again.
  const auto choose = [&](const YString& button, const YString& file) {
    Find<YButton>(button).Click({});
    windows_.Run();
    auto& dialog = dynamic_cast<YFileDialog&>(windows_.GetTop());
    dialog.CancelWindow();
    dialog.OnFile.AddPending({{&dialog}, file});
    windows_.Run();
  };
  const YString file = windows_.home / "mine.yrf";
  PickColor("maincoloreditor1", YColor::FromRGB(0x804020));
  choose("savedef", file);
  // A different colour between saving and loading, so that 804020 can come back only from the
  // file.
  PickColor("maincoloreditor1", YColor::FromRGB(0x208040));
  choose("loaddef", file);
  EXPECT_EQ(GetChoice(GetStyle()), "Silver 1 1 804020FF ");
  EXPECT_EQ(Find<YColorButton>("maincoloreditor1").GetColor(), YColor::FromRGB(0x804020));

  for (const char* button : {"loaddef", "savedef"}) {
    // The folder does not exist, so loading and saving both fail, and neither may change the look.
    choose(YString::FromCString(button), windows_.home / "missing/mine.yrf");
    YControl& error = windows_.GetTop();
    EXPECT_EQ(error.caption, "Error") << button;
    error.CancelWindow();
  }
  EXPECT_EQ(GetChoice(GetStyle()), "Silver 1 1 804020FF ");
}

}  // namespace
