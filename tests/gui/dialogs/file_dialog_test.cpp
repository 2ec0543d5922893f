// The file dialog on a disk of its own, as the user meets it.
#include "gui/dialogs/file_dialog.h"

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/window/layout.h"
#include "io/files/path.h"

namespace {

// Drives a real file dialog with keys and clicks over a temporary folder that serves as its root,
// and compares the path it hands out. Open builds and shows a dialog; TakeFile stores what it
// raises in chosen and destroys it, so a test must call Open again before it touches the dialog
// once more. Tests open several dialogs in a row to see what the next one remembers of the last.
// The two tests at the end do without the fixture and build dialogs for several screens and skins.
class FileDialogTest : public testing::Test, public YEventTarget {
 protected:
  FileDialogTest() {
    for (const char* folder : {"Presets/Drums", "Presets/Stereo", "Samples"})
      std::filesystem::create_directories(disk.Path() / folder);
    // Each file holds its own name as its content. Row numbers in the tests follow from these
    // three: with the preset filter Mastering is 0 and toys 1, without a filter Notes.txt comes
    // between them as 1.
    for (const char* file : {"Mastering.ypresets", "Notes.txt", "toys.YPRESETS"})
      disk.Write(std::string("Presets/Stereo/") + file, file);
    host.InitializeWindow(nullptr, "Host", {700, 500});
    host.ShowModeless();
  }

  // An empty folder skips SetPath, so the dialog comes up where the one before it was left. The
  // old dialog dies only when the new one is built, as the assignment comes after make_unique.
  void Open(YFileDialog::Mode mode, const YFileTypeFilterList& filters = {{"Presets", "ypresets"}},
            const YString& folder = {}, uint16_t options = YShowAsUsual, bool keep = false) {
    dialog = std::make_unique<YFileDialog>(&host, YString("Files"), mode, YString("Files"), filters,
                                           YString::FromUTF8(disk.Path().native()), options);
    dialog->OnFile.AddHandler<&FileDialogTest::TakeFile>(*this);
    if (!folder.IsEmpty()) dialog->SetPath(folder, keep);
    YContainer& custom = dialog->GetCustomArea();
    custom.AddLayout<YLayoutBottom>().AddControl(
        custom.AddChild<YCheckBox>("mono", YContentDataRef::FromText("Mono")));
    dialog->ShowModeless();
    windows.Run();
  }
  // The dialog is destroyed inside its own event, so it must not touch its members after raising
  // it. Taking the path relative to the disk keeps the name of the temporary folder out of the
  // expected values.
  void TakeFile(const YOnStringParams& file) {
    chosen = YPath::MakeRelative(file.text, YString::FromUTF8(disk.Path().native()));
    dialog.reset();
  }
  template <class Control = YControl>
  Control& Find(const YString& path) {
    return windows.Find<Control>(*dialog, path);
  }
  YFileSelector& Selector() { return Find<YFileSelector>("fileselector"); }
  YString Name() { return Find<YEdit>("filename").GetText(); }
  void Press(YControl& window, const YString& button) {
    windows.Find<YButton>(window, button).Click({});
    windows.Run();
  }
  // Works on whatever has the focus, and replaces the old text only if all of it is selected.
  void Type(std::u16string_view text) {
    windows.PressKey(YKeyDelete);  // what was proposed is selected
    windows.desktop->Type(text);
    windows.PressKey(YKeyEnter);
  }
  void ClickFile(int32_t index, int times = 1) {
    Click(Selector().GetFileList(), Selector().GetFileList().GetItemRect(index), times);
  }
  // The row is in the control's own coordinates: its middle is taken, then the places of dialog
  // and control are added. A 1 x 1 row at {50, 200} stays {50, 200}, as 1 / 2 is 0.
  void Click(YControl& control, const YRect& row, int times = 1) {
    YPoint place = row.TopLeft() + YPoint{row.Width() / 2, row.Height() / 2};
    place += dialog->GetPositionInParent() + control.GetAbsolutePosition();
    windows.desktop->Advance(1000);  // soon after a key, the mouse counts for nothing
    // The clock isn't advanced between the clicks, so two of them make a double click.
    for (; times > 0; --times) windows.desktop->Click({place.x, place.y});
    windows.Run();
  }
  // Means something only while there is a dialog: after TakeFile the pointer is null, and this is
  // true with no question open.
  bool IsAsking() { return &windows.GetTop() != dialog.get(); }

