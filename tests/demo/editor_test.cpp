// The editors of the demonstration plug-in in a host, used with mouse and keys while sound runs.
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <map>
#include <random>
#include <set>
#include <thread>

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
  ~DemoEditorThreads() override {
    std::fputs("mouseup 1\nmouseup 3\n", user_);  // whatever a test has come to
    pclose(user_);
    for (const int end : answers_) close(end);
  }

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
  /// A click counts for nothing right after a window has gone, since it was meant for that one, and
  /// before there is anything to be seen. A busy machine may take long for that.
  void Rest() {
    Do("");
    const auto end = std::chrono::steady_clock::now() + 150ms;
    int rounds = 0;
    WaitFor([&] { return ++rounds > 50 && std::chrono::steady_clock::now() > end; });
  }
  /// Commands for xdotool. Returns once they have reached the display.
  void Do(const std::string& commands) {
    std::fputs((commands + "\ngetmouselocation\n").c_str(), user_);
    std::fflush(user_);
    pollfd answer{answers_[0], POLLIN, 0};
    WaitFor([&] { return poll(&answer, 1, 0) > 0; });
    char text[256];
    EXPECT_GT(read(answers_[0], text, sizeof text), 0);
  }
  /// The place of a control, from 0 to 1 along both axes.
  std::string At(const char* name, double x, double y) {
    DemoPlace place{};
    WaitFor([&] { return Find(name, place); });
    return "mousemove " + std::to_string(place.left + std::lround(x * (place.right - place.left))) +
           " " + std::to_string(place.top + std::lround(y * (place.bottom - place.top))) + "\n";
  }
  void Click(const char* name, int button = 1) {
    Do(At(name, 0.5, 0.5) + "click " + std::to_string(button));
  }
  void Drag(const char* name, double x, double fromY, double toY) {
    Do(At(name, x, fromY) + "mousedown 1\n" + At(name, x, (fromY + toY) / 2) + At(name, x, toY) +
       "mouseup 1");
  }
  std::string GetFrontWindow() {
    DemoPlace place{};
    return Find("", place) ? place.window : "";
  }
  void Open(const char* control, const std::string& name, int button = 1) {
    Click(control, button);
    WaitFor([&] { return GetFrontWindow() == name; });
    Rest();
  }
  void Close(const char* button, const std::string& name) {
    Click(button);
    WaitFor([&] { return GetFrontWindow() != name; });
    Rest();
  }

  // ---- What the host does

  enum Parameter : std::uint32_t {
    kDepth = 1,
    kCustomShape = 3,
    kSteps = 4,
    kSecondPlace = 10,
    kSecondLevel = 11
  };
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
  int answers_[2];
  const int pipe_ = pipe(answers_);
  std::FILE* const user_ = popen(("xdotool - >&" + std::to_string(answers_[1])).c_str(), "w");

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
  const auto play = [&] {
    for (const Edit& edit : plugin->TakeEdits()) {
      EXPECT_THAT(edit.id, testing::AnyOf(kSecondPlace, kSecondLevel));
      if (edit.id == kSecondLevel) recorded = edit.value;
      // Many hosts hand back what they have recorded, and play what there was before.
      plugin->SetParameter(edit.id, edit.value);
    }
    plugin->SetParameter(kSecondLevel, 1);
    plugin->Process({});
  };
  // The second point, at a quarter of the levels, with a pause on the way.
  Do(At("Graph", 0.25, 0) + "mousedown 1");
  for (const double y : {0.25, 0.5}) {
    Do(At("Graph", 0.25, y));
    const auto end = std::chrono::steady_clock::now() + 400ms;
    WaitFor([&] {
      play();
      return std::abs(recorded - (1 - y)) < 0.01 && std::chrono::steady_clock::now() > end;
    });
  }
  Do("mouseup 1");
  const std::vector<float> after = Render(0.25f);
  for (size_t i = 0; i < before.size(); ++i) ASSERT_NEAR(after[i], before[i] / 2, 0.002);

  const auto vst2 = dynamic_cast<Vst2Plugin*>(plugin.get());
  const auto vst3 = dynamic_cast<Vst3Plugin*>(plugin.get());
  const auto countEdits = [&] {
    if (vst2) return vst2->Requests(Vst2::HostOpcode::kEndEdit);
    // One more edit may tell the host that there is something to save.
    return vst3->Handler().Gestures(kSecondPlace) + vst3->Handler().Gestures(kSecondLevel);
  };
  WaitFor([&] { return countEdits() > 0; });
  EXPECT_LE(countEdits(), 2) << "for level and place";
  EXPECT_EQ(vst3 ? vst3->Handler().StrayCalls() : 0, 0);
}

