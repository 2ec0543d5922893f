#pragma once

#include "gui/controls/menu.h"
#include "io/xml/xml_item.h"
#include "presets/window/preset_name_dialog.h"

class YPresetManagerBase;

/// A menu in place of the preset window, for those who keep few presets: it lists what lies outside
/// of all folders, and adds new ones there.
class YPresetMenu final : public YMenu {
 public:
  /// Throws when there is no file that could be read.
  YPresetMenu(YPresetManagerBase& manager, YControl& host);

  /// The user wants the preset window.
  YEvent<YOnNotifyParams> OnEdit;

 private:
  void OnClosed(const YOnNotifyParams&);
  void OnName(const YOnStringParams& name);
  template <class Action>
  void Try(Action action);

  YPresetManagerBase& manager_;
  YControl& host_;
  YXMLItem document_;
  std::vector<YXMLItem*> presets_;
  std::unique_ptr<YControl> dialog_;
};
