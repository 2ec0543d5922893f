// What a hand does to controls, one step for each frame: typing into a long text, beside Qt's
// editor, turning a dial, dragging a cross-over among the bands, a point of a long envelope or a
// colour, and five meters that live. All draw on the display that is there.
//
// pkg: Qt5Widgets
#define QT_NO_KEYWORDS  // they would rename members of ours
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QPlainTextEdit>
#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

#include "gui/appearance/color_editor.h"
#include "gui/controls/edit.h"
#include "gui/controls/knob.h"
#include "gui/envelopes/envelope_graph.h"
#include "gui/graphs/bar_meter.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/interval_graph.h"
#include "gui/window/layout.h"
#include "own_window.h"
#include "values/number_value.h"

namespace {

// Times single user actions on a window of controls, ours and one of Qt's. Each scene builds and
// shows its controls in its constructor and offers a Step that changes one thing, then calls
// Finish or, with Qt, processEvents, so that the work falls into the same iteration. Frame makes
// the scene before the timed loop and hands Step a running number, from which the moving scenes
// derive their place. The graphs and meters read numbers that the scene itself owns, so a step
// writes the number and then asks for a repaint.
constexpr YPoint kSize = {700, 400};

/// Paragraphs of 100,000 characters in all.
std::string MakeText() {
  std::string text;
  // The size is tested before each addition, so the text ends a little above the limit: pieces of
  // 84 characters stop at 100,044. Both scenes that use it can therefore put the cursor at 50,000.
  while (text.size() < 100'000) {
    text += "The quick brown fox jumps over the lazy dog, again and again, until a line is full";
    text += text.size() % 7 == 0 ? ".\n" : ", ";
  }
  return text;
}

class OwnText : OwnWindow {
 public:
  OwnText() : OwnWindow(kSize) {
    edit_.SetText(YString::FromUTF8(MakeText()));
    edit_.SetCursor(50'000);
    window_->SetClientControl(&edit_);
    Show();
  }
  void Step(int64_t) {
    // Nothing is taken out again, so the text grows by one character with each step.
    edit_.InsertText("x");
    Finish();
  }

 private:
  // The base class is complete before this initialiser runs, so window_ can be used here. The
  // other scenes rely on the same order.
  YMultiLineEdit& edit_ = window_->AddChild<YMultiLineEdit>("text");
};

class QtText {
 public:
  QtText() {
    edit_.setPlainText(QString::fromStdString(MakeText()));
    QTextCursor cursor = edit_.textCursor();
    cursor.setPosition(50'000);
    edit_.setTextCursor(cursor);
    edit_.resize(kSize.x, kSize.y);
    edit_.show();
    QApplication::processEvents();
  }
  void Step(int64_t) {
    edit_.insertPlainText("x");
    QApplication::processEvents();
  }

 private:
  // QApplication takes the count by reference and keeps using the names, so these members must
  // outlive it and are declared first. The null pointer ends the list, as in argv.
  int count_ = 1;
  std::string name_ = "bench";
  char* names_[2] = {name_.data(), nullptr};
  QApplication application_{count_, names_};
  // A widget needs a living QApplication, so this stays the last member: built after application_
  // and destroyed before it.
  QPlainTextEdit edit_;
};

class Dial : OwnWindow {
 public:
  Dial() : OwnWindow(kSize) {
    window_->AddLayout<YLayoutTop>().AddControl(dial_);
    Show();
  }
  void Step(int64_t step) {
    // Steps 1 to 99 pass 4, steps 100 to 199 pass -4, and step 200 turns again, so the dial swings
    // to and fro.
    dial_.StepValue(step % 200 < 100 ? 4 : -4);
    Finish();
  }

 private:
  // Declared before dial_, whose initialiser already takes it.
  YValueNumber<double> value_{40.0};
  YRotator& dial_ = window_->AddChild<YRotator>("dial", value_);
};

class CrossOver : OwnWindow {
 public:
  CrossOver() : OwnWindow(kSize) {
    editor_.bottom.renderer = &frequencies_;
    // The graph gets addresses, not copies, so Step can move a limit through limits_ alone. Three
    // limits part four bands, hence four gains.
    for (YValueNumber<double>& limit : limits_) bands_.limits.push_back(&limit);
    bands_.base = 0.5;
    for (YValueNumber<double>& gain : gains_) bands_.intervals.push_back({&gain});
    editor_.AddGraph(bands_);
    window_->SetClientControl(&editor_);
    Show();
  }
  void Step(int64_t step) {
    // The middle limit goes from 0.402 at step 1 to 0.598 at step 99, then jumps back to 0.4.
    limits_[1].SetPosition(0.4 + 0.002 * static_cast<double>(step % 100));
    editor_.Invalidate();
    Finish();
  }

