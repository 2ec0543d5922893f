/*
 * Checks how a preset manager steps through the presets in a file, loads them into an object,
 * saves them and mixes them at random. Typically a test writes the file, sets the current place,
 * makes the call and looks at the object and the place. That place, an index with a path of names,
 * lives in the manager and carries over from call to call, so the loops over tables set it anew.
 * Random choices draw from a shared state, which has to be seeded right before a call whose draws
 * are foreseen.
 */
#include "presets/preset_manager.h"

#include <zlib.h>

#include "core/random.h"
#include "io/xml/storable.h"
#include "presets/presets_fixture.h"

namespace {

TEST_F(Presets, StepAroundAllFolders) {
  WriteFile(R"(<directory Name="F"><preset name="C" value="C"/></directory>)"
            R"(<preset name="A" value="A"/><Preset name="B" value="B"/><other name="D"/>)");
  ASSERT_EQ(Names(), "A B C ");
  // The columns are the index to start from, the step, and the value and index that result.
  // Counting goes round, also from outside of the file: 5 + 1 is 6, and 6 % 3 is 0. The largest
  // index must not overflow: 2147483647 % 3 is 1, so one step on gives 2. Going back 299 gives 1,
  // since -299 + 300 is 1, but going back 400 ends at the first preset, not at 2 as counting round
  // would.
  const struct {
    int32_t from, offset;
    const char* value;
    int32_t to;
  } steps[] = {{0, 1, "B", 1},  {1, 1, "C", 2},         {2, 1, "A", 0},    {0, -1, "C", 2},
               {5, 1, "A", 0},  {-1, 1, "A", 0},        {0, -400, "A", 0}, {0, -299, "B", 1},
               {7, -1, "A", 0}, {2147483647, 1, "C", 2}};
  for (const auto& [from, offset, value, to] : steps) {
    manager.SetCurrentPlace({from, {}});
    EXPECT_TRUE(manager.LoadPresetByOffset(offset));
    EXPECT_EQ(object.value, YString::FromLiteral(value)) << from << ' ' << offset;
    EXPECT_EQ(manager.GetCurrentPlace().index, to) << from << ' ' << offset;
  }
  YSharedRandomState::Set(1);  // draws 41, and 41 % 3 is 2
  EXPECT_TRUE(manager.LoadRandomPreset());
  EXPECT_EQ(object.value, "C");
  EXPECT_EQ(manager.GetCurrentPlace().index, 2);
}

TEST_F(Presets, PassByWhatDoesNotSuitTheObject) {
  WriteFile(
      R"(<preset name="A" value="A"/><preset name="B" value="B"/><preset name="C" value="C"/>)");
  object.unsuitable = "B";
  for (const char* value : {"C", "A"}) {
    EXPECT_TRUE(manager.LoadPresetByOffset(1));
    EXPECT_EQ(object.value, YString::FromCString(value));
  }
  EXPECT_TRUE(manager.LoadPresetByOffset(-1));
  EXPECT_TRUE(manager.LoadPresetByOffset(-1));
  EXPECT_EQ(object.value, "A");
  for (int i = 0; i < 20; ++i) EXPECT_TRUE(manager.LoadRandomPreset());
  object.accepts = false;
  // With everything refused, the search has to come to an end. The second call runs because the
  // first gives false.
  EXPECT_FALSE(manager.LoadPresetByOffset(1) || manager.LoadRandomPreset());
}

TEST_F(Presets, LeaveTheObjectAloneWithoutAUsableFile) {
  object.value = "mine";
  manager.SetCurrentPlace({3, {}});
  // Without presets the calls tell of failure by their results and don't throw, not even for a
  // damaged file, where saving does throw.
  const auto expectNothing = [&](const char* when) {
    EXPECT_FALSE(manager.LoadPresetByOffset(1)) << when;
    EXPECT_FALSE(manager.LoadRandomPreset()) << when;
    EXPECT_EQ(manager.Randomize(), 0) << when;
    EXPECT_EQ(object.value, "mine") << when;
    EXPECT_EQ(manager.GetCurrentPlace().index, 3) << when;
  };
  expectNothing("no file");
  WriteFile(R"(<Directory Name="Empty"/>)");
  expectNothing("no presets");
  home.Write(kFile, "no document");
  expectNothing("damaged");
}

TEST_F(Presets, ReportWhatWasLoaded) {
  struct Listener : YEventTarget {
    void OnChange(const YOnNotifyParams& parameters) { senders.push_back(parameters.sender); }
    std::vector<YObject*> senders;
  } listener;
  manager.OnChange.AddHandler<&Listener::OnChange>(listener);
  YXMLItem preset("preset");
  EXPECT_TRUE(manager.ApplyPresetItem(preset));
  // The event waits until events are processed. The refused preset below sends none, which leaves
  // one entry, with the object as the sender and not the manager.
  EXPECT_TRUE(listener.senders.empty());
  YEventProcessor::ProcessEvents();
  object.accepts = false;
  EXPECT_FALSE(manager.ApplyPresetItem(preset));
  YEventProcessor::ProcessEvents();
  EXPECT_EQ(listener.senders, std::vector<YObject*>{&object});
}

/// The bytes of a compressed preset.
std::string Unpack(const YXMLItem& preset) {
  const std::string digits = preset.GetText().ToStdString();
  std::string packed;
  for (size_t i = 0; i < digits.size(); i += 2) {
    packed += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
  }
  std::string bytes(1000, ' ');
  // uncompress() takes the room in the buffer from size and puts the length of the result there.
  // More than 1000 bytes would give Z_BUF_ERROR and fail the check.
  uLongf size = bytes.size();
  EXPECT_EQ(uncompress(reinterpret_cast<Bytef*>(bytes.data()), &size,
                       reinterpret_cast<const Bytef*>(packed.data()), packed.size()),
            Z_OK);
  return bytes.substr(0, size);
}

TEST_F(Presets, AreSavedCompressedAndLoadedAgain) {
  object.value = YString::FromWide(u"Caf\xE9 & \"more\"");
  manager.SaveNewPreset("First");
  object.value = "second";
  manager.SaveNewPreset("Second");
  EXPECT_EQ(Names(), "First Second ");

  YXMLItem document;
  document.LoadFromFile(home / kFile);
  EXPECT_EQ(document.GetName(), "Testpresets");
  const YXMLItem& preset = *document.GetFirst();
  EXPECT_EQ(preset.GetAttributes().Count(), 2);
  EXPECT_EQ(preset.GetText(), preset.GetText().ToUpper());
  EXPECT_NE(Unpack(preset).find("<preset name=\"First\" value=\"Caf\xC3\xA9 &amp; &quot;more"),
            std::string::npos);

  // A step of 0 loads the preset at the current place. Saving two presets has not moved that, so
  // it is still the first.
  EXPECT_TRUE(manager.LoadPresetByOffset(0));
  EXPECT_EQ(object.value, "Caf\xE9 & \"more\"");
}

TEST_F(Presets, LoadWhatOtherProgramsCompress) {
  // python3 -c 'import zlib; print(zlib.compress(b"<preset value=\"42\"/>").hex())'
  const std::string digits = "789cb329284a2d4e2d51284bcc294db555323152d2b703004b550661";
  // A null value means that the preset can't be read. A single digit left over behind whole pairs
  // does no harm, but data that break off do.
  const struct {
    std::string text;
    const char* value;
  } cases[] = {{digits, "42"},
               {digits + "7", "42"},
               {"", nullptr},
               {digits.substr(0, 30), nullptr},
               {"78 9c", nullptr}};
  for (const auto& [text, value] : cases) {
    // The preset in front puts "P" at index 1, where a step from 0 leads. Its text gets unpacked
    // although the attribute says "0".
    WriteFile("<preset/><preset name=\"P\" compressed=\"0\">" + text + "</preset>");
    object.value = "before";
    manager.SetCurrentPlace({});
    const std::string error = MessageOf([&] { manager.LoadPresetByOffset(1); }).ToStdString();
    EXPECT_EQ(error.find("\"P\"") != error.npos, value == nullptr) << text << ' ' << error;
    EXPECT_EQ(object.value, YString::FromLiteral(value ? value : "before")) << text;
    // Also when it can't be read: the next step leads behind it.
    EXPECT_EQ(manager.GetCurrentPlace().index, 1) << text;
  }
}

TEST_F(Presets, AreKnownByNameWhereverTheyLieNow) {
  const std::string project =
      R"(<preset name="01"/><preset name="02"/><preset name="03"/><preset name="04"/>)";
  // Here `found` is the current preset after the change, "-" for none, and `next` is what a step
  // of 1 loads. The saved place is index 2 with the name 03. The name counts together with its
  // folders and has to be unique, unless the preset at that index bears it.
  const struct {
    const char* what;
    std::string file;
    const char* found;
    const char* next;
  } cases[] = {
      {"as it was", project, "03", "04"},
      {"one in front deleted", R"(<preset name="02"/><preset name="03"/><preset name="04"/>)", "03",
       "04"},
      {"one in front added", "<preset name=\"00\"/>" + project, "03", "04"},
      {"gone", R"(<preset name="01"/><preset name="02"/><preset name="04"/>)", "-", "04"},
      {"only in another folder",
       R"(<preset name="01"/><Directory Name="F"><preset name="03"/></Directory>)", "-", "01"},
      {"in a folder that got another name",
       R"(<preset name="01"/><preset name="02"/>)"
       R"(<Directory Name="F"><preset name="03"/><preset name="04"/></Directory>)",
       "-", "04"},
      {"twice", R"(<preset name="03"/><preset name="03"/><preset name="04"/>)", "-", "04"},
      {"twice, with one in its place",
       R"(<preset name="03"/><preset name="02"/><preset name="03"/><preset name="04"/>)", "03",
       "04"},
  };
  for (const auto& [what, file, found, next] : cases) {
    WriteFile(project);
    manager.SetCurrentPlace({1, {}});
    ASSERT_TRUE(manager.LoadPresetByOffset(1));
    YXMLItem settings;
    manager.StoreCurrentPresetIndex(Saving(settings));
    manager.SetCurrentPlace({});

    WriteFile(file);
    manager.StoreCurrentPresetIndex(Loading(settings));
    YXMLItem document;
    document.LoadFromFile(home / kFile);
    const YXMLItem* const current = manager.FindCurrentPreset(document);
    EXPECT_EQ(current ? current->GetRequiredAttribute("name") : "-", YString::FromLiteral(found))
        << what;
    // When 03 is gone, index 2 holds 04, and the step loads that instead of passing over it. With
    // two presets left, 2 goes round to 0, so 01 follows. When 03 still lies at 2 but in a folder,
    // it isn't found as the current one, yet the step goes on to 04.
    EXPECT_TRUE(manager.LoadPresetByOffset(1));
    EXPECT_EQ(object.loaded.GetRequiredAttribute("name"), YString::FromLiteral(next)) << what;
  }
}

TEST_F(Presets, KeepTheirPlaceWithTheSettings) {
  YXMLItem settings, other;
  manager.SetCurrentPlace({12, "/Drums/Wide"});
  manager.StoreCurrentPresetIndex(Saving(settings));
  EXPECT_EQ(settings.GetRequiredAttribute("CurrentPresetIndex"), "12");
  manager.SetCurrentPlace({1, {}});
  manager.StoreCurrentPresetIndex(Loading(settings));
  // These settings hold no place, and loading them leaves the one from before.
  manager.StoreCurrentPresetIndex(Loading(other));
  EXPECT_EQ(manager.GetCurrentPlace().index, 12);
  EXPECT_EQ(manager.GetCurrentPlace().path, "/Drums/Wide");

  // Older settings don't tell the name; kinds without names need none.
  settings.RemoveAttribute("CurrentPreset");
  settings.SetAttribute("CurrentPresetIndex", "1");
  manager.StoreCurrentPresetIndex(Loading(settings));
  for (const bool hasNames : {true, false}) {
    YXMLItem document;
    for (int i = 0; i < 2; ++i) {
      YXMLItem& preset = document.AddSubItem("preset");
      if (hasNames) preset.SetAttribute("name", "Wide");
    }
    // An index alone is not enough for presets with names, since another one may lie there by now.
    // Without names, index 1 gives the second preset.
    EXPECT_EQ(manager.FindCurrentPreset(document),
              hasNames ? nullptr : document.GetFirst()->GetNext());
  }
}

TEST_F(Presets, AreCrossedAtRandom) {
  // Each partner takes three draws: which preset, its text, and its one attribute.
  const auto folder = [](const std::string& name, int count) {
    std::string elements = "<Directory Name=\"" + name + "\">";
    for (int i = 0; i < count; ++i) elements += "<preset value=\"" + std::to_string(i) + "\"/>";
    return elements + "</Directory>";
  };
  // The result is the number of presets to choose from, squared for "Randomizer Multi". Take 9 in
  // Randomizer and 10 in the other: seed 1 makes the first draw odd, which chooses the latter, and
  // 10 * 10 is 100. One more draw and five partners with three each make 17 draws. Seed 0 chooses
  // the former, which gives 9, two partners and 8 draws. A single preset can't be crossed, so the
  // result is 0. A Randomizer folder inside another one has no special role.
  const struct {
    std::string elements;
    uint32_t seed;  // the first draw is odd for 1, even for 0
    int32_t result;
    int draws;
  } cases[] = {
      {folder("Any", 2), 1, 2, 1 + 3},
      {folder("Any", 1), 1, 0, 0},
      {folder("randomizer", 8) + folder("Any", 50), 1, 8, 1 + 1 + 3},
      {folder("Randomizer", 9), 0, 9, 1 + 1 + 2 * 3},
      {folder("Randomizer", 1) + folder("Any", 50), 0, 0, 1},
      {folder("Randomizer", 130), 1, 130, 1 + 1 + 5 * 3},
      {folder("Randomizer", 9) + folder("Randomizer Multi", 10), 1, 100, 1 + 1 + 5 * 3},
      {folder("Randomizer", 9) + folder("Randomizer Multi", 10), 0, 9, 1 + 1 + 2 * 3},
      {folder("Randomizer Multi", 30), 0, 900, 1 + 8 * 3},
      {"<Directory Name=\"Any\">" + folder("Randomizer", 8) + "</Directory>" + folder("Other", 1),
       1, 9, 1 + 2 * 3},
  };
  for (const auto& expected : cases) {
    WriteFile(expected.elements);
    object.value = "before";
    manager.SetCurrentPlace({4, {}});
    YSharedRandomState::Set(expected.seed);
    EXPECT_EQ(manager.Randomize(), expected.result);
    // If this draw equals the one that follows the expected number of draws from the same seed,
    // Randomize() has taken just that many.
    const uint32_t next = YSharedRandomState::Draw();
    YSharedRandomState::Set(expected.seed);
    for (int i = 0; i < expected.draws; ++i) YSharedRandomState::Draw();
    EXPECT_EQ(next, YSharedRandomState::Draw()) << expected.elements;
    EXPECT_EQ(object.value == "before", expected.result == 0);
    EXPECT_EQ(manager.GetCurrentPlace().index, 4);
  }
  const YXMLItem* mark = object.loaded.FindSubItem("ActivePreset");
  ASSERT_TRUE(mark);
  EXPECT_EQ(mark->GetRequiredAttribute("Edit"), "1");
  object.accepts = false;
  EXPECT_EQ(manager.Randomize(), 0);
}

TEST(PresetContent, IsTheName) {
  YXMLItem preset;
  YString content;
  // A missing name gives false, an empty one true with a substitute to show.
  EXPECT_FALSE(YPresetManagerBase::GetPresetContent(preset, content));
  EXPECT_EQ(content, "");
  preset.SetAttribute("name", "");
  EXPECT_TRUE(YPresetManagerBase::GetPresetContent(preset, content));
  EXPECT_EQ(content, "Unnamed preset");
  preset.SetAttribute("name", "Wide");
  EXPECT_TRUE(YPresetManagerBase::GetPresetContent(preset, content));
  EXPECT_EQ(content, "Wide");
}

}  // namespace
