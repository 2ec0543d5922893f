#pragma once

#include "gui/controls/menu.h"
#include "io/xml/xml_item.h"

class YPresetManagerBase;

/// A menu in place of the preset window, for those who keep few presets: it lists what lies outside
/// of all folders. The one who opens it does what was chosen.
class YPresetMenu final : public YMenu {
 public:
  /// Results beside the presets.
  enum Command : int64_t { kEdit = 100000, kAdd = 100001 };

  /// Throws when there is no file, or one that can't be read as a whole.
  explicit YPresetMenu(const YPresetManagerBase& manager);

  /// The preset that was chosen, or null.
  YXMLItem* GetChosenPreset() const;

 private:
  YXMLItem document_;
  std::vector<YXMLItem*> presets_;
};
