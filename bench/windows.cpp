// 1,000 labels and buttons in nested grids beside the same window in Qt Widgets, both without a
// display: a step of resizing it, and the repaint of one button.
// pkg: Qt5Widgets
#define QT_NO_KEYWORDS  // they would rename members of ours
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include "gui/controls/button.h"
#include "gui/style/textured_style.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/windows.h"
#include "platform/desktop/memory_desktop.h"

namespace {

constexpr int kPanels = 20;
constexpr int kControls = 50;  // in each
constexpr int kColumns = 5;

/// The window grows and shrinks, as under a hand that drags its corner.
int NextStep() {
  static int count = 0;
  return count++ % 100 < 50 ? 3 : -3;
}

struct Services : YWindowServices {
  bool AskQuestion(const YContentDataRef&, YControl*) override { return true; }
  void ShowError(const YString&, YControl*) override {}
  void ShowHelp(int32_t, YControl&) override {}
  void LoadChildren(YControl&, const YXMLItem&, bool) override {}
  std::unique_ptr<YStyle> MakeDefaultStyle() override { return std::make_unique<YTexturedStyle>(); }
};

struct Ours {
  Ours() {
    YWindows::CreateGlobalInstance(std::make_unique<Services>(), nullptr,
                                   std::make_unique<plat::MemoryDesktop>(plat::Size{1920, 1080}));
    window =
        std::make_unique<YWindow>(nullptr, YString("Bench"), YString("Bench"), YPoint{900, 700});
    window->autoSaveState = false;
    auto& panels = window->AddLayout<YLayoutGrid>(kColumns);
    panels.verticalFill = true;
    for (int i = 0; i < kPanels; ++i) {
      auto& panel = window->AddChild<YPanel>(YString::FromInteger(i), true);
      panels.AddControl(panel);
      auto& grid = panel.AddLayout<YLayoutGrid>(kColumns);
      grid.verticalFill = true;
      for (int j = 0; j < kControls; ++j) {
        const auto text = YContentDataRef::FromText(YString::FromInteger(j));
        if (j % 2 == 0) {
          grid.AddControl(panel.AddChild<YStatic>(YString::FromInteger(j), text, true));
        } else {
          button = &panel.AddChild<YButton>(YString::FromInteger(j), text);
          grid.AddControl(*button);
        }
      }
    }
    window->Show();
    YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
  }
  ~Ours() {
    window.reset();
    YWindows::DestroyGlobalInstance();
  }
  std::unique_ptr<YControl> window;
  YButton* button = nullptr;
};

void Resize(benchmark::State& state) {
  Ours ours;
  for (auto _ : state) {
    const int step = NextStep();
    ours.window->SetSize({ours.window->width + step, ours.window->height + step});
    ours.window->UpdateWindowNow();
  }
}
BENCHMARK(Resize)->Unit(benchmark::kMicrosecond)->Iterations(200);

QApplication& GetApplication() {
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  static int count = 1;
  static char name[] = "bench";
  static char* names[] = {name, nullptr};
  static QApplication application(count, names);
  return application;
}

struct Qts {
  Qts() {
    auto* const panels = new QGridLayout(&window);
    for (int i = 0; i < kPanels; ++i) {
      auto* const panel = new QFrame;
      panel->setFrameShape(QFrame::StyledPanel);
      panels->addWidget(panel, i / kColumns, i % kColumns);
      auto* const grid = new QGridLayout(panel);
      grid->setSpacing(4);
      for (int j = 0; j < kControls; ++j) {
        QWidget* widget = nullptr;
        if (j % 2 == 0) {
          widget = new QLabel(QString::number(j));
        } else {
          widget = button = new QPushButton(QString::number(j));
          widget->setMinimumWidth(1);
        }
        widget->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
        grid->addWidget(widget, j / kColumns, j % kColumns);
      }
    }
    window.resize(942, 1148);
    window.show();
    application.processEvents();
  }
  QApplication& application = GetApplication();  // before the first widget
  QWidget window;
  QPushButton* button = nullptr;
};

void ResizeQt(benchmark::State& state) {
  Qts qt;
  for (auto _ : state) {
    const int step = NextStep();
    qt.window.resize(qt.window.width() + step, qt.window.height() + step);
    qt.window.repaint();
  }
}
BENCHMARK(ResizeQt)->Unit(benchmark::kMicrosecond)->Iterations(200);

void RepaintButton(benchmark::State& state) {
  Ours ours;
  for (auto _ : state) ours.button->RepaintNow();
}
BENCHMARK(RepaintButton)->Unit(benchmark::kMicrosecond);

void RepaintButtonQt(benchmark::State& state) {
  Qts qt;
  for (auto _ : state) qt.button->repaint();
}
BENCHMARK(RepaintButtonQt)->Unit(benchmark::kMicrosecond);

}  // namespace
