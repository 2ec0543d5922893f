#pragma once

#include "gui/window/content_controls.h"
#include "values/variable_ref.h"

/// A push button. It shows its content in the middle and reports each click.
///
///   AddChild<YButton>("save", YContentDataRef::FromText("Save"),
///                     YHandlerEntry<YOnClickParams>::To<&Dialog::OnSave>(*this));
///
/// A switchable one stays down until the next click. One with a modal value closes its window.
class YButton : public YControlContent {
 public:
  YButton(YControl* parent, const YString& name, const YContentDataRef& content,
          const YHandlerEntry<YOnClickParams>& handler = {});

  bool IsSwitched() const;
  void SetSwitched(bool on);
  /// Keeps the switched state in a variable of the owner's.
  void SetSwitchedVariable(const YVariableRef<bool>& variable);
  /// Shown while it is switched.
  void SetSwitchedContent(const YContentDataRef& content);
  /// Drawn pressed: switched, or under the mouse button or the Enter key.
  bool IsDown() const { return IsSwitched() || pressedByMouse_ || pressedByEnter_; }

  /// Posted with the point of the click.
  YEvent<YOnClickParams> OnClick;

  bool switchable = false;
  /// Properties of window definitions for whoever owns the button, which itself needs none of them.
  bool unswitchable = false;
  int32_t switchedValue = 0;
  int32_t unswitchedValue = -1;
  YModalValue modalValue = YModalValue::None;
  /// Of a button without a look of its own, under the mouse.
  YStdColor highlightColor = YStdColor::Shape;

  /// What a press and a release do; the points are those of the window.
  virtual void Click(YPoint point);
  virtual void OnMousePress(YPoint) {}
  virtual void OnMouseRelease(YPoint point);
  virtual void OnKeyPress(YPoint) {}
  virtual void OnKeyRelease(YPoint point) { Click(point); }

  void LoadProperties(const YXMLItem& element) override;
  uint8_t GetDrawState() const override;
  void DrawFrame(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;
  bool OnWindowEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;
  YContentDataRef GetContent() const override;

 protected:
  void OnContentChanged(YContentDataRef& content) override;
  bool IsHeld() const { return pressedByMouse_ || pressedByEnter_; }
  /// By the mouse and the Enter key.
  bool IsHeldTwice() const { return pressedByMouse_ && pressedByEnter_; }

 private:
  bool HandleEnter(const YSystemEvent& event);
  void ForgetPress(bool& pressed);

  YContentDataRef switchedContent_;
  YVariableRef<bool> switched_;
  bool pressedByMouse_ = false;
  bool pressedByEnter_ = false;
};
