#pragma once

#include "core/event.h"
#include "demo/effect.h"

class YControl;

/// What the demonstration effect adds to its editor: the editors of its generator and its envelope.
class YDemoPanel : public YEventTarget {
 public:
  YDemoPanel(YDemoEffect& effect, YControl& area);

 private:
  void OnLevelsChange(const YOnNotifyParams&);

  YDemoEffect& effect_;
};
