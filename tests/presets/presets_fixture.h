#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "io/xml/xml_item.h"
#include "presets/preset_manager.h"
#include "support/printers.h"
#include "support/temp_folder.h"

/// Its state is one text.
class TestObject : public YObject, public YPresetBase {
 public:
  void StorePreset(YXMLItem& preset) override { preset.SetAttribute("value", value); }
  bool LoadPreset(YXMLItem& preset) override {
    const YString wanted = preset.GetAttributeOrDefault("value", {});
    if (!accepts || wanted == unsuitable) return false;
    value = wanted;
    loaded = preset;
    return true;
  }

  YString value;
  YXMLItem loaded;
  bool accepts = true;
  YString unsuitable = "unsuitable";
};

/// A home of its own for the presets of a kind called "Test".
class Presets : public testing::Test {
 protected:
  Presets() { setenv("XDG_DATA_HOME", home.Path().c_str(), 1); }
  ~Presets() override { unsetenv("XDG_DATA_HOME"); }

  void WriteFile(const std::string& elements) {
    std::filesystem::create_directory(home.Path() / "Kestova");
    home.Write(kFile, "<presets>" + elements + "</presets>");
  }

  /// The names of all presets in their order, each with a space behind it.
  std::string Names() {
    YXMLItem document;
    document.LoadWholeFile(home / kFile);
    std::string names;
    for (const YXMLItem* preset : YPresetManagerBase::CollectPresets(document)) {
      names += preset->GetRequiredAttribute("name").ToStdString() + " ";
    }
    return names;
  }

  static constexpr const char* kFile = "Kestova/Testpresets.xml";
  TempFolder home;
  TestObject object;
  YPresetManagerT<TestObject> manager{object, "Test"};
};
