/*
 * Checks what a drawer makes of its calls: how views shift coordinates, and how layouts and frames
 * are split into simpler blits. Views are compared by the pixels they leave. For layouts and
 * frames a Recorder overrides the three blits they end in and notes their arguments as text, so
 * nothing is painted and the tests can compare both the split and its order.
 */
#include "gui/draw/drawer.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "gui/draw/bitmap_drawer.h"
#include "text/exception.h"

namespace {

using testing::ElementsAre;

std::ostream& operator<<(std::ostream& out, const YRect& rect) {
  return out << rect.left << ' ' << rect.top << ' ' << rect.right << ' ' << rect.bottom;
}

/// Writes down the blits that arrive.
class Recorder : public YDrawerToYBitmap {
 public:
  using YDrawerToYBitmap::YDrawerToYBitmap;

  void BitBlt(const YRect& rect, const YBitmap&, YPoint point, uint8_t, YColorOp) override {
    Note("copy") << rect << " from " << point.x << ' ' << point.y;
  }
  void StretchBlt(const YRect& rect, const YBitmap&, const YRect& source, uint8_t,
                  YColorOp) override {
    // The source is noted as a whole rectangle, since its size matters here, unlike for a plain
    // copy.
    Note("stretch") << rect << " from " << source;
  }
  void PatBlt(const YRect& rect, const YBitmap&, const YRect& source, uint8_t, YColorOp) override {
    Note("tile") << rect << " from " << source;
  }

  // Empties the list, so each call returns only what was drawn since the last one.
  std::vector<std::string> Take() {
    std::vector<std::string> taken;
    for (const std::ostringstream& call : std::exchange(calls_, {})) taken.push_back(call.str());
    return taken;
  }

