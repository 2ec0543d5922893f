/*
 * Checks the clipboard and the saving of window pictures on the test desktop. Pictures go to a
 * temporary documents folder and are read back to compare size and colour.
 */
#include "gui/draw/image_file.h"
#include "gui/window/clipboard.h"
#include "gui/window/window_fixture.h"
#include "gui/window/window_snapshot.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {

using WindowServicesTest = WindowTest;

TEST_F(WindowServicesTest, CopiesAndPastes) {
  // Nothing has been copied yet, which is reported by an exception and not by an empty text.
  EXPECT_THROW(YClipboard::GetString(), YException);
  YClipboard::SetString(YString::FromWide(u"Größe 🎚"));
  EXPECT_EQ(YClipboard::GetString(), YString::FromWide(u"Größe 🎚"));

  YXMLItem document("settings"), pasted;
  document.SetAttribute("gain", "3");
  YClipboard::SetDocument("YAudioPluginSettings", document);
  YClipboard::SetData("YAudioPluginSettings", {});  // nothing replaces nothing
  YClipboard::GetDocument("YAudioPluginSettings", pasted);
  EXPECT_EQ(pasted.GetRequiredAttribute("gain"), "3");
  EXPECT_THROW(YClipboard::GetData("KestovaColor"), YException);
}

TEST_F(WindowServicesTest, SavesPicturesUnderTheNextFreeNumber) {
  const TempFolder user;
  user.Write("user-dirs.dirs", "XDG_DOCUMENTS_DIR=\"" + (user / "papers").ToStdString() + "\"\n");
  // Makes the folder named in user-dirs.dirs the documents folder until unsetenv.
  setenv("XDG_CONFIG_HOME", user.Path().c_str(), 1);
  red.color = YColor::FromRGB(0x102030);
  SaveWindowSnapshot(red);
  SaveWindowSnapshot(green);
  unsetenv("XDG_CONFIG_HOME");
  YStringList files;
  YFile::FindFiles({}, user / "papers", {}, files);
  ASSERT_EQ(files.Count(), 2);
  // Numbers start at 00, so the second picture ends in 01.
  EXPECT_TRUE(files[1].ToStdString().ends_with("01.png"));
  YBitmap picture;
  YStdFileStream file(files[1], YOpenRead);
  LoadPNG(picture, file);
  // A control was passed, but the picture shows its whole window. Red covers (20, 20) there.
  EXPECT_EQ(picture.Size(), (YPoint{200, 100}));
  EXPECT_EQ(picture.Row(20)[20], YColor::FromRGB(0x102030));
  EXPECT_FALSE(YWindows::GetInstance()->cursorOverride);
}

}  // namespace
