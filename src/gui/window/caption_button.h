#pragma once

#include <memory>
#include <utility>

#include "core/event.h"
#include "core/object_slot.h"
#include "gui/draw/geometry.h"
#include "text/string.h"
#include "values/variable_ref.h"

class YContentDataRef;

/// A button that a control wants in its caption, such as "mute" in that of a band. It isn't a
/// control itself: the style shows it as one, and may make that one anew as often as it likes. Its
/// owner listens here:
///
///   auto& mute = panel.AddOwnedObject(std::make_unique<YCaptionButton>("mute", content, muted));
///   mute.OnClick.AddHandler<&Panel::OnMute>(*this);
class YCaptionButton : public YEventTarget {
 public:
  YCaptionButton(YString name, const YContentDataRef& shown);
  /// A switch. Each click turns `state`, which lives as long as the button. Others may turn it,
  /// too, and have the control painted.
  YCaptionButton(YString name, const YContentDataRef& shown, bool& state);
  YCaptionButton(YString name, const YContentDataRef& shown, YShared<bool>& state);
  ~YCaptionButton() override;

  bool IsSwitched() const { return state_.Get(); }
  void SetSwitched(bool on) { state_.Set(on); }
  const YVariableRef<bool>& GetState() const { return state_; }
  /// What the button on the screen reports: the state that it shows now.
  void Click(bool on);

  /// Names the state in the saved state of the control.
  const YString identifier;
  const std::unique_ptr<YContentDataRef> content;
  /// Shown while it is switched on, if there is one.
  std::unique_ptr<YContentDataRef> switchedContent;
  YString help;
  YPoint minClientSize;

  bool visible : 1 = true;
  bool enabled : 1 = true;
  bool switchable : 1 = false;
  bool spaceBefore : 1 = false;

  YObjectSlots<8> slots;
  YEvent<YOnItemParams<YCaptionButton*>> OnClick;

 private:
  bool ownState_ = false;
  YVariableRef<bool> state_ = &ownState_;
};
