/*
 * Draws the sheet of each skin at three sizes into PNG files, taking the skins through the
 * settings as a user's choice would be.
 */
#include <gtest/gtest.h>

#include "gui/draw/image_file.h"
#include "gui/style/skin_sheet.h"
#include "io/files/file_stream.h"

namespace {
void Load(YTexturedStyle& style, const YString& skin, double factor) {
  // The folder is set first, because ApplySettings looks there for the skin.
  style.stylesFolder = SKINS;
  YXMLItem settings;
  settings.SetAttribute("Style", skin);
  settings.SetAttributeDouble("ResizeX", factor);
  settings.SetAttributeDouble("ResizeY", factor);
  style.ApplySettings(settings);
  style.LoadDefinition();
}

TEST(Skins, DrawEverythingAtAllSizes) {
  for (const char* skin : {"Silver", "Default"}) {
    // The factors are texts since they also name the files, as in "Silver-1.5.png".
    for (const char* factor : {"1", "1.5", "2"}) {
      YTexturedStyle style;
      Load(style, YString::FromCString(skin), YString::FromCString(factor).ToDouble());
      YStdFileStream file(YString::FromCString(SKIN_SHEETS "/") + YString::FromCString(skin) + "-" +
                              YString::FromCString(factor) + ".png",
                          YOpenWrite | YOpenCreate);
      SavePNG(DrawSkinSheet(style, YString::FromCString(factor).ToDouble()), file);
    }
  }
}
}  // namespace
