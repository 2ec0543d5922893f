// What the plug-in keeps beyond one project: default settings and presets.
#include "io/files/memory_stream.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/storable.h"
#include "library/built_in_resources.h"
#include "plugin/audio_plugin.h"
#include "plugin/plugin_configuration.h"
#include "text/exception.h"

namespace {

/// Returns whether there are any. Without its defaults, a plug-in still plays.
bool ReadDefaultSettings(YXMLItem& settings) {
  // A missing item, unreadable data and a YException all end as false; callers use `settings` only
  // after true.
  try {
    YXMLItem document;
    YPluginConfiguration::LoadGlobal(document);
    const YXMLItem* stored = document.FindSubItem("DefaultSettings");
    if (!stored) return false;
    YMemoryStream stream;
    YHexaStream::DecodeToStream(*stored, stream, true);
    if (!settings.LoadFromStream(stream)) return false;
  } catch (const YException&) {
    return false;
  }
  settings.RemoveAttribute("Bypass");  // a new instance is to be heard
  return true;
}

}  // namespace

void YAudioPlugin::SetDefaultSettingsToCurrent() {
  YXMLItem settings("Settings");
  Store(Saving(settings));
  YMemoryStream stream;
  settings.SaveToStream(stream);

  // The settings are serialized before this call, so the change to the global document is confined
  // to one item.
  YPluginConfiguration::ChangeGlobal([&](YXMLItem& document) {
    YHexaStream::EncodeFromStream(document.GetOrAddSubItem("DefaultSettings"), stream, true);
  });
}

bool YAudioPlugin::HasOtherDefaultSettings() {
  YXMLItem defaults, settings("Settings");
  if (!ReadDefaultSettings(defaults)) return false;
  Store(Saving(settings));
  // ReadDefaultSettings drops this attribute from the defaults, so it has to go here too;
  // otherwise it alone could make equal settings look different.
  settings.RemoveAttribute("Bypass");
  return settings != defaults;
}

bool YAudioPlugin::LoadDefaultSettings() {
  YXMLItem settings;
  if (!ReadDefaultSettings(settings)) return false;
  Store(Loading(settings));
  return true;
}

void YAudioPlugin::LoadPresetCollection(const YString& path) {
  presetCollectionPath_ = path;
  // These pointers lead into `presetDocument_`, so both go together. The file itself is read at
  // the next GetPresetCollection.
  presetCollection_.clear();
  presetDocument_.reset();
}

const std::vector<YXMLItem*>& YAudioPlugin::GetPresetCollection() {
  // The document, not the list, tells that loading is done: a collection without presets isn't
  // read again at each call.
  if (presetDocument_) return presetCollection_;
  auto document = std::make_unique<YXMLItem>();
  try {
    document->LoadFromFile(presetCollectionPath_);
  } catch (const YException&) {
    YResourceArchive resources;
    YLoadGlobalResources(resources);
    document->LoadFromStream(resources.Find("ypresets").GetContents());
  }
  // Set only after one of the two sources has loaded. If the built-in one throws, this stays null
  // and the next call tries again.
  presetDocument_ = std::move(document);
  for (YXMLItemIterator presets(*presetDocument_, "preset"); YXMLItem* preset = presets.Next();) {
    presetCollection_.push_back(preset);
  }
  return presetCollection_;
}
