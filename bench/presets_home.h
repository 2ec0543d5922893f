#pragma once

#include <benchmark/benchmark.h>

#include "presets/preset_manager.h"
#include "support/empty_home.h"

/// A home with a presets file of 10,000 presets, each with the settings of the plug-in's 21
/// parameters.
class PresetsHome {
 public:
  struct Object : YObject, YPresetBase {
    void StorePreset(YXMLItem&) override {}
    bool LoadPreset(YXMLItem& preset) override {
      benchmark::DoNotOptimize(preset.GetAttributes().Count());
      return true;
    }
  };

  explicit PresetsHome(int folders = 100) {
    YPresetManagerBase::ChangePresetsFile(manager.GetPresetsFilePath(), [&](YXMLItem& document) {
      Fill(document, "Preset ", folders);
      return true;
    });
  }

  static void Fill(YXMLItem& document, const YString& name, int folders = 100) {
    constexpr int kPresets = 10'000;
    uint32_t state = 1;
    YXMLItem* folder = nullptr;
    for (int i = 0; i < kPresets; ++i) {
      if (i % (kPresets / folders) == 0) {
        folder = &document.AddSubItem("Directory");
        folder->SetAttribute("Name", "Folder " + YString::FromInteger(i));
      }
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

 private:
  EmptyHome home_;

 public:
  Object object;
  YPresetManagerT<Object> manager{object, "Bench"};
};
