#pragma once

#include <memory>
#include <vector>

#include "gui/window/panels.h"
#include "plugin/effect.h"

struct YParameterDescription;

/// Shows the parameters of any effect, without a line of the effect's own: a control for each, with
/// its label, in framed groups and grids. What that looks like says the effect in its descriptions,
/// and the editor mode chooses between sliders, knobs and buttons. The effect may build controls of
/// its own beside them.
///
/// The controls edit the descriptions themselves. When something else has changed those, the
/// `Update` operations show it.
class YPluginParameters : public YPanel {
 public:
  /// With `scrolls`, parameters that don't find room scroll, unless the effect has other wishes.
  YPluginParameters(YControl* parent, const YString& name, bool framed, bool scrolls = false);
  ~YPluginParameters() override;

  /// Shows the parameters of an effect, which must outlive the panel or the next call; null for
  /// none. `advanced` chooses those for the window "Advanced settings".
  void CreateControls(YPlugin* newEffect, bool advanced = false);
  /// Removes them again. Returns whether the focus was among them.
  bool DestroyControls();

  /// The control of a parameter, or the panel of a group; null when it isn't shown.
  YControl* FindControl(int32_t index) const;
  void UpdateParameterControl(int32_t index);
  void UpdateAllControls();

  /// The user has changed a parameter, which the effect knows by now.
  YCallback<YOnItemParams<int32_t>> OnPluginParameterChange;
  /// Comes about twenty times a second while the editor can be seen: for meters and the like.
  YCallback<YOnNotifyParams> OnTick;

  /// For those who show several effects below each other.
  bool collapsableGroups = false;
  bool noUserArea = false;

 private:
  class Builder;
  struct Entry;

  bool ReplaceControls(YPlugin* newEffect, bool advanced);
  void ReportChange(Entry& entry);
  void OnAdvancedButton(const YOnClickParams&);

  const bool scrolls_;
  YPlugin* effect_ = nullptr;
  bool isAdvanced_ = false;
  YControl* content_ = this;  // holds all that is built
  YControl* standardArea_ = nullptr;
  YPluginEditorRecord areas_;
  std::vector<std::unique_ptr<Entry>> entries_;  // by the parameter's index; null for hidden ones
  /// The window "Advanced settings", which belongs to the main panel.
  std::unique_ptr<YPluginParameters> advanced_;
  YPluginParameters* main_ = nullptr;
};