/// The panel comes from a text, with a tab for each page.
TEST_P(DemoEditorThreads, TabsLeadToTheOtherPages) {
  constexpr const char* kPages[] = {"sound", "values", "lists", "texts", "editors"};
  for (const int page : {4, 2, 0}) {
    Do(At("tabs", 0.1 + page * 0.2, 0.5) + "click 1");
    WaitFor([&] { return IsShown(kPages[page]); });
  }
}

/// Sample for sample, also where the sound is made of what the window edits alone.
TEST_P(DemoEditorThreads, CancelGivesBackTheSound) {
  struct Case {
    const char* button;
    const char* window;
    Parameter depth;
  };
  for (const auto& [button, name, depth] :
       {Case{"editlevels", "leveleditor", kDepth},
        Case{"EditEnvelopeDepth", "signalenvelopeeditor", kCustomShape},
        Case{"EditStepDepth", "StepSequencerEditor", kSteps}}) {
    SCOPED_TRACE(name);
    plugin->SetParameter(depth, 1);
    const std::vector<float> before = Render(0.25f);
    Open(button, name);
    Drag("graph", 0.25, 0, 0.5);
    WaitFor([&] { return Render(0.25f) != before; });
    Close("cancelbutton", name);
    EXPECT_EQ(Render(0.25f), before);
  }
}

/// Plays noise on a thread of its own until it ends.
class Player {
 public:
  explicit Player(Plugin& plugin) : thread_([this, &plugin] { Run(plugin); }) {}
  ~Player() {
    isOver_ = true;
    thread_.join();
    EXPECT_TRUE(isFinite_);
  }

 private:
  void Run(Plugin& plugin) {
    constexpr int kFrames = 256;
    Sound in = *MakeSound("noise", 48000, 1), out;
    out.Resize(kFrames);
    for (int i = 0; !isOver_; ++i) {
      const int first = i * kFrames % 40000;
      plugin.Process({i * kFrames,
                      kFrames,
                      {&in.channels[0][first], &in.channels[1][first]},
                      {out.channels[0].data(), out.channels[1].data()},
                      {}});
      for (const auto& channel : out.channels)
        if (!std::ranges::all_of(channel, [](float x) { return std::isfinite(x); }))
          isFinite_ = false;
      std::this_thread::sleep_for(1ms);
    }
  }

  std::atomic<bool> isOver_ = false, isFinite_ = true;
  std::thread thread_;
};

/// Hosts close the editor whatever stands before it.
TEST_P(DemoEditorThreads, EveryWindowOpensAndEndsWithTheEditor) {
  const Player player(*plugin);
  struct Case {
    const char* control;
    const char* window;
    int button = 1;
  };
  for (const auto& [control, name, button] :
       {Case{"editlevels", "leveleditor"}, Case{"editdefinition", "YBaseStyleConfiguration"},
        Case{"Graph", "EnvelopeMenu", 3}, Case{"Viewer", "SignalTypeMenu", 3},
        Case{"EditEnvelopeDepth", "signalenvelopeeditor"},
        Case{"EditStepDepth", "StepSequencerEditor"}, Case{"Advanced", "AdvancedShapeEditor"},
        Case{"HarmonicsMode", "editor"}, Case{"Generator", "YSignalGeneratorHarmonicsGenerator"}}) {
    SCOPED_TRACE(name);
    Open(control, name, button);
    plugin->CloseEditor();
    EXPECT_EQ(GetFrontWindow(), "");
    plugin->OpenEditor(window);
    Rest();
  }
}

