// Steps through a file of 10,000 presets, changes it and merges others into it, beside what a
// library known for its speed takes to read the file.
//
// pkg: pugixml
#include <benchmark/benchmark.h>

#include <pugixml.hpp>

#include "io/xml/xml_item.h"
#include "presets/preset_library.h"
#include "presets_home.h"

namespace {

PresetsHome& GetHome() {
  static PresetsHome home;
  return home;
}

void Step(benchmark::State& state) {
  YPresetManagerBase& manager = GetHome().manager;
  for (auto _ : state) {
    if (!manager.LoadPresetByOffset(1)) state.SkipWithError("nothing to load");
  }
}

/// What each button of the preset window does.
void Change(benchmark::State& state) {
  YPresetLibrary library(GetHome().manager);
  library.Read();
  int64_t step = 0;
  for (auto _ : state)
    library.RenameFolder(*library.GetDocument().GetFirst(), YString::FromInteger(++step));
}

void Merge(benchmark::State& state) {
  YXMLItem document, others;
  document.LoadFromFile(GetHome().manager.GetPresetsFilePath());
  PresetsHome::Fill(others, "New preset ");
  for (auto _ : state) {
    state.PauseTiming();
    auto target = std::make_unique<YXMLItem>(document);
    auto source = std::make_unique<YXMLItem>(others);
    state.ResumeTiming();
    benchmark::DoNotOptimize(YPresetManagerBase::MergeDirectory(*target, *source, 0));
    state.PauseTiming();
    target.reset();
    source.reset();
    state.ResumeTiming();
  }
}

void ReadPugixml(benchmark::State& state) {
  const std::string path = GetHome().manager.GetPresetsFilePath().ToStdString();
  for (auto _ : state) {
    pugi::xml_document document;
    document.load_file(path.c_str());
    benchmark::DoNotOptimize(document.first_child());
  }
}

BENCHMARK(Step)->Unit(benchmark::kMillisecond);
BENCHMARK(Change)->Unit(benchmark::kMillisecond);
BENCHMARK(Merge)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadPugixml)->Name("Read/pugixml")->Unit(benchmark::kMillisecond);

}  // namespace
