// Opens the window for 10,000 presets and uses it: with all of them in one folder, and with 100
// folders. Nothing may take longer than users notice, a tenth of a second, and scrolling no longer
// than a frame.
#include <benchmark/benchmark.h>

#include "gui/dialogs/standard_services.h"
#include "io/xml/xml_item.h"
#include "platform/desktop.h"
#include "presets/window/preset_window.h"
#include "presets_home.h"

namespace {

// Drives a real preset window through the steps a user takes: opening, resizing, choosing a folder
// and scrolling. Each action ends in Finish, so the time includes handling messages and painting.
// The global window instance must exist before a window opens and go after it closes, which the
// constructor and destructor see to. The step numbers passed in make successive actions differ, so
// that none repeats the state before it.
class Window {
 public:
  explicit Window(int folders) : home_(folders) {
    YWindows::CreateGlobalInstance(std::make_unique<YStandardServices>());
    Open();
  }
  ~Window() {
    window_.reset();
    YWindows::DestroyGlobalInstance();
  }

  void Open() {
    // Closes the old window first, so two never exist at once. In the benchmark, closing is
    // therefore part of the time.
    window_.reset();
    window_ = std::make_unique<YPresetWindow>(home_.manager, nullptr);
    window_->ShowModeless();
    Finish();
  }
  void Resize(int64_t step) {
    // Widths run from 900 to 999 and then start again.
    window_->SetSize({900 + static_cast<int32_t>(step % 100), 600});
    Finish();
  }
  void Choose(int64_t step) {
    auto& tree = Find<YTreeControl>("tree");
    // Picks index 1 to 10: step 9 gives 10, and step 10 gives 1 again. The tree must have that
    // many items, so this runs with 100 folders only.
    tree.SelectItem(tree.GetItemAtIndex(1 + static_cast<int32_t>(step % 10)), true);
    Finish();
  }
  void Scroll(int64_t step) {
    // First rows lie between 0 and 8999. Step 244 gives 9028 % 9000 = 28.
    Find<YListBox>("listbox").SetFirstVisibleItem(static_cast<int32_t>(step * 37 % 9000));
    Finish();
  }

 private:
  template <class Control>
  Control& Find(const YString& name) {
    // Looks only at direct children. The cast is unchecked, so the name must belong to a control
    // of the type asked for.
    for (const auto& child : window_->clientControl->children) {
      if (child->identifier == name) return static_cast<Control&>(*child);
    }
    std::abort();
  }
  void Finish() {
    // Messages come first, so that what they change is painted in the same turn.
    YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
    window_->UpdateWindowNow();
  }

  PresetsHome home_;
  std::unique_ptr<YPresetWindow> window_;
};

// The action is a template argument, so one function serves all the methods that take a step.
template <auto Action>
void Use(benchmark::State& state) {
  Window window(static_cast<int>(state.range(0)));
  int64_t step = 0;
  for (auto _ : state) (window.*Action)(++step);
}

void Open(benchmark::State& state) {
  Window window(static_cast<int>(state.range(0)));
  // The constructor has opened a window already, so every turn replaces an open one.
  for (auto _ : state) window.Open();
}

BENCHMARK(Open)->ArgName("folders")->Arg(1)->Arg(100)->Unit(benchmark::kMillisecond);
BENCHMARK(Use<&Window::Resize>)
    ->Name("Resize")
    ->ArgName("folders")
    ->Arg(1)
    ->Arg(100)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(Use<&Window::Choose>)
    ->Name("Choose")
    ->ArgName("folders")
    ->Arg(100)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(Use<&Window::Scroll>)
    ->Name("Scroll")
    ->ArgName("folders")
    ->Arg(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace
