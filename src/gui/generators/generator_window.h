#pragma once

#include <functional>
#include <vector>

#include "dsp/signalgenerator/signal_generator.h"
#include "gui/generators/sample_loader.h"
#include "gui/window/control.h"

class YControlValue;
class YPanel;

/// Base of the windows for single settings of a signal generator. The sound and the host use the
/// generator meanwhile, so each control has a value of its own, which is written alone and under
/// the generator's lock.
class YGeneratorWindow : public YWindow {
 public:
  /// Shows what others have changed in the generator.
  void Actualise() override;

 protected:
  /// The size is that of the first time. A small screen gives less, and the graphs shrink.
  YGeneratorWindow(const YString& name, const YString& title, YPoint size,
                   YSignalGenerator& generator);

  YPanel& AddPanel(const YString& name, const YString& title, const YString& text);

  /// Lets a control with a `YValueNumber<double>` edit one of the generator's fields, which the
  /// next `Actualise` shows. `announce` posts what the host's parameters listen to.
  void Bind(YControlValue& control, double& field, std::function<void()> announce);

  /// The user has changed something, which the generator holds by now.
  virtual void Apply();
  void OnChange(const YOnNotifyParams&) { Apply(); }

  YSignalGenerator& generator_;
  YSampleLoader sampleLoader_{*this};

 private:
  void OnSettingChange(const YOnNotifyParams& change);

  struct Bound {
    YControlValue& control;
    double& field;
    std::function<void()> announce;
  };
  std::vector<Bound> bound_;
};
