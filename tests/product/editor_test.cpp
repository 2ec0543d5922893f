// The product's window inside that of a host.
#include <gtest/gtest.h>

#include <future>

#include "host/render.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "support/display.h"
#include "support/empty_home.h"

namespace host {
namespace {

using namespace std::chrono_literals;

std::unique_ptr<Plugin> Open(bool vst3) {
  if (vst3) return std::make_unique<Vst3Plugin>(BUNDLE);
  return std::make_unique<Vst2Plugin>(LIBRARY);
}

/// One for all tests: a library that somebody still uses keeps its windows, and they their display.
void NeedDisplay() {
  // Made at the first call and kept to the end of the process, whichever test comes first.
  static const Display display;
}

struct EditorThreads : testing::TestWithParam<bool> {
  EditorThreads() { NeedDisplay(); }
  EmptyHome home;
};

INSTANTIATE_TEST_SUITE_P(Through, EditorThreads, testing::Bool(),
                         [](const auto& test) { return test.param ? "Vst3" : "Vst2"; });

TEST_P(EditorThreads, OpensAgainAndAgainWhileMusicPlays) {
  const auto plugin = Open(GetParam()), other = Open(GetParam());
  plugin->Start(48000, 256);
  auto playing = std::async(std::launch::async, [&] {
    Render(*plugin, *MakeSound("noise", 48000, 20), BlockSizes::Equal(256), {});
  });
  // This editor of a second instance stays open throughout, so closing the first one must not take
  // away what both share.
  EditorWindow besides;
  other->OpenEditor(besides);
  Size size;
  // The even rounds close the editor while its window is still there, the odd ones after the
  // window is gone. The size in the first round is the measure for the others.
  for (int i = 0; i < 50; ++i) {
    auto window = std::make_unique<EditorWindow>();
    plugin->OpenEditor(*window);
    plugin->ServeEditor(1ms);
    other->ServeEditor(1ms);
    if (i == 0) size = window->GetSize();
    EXPECT_EQ(window->GetSize(), size);
    // Some hosts destroy their window first, and ours with it.
    if (i % 2) window.reset();
    plugin->CloseEditor();
  }
  EXPECT_GE(size.width, 700);
  EXPECT_EQ(besides.GetSize(), size);
  // Waits for the rendering and throws here what was thrown on its thread.
  playing.get();
}

TEST_P(EditorThreads, TellsTheHostWhatTheUserTurns) {
  constexpr std::int32_t kRight = 13;
  const auto plugin = Open(GetParam());
  plugin->Start(48000, 256);
  EditorWindow window;
  plugin->OpenEditor(window);
  // Drops what opening the editor has reported, so that the one edit expected below can only come
  // from the key.
  plugin->TakeEdits();
  // The first parameter has the keyboard.
  if (GetParam()) {
    static_cast<Vst3Plugin&>(*plugin).View()->onKeyDown(0, kRight, 0);
  } else {
    static_cast<Vst2Plugin&>(*plugin).Dispatch(Vst2::Opcode::kEditorKeyDown, 0, kRight);
  }
  for (int i = 0; i < 5; ++i) plugin->ServeEditor(10ms);
  const double value = plugin->Parameters()[0].value;
  EXPECT_GT(value, 0.5);
  const std::vector<Edit> edits = plugin->TakeEdits();
  ASSERT_EQ(edits.size(), 1u);
  EXPECT_EQ(edits[0].id, 0u);
  EXPECT_NEAR(edits[0].value, value, 1e-6);

  // Hosts record what comes between the begin and the end of an edit, which is over soon after.
  const auto vst2 = dynamic_cast<Vst2Plugin*>(plugin.get());
  const auto vst3 = dynamic_cast<Vst3Plugin*>(plugin.get());
  const auto countEnds = [&] {
    return vst2 ? vst2->Requests(Vst2::HostOpcode::kEndEdit) : vst3->Handler().Gestures(0);
  };
  // The end comes some time after the key, so this waits for it, at most 1000 rounds of 10 ms,
  // about ten seconds.
  for (int i = 0; i < 1000 && countEnds() == 0; ++i) plugin->ServeEditor(10ms);
  EXPECT_EQ(countEnds(), 1);
  // Each of these two lines concerns one interface. For the other it compares a constant with
  // itself and passes.
  EXPECT_EQ(vst2 ? vst2->Requests(Vst2::HostOpcode::kBeginEdit) : 1, 1);
  EXPECT_EQ(vst3 ? vst3->Handler().StrayCalls() : 0, 0);
}

TEST(EditorSize, AgreesWithTheHosts) {
  const EmptyHome home;
  NeedDisplay();
  Vst3Plugin plugin(BUNDLE);
  EditorWindow window;
  plugin.OpenEditor(window);
  // The size at opening serves as the lower limit. An asked 10 x 10 must end as this size, in the
  // window as well as in the view.
  const Size least = window.GetSize();
  for (const Size asked : {Size{1400, 900}, Size{10, 10}}) {
    plugin.ResizeEditor(asked);
    Vst3::ViewRect rect{};
    ASSERT_EQ(plugin.View()->getSize(&rect), Vst3::kResultOk);
    EXPECT_EQ(window.GetSize(), (Size{rect.right, rect.bottom}));
    EXPECT_EQ(window.GetSize(),
              (Size{std::max(asked.width, least.width), std::max(asked.height, least.height)}));
  }
  plugin.CloseEditor();
  const auto view = Vst3::Ref<Vst3::IPlugView>::adopt(plugin.Controller()->createView("editor"));
  EXPECT_NE(view->attached(&plugin, Vst3::kPlatformTypeX11), Vst3::kResultOk) << "that's no window";
  // Neither the closed editor nor the refused attachment may leave a registration or a reference
  // with the host's frame.
  EXPECT_EQ(plugin.Frame().loop.Registered(), 0u);
  EXPECT_EQ(plugin.Frame().References(), 0u);
}

TEST(LostDisplay, LeavesTheHostInPeaceAndEditorsReturnOnTheNextOne) {
  const EmptyHome home;
  NeedDisplay();
  // Copied, since a later setenv may invalidate what getenv points to.
  const std::string before = getenv("DISPLAY");
  Vst3Plugin plugin(BUNDLE), closed(BUNDLE);
  for (int turn = 0; turn < 2; ++turn) {
    auto server = std::make_unique<TestServer>();
    EditorWindow window;
    closed.OpenEditor(window);
    closed.CloseEditor();
    plugin.OpenEditor(window);
    plugin.ServeEditor(1ms);
    server.reset();
    int calls = 0;
    const auto end = std::chrono::steady_clock::now() + 500ms;
    // With 10 ms of waiting in each call, 500 ms have room for about 50 calls. Many more would
    // mean that calls return at once and the host's loop spins on the dead connection.
    for (; std::chrono::steady_clock::now() < end; ++calls) plugin.ServeEditor(10ms);
    EXPECT_LT(calls, 100);
    plugin.CloseEditor();
  }
  setenv("DISPLAY", before.c_str(), true);
}

}  // namespace
}  // namespace host
