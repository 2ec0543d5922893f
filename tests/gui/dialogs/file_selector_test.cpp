// The file selector on a disk of its own, used through its buttons as the user does.
#include "gui/dialogs/file_selector.h"

#include <sys/stat.h>

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/dialogs/file_buttons.h"
#include "gui/dialogs/skinned_windows.h"
#include "io/xml/xml_item.h"

namespace {

// Runs a file selector in a bare window over a temporary folder, presses its buttons, and checks
// both what the lists show and what lies on the disk. The constructor fills the disk and opens
// Presets/Stereo, so the tests start with that folder selected. Files and Folders turn the visible
// rows into one string to compare; Exists and the disk's Read look behind them. Where renaming,
// creating or deleting is allowed, the button opens another window, which Enter or Confirm
// answers. WholeDisk repeats the setup without a root and with HOME turned to the temporary
// folder.
class FileSelectorTest : public testing::Test {
 protected:
  FileSelectorTest() : FileSelectorTest("Silver", true) {}
  // Members are set up in the order they are declared, not in that of this list: disk and window
  // come before the selector, which needs both. Folders and files are written afterwards, so Open
  // has to come last.
  FileSelectorTest(const YString& skin, bool hasRoot)
      : windows(skin),
        selector(window.AddChild<YFileSelector>("fileselector", hasRoot ? Root() : YString())) {
    for (const char* folder : {"Music/Takes", "Presets/Drums", "Presets/Stereo", "Samples"})
      std::filesystem::create_directories(disk.Path() / folder);
    // Written out of order, while the lists are expected sorted. The content is the file's own
    // name, which shows later which file stands behind a new name.
    for (const char* file : {"toys.ypresets", "Mastering.ypresets", "Notes.txt"})
      disk.Write(std::string("Presets/Stereo/") + file, file);
    window.InitializeWindow(nullptr, "Files", {736, 476});
    window.SetClientControl(&selector);
    window.ShowModeless();
    Open("Presets/Stereo");
  }

  void Open(const YString& folder, const YString& file = {}) {
    selector.OpenFolder(folder, file);
    windows.Run();
  }
  static YButton& Find(YControl& parent, const YString& name) {
    return SkinnedWindows::Find<YButton>(parent, name);
  }
  /// Also one that is disabled: what it does mustn't hang on that.
  void Press(YControl& list, const YString& button) {
    Find(list, button).Click({});
    windows.Run();
  }
  bool IsAsking() { return &windows.GetTop() != &window; }
  void Keep(const std::string& name) {
    windows.desktop->Advance(100);
    KeepScreen(*windows.desktop, name);
  }
  /// Answers a question with "Yes", and closes a message.
  void Confirm() { Press(windows.GetTop(), "Button0"); }
  void Enter(std::u16string_view text) {
    windows.PressKey(YKeyDelete);  // what was proposed is selected
    windows.desktop->Type(text);
    windows.PressKey(YKeyEnter);
  }
  // Names as shown, so a hidden extension is missing, each followed by a blank; an empty list
  // gives an empty string.
  std::string Files() {
    std::string names;
    for (const auto& row : *files.EnsureItemList())
      names += row->GetContent()->GetText().ToStdString() + " ";
    return names;
  }
  std::string Folders() {
    std::string names;
    // Goes row by row until there is no item. Folders inside closed ones don't count: Takes is
    // missing while Music is closed.
    for (int32_t i = 0; const YTreeControlItem* const item = tree.GetItemAtIndex(i); ++i)
      names += item->GetText().ToStdString() + " ";
    // Cuts up to the first blank, so "tmp Music Samples " becomes "Music Samples "; the root's own
    // name must have no blank in it.
    return names.substr(names.find(' ') + 1);  // without the root
  }
  YString Root() const { return YString::FromUTF8(disk.Path().native()); }
  bool Exists(const std::string& path) const { return YFile::Exists(disk / path); }

