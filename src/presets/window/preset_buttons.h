#pragma once

#include "core/event.h"

class YControl;
class YPresetManagerBase;

/// The buttons in a caption that lead from preset to preset. Whoever shows an object with presets
/// keeps one of these beside the control; the buttons themselves are the control's.
class YPresetButtons : public YEventTarget {
 public:
  YPresetButtons(YPresetManagerBase& manager, YControl& host);

 private:
  void OnPreviousButton(const YOnNotifyParams&) { LoadPresetByOffset(-1); }
  void OnNextButton(const YOnNotifyParams&) { LoadPresetByOffset(1); }
  void LoadPresetByOffset(int32_t offset);

  YPresetManagerBase& manager_;
  YControl& host_;
};
