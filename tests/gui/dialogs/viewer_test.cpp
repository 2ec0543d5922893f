/*
 * Checks the viewer for long texts: scrolling by wheel and bar, wrapping anew when the window is
 * resized, and the size it proposes for a text. The text lies in a container that is moved up by a
 * negative offset.
 */
#include "gui/controls/scroller.h"

#include "gui/dialogs/skinned_windows.h"

namespace {

TEST(Viewer, ScrollsWhatDoesNotFit) {
  const SkinnedWindows windows("Silver");
  YString text;
  for (int i = 0; i < 100; ++i) text += "A line of text that wraps when the window is narrow. ";
  YWindow window(nullptr, "window", "Title", {300, 200});
  auto& viewer = window.AddChild<YViewer>(
      "viewer", YContentDataRef::FromText(text, YTextVerticalCenter), false);
  viewer.minClientWidth = viewer.minClientHeight = 200;
  window.SetClientControl(&viewer);
  window.ShowModeless();
  windows.desktop->Run();

  const int32_t view = viewer.clientRect.Height();
  EXPECT_TRUE(viewer.verticalBar.enabled);
  EXPECT_GT(viewer.container.height, 2 * view);
  const YPoint place = window.GetPositionInParent() + YPoint{50, 100};
  windows.desktop->MoveTo({place.x, place.y});
  windows.desktop->Wheel(-120);
  windows.desktop->Run();
  // One notch of the wheel, -120, moves the text up by 16.
  EXPECT_EQ(viewer.container.positionOffset.y, -16);
  // Far beyond the end on purpose: the position must be limited so that the last line meets the
  // lower edge. With a height of 1000 and a view of 150, the offset would be -850.
  viewer.verticalBar.SetPosition(1'000'000, YScrollBar::Notifying);
  windows.desktop->Run();
  EXPECT_NEAR(viewer.container.height + viewer.container.positionOffset.y, view, 1);

  // A wider window needs fewer lines.
  const int32_t height = viewer.container.height;
  window.SetSize({900, 300});
  windows.desktop->Run();
  EXPECT_LT(viewer.container.height, height);
  KeepScreen(*windows.desktop, "viewer");
}

TEST(Viewer, GivesATextTheShapeOfTheScreen) {
  const SkinnedWindows windows("Silver");
  YWindow window(nullptr, "window", "Title", {300, 200});
  for (const int words : {20, 60, 200}) {
    YString text;
    for (int i = 0; i < words; ++i) text += "A word or two. ";
    auto& viewer = window.AddChild<YViewer>(
        "viewer", YContentDataRef::FromText(text, YTextVerticalCenter), true);
    const YPoint size = viewer.GetContentSize();
    // The screen has 1280 / 800 = 1.6, so ratios from 1.1 to 2.1 pass, for short and long texts
    // alike.
    EXPECT_NEAR(static_cast<double>(size.x) / size.y, 1280.0 / 800, 0.5) << words;
  }
}

}  // namespace
