#pragma once

#include <concepts>
#include <memory>
#include <utility>

#include "gui/window/content_controls.h"
#include "gui/window/control_faces.h"
#include "gui/window/window_state.h"
#include "values/value.h"

class YEditTextDialog;
class YValueMenu;
struct YOnStringParams;

/// The typed value that a control shows: one of somebody who outlives it, or its own.
class YEditedValue {
 public:
  YEditedValue() = default;
  YEditedValue(YValue& value) : value_(&value) {}
  template <std::derived_from<YValue> Value>
  YEditedValue(std::unique_ptr<Value> value) : owned_(std::move(value)), value_(owned_.get()) {}

  explicit operator bool() const { return value_ != nullptr; }
  YValue* operator->() const { return value_; }
  YValue& operator*() const { return *value_; }
  bool IsOwned() const { return owned_ != nullptr; }

 private:
  std::unique_ptr<YValue> owned_;
  YValue* value_ = nullptr;
};

/// Base of the controls that show and edit a typed value: trackers, knobs, rotators, switchers and
/// value buttons.
///
///   auto& gain = AddChild<YTracker>("gain", parameters.gain);
///   gain.OnNotify.AddHandler<&Editor::OnGainChanged>(*this);
///
/// Whatever the user does, the value changes through `Edit`: the text follows, and those who listen
/// to `OnNotify` hear of it. When the value was changed elsewhere, `Actualise` shows that.
class YControlValue : public YControlContent, public YValueFace {
 public:
  /// With a maximum the control shows a range between two values.
  YControlValue(YControl* parent, const YString& name, YEditedValue value = {},
                YEditedValue maximum = {});
  ~YControlValue() override;

  YValue* GetValue() const { return value_ ? &*value_ : nullptr; }
  YValue* GetMaximum() const { return maximum_ ? &*maximum_ : nullptr; }

  // ---- What input does. `upper` means the upper end of a range.

  void StepValue(int32_t count, bool upper = false);
  void SetRelativeValue(double position, bool upper = false);
  /// Steps through the choices of the value, and from either end on to the other.
  void StepChoice(int32_t count);
  void ResetToDefault();
  /// Lets the user type the value. The window stays open beside the control.
  void EditValueAsText(bool upper = false);
  bool HasValueChoices() const;
  void ShowValueMenu();

  bool valueMenuAllowed = true;
  bool textEditAllowed = true;
  /// How strongly the part of the value is shown behind its text; 0 doesn't show it.
  uint8_t barAlpha = 0;

  void LoadProperties(const YXMLItem& element) override;
  /// The wheel and a relative drag step the value.
  bool HandleEvent(const YSystemEvent& event) override;
  void ApplyLayout() override;
  void Actualise() override;
  YPoint GetContentSize() override;
  void PaintContent(YDrawer& drawer) override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;
  bool HasOwnHelp() const override { return true; }
  uint8_t GetStretchFlags() const override { return StretchX; }
  Span GetShownSpan() const override;

 protected:
  /// Changes the value by a function that tells whether it did.
  template <class Change>
  void Edit(Change change) {
    const YControlLock lock(*this);
    if (!value_ || !change()) return;
    Actualise();
    PostNotify();
  }

  /// The keys that all of these controls have: Home, End and the arrows.
  bool HandleValueKey(const YSystemEvent& event, bool upper = false);

  // A drag that holds the pointer: only the way counts, so it never meets the edge of the screen.
  void BeginRelativeDrag(YPoint windowPoint);
  /// Answers how far the pointer went up since the last time, and puts it back.
  int32_t FollowRelativeDrag(const YSystemEvent& move);
  bool relativeDrag_ = false;

  uint8_t textPlace_ = YTextCenter;  // of the text in the control

  /// For Escape and Backspace during a drag, which put back what the control showed before it.
  void SavePositions() { saved_ = GetShownSpan(); }
  void RestorePositions();

  /// Whether the user holds Shift to type the value.
  bool WantsTextEdit(uint8_t modifiers) const;
  /// The same for the pointer, which is asked for at any time.
  bool WantsTextEdit() const;

 private:
  YEditedValue& Get(bool upper) { return upper ? maximum_ : value_; }
  void OnTextEntered(const YOnStringParams& parameters);
  void OnMaximumTextEntered(const YOnStringParams& parameters);

  YEditedValue value_;
  YEditedValue maximum_;
  YPoint dragOrigin_;
  Span saved_;
  std::unique_ptr<YValueMenu> menu_;
  std::unique_ptr<YEditTextDialog> dialog_;
};

/// What the help says on controls that are dragged up and down. Trackers share all but the first.
constexpr const char* kDialHelpLines[] = {
    "<control>Drag up or down using left mouse button</control> to change the value.",
    "<control>Right mouse button</control> selects default value.",
    ("<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
     "<control>middle mouse button</control> or using <control>left mouse button while holding "
     "Ctrl</control> modifies the value more accurately."),
    ("<control>Home key</control> configures minimal possible value, conversely <control>end "
     "key</control> sets the maximal one."),
    "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.",
    "<control>Shift + left mouse button</control> lets you edit the value as text."};
