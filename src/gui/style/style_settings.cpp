#include "gui/style/style_settings.h"

#include "gui/style/textured_style.h"
#include "io/files/file.h"
#include "io/files/path.h"
#include "io/xml/xml_item.h"
#include "library/module.h"
#include "text/exception.h"

namespace {
YString GetPath() {
  return YPath::Combine(YModule::GetOwnDataPath(), "Style.cfg");
}

YXMLItem LoadSettings() {
  YXMLItem settings("StyleConfiguration");
  try {
    settings.LoadFromFile(GetPath());
  } catch (const YException&) {
    // The first start.
    settings = YXMLItem("StyleConfiguration");
    settings.SetAttribute("Style", "Silver");
    settings.SetAttribute("maincolor0", "877C507C");
    settings.SetAttribute("maincolor1", "407392FF");
    settings.SetAttribute("maincolor2", "DAE781DC");
    settings.SetAttribute("maincolor3", "706E32FF");
  }
  return settings;
}
}  // namespace

std::unique_ptr<YStyle> YStyleSettings::CreateStyle() {
  const YXMLItem settings = LoadSettings();
  auto style = std::make_unique<YTexturedStyle>();
  try {
    style->ApplySettings(settings);
  } catch (const std::exception&) {
    // No skin is installed, or the chosen one is faulty. The user must be able to choose another.
    style->LoadDefinition();
    style->YBaseStyle::ApplySettings(settings);
  }
  return style;
}

void YStyleSettings::Save(YStyle& style) {
  YXMLItem settings("StyleConfiguration");
  style.StoreSettings(settings);
  // The library's own skin only stands in for the one that the user has chosen.
  if (settings.GetAttributeOrDefault("Style", {}).IsEmpty()) {
    settings.SetAttribute("Style", LoadSettings().GetAttributeOrDefault("Style", {}));
  }
  settings.SaveToFile(GetPath());
}

void YStyleSettings::Reset() {
  const YString path = GetPath();
  if (YFile::Exists(path)) YFile::Delete(path);
}
