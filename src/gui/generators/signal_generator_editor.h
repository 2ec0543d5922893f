#pragma once

#include <array>
#include <memory>

#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/bar_graph.h"
#include "gui/window/control.h"
#include "presets/window/preset_buttons.h"
#include "values/curve_names.h"
#include "values/number_value.h"

class YButton;
class YMenu;
class YPanel;
class YSignalGenerator;

/// Edits a signal generator in place. The generator computes its shape anew after each change; the
/// host's parameters hear of it through the events of the generator, and others through `OnNotify`.
class YSignalGeneratorEditor : public YControl {
 public:
  /// What the settings are shown as.
  enum class Controls { Trackers, Knobs, ValueButtons };
  /// Without a generator it makes one of its own.
  YSignalGeneratorEditor(YControl* parent, const YString& name,
                         YSignalGenerator* generator = nullptr,
                         Controls controls = Controls::Trackers, bool wide = false);
  ~YSignalGeneratorEditor() override;

  void LoadProperties(const YXMLItem& element) override;
  /// Shows what others have changed in the generator.
  void Actualise() override;
  uint8_t GetStretchFlags() const override { return StretchX | StretchY; }
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  /// The state is that of the generator.
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  // ---- The shape, mixed from several sources

  void FillShapePanel(YPanel& panel, bool wide);
  void OnSettingChange(const YOnNotifyParams& change);
  void OnPreviewClick(const YOnNotifyParams&);
  void OnMenuClosed(const YOnNotifyParams&);
  void OnEditCustomShape(const YOnNotifyParams&);
  void OnEditSteps(const YOnNotifyParams&);
  void OnAdvanced(const YOnNotifyParams&);

  // ---- Harmonics

  void FillHarmonicsPanel(YPanel& panel);
  void ShowHarmonics(int32_t count);
  void OnCountChange(const YOnNotifyParams& change);
  void OnGenerator(const YOnNotifyParams&);
  void OnRandomHarmonics(const YOnNotifyParams& click);

  // ---- Both

  void SetMode(YSignalGeneratorKind mode);
  void OnShapeMode(const YOnNotifyParams&);
  void OnHarmonicsMode(const YOnNotifyParams&);
  void OnConvert(const YOnNotifyParams& click);
  void ShowWindow(std::unique_ptr<YControl> window);
  /// Follows every change that the user has made.
  void OnGeneratorChange(const YOnNotifyParams&);

  const std::unique_ptr<YSignalGenerator> own_;
  YSignalGenerator& generator_;
  const Controls controls_;
  YPresetButtons presetButtons_;

  struct Mode {
    YButton* button;
    YPanel* panel;
  };
  std::array<Mode, 2> modes_;
  YButton* convertButton_;

  struct SettingControl {
    std::unique_ptr<YValueNumber<double>> value;
    YControl* control;
  };
  std::array<SettingControl, 4> settings_;

  YValueNumber<int32_t> count_;
  YControl* countControl_;
  YAxisRendererIntegers harmonicScale_;
  YAxisRendererPercents levelScale_;
  YBarGraph magnitudes_;
  YBarGraph phases_;

  std::unique_ptr<YMenu> menu_;
  /// The one that was opened last. The editor takes no input until it was closed.
  std::unique_ptr<YControl> window_;
};
