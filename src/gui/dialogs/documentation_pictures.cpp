/*
 * Saves pictures of controls and caption buttons as PNG files. What is wholly in view is cut out
 * of the window's image; the rest is drawn into a bitmap of its own, parents before children. Both
 * ways end in `SavePicture`, which chooses the file name that the page then refers to.
 */
#include "gui/dialogs/documentation_pictures.h"

#include <algorithm>

#include "gui/draw/image_file.h"
#include "gui/window/caption_button.h"
#include "gui/window/content.h"
#include "gui/window/style_drawer.h"
#include "gui/window/window_state.h"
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
  // Folder and base together stay within the limit: a folder of 200 characters leaves 50 for the
  // base, one of 250 or more leaves none, and "picture" steps in.
  YString base = wantedName.Mid(0, std::max(kLongestPath - folder.Length(), 0));
  if (base.IsEmpty()) base = "picture";
  YString name = base + ".png";
  // If `a.png` is taken, `a0.png` is tried next, then `a1.png`.
  for (int32_t i = 0; i <= kLastNumber && YFile::Exists(YPath::Combine(folder, name)); ++i) {
    name = base + YString::FromInteger(i) + ".png";
  }
  YStdFileStream file(YPath::Combine(folder, name), YOpenWrite | YOpenCreate);
  SavePNG(picture, file);
  file.Close();
  return name;
}

/// Paints a control with all that stands in it over what the picture shows.
void Paint(YControl& control, YBitmap& picture) {
  if (control.controlType != YControlType::Empty) {
    YStyleDrawer drawer(picture, control);
    control.DrawFrame(drawer);
    if (!control.collapsed) control.PaintContent(drawer);
  }
  for (const auto& child : control.children) {
    const YRect rect = child->GetRectInParent();
    if (!child->visible || (rect & picture.Bounds()).IsEmpty()) continue;
    // The child draws in its own coordinates, from 0,0, on a copy of what lies beneath it. Parts
    // that it leaves unpainted so keep the parent's pixels when the copy goes back.
    YBitmap part(rect.Size(), true);
    part.CopyRectangle(part.Bounds(), picture, rect.TopLeft());
    Paint(*child, part);
    picture.CopyRectangle(rect, part, {});
  }
}

}  // namespace

YString YSaveControlImage(YControl& control, const YBitmap& windowPicture, const YString& folder) {
  const YRect whole = YRect::OfSize(control.GetEffectiveSize());
  if (whole.IsEmpty() || windowPicture.IsEmpty()) return {};
  YBitmap picture(whole.Size(), true);
  if (control.visibleRect == whole) {
    picture.CopyRectangle(whole, windowPicture, control.GetAbsolutePosition());
  } else {
    // Some of it has been scrolled out of view, or stands in a collapsed panel.
    const YSharedControlLock lock(control);
    YStyleDrawer drawer(picture, control);
    // `Paint` draws over what is there, so the new bitmap needs a background first.
    drawer.FillRectangle(whole, drawer.GetStdColor(YStdColor::Light), YColorOp::Copy);
    Paint(control, picture);
  }
  return SavePicture(picture, folder, GetBaseName(control));
}

YString YSaveCaptionButtonImage(const YControl& control, YCaptionButton& button,
                                const YBitmap& windowPicture, const YString& folder) {
  if (YControl* const shown = control.GetStyle().GetCaptionButton(control, button)) {
    return YSaveControlImage(*shown, windowPicture, folder);
  }
  const YContentDataRef& content = *button.content;
  if (!content) return {};
  YBitmap picture;
  // The drawer is needed to measure the content before the bitmap can get its size; the same
  // drawer then paints into it.
  YStyleDrawer drawer(picture, control);
  const YPoint size = content->Measure(drawer);
  if (size.x < 1 || size.y < 1) return {};
  picture.CreateSystemBitmap(size, false);
  content->DrawContent(drawer, picture.Bounds());
  return SavePicture(picture, folder,
                     GetBaseName(control) + "_" + YPath::MakeFileName(button.identifier));
}
