#pragma once

#include <array>
#include <optional>
#include <vector>

#include "gui/appearance/color_field.h"
#include "gui/controls/check_box.h"
#include "gui/window/panels.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_buttons.h"
#include "presets/window/preset_picture.h"
#include "values/number_value.h"
#include "values/variable_ref.h"

class YEdit;
class YTracker;

/// Chooses a colour with its alpha: from a palette, in a field of hue, saturation and value, by
/// numbers or as text. All of them show the same colour at any time, and so does the ground.
class YColorEditor : public YPanel, public YPresetBase, public YPresetPicture {
 public:
  YColorEditor(YControl* parent, const YString& name, const YVariableRef<YColor>& color = {});
  ~YColorEditor() override;

  /// Raises no event; what the user does is posted as `OnNotify`.
  void SetColor(const YVariableRef<YColor>& color);
  using YControl::GetColor;
  YColor GetColor() const;
  /// The one in the text, where the user may have typed it without pressing Enter.
  YColor GetTypedColor() const;

  void ApplyLayout() override;
  void DrawFrame(YDrawer& drawer) override;
  void LoadProperties(const YXMLItem& element) override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

  void StorePreset(YXMLItem& preset) override;
  bool LoadPreset(YXMLItem& preset) override;
  bool DrawPreset(const YXMLItem& preset, YContentData& content, const YControl& control) override;

 private:
  /// A number from 0 to 255.
  struct Byte : YValueNumber<int32_t> {
    Byte() : YValueNumber(255, 0, 255) { defaultValue = 128; }
    uint8_t GetByte() const { return static_cast<uint8_t>(Get()); }
  };

  void AddPalette();
  void AddNumbers();
  YTracker& AddTracker(YControlContent& label, const YString& name, Byte& value);
  YHSV GetHSV() const;
  void SetHSV(YHSV hsv);
  /// Shows the colour in all parts, and tells that the user has changed it.
  void Choose(YColor color);
  void ShowColor(YColor color);
  void UpdateLabels();
  void UpdateMode();

  void OnCopy(const YOnNotifyParams&);
  void OnPaste(const YOnNotifyParams&);
  void OnPaletteClick(const YOnClickParams& click);
  void OnFieldChanged(const YOnNotifyParams&);
  void OnChannelChanged(const YOnNotifyParams&);
  void OnComponentChanged(const YOnNotifyParams&);
  void OnModeChanged(const YOnNotifyParams&) { UpdateMode(); }
  void OnHexEntered(const YOnNotifyParams&);

  YVariableRef<YColor> color_;
  std::array<Byte, 4> channels_;    // red, green, blue and alpha
  std::array<Byte, 3> components_;  // hue, saturation and value
  YPresetManagerT<YColorEditor> presets_{*this, "ycolor"};
  std::optional<YPresetButtons> presetButtons_;
  YColorEditorField* field_;
  YCheckBoxGroup modes_;
  std::array<YCheckBox*, 3> modeBoxes_;
  std::vector<YTracker*> trackers_;
  std::vector<YControlContent*> labels_;
  std::optional<YColor> labelColor_;
  YEdit* hex_;
};