// What somebody does who tries whatever lies under the mouse. Each "@" is a place in an editor.
constexpr const char* kActions[] = {
    "@mousedown 1\n@@mouseup 1",
    "@mousedown 1\n@@@@mouseup 1",
    "@mousedown 1\n@key Delete\n@mouseup 1",
    "@keydown ctrl\nmousedown 1\n@mouseup 1\nkeyup ctrl",
    "@mousedown 3\n@mouseup 3",
    "@click 1",
    "@click 1\nclick 1",
    "@click 3",
    "@click 4",
    "@click 5",
    "key ctrl+a",
    "key Delete",
    "key Left",
    "key Up",
    "key Tab",
    "key space",
    "key 3",
    "key Prior",
};
constexpr const char* kPanels[] = {"generator", "levels"};
constexpr const char* kOpeners[] = {"editlevels", "EditEnvelopeDepth", "EditStepDepth", "Advanced",
                                    "Generator"};
/// Other windows are closed: there is more to be broken in them than our editors.
const std::set<std::string> kEditors = {"leveleditor",
                                        "EnvelopeMenu",
                                        "EnvelopeStepSequencerEditor",
                                        "signalenvelopeeditor",
                                        "StepSequencerEditor",
                                        "AdvancedShapeEditor",
                                        "YSignalGeneratorHarmonicsGenerator"};

/// DEMO_SECONDS=600 gives them more time than usual.
TEST_P(DemoEditorThreads, AnythingGoesWhileSoundRuns) {
  const char* const asked = std::getenv("DEMO_SECONDS");
  const auto end =
      std::chrono::steady_clock::now() + std::chrono::seconds(asked ? std::atoi(asked) : 2);
  const Player player(*plugin);
  std::mt19937 random(7);
  const auto draw = [&](int first, int last) {
    return std::uniform_int_distribution(first, last)(random);
  };
  const auto pick = [&](const auto& list) { return list[draw(0, std::size(list) - 1)]; };

  const auto act = [&](const char* name) {
    DemoPlace place{};
    if (!Find(name, place)) return;
    std::string action = pick(kActions);
    for (size_t at; (at = action.find('@')) != action.npos;) {
      // A window may reach beyond the screen.
      const int x = draw(std::max(place.left, 0), std::max(place.right, 0));
      const int y = draw(std::max(place.top, 0), std::max(place.bottom, 0));
      action.replace(at, 1, "mousemove " + std::to_string(x) + " " + std::to_string(y) + "\n");
    }
    Do(action);
  };

  std::map<std::string, int> seen;
  while (std::chrono::steady_clock::now() < end) {
    const std::string front = GetFrontWindow();
    ++seen[front];
    if (front.empty() || front == "editor") {
      const char* const opener = pick(kOpeners);
      if (draw(0, 9) == 0 && IsShown(opener)) {
        Click(opener);
      } else {
        act(pick(kPanels));
      }
    } else if (kEditors.contains(front) && draw(0, 19) > 0) {
      act("");
    } else {
      Do("key Escape");
    }
    plugin->ServeEditor(1ms);
    // Hosts hand back what they have recorded.
    for (const Edit& edit : plugin->TakeEdits()) plugin->SetParameter(edit.id, edit.value);
  }
  if (asked) {
    for (const auto& [name, times] : seen) std::printf("%5d times in %s\n", times, name.c_str());
  }
  plugin->CloseEditor();
}

}  // namespace
}  // namespace host
