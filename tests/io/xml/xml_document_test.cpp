/*
 * Checks how YXMLItem turns documents into trees and back: what the parser accepts, the errors it
 * raises, the two layouts it writes, compressed input and saving to files. The tables of documents
 * go through Read, which parses bytes from a memory stream and writes the tree back through Saved,
 * so that one string shows either the result or the error. The tests of saving use a TempFolder
 * and compare the file there after a save that was refused, ran out of space or was killed.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <string>
#include <string_view>
#include <thread>

#include "io/files/file_stream.h"
#include "io/files/memory_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/xml_item.h"
#include "support/full_disk.h"
#include "support/printers.h"
#include "support/reports.h"
#include "support/temp_folder.h"
#include "text/exception.h"

namespace {

// The length comes from the view, so the bytes need no terminating zero and may be a part of a
// longer string, as in the nesting test.
YMemoryStream Reading(std::string_view bytes) {
  YMemoryStream stream;
  stream.Attach(bytes.data(), static_cast<int64_t>(bytes.size()));
  return stream;
}

// Builds the string from pointer and size while the stream still exists, so the result doesn't
// depend on the stream's memory.
std::string Saved(const YXMLItem& item, bool compact) {
  YMemoryStream stream;
  item.SaveToStream(stream, compact);
  const YDataBlock& bytes = stream.GetDataBlock();
  return {reinterpret_cast<const char*>(bytes.Data()), bytes.Size()};
}

/// What a document reads as, in the compact layout without its first line; or the error.
std::string Read(std::string_view document) {
  YXMLItem item;
  YMemoryStream stream = Reading(document);
  bool loaded = false;
  const YString error = MessageOf([&] { loaded = item.LoadFromStream(stream); });
  // MessageOf gives "nothing thrown" when the call ends normally; any other text is the message of
  // the error and becomes the result.
  if (error != "nothing thrown") return error.ToStdString();
  // No error and still no element: that's how empty input ends.
  if (!loaded) return "nothing";
  std::string saved = Saved(item, true);
  // Cuts through the first line break, which ends the XML declaration. Without a line break, find
  // gives npos, npos + 1 is 0, and nothing is cut.
  saved.erase(0, saved.find('\n') + 1);
  // Joins the remaining lines so that the expected strings stay short. Line breaks inside
  // attribute values aren't lost by this, because they are written as &#10;.
  saved.erase(std::remove(saved.begin(), saved.end(), '\n'), saved.end());
  return saved;
}

const std::string kInvalid = "Invalid file contents. ";

TEST(XmlDocument, ReadsWhatWasEverWritten) {
  // Text around children is joined and written before them: one<b/>two...three comes back as "one
  // two three<b/>". Attributes are sorted without regard to case, and names that differ just in
  // case are both kept: b, a, B comes back as a, B, b. Single quotes don't delimit a value but
  // belong to it, so w='q' comes back with two &apos;. An element left open at the end of the
  // input is accepted here, unlike in LoadWholeFile.
  const struct {
    std::string_view document;
    std::string_view read;
  } cases[] = {
      {"<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
       "<a x=\"1\"><b/>hello &amp; <![CDATA[ raw &amp; ]]> world</a>",
       "<a x=\"1\">hello &amp; raw &amp;amp; world<b/></a>"},
      {"<?xml version='1.0' encoding='iso-8859-1'?>\n<a v=\"\xE9\"/>", "<a v=\"\xC3\xA9\"/>"},
      {"<a>  one \n\n  two  </a>", "<a>one two</a>"},
      {"<a>one<b/>two<!-- - -> <c> -->three</a>", "<a>one two three<b/></a>"},
      {"<a v=\"a&lt;b&#10;c\"/>", "<a v=\"a&lt;b&#10;c\"/>"},
      {"<a v=\"&ampx\" w='&AMP;' u=\"&am\"/>",
       "<a u=\"&amp;am\" v=\"&amp;\" w=\"&apos;&amp;&apos;\"/>"},
      {"<a v=\"&#13;&#1049;\"/>", "<a v=\"&amp;#13;&amp;#1049;\"/>"},
      {"<a v=\"one\r\n two\"/>", "<a v=\"one two\"/>"},
      {"<a\n v = abc\n\nw='q' />", "<a v=\"abc\" w=\"&apos;q&apos;\"/>"},
      {"<a b=\"2\" a=\"1\" B=\"3\"/>", "<a a=\"1\" B=\"3\" b=\"2\"/>"},
      {"<a ?b=\"1\"/>", "<a ?b=\"1\"/>"},
      {"<A></a>", "<A/>"},
      {"<!DOCTYPE a SYSTEM \"x\">< a/><b/>", "<a/>"},
      {"<a><![OTHER[ x ]]><b/>", "<a><b/></a>"},
      {"<a>", "<a/>"},
      // A Latin-1 letter before the closing quote doesn't swallow it.
      {"<a v=\"Caf\xE9\" w=\"1\"/>", "<a v=\"Caf\x01\" w=\"1\"/>"},
      {"<?xml encoding=\"windows-1252\"?>\n<a v=\"\x80\"/>", "<a v=\"\xE2\x82\xAC\"/>"},
  };
  for (const auto& [document, read] : cases) EXPECT_EQ(Read(document), read) << document;
}

TEST(XmlDocument, RefusesWhatIsNone) {
  // Empty input and mere white space are no error and give "nothing", while a document with just a
  // comment is one. An unknown encoding is reported by its own message, without the common prefix.
  const struct {
    std::string_view document;
    std::string error;
  } cases[] = {
      {"", "nothing"},
      {" \n ", "nothing"},
      {"<!-- note -->", "The XML does not contain any elements."},
      {"text", "Text outside of any element."},
      {"x<a/>", "Text outside of any element."},
      {"<", kInvalid + "No element name found."},
      {"<a/b>", kInvalid + "Invalid element finishing sequence."},
      {"<a !", kInvalid + "Special character found where attribute expected."},
      {"<a ? b>", kInvalid + "Invalid special element sequence."},
      {"<a v>", kInvalid + "Invalid character found where attribute expected."},
      {"<a v=\"", kInvalid + "Invalid character found where attribute expected."},
      {"<a v=\"abc", kInvalid + "No ending delimiter found."},
      {"<a><!-- ", kInvalid + "No ending delimiter found."},
      {"<a></a b>", kInvalid + "Invalid closing element syntax."},
      {"<a></b>", kInvalid + "Invalid closing element name."},
      {"</a>", kInvalid + "Invalid closing element name."},
      {"<\xED\xA0\x80/>", kInvalid + "Invalid character in a name."},
      {"<?xml encoding=\"none\"?>", "No codec found for encoding none."},
  };
  for (const auto& [document, error] : cases) EXPECT_EQ(Read(document), error) << document;

  std::string nested;
  // One element more than the limit of 1000. Dropping the first three characters below takes away
  // one "<a>", and the remaining 1000 load although none of them is closed.
  for (int i = 0; i < 1001; ++i) nested += "<a>";
  EXPECT_EQ(Read(nested), kInvalid + "Too many nested elements.");
  EXPECT_EQ(Read(std::string_view(nested).substr(3)).substr(0, 6), "<a><a>");
}

TEST(XmlDocument, OrdersManyAttributesWithoutDelay) {
  // One after the other, inserting these in front would take minutes.
  std::string document = "<a";
  // Counts down from 199999 to 100000, so each new name belongs in front of those before it. All
  // numbers have six digits, so the order of the names is that of the numbers, and v100000 must
  // come out first.
  for (int i = 200'000; i-- > 100'000;) document += " v" + std::to_string(i) + "=\"1\"";
  EXPECT_EQ(Read(document + "/>").substr(0, 23), "<a v100000=\"1\" v100001=");
}

// The attribute a precedes Version although it was set later, since names are sorted without
// regard to case. The compact layout drops tabs and the breaks around text, but still ends a line
// after each finished element.
TEST(XmlDocument, WritesForPeopleAndForMachines) {
  YXMLItem settings("settings");
  settings.SetAttribute("Version", "7");
  settings.SetAttribute("a", "x<y");
  settings.AddSubItem("Item").SetText("hello");
  settings.AddSubItem("Empty");
  const std::string first = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
  EXPECT_EQ(Saved(settings, false), first +
                                        "<settings a=\"x&lt;y\" Version=\"7\">\n"
                                        "\t<Item>\n\t\thello\n\t</Item>\n"
                                        "\t<Empty/>\n"
                                        "</settings>\n");
  EXPECT_EQ(Saved(settings, true), first +
                                       "<settings a=\"x&lt;y\" Version=\"7\"><Item>hello</Item>\n"
                                       "<Empty/>\n"
                                       "</settings>\n");
}

TEST(XmlDocument, BreaksLongTextsAtSpaces) {
  // Returns just the lines between the opening and the closing tag, which the layout for people
  // puts on lines of their own.
  const auto lines = [](std::string text) {
    YXMLItem item("a");
    item.SetText(YString::FromUTF8(text));
    std::string saved = Saved(item, false);
    saved.erase(0, saved.find("<a>\n") + 4);
    return saved.substr(0, saved.find("</a>"));
  };
  const std::string x(60, 'x');
  // 120 characters without a space stay on one line: a word is never split.
  EXPECT_EQ(lines(x + x), "\t" + x + x + "\n");
  EXPECT_EQ(lines("x " + x), "\tx " + x + "\n");
  // The space after the first x stays, as the line is still short there. The next two spaces
  // follow 62 and 60 characters, and both become line breaks, even though the last x alone would
  // have needed little room.
  EXPECT_EQ(lines("x " + x + " " + x + " x"), "\tx " + x + "\n\t" + x + "\n\tx\n");
}

TEST(XmlDocument, StopsIndentingAtSomeDepth) {
  YXMLItem root("a");
  YXMLItem* item = &root;
  // The innermost b is at depth 40, which without a limit would mean 40 tabs for the tag and 41
  // for its text.
  for (int i = 0; i < 40; ++i) item = &item->AddSubItem("b");
  item->SetText("x");
  // The line break in front makes the count exact: 32 tabs for the tag and 33 for the text, no
  // more.
  EXPECT_NE(Saved(root, false)
                .find("\n" + std::string(32, '\t') + "<b>\n" + std::string(33, '\t') + "x\n"),
            std::string::npos);
}

TEST(XmlDocument, KeepsAnyValueReadable) {
  // Half an emoji, and the private character that the encoder writes as a raw quote.
  const std::u16string values[] = {u"a\xD83D", u"\xDE00z", u"\U0010FE22", u"\U0001F600<'&\n>\t"};
  const std::u16string read[] = {u"a", u"z", u"", u"\U0001F600<'&\n>\t"};
  YXMLItem item("a");
  for (size_t i = 0; i < 4; ++i) {
    // The names v0 to v3 sort in the order of the array, so the index of an attribute below is
    // also that of its expected value.
    item.SetAttribute("v" + YString::FromInteger(static_cast<int64_t>(i)),
                      YString::FromWide(values[i]));
  }
  YMemoryStream stream;
  item.SaveToStream(stream);
  stream.Seek(0);
  YXMLItem loaded;
  loaded.LoadFromStream(stream);
  // Stops here on a wrong count, since the loop would otherwise index past the end.
  ASSERT_EQ(loaded.GetAttributes().Count(), 4);
  for (int32_t i = 0; i < 4; ++i) {
    EXPECT_EQ(loaded.GetAttributes()[i].value.ToStdWide(), read[i]);
  }
}

TEST(XmlDocument, ReadsCompressedAndPlain) {
  // Contents of every length near a whole piece of the inflater.
  for (int32_t length = 4040; length < 4110; ++length) {
    YXMLItem item("settings");
    item.SetText(YString::FromInteger(0, 10, length, u'x'));
    for (const bool compressed : {false, true}) {
      YMemoryStream stream;
      // Puts seven bytes in front of the document, so that loading has to start at the stream's
      // position and not at its beginning.
      stream.WritePadding(7);
      if (compressed) {
        item.SaveToCompressedStream(stream);
      } else {
        item.SaveToStream(stream, true);
      }
      stream.Seek(7);
      YXMLItem loaded;
      // The same call takes both forms and has to find out by itself whether the document is
      // compressed.
      loaded.LoadFromCompressed(stream);
      ASSERT_EQ(loaded.GetText(), item.GetText());
    }
  }
}

TEST(XmlDocument, RefusesCompressedOnesThatWouldFillTheMemory) {
  std::string many = "<a>";
  for (int i = 0; i < 2'000'000; ++i) many += "<b/>";
  // Two ways to grow: two million elements from about 8 MB of text, and a single text of 64 MiB.
  // Both shrink to little when packed. Neither root is closed, but the size has to be what's
  // reported.
  for (const std::string& document : {many, "<a>" + std::string(64 << 20, 'x')}) {
    YMemoryStream packed;
    YZLibStream deflater(packed, true);
    deflater.Write(document.data(), static_cast<int64_t>(document.size()));
    // Completes the compressed data, so it has to come before the stream is rewound for reading.
    deflater.Finish();
    packed.Seek(0);
    EXPECT_EQ(MessageOf([&] { YXMLItem().LoadFromCompressed(packed); }),
              "Invalid file contents. It is too large.");
  }
}

TEST(XmlDocument, FailedSaveLeavesTheOldFile) {
  TempFolder folder;
  folder.Write("presets.xml", "<old/>");
  YXMLItem item("a");
  // The root has a valid name; the child is the one that can't be written.
  item.AddSubItem("");
  EXPECT_EQ(MessageOf([&] { item.SaveToFile(folder / "presets.xml"); }),
            "XML entity cannot have empty name.");
  // These would be written, and never read again.
  YXMLItem attribute("a");
  attribute.SetAttribute("b=", "1");
  for (const YXMLItem& unreadable : {YXMLItem("Mid gain"), attribute}) {
    EXPECT_EQ(MessageOf([&] { unreadable.SaveToFile(folder / "presets.xml"); }),
              "XML entity has an invalid name.");
  }
  YXMLItem deep("a");
  YXMLItem* deepest = &deep;
  // The root and 999 descendants make 1000 levels, which is still written and read again. One more
  // below is refused on writing, matching the limit of the reader.
  for (int level = 1; level < 1000; ++level) deepest = &deepest->AddSubItem("a");
  EXPECT_EQ(Read(Saved(deep, false)).substr(0, 6), "<a><a>");
  deepest->AddSubItem("a");
  EXPECT_EQ(MessageOf([&] { deep.SaveToFile(folder / "presets.xml"); }),
            "Too many nested elements.");
  EXPECT_EQ(folder.Read("presets.xml"), "<old/>");

  std::filesystem::create_symlink("presets.xml", folder.Path() / "link");
  // Saving through the link must replace the content of its target and leave the link itself in
  // place.
  YXMLItem("new").SaveToFile(folder / "link", true);
  EXPECT_EQ(folder.Read("presets.xml"), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<new/>\n");
  EXPECT_TRUE(std::filesystem::is_symlink(folder.Path() / "link"));
  const std::filesystem::directory_iterator files(folder.Path());
  // Just presets.xml and the link may be left; a temporary file forgotten by one of the saves
  // would be a third entry.
  EXPECT_EQ(std::distance(begin(files), end(files)), 2);
}

TEST(XmlDocument, FullDiskCostsNothing) {
  TempFolder folder;
  folder.Write("presets.xml", "<old/>");
  const YString path = folder / "presets.xml";
  const YString failure = "Error writing to file \"" + path + "\". Probably disk full.";
  YXMLItem item("a");
  item.SetText(YString::FromInteger(0, 10, 100'000, u'x'));
  const ExpectedReport report("Probably disk full.");
  // With no room at all the first write fails; with 65,536 bytes a part of the long text may be
  // out before the failure. The old file must survive both.
  for (const rlim_t size : {0, 65'536}) {
    const FullDisk disk(size);
    EXPECT_EQ(MessageOf([&] { item.SaveToFile(path); }), failure);
  }
  // Has to be checked before the part below, which opens the same file for writing.
  EXPECT_EQ(folder.Read("presets.xml"), "<old/>");

  // Small files sit in a buffer: a full disk shows only at the end.
  const FullDisk disk(0);
  YStdFileStream file(path, YOpenRead | YOpenWrite);
  file.Write("x", 1);
  // Write itself raises nothing. Close has to report the failure again, as the byte still hasn't
  // reached the disk.
  EXPECT_EQ(MessageOf([&] { file.Flush(); }), failure);
  EXPECT_EQ(MessageOf([&] { file.Close(); }), failure);
}

TEST(XmlDocument, CrashWhileSavingLeavesAWholeFile) {
  TempFolder folder;
  const YString path = folder / "presets.xml";
  // The names differ, so a file mixed from both saves would equal neither document.
  YXMLItem documents[2] = {YXMLItem("one"), YXMLItem("two")};
  for (YXMLItem& item : documents) item.SetText(YString::FromInteger(0, 10, 30'000, u'x'));
  // Saved once before the first fork, so that a whole file exists even if the child is killed
  // before it completes a save.
  documents[0].SaveToFile(path);
  for (int round = 0; round < 30; ++round) {
    const pid_t child = fork();
    if (child == 0) {
      // Never ends by itself, so the child can't return into the test framework and run the other
      // tests a second time.
      for (int i = 0;; ++i) documents[i % 2].SaveToFile(path);
    }
    // The delay grows from 500 to 4473 microseconds over the rounds, so that the kill hits
    // different moments of a save.
    std::this_thread::sleep_for(std::chrono::microseconds(500 + 137 * round));
    kill(child, SIGKILL);
    // Waits until the child is really gone; before that the file could still change while it's
    // read.
    waitpid(child, nullptr, 0);
    const std::string found = folder.Read("presets.xml");
    ASSERT_TRUE(found == Saved(documents[0], false) || found == Saved(documents[1], false));
  }
}

TEST(XmlDocument, TellsWhenAFileBreaksOff) {
  TempFolder folder;
  // What follows the root doesn't matter, not even an unclosed <c>. A root that isn't closed is an
  // error here, so that a file cut short isn't taken for a complete one.
  const struct {
    const char* text;
    YString result;
  } cases[] = {{"<a><b/></a> <c>", "<a>"},
               {"<a/>", "<a>"},
               {" \n", "nothing"},
               {"<a><b/>", "Invalid file contents. The document breaks off."},
               {"<a>", "Invalid file contents. The document breaks off."}};
  for (const auto& [text, result] : cases) {
    folder.Write("file", text);
    YXMLItem item;
    bool loaded = false;
    const YString error = MessageOf([&] { loaded = item.LoadWholeFile(folder / "file"); });
    // Folds three outcomes into one string: the error, the name of the root in angle brackets, or
    // "nothing".
    EXPECT_EQ(error == "nothing thrown" ? loaded ? "<" + item.GetName() + ">" : "nothing" : error,
              result)
        << text;
  }
}

}  // namespace
