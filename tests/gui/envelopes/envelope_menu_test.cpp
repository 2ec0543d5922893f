/*
 * Tests the popup menu of an envelope graph by clicking its controls on an in-memory desktop and
 * looking at the envelope afterwards. The fixture ties one envelope and its lock to a graph inside
 * an editor window, and a handler on the graph counts the changes it reports. A test calls Open
 * with the indices of the points to be changed, then Click with a control's name, and compares
 * points, flags or the menu's visibility. Click searches the open menu, so Open has to come first.
 */
#include "gui/envelopes/envelope_menu.h"

#include <gmock/gmock.h>

#include <cmath>

#include "core/random.h"
#include "gui/controls/check_box.h"
#include "gui/controls/menu.h"
#include "gui/controls/window_menu.h"
#include "gui/envelopes/envelope_graph.h"
#include "gui/graphs/generator_screen.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/skinned_window.h"

namespace {

using testing::DoubleEq;
using testing::ElementsAre;

class EnvelopeMenuTest : public testing::Test, public YEventTarget {
 protected:
  explicit EnvelopeMenuTest(const char* skin = "Silver", int32_t factor = 1)
      : screen({1000, 640}, YString::FromCString(skin), factor) {
    envelope.points = {{0, 0.2}, {0.1, 0.8}, {0.7, 0.3}, {1, 0.9}};
    graph.SetEnvelope(&envelope, &lock);
    percents.CreateLabels(0, 100, 20);
    editor.bottom.renderer = editor.left.renderer = &percents;
    editor.AddGraph(graph, true);
    screen.window.SetClientControl(&editor);
    graph.OnChange.AddHandler<&EnvelopeMenuTest::OnChange>(*this);
    screen.Show();
  }
  void OnChange(const YOnNotifyParams&) { ++changes; }

  // A second call in a test replaces the menu: the new one is made first, and the assignment then
  // destroys the old one.
  void Open(std::vector<size_t> targets) {
    menu = YMakeEnvelopeMenu({editor, graph, {300, 200}, std::move(targets), true});
    menu->OpenAtPointer(editor);
    desktop.Advance(1000);  // clicks soon after another window has closed were meant for that one
    desktop.Run();
  }
  void Click(const char* name, const char* panel = nullptr) {
    // Names repeat within the menu: Clear stands in Curvature, in Smoothing and outside both,
    // where it removes points. The panel narrows the search.
    const YControl& group = panel ? Find(panel) : *menu;
    desktop.Click(
        GeneratorScreen::GetPlace(GeneratorScreen::Find(group, YString::FromCString(name))));
    desktop.Run();
  }
  YControl& Find(const char* name) const {
    return GeneratorScreen::Find(*menu, YString::FromCString(name));
  }
  bool Has(const char* name) const {
    return GeneratorScreen::FindIn(*menu, YString::FromCString(name));
  }
  std::vector<double> GetPlaces() const {
    std::vector<double> places;
    for (const YEnvelopePoint& point : envelope.points) places.push_back(point.x);
    return places;
  }

