// The windows around presets, on a desktop without a display.
#include "presets/window/preset_window.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/menu.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/window/caption_button.h"
#include "gui/window/window_state.h"
#include "presets/presets_fixture.h"
#include "presets/window/preset_buttons.h"
#include "presets/window/preset_menu.h"
#include "presets/window/preset_picture.h"
#include "support/full_disk.h"
#include "support/reports.h"

namespace {

constexpr const char* kFile = "Kestova/Testpresets.xml";

// The tests on this fixture start with a folder F that holds the preset C and the empty folder G,
// and with the presets A and B beside F. The members are destroyed in reverse order, so the home
// and the desktop in windows outlive the manager and the buttons, which refer to what stands above
// them.
class PresetWindow : public testing::Test {
 protected:
  PresetWindow() {
    std::filesystem::create_directories(windows.home.Path() / "Kestova");
    Write(R"(<Directory Name="F"><preset name="C" value="c"/><Directory Name="G"/></Directory>)"
          R"(<preset name="A" value="a"/><preset name="B" value="b"/>)");
    host.InitializeWindow(nullptr, "Host", {700, 500});
    host.ShowModeless();
  }
  void Write(const std::string& elements) {
    windows.home.Write(kFile, "<presets>" + elements + "</presets>");
  }
  void Run() { windows.Run(); }
  /// Opens the preset window, as the button does.
  void Open() {
    buttons.ShowPresetWindow();
    Run();
    // The newest window is at the back. If a message has come up over the preset window, as for a
    // damaged file, this is the message, and the test must go on to its owner.
    window = YWindows::GetInstance()->windows.back();
  }
  template <class Control = YButton>
  Control& Find(const YString& path) {
    return windows.Find<Control>(*window, path);
  }
  YTreeControl& Tree() { return Find<YTreeControl>("splitter/tree"); }
  YListBox& List() { return Find<YListBox>("splitter/listbox"); }
  std::string Rows() {
    std::string rows;
    for (const auto& item : *List().EnsureItemList()) rows += item->GetText().ToStdString() + " ";
    return rows;
  }
  // Reads the file anew and hands over each preset of that name, so with duplicates the last one
  // counts, and with an unknown name nothing changes. Every preset in the file needs a name here,
  // since it is asked for as a required attribute.
  void SetCurrent(const YString& name) {
    YXMLItem document;
    document.LoadFromFile(windows.home / kFile);
    for (const YXMLItem* const preset : YPresetManagerBase::CollectPresets(document)) {
      if (preset->GetRequiredAttribute("name") == name) manager.SetCurrentPreset(*preset);
    }
  }
  void Press(const YString& button) {
    Find("splitter/" + button).Click({});
    Run();
  }
  YControl& Dialog() { return windows.GetTop(); }
  void Keep(const char* name) {
    windows.desktop->Advance(100);
    KeepScreen(*windows.desktop, name);
  }
  /// What a message or a question says.
  YString Message() {
    const auto& info = *windows.Find(Dialog(), "Info").children.front();
    return static_cast<const YControlContent&>(info).GetContent()->GetText();
  }
  void PressKey(int key) { windows.PressKey(key); }
  void Enter(std::u16string_view text) {
    windows.desktop->Type(text);
    PressKey(YKeyEnter);
  }

