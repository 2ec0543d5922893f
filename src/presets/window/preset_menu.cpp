#include "presets/window/preset_menu.h"

#include "io/xml/xml_writer.h"
#include "presets/preset_manager.h"
#include "text/translation.h"

YPresetMenu::YPresetMenu(const YPresetManagerBase& manager) : YMenu(nullptr) {
  document_.LoadWholeFile(manager.GetPresetsFilePath());
  for (YXMLItemIterator items(document_, "preset"); YXMLItem* preset = items.Next();) {
    YString content;
    manager.GetPresetContent(*preset, content);
    AddItem(YMenuItem::CreateWithIcon(YXMLEscaper::Escape(content), {},
                                      static_cast<int64_t>(presets_.size())));
    presets_.push_back(preset);
  }
  const YString editor = Translate("Shows a preset editor providing additional features.");
  AddItem(YMenuItem::CreateWithDescription("Add", editor, YStdIcon::Add, kAdd));
  AddItem(YMenuItem::CreateWithDescription("Edit", editor, YStdIcon::Process, kEdit));
  AddItem(YMenuItem::CreateWithDescription("Close", Translate("Closes this menu."), YStdIcon::Close,
                                           kNothingChosen));
}

YXMLItem* YPresetMenu::GetChosenPreset() const {
  const int64_t index = GetResult();
  return index >= 0 && index < std::ssize(presets_) ? presets_[static_cast<size_t>(index)]
                                                    : nullptr;
}
