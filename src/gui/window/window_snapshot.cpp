/*
 * Writes the image of a control's root window as a PNG into the documents folder, under the wait
 * cursor; a YException from any of these steps ends in the error message.
 */
#include "gui/window/window_snapshot.h"

#include "gui/draw/bitmap.h"
#include "gui/draw/image_file.h"
#include "gui/window/control.h"
#include "gui/window/windows.h"
#include "io/files/file.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "library/module.h"
#include "text/exception.h"

namespace {

// Tries 00 to 99 behind the module's name and stops at the first number without a file: if 00 and
// 01 exist, the path ends in 02.png.
YString FindFreePath() {
  YString name = YModule::GetName();
  name.Replace("Kestova ", "");
  const YString folder = YFile::GetSystemPath(YSystemFolder::Documents);
  YFile::CreatePath(folder);
  YString path;
  for (int32_t number = 0; number < 100; ++number) {
    path = YPath::Combine(folder, name + YString::FromInteger(number, 10, 2, u'0') + ".png");
    if (!YFile::Exists(path)) break;
  }
  return path;
}

/// Tells the user to wait.
struct WaitCursor {
  WaitCursor() { YWindows::GetInstance()->SetCursorOverride(YStdCursor::Wait); }
  ~WaitCursor() { YWindows::GetInstance()->ClearCursorOverride(); }
};

}  // namespace

void SaveWindowSnapshot(YControl& control) {
  try {
    // Its destructor runs as the try block is left, so the pointer is normal again before an error
    // is shown.
    const WaitCursor wait;
    YBitmap picture;
    YWindows::GetInstance()->GetWindowSystem().CopyWindowImage(*control.rootWindow, picture);
    YStdFileStream file(FindFreePath(), YOpenWrite | YOpenCreate);
    SavePNG(picture, file);
  } catch (const YException& error) {
    YWindows::GetInstance()->GetServices().ShowError(error.message, &control);
  }
}
