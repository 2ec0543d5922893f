#pragma once

#include <memory>

#include "core/event.h"
#include "demo/effect.h"

class YControl;
class YTabSet;
struct YOnMenuParams;

/// What the demonstration effect adds to its editor: the editors of its generator and its envelope,
/// and the way to windows that the editor of the product doesn't need. `panel.xml` describes the
/// rest of it.
class YDemoPanel : public YEventTarget {
 public:
  YDemoPanel(YDemoEffect& effect, YControl& area);
  ~YDemoPanel() override;

 private:
  void OnLevelsChange(const YOnNotifyParams&);
  void OnEditLevels(const YOnNotifyParams&);
  void OnEditDefinition(const YOnNotifyParams&);
  void OnPageChange(const YOnNotifyParams&);
  void OnMenu(const YOnMenuParams& choice);

  YDemoEffect& effect_;
  YControl& area_;
  YTabSet* tabs_;
  YControl* pages_;
  std::unique_ptr<YControl> window_;
};
