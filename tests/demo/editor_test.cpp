// The editors of the demonstration plug-in in a host, used with mouse and keys while sound runs.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <future>

#include "demo/places.h"
#include "host/render.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "library/module_link.h"
#include "support/display.h"
#include "support/empty_home.h"

namespace host {
namespace {

using namespace std::chrono_literals;

/// One for all tests: the library keeps its windows, and they their display.
void NeedDisplay() {
  static const TestServer server;
}

std::unique_ptr<Plugin> Load(bool vst3) {
  if (vst3) return std::make_unique<Vst3Plugin>(BUNDLE);
  return std::make_unique<Vst2Plugin>(LIBRARY);
}

class DemoEditorThreads : public testing::TestWithParam<bool> {
 protected:
  DemoEditorThreads() {
    plugin->Start(kRate, kBlock);
    plugin->OpenEditor(window);
    Rest();
  }
  ~DemoEditorThreads() override { pclose(user_); }

  // ---- What a user sees and does

  bool Find(const char* name, DemoPlace& place) {
    YEventArguments arguments{{name, &place, 0, 0}};
    return module_.CallService(kFindPlace, arguments) > 0;
  }
  bool IsShown(const char* name) {
    DemoPlace place;
    return Find(name, place);
  }
  template <class Condition>
  void WaitFor(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + 10s;
    while (!condition() && std::chrono::steady_clock::now() < end) plugin->ServeEditor(1ms);
    if (!condition()) throw std::runtime_error("It didn't come.");
  }
  /// A click counts for nothing right after a window has gone, since it was meant for that one.
  void Rest() {
    const auto end = std::chrono::steady_clock::now() + 150ms;
    WaitFor([&] { return std::chrono::steady_clock::now() > end; });
  }
  void Do(const std::string& commands) {
    std::fputs((commands + "\n").c_str(), user_);
    std::fflush(user_);
  }
  /// The place of a control, from 0 to 1 along both axes.
  std::string At(const char* name, double x, double y) {
    DemoPlace place{};
    WaitFor([&] { return Find(name, place); });
    return "mousemove " + std::to_string(place.left + std::lround(x * (place.right - place.left))) +
           " " + std::to_string(place.top + std::lround(y * (place.bottom - place.top))) + "\n";
  }
  void Click(const char* name) { Do(At(name, 0.5, 0.5) + "click 1"); }
  void Drag(const char* name, double x, double fromY, double toY) {
    Do(At(name, x, fromY) + "mousedown 1\n" + At(name, x, (fromY + toY) / 2) + At(name, x, toY) +
       "mouseup 1");
  }
  std::string GetFrontWindow() {
    DemoPlace place{};
    return Find("", place) ? place.window : "";
  }
  void Open(const char* button, const std::string& name) {
    Click(button);
    WaitFor([&] { return GetFrontWindow() == name; });
  }
  void Close(const char* button, const std::string& name) {
    Click(button);
    WaitFor([&] { return GetFrontWindow() != name; });
    Rest();
  }

  // ---- What the host does

  enum Parameter : std::uint32_t { kDepth = 1, kCustomShape = 3, kSecondLevel = 11 };
  static constexpr int kRate = 48000, kBlock = 256;
  std::vector<float> Render(float level) {
    plugin->Start(kRate, kBlock);
    Sound sound{kRate, {}};
    for (auto& channel : sound.channels) channel.assign(kRate / 2, level);
    return host::Render(*plugin, sound, BlockSizes::Equal(kBlock), {}).channels[0];
  }

 private:
  const int display_ = (NeedDisplay(), 0);
  const EmptyHome home_;
  const YDynamicLibrary module_{
      YString::FromLiteral(GetParam() ? BUNDLE "/Contents/x86_64-linux/YDemo.so" : LIBRARY)};
  std::FILE* const user_ = popen("xdotool -", "w");

 protected:
  const std::unique_ptr<Plugin> plugin = Load(GetParam());
  EditorWindow window;
};

INSTANTIATE_TEST_SUITE_P(Through, DemoEditorThreads, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

TEST_P(DemoEditorThreads, ADraggedPointIsHeardAndRecorded) {
  const std::vector<float> before = Render(0.25f);
  plugin->TakeEdits();
  double recorded = 1;
  // The second point, at a quarter of the levels, in two steps.
  Do(At("Graph", 0.25, 0) + "mousedown 1");
  for (const double y : {0.25, 0.5}) {
    Do(At("Graph", 0.25, y));
    WaitFor([&] {
      for (const Edit& edit : plugin->TakeEdits()) {
        if (edit.id == kSecondLevel) recorded = edit.value;
        // Many hosts hand back what they have recorded.
        plugin->SetParameter(edit.id, edit.value);
        plugin->Process({});
      }
      return std::abs(recorded - (1 - y)) < 0.01;
    });
  }
  Do("mouseup 1");
  const std::vector<float> after = Render(0.25f);
  for (size_t i = 0; i < before.size(); ++i) ASSERT_NEAR(after[i], before[i] / 2, 0.002);
}

/// Sample for sample, also where the sound is made of what the window edits alone.
TEST_P(DemoEditorThreads, CancelGivesBackTheSound) {
  plugin->SetParameter(kDepth, 1);
  plugin->SetParameter(kCustomShape, 1);
  struct Case {
    const char* button;
    const char* window;
  };
  for (const auto& [button, name] :
       {Case{"editlevels", "leveleditor"}, Case{"EditEnvelopeDepth", "signalenvelopeeditor"}}) {
    SCOPED_TRACE(name);
    const std::vector<float> before = Render(0.25f);
    Open(button, name);
    Drag("graph", 0.25, 0, 0.5);
    WaitFor([&] { return Render(0.25f) != before; });
    Close("cancelbutton", name);
    EXPECT_EQ(Render(0.25f), before);
  }
}

}  // namespace
}  // namespace host