 private:
  const YAxisRendererFrequencyLog frequencies_{std::log10(20.0), std::log10(20000.0)};
  YValueNumber<double> limits_[3] = {YValueNumber<double>(20.0), YValueNumber<double>(50.0),
                                     YValueNumber<double>(80.0)};
  YValueNumber<double> gains_[4] = {YValueNumber<double>(60.0), YValueNumber<double>(40.0),
                                    YValueNumber<double>(50.0), YValueNumber<double>(70.0)};
  YGraphIntervals bands_;
  YGraphEditor& editor_ = window_->AddChild<YGraphEditor>("bands");
};

class Envelope : OwnWindow {
 public:
  Envelope() : OwnWindow({1500, 500}) {
    for (int32_t i = 0; i < 1000; ++i) {
      // Places run from 0 to exactly 1 (999 / 999.0), levels between 0.1 and 0.9.
      envelope_.points.push_back({i / 999.0, 0.5 + 0.4 * std::sin(i / 50.0)});
    }
    graph_.SetEnvelope(&envelope_);
    editor_.AddGraph(graph_);
    window_->SetClientControl(&editor_);
    Show();
    // Presses on the point where it lies. No release follows, so the moves in Step go on dragging.
    Send(YSystemEvent::LeftButtonDown, envelope_.points[500].y);
  }
  void Step(int64_t step) {
    Send(YSystemEvent::MouseMove, 0.2 + 0.005 * static_cast<double>(step % 100));
    Finish();
  }

 private:
  void Send(YSystemEvent::Kind kind, double level) {
    const auto pixel = [&](YAxis axis, double place) {
      return static_cast<int32_t>(std::lround(editor_.GetMapping(axis).ToPixel(place)));
    };
    // Only the level changes, because the column is read from the point itself. The event wants
    // absolute pixels, so the editor's own position is added.
    const YPoint place = {pixel(YHorizontal, envelope_.points[500].x), pixel(YVertical, level)};
    editor_.DispatchEvent({.kind = kind, .position = editor_.GetAbsolutePosition() + place});
  }

  YEnvelope envelope_;
  YEnvelopeGraph graph_;
  YGraphEditor& editor_ = window_->AddChild<YGraphEditor>("envelope");
};

/// Along the strip, so that the square beside it changes, too.
class Color : OwnWindow {
 public:
  Color() : OwnWindow({736, 394}) {
    window_->SetClientControl(&editor_);
    Show();
    Send(YSystemEvent::LeftButtonDown, 0);
  }
  void Step(int64_t step) {
    Send(YSystemEvent::MouseMove, static_cast<int32_t>(step % 256));
    Finish();
    Finish();  // what the other parts show follows from the first event
  }

 private:
  void Send(YSystemEvent::Kind kind, int32_t y) {
    field_.DispatchEvent({.kind = kind, .position = field_.GetAbsolutePosition() + YPoint{280, y}});
  }

  YColorEditor& editor_ = window_->AddChild<YColorEditor>("color", YColor::FromRGB(0x407392));
  // The result is dereferenced without a test for the end, so the editor must have a child with
  // this identifier.
  YControl& field_ =
      *std::ranges::find(editor_.children, YString("field"), &YControl::identifier)->get();
};

class FiveMeters : OwnWindow {
 public:
  FiveMeters() : OwnWindow(kSize) {
    auto& column = window_->AddLayout<YLayoutTop>();
    for (double& level : levels_) {
      auto& meter = window_->AddChild<YBarMeter>("meter");
      // The meter reads its level through this pointer, so Step only has to write levels_ and
      // invalidate.
      meter.AddRange<YBarMeter::Range2Colors>().end = &level;
      meter.minClientHeight = 16;
      meters_.push_back(&meter);
      column.AddControl(meter);
    }
    Show();
  }
  void Step(int64_t step) {
    for (size_t i = 0; i < meters_.size(); ++i) {
      // Swings between 0 and 1 in about 63 steps, each meter one radian ahead of the one before.
      levels_[i] = 0.5 + 0.5 * std::sin(static_cast<double>(step) / 10 + static_cast<double>(i));
      meters_[i]->Invalidate();
    }
    Finish();
  }

 private:
  double levels_[5] = {};
  std::vector<YBarMeter*> meters_;
};

template <class Scene>
void Frame(benchmark::State& state) {
  // Outside the loop, so building the scene is not timed. The library may call this function
  // several times to find its iteration count, and each call gets a new scene.
  Scene scene;
  int64_t step = 0;
  for (auto _ : state) scene.Step(++step);
}
BENCHMARK(Frame<OwnText>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Frame<QtText>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Frame<Dial>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Frame<CrossOver>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Frame<Envelope>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Frame<Color>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Frame<FiveMeters>)->Unit(benchmark::kMicrosecond);

}  // namespace