  SkinnedWindows windows;
  TempFolder disk;
  YControl window{nullptr, "Files"};
  YFileSelector& selector;
  YDirectoryTreeControl& tree = selector.GetDirectoryTree();
  YFileListBox& files = selector.GetFileList();
};

TEST_F(FileSelectorTest, ShowsTheFilesOfTheSelectedFolder) {
  EXPECT_EQ(Folders(), "Music Presets Drums Stereo Samples ");
  EXPECT_EQ(Files(), "Mastering.ypresets Notes.txt toys.ypresets ");
  EXPECT_EQ(selector.GetSelectedFileName(), "");
  Keep("file_selector");

  selector.SelectFile("toys.ypresets");
  // One filter with one extension hides it in the list, but the selected name keeps it; with two
  // filters the list shows extensions again.
  selector.SetFilters({{"Presets", "ypresets"}});
  EXPECT_EQ(Files(), "Mastering toys ");
  EXPECT_EQ(selector.GetSelectedFileName(), "toys.ypresets");
  selector.SetFilters({{"Presets", "ypresets"}, {"Texts", "txt"}});
  EXPECT_EQ(Files(), "Mastering.ypresets Notes.txt toys.ypresets ");
  EXPECT_EQ(files.GetSelectedPath(), disk / "Presets/Stereo/toys.ypresets");

  // What doesn't exist is cut off: the nearest folder that does is Presets.
  Open("Presets/none/deeper");
  EXPECT_EQ(selector.GetCurrentPath(), "Presets");
}

TEST_F(FileSelectorTest, ShowsWhatItsOptionsName) {
  auto& plain = window.AddChild<YFileSelector>("plain", Root(), YShowCaptions);
  selector.SetVisible(false);
  window.SetClientControl(&plain);
  window.Refresh();
  plain.OpenFolder("Presets/Stereo", "Notes.txt");
  Keep("file_selector_captions");
  const YDirectoryTreeControl& folders = plain.GetDirectoryTree();
  EXPECT_EQ(folders.caption, "Directory tree");
  EXPECT_EQ(folders.GetSelectedItem()->GetContent()->image.index(), 0u);
  EXPECT_EQ(folders.layouts.size(), 1u) << "more than the scroll bar";
  EXPECT_EQ(plain.GetFileList().layouts.size(), 1u);

  plain.OpenFolder("Presets");
  plain.GetButtons().AddFolderPanel(YControlType::NoBackground);
  plain.GetButtons().AddFilePanel(YControlType::NoBackground);
  window.Refresh();
  Keep("file_selector_flat_buttons");
  EXPECT_EQ(Find(plain.GetDirectoryTree(), "create").controlType, YControlType::NoBackground);
  EXPECT_FALSE(Find(plain.GetFileList(), "delete").enabled);
}

TEST_F(FileSelectorTest, FollowsTheTreeAndTheDisk) {
  const auto change = [&](YTreeControlItem* item) {
    tree.SelectItem(item, true);
    windows.Run();
  };
  YTreeControlItem& presets = *tree.GetRoot()->FindChild("Presets");
  // Made behind the tree's back, so it shows only after Presets has been closed and opened again.
  std::filesystem::create_directories(disk.Path() / "Presets/New");
  EXPECT_EQ(Folders(), "Music Presets Drums Stereo Samples ");
  tree.ToggleOpen(presets);  // with the selected folder in it
  windows.Run();
  // Closing hides the selected Stereo, so the selection moves up to Presets, which has no files of
  // its own.
  EXPECT_EQ(selector.GetCurrentPath(), "Presets");
  EXPECT_EQ(Files(), "");
  tree.ToggleOpen(presets);
  EXPECT_EQ(Folders(), "Music Presets Drums New Stereo Samples ");

  std::filesystem::remove_all(disk.Path() / "Presets/New");
  // The item outlives its folder until the tree reads again; selecting it turns the file list off.
  change(presets.FindChild("New"));
  EXPECT_FALSE(files.enabled);
  change(presets.FindChild("Stereo"));
  EXPECT_TRUE(files.enabled);
  EXPECT_EQ(Files(), "Mastering.ypresets Notes.txt toys.ypresets ");
}

TEST_F(FileSelectorTest, ComesBackToFolderAndFile) {
  selector.SelectFile("Notes.txt");
  YXMLItem state;
  selector.SaveState(state);
  Open("Music");
  selector.RestoreState(state);
  windows.Run();
  EXPECT_EQ(selector.GetCurrentPath(), "Presets/Stereo");
  EXPECT_EQ(selector.GetSelectedFileName(), "Notes.txt");

  std::filesystem::remove_all(disk.Path() / "Presets/Stereo");
  tree.ReadAgain();
  selector.RestoreState(state);
  windows.Run();
  EXPECT_EQ(selector.GetCurrentPath(), "Presets");
  EXPECT_EQ(selector.GetSelectedFileName(), "");
}

TEST_F(FileSelectorTest, TouchesOnlyWhatTheUserHasPicked) {
  for (const YString& button : {YString("rename"), YString("delete")}) {
    EXPECT_FALSE(Find(files, button).enabled);
    Press(files, button);
    EXPECT_FALSE(IsAsking());
  }
  Open("");
  for (const YString& button : {YString("rename"), YString("delete")}) {
    EXPECT_FALSE(Find(tree, button).enabled);
    Press(tree, button);
    EXPECT_FALSE(IsAsking());
  }
  Open("Presets/Stereo");
  files.SetFocus();
  windows.PressKey(YKeyDown);
  EXPECT_EQ(selector.GetSelectedFileName(), "Mastering.ypresets");
  selector.SelectFile("Notes.txt");
  Press(files, "delete");
  windows.PressKey(YKeyEnter);  // "No"
  EXPECT_TRUE(Exists("Presets/Stereo/Notes.txt"));
  Press(files, "delete");
  Confirm();
  EXPECT_EQ(Files(), "Mastering.ypresets toys.ypresets ");
  EXPECT_EQ(selector.GetSelectedFileName(), "");
}

TEST_F(FileSelectorTest, DeletesFoldersButNothingBehindLinks) {
  // The target counts from the folder of the link, so ../Stereo is Presets/Stereo. Deleting Drums
  // must take the link and leave what it points to.
  std::filesystem::create_directory_symlink("../Stereo", disk.Path() / "Presets/Drums/link");
  Open("Presets/Drums");
  Press(tree, "delete");
  Confirm();
  EXPECT_EQ(Folders(), "Music Presets Stereo Samples ");
  EXPECT_EQ(selector.GetCurrentPath(), "Presets");
  EXPECT_EQ(disk.Read("Presets/Stereo/Notes.txt"), "Notes.txt");

  // The same two clicks again would delete the folder around it.
  const auto isPicked = [&] {
    return Find(tree, "rename").enabled && Find(tree, "delete").enabled;
  };
  // Presets was selected by the deletion, not by the user; moving away and back with the keys
  // makes it a picked one.
  EXPECT_FALSE(isPicked());
  Press(tree, "delete");
  EXPECT_FALSE(IsAsking());
  tree.SetFocus();
  for (const int key : {YKeyDown, YKeyUp}) windows.PressKey(key);
  EXPECT_EQ(selector.GetCurrentPath(), "Presets");
  EXPECT_TRUE(isPicked());

  // It may have gone between question and answer.
  Open("Music");
  Press(tree, "delete");
  std::filesystem::remove_all(disk.Path() / "Music");
  // "Yes" now finds no folder and brings an error, which the second Confirm closes; the folder
  // still leaves the tree.
  Confirm();
  EXPECT_TRUE(IsAsking());  // an error
  Confirm();
  EXPECT_EQ(Folders(), "Presets Stereo Samples ");
}

TEST_F(FileSelectorTest, RenamesFoldersWithTheirFiles) {
  Press(tree, "rename");
  // Blanks around a name are dropped.
  Enter(u" Wide ");
  EXPECT_EQ(Folders(), "Music Presets Drums Wide Samples ");
  EXPECT_EQ(selector.GetCurrentPath(), "Presets/Wide");
  selector.SelectFile("Notes.txt");
  EXPECT_EQ(files.GetSelectedPath(), disk / "Presets/Wide/Notes.txt");

  // One that is taken stays what it is.
  Press(tree, "rename");
  Enter(u"Drums");
  Confirm();
  EXPECT_EQ(selector.GetCurrentPath(), "Presets/Wide");
  EXPECT_EQ(Folders(), "Music Presets Drums Wide Samples ");
}

TEST_F(FileSelectorTest, RenamesFilesAndKeepsTheExtensionsThatItHides) {
  Open("Presets/Stereo", "toys.ypresets");
  Press(files, "rename");
  // No filter, no hidden extension: the whole name is replaced, .ypresets included.
  Enter(u"A.txt");
  EXPECT_EQ(Files(), "A.txt Mastering.ypresets Notes.txt ");
  EXPECT_EQ(selector.GetSelectedFileName(), "A.txt");

  selector.SetFilters({{"Presets", "ypresets"}});
  selector.SelectFile("Mastering.ypresets");
  // Loud becomes Loud.ypresets; the second name has the extension already and gets no other. The
  // renamed file stays selected, so the next turn needs no new selection.
  for (const auto* name : {u"Loud", u"Louder.ypresets"}) {
    Press(files, "rename");
    Enter(name);
  }
  EXPECT_EQ(selector.GetSelectedFileName(), "Louder.ypresets");
  EXPECT_EQ(disk.Read("Presets/Stereo/Louder.ypresets"), "Mastering.ypresets");
}

TEST_F(FileSelectorTest, RefusesNamesThatLeadElsewhere) {
  for (const auto* name : {u"", u".", u"..", u"../x", u"/"}) {
    for (YControl* const list : {static_cast<YControl*>(&tree), static_cast<YControl*>(&files)}) {
      selector.SelectFile("Notes.txt");
      Press(*list, "rename");
      Enter(name);
      EXPECT_TRUE(IsAsking());
      Confirm();
      // The old path breaks if either the folder or the file was renamed, so one check does for
      // both lists.
      EXPECT_EQ(disk.Read("Presets/Stereo/Notes.txt"), "Notes.txt");
    }
  }
  Press(tree, "create");
  // Would end in Presets/b. It must be refused as a whole, without leaving the first step, a,
  // behind.
  Enter(u"a/../../b");
  Confirm();
  EXPECT_EQ(Folders(), "Music Presets Drums Stereo Samples ");
  EXPECT_FALSE(Exists("Presets/Stereo/a"));
  Press(tree, "create");
  Enter(u"a/b");
  EXPECT_EQ(selector.GetCurrentPath(), "Presets/Stereo/a/b");
  EXPECT_TRUE(Exists("Presets/Stereo/a/b"));
}

TEST_F(FileSelectorTest, TellsNamesApartThatLookAlike) {
  // The second one is no text.
  for (const char* name : {"r\xC3\xA9sum\xC3\xA9", "r\xE9sum\xE9", "Resume", "resume"})
    disk.Write(std::string("Samples/") + name, name);
  // Resume and resume differ only in case, so this needs a disk that tells them apart.
  Open("Samples", "resume");
  Press(files, "delete");
  Confirm();
  EXPECT_EQ(selector.GetSelectedFileName(), "");
  EXPECT_EQ(files.GetItemCount(), 3);
  EXPECT_FALSE(Exists("Samples/resume"));

  // The name that is no UTF-8 is expected in the last row; its content proves that the right file
  // was renamed.
  files.SelectIndex(2);
  Press(files, "rename");
  Enter(u"z");
  EXPECT_EQ(disk.Read("Samples/z"), "r\xE9sum\xE9");
}

TEST_F(FileSelectorTest, LetsFoldersSayHowTheyLook) {
  YBitmap picture({16, 16});
  YStdFileStream file(disk / "Presets/.directoryicon", YOpenWrite | YOpenCreate);
  SavePNG(picture, file);
  // The picture has to be on the disk before the tree reads it, and the stream is used again
  // below.
  file.Close();
  disk.Write("Presets/Drums/.directoryicon", "damaged");
  disk.Write("Presets/Drums/.dirsettings", "<a font=\"Bold\"/>");
  disk.Write("Music/.dirsettings", "damaged");
  // Nobody has asked for these: they mustn't hold anybody up.
  YBitmap huge({257, 1});
  file.Open(disk / "Samples/.directoryicon", YOpenWrite | YOpenCreate);
  SavePNG(huge, file);
  file.Close();
  // Longer than 64 KiB through its blanks and the tag; the expected plain font shows that it is
  // passed over.
  disk.Write("Samples/.dirsettings", "<a font=\"Bold\"/>" + std::string(64 * 1024, ' '));
  std::filesystem::create_directory(disk.Path() / "Pipes");
  // Opening a pipe for reading waits for a writer, and there is none: a tree that simply opened
  // these would hang the test.
  mkfifo((disk.Path() / "Pipes/.directoryicon").c_str(), 0600);
  mkfifo((disk.Path() / "Pipes/.dirsettings").c_str(), 0600);
  tree.ReadAgain();
  const auto look = [&](const YString& folder) {
    Open(folder);
    const YContentDataRef content = tree.GetSelectedItem()->GetContent();
    return std::pair(std::holds_alternative<YStdIcon>(content->image), content->font);
  };
  EXPECT_EQ(look("Music"), std::pair(true, kControlFont));
  EXPECT_EQ(look("Samples"), std::pair(true, kControlFont));
  EXPECT_EQ(look("Pipes"), std::pair(true, kControlFont));
  EXPECT_EQ(look("Presets"), std::pair(false, kControlFont));
  // Its own picture is damaged, but its settings count by themselves: the font is bold all the
  // same.
  EXPECT_EQ(look("Presets/Drums"), std::pair(false, YStdFont::Bold));
}

TEST_F(FileSelectorTest, MixesFilesAndFoldersWhereAsked) {
  disk.Write("A.txt", "");
  auto& list = window.AddChild<YFileListBox>("list", true);
  list.SetDirectory(Root());
  std::string rows;
  for (const auto& row : *list.EnsureItemList()) rows += row->GetText().ToStdString() + " ";
  // Files and folders are sorted together as one list; the tree below puts folders first, so there
  // A.txt comes last.
  EXPECT_EQ(rows, "A.txt Music Presets Samples ");
  list.SelectFile("Music");
  EXPECT_EQ(list.GetSelectedPath(), "");

  auto& mixed =
      window.AddChild<YDirectoryTreeControl>("tree", Root(), YDirectoryTreeControl::ShowFiles);
  const auto& items = mixed.GetRoot()->GetChildren();
  EXPECT_EQ(items.front()->GetText(), "Music");
  EXPECT_EQ(items.back()->GetText(), "A.txt");
  EXPECT_FALSE(items.back()->HasItems());
}

/// As file dialogs show it, with a home of its own: the real one must survive a fault.
struct WholeDisk : FileSelectorTest {
  // The home member is set before this body runs, so it keeps the real HOME; that must be set, as
  // a string can't be made from null.
  WholeDisk() : FileSelectorTest("Default", false) { setenv("HOME", disk.Path().c_str(), 1); }
  ~WholeDisk() override { setenv("HOME", home.c_str(), 1); }
  const std::string home = std::getenv("HOME");
};

TEST_F(WholeDisk, HasWaysToTheFoldersOfTheUser) {
  Press(tree, "home");
  EXPECT_EQ(tree.GetCurrentItemPath(), Root());
  EXPECT_TRUE(tree.GetSelectedItem()->IsOpen());
  Keep("file_selector_whole_disk");

  Press(tree, "drives");
  Keep("file_selector_drives");
  // Home and Enter take the first entry, which is "/".
  windows.PressKey(YKeyHome);
  windows.PressKey(YKeyEnter);
  EXPECT_EQ(tree.GetCurrentItemPath(), "/");
  EXPECT_EQ(tree.GetItemAtIndex(0)->GetText(), "/");
}

TEST_F(WholeDisk, LeavesDrivesAndTheHomeAlone) {
  for (const YString& place : {YString("/"), YString("/proc"), Root()}) {
    Open(place);
    EXPECT_EQ(tree.GetCurrentItemPath(), place);
    for (const YString& button : {YString("rename"), YString("delete")}) {
      EXPECT_FALSE(Find(tree, button).enabled);
      // The direct Click must be ignored too; were a question to open, nothing here would say
      // "Yes" to it.
      Press(tree, button);
      EXPECT_FALSE(IsAsking());
    }
  }
}

}  // namespace