  SkinnedWindows windows{"Silver"};
  TestObject object;
  YPresetManagerT<TestObject> manager{object, "Test"};
  YControl host{nullptr, "Host"};
  YPresetButtons buttons{manager, host};
  YControl* window = nullptr;
};

TEST_F(PresetWindow, ShowsTheCurrentPresetInItsFolder) {
  SetCurrent("C");
  Open();
  EXPECT_EQ(Tree().GetSelectedItem()->GetText(), "F");
  EXPECT_EQ(Rows(), "C ");
  EXPECT_FALSE(Find("splitter/tree/delete").enabled) << "nobody has picked the folder";

  Tree().SelectItem(Tree().GetRoot(), true);
  Run();
  EXPECT_EQ(Rows(), "A B ");
  EXPECT_FALSE(Find("splitter/tree/rename").enabled);
  EXPECT_FALSE(Find("splitter/listbox/load").enabled);
  Tree().SelectItem(Tree().GetLastItem(), true);
  Run();
  EXPECT_EQ(Rows(), "");
  EXPECT_FALSE(Find("splitter/listbox/load").enabled);
  EXPECT_TRUE(Find("splitter/listbox/add").enabled);
  EXPECT_FALSE(Find("splitter/tree/export").enabled) << "it would replace a file by nothing";

  // The window remembers the folder G, but what plays is worth more.
  window->CloseWindow();
  SetCurrent("B");
  Open();
  EXPECT_EQ(Rows(), "A B ");
  EXPECT_EQ(List().GetCurrentIndex(), 1);
}

TEST_F(PresetWindow, AddsAPresetOnceItHasAName) {
  Open();
  object.value = "new";
  Press("listbox/add");
  // Delete empties the proposed name, and Enter is refused while there is none, so the dialog is
  // still there to take N.
  PressKey(YKeyDelete);
  PressKey(YKeyEnter);
  Enter(u"N");
  EXPECT_FALSE(window->visible);
  EXPECT_EQ(windows.home.Read(kFile).find("\"Preset"), std::string::npos);
  Open();
  EXPECT_EQ(Rows(), "A B N ");
  EXPECT_EQ(List().GetCurrentIndex(), 2);

  Press("listbox/add");
  PressKey(YKeyEscape);
  EXPECT_TRUE(window->visible);
  EXPECT_EQ(Rows(), "A B N ");
}

TEST_F(PresetWindow, LoadsAndReplaces) {
  Open();
  List().SetFocus();
  for (const int key : {YKeyDown, YKeyDown, YKeyEnter}) PressKey(key);
  EXPECT_EQ(object.value, "b");
  EXPECT_EQ(manager.GetCurrentPlace().path, "/B");
  EXPECT_TRUE(window->visible);

  object.value = "changed";
  Press("listbox/replace");
  PressKey(YKeyEnter);
  EXPECT_FALSE(window->visible);
  // Emptied first, so that the text can only come back from the file. An offset of 0 loads the
  // current preset again.
  object.value = "";
  manager.LoadPresetByOffset(0);
  EXPECT_EQ(object.value, "changed");
}

TEST_F(PresetWindow, SavesWhatPlayedAtTheClick) {
  SetCurrent("A");
  // Stands for somebody who steps on while a question is open: from A the step leads to B and
  // loads its value b.
  const auto stepOn = [&] {
    manager.LoadPresetByOffset(1);
    buttons.ActualiseWindow();
    Run();
  };
  // Reads a value back through the manager, which also makes that preset the current one. The
  // order of the calls matters for this: after A has been read, the second part starts from A, and
  // stepOn leads to B again.
  const auto getValue = [&](const YString& name) {
    SetCurrent(name);
    manager.LoadPresetByOffset(0);
    return object.value;
  };
  Open();
  // The text at the click is what gets stored. When Enter confirms, object.value is already b, yet
  // A must become "of A" and B must keep its b.
  object.value = "of A";
  Press("listbox/replace");
  EXPECT_EQ(Message(),
            "Are you sure you want to replace the preset \"A\" with the current settings?");
  stepOn();
  EXPECT_EQ(object.value, "b");
  PressKey(YKeyEnter);
  EXPECT_EQ(manager.GetCurrentPlace().path, "/B") << "the next step goes on from there";
  EXPECT_EQ(getValue("B"), "b");
  EXPECT_EQ(getValue("A"), "of A");

  Open();
  object.value = "new";
  Press("listbox/add");
  stepOn();
  // N gets the text from the click on add, not the b that plays when the name is entered. B stays
  // the current place, although a new preset becomes the current one if nobody steps on meanwhile.
  Enter(u"N");
  EXPECT_EQ(manager.GetCurrentPlace().path, "/B");
  EXPECT_EQ(getValue("N"), "new");

  const std::string file = windows.home.Read(kFile);
  Open();
  // The last getValue has made N current, so the question is about N. Escape must leave the file
  // as it was, byte for byte.
  object.value = "other";
  Press("listbox/replace");
  PressKey(YKeyEscape);
  EXPECT_EQ(windows.home.Read(kFile), file);
}

/// The user loads a preset, another instance changes the file, and "Replace" means the same preset.
TEST_F(PresetWindow, ReplacesNoOtherPresetThanTheOneThatPlays) {
  SetCurrent("B");
  const auto isPicked = [&] { return Find("splitter/listbox/replace").enabled; };
  // B was the last preset in the file and is now the first, with D behind it. Its old position no
  // longer leads to it, but its name does.
  Write(R"(<preset name="B" value="b"/><preset name="D" value="d"/>)");
  Open();
  EXPECT_TRUE(isPicked());
  object.value = "new";
  Press("listbox/replace");
  PressKey(YKeyEnter);
  Open();
  Press("listbox/load");
  // The text d would mean that the wrong row was loaded, and b that the replacement did not reach
  // the file.
  EXPECT_EQ(object.value, "new");
  EXPECT_EQ(manager.GetCurrentPlace().path, "/B");
  window->CloseWindow();

  // An old project tells no name.
  manager.SetCurrentPlace({1, {}});
  // The place has the index 1 but no path. An index alone may mean another preset by now, so no
  // row is picked, and replace and delete stay off until the user picks one.
  Open();
  EXPECT_FALSE(isPicked());
  EXPECT_FALSE(Find("splitter/listbox/delete").enabled);
  List().SetFocus();
  PressKey(YKeyDown);
  EXPECT_TRUE(isPicked());
}

TEST_F(PresetWindow, KeepsFoldersInOrder) {
  Open();
  // Looks among the direct children of the root, so G can't be chosen this way. It has to be found
  // through F.
  const auto choose = [&](const YString& name) {
    Tree().SelectItem(Tree().GetRoot()->FindChild(name), true);
    Run();
  };
  choose("F");
  Tree().GetSelectedItem()->SetOpen(false);
  Press("tree/rename");
  PressKey(YKeyDelete);
  PressKey(YKeyEnter);
  Enter(u"E");
  EXPECT_EQ(Tree().GetSelectedItem()->GetText(), "E");
  EXPECT_FALSE(Tree().GetSelectedItem()->IsOpen());
  Tree().SelectItem(Tree().GetRoot(), true);
  Press("tree/add");
  PressKey(YKeyEnter);
  EXPECT_EQ(Tree().GetSelectedItem()->GetText(), "New folder ");
  EXPECT_NE(windows.home.Read(kFile).find("Name=\"New folder \""), std::string::npos);

  choose("E");
  Press("tree/delete");
  PressKey(YKeyEnter);
  // E is the renamed F, so C and G go with it. The selection moves to the root, whose one
  // remaining folder is the new one.
  EXPECT_EQ(Tree().GetSelectedItem(), Tree().GetRoot());
  EXPECT_EQ(Tree().GetRoot()->GetChildren().size(), 1u);
  EXPECT_EQ(Rows(), "A B ");
  EXPECT_EQ(windows.home.Read(kFile).find("\"C\""), std::string::npos);
}

TEST_F(PresetWindow, DeletesNoFolderThatNobodyHasPicked) {
  Open();
  Tree().SelectItem(Tree().GetRoot()->FindChild("F")->FindChild("G"), true);
  Run();
  Press("tree/delete");
  EXPECT_GE(Message().Find("the folder \"G\" including all presets (0)"), 0) << Message();
  PressKey(YKeyEnter);
  // The selection falls back to the parent F, but that is no choice of the user's, so another
  // click on delete can't take F away as well.
  EXPECT_EQ(Tree().GetSelectedItem()->GetText(), "F");
  EXPECT_FALSE(Find("splitter/tree/delete").enabled);

  // The row's rectangle is relative to the tree, so the positions of the tree and of the window
  // are added to get a point on the desktop. The click goes to the middle of the row.
  const YRect row = Tree().GetItemRect(Tree().GetSelectedItem());
  const YPoint place = row.TopLeft() + window->GetPositionInParent() + Tree().GetAbsolutePosition();
  windows.desktop->Advance(1000);  // soon after a key, the mouse counts for nothing
  windows.desktop->Click({place.x + row.Width() / 2, place.y + row.Height() / 2});
  Run();
  Press("tree/delete");
  EXPECT_GE(Message().Find("the folder \"F\" including all presets (1)"), 0) << Message();
  Keep("presets-delete-folder");
}

/// From the second time on, the window restores what it showed when it was closed.
TEST_F(PresetWindow, PicksNoFolderByItself) {
  SetCurrent("C");
  const auto canDelete = [&] { return Find("splitter/tree/delete").enabled; };
  // Each round opens at F, where C lies, with nothing picked. Down goes to G and Up back to F, and
  // both count as picks. The second round ends on G, so the third has G to restore and must still
  // show F.
  for (int opening = 0; opening < 3; ++opening) {
    Open();
    EXPECT_EQ(Tree().GetSelectedItem()->GetText(), "F");
    EXPECT_FALSE(canDelete()) << opening;
    Tree().SetFocus();
    PressKey(YKeyDown);
    EXPECT_TRUE(canDelete());
    PressKey(YKeyUp);
    EXPECT_TRUE(canDelete()) << "the user has come back";
    if (opening == 1) PressKey(YKeyDown);  // is restored, but what plays is in another one
    window->CloseWindow();
    Run();
  }
}

TEST_F(PresetWindow, TakesFoldersToAnotherComputerAndBack) {
  SetCurrent("C");
  Open();
  const auto pickFile = [&](std::u16string_view name) {
    static_cast<YFileDialog&>(Dialog()).SetPath(windows.home / "");
    windows.desktop->Type(name);
    Run();
    auto& ok = windows.Find<YButton>(Dialog(), "ok");
    for (int i = 0; i < 2; ++i) ok.Click({});
    Run();
  };
  Press("tree/export");
  pickFile(u"mine");
  EXPECT_EQ(&Dialog(), window) << "the second click finds the file there";
  const std::string exported = windows.home.Read("mine.ypresets");
  EXPECT_NE(exported.find("Name=\"F\""), exported.npos) << exported;

  Tree().SelectItem(Tree().GetRoot()->FindChild("F")->FindChild("G"), true);
  Run();
  const auto import = [&](const std::string& content, const YString& message) {
    windows.home.Write("mine.ypresets", content);
    Press("tree/import");
    static_cast<YFileDialog&>(Dialog()).SetPath(windows.home / "");
    PressKey(YKeyDown);
    PressKey(YKeyEnter);
    // Without a dialog the window itself is on top, and the word nothing stands for that.
    // Otherwise the text shown must contain the message.
    const YString shown = &Dialog() == window ? YString("nothing") : Message();
    EXPECT_GE(shown.Find(message), 0) << shown;
  };
  const std::string before = windows.home.Read(kFile);
  import(exported.substr(0, exported.size() / 2), "The document breaks off.");
  PressKey(YKeyEnter);
  EXPECT_EQ(&Dialog(), window);
  EXPECT_EQ(windows.home.Read(kFile), before);
  import("<html><body>Not found</body></html>", "It holds no presets for this window.");
  PressKey(YKeyEnter);
  import(exported, "nothing");  // gets lost in an empty folder
  // The content of F goes into G, not F itself as one more level: G now lists C and has one
  // subfolder, the G that lay in F.
  EXPECT_EQ(Tree().GetSelectedItem(), Tree().GetRoot()->FindChild("F")->FindChild("G"));
  EXPECT_EQ(Tree().GetSelectedItem()->GetChildren().size(), 1u);
  EXPECT_EQ(Rows(), "C ");
  EXPECT_NE(windows.home.Read(kFile).find("ExchangeIndex=\"0\""), std::string::npos)
      << "not sent to others as one's own";

  // Another window adds presets meanwhile.
  Write(
      R"(<Directory Name="F"><Directory Name="G"><preset name="C"/><preset name="D"/></Directory>)"
      R"(</Directory><preset name="A"/>)");
  import(exported, "all 2 presets in the folder \"G\" and its subfolders");
  // The question counts C and D from the file as it is now, not the single C that the window
  // showed.
  Keep("presets-import-folder");
  windows.Find<YButton>(Dialog(), "Button1").Click({});
  Run();
  // The folder G no longer exists in the file, so the import has no target and is refused.
  Write(R"(<preset name="A"/>)");
  import(exported, "Nothing was changed");
  PressKey(YKeyEnter);

  Tree().SelectItem(Tree().GetRoot(), true);
  Run();
  import(exported, "all 1 presets of all folders");
  Keep("presets-import-all");
}

TEST_F(PresetWindow, GoesOnAfterAFailure) {
  SetCurrent("A");
  Open();
  Press("listbox/delete");
  {
    // The disk is full just while the deletion is confirmed. The report is declared first and so
    // outlives the disk, and both are gone before the window has to work again.
    const ExpectedReport report("Probably disk full.");
    const FullDisk disk;
    PressKey(YKeyEnter);
  }
  EXPECT_NE(&Dialog(), window) << "there is a message";
  PressKey(YKeyEnter);
  EXPECT_EQ(Rows(), "A B ");
  Press("listbox/load");
  EXPECT_EQ(object.value, "a");

  // Another window has deleted it meanwhile.
  Write(R"(<preset name="B"/>)");
  Press("listbox/delete");
  PressKey(YKeyEnter);
  EXPECT_NE(&Dialog(), window);
  EXPECT_EQ(Rows(), "B ");
}

TEST_F(PresetWindow, StaysInTheFolderThatSomebodyElseHasChanged) {
  Open();
  Tree().SelectItem(Tree().GetRoot()->FindChild("F"), true);
  Run();
  Press("tree/delete");
  // The file changes while the question is open. The user has agreed to lose C, but knows nothing
  // of D, so the answer no longer fits and F is kept.
  Write(R"(<Directory Name="F"><preset name="C" value="c"/><preset name="D"/></Directory>)");
  PressKey(YKeyEnter);
  EXPECT_GE(Message().Find("Nothing was changed"), 0) << Message();
  PressKey(YKeyEnter);
  EXPECT_EQ(Tree().GetSelectedItem()->GetText(), "F");
  EXPECT_EQ(Rows(), "C D ");
}

TEST_F(PresetWindow, TellsOfADamagedFile) {
  windows.home.Write(kFile, "<presets><preset name=\"A\"/>");
  Open();
  // Until here, window is the message about the file, which lies on top. Rows and Press need the
  // preset window, which owns it.
  window = Dialog().Window().owner;
  EXPECT_EQ(Rows(), "");
  PressKey(YKeyEnter);
  Press("tree/add");
  PressKey(YKeyEnter);
  // Adding a folder must not write over a file that could not be read, so even the missing end tag
  // stays missing.
  EXPECT_EQ(windows.home.Read(kFile), "<presets><preset name=\"A\"/>");
}

TEST_F(PresetWindow, HasAMenuInItsPlace) {
  YControl menuHost(nullptr, "MenuHost");
  menuHost.InitializeWindow(nullptr, "Host", {300, 200});
  menuHost.ShowModeless();
  const YPresetButtons menuButtons(manager, menuHost,
                                   YPresetButtons::OnlyPresets | YPresetButtons::OpensMenu);
  ASSERT_EQ(menuHost.ownedObjects.size(), 1u);
  const auto choose = [&](int64_t value) {
    menuHost.ownedObjects[0]->Click(false);
    auto& menu = static_cast<YMenu&>(*YWindows::GetInstance()->windows.back());
    EXPECT_EQ(menu.GetItemCount(), 2 + 3);
    // Rows are found by value, since a row's number need not be its value: 100000 opens the window
    // and 100001 asks for a name. The value must be in the menu, as the loop ends only at a match.
    int32_t row = 0;
    while (menu.GetMenuItem(row).value != value) ++row;
    menu.SelectIndex(row);
    PressKey(YKeyEnter);
  };
  choose(1);
  EXPECT_EQ(object.value, "b");
  choose(100000);
  window = YWindows::GetInstance()->windows.back();
  EXPECT_EQ(Rows(), "A B ");
  window->CloseWindow();
  choose(100001);
  Enter(u"N");
  Open();
  EXPECT_EQ(Rows(), "A B N ");
  window->CloseWindow();
  windows.home.Write(kFile, "<presets><preset name=\"A\"/>");
  menuHost.ownedObjects[0]->Click(false);
  window = Dialog().Window().owner;
  EXPECT_EQ(Rows(), "") << "the window tells that the file breaks off";
}

/// Its presets are colours, shown as such. It takes none that is empty.
class Swatch : public TestObject, public YPresetPicture {
 public:
  void StorePreset(YXMLItem& preset) override {
    TestObject::StorePreset(preset);
    // Shows whether a replacement drops old attributes: once hasNote is false, a note that is
    // still there can only stem from the preset stored before.
    if (hasNote) preset.SetAttribute("note", "1");
  }
  bool DrawPreset(const YXMLItem& preset, YContentData& content, const YControl& control) override {
    const YString color = preset.GetAttributeOrDefault("value", {});
    if (color.IsEmpty()) return false;
    const auto size = YPoint{control.GetStyle().ScaleX(48), control.GetStyle().ScaleY(24)};
    auto picture = std::make_shared<YBitmap>(size);
    std::fill_n(picture->Pixels(), size.x * size.y,
                YColor::FromRGB(static_cast<uint32_t>(color.ToInteger(16))));
    // The lambda shares ownership of the bitmap, so the pixels live as long as the content keeps
    // the function, beyond the end of this method.
    content.image = [picture] { return picture.get(); };
    return true;
  }

