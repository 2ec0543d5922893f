/*
 * Drives the envelope graph through a simulated mouse and keyboard and checks what becomes of the
 * points. Tests name places in envelope values; the fixture turns them into pixels of the editor,
 * adds the editor's position and lets the desktop run after each step. The graph works on the
 * fixture's own envelope, so results are read there, and direct changes are followed by a
 * notification where the graph has to know of them. Two tests disturb a drag from outside, another
 * plays the envelope in a second thread under the shared lock, and the last saves pictures.
 */
#include "gui/envelopes/envelope_graph.h"

#include <gmock/gmock.h>

#include <atomic>
#include <cmath>
#include <numbers>
#include <random>
#include <thread>

#include "gui/graphs/graph_editor.h"
#include "gui/graphs/skinned_window.h"

namespace {

using testing::ElementsAre;

// It is an event target as well, so that it can count the graph's changes itself.
class EnvelopeGraphTest : public testing::Test, public YEventTarget {
 protected:
  EnvelopeGraphTest() {
    envelope.points = {{0.1, 0.2}, {0.4, 0.8}, {0.8, 0.3}};
    graph.SetEnvelope(&envelope, &lock);
    for (YAxisRendererPercents& axis : percents) axis.CreateLabels(0, 100, 20);
    editor.bottom.renderer = &percents[0];
    editor.left.renderer = &percents[1];
    editor.AddGraph(graph, true);
    screen.window.SetClientControl(&editor);
    graph.OnChange.AddHandler<&EnvelopeGraphTest::OnChange>(*this);
    screen.Show();
  }
  void OnChange(const YOnNotifyParams&) { ++changes; }

  YPoint At(double x, double y) const {
    // Rounds to whole pixels, so a point dragged here lands up to a pixel's worth beside the value
    // asked for; hence the tolerances in the tests.
    return {static_cast<int32_t>(std::lround(editor.GetMapping(YHorizontal).ToPixel(x))),
            static_cast<int32_t>(std::lround(editor.GetMapping(YVertical).ToPixel(y)))};
  }
  YPoint AtPoint(size_t index) const {
    return At(envelope.points[index].x, envelope.points[index].y);
  }
  void MoveTo(YPoint place) {
    // Places count from the editor's corner, while the desktop wants its own coordinates.
    const YPoint onScreen = editor.GetAbsolutePosition() + place;
    desktop.MoveTo({onScreen.x, onScreen.y});
    desktop.Run();
  }
  // Leaves the button down, so that a test can look at the envelope or change it in the middle of
  // a drag.
  void Grab(YPoint place, plat::Held button = plat::Left) {
    MoveTo(place);
    desktop.Press(button);
    desktop.Run();
  }
  void Drop(plat::Held button = plat::Left) {
    desktop.Release(button);
    desktop.Run();
  }
  void Drag(YPoint from, YPoint to) {
    Grab(from);
    MoveTo(to);
    Drop();
  }
  // Two clicks at one place with no time passed between them, which is what makes them a double
  // click.
  void DoubleClick(YPoint place) {
    Drag(place, place);
    Drag(place, place);
  }
  std::vector<double> GetPlaces() const {
    std::vector<double> places;
    for (const YEnvelopePoint& point : envelope.points) {
      // Two decimals hide the pixel rounding. A whole number divided by 100 also gives the very
      // double of the literal, such as 40 / 100 and 0.4, so exact matchers work.
      places.push_back(std::round(point.x * 100) / 100);
    }
    return places;
  }

  YEnvelope envelope;
  YLock lock;
  YEnvelopeGraph graph;
  YAxisRendererPercents percents[2];
  // Declared behind the envelope, the lock, the graph and the axis renderers, so it is destroyed
  // before them and the editor in it never outlives what it points to. The two references below
  // need it to exist already.
  SkinnedWindow screen{{720, 420}};
  plat::MemoryDesktop& desktop = *screen.windows.desktop;
  YGraphEditor& editor = screen.window.AddChild<YGraphEditor>("graph");
  int changes = 0;
  static constexpr double kPixel = 0.004;  // the most that one is worth
};

TEST_F(EnvelopeGraphTest, APointFollowsTheMouseUpToItsNeighbours) {
  Drag(AtPoint(1), At(0.6, 0.5));
  EXPECT_NEAR(envelope.points[1].x, 0.6, kPixel);
  EXPECT_NEAR(envelope.points[1].y, 0.5, kPixel);
  // One whole drag is announced once.
  EXPECT_EQ(changes, 1);
  // 0.95 lies beyond the next point, so the drag ends on it at 0.8. Two points may share an x.
  Drag(AtPoint(1), At(0.95, 0.5));
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.8, 0.8));
  // The target is 30 pixels outside on both axes: x stops at the neighbour's 0.1, y at the upper
  // limit of exactly 1.
  Drag(AtPoint(1), At(0, 1) + YPoint{-30, -30});
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.1, 0.8));
  EXPECT_EQ(envelope.points[1].y, 1);
}

