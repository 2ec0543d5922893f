// What the plug-in keeps beyond one project: default settings and presets.
#include "core/built_in_resources.h"
#include "core/exception.h"
#include "io/file.h"
#include "io/hexa_stream.h"
#include "io/memory_stream.h"
#include "io/storable.h"
#include "plugin/audio_plugin.h"
#include "plugin/plugin_configuration.h"

void YAudioPlugin::SetDefaultSettingsToCurrent() {
  YXMLItem settings("Settings");
  Store({true, settings});
  YMemoryStream stream;
  settings.SaveToStream(stream);

  YXMLItem document;
  YPluginConfiguration::LoadGlobal(document);
  YHexaStream::EncodeFromStream(document.GetOrAddSubItem("DefaultSettings"), stream, true);
  YPluginConfiguration::SaveGlobal(document);
}

bool YAudioPlugin::LoadDefaultSettings() {
  YXMLItem settings;
  try {
    YXMLItem document;
    YPluginConfiguration::LoadGlobal(document);
    const YXMLItem* stored = document.FindSubItem("DefaultSettings");
    if (!stored) return false;
    YMemoryStream stream;
    YHexaStream::DecodeToStream(*stored, stream, true);
    if (!settings.LoadFromStream(stream)) return false;
  } catch (const YException&) {
    // Without its defaults, a plug-in still plays.
    return false;
  }
  Store({false, settings});
  return true;
}

void YAudioPlugin::LoadPresetCollection(const YString& path) {
  if (!YFile::Exists(path)) return;
  auto document = std::make_unique<YXMLItem>();
  try {
    document->LoadFromFile(path);
  } catch (const YException&) {
    return;
  }
  SetPresetCollection(std::move(document));
}

void YAudioPlugin::LoadBuiltInPresets() {
  auto document = std::make_unique<YXMLItem>();
  YResourceArchive resources;
  YLoadGlobalResources(resources);
  document->LoadFromStream(resources.Find("ypresets").GetContents());
  SetPresetCollection(std::move(document));
}

void YAudioPlugin::SetPresetCollection(std::unique_ptr<YXMLItem> document) {
  presetCollection_.clear();
  for (YXMLItem& item : document->SubItems()) {
    if (item.GetName().EqualsNoCase("preset")) presetCollection_.push_back(&item);
  }
  presetDocument_ = std::move(document);
}
