#pragma once

#include <memory>

#include "core/event.h"
#include "demo/effect.h"

class YControl;

/// What the demonstration effect adds to its editor: the editors of its generator and its envelope,
/// and the way to windows that the editor of the product doesn't need.
class YDemoPanel : public YEventTarget {
 public:
  YDemoPanel(YDemoEffect& effect, YControl& area);
  ~YDemoPanel() override;

 private:
  void OnLevelsChange(const YOnNotifyParams&);
  void OnEditLevels(const YOnNotifyParams&);

  YDemoEffect& effect_;
  YControl& area_;
  std::unique_ptr<YControl> window_;
};
