// Changes of the presets file while others change it, too.
#include "presets/preset_library.h"

#include "presets/presets_fixture.h"
#include "support/full_disk.h"
#include "support/reports.h"

namespace {

// The windows share the manager, its object and the file, while each holds a document of its own.
// So a test can change the file through one window and see how the other, whose document is
// outdated by then, deals with that.
class Library : public Presets {
 protected:
  /// Another window on the same file.
  struct Window {
    explicit Window(YPresetManagerBase& manager) : library(manager) { library.Read(); }
    /// The element at a place, such as "F/A", by the names on the way there.
    YXMLItem& At(const std::string& path) const {
      // An empty path leaves this at the document itself, the place outside of folders.
      YXMLItem* item = &library.GetDocument();
      // For "F/A" the first round takes "F" from 0 to 1, the second "A" from 2 to 3, and start
      // becomes 4, behind the end. After the last slash find() gives npos, which min() turns into
      // the length. The path has to exist, because the result is dereferenced.
      for (size_t start = 0; start < path.size();) {
        const size_t end = std::min(path.find('/', start), path.size());
        const YString name = YString::FromUTF8(path.substr(start, end - start));
        YXMLItem* const folder = item->FindSubItem("Directory", "Name", name);
        item = folder ? folder : item->FindSubItem("preset", "name", name);
        start = end + 1;
      }
      return *item;
    }
    YPresetLibrary library;
  };

