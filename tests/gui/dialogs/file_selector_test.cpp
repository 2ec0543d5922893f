// The file selector on a disk of its own, used through its buttons as the user does.
#include "gui/dialogs/file_selector.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/dialogs/skinned_windows.h"

namespace {

class FileSelectorTest : public testing::Test {
 protected:
  FileSelectorTest() : FileSelectorTest("Silver") {}
  explicit FileSelectorTest(const YString& skin) : windows(skin) {
    for (const char* folder : {"Presets/Drums", "Presets/Stereo", "Presets/Voice", "Music/Takes",
                               "Samples/Field recordings"})
      std::filesystem::create_directories(disk.Path() / folder);
    for (const char* file : {"Mastering.ypresets", "Mono below 200 Hz.ypresets", "toys.ypresets"})
      disk.Write(std::string("Presets/Stereo/") + file, "");
    window.InitializeWindow(nullptr, "Files", {736, 476});
    selector = &window.AddChild<YFileSelector>("fileselector");
    window.SetClientControl(selector);
    window.ShowModeless();
    Go("Presets/Stereo");
  }
  void Run() { YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages(); }
  void Go(const std::string& folder) {
    selector->OpenFolder(disk / folder);
    Run();
  }

  SkinnedWindows windows;
  TempFolder disk;
  YControl window{nullptr, "Files"};
  YFileSelector* selector;
};

TEST_F(FileSelectorTest, Picture) {
  KeepScreen(*windows.desktop, "file_selector_silver");
}
struct Dark : FileSelectorTest { Dark() : FileSelectorTest("Default") {} };
TEST_F(Dark, Picture) {
  KeepScreen(*windows.desktop, "file_selector_default");
}

}  // namespace