  // Members go in reverse order: the dialog before the host it was given, and both before the
  // windows.
  SkinnedWindows windows{"Silver"};
  TempFolder disk;
  YControl host{nullptr, "Host"};
  std::unique_ptr<YFileDialog> dialog;
  YString chosen;
};

TEST_F(FileDialogTest, SavesUnderANameWithItsExtension) {
  Open(YFileDialog::Save, {{"Presets", "ypresets"}}, "Presets/Stereo");
  EXPECT_EQ(Find<YEdit>("path").GetText(), "Presets/Stereo");
  EXPECT_FALSE(Find("filter").enabled);
  // Empty, blank or leading out of the folder: each is answered with a message, and the name must
  // be selected again for the next Type.
  for (const auto* name : {u"", u" ", u"../Bank", u"..", u"/tmp/Bank"}) {
    Type(name);
    ASSERT_TRUE(IsAsking()) << "no name for a file";
    Press(windows.GetTop(), "Button0");
    Find<YEdit>("filename").SelectAll();
  }
  Type(u"Bank");
  EXPECT_EQ(chosen, "Presets/Stereo/Bank.ypresets");
  Open(YFileDialog::Save);
  EXPECT_EQ(Name(), "Bank");
  // Nothing has written Bank.ypresets, so no question about replacing comes up; the extension
  // isn't added twice.
  Type(u"Bank.ypresets");
  EXPECT_EQ(chosen, "Presets/Stereo/Bank.ypresets");
}

TEST_F(FileDialogTest, AsksBeforeItReplacesAFile) {
  Open(YFileDialog::Save, {{"Presets", "ypresets"}}, "Presets/Stereo");
  ClickFile(0);
  EXPECT_EQ(Name(), "Mastering");
  ClickFile(1);
  EXPECT_EQ(Name(), "toys.YPRESETS") << "the other spelling would be another file";
  Find<YEdit>("filename").SetText("typed");
  Click(Selector().GetFileList(), YRect::At({50, 200}, {1, 1}));
  EXPECT_EQ(Name(), "typed") << "there is no file below the last one";
  ClickFile(0, 2);
  ASSERT_TRUE(IsAsking());
  windows.PressKey(YKeyEnter);  // "No"
  EXPECT_FALSE(IsAsking());
  EXPECT_EQ(chosen, "");
  Press(*dialog, "ok");
  Press(windows.GetTop(), "Button0");
  EXPECT_EQ(chosen, "Presets/Stereo/Mastering.ypresets");
}

TEST_F(FileDialogTest, LoadsWhatIsThere) {
  Open(YFileDialog::Load, {}, "Presets/Stereo");
  Press(*dialog, "ok");
  ASSERT_TRUE(IsAsking()) << "no file is selected";
  Press(windows.GetTop(), "Button0");
  // The list has the focus with nothing selected, so Down goes to the first row and Enter loads
  // it.
  windows.PressKey(YKeyDown);
  windows.PressKey(YKeyEnter);
  EXPECT_EQ(chosen, "Presets/Stereo/Mastering.ypresets");
  Open(YFileDialog::Load);
  // The default filter leaves out Notes.txt and takes the extension in capitals too, which makes
  // toys row 1.
  ClickFile(1, 2);
  EXPECT_EQ(chosen, "Presets/Stereo/toys.YPRESETS");

  chosen = {};
  Open(YFileDialog::Load);
  Find<YEdit>("path").SetText("Samples");
  Press(*dialog, "ok");
  EXPECT_TRUE(IsAsking()) << "the file of the last time lies elsewhere";
  // Tells a message from a finished dialog, for which IsAsking would be true as well.
  EXPECT_EQ(chosen, "");
}

TEST_F(FileDialogTest, ChangesNoFolderThatNobodyHasPicked) {
  Open(YFileDialog::Save, {}, "Presets/Drums");
  const auto isPicked = [&] { return Find("fileselector/splitter/DirectoryTree/delete").enabled; };
  EXPECT_FALSE(isPicked());
  dialog->CancelWindow();
  Open(YFileDialog::Save);
  EXPECT_EQ(Selector().GetCurrentPath(), "Presets/Drums");
  EXPECT_FALSE(isPicked());
  YDirectoryTreeControl& tree = Selector().GetDirectoryTree();
  // The item is selected already; the click alone counts as picking it.
  Click(tree, tree.GetItemRect(tree.GetSelectedItem()));
  EXPECT_TRUE(isPicked());

  dialog->CancelWindow();
  Open(YFileDialog::Save);
  Find<YEdit>("path").SetFocus();
  windows.PressKey(YKeyEnter);
  EXPECT_TRUE(isPicked());
}

TEST_F(FileDialogTest, GoesToTypedFolders) {
  Open(YFileDialog::Load);
  auto& path = Find<YEdit>("path");
  const auto go = [&](std::u16string_view folder) {
    path.SetFocus();
    path.SelectAll();
    Type(folder);
    // Noted before the message is closed, as IsAsking is false afterwards.
    const bool isRefused = IsAsking();
    if (isRefused) Press(windows.GetTop(), "Button0");
    return std::pair(Selector().GetCurrentPath(), isRefused);
  };
  EXPECT_EQ(go(u"Presets/Drums/.."), std::pair(YString("Presets"), false));
  EXPECT_EQ(go(u"/Presets//Stereo/"), std::pair(YString("Presets/Stereo"), false));
  EXPECT_EQ(go(u"Samples/../Presets/Drums/."), std::pair(YString("Presets/Drums"), false));
  // The folder is still the one of the check before, and the typed text stays to be corrected.
  EXPECT_EQ(go(u"none"), std::pair(YString("Presets/Drums"), true));
  EXPECT_EQ(path.GetText(), "none");
  Selector().GetDirectoryTree().OpenPath("Samples", true);
  windows.Run();
  EXPECT_EQ(path.GetText(), "Samples");
}

TEST_F(FileDialogTest, ChangesTheFolderThatIsTyped) {
  Open(YFileDialog::Save, {{"Presets", "ypresets"}}, "Samples");
  // Sets the text without Enter: the buttons must go by the field while the tree still stands on
  // Samples.
  const auto press = [&](const YString& folder, const YString& button) {
    Find<YEdit>("path").SetText(folder);
    Press(*dialog, "fileselector/splitter/DirectoryTree/" + button);
    return IsAsking();
  };
  EXPECT_FALSE(press("", "delete")) << "the root";
  EXPECT_TRUE(press("none", "delete")) << "there is no such folder";
  Press(windows.GetTop(), "Button0");
  EXPECT_FALSE(IsAsking());
  EXPECT_TRUE(press("Presets/Stereo", "delete"));
  windows.desktop->Advance(100);
  KeepScreen(*windows.desktop, "file-dialog-delete");
  Press(windows.GetTop(), "Button0");
  EXPECT_FALSE(YFile::Exists(disk / "Presets/Stereo"));
  EXPECT_TRUE(press("Presets/Drums", "create"));
  Type(u"New");
  EXPECT_TRUE(YFile::Exists(disk / "Presets/Drums/New"));
  EXPECT_TRUE(YFile::Exists(disk / "Samples"));
}

TEST_F(FileDialogTest, SavesInATypedFolder) {
  Open(YFileDialog::Save, {}, "Samples");
  Find<YEdit>("filename").SetText("Notes.txt");
  Find<YEdit>("path").SetText("none");
  Press(*dialog, "ok");
  ASSERT_TRUE(IsAsking()) << "there is no such folder";
  Press(windows.GetTop(), "Button0");
  YDirectoryTreeControl& tree = Selector().GetDirectoryTree();
  Click(tree, tree.GetItemRect(tree.GetSelectedItem()));
  EXPECT_EQ(Find<YEdit>("path").GetText(), "Samples");
  Find<YEdit>("path").SetText("Presets/Stereo");
  Press(*dialog, "ok");
  // Samples holds no files, so the question shows that the typed folder was looked into.
  ASSERT_TRUE(IsAsking()) << "there is such a file";
  Press(windows.GetTop(), "Button0");
  EXPECT_EQ(chosen, "Presets/Stereo/Notes.txt");

  Open(YFileDialog::Save, {}, "Presets/Stereo");
  Find<YEdit>("path").SetText("Samples");
  ClickFile(0, 2);
  Press(windows.GetTop(), "Button0");
  EXPECT_EQ(chosen, "Presets/Stereo/Mastering.ypresets") << "where the file was";
}

TEST_F(FileDialogTest, KeepsAFolderOfTheCaller) {
  // With a Notes.txt here too, the empty name in the second case can't come from a missing file.
  disk.Write("Samples/Notes.txt", "");
  Open(YFileDialog::Load, {}, "Presets/Stereo");
  ClickFile(1);
  struct Case {
    bool keep;
    YString folder, file;
  };
  // Without keep the remembered folder wins over Samples; with keep Samples wins and the
  // remembered name is dropped.
  for (const auto& [keep, folder, file] :
       {Case{false, "Presets/Stereo", "Notes.txt"}, Case{true, "Samples", ""}}) {
    dialog->CancelWindow();
    Open(YFileDialog::Load, {}, "Samples", YShowAsUsual, keep);
    EXPECT_EQ(Find<YEdit>("path").GetText(), folder);
    EXPECT_EQ(Selector().GetSelectedFileName(), file);
    EXPECT_FALSE(Find("fileselector/splitter/DirectoryTree/delete").enabled);
  }
}

TEST_F(FileDialogTest, ShowsNothingButFilesWhereAsked) {
  Open(YFileDialog::Save, {}, "Presets/Stereo", YShowAsUsual | YShowFilesOnly);
  for (const YString& hidden :
       {YString("path"), YString("pathLabel"), YString("fileselector/DirectoryTree/delete")})
    EXPECT_FALSE(Find(hidden).IsVisibleOnScreen());
  windows.desktop->Advance(100);
  KeepScreen(*windows.desktop, "file_dialog_files_only");
  ClickFile(0);
  Press(*dialog, "cancel");
  Open(YFileDialog::Load, {}, {}, YShowFilesOnly);
  Press(*dialog, "ok");
  EXPECT_EQ(chosen, "Presets/Stereo/Mastering.ypresets");
}

TEST_F(FileDialogTest, FindsFolderFilterAndNameAgain) {
  const YFileTypeFilterList filters = {{"Presets", "ypresets"}, {"Texts", "txt;htm"}, {"All", ""}};
  Open(YFileDialog::Save, filters, "Presets/Stereo");
  Press(*dialog, "filter");
  windows.desktop->Advance(100);
  KeepScreen(*windows.desktop, "file_dialog_filters");
  windows.PressKey(YKeyDown);
  windows.PressKey(YKeyEnter);
  EXPECT_EQ(Find<YButton>("filter").GetContent()->GetText(), "Texts (txt;htm)");
  // Only Notes.txt passes the text filter, so it is row 0.
  ClickFile(0);
  Find<YCheckBox>("custom/mono").SetOn(true);
  Press(*dialog, "cancel");
  EXPECT_EQ(chosen, "");

  Open(YFileDialog::Save, filters);
  EXPECT_EQ(Find<YButton>("filter").GetContent()->GetText(), "Texts (txt;htm)");
  EXPECT_EQ(Selector().GetCurrentPath(), "Presets/Stereo");
  EXPECT_EQ(Name(), "Notes.txt");
  EXPECT_TRUE(Find<YCheckBox>("custom/mono").IsOn());
  dialog->CancelWindow();

  // With the remembered folder gone, the next dialog goes to the nearest parent, without a
  // message.
  std::filesystem::remove_all(disk.Path() / "Presets/Stereo");
  Open(YFileDialog::Save);
  EXPECT_FALSE(IsAsking());
  EXPECT_EQ(Selector().GetCurrentPath(), "Presets");
}

TEST(FileDialogSizes, FitTheScreen) {
  const struct {
    double factor;
    plat::Size screen;
  } kCases[] = {{1, {1920, 1080}}, {2, {1366, 768}}, {1.5, {1280, 720}}, {2, {3840, 2160}}};
  for (const auto& [factor, screen] : kCases) {
    SCOPED_TRACE(screen.h);
    const SkinnedWindows windows("Silver", factor, screen);
    YFileDialog dialog(nullptr, "Files", YFileDialog::Save, "Files", {{"Presets", "ypresets"}});
    dialog.ShowModeless();
    const YRect place = YRect::At({dialog.x, dialog.y}, dialog.GetEffectiveSize());
    // The part on the screen equals the whole only if nothing sticks out.
    EXPECT_EQ(place & YRect::OfSize({screen.w, screen.h}), place);
    EXPECT_GE(place.Width(), screen.w / 3);
    // On 1080 lines the half is 540, so 769 counts and 768 is the most; on 2160 lines the height
    // must stay below 1080.
    EXPECT_LT(place.Height(), std::max(screen.h / 2, 769));
    EXPECT_EQ(windows.Find<YEdit>(dialog, "path").GetText(),
              YFile::GetSystemPath(YSystemFolder::Home));
    windows.desktop->Advance(100);
    KeepScreen(*windows.desktop, "file-dialog-" + std::to_string(screen.h));
  }
}

// Has no expectation of its own: it leaves four pictures, two skins by two modes, such as
// file-dialog-save-Silver.
TEST(FileDialogPictures, AreKeptForLookingAt) {
  for (const char* skin : {"Silver", "Default"}) {
    const SkinnedWindows windows(YString::FromCString(skin));
    for (const YFileDialog::Mode mode : {YFileDialog::Load, YFileDialog::Save}) {
      YFileDialog dialog(nullptr, "Files", mode, "Choose a preset directory",
                         {{"Preset directories", "ypresets"}});
      dialog.ShowModeless();
      windows.desktop->Advance(100);
      KeepScreen(*windows.desktop, std::string("file-dialog-") +
                                       (mode == YFileDialog::Save ? "save-" : "load-") + skin);
    }
  }
}

}  // namespace