  // Reads the file, not a window's document, so it tells what has been saved. Nested folders
  // appear in the same flat list.
  std::string Folders() const {
    YXMLItem document;
    document.LoadWholeFile(home / kFile);
    std::string names;
    YXMLTreeIterator items(document);
    while (const YXMLItem* const item = items.Next()) {
      if (item->GetName() == "Directory")
        names += item->GetRequiredAttribute("Name").ToStdString() + ",";
    }
    return names;
  }
};

TEST_F(Library, StartsWithoutAFile) {
  Window window(manager);
  EXPECT_FALSE(window.library.FindCurrentPreset());
  window.At("").SaveToFile(home / "exported");
  ASSERT_TRUE(window.library.AddFolder(window.At(""), "New folder "));
  object.value = "first";
  ASSERT_TRUE(window.library.AddPreset(window.At("New folder "), "A", window.library.MakeDraft()));
  object.value = "second";
  ASSERT_TRUE(window.library.AddPreset(window.At(""), "B", window.library.MakeDraft()));
  // Presets outside of folders come first in this order, although the folder was added before B: B
  // has index 0 and A has 1.
  EXPECT_EQ(Names(), "B A ");
  EXPECT_EQ(Folders(), "New folder ,");
  EXPECT_EQ(window.library.FindCurrentPreset(), &window.At("B"));

  window.library.LoadPreset(window.At("New folder /A"));
  EXPECT_EQ(object.value, "first");
  EXPECT_EQ(manager.GetCurrentPlace().index, 1) << "behind those outside of folders";
}

TEST_F(Library, KeepsWhatAnotherWindowHasChanged) {
  WriteFile(R"(<Directory Name="F"><preset name="A" value="old"/></Directory>)");
  Window one(manager), other(manager);
  object.value = "mine";
  ASSERT_TRUE(one.library.AddPreset(one.At("F"), "B", one.library.MakeDraft()));
  // This window still shows F without B. The new preset has to join what the file holds by now, so
  // B stays and C gets index 2.
  ASSERT_TRUE(other.library.AddPreset(other.At("F"), "C", other.library.MakeDraft()));
  EXPECT_EQ(Names(), "A B C ");
  EXPECT_EQ(manager.GetCurrentPlace().index, 2);

  // A preset stays known wherever it lies now.
  ASSERT_TRUE(other.library.Remove(other.At("F/A")));
  ASSERT_TRUE(one.library.ReplacePreset(one.At("F/B"), one.library.MakeDraft()));
  EXPECT_EQ(Names(), "B C ");
}

TEST_F(Library, ChangesNothingThatTheUserHasNotSeen) {
  WriteFile(R"(<Directory Name="F"><preset name="A"/></Directory><preset name="B"/>)");
  Window one(manager), other(manager);
  object.value = "newer";
  ASSERT_TRUE(one.library.ReplacePreset(one.At("B"), one.library.MakeDraft()));
  // The window shows B with its former content, so the removal is refused and the file stays as it
  // is. The refused call brings the window up to date, which is why the same call succeeds next.
  EXPECT_FALSE(other.library.Remove(other.At("B")));
  EXPECT_EQ(Names(), "B A ");
  EXPECT_TRUE(other.library.Remove(other.At("B"))) << "now it has been seen";

  ASSERT_TRUE(one.library.AddPreset(one.At("F"), "C", one.library.MakeDraft()));
  EXPECT_FALSE(other.library.Remove(other.At("F")))
      << "with a preset that only the other one shows";
  EXPECT_EQ(Names(), "A C ");
  ASSERT_TRUE(one.library.RenameFolder(one.At("F"), "G"));
  EXPECT_FALSE(other.library.AddPreset(other.At("F"), "D", other.library.MakeDraft()));
  EXPECT_EQ(Names(), "A C ");
}

TEST_F(Library, HandsOutWhatTheFileHoldsNow) {
  WriteFile(R"(<Directory Name="F"><preset name="A" value="old"/></Directory><preset name="B"/>)");
  Window one(manager), other(manager);
  // Gives the number of presets that arrive in the exported file, those in subfolders included.
  // The export goes through the window that is out of date.
  const auto getExported = [&](const std::string& folder) {
    other.library.ExportFolder(other.At(folder), home / "x.ypresets");
    YXMLItem exported;
    exported.LoadWholeFile(home / "x.ypresets");
    return YPresetManagerBase::CollectPresets(exported).size();
  };
  object.value = "new";
  ASSERT_TRUE(one.library.ReplacePreset(one.At("F/A"), one.library.MakeDraft()));
  ASSERT_TRUE(one.library.AddPreset(one.At("F"), "C", one.library.MakeDraft()));
  object.value = "";
  other.library.LoadPreset(other.At("F/A"));
  EXPECT_EQ(object.value, "new");
  EXPECT_EQ(getExported("F"), 2u);

  // What is gone there is still here.
  ASSERT_TRUE(one.library.Remove(one.At("F")));
  // With F gone from the file, the window's own element is used. That it still says "old" also
  // shows that the load and the export before have not renewed the window's document.
  other.library.LoadPreset(other.At("F/A"));
  EXPECT_EQ(object.value, "old");
  EXPECT_EQ(getExported("F"), 1u);
  // The whole document can be had from the file, which holds B alone. Once the file can't be read,
  // the window's document stands in, with A and B.
  EXPECT_EQ(getExported(""), 1u);
  home.Write(kFile, "<presets><preset name=\"B\"/>");
  EXPECT_EQ(getExported(""), 2u) << "the file is damaged";
}

TEST_F(Library, TakesInFoldersFromFiles) {
  WriteFile(R"(<Directory Name="F"><preset name="A"/><preset name="B"/></Directory>)"
            R"(<preset name="C"/>)");
  home.Write("x.ypresets", R"(<Directory Name="X"><preset name="D"/><preset value="1"/>)"
                           R"(<Directory Name="G"><preset/><preset name="E"/></Directory>)"
                           R"(</Directory>)");
  Window one(manager), other(manager);
  YXMLItem folder;
  one.library.ReadFolder(home / "x.ypresets", folder);
  EXPECT_EQ(YPresetLibrary::RemoveUnnamed(folder), 2);

  manager.SetCurrentPreset(one.At("C"));
  ASSERT_TRUE(one.library.AddFolder(one.At("F"), "H"));
  // The window doesn't show H yet, which would be lost with the old content. As with a removal,
  // the refusal updates the window, and the second call goes through.
  EXPECT_FALSE(other.library.ReplaceContent(other.At("F"), folder)) << "nobody has agreed to that";
  EXPECT_EQ(Names(), "C A B ");
  const YXMLItem* const left = other.library.ReplaceContent(other.At("F"), folder);
  // The result is F as the window shows it afterwards, under its own name and not X. H is gone,
  // and G has come along as a subfolder.
  EXPECT_EQ(left, &other.At("F"));
  EXPECT_EQ(Names(), "C D E ");
  EXPECT_EQ(Folders(), "F,G,");
  EXPECT_EQ(other.library.FindCurrentPreset(), &other.At("C"));

  for (const char* broken : {"", "<a><preset name=\"A\"/>", "<a><Directory><a/></Directory></a>"}) {
    home.Write("x.ypresets", broken);
    EXPECT_NE(MessageOf([&] { one.library.ReadFolder(home / "x.ypresets", folder); }),
              "nothing thrown");
  }

  one.library.ExportFolder(one.At("C"), home / "x.ypresets");
  one.library.ReadFolder(home / "x.ypresets", folder);
  YPresetManagerT<TestObject> colors(object, "Colors");
  EXPECT_EQ(MessageOf([&] { Window(colors).library.ReadFolder(home / "x.ypresets", folder); }),
            "It holds no presets for this window.");
}

TEST_F(Library, TellsApartWhatLooksAlike) {
  WriteFile(R"(<preset name="A"/><preset name="B"/><preset name="A"/>)");
  Window window(manager);
  // The name alone would lead to the first A, so the element is reached as the neighbour of B. Had
  // the first A been removed, "B A " would be left.
  ASSERT_TRUE(window.library.Remove(*window.At("B").GetNext()));
  EXPECT_EQ(Names(), "A B ");
}

/// The song may step on while the user thinks of a name.
TEST_F(Library, LeavesWhatWasLoadedMeanwhileTheCurrentPreset) {
  WriteFile(R"(<preset name="A" value="a"/><preset name="B" value="b"/>)");
  Window window(manager);
  const auto getValue = [&](const std::string& name) {
    manager.ApplyPresetItem(window.At(name));
    return object.value;
  };
  for (const bool replaces : {false, true}) {
    object.value = "mine";
    // The draft keeps "mine" while the steps below load other values into the object. Made after
    // them, it would hold what was loaded last.
    YPresetLibrary::Draft draft = window.library.MakeDraft();
    for (int i = 0; i < 2; ++i) manager.LoadPresetByOffset(1);  // around
    const YString playing = manager.GetCurrentPlace().path;
    ASSERT_TRUE(replaces ? window.library.ReplacePreset(window.At("B"), std::move(draft))
                         : window.library.AddPreset(window.At(""), "N", std::move(draft)));
    // Here the saved preset must not become the current one, unlike a preset that is added with
    // nothing loaded since its draft.
    EXPECT_EQ(manager.GetCurrentPlace().path, playing);
    EXPECT_EQ(getValue(replaces ? "B" : "N"), "mine");
  }
}

TEST_F(Library, KeepsAttributesOfReplacedPresets) {
  WriteFile(R"(<preset name="A" compressed="1" ExchangeIndex="3" value="old">78</preset>)");
  Window window(manager);
  object.value = "new";
  YXMLItem* const replaced =
      window.library.ReplacePreset(window.At("A"), window.library.MakeDraft());
  ASSERT_TRUE(replaced);
  YXMLItem item;
  // Looks at the preset as it is after unpacking. The ExchangeIndex comes from the element that
  // was replaced, whose text of a single byte can't be unpacked, and the value comes from the
  // draft.
  YPresetManagerBase::ReadCompressedElement(*replaced, item);
  EXPECT_EQ(item.GetRequiredAttribute("ExchangeIndex"), "3");
  EXPECT_EQ(item.GetRequiredAttribute("value"), "new");
  EXPECT_EQ(Names(), "A ");
}

TEST_F(Library, LosesNothingToAFullDisk) {
  WriteFile(R"(<preset name="A" value="kept"/><preset name="B"/>)");
  Window window(manager);
  YXMLItem& shown = window.At("A");
  {
    const ExpectedReport report("Probably disk full.");
    const FullDisk disk;
    EXPECT_NE(MessageOf([&] { window.library.Remove(shown); }), "nothing thrown");
    EXPECT_NE(MessageOf([&] {
                window.library.AddPreset(window.At(""), "C", window.library.MakeDraft());
              }),
              "nothing thrown");
  }
  window.library.LoadPreset(shown);
  EXPECT_EQ(object.value, "kept");
  EXPECT_EQ(Names(), "A B ");
}

TEST_F(Library, LeavesFilesAloneThatItCannotShow) {
  for (const std::string damaged :
       {"<presets><preset name=\"A\"/>", "<presets><Directory><preset/></Directory></presets>"}) {
    std::filesystem::create_directories(home.Path() / "Kestova");
    home.Write(kFile, damaged);
    YPresetLibrary library(manager);
    EXPECT_NE(MessageOf([&] { library.Read(); }), "nothing thrown");
    // After the failed Read() the document doesn't stand for the file. Saving it with the new
    // folder would wipe out what may still be rescued, so this has to throw as well.
    EXPECT_NE(MessageOf([&] { library.AddFolder(library.GetDocument(), "F"); }), "nothing thrown");
    EXPECT_EQ(home.Read(kFile), damaged);
  }
}

}  // namespace
