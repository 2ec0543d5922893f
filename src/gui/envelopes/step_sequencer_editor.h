#pragma once

#include <array>
#include <memory>
#include <vector>

#include "gui/graphs/axis_renderer.h"
#include "gui/window/control.h"
#include "presets/preset_manager.h"
#include "values/number_value.h"

class YButton;
class YPresetButtons;
class YSignalGenerator;

/// A window in which the user draws up to 32 steps. Changes work at once and are posted as
/// `OnNotify`; "cancel" gives back what was there when the window was made.
class YStepSequencerEditor : public YControl, public YPresetBase {
 public:
  /// The steps of a generator, each with its own shape.
  YStepSequencerEditor(YControl* owner, const YString& name, YSignalGenerator& generator);
  /// Plain steps between two levels, which rise or fall from `base`.
  struct Levels {
    double minimum;
    double maximum;
    double base;
  };
  YStepSequencerEditor(YControl* owner, const YString& name, int32_t& count,
                       std::array<float, 32>& values, const Levels& levels);
  ~YStepSequencerEditor() override;

  /// Shows what others have changed in the steps.
  void Actualise() override;
  void StorePreset(YXMLItem& preset) override;
  bool LoadPreset(YXMLItem& preset) override;

 private:
  static constexpr int32_t kMostSteps = 32;
  /// All that the window edits. Only those of generators have types and a base.
  struct Steps {
    int32_t count = 0;
    std::array<float, kMostSteps> values{};
    std::array<int8_t, kMostSteps> types{};
    bool baseLowest = false;
  };
  void Store(const YStoreContext& context, Steps& steps) const;
  Steps Limit(Steps steps) const;
  Steps GetSteps() const;
  void SetSteps(const Steps& steps);
  /// The same for the user.
  void ChangeSteps(const Steps& steps);

  YStepSequencerEditor(YControl* owner, const YString& name, int32_t& count,
                       std::array<float, kMostSteps>& values, const Levels& levels,
                       YSignalGenerator* generator);
  void AddCount();
  void AddGraph();
  void AddTypes();
  void AddRandomButtons();

  void OnCountChange(const YOnNotifyParams&);
  void OnBaseButton(const YOnNotifyParams&);
  void OnTypeButton(const YOnClickParams& click);
  void OnRandomValues(const YOnNotifyParams&);
  void OnRandomShapes(const YOnNotifyParams&);
  void OnClosed(const YOnNotifyParams&);

  int32_t& stepCount_;
  std::array<float, kMostSteps>& stepValues_;
  const Levels levels_;
  YSignalGenerator* const generator_;  // null for plain steps
  Steps backup_;

  class Graph;
  const std::unique_ptr<Graph> graph_;
  YAxisRendererIntegers numbers_;
  YAxisRendererPercents percents_;

  YValueNumber<int32_t> count_{2, 2, kMostSteps};
  YControl* countControl_ = nullptr;
  YCaptionButton* baseButton_ = nullptr;
  std::vector<YButton*> typeButtons_;

  YPresetManagerT<YStepSequencerEditor> presets_{*this, "YStepSequence"};
  std::unique_ptr<YPresetButtons> presetButtons_;
};