TEST_F(EnvelopeGraphTest, ASelectionKeepsItsFormAtTheEdges) {
  // Starts on empty ground and so draws a selection frame, here around the points at 0.4 and 0.8.
  Drag(At(0.3, 0.95), At(0.9, 0.1));
  const YPoint start = AtPoint(1);
  Grab(start);
  // Asks for 0.5 to the right, but the point at 0.8 has just 0.2 left before the edge. Both move
  // by 0.2, to 0.6 and 1.
  MoveTo(At(0.9, 1));
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.6, 1));
  // Back at the start the old places have to return, so the stop at the edge must not have used up
  // any of the distance.
  MoveTo(start);
  Drop();
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.4, 0.8));
  EXPECT_NEAR(envelope.points[2].y, 0.3, kPixel);
}

TEST_F(EnvelopeGraphTest, ShiftAddsToTheSelection) {
  const auto isSelected = [&](size_t i) { return envelope.points[i].Has(kEnvelopeSelected); };
  Drag(At(0.05, 0.1), At(0.2, 0.3));
  // Key 16 is held for the second frame, which then adds point 1 to point 0. The third frame,
  // without it, replaces both by point 2.
  desktop.PressKey(16);
  Drag(At(0.3, 0.9), At(0.5, 0.7));
  desktop.ReleaseKey(16);
  EXPECT_TRUE(isSelected(0) && isSelected(1) && !isSelected(2));
  Drag(At(0.7, 0.4), At(0.9, 0.2));
  EXPECT_TRUE(!isSelected(0) && !isSelected(1) && isSelected(2));
}

TEST_F(EnvelopeGraphTest, DoubleClicksAddAndDelete) {
  envelope.points[2].flags |= kEnvelopeFixedX;
  DoubleClick(At(0.2, 0.9));
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.2, 0.4, 0.8));
  DoubleClick(AtPoint(0));
  EXPECT_THAT(GetPlaces(), ElementsAre(0.2, 0.4, 0.8));
  // This is the point at 0.8 with its fixed x, now at index 2 again after one was added and one
  // deleted. It has to stay.
  DoubleClick(AtPoint(2));
  // With three points left, a least count of 3 forbids deleting and a greatest count of 3 forbids
  // adding, so the list below stays as it was.
  graph.minPointCount = 3;
  DoubleClick(AtPoint(0));
  graph.maxPointCount = 3;
  DoubleClick(At(0.6, 0.9));
  EXPECT_THAT(GetPlaces(), ElementsAre(0.2, 0.4, 0.8));
}

TEST_F(EnvelopeGraphTest, ClicksThatZoomChangeNothing) {
  // While key 18 is down, double clicks neither delete the point nor add one.
  desktop.PressKey(18);
  DoubleClick(AtPoint(1));
  DoubleClick(At(0.6, 0.9));
  Grab(AtPoint(1), plat::Right);
  Drop(plat::Right);
  desktop.ReleaseKey(18);
  desktop.Run();
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.4, 0.8));
  // The right click must not have opened a menu, which would be in front now.
  EXPECT_EQ(YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow(), &screen.window);
}

TEST_F(EnvelopeGraphTest, OneWayOfDeletingKeepsFixedPointsAndTheLeastCount) {
  // All three are selected, yet the fixed one stays. Once the locked one has gone, two are left,
  // which is the least count, so the last stays too.
  envelope.points[0].flags |= kEnvelopeFixedY;
  envelope.points[1].flags |= kEnvelopeLocked;
  graph.minPointCount = 2;
  editor.SetFocus();
  desktop.PressKey(17);
  desktop.PressKey('A');
  desktop.ReleaseKey('A');
  desktop.ReleaseKey(17);
  desktop.PressKey(YKeyDelete);
  desktop.Run();
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.8)) << "locked points go by this key";
}

