#pragma once

#include <memory>

#include "core/event.h"
#include "io/xml/xml_item.h"

class YCaptionButton;
class YControl;
class YPresetManagerBase;
class YPresetMenu;
class YPresetWindow;
struct YOnStringParams;

/// The buttons in a caption that lead to presets. Whoever shows an object with presets keeps one of
/// these beside the control; the buttons themselves are the control's.
class YPresetButtons : public YEventTarget {
 public:
  enum Options : uint8_t {
    OnlyPresets = 1,  // a picture alone, without the way to the previous and next preset
    OpensMenu = 2,    // in place of the window
    WithRandom = 4,   // for settings bred from the presets
  };
  YPresetButtons(YPresetManagerBase& manager, YControl& host, uint8_t options = 0);
  ~YPresetButtons() override;

  /// For a help text that says more.
  YCaptionButton& GetPresetsButton() const { return *presetsButton_; }

  /// Opens the preset window, in place of the one opened before.
  void ShowPresetWindow();
  /// Breeds new settings from the presets.
  void Randomize();
  YEvent<YOnNotifyParams> OnWindowOpened;
  /// Lets it show what others have changed in the presets file.
  void ActualiseWindow();

 private:
  void OnPresetsButton(const YOnNotifyParams&);
  void OnPresetsMenu(const YOnNotifyParams&);
  void OnMenuClosed(const YOnNotifyParams&);
  void AddPreset(const YOnStringParams& name);
  void OnPreviousButton(const YOnNotifyParams&);
  void OnNextButton(const YOnNotifyParams&);
  void OnRandomButton(const YOnNotifyParams&) { Randomize(); }
  template <class Action>
  void Try(Action action);

  YPresetManagerBase& manager_;
  YControl& host_;
  YCaptionButton* presetsButton_;
  std::unique_ptr<YPresetWindow> window_;
  std::unique_ptr<YPresetMenu> menu_;
  std::unique_ptr<YControl> dialog_;
  YXMLItem draft_;  // what the dialog asks a name for
};
