// Loads a skin anew in other colours, as each step does when the user drags a colour, beside
// ImageMagick reading the same pictures and changing their hue.
// pkg: MagickWand
#include <benchmark/benchmark.h>

#include <vector>

#include <wand/MagickWand.h>

#include "gui/style/textured_style.h"
#include "library/built_in_resources.h"

namespace {
void LoadSkin(benchmark::State& state) {
  YTexturedStyle style;
  style.LoadDefinition();
  YXMLItem settings;
  for (auto _ : state) {
    settings.SetAttribute("maincolor0", YString::FromUnsigned(state.iterations(), 16, 8, u'0'));
    style.YBaseStyle::ApplySettings(settings);
    style.LoadDefinition();
  }
}
BENCHMARK(LoadSkin)->Unit(benchmark::kMillisecond);

std::vector<std::vector<uint8_t>> ReadPictures() {
  YResourceArchive resources;
  YLoadGlobalResources(resources);
  YResourceArchive skin;
  skin.Open(resources.Find("ystyle").GetContents());
  std::vector<std::vector<uint8_t>> pictures;
  for (const auto& entry : skin.GetEntries()) {
    if (!entry->IsCompressed()) continue;  // a font
    YMemoryStream bytes;
    entry->GetContents().CopyTo(bytes);
    const auto all = bytes.GetDataBlock().Bytes();
    pictures.emplace_back(all.begin(), all.end());
  }
  return pictures;
}

void ImageMagick(benchmark::State& state) {
  MagickWandGenesis();
  const auto pictures = ReadPictures();
  for (auto _ : state) {
    for (const auto& picture : pictures) {
      MagickWand* wand = NewMagickWand();
      MagickSetFormat(wand, "TGA");
      MagickReadImageBlob(wand, picture.data(), picture.size());
      MagickModulateImage(wand, 100, 120, 110);
      DestroyMagickWand(wand);
    }
  }
  state.counters["pictures"] = static_cast<double>(pictures.size());
}
BENCHMARK(ImageMagick)->Unit(benchmark::kMillisecond);
}  // namespace
