// What keeps presets from getting lost: saving, and merging files.
#include <signal.h>

#include <algorithm>

#include "io/files/file.h"
#include "io/files/memory_stream.h"
#include "presets/presets_fixture.h"
#include "support/process.h"
#include "support/reports.h"

namespace {

TEST_F(Presets, OfTwoProcessesAllStay) {
  const auto save = [&](const char* prefix) {
    for (int i = 0; i < 20; ++i)
      manager.SaveNewPreset(YString::FromCString(prefix) + YString::FromInteger(i));
  };
  // Both children save to the same file. Neither may write back a list that lacks what the other
  // has saved meanwhile, so 40 names have to remain, counted by the space behind each.
  const pid_t first = Fork([&] { save("a"); });
  const pid_t second = Fork([&] { save("b"); });
  EXPECT_EQ(WaitFor(first), 0);
  EXPECT_EQ(WaitFor(second), 0);
  const std::string names = Names();
  EXPECT_EQ(std::count(names.begin(), names.end(), ' '), 40) << names;
}

TEST_F(Presets, SurviveTheSuddenEndOfAProcess) {
  std::string saved;
  for (int round = 0; round < 5; ++round) {
    // The pipe tells the parent which presets are saved for certain: the child writes a byte after
    // a save has returned, and the parent waits for three. Later names aren't recorded, since the
    // kill may hit their saving.
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    const std::string prefix(1, static_cast<char>('a' + round));
    const pid_t child = Fork([&] {
      for (int i = 0;; ++i) {
        manager.SaveNewPreset(YString::FromUTF8(prefix + std::to_string(i)));
        if (write(ends[1], "", 1) != 1) return;
      }
    });
    char done;
    for (int i = 0; i < 3; ++i) {
      ASSERT_EQ(read(ends[0], &done, 1), 1);
      saved += prefix + std::to_string(i) + " ";
    }
    // Delays the kill by 0 to 1200 microseconds, so that it can hit the child at different points
    // of its work.
    usleep(static_cast<useconds_t>(300 * round));
    kill(child, SIGKILL);
    WaitFor(child);
    close(ends[0]);
    close(ends[1]);

    // Later ones may have been saved before the end came.
    const std::string names = Names();
    // The search goes on from the last hit, so the order is checked, too, while later presets may
    // lie in between. The space at the end of the name keeps "a1 " from matching "a10 ".
    size_t place = 0;
    for (size_t start = 0, end; (end = saved.find(' ', start)) != saved.npos; start = end + 1) {
      place = names.find(saved.substr(start, end + 1 - start), place);
      ASSERT_NE(place, names.npos) << saved << "\n" << names;
    }
  }
}

TEST_F(Presets, OfADamagedFileAreNotReplaced) {
  WriteFile(R"(<preset name="A"/>)");
  const std::string whole = home.Read(kFile);
  for (const std::string& damaged : {whole.substr(0, whole.size() - 10), whole.substr(0, 15),
                                     std::string("garbage"), std::string("\x89PNG\r\n<1>")}) {
    home.Write(kFile, damaged);
    // A save that took unreadable content for an empty list would leave "New" alone in the file.
    EXPECT_NE(MessageOf([&] { manager.SaveNewPreset("New"); }), "nothing thrown") << damaged;
    EXPECT_EQ(home.Read(kFile), damaged);
  }
  // There is nothing to lose in this one.
  home.Write(kFile, "");
  manager.SaveNewPreset("New");
  EXPECT_EQ(Names(), "New ");
}

TEST_F(Presets, DeliveredByAnInstallationAppearOnce) {
  home.Write("Testpresets.xml", R"(<p><preset name="A"/><preset name="B"/></p>)");
  // Asking for the path is what takes in the delivered file: its presets are merged into the
  // user's file, and it is deleted.
  EXPECT_EQ(manager.GetPresetsFilePath(), home / kFile);
  EXPECT_EQ(Names(), "A B ");
  EXPECT_FALSE(YFile::Exists(home / "Testpresets.xml"));

  // The next version brings one more; the user has changed a name meanwhile.
  WriteFile(R"(<preset name="Mine"/><preset name="B" value="my own"/>)");
  home.Write("Testpresets.xml", R"(<p><preset name="b"/><preset name="C"/></p>)");
  manager.GetPresetsFilePath();
  EXPECT_EQ(Names(), "Mine B C ");

  const ExpectedReport report("YPresetManagerBase::GetPresetsFilePath");
  // A delivery that can't be merged as a whole changes nothing: D stays out even where it stands
  // in front of the folder without a name. The delivered file is kept, and the path is returned
  // all the same.
  for (const std::string pending :
       {"<p><preset name=\"D\"/><Directory/></p>", "<p><preset name=\"D\"/>", ""}) {
    home.Write("Testpresets.xml", pending);
    EXPECT_EQ(manager.GetPresetsFilePath(), home / kFile);
    EXPECT_EQ(Names(), "Mine B C ");
    EXPECT_EQ(home.Read("Testpresets.xml"), pending);
  }
}

/// A document in short: folders as "Name(...)", presets with the mark that they carry.
std::string Outline(const YXMLItem& folder) {
  std::string outline;
  for (const YXMLItem& item : folder.SubItems()) {
    // A first item with neither name nor mark leaves no trace, not even a space. So a bare preset,
    // then A, then a nameless one with the mark 7 give "A 7".
    outline += outline.empty() ? "" : " ";
    if (item.GetName() == "Directory") {
      outline += item.GetRequiredAttribute("Name").ToStdString() + "(" + Outline(item) + ")";
    } else {
      outline +=
          (item.GetAttributeOrDefault("name", "") + item.GetAttributeOrDefault("ExchangeIndex", ""))
              .ToStdString();
    }
  }
  return outline;
}

YXMLItem Parse(const std::string& elements) {
  YXMLItem document;
  YMemoryStream stream;
  const std::string text = "<presets>" + elements + "</presets>";
  stream.Attach(text.data(), static_cast<int64_t>(text.size()));
  document.LoadFromStream(stream);
  return document;
}

TEST(PresetMerge, AddsWhatIsMissing) {
  // Names are compared regardless of case and within the same folder: Z is added to F although
  // another Z lies outside. The presets of the source aren't compared with one another, so both Bs
  // come in. Nameless ones are compared by their content without ExchangeIndex, which is why red
  // with the mark 3 isn't added again. Added presets get the mark 7 in place of their own. Folders
  // don't count, so an empty one comes in with a count of 0.
  const struct {
    const char* target;
    const char* source;
    const char* merged;
    int32_t count;
  } cases[] = {
      {R"(<preset name="A"/>)", R"(<preset name="a"/><preset name="B"/><preset name="B"/>)",
       "A B7 B7", 2},
      {R"(<preset name="Cafe"/>)", "<preset name=\"Caf\xC3\xA9\"/>",
       "Cafe Caf\xC3\xA9"
       "7",
       1},
      {R"(<Directory Name="F"><preset name="A"/></Directory><preset name="Z"/>)",
       R"(<Directory Name="f"><preset name="A"/><preset name="Z"/></Directory><preset name="Y"/>)",
       "F(A Z7) Z Y7", 2},
      {"",
       R"(<Directory Name="F"><preset name="A" ExchangeIndex="3"/><Directory Name="G">)"
       R"(<Directory Name="H"><preset/></Directory></Directory></Directory><note/>)",
       "F(A7 G(H(7)))", 2},
      {R"(<preset name="A"/>)", R"(<preset name="A"/><Directory Name="Empty"/>)", "A Empty()", 0},
      {R"(<preset value="red"/><preset name="A"/>)",
       R"(<preset value="red" ExchangeIndex="3"/><preset value="blue"/><preset name="B"/>)",
       "A 7 B7", 2},
  };
  for (const auto& [target, source, merged, count] : cases) {
    YXMLItem document = Parse(target);
    YXMLItem others = Parse(source);
    EXPECT_EQ(YPresetManagerBase::MergeDirectory(document, others, 7), count) << merged;
    EXPECT_EQ(Outline(document), merged);
  }
  YXMLItem document = Parse(R"(<preset name="A"/>)");
  YXMLItem unnamed = Parse("<Directory/>");
  EXPECT_EQ(MessageOf([&] { YPresetManagerBase::MergeDirectory(document, unnamed, 0); }),
            "Could not find required attribute (Name).");
}

TEST(PresetMerge, MarksOnlyWhatHasNoMarkIfAsked) {
  YXMLItem document = Parse(
      R"(<preset name="A" ExchangeIndex="1"/><Directory Name="F"><preset name="B"/></Directory>)");
  EXPECT_EQ(YPresetManagerBase::SetExchangeIndex(document, false, 0), 1);
  EXPECT_EQ(Outline(document), "A1 F(B0)");
  EXPECT_EQ(YPresetManagerBase::SetExchangeIndex(document, true, 5), 2);
  EXPECT_EQ(Outline(document), "A5 F(B5)");
}

TEST(PresetCompression, EndsAtAPresetWithoutAName) {
  YXMLItem document = Parse(
      R"(<preset name="A"/><Directory Name="F"><preset name="B"><preset/></preset></Directory>)");
  // Presets in folders count, but the nameless one inside of B does not, and it stops nothing. The
  // second call finds both done and gives 0.
  EXPECT_EQ(YPresetManagerBase::CompressPresets(document), 2);
  EXPECT_EQ(YPresetManagerBase::CompressPresets(document), 0);
  document.AddSubItem("preset");
  document.AddSubItem("preset").SetAttribute("name", "C");
  // The preset without a name comes before C and ends the work, so C gets no packed text.
  EXPECT_EQ(YPresetManagerBase::CompressPresets(document), 0);
  EXPECT_EQ(document.GetFirst()->GetNext()->GetNext()->GetNext()->GetText(), "");
}

}  // namespace