 private:
  // The reference is good only until the next note, which may move the streams to other memory.
  std::ostream& Note(const char* kind) {
    calls_.emplace_back();
    return calls_.back() << kind << ' ';
  }
  std::vector<std::ostringstream> calls_;
};

class DrawerTest : public testing::Test {
 protected:
  YBitmap bitmap{{100, 50}};
  YBitmap source{{30, 30}};
  // Must stay below the bitmap, as members are built in the order of their declaration and this
  // one takes it.
  Recorder recorder{bitmap};
};

TEST_F(DrawerTest, ViewsHaveCoordinatesOfTheirOwn) {
  YDrawerToYBitmap drawer(bitmap);
  YDrawer view(drawer, {10, 20});
  YDrawer inner(view, {1, 2}, {5, 6});
  // Without a size of its own a view reaches to the far edge of its drawer: 100 - 10.
  EXPECT_EQ(view.Width(), 90);
  EXPECT_EQ(view.Height(), 30);
  EXPECT_EQ(inner.Width(), 5);
  // The clip rectangle belongs to the bitmap and is only shown in the coordinates of the view,
  // hence the negative edges.
  EXPECT_EQ(view.GetClipRect(), (YRect{-10, -20, 89, 29}));
  {
    // Setting it through the inner view limits the outer one too. The inner origin is at 10 + 1,
    // 20 + 2, so 0 to 3 becomes 11 to 14 and 22 to 25. The end of the block restores the old
    // rectangle.
    const YDrawerClipGuard guard(inner, {0, 0, 3, 3});
    view.FillRectangle({0, 0, 9, 9}, {}, YColorOp::Copy);
  }
  EXPECT_EQ(bitmap.GetClipRect(), bitmap.Bounds());
  for (int32_t y = 0; y < 50; ++y) {
    for (int32_t x = 0; x < 100; ++x) {
      ASSERT_EQ(bitmap.Row(y)[x].alpha, (YRect{11, 22, 14, 25}.Contains({x, y}) ? 255 : 0));
    }
  }
  const YPoint points[] = {{0, 0}, {3, 0}};
  view.PolyLine(points, {1, 2, 3, 255}, YColorOp::Copy);
  EXPECT_EQ(view.GetPixel({3, 0}), (YColor{1, 2, 3, 255}));
  // The pen is kept in bitmap coordinates and ends at the last point, 3 + 10 and 0 + 20.
  EXPECT_EQ(bitmap.penPosition, (YPoint{13, 20}));
}

TEST_F(DrawerTest, ViewsFillLikeTheirDrawer) {
  YBitmap picture({6, 6});
  for (int32_t i = 0; i < 36; ++i) picture.Pixels()[i] = {static_cast<uint8_t>(i), 0, 0, 200};
  for (const YBitmapFill fill :
       {YBitmapFill::Stretch, YBitmapFill::HPattern, YBitmapFill::VPattern, YBitmapFill::Pattern}) {
    YBitmap direct({30, 20}), viewed({30, 20});
    YDrawerToYBitmap toDirect(direct), toViewed(viewed);
    YDrawer view(toViewed, {7, 5});
    toDirect.DrawBitmapFill({8, 6, 20, 13}, picture, {1, 1, 3, 4}, fill, 90, YColorOp::Overlay);
    // The same place as above once the origin 7, 5 is added: 1 + 7 = 8 and 1 + 5 = 6.
    view.DrawBitmapFill({1, 1, 13, 8}, picture, {1, 1, 3, 4}, fill, 90, YColorOp::Overlay);
    EXPECT_TRUE(std::equal(direct.Pixels(), direct.Pixels() + 600, viewed.Pixels()));
    // Makes sure that the last corner was drawn, as two blank pictures would be equal as well.
    EXPECT_NE(direct.Row(13)[20].alpha, 0);
  }
  // A copy keeps the alpha of the picture.
  YDrawerToYBitmap drawer(bitmap);
  YDrawer(drawer, {1, 1}).PatBlt({0, 0, 9, 9}, picture, picture.Bounds(), 90, YColorOp::Copy);
  EXPECT_EQ(bitmap.Row(1)[1].alpha, 200);
}

TEST_F(DrawerTest, PlacesPicturesInTheirRoom) {
  const auto placed = [&](const YRect& rect, const YRect& part, int layout) {
    recorder.DrawBitmapLayout(rect, source, part, static_cast<uint8_t>(layout), 255,
                              YColorOp::Copy);
    return recorder.Take();
  };
  // The part is 20 x 10 and the room 10 x 10, so it is halved to 10 x 5 and centred: (10 - 5) / 2
  // gives row 2.
  EXPECT_THAT(placed({0, 0, 9, 9}, {0, 0, 19, 9}, 0), ElementsAre("stretch 0 2 9 6 from 0 0 19 9"));
  // A part that fits is copied and not enlarged: (21 - 5) / 2 = 8.
  EXPECT_THAT(placed({0, 0, 20, 20}, {1, 2, 5, 6}, 0), ElementsAre("copy 8 8 12 12 from 1 2"));
  EXPECT_THAT(placed({0, 0, 20, 20}, {1, 2, 5, 6}, YDrawer::LayoutRight | YDrawer::LayoutTop),
              ElementsAre("copy 16 0 20 4 from 1 2"));
  // Only the width is stretched; the height stays 5, at the bottom.
  EXPECT_THAT(
      placed({0, 0, 20, 20}, {1, 2, 5, 6}, YDrawer::LayoutFillWidth | YDrawer::LayoutBottom),
      ElementsAre("stretch 0 16 20 20 from 1 2 5 6"));
  // A room one pixel wide gets no blit at all.
  EXPECT_THAT(placed({0, 0, 0, 20}, {1, 2, 5, 6}, 0), ElementsAre());
}

TEST_F(DrawerTest, KeepsTheCornersOfFrames) {
  const auto frame = [&](const YRect& rect, YPoint border) {
    recorder.DrawBitmapFrame(rect, source, {0, 0, 9, 9}, border, YBitmapFill::Pattern,
                             YBitmapFill::Stretch, YBitmapFill::Stretch, 255, YColorOp::Copy);
    return recorder.Take();
  };
  // Corners are copied at their own size, the edges between them stretch, and the centre follows
  // its own fill. The pieces come row by row from the top left.
  EXPECT_THAT(frame({0, 0, 19, 29}, {2, 3}),
              ElementsAre("copy 0 0 1 2 from 0 0", "stretch 2 0 17 2 from 2 0 7 2",
                          "copy 18 0 19 2 from 8 0", "stretch 0 3 1 26 from 0 3 1 6",
                          "tile 2 3 17 26 from 2 3 7 6", "stretch 18 3 19 26 from 8 3 9 6",
                          "copy 0 27 1 29 from 0 7", "stretch 2 27 17 29 from 2 7 7 9",
                          "copy 18 27 19 29 from 8 7"));
  // A border without width leaves out the side columns instead of sending empty blits.
  EXPECT_THAT(frame({0, 0, 19, 29}, {0, 3}),
              ElementsAre("stretch 0 0 19 2 from 0 0 9 2", "tile 0 3 19 26 from 0 3 9 6",
                          "stretch 0 27 19 29 from 0 7 9 9"));
  // A frame of the size of its source needs a single copy.
  EXPECT_THAT(frame({5, 5, 14, 14}, {2, 3}), ElementsAre("copy 5 5 14 14 from 0 0"));
  // A fill outside the known ones throws, even though the sizes match here.
  EXPECT_THROW(recorder.DrawBitmapFill({0, 0, 9, 9}, source, {0, 0, 9, 9}, YBitmapFill{4}, 255,
                                       YColorOp::Copy),
               YException);
}

}  // namespace
