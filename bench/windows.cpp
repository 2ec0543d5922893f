// Resizes and repaints a window of 1,000 labels and buttons in nested grids, beside the same window
// made of Qt Widgets. Both draw on the display that is there.
//
// pkg: Qt5Widgets
#define QT_NO_KEYWORDS  // they would rename members of ours
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <string>

#include "gui/controls/button.h"
#include "gui/window/content_controls.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "own_window.h"

namespace {

constexpr int kGroups = 64;
constexpr int kGroupColumns = 16;
constexpr int kRows = 8;
constexpr int kSpace = 4;

/// What a hand does to a window, one step for each frame. All controls have the room that they
/// need.
YPoint GetSize(int64_t step) {
  return {2300 + static_cast<int32_t>(step % 120), 1000 + static_cast<int32_t>(step % 70)};
}

class OwnGroups : OwnWindow {
 public:
  OwnGroups() : OwnWindow(GetSize(0)) {
    auto& groups = window_->AddLayout<YLayoutGrid>(kGroupColumns);
    groups.verticalFill = true;
    for (int i = 0; i < kGroups; ++i) {
      auto& group = window_->AddChild<YContainer>();
      groups.AddControl(group);
      auto& form = group.AddLayout<YLayoutGrid>(2);
      form.verticalFill = true;
      for (int row = 0; row < kRows; ++row) {
        form.AddControl(group.AddChild<YStatic>(YString(), YContentDataRef::FromText("Label")));
        button_ = &group.AddChild<YButton>(YString(), YContentDataRef::FromText("Button"));
        form.AddControl(*button_);
      }
    }
    Show();
  }

  void Resize(YPoint size) {
    window_->SetSize(size);
    Finish();
  }
  void RepaintOne() { button_->RepaintNow(); }

 private:
  YButton* button_ = nullptr;
};

class QtWindow {
 public:
  QtWindow() {
    auto* const groups = new QGridLayout(&window_);
    groups->setSpacing(kSpace);
    for (int i = 0; i < kGroups; ++i) {
      auto* const group = new QWidget;
      groups->addWidget(group, i / kGroupColumns, i % kGroupColumns);
      auto* const form = new QGridLayout(group);
      form->setContentsMargins(0, 0, 0, 0);
      form->setSpacing(kSpace);
      for (int row = 0; row < kRows; ++row) {
        form->addWidget(new QLabel("Label"), row, 0);
        form->addWidget(button_ = new QPushButton("Button"), row, 1);
      }
    }
    window_.resize(GetSize(0).x, GetSize(0).y);
    window_.show();
    QApplication::processEvents();
  }

  void Resize(YPoint size) {
    window_.resize(size.x, size.y);
    QApplication::processEvents();
  }
  void RepaintOne() { button_->repaint(); }

 private:
  int count_ = 1;
  std::string name_ = "bench";
  char* names_[2] = {name_.data(), nullptr};
  QApplication application_{count_, names_};
  QWidget window_;
  QPushButton* button_ = nullptr;
};

template <class Window>
void Resize(benchmark::State& state) {
  Window window;
  int64_t step = 0;
  for (auto _ : state) window.Resize(GetSize(++step));
}
BENCHMARK(Resize<OwnGroups>)->Unit(benchmark::kMicrosecond);
BENCHMARK(Resize<QtWindow>)->Unit(benchmark::kMicrosecond);

template <class Window>
void RepaintOneControl(benchmark::State& state) {
  Window window;
  for (auto _ : state) window.RepaintOne();
}
BENCHMARK(RepaintOneControl<OwnGroups>)->Unit(benchmark::kMicrosecond);
BENCHMARK(RepaintOneControl<QtWindow>)->Unit(benchmark::kMicrosecond);

template <class Window>
void Open(benchmark::State& state) {
  for (auto _ : state) Window window;
}
BENCHMARK(Open<OwnGroups>)->Unit(benchmark::kMillisecond);
BENCHMARK(Open<QtWindow>)->Unit(benchmark::kMillisecond);

}  // namespace
