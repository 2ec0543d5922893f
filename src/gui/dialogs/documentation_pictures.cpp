#include "gui/dialogs/documentation_pictures.h"

#include <algorithm>

#include "gui/draw/image_file.h"
#include "gui/window/caption_button.h"
#include "gui/window/content.h"
#include "gui/window/style_drawer.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"

namespace {

constexpr int32_t kLongestIdentifier = 56;
constexpr int32_t kLongestPath = 250;  // without number and extension
constexpr int32_t kLastNumber = 999;

YString GetBaseName(const YControl& control) {
  return YPath::MakeFileName(control.GetIdPath(kLongestIdentifier));
}

YString SavePicture(const YBitmap& picture, const YString& folder, const YString& wantedName) {
  YString base = wantedName.Mid(0, std::max(kLongestPath - folder.Length(), 0));
  if (base.IsEmpty()) base = "picture";
  YString name = base + ".png";
  for (int32_t i = 0; i <= kLastNumber && YFile::Exists(YPath::Combine(folder, name)); ++i) {
    name = base + YString::FromInteger(i) + ".png";
  }
  YStdFileStream file(YPath::Combine(folder, name), YOpenWrite | YOpenCreate);
  SavePNG(picture, file);
  file.Close();
  return name;
}

}  // namespace

YString YSaveControlImage(const YControl& control, const YBitmap& windowPicture,
                          const YString& folder) {
  // What stands beyond the window's edge isn't in its picture.
  const YRect visible =
      YRect::At(control.GetAbsolutePosition(), control.GetEffectiveSize()) & windowPicture.Bounds();
  if (visible.IsEmpty()) return {};
  YBitmap picture(visible.Size());
  picture.CopyRectangle(picture.Bounds(), windowPicture, visible.TopLeft());
  return SavePicture(picture, folder, GetBaseName(control));
}

YString YSaveCaptionButtonImage(const YControl& control, YCaptionButton& button,
                                const YBitmap& windowPicture, const YString& folder) {
  if (const YControl* shown = control.GetStyle().GetCaptionButton(control, button)) {
    return YSaveControlImage(*shown, windowPicture, folder);
  }
  const YContentDataRef& content = *button.content;
  if (!content) return {};
  YBitmap picture;
  YStyleDrawer drawer(picture, control);
  const YPoint size = content->Measure(drawer);
  if (size.x < 1 || size.y < 1) return {};
  picture.CreateSystemBitmap(size, false);
  content->DrawContent(drawer, picture.Bounds());
  return SavePicture(picture, folder,
                     GetBaseName(control) + "_" + YPath::MakeFileName(button.identifier));
}
