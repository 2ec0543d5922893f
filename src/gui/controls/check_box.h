#pragma once

#include <vector>

#include "gui/window/content_controls.h"
#include "gui/window/control_faces.h"
#include "values/variable_ref.h"

class YCheckBox;

/// Check boxes of which one is on: radio buttons. It lives as long as they do.
class YCheckBoxGroup {
 public:
  void Add(YCheckBox& box);
  /// Null while none is on.
  YCheckBox* GetChecked() const { return checked_; }

 private:
  friend class YCheckBox;
  void Check(YCheckBox& box);

  std::vector<YCheckBox*> boxes_;
  YCheckBox* checked_ = nullptr;
};

/// A box that is ticked or not, with a content beside it. With `threeState` it may also be grayed:
/// neither, or partly. It changes when it is pressed, and tells by `OnNotify`.
class YCheckBox : public YControlContent, public YCheckBoxFace {
 public:
  /// The state in a variable of the owner's.
  using State = YVariableRef<int8_t>;
  YCheckBox(YControl* parent, const YString& name, const YContentDataRef& content,
            const State& state = {});

  YCheckBoxState GetState() const;
  void SetState(YCheckBoxState state);
  /// The same for boxes with two states.
  bool IsOn() const { return GetState() != YCheckBoxState::Off; }
  void SetOn(bool on) { SetState(on ? YCheckBoxState::On : YCheckBoxState::Off); }
  void SetStateVariable(const State& state);
  /// As a click does.
  void Toggle();

  bool threeState = false;
  /// Taken when no state was stored.
  YCheckBoxState defaultState;

  YCheckBoxState GetShownState() const override { return GetState(); }
  bool IsRadioButton() const override { return group_ != nullptr; }

  void LoadProperties(const YXMLItem& element) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint, YCursor*&) const override { return YStdCursor::Link; }
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  friend class YCheckBoxGroup;

  State state_;
  YCheckBoxGroup* group_ = nullptr;
};

/// A check box with a title above its description.
class YCheckBoxWithInfo : public YCheckBox {
 public:
  YCheckBoxWithInfo(YControl* parent, const YString& name, const YString& title,
                    const YString& description, const State& state = {});
};