  // Has to come first, as desktop and editor are references into it. Members are destroyed in
  // reverse, so the menu goes before the graph it was made for.
  SkinnedWindow screen;
  plat::MemoryDesktop& desktop = *screen.windows.desktop;
  YEnvelope envelope;
  YLock lock;
  YEnvelopeGraph graph;
  YAxisRendererPercents percents;
  YGraphEditor& editor = screen.window.AddChild<YGraphEditor>("graph");
  std::unique_ptr<YWindowMenu> menu;
  int changes = 0;
};

TEST_F(EnvelopeMenuTest, PropertiesGoToTheTargetsAlone) {
  const struct {
    const char* panel;
    const char* name;
    void (*change)(YEnvelopePoint& point);
  } kCases[] = {
      {nullptr, "Locked", [](YEnvelopePoint& point) { point.flags |= kEnvelopeLocked; }},
      {"Curvature", "Clear", [](YEnvelopePoint& p) { p.curvatureX = p.curvature = 0; }},
      {"Curvature", "Value", [](YEnvelopePoint& p) { p.type = YEnvelopePointType::Smooth1; }},
      {"Smoothing", "LockSides", [](YEnvelopePoint& p) { p.flags &= ~kEnvelopeLockSides; }},
      {"Smoothing", "Proportional", [](YEnvelopePoint& p) { p.flags &= ~kEnvelopeProportional; }},
      {"Smoothing", "FasterSmoothness",
       [](YEnvelopePoint& p) { p.smoothingType = YEnvelopeSmoothingType::Mode2; }},
      {"Smoothing", "Clear", [](YEnvelopePoint& p) { p.smoothX1 = p.smoothX2 = 0; }},
  };
  for (YEnvelopePoint& point : envelope.points) {
    point.curvatureX = point.curvature = 0.5;
    point.smoothX1 = point.smoothX2 = 0.25;
  }
  Open({1, 3});
  // The envelope isn't reset between the cases, so each starts from what the one before has left.
  // Points 0 and 2 must stay as they are, and two changed points still count as one change.
  for (const auto& [panel, name, change] : kCases) {
    SCOPED_TRACE(name);
    YEnvelope expected = envelope;
    for (const size_t i : {1, 3}) change(expected.points[i]);
    changes = 0;
    Click(name, panel);
    EXPECT_TRUE(envelope == expected);
    EXPECT_EQ(changes, 1);
  }
}

TEST_F(EnvelopeMenuTest, DistributedPointsPassOthersAndStayTheTargets) {
  Open({0, 1, 2, 3});
  Click("Distribute");
  EXPECT_THAT(GetPlaces(), ElementsAre(0, DoubleEq(1 / 3.0), DoubleEq(2 / 3.0), 1));

  envelope.points = {{0, 0}, {0.1, 0.1}, {0.2, 0.2}, {1, 1}};
  Open({0, 1, 3});
  Click("Distribute");
  // Target 1 moves from 0.1 to 0.5, halfway between 0 and 1, and passes the point at 0.2 that
  // isn't a target. The points stay sorted, so it now has index 2, where the click on Locked must
  // reach it.
  EXPECT_THAT(GetPlaces(), ElementsAre(0, 0.2, 0.5, 1));
  Click("Locked");
  EXPECT_FALSE(envelope.points[1].Has(kEnvelopeLocked));
  EXPECT_TRUE(envelope.points[2].Has(kEnvelopeLocked));
}

TEST_F(EnvelopeMenuTest, RandomLevelsStayNearAndInTheRange) {
  const YEnvelope before = envelope;
  Open({0, 1, 2});
  YSharedRandomState::Set(0);
  Click("Randomize");
  // Seed 0 makes the outcome repeatable: the first click lowers 0.2 by 16345 / 16384 / 10, about
  // 0.0998, to about 0.1002. Fifty more clicks could carry a level out of the range if nothing
  // held it back.
  EXPECT_DOUBLE_EQ(envelope.points[0].y, 0.2 - (16383 - 38) / 16384.0 / 10);
  for (int i = 0; i < 50; ++i) Click("Randomize");
  for (const YEnvelopePoint& point : envelope.points) EXPECT_TRUE(point.y >= 0 && point.y <= 1);
  EXPECT_EQ(envelope.points[3], before.points[3]);
}

TEST_F(EnvelopeMenuTest, PointsComeAndGo) {
  graph.minPointCount = 3;
  Open({0, 1, 2});
  // Three of the four points are targets, but a minimum of 3 lets just one go, which is the first
  // target at 0.
  Click("Clear");
  EXPECT_FALSE(menu->visible);
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.7, 1)) << "as many as there have to be";
  Open({0});
  EXPECT_FALSE(Find("Clear").enabled);
  EXPECT_FALSE(Has("Distribute"));
  Click("Insert");
  EXPECT_FALSE(menu->visible);
  EXPECT_EQ(envelope.points.size(), 4);
  graph.maxPointCount = 4;
  Open({});
  EXPECT_FALSE(Find("Insert").enabled);
  EXPECT_FALSE(Has("Randomize") || Has("Smoothing"));
}

