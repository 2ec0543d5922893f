/*
 * Drags the borders and values of an interval graph with the mouse in a graph editor. Bands holds
 * the values and the graph that points to them; a drag goes through Grab, MoveTo and Drop, which
 * let the desktop handle the input before the next step. The tests then read the values themselves
 * and, in moved, the indices of the limits that the graph has reported. Bands has to outlive the
 * editor, so it is declared before the window.
 */
#include "gui/graphs/interval_graph.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>

#include "gui/graphs/graph_editor.h"
#include "gui/graphs/skinned_window.h"
#include "values/unit_values.h"

namespace {

using testing::DoubleNear;
using testing::ElementsAre;

/// Four bands between 20 Hz and 20 kHz with gains of 12 dB up and down, as the effect has them.
struct Bands {
  Bands() {
    constexpr YColor kColors[] = {{100, 0, 100}, {0, 0, 100}, {0, 100, 0}, {100, 0, 0}};
    // The graph keeps the addresses of members, so a copied Bands would still refer to the values
    // of the first one.
    for (YValueFrequencyLog& limit : limits) graph.limits.push_back(&limit);
    for (size_t i = 0; i < gains.size(); ++i) {
      gains[i].format = "{+0.2} dB";
      graph.intervals.push_back({.value = &gains[i], .color = kColors[i]});
    }
    graph.base = 0.5;
    graph.selectable = false;
    decibels.CreateLabels(-12, 12, 12, true);
  }
  void AddTo(YGraphEditor& editor) {
    editor.SetZoomable(false, false);
    editor.bottom.renderer = &frequencies;
    editor.left.renderer = &decibels;
    editor.AddGraph(graph, true);
  }

  std::array<YValueFrequencyLog, 3> limits{YValueFrequencyLog(std::log10(200)),
                                           YValueFrequencyLog(std::log10(2000)),
                                           YValueFrequencyLog(std::log10(10000))};
  std::array<YValueNumber<double>, 4> gains{
      YValueNumber<double>(3.5, -12, 12), YValueNumber<double>(-3, -12, 12),
      YValueNumber<double>(2, -12, 12), YValueNumber<double>(6, -12, 12)};
  YGraphIntervals graph;
  YAxisRendererFrequencyLog frequencies{std::log10(20), std::log10(20000)};
  YAxisRendererVolumedBValues decibels;
};

class IntervalGraphTest : public testing::Test, public YEventTarget {
 protected:
  IntervalGraphTest() {
    bands.AddTo(editor);
    screen.window.SetClientControl(&editor);
    bands.graph.OnLimitChange.AddHandler<&IntervalGraphTest::OnLimitChange>(*this);
    screen.Show();
  }
  void OnLimitChange(const YOnItemParams<int32_t>& parameters) { moved.push_back(parameters.item); }

  const YRect& Plot() const { return editor.GetPlot(); }
  // Gives a point within the editor; MoveTo adds the editor's place on the desktop.
  YPoint At(double x, double y) const {
    return {static_cast<int32_t>(editor.GetMapping(YHorizontal).ToPixel(x)),
            static_cast<int32_t>(editor.GetMapping(YVertical).ToPixel(y))};
  }
  void Drag(YPoint from, YPoint to) {
    Grab(from);
    MoveTo(to);
    Drop();
  }
  void Grab(YPoint point) {
    MoveTo(point);
    screen.windows.desktop->Press();
    screen.windows.desktop->Run();
  }
  void MoveTo(YPoint point) {
    const YPoint place = editor.GetAbsolutePosition() + point;
    screen.windows.desktop->MoveTo({place.x, place.y});
    screen.windows.desktop->Run();
  }
  void Drop() {
    screen.windows.desktop->Release();
    screen.windows.desktop->Run();
  }
  double Frequency(int limit) const { return std::pow(10, bands.limits[limit].Get()); }