  bool hasNote = true;
};

TEST(PresetsWithoutNames, ArePictures) {
  for (const char* skin : {"Silver", "Default"}) {
    const SkinnedWindows windows(YString::FromCString(skin));
    Swatch object;
    YPresetManagerT<Swatch> manager(object, "Test");
    YControl host(nullptr, "Host");
    host.InitializeWindow(nullptr, "Host", {300, 200});
    host.ShowModeless();
    YPresetButtons buttons(manager, host, YPresetButtons::OpensMenu);
    for (const char* color : {"FF0000", "", "00FF00", "0000FF", "FFFFFF"}) {
      object.value = YString::FromCString(color);
      manager.SaveNewPreset({});
    }

    // The menu leaves out the second one, and adds without a question.
    const auto choose = [&](int32_t row) {
      buttons.GetPresetsButton().Click(false);
      auto& menu = static_cast<YMenu&>(*YWindows::GetInstance()->windows.back());
      // Five presets are stored, but the empty one can't be drawn, so four are listed. Row 1 is
      // therefore 00FF00 and not the empty one.
      EXPECT_EQ(menu.GetItemCount(), 4 + 3);
      windows.desktop->Advance(100);
      KeepScreen(*windows.desktop, std::string("preset-menu-pictures-") + skin);
      menu.SelectIndex(row);
      windows.PressKey(YKeyEnter);
    };
    choose(1);
    EXPECT_EQ(object.value, "00FF00");
    object.value = "808080";
    choose(4);
    EXPECT_EQ(&windows.GetTop(), &host);

    buttons.ShowPresetWindow();
    windows.desktop->Advance(100);
    KeepScreen(*windows.desktop, std::string("presets-pictures-") + skin);
    const auto press = [&](const YString& button) {
      windows.Find<YButton>(windows.GetTop(), "splitter/listbox/" + button).Click({});
      windows.Run();
    };
    object.hasNote = false;
    press("replace");
    windows.PressKey(YKeyEnter);
    EXPECT_EQ(&windows.GetTop(), &host);
    const std::string saved = windows.home.Read(kFile);
    // The preset that held 00FF00 now holds 808080 and has lost its note, so a replacement writes
    // the preset afresh and merges nothing.
    EXPECT_EQ(saved.find("00FF00"), saved.npos);
    EXPECT_NE(saved.find("<preset value=\"808080\"/>"), saved.npos) << saved;
    buttons.ShowPresetWindow();
    press("add");
    EXPECT_EQ(&windows.GetTop(), &host) << "it is there, without a question";
  }
}

TEST(PresetPictures, AreKeptForLookingAt) {
  for (const char* skin : {"Silver", "Default"}) {
    const SkinnedWindows windows(YString::FromCString(skin));
    TestObject object;
    YPresetManagerT<TestObject> manager(object, "Test");
    for (const char* name : {"Neutral", "Wider mix", "Air & <space>"})
      manager.SaveNewPreset(YString::FromCString(name));
    const auto keep = [&](const char* name, YControl& window) {
      window.ShowModeless();
      windows.desktop->Advance(100);
      KeepScreen(*windows.desktop, std::string(name) + "-" + skin);
    };
    YPresetWindow window(manager, nullptr);
    keep("presets", window);
    YPresetMenu menu(manager);
    keep("preset-menu", menu);
  }
}

}  // namespace