TEST_F(EnvelopeMenuTest, OptionsAreNoChangeOfTheSound) {
  Open({0});
  Click("DrawingMode");
  Click("SnaptogridY");
  EXPECT_TRUE(envelope.drawingMode && envelope.snapToGridY && !envelope.snapToGridX);

  Click("Menu");
  // The units menu is a window of its own and lies in front now; the unchecked cast relies on
  // that. Item rectangles are relative to it, hence its position is added below.
  auto& units =
      static_cast<YMenu&>(*YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow());
  const YRect item = units.GetItemRect(3);
  const YPoint place = YPoint{units.x, units.y} + item.TopLeft();
  desktop.Click({place.x + 20, place.y + 8});
  desktop.Run();
  EXPECT_EQ(envelope.overrideUnitsX, 5);
  EXPECT_TRUE(menu->visible);
  EXPECT_EQ(changes, 0);
  desktop.Advance(1000);
  Click("Locked");
  EXPECT_TRUE(envelope.points[0].Has(kEnvelopeLocked));
}

TEST_F(EnvelopeMenuTest, ItEndsWhenOthersHaveTakenPoints) {
  Open({2, 3});
  {
    const YLocker guard(lock);
    envelope.points[3].y = 0.1;
  }
  Click("Locked");
  EXPECT_TRUE(envelope.points[3].Has(kEnvelopeLocked) && menu->visible);
  EXPECT_EQ(envelope.points[3].y, 0.1) << "where a host has moved it";
  {
    const YLocker guard(lock);
    envelope.points.resize(1);
  }
  const YEnvelope loaded = envelope;
  // Both targets, 2 and 3, are gone now that one point is left. The click must close the menu and
  // leave the envelope alone.
  Click("Randomize");
  EXPECT_TRUE(envelope == loaded);
  EXPECT_FALSE(menu->visible);
}

TEST_F(EnvelopeMenuTest, StepsBecomeStairsWithinTheRange) {
  Open({0});
  Click("StepSequencer");
  EXPECT_FALSE(menu->visible) << "menus lie above all windows";
  YControl& steps = *YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow();
  graph.stepCount = 4;
  // Written straight into the graph in place of painting in the dialog. 7 lies above the range and
  // the third is no number; four steps give points a quarter apart.
  graph.stepValues = {0.5, 7, std::nanf(""), 0.25};
  steps.EndWindow(YModalValue::Ok);
  desktop.Run();
  EXPECT_THAT(GetPlaces(), ElementsAre(0, 0.25, 0.5, 0.75));
  for (const YEnvelopePoint& point : envelope.points) {
    // NaN fails both comparisons, so this also demands that the third value was replaced.
    EXPECT_TRUE(point.y >= 0 && point.y <= 1);
    EXPECT_EQ(point.type, YEnvelopePointType::Stairs);
  }
}

class EnvelopeMenuPictures : public EnvelopeMenuTest,
                             public testing::WithParamInterface<std::tuple<const char*, int>> {
 protected:
  // GetParam is static and set before the fixture is built, so it can be read while the base is
  // still being constructed.
  EnvelopeMenuPictures() : EnvelopeMenuTest(std::get<0>(GetParam()), std::get<1>(GetParam())) {}
};

TEST_P(EnvelopeMenuPictures, OfAllItsControls) {
  Open({0, 1, 2});
  screen.Save("envelope-menu-" + std::string(std::get<0>(GetParam())) + "-" +
              std::to_string(std::get<1>(GetParam())));
}
INSTANTIATE_TEST_SUITE_P(Skins, EnvelopeMenuPictures,
                         testing::Combine(testing::Values("Silver", "Default"),
                                          testing::Values(1, 2)));

}  // namespace
