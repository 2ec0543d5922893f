// What a musician pays for thirty open editors: opening one, the interface thread's load while
// meters and scope follow the music, and the audio thread's cost. It all goes through the library
// as hosts load it.
#include <benchmark/benchmark.h>
#include <time.h>

#include <array>
#include <chrono>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "host/render.h"
#include "host/vst2_plugin.h"
#include "host/vst3_plugin.h"
#include "support/empty_home.h"

namespace {

using namespace host;
using Clock = std::chrono::steady_clock;

constexpr double kRate = 48000;
constexpr int kBlock = 512;

double Seconds(Clock::duration time) {
  return std::chrono::duration<double>(time).count();
}

double ThreadSeconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

/// The time that this thread needs until all is painted. The first one also opens the display and
/// loads the skin.
template <class Interface>
void OpenEditor(benchmark::State& state) {
  const EmptyHome home;
  const Display display;
  const auto path = std::is_same_v<Interface, Vst2Plugin> ? LIBRARY : BUNDLE;
  EditorWindow otherWindow;
  std::unique_ptr<Plugin> other;
  if (state.range(0)) {
    other = std::make_unique<Interface>(path);
    other->OpenEditor(otherWindow);
  }
  for (auto _ : state) {
    Interface plugin(path);
    EditorWindow window;
    const double before = ThreadSeconds();
    plugin.OpenEditor(window);
    // The display answers when it likes.
    for (int i = 0; i < 4; ++i) plugin.ServeEditor(std::chrono::milliseconds(10));
    state.SetIterationTime(ThreadSeconds() - before);
  }
}
BENCHMARK(OpenEditor<Vst2Plugin>)
    ->ArgName("others")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);
BENCHMARK(OpenEditor<Vst3Plugin>)
    ->ArgName("others")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

/// The share of a core that this thread needs, in percent, for editors that show one second of
/// music each second.
void FollowMusic(benchmark::State& state) {
  constexpr double kSeconds = 3;
  const EmptyHome home;
  const Display display;
  Vst3Plugin plugin(BUNDLE);
  plugin.Start(kRate, kBlock);
  EditorWindow window;
  plugin.OpenEditor(window);
  if (state.range(0)) plugin.ResizeEditor({1400, 900});
  const Sound music = *MakeSound("tune", kRate, kSeconds);
  double used = 0;
  for (auto _ : state) {
    const double before = ThreadSeconds();
    Render(plugin, music, BlockSizes::Equal(kBlock), {},
           [&] { plugin.ServeEditor(std::chrono::milliseconds(10)); });
    used += ThreadSeconds() - before;
  }
  state.counters["percent"] = 100 * used / (kSeconds * static_cast<double>(state.iterations()));
}
BENCHMARK(FollowMusic)
    ->ArgName("large")
    ->Arg(0)
    ->Arg(1)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

/// The same for thirty editors that nobody touches, with all MIDI assignments in use.
void Rest(benchmark::State& state) {
  constexpr double kSeconds = 3;
  const EmptyHome home;
  const Display display;
  std::string settings = "<settings>";
  for (const std::string kind : {"Controller", "NoteController"}) {
    settings += "<" + kind + "s>";
    for (int i = 0; i < 32; ++i)
      settings += "<" + kind + std::to_string(i) + R"( Enabled="1" ParameterName="High - Delay"/>)";
    settings += "</" + kind + "s>";
  }
  settings += "</settings>";
  std::array<EditorWindow, 30> windows;
  std::vector<std::unique_ptr<Vst3Plugin>> plugins;
  for (EditorWindow& window : windows) {
    plugins.push_back(std::make_unique<Vst3Plugin>(BUNDLE));
    plugins.back()->SetState(settings);
    plugins.back()->OpenEditor(window);
  }
  const auto serve = [&](double seconds) {
    for (const auto start = Clock::now(); Seconds(Clock::now() - start) < seconds;) {
      for (const auto& plugin : plugins) plugin->ServeEditor(std::chrono::milliseconds(0));
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  };
  serve(1);
  double used = 0;
  for (auto _ : state) {
    const double before = ThreadSeconds();
    serve(kSeconds);
    used += ThreadSeconds() - before;
  }
  state.counters["percent"] = 100 * used / (kSeconds * static_cast<double>(state.iterations()));
}
BENCHMARK(Rest)->Iterations(1)->Unit(benchmark::kMillisecond);

/// One block, with the editor open or not.
void ProcessBlock(benchmark::State& state) {
  const EmptyHome home;
  const Display display;
  Vst3Plugin plugin(BUNDLE);
  plugin.Start(kRate, kBlock);
  EditorWindow window;
  if (state.range(0)) plugin.OpenEditor(window);
  Sound music = *MakeSound("tune", kRate, 2);
  std::vector<float> left(kBlock), right(kBlock);
  Block block;
  block.frames = kBlock;
  block.outputs = {left.data(), right.data()};
  int played = 0;
  for (auto _ : state) {
    if (block.position + kBlock > std::int64_t(music.channels[0].size())) block.position = 0;
    for (std::size_t i = 0; i < 2; ++i) {
      block.inputs[i] = music.channels[i].data() + block.position;
    }
    const auto start = Clock::now();
    plugin.Process(block);
    state.SetIterationTime(Seconds(Clock::now() - start));
    block.position += kBlock;
    if (state.range(0) && ++played % 5 == 0) plugin.ServeEditor(std::chrono::milliseconds(0));
  }
}
BENCHMARK(ProcessBlock)
    ->ArgName("editor")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Unit(benchmark::kMicrosecond);

}  // namespace