TEST_F(EnvelopeGraphTest, ALineIsMovedAsAWhole) {
  // At 0.2 the line from 0.1, 0.2 to 0.4, 0.8 is 0.4 high, so this takes the line itself. Both of
  // its ends go down by 0.1.
  Drag(At(0.2, 0.4), At(0.2, 0.3));
  EXPECT_NEAR(envelope.points[0].y, 0.1, 2 * kPixel);
  EXPECT_NEAR(envelope.points[1].y, 0.7, 2 * kPixel);
}

TEST_F(EnvelopeGraphTest, CurvesAreBentByTheirHandles) {
  Drag(At(0.25, 0.5), At(0.25, 0.5));
  // Halfway between the points at 0.4 and 0.8, and halfway between their levels 0.8 and 0.3.
  const YPoint middle = At(0.6, 0.55);
  Grab(middle);
  for (const int32_t way : {10, 20, 30, 40}) MoveTo(middle - YPoint{0, way});
  Drop();
  // 40 pixels make 0.2, or 0.005 for each.
  EXPECT_NEAR(envelope.points[1].curvature, 0.2, 1e-9) << "upwards on a falling curve";

  // With both ends at one level there is nothing to follow.
  envelope.points[1] = {0.4, 0.5, 0, 0, 0.3, 0, 0, YEnvelopePointType::Free1};
  envelope.points[2].y = 0.5;
  graph.NotifyChanged();
  Drag(At(0.6, 0.5), At(0.7, 0.8));
  // The handle goes 0.1 to the right, half of the 0.2 from the middle to the end of the segment,
  // which gives 0.5. The upward part of the drag must leave the curvature alone.
  EXPECT_NEAR(envelope.points[1].curvatureX, 0.5, 2 * kPixel);
  EXPECT_EQ(envelope.points[1].curvature, 0.3);
}

TEST_F(EnvelopeGraphTest, TheWheelAndTheMouseSetHowFarACornerIsSmoothed) {
  MoveTo(AtPoint(1));
  desktop.Wheel(240);
  desktop.Run();
  EXPECT_DOUBLE_EQ(envelope.points[1].smoothX1, 0.1);
  // 7 pixels beside the point the mouse takes hold of the smoothing instead of the point. 200
  // pixels are more than enough, so the value stops at 1.
  Drag(AtPoint(1) + YPoint{7, 0}, AtPoint(1) + YPoint{200, 0});
  EXPECT_EQ(envelope.points[1].smoothX1, 1);
  EXPECT_EQ(envelope.points[1].smoothX2, 1) << "both sides are one";
}

/// What somebody draws by hand: some waves, a jump, and a way back over a part of it.
TEST_F(EnvelopeGraphTest, AFreehandStrokeLeavesFewPointsAndTheCurveThatWasDrawn) {
  const YRect& plot = editor.GetPlot();
  const auto rowAt = [&](int32_t x) {
    const double angle = x * 2 * std::numbers::pi / 300;
    // One full wave over 300 pixels, 90 up and down around a row 150 below the top of the plot.
    return plot.top + 150 + static_cast<int32_t>(std::lround(90 * std::sin(angle)));
  };
  const int32_t start = plot.left + 100;
  for (const int32_t step : {1, 3, 7}) {
    // The envelope is not reset between rounds, so each later stroke also has to replace the one
    // before it.
    for (const bool toLeft : {false, true}) {
      SCOPED_TRACE(step);
      const auto placeOf = [&](int32_t way) {
        const int32_t x = toLeft ? 300 - way : way;
        return YPoint{start + x, rowAt(x)};
      };
      Grab(placeOf(0), plat::Middle);
      for (int32_t way = step; way <= 300; way += step) MoveTo(placeOf(way));
      Drop(plat::Middle);
      // Even the stroke with 300 single steps has to shrink to fewer than 30 points.
      EXPECT_LT(envelope.points.size(), 30);
      // Built after the button is released, when the stroke's points have reached their final
      // form.
      const YEnvelopeComputer curve(envelope);
      for (int32_t way = 0; way <= 300; way += step) {
        const YPoint place = placeOf(way);
        const double x = editor.GetMapping(YHorizontal).ToValue(place.x);
        // Compares in pixels at the places the mouse visited: the curve may be off by one row
        // there.
        EXPECT_NEAR(editor.GetMapping(YVertical).ToPixel(curve.GetValue(x)), place.y, 1) << way;
      }
    }
  }
}

