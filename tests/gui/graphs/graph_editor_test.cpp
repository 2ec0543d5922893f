/*
 * Drives a graph editor with a simulated mouse and keyboard and checks which part of each axis is
 * visible afterwards, as fractions from 0 to 1. In the fixture, a test turns axis values into
 * desktop points with At, sends input and hands the expected ranges to Expect. The last test works
 * without the fixture: it changes the skin before the window is shown and measures the space left
 * for the labels.
 */
#include "gui/graphs/graph_editor.h"

#include <gtest/gtest.h>

#include "gui/draw/text_layout.h"
#include "gui/graphs/skinned_window.h"

namespace {

class GraphEditorZoomTest : public testing::Test {
 protected:
  GraphEditorZoomTest() {
    screen.window.SetClientControl(&editor);
    screen.Show();
  }
  plat::Point At(double x, double y) const {
    const YPoint place = editor.GetAbsolutePosition();
    return {place.x + static_cast<int32_t>(editor.GetMapping(YHorizontal).ToPixel(x)),
            place.y + static_cast<int32_t>(editor.GetMapping(YVertical).ToPixel(y))};
  }
  void Expect(double fromX, double toX, double fromY, double toY) {
    // Handles the pending input first, so that the ranges read below are the new ones.
    screen.windows.desktop->Run();
    const auto& x = editor.GetVisible(YHorizontal);
    const auto& y = editor.GetVisible(YVertical);
    EXPECT_NEAR(x.from, fromX, 0.01);
    EXPECT_NEAR(x.to, toX, 0.01);
    EXPECT_NEAR(y.from, fromY, 0.01);
    EXPECT_NEAR(y.to, toY, 0.01);
  }

  SkinnedWindow screen{{500, 400}};
  YGraphEditor& editor = screen.window.AddChild<YGraphEditor>("graphs");
};

TEST_F(GraphEditorZoomTest, WhatLiesUnderThePointerStaysThere) {
  screen.Save("graph-zoomers");
  screen.windows.desktop->MoveTo(At(0.25, 0.75));
  screen.windows.desktop->Wheel(360);
  // The pointer keeps its share of the view: (0.25 - 0.05) / 0.8 = 0.25 across and (0.75 - 0.15) /
  // 0.8 = 0.75 up.
  Expect(0.05, 0.85, 0.15, 0.95);
  screen.windows.desktop->Wheel(-1);
  Expect(0, 1, 0, 1);
}

TEST_F(GraphEditorZoomTest, ARectangleDrawnWithAltFillsTheView) {
  plat::MemoryDesktop& desktop = *screen.windows.desktop;
  // Goes from right to left, yet the visible range has to come out in rising order.
  const plat::Point from = At(0.75, 0.5), to = At(0.25, 0.9);
  desktop.PressKey(18);
  desktop.MoveTo(from);
  desktop.Press();
  desktop.MoveTo(to);
  desktop.Release();
  desktop.ReleaseKey(18);
  Expect(0.25, 0.75, 0.5, 0.9);
}

TEST_F(GraphEditorZoomTest, DigitsZoomAroundTheCentre) {
  editor.SetFocus();
  screen.windows.desktop->Type(u"3");
  Expect(0.22, 0.78, 0.22, 0.78);
  screen.windows.desktop->Type(u"1");
  Expect(0, 1, 0, 1);
}

TEST(GraphEditorLabels, HaveRoomWhereOnlyTheHeightGrows) {
  SkinnedWindow screen({500, 400});
  Skin skin;
  skin.Definition().SetAttributeDouble("ResizeY", 2);
  skin.LoadInto(screen.style);
  auto& editor = screen.window.AddChild<YGraphEditor>("graphs");
  screen.window.SetClientControl(&editor);
  screen.Show();
  YFont& font = screen.style.GetStdFont(YStdFont::Small, nullptr, 0);
  EXPECT_GT(editor.GetPlot().left - editor.clientRect.left, YMeasureText(font, "100.0%").x);
}

}  // namespace
