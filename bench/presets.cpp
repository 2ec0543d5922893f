// Steps through a file of 10,000 presets and merges others into it, beside what a library known for
// its speed takes to read the file.
// pkg: pugixml
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>
#include <pugixml.hpp>

#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "presets/preset_manager.h"

namespace {

class Object : public YObject, public YPresetBase {
 public:
  void StorePreset(YXMLItem&) override {}
  bool LoadPreset(YXMLItem& preset) override {
    benchmark::DoNotOptimize(preset.GetAttributes().Count());
    return true;
  }
};

/// A home with a presets file: 100 folders of 100 presets, each with the settings of the plug-in's
/// 21 parameters.
class Home {
 public:
  Home() {
    std::string pattern = std::filesystem::temp_directory_path() / "ycorvane-XXXXXX";
    folder_ = mkdtemp(pattern.data());
    setenv("XDG_DATA_HOME", folder_.c_str(), 1);
    YPresetManagerBase::ChangePresetsFile(manager.GetPresetsFilePath(), [](YXMLItem& document) {
      Fill(document, "Preset ");
      return true;
    });
  }
  ~Home() { std::filesystem::remove_all(folder_); }

  static void Fill(YXMLItem& document, const YString& name) {
    uint32_t state = 1;
    for (int i = 0; i < 10'000; ++i) {
      if (i % 100 == 0) {
        document.AddSubItem("Directory").SetAttribute("Name", "Folder " + YString::FromInteger(i));
      }
      YXMLItem* folder = document.GetFirst();
      while (folder->GetNext()) folder = folder->GetNext();
      YXMLItem& preset = folder->AddSubItem("preset");
      preset.SetAttribute("name", name + YString::FromInteger(i));
      for (int k = 0; k < 21; ++k) {
        state = state * 214013 + 2531011;
        preset.SetAttributeDouble("parameterwidening" + YString::FromInteger(k),
                                  (state >> 16) / 65536.0);
      }
    }
    YPresetManagerBase::CompressPresets(document);
  }

  Object object;
  YPresetManagerT<Object> manager{object, "Bench"};

 private:
  std::filesystem::path folder_;
};

Home& GetHome() {
  static Home home;
  return home;
}

void Step(benchmark::State& state) {
  YPresetManagerBase& manager = GetHome().manager;
  for (auto _ : state) {
    if (!manager.LoadPresetByOffset(1)) state.SkipWithError("nothing to load");
  }
}

void Merge(benchmark::State& state) {
  YXMLItem document, others;
  document.LoadFromFile(GetHome().manager.GetPresetsFilePath());
  Home::Fill(others, "New preset ");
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
BENCHMARK(Merge)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadPugixml)->Name("Read/pugixml")->Unit(benchmark::kMillisecond);

}  // namespace