TEST_F(EnvelopeGraphTest, TheLastTimeAStrokePassesCounts) {
  const YPoint start = At(0.3, 0.5);
  Grab(start, plat::Middle);
  // Goes 200 to the right, 80 down and 50 back, so the columns from 150 to 200 are passed twice.
  // They have to take the lower row, while those up to 149 keep the first one.
  MoveTo(start + YPoint{200, 0});
  MoveTo(start + YPoint{200, 80});
  MoveTo(start + YPoint{150, 80});
  Drop(plat::Middle);
  const YEnvelopeComputer curve(envelope);
  const auto rowAt = [&](int32_t x) {
    const double value = curve.GetValue(editor.GetMapping(YHorizontal).ToValue(start.x + x));
    return editor.GetMapping(YVertical).ToPixel(value);
  };
  for (const int32_t x : {0, 75, 149}) EXPECT_NEAR(rowAt(x), start.y, 1);
  for (const int32_t x : {150, 175, 200}) EXPECT_NEAR(rowAt(x), start.y + 80, 1);
}

TEST_F(EnvelopeGraphTest, StrokesSpareFixedAndLockedPoints) {
  envelope.points[0].flags |= kEnvelopeFixedX;
  envelope.points[1].flags |= kEnvelopeLocked;
  Grab(At(0, 0.6), plat::Middle);
  MoveTo(At(1, 0.6));
  Drop(plat::Middle);
  EXPECT_NEAR(envelope.points[1].y, 0.6, kPixel);
  // Looks for the locked point by its old height, as the stroke may have changed the indices.
  const auto locked = std::ranges::find(envelope.points, 0.8, &YEnvelopePoint::y);
  ASSERT_NE(locked, envelope.points.end());
  EXPECT_EQ(locked->x, 0.4);

  desktop.PressKey(17);
  // With key 17 held, a right drag deletes the points it passes. The one with a fixed x and the
  // locked one remain, although the delete key does remove locked points.
  Grab(At(0, 0.6), plat::Right);
  MoveTo(At(1, 0.6));
  Drop(plat::Right);
  desktop.ReleaseKey(17);
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.4));
}

TEST_F(EnvelopeGraphTest, PointsSnapToTheGridThatIsShown) {
  envelope.snapToGridX = envelope.snapToGridY = true;
  graph.NotifyChanged();
  // Points snap to the grid on show, so a picture is drawn once the new settings are known.
  screen.GetPicture();
  Drag(AtPoint(1), At(0.51, 0.73));
  EXPECT_DOUBLE_EQ(envelope.points[1].x, 0.5);
  EXPECT_DOUBLE_EQ(envelope.points[1].y, 0.75);

  // A stroke has a point on each grid line, however quickly it passes.
  Grab(At(0.32, 0.4), plat::Middle);
  MoveTo(At(0.48, 0.6));
  Drop(plat::Middle);
  // The ends 0.32 and 0.48 snap to 0.3 and 0.5, and the lines between them get points of their
  // own. At 0.4 the stroke is halfway from 0.4 to 0.6, hence the 0.5 below.
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.3, 0.35, 0.4, 0.45, 0.5, 0.8));
  EXPECT_DOUBLE_EQ(envelope.points[3].y, 0.5);
  // Removes the points from 0.3 to 0.45, so that index 1 is the one at 0.5 for the next drag.
  envelope.points.erase(envelope.points.begin() + 1, envelope.points.begin() + 5);

  // The numbers 1 to 5 have their grid in quarters of what lies between two of them.
  envelope.overrideUnitsX = 5;
  graph.NotifyChanged();
  screen.GetPicture();
  Drag(AtPoint(1), At(0.57, 0.73));
  // Four gaps of four quarters make 16 steps of 0.0625. The nearest to 0.57 is the ninth, 0.5625.
  EXPECT_DOUBLE_EQ(envelope.points[1].x, 0.5625);
}

