/*
 * Tries out bar, line and waveform graphs and the painting of graphs above an editor. Shown puts
 * one or two graphs into an editor with its window, and Drag sends the mouse from one point of the
 * editor to another. The tests then look at the variables that the graphs write to, at pixels or
 * at the number of draws. The last test turns the usual lifetimes around and destroys its graphs
 * while the editor lives on.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "dsp/audiofile/sample_buffer.h"
#include "gui/graphs/audio_image_graph.h"
#include "gui/graphs/bar_graph.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/graph_overlay.h"
#include "gui/graphs/line_graph.h"
#include "gui/graphs/skinned_window.h"
#include "gui/window/style_drawer.h"

namespace {

using testing::Each;
using testing::ElementsAre;

/// An editor that ends before the graph that it shows.
struct Shown {
  explicit Shown(YGraph& graph, YGraph* other = nullptr) {
    editor.SetZoomable(false, false);
    editor.AddGraph(graph, true);
    if (other) editor.AddGraph(*other);
    screen.window.SetClientControl(&editor);
    screen.Show();
  }
  // Jumps from one point to the other without any places between, so a graph has to fill in by
  // itself what lies on the way.
  void Drag(YPoint from, YPoint to, plat::Held button = plat::Left) {
    plat::MemoryDesktop& desktop = *screen.windows.desktop;
    const YPoint place = editor.GetAbsolutePosition();
    desktop.MoveTo({place.x + from.x, place.y + from.y});
    desktop.Press(button);
    desktop.MoveTo({place.x + to.x, place.y + to.y});
    desktop.Release(button);
    desktop.Run();
  }

  SkinnedWindow screen{{400, 200}};
  YGraphEditor& editor = screen.window.AddChild<YGraphEditor>("graphs");
};

TEST(SimpleGraphs, BarsArePaintedWithoutGaps) {
  std::array<float, 8> values{};
  std::array<int8_t, 8> types{};
  YStepSequencerGraph graph;
  graph.values = values;
  graph.types = types;
  graph.minimum = -1;
  Shown shown(graph);
  const YRect& plot = shown.editor.GetPlot();
  shown.Drag({plot.left + 1, plot.top}, {plot.right - 1, plot.top});
  EXPECT_THAT(values, Each(1.0f));
  EXPECT_THAT(types, Each(0));
  graph.chosenType = 3;
  // Stays within the first bar and ends 50 pixels below the plot: the value stops at the minimum,
  // and no other bar takes the new type.
  shown.Drag({plot.left + 1, plot.bottom}, {plot.left + 2, plot.bottom + 50});
  EXPECT_EQ(values[0], -1);
  EXPECT_THAT(types, ElementsAre(3, 0, 0, 0, 0, 0, 0, 0));
  // The right button puts the bars back to 0, even in a drag that ends beyond the plot.
  shown.Drag({plot.left + 1, plot.top}, {plot.right + 40, plot.top}, plat::Right);
  EXPECT_THAT(values, Each(0.0f));
  shown.screen.Save("graph-bars");
}

TEST(SimpleGraphs, ThinBarsAreThereAsWell) {
  std::array<float, 256> values{};
  YBarGraph graph;
  graph.values = values;
  Shown shown(graph);
  const YRect& plot = shown.editor.GetPlot();
  shown.Drag({plot.left, plot.top}, {plot.right, plot.bottom});
  // The plot has fewer than 200 rows for 256 bars, so a strict fall needs values between those of
  // whole rows.
  for (size_t i = 1; i < values.size(); ++i) EXPECT_LT(values[i], values[i - 1]);
  shown.screen.Save("graph-thin-bars");
  const YPoint corner = shown.editor.GetAbsolutePosition() + plot.TopLeft();
  const YPoint middle = {plot.Width() / 2, plot.Height() / 2};
  // The bars fall from the upper left to the lower right: the first point lies within them, the
  // second above them.
  EXPECT_NE(shown.screen.windows.GetPixel(corner + middle + YPoint{-20, 10}),
            shown.screen.windows.GetPixel(corner + middle + YPoint{20, -10}));
}

TEST(SimpleGraphs, ALineMarksAPlace) {
  double place = 0.5;
  YLineGraphVertical graph(&place);
  Shown shown(graph);
  const YRect& plot = shown.editor.GetPlot();
  const int32_t middle = (plot.left + plot.right + 1) / 2;
  // Three pixels beside the line still take hold of it, four do not.
  shown.Drag({middle + 4, 50}, {plot.left, 50});
  EXPECT_EQ(place, 0.5) << "grabbed beside it";
  shown.Drag({middle + 3, 50}, {plot.right + 30, 50});
  EXPECT_EQ(place, 1);
}

TEST(SimpleGraphs, AWaveformCoversItsSamples) {
  YAudioSampleBuffer buffer;
  buffer.Allocate(1, 20000);
  for (int i = 0; i < buffer.Length(); ++i) {
    // Pitch and loudness grow along the buffer. The square of i stays below 4e8 and so fits an
    // int.
    buffer.Channel(0)[i] = static_cast<float>(0.8 * std::sin(i * i * 1e-6) * i / buffer.Length());
  }
  YAudioImageGraph graph;
  graph.SetBuffer(&buffer);
  graph.alpha = 255;
  Shown shown(graph);
  shown.screen.Save("graph-waveform");

  const YRect& plot = shown.editor.GetPlot();
  YBitmap bitmap({400, 200}, true);
  YStyleDrawer drawer(bitmap, shown.editor);
  graph.Draw(shown.editor, drawer);
  // Maps 1 to the top of the plot and -1 to its bottom, so 0.8 lies a tenth of the height down.
  const auto rowOf = [&](float value) { return plot.top + (1 - value) / 2 * plot.Height(); };
  const int32_t width = plot.Width();
  for (int32_t column = 0; column < width; ++column) {
    // The first sample of a column. At a width of 320, column 1 covers the samples 62 to 124, and
    // the last column ends with the buffer.
    const auto startOf = [&](int32_t i) { return buffer.Channel(0) + i * buffer.Length() / width; };
    const auto [low, high] = std::minmax_element(startOf(column), startOf(column + 1));
    // Leaves out about a pixel at both ends, where rounding decides what is covered.
    for (auto row = static_cast<int32_t>(rowOf(*high)) + 1; row < rowOf(*low) - 1; ++row) {
      ASSERT_GT(bitmap.Row(row)[plot.left + column].alpha, 100) << column << " " << row;
    }
  }
  for (const auto scale : {YAudioImageGraph::Amplitude, YAudioImageGraph::Decibels90}) {
    graph.scale = scale;
    graph.SetBuffer(&buffer);
    shown.screen.window.Invalidate();
    shown.screen.Save("graph-level-" + std::to_string(scale));
  }
  graph.upright = true;
  // Fewer samples than columns, and two channels: drawing this just has to get through.
  buffer.Allocate(2, 1);
  graph.SetBuffer(&buffer);
  shown.screen.window.Invalidate();
  shown.screen.GetPicture();
}

TEST(SimpleGraphs, AGraphAboveTheEditorIsDrawnAlone) {
  struct Counted : YGraph {
    void Draw(YGraphEditor& editor, YDrawer& drawer) override {
      ++draws;
      drawer.FillRectangle(editor.GetPlot(), YColor::FromRGB(0xFF0000), YColorOp::Copy);
    }
    int draws = 0;
  };
  Counted above;
  Counted below;
  above.drawnAbove = true;
  Shown shown(above, &below);
  const YPoint corner = shown.editor.GetAbsolutePosition() + shown.editor.GetPlot().TopLeft();
  EXPECT_EQ(shown.screen.windows.GetPixel(corner), 0xFF0000u);
  EXPECT_NE(shown.screen.windows.GetPixel(corner - YPoint{1, 1}), 0xFF0000u);
  // Showing the window has painted already, so the counts start again here.
  above.draws = below.draws = 0;
  above.overlayPainter->Invalidate();
  shown.screen.windows.desktop->Run();
  EXPECT_EQ(above.draws, 1);
}

TEST(SimpleGraphs, GraphsMayEndBeforeTheirEditor) {
  auto above = std::make_unique<YGraph>();
  auto below = std::make_unique<YGraph>();
  above->drawnAbove = true;
  Shown shown(*above, below.get());
  above.reset();
  below.reset();
  shown.editor.Invalidate();
  shown.screen.windows.desktop->Click({50, 50});
  shown.screen.GetPicture();
}

}  // namespace
