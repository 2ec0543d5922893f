/*
 * Keeps preferences as attributes of two XML documents. The getters load a document anew at each
 * call, so nothing is cached here and a change by another instance shows the next time. The
 * setters hand a small function to ChangeGlobal or Change, and ChangeFile runs it between reading
 * and saving. Editor sizes and the editor mode go to the global document; confirmation, preset
 * exchange and tablet mode go to the other.
 */
#include "plugin/plugin_configuration.h"

#include <algorithm>

#include "io/files/file.h"
#include "io/files/file_lock.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "library/module.h"
#include "text/enum_identifiers.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

// The position is the mode number that callers use, while the file holds the name. A new order
// changes what the numbers mean, and a renamed entry makes stored choices read as 0.
constexpr std::string_view kEditorModeNames[] = {"Sliders", "Knobs", "Buttons"};
constexpr YEnumIdentifiers kEditorModes(kEditorModeNames);

/// Returns whether the file can be read to its end.
bool Read(const YString& path, YXMLItem& document) {
  try {
    document.LoadWholeFile(path);
    return true;
  } catch (const YException&) {
    // A failed read may leave part of the file behind, so the caller gets a fresh document
    // instead.
    document = YXMLItem("Configuration");
    return false;
  }
}

void ChangeFile(const YString& path, const YPluginConfiguration::ChangeDocument& change) {
  YFile::CreatePath(YPath::GetDirectory(path));
  // Taken before reading and held until the file is saved: two instances that start from the same
  // state would otherwise overwrite each other's change. If `change` throws, nothing is saved.
  const YFileLock lock(path);
  YXMLItem document;
  if (!Read(path, document) && YFile::Exists(path)) {
    // Whatever is in there, somebody may still want it.
    const YString kept = path + ".damaged";
    if (YFile::Exists(kept)) YFile::Delete(kept);
    YFile::Rename(path, kept);
  }
  change(document);
  document.SetName("Configuration");
  document.SaveToFile(path);
}

YString GetSizeKey(const YString& product) {
  return "DefaultSize" + product;
}
YString GetScaleKey(const YString& product) {
  return "DefaultScale" + product;
}

YEditorSize ReadSize(const YXMLItem& document, const YString& key) {
  const YString text = document.GetAttributeOrDefault(key, {});
  YEditorSize size;
  // The comma form is what SizeToText writes. If it doesn't yield both numbers, the semicolon form
  // is tried on the same text.
  for (const char* format : {"{0},{1}", "{0};{1}"}) {
    YFormatter reader(YString::FromLiteral(format), text);
    reader >> size.width >> size.height;
    if (reader.GetCount() == 2) break;
  }
  return size;
}

YString SizeToText(const YEditorSize& size) {
  return YFormat("{0.6},{1.6}", size.width, size.height);
}

}  // namespace

YString YPluginConfiguration::GetGlobalConfigurationPath() {
  return YPath::Combine(YModule::GetOwnDataPath(), "GlobalConfiguration.xml");
}

YString YPluginConfiguration::GetPluginConfigurationPath() {
  return YPath::Combine(YFile::GetSystemPath(YSystemFolder::UserData), "YPluginConfiguration.xml");
}

void YPluginConfiguration::LoadGlobal(YXMLItem& document) {
  Read(GetGlobalConfigurationPath(), document);
}
void YPluginConfiguration::ChangeGlobal(const ChangeDocument& change) {
  ChangeFile(GetGlobalConfigurationPath(), change);
}
void YPluginConfiguration::Load(YXMLItem& document) {
  Read(GetPluginConfigurationPath(), document);
}
void YPluginConfiguration::Change(const ChangeDocument& change) {
  ChangeFile(GetPluginConfigurationPath(), change);
}

YEditorSize YPluginConfiguration::GetDefaultSize(const YString& product, int32_t workAreaWidth,
                                                 const YEditorSize& scale) {
  YXMLItem document;
  LoadGlobal(document);
  YEditorSize size = ReadSize(document, GetSizeKey(product));
  const YEditorSize scaleThen = ReadSize(document, GetScaleKey(product));
  if (scale.width > 0 && scaleThen.width > 0 && scaleThen.height > 0) {
    // A size of 800 by 600 set at scale 100 by 100 becomes 1200 by 900 at 150 by 150; 64 bits keep
    // the product from overflowing. Without a stored scale the size stays as it was saved. The cut
    // to the screen comes afterwards, as it concerns the scaled width.
    size.width = static_cast<int32_t>(int64_t{size.width} * scale.width / scaleThen.width);
    size.height = static_cast<int32_t>(int64_t{size.height} * scale.height / scaleThen.height);
  }
  if (workAreaWidth > 0) size.width = std::min(size.width, workAreaWidth - 31);
  return size;
}

void YPluginConfiguration::SetDefaultSize(const YString& product, const YEditorSize& size,
                                          const YEditorSize& scale) {
  ChangeGlobal([&](YXMLItem& document) {
    document.SetAttribute(GetSizeKey(product), SizeToText(size));
    if (scale.width > 0) {
      document.SetAttribute(GetScaleKey(product), SizeToText(scale));
    } else {
      // A scale left over from an earlier call would wrongly rescale the new size.
      document.RemoveAttribute(GetScaleKey(product));
    }
  });
}

void YPluginConfiguration::ResetDefaultSize(const YString& product) {
  ChangeGlobal([&](YXMLItem& document) {
    document.RemoveAttribute(GetSizeKey(product));
    document.RemoveAttribute(GetScaleKey(product));
  });
}

int32_t YPluginConfiguration::GetEditorMode(int32_t otherwise) {
  return guarded("YAudioPlugin::GetEditorMode", otherwise, [&] {
    YXMLItem document;
    LoadGlobal(document);
    const YString* mode = document.FindAttribute("EditorMode");
    // A name that isn't known gives 0; `otherwise` is for a missing attribute or a failure.
    return mode ? std::max(kEditorModes.Find(*mode), 0) : otherwise;
  });
}

void YPluginConfiguration::SetEditorMode(int32_t mode) {
  ChangeGlobal(
      [&](YXMLItem& document) { document.SetAttribute("EditorMode", kEditorModes.GetName(mode)); });
}

bool YPluginConfiguration::GetConfirmationEnabled() {
  YXMLItem document;
  Load(document);
  // Without a stored choice the answer is yes, while preset exchange below starts with no.
  return document.GetAttributeOrDefault("ConfirmationEnabled", "1").ToInteger() != 0;
}

void YPluginConfiguration::SetConfirmationEnabled(bool enabled) {
  Change([&](YXMLItem& document) { document.SetAttributeInt("ConfirmationEnabled", enabled); });
}

bool YPluginConfiguration::GetOnlinePresetExchange() {
  YXMLItem document;
  Load(document);
  return document.GetAttributeOrDefault("OnlinePresetExchange", "0").ToInteger() != 0;
}

void YPluginConfiguration::SetOnlinePresetExchange(bool enabled) {
  Change([&](YXMLItem& document) { document.SetAttributeInt("OnlinePresetExchange", enabled); });
}

void YPluginConfiguration::LoadTabletMode(int8_t& flag) {
  guarded("YAudioPlugin::GetEditorMode", [&] {
    YXMLItem document;
    Load(document);
    const YString* mode = document.FindAttribute("TabletMode");
    // Without the attribute the flag keeps its value, so the caller sets the default beforehand.
    if (mode) flag = mode->ToInteger() != 0;
  });
}

void YPluginConfiguration::SetTabletMode(bool flag) {
  Change([&](YXMLItem& document) { document.SetAttributeInt("TabletMode", flag); });
}