// A second suite name for the same fixture, so that a filter can run the threaded test apart.
class EnvelopeGraphThreads : public EnvelopeGraphTest {};

/// Any mouse and any keys, while the envelope is played and a host loads others now and then.
TEST_F(EnvelopeGraphThreads, NothingBreaksAnEnvelopeThatIsPlayed) {
  std::atomic<bool> ends = false;
  std::thread player([&] {
    for (int i = 0; !ends; ++i) {
      {
        const YLocker guard(lock);
        if (i % 1000 == 999) {
          // Gives 0 to 6 points at one place, so an empty envelope comes up as well; round 999
          // gives 999 % 7 = 5. They are validated under the same lock, before anybody else can see
          // them.
          envelope.points.assign(static_cast<size_t>(i % 7), {0.5, 0.5});
          envelope.Validate();
        }
        const double level = YEnvelopeComputer(envelope).GetValue(0.3);
        // Written as a negation, so that a level that is not a number fails too. The thread goes
        // on after a failure.
        if (!(level >= 0 && level <= 1)) ADD_FAILURE() << level;
      }
      std::this_thread::yield();
    }
  });
  std::minstd_rand random(1);
  const auto draw = [&](uint32_t count) { return static_cast<int>(random() % count); };
  constexpr plat::Held kButtons[] = {plat::Left, plat::Left, plat::Middle};
  constexpr int kKeys[] = {16, 17, 18, 'A', YKeyDelete};
  for (int i = 0; i < 3000; ++i) {
    // Buttons and keys stay down until a later round releases them, so drags, wheel turns and keys
    // overlap. Three of the eight cases move the mouse.
    switch (draw(8)) {
      case 0:
        desktop.Press(kButtons[draw(3)]);
        break;
      case 1:
        for (const plat::Held button : {plat::Left, plat::Middle}) desktop.Release(button);
        break;
      case 2:
        desktop.PressKey(kKeys[draw(5)]);
        break;
      case 3:
        for (const int key : kKeys) desktop.ReleaseKey(key);
        break;
      case 4:
        desktop.Wheel(120 * (draw(3) - 1));
        break;
      default:
        desktop.MoveTo({draw(720), draw(420)});
    }
    desktop.Run();
  }
  // The join waits for the thread, so the flag has to be set first.
  ends = true;
  player.join();
}

/// Whatever happens to the envelope during a drag, nothing of it is touched that has gone.
TEST_F(EnvelopeGraphTest, AChangeFromOutsideEndsADrag) {
  YXMLItem preset;
  YEnvelopeGraph other;
  other.StorePreset(preset);
  // Four ways to take the points from under a drag: the delete key, a preset, a host that replaces
  // them under the lock, and a graph left without an envelope.
  const std::vector<std::function<void()>> changes = {
      [&] { desktop.PressKey(YKeyDelete); },
      [&] { graph.LoadPreset(preset); },
      [&] {
        const YLocker guard(lock);
        envelope.points = {{0.5, 0.5}};
      },
      [&] { graph.SetEnvelope(nullptr); },
  };
  for (size_t i = 0; i < changes.size(); ++i) {
    // Grabs on the point, on its smoothing beside it and at two places further off, since what is
    // being dragged depends on where it starts.
    for (const YPoint offset : {YPoint{0, 0}, YPoint{7, 0}, YPoint{20, 34}, YPoint{300, 300}}) {
      SCOPED_TRACE(i);
      // Each round starts afresh, as the change before may have removed the points or detached the
      // envelope.
      envelope.points = {{0.1, 0.2}, {0.4, 0.8}, {0.8, 0.3}};
      for (YEnvelopePoint& point : envelope.points) point.flags |= kEnvelopeSelected;
      graph.SetEnvelope(&envelope, &lock);
      Grab(AtPoint(2) + offset);
      // Moves a little, so that a drag is under way when the change comes.
      MoveTo(AtPoint(2) + offset + YPoint{5, 5});
      changes[i]();
      desktop.Run();
      // Asks the graph and not the fixture, because after the last change the two are no longer
      // connected.
      const YEnvelope left = graph.GetEnvelope();
      MoveTo(At(0.2, 0.9));
      screen.GetPicture();
      Drop();
      EXPECT_EQ(graph.GetEnvelope().points.size(), left.points.size());
    }
  }
}