  Bands bands;
  SkinnedWindow screen{{700, 200}};
  YGraphEditor& editor = screen.window.AddChild<YGraphEditor>("bands");
  std::vector<int32_t> moved;
};

TEST_F(IntervalGraphTest, LimitsFollowTheMouseAndStayOnTheAxis) {
  // The axis spans a factor of 1000, so this is the ratio between the frequencies of neighbouring
  // pixels. Halfway lies 20 * sqrt(1000) = 632.5 Hz, and the limit may miss it by one pixel.
  const double octave = std::pow(1000, 1.0 / (Plot().right - Plot().left));
  Drag(At(1.0 / 3, 0.9), At(0.5, 0.1));
  EXPECT_NEAR(Frequency(0), 632.5, 632.5 * (octave - 1));
  EXPECT_THAT(moved, ElementsAre(0));

  // Ends 100 pixels to the right of the axis, where the limit has to stop at 20 kHz.
  Drag(At(bands.limits[2].GetPosition(), 0.1), At(1, 0.1) + YPoint{100, 0});
  EXPECT_DOUBLE_EQ(Frequency(2), 20000);
}

// The first limit passes the places of the others, at about 0.67 and 0.9. They have to give way
// and still differ from it afterwards, as the comparisons are strict. The way back goes 50 pixels
// past the left end.
TEST_F(IntervalGraphTest, ALimitPushesTheOthersAlong) {
  Drag(At(1.0 / 3, 0.9), At(0.95, 0.9));
  EXPECT_GT(bands.limits[1].Get(), bands.limits[0].Get());
  EXPECT_GT(bands.limits[2].Get(), bands.limits[1].Get());
  Drag(At(0.95, 0.9), At(0, 0.9) - YPoint{50, 0});
  EXPECT_LT(bands.limits[0].Get(), bands.limits[1].Get());
  EXPECT_LT(bands.limits[1].Get(), bands.limits[2].Get());
}

/// In a quick drag, the first step already lies beyond the axis.
TEST_F(IntervalGraphTest, LimitsKeepTheirOrderHoweverFarTheyAreDragged) {
  const std::array<double, 3> initial = {0.3, 0.6, 0.9};
  const std::array<double, 5> handles = {0.3, 0.45, 0.6, 0.75, 0.9};  // limits and centres
  for (const int32_t way : {-2000, 2000}) {
    for (const double handle : handles) {
      SCOPED_TRACE(handle);
      // A drag may leave the limits anywhere, so each round starts from the same places.
      for (size_t i = 0; i < 3; ++i) bands.limits[i].SetPosition(initial[i]);
      Drag(At(handle, 0.5), At(handle, 0.5) + YPoint{way, 0});
      EXPECT_LT(bands.limits[0].Get(), bands.limits[1].Get());
      EXPECT_LT(bands.limits[1].Get(), bands.limits[2].Get());
    }
  }
}

TEST_F(IntervalGraphTest, ValuesAreDraggedByTheirEdgesAndTurnedByTheWheel) {
  const YPoint edge = At(0.1, bands.gains[0].GetPosition());
  // A press and release on the spot must leave the edge where the next drag can take hold of it.
  // That one ends at 0.75 * 24 - 12 = 6 dB, give or take a pixel.
  Drag(edge, edge);
  Drag(edge, At(0.1, 0.75));
  EXPECT_NEAR(bands.gains[0].Get(), 6, 24.0 / Plot().Height());
  EXPECT_THAT(moved, ElementsAre());

  bands.gains[3].SetPosition(0.5);
  // The last interval starts at 0.9, so the pointer is in it but far below the edge of its value.
  // The turns add up to 160, one notch of 120 and a rest of 40, and move the value by 0.02 in
  // total.
  MoveTo(At(0.95, 0.1));
  for (const int delta : {40, 240, -120}) screen.windows.desktop->Wheel(delta);
  screen.windows.desktop->Run();
  EXPECT_THAT(bands.gains[3].GetPosition(), DoubleNear(0.52, 1e-9));
}

TEST_F(IntervalGraphTest, TheCentreMovesAnIntervalAndResizesIt) {
  const double width = bands.limits[1].Get() - bands.limits[0].Get();
  // Limits are logarithms, so a pixel is a fixed step. In a plot 600 pixels wide it is 0.005, and
  // 20 pixels turn 200 Hz into 200 * 10^0.1 = 251.8 Hz.
  const double pixel = 3.0 / (Plot().right - Plot().left);
  const double center = (bands.limits[0].GetPosition() + bands.limits[1].GetPosition()) / 2;
  Grab(At(center, 0.5));
  MoveTo(At(center, 0.5) + YPoint{20, 0});
  EXPECT_NEAR(bands.limits[1].Get() - bands.limits[0].Get(), width, 1e-9);
  EXPECT_NEAR(Frequency(0), 200 * std::pow(10, 20 * pixel), 1);
  // Ten pixels up widen the interval by as much as twenty pixels across.
  MoveTo(At(center, 0.5) + YPoint{20, -10});
  EXPECT_NEAR(bands.limits[1].Get() - bands.limits[0].Get(), width + 20 * pixel, 1e-9);
  Drop();
  // Each of the two moves reports both limits, the lower one first.
  EXPECT_THAT(moved, ElementsAre(0, 1, 0, 1));
}

TEST_F(IntervalGraphTest, ADragEndsWithWhatItMoves) {
  Grab(At(bands.limits[2].GetPosition(), 0.1));
  // Takes the held limit out of the graph while the button is down; the next move has nothing left
  // to drag and must report nothing.
  bands.graph.limits.resize(1);
  bands.graph.intervals.resize(2);
  MoveTo(At(0.5, 0.1));
  Drop();
  Grab(At(bands.limits[0].GetPosition(), 0.1));
  YWindow other(nullptr, "other", "Other", {50, 50});
  other.ShowModeless();
  other.CloseWindow();
  Drop();
  screen.window.ActivateWindow();
  MoveTo(At(0.5, 0.1));
  EXPECT_THAT(moved, ElementsAre()) << "the other window has taken the mouse";
  bands.graph.limits.clear();
  bands.graph.intervals.clear();
  // Without limits and intervals, a drag and a repaint just have to get through.
  Drag(At(0.2, 0.5), At(0.6, 0.5));
  screen.GetPicture();
}

TEST(IntervalGraphPictures, AtTheSizesOfTheEditor) {
  for (const char* skin : {"Default", "Silver"}) {
    for (const int32_t width : {460, 700, 1400}) {
      Bands bands;
      SkinnedWindow screen({width + 16, 156}, YString::FromCString(skin));
      auto& editor = screen.window.AddChild<YGraphEditor>("bands");
      bands.AddTo(editor);
      screen.window.SetClientControl(&editor);
      screen.Show();
      const std::string name = "graph-" + std::string(skin) + "-" + std::to_string(width);
      screen.Save(name);
      const YRect& plot = editor.GetPlot();
      // The limit at 200 Hz lies a third of the way along the axis, so the pictures show it under
      // the pointer and then held 30 pixels further on.
      const YPoint place = editor.GetAbsolutePosition() +
                           YPoint{plot.left + (plot.right - plot.left) / 3, plot.top + 20};
      screen.windows.desktop->MoveTo({place.x, place.y});
      screen.Save(name + "-hover");
      screen.windows.desktop->Press();
      screen.windows.desktop->MoveTo({place.x + 30, place.y});
      screen.Save(name + "-drag");
    }
  }
}

}  // namespace
