/*
 * Lists the presets at the root of the presets file, followed by three commands, and turns the
 * menu's result back into a preset. The number of a preset's item is its position in `presets_`,
 * which points into the menu's own `document_`.
 */
#include "presets/window/preset_menu.h"

#include "io/xml/xml_writer.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_picture.h"
#include "text/translation.h"

YPresetMenu::YPresetMenu(const YPresetManagerBase& manager) : YMenu(nullptr) {
  document_.LoadWholeFile(manager.GetPresetsFilePath());
  YPresetPicture* const picture = YPresetPicture::Find(manager);
  for (YXMLItemIterator items(document_, "preset"); YXMLItem* preset = items.Next();) {
    const auto index = static_cast<int64_t>(presets_.size());
    if (picture) {
      YContentDataRef content = picture->MakeContent(*preset, *this);
      // Skipped before the preset is stored, so the numbers have no gaps: when the second of three
      // is left out, the third gets 1.
      if (!content) continue;
      AddItem(std::make_unique<YMenuItem>(std::move(content), index));
    } else {
      YString name;
      YPresetManagerBase::GetPresetContent(*preset, name);
      AddItem(YMenuItem::CreateWithIcon(YXMLEscaper::Escape(name), {}, index));
    }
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
  // The upper bound also keeps out `kEdit` and `kAdd`: with five presets, 100000 yields null.
  return index >= 0 && index < std::ssize(presets_) ? presets_[static_cast<size_t>(index)]
                                                    : nullptr;
}