/// A release may get lost, so that a point is deleted while it is still held.
TEST_F(EnvelopeGraphTest, ADoubleClickEndsADrag) {
  envelope.points = {{0.4, 0.8}};
  graph.SetEnvelope(&envelope, &lock);
  Grab(AtPoint(0));
  // The second press without a release counts as a double click and deletes the single point. The
  // move, the picture and the release then have to cope with an empty envelope.
  Grab(AtPoint(0));
  EXPECT_TRUE(envelope.points.empty());
  MoveTo(At(0.2, 0.9));
  screen.GetPicture();
  Drop();
}

TEST_F(EnvelopeGraphTest, AHostMayMovePointsDuringADrag) {
  const auto moveLast = [&](double x, double y) {
    const YLocker guard(lock);
    envelope.points[2].x = x;
    envelope.points[2].y = y;
  };
  Grab(AtPoint(1));
  for (const double way : {0.1, 0.2, 0.3}) {
    // The last point goes to 0.7, 0.6 and 0.5 while the held one creeps from 0.41 to 0.43, so both
    // sides write to the envelope in turn.
    moveLast(0.8 - way, way);
    MoveTo(At(0.4 + way / 10, 0.5));
  }
  EXPECT_NEAR(envelope.points[1].x, 0.43, kPixel);
  // The exact value shows that the drag writes nothing back to the point it does not hold.
  EXPECT_EQ(envelope.points[2].y, 0.3);
  MoveTo(At(0.7, 0.5));
  EXPECT_THAT(GetPlaces(), ElementsAre(0.1, 0.5, 0.5)) << "it stops where its neighbour is now";
  Drop();
}

TEST_F(EnvelopeGraphTest, APointCanBePulledOffTheFixedOneAtTheEnd) {
  envelope.points[0] = {0, 0.2};
  envelope.points[0].flags |= kEnvelopeFixedX;
  graph.NotifyChanged();
  // Puts the point right on top of the fixed one. The next drag from there has to take the one
  // that can move.
  Drag(AtPoint(1), At(0, 0.2));
  EXPECT_THAT(GetPlaces(), ElementsAre(0, 0, 0.8));
  Drag(At(0, 0.2), At(0.3, 0.6));
  EXPECT_THAT(GetPlaces(), ElementsAre(0, 0.3, 0.8));
}

TEST_F(EnvelopeGraphTest, TheMenuIsAboutWhatWasClicked) {
  const auto titleAt = [&](YPoint place) {
    Grab(place, plat::Right);
    Drop(plat::Right);
    YControl& menu = *YWindows::GetInstance()->GetWindowSystem().GetForegroundWindow();
    // Copied before the window is cancelled, as it is needed after that.
    const YString title = menu.caption;
    menu.CancelWindow();
    desktop.Advance(1000);  // clicks soon after a window has closed were meant for it
    return title.ToStdString();
  };
  EXPECT_EQ(titleAt(AtPoint(0)), "Point properties");
  EXPECT_EQ(titleAt(At(0.2, 0.4)), "Properties of 2 points") << "a line";
  // Empty ground, away from points and lines, stands for the whole envelope.
  EXPECT_EQ(titleAt(At(0.5, 0.1)), "Properties of all points");
  Drag(At(0.3, 0.95), At(0.9, 0.1));
  EXPECT_EQ(titleAt(AtPoint(1)), "Properties of 2 points") << "the selection";
}

TEST_F(EnvelopeGraphTest, PresetsHoldTheEnvelopeAndItsRanges) {
  envelope.minX = -0.25;
  envelope.storeRanges = true;
  envelope.drawingMode = true;
  YXMLItem preset;
  graph.StorePreset(preset);
  EXPECT_EQ(*preset.FindAttribute("minx"), "-0.25");
  EXPECT_EQ(*preset.FindAttribute("maxy"), "1");
  const YEnvelope stored = envelope;
  envelope.points.clear();
  envelope.drawingMode = false;
  changes = 0;
  // Brings back both the points and the drawing mode that were cleared above. The changes are
  // counted after the events have been processed.
  EXPECT_TRUE(graph.LoadPreset(preset));
  YEventProcessor::ProcessEvents();
  EXPECT_EQ(changes, 1);
  EXPECT_TRUE(envelope == stored);
}

TEST_F(EnvelopeGraphTest, PresetsSuitEnvelopesOfTheSameRanges) {
  const auto draws = [&](const YXMLItem& preset) {
    YContentData content;
    const bool isDrawn = graph.DrawPreset(preset, content, editor);
    EXPECT_EQ(content.object != nullptr, isDrawn);
    // Loading gets a copy, as the preset itself is constant here. It has to accept and refuse the
    // same presets as drawing does.
    YXMLItem copy = preset;
    EXPECT_EQ(graph.LoadPreset(copy), isDrawn);
    return isDrawn;
  };
  // A third has no finite decimal form, yet the stored range still has to count as equal. The
  // -0.333 below differs by about 0.0003 and must not.
  envelope.minY = -1 / 3.0;
  YXMLItem preset;
  graph.StorePreset(preset);
  EXPECT_TRUE(draws(preset));
  envelope.minY = -0.333;
  EXPECT_FALSE(draws(preset));
  EXPECT_TRUE(draws(YXMLItem())) << "older presets don't tell";
}

TEST(EnvelopeGraphPictures, InBothSkins) {
  struct {
    double x, y;
    YEnvelopePointType type;
    double curvature, smoothing;
    uint8_t flags;
  } constexpr kPoints[] = {{0, 0.12, YEnvelopePointType::Mode2, 0.45, 0, 0},
                           {0.18, 0.92, YEnvelopePointType::Mode1, -0.5, 0.6, 0},
                           {0.36, 0.5, YEnvelopePointType::Sines, 0.28, 0, 0},
                           {0.62, 0.34, YEnvelopePointType::Double1, 0.7, 0, 0},
                           {0.8, 0.78, YEnvelopePointType::Mode2, -0.4, 0.5, kEnvelopeSelected},
                           {1, 0.1, YEnvelopePointType::Mode2, 0, 0, kEnvelopeLocked}};
  YEnvelope envelope;
  for (const auto& point : kPoints) {
    YEnvelopePoint& added = envelope.points.emplace_back(YEnvelopePoint{point.x, point.y});
    added.type = point.type;
    added.curvature = point.curvature;
    added.smoothX1 = added.smoothX2 = point.smoothing;
    added.flags |= point.flags;
  }
  for (const char* skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      // The graph and the axis renderer stand before the window, so they are destroyed after the
      // editor that uses them.
      YEnvelopeGraph graph;
      graph.SetEnvelope(&envelope);
      YAxisRendererPercents percents;
      percents.CreateLabels(0, 100, 20);
      SkinnedWindow screen({612, 350}, YString::FromCString(skin), factor);
      plat::MemoryDesktop& desktop = *screen.windows.desktop;
      auto& editor = screen.window.AddChild<YGraphEditor>("graph");
      editor.bottom.renderer = editor.left.renderer = &percents;
      editor.AddGraph(graph, true);
      screen.window.SetClientControl(&editor);
      screen.Show();
      const auto at = [&](double x, double y) {
        const YPoint place = editor.GetAbsolutePosition();
        return plat::Point{
            place.x + static_cast<int32_t>(editor.GetMapping(YHorizontal).ToPixel(x)),
            place.y + static_cast<int32_t>(editor.GetMapping(YVertical).ToPixel(y))};
      };
      const std::string name = "envelope-" + std::string(skin) + "-" + std::to_string(factor);
      // Pressed slightly beside the selected point at 0.8 and then moved, so the picture shows it
      // held by the mouse.
      desktop.MoveTo(at(0.795, 0.78));
      desktop.Press();
      desktop.MoveTo(at(0.8, 0.78));
      screen.Save(name);
      desktop.Release();
      desktop.MoveTo(at(0.3, 0.98));
      desktop.Press();
      desktop.MoveTo(at(0.7, 0.3));
      // Saved before the release, while the frame around the points at 0.36 and 0.62 is still
      // open.
      screen.Save(name + "-selection");
      desktop.Release();
    }
  }
}

}  // namespace
