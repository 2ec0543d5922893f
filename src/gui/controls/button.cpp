#include "gui/controls/button.h"

#include <utility>

#include "gui/draw/drawer.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"

YButton::YButton(YControl* parentControl, const YString& name, const YContentDataRef& content,
                 const YHandlerEntry<YOnClickParams>& handler)
    : YControlContent(parentControl, name, content) {
  controlType = YControlType::Button;
  showsInputState = true;
  OnContentChanged(content_);
  OnClick.AddHandlerEntry(handler);
  ApplyStyleDefaultSize();
}

void YButton::OnContentChanged(YContentDataRef& content) {
  if (content) content.MakeUnique().alignment = YAlignCenter;
}

YContentDataRef YButton::GetContent() const {
  const YSharedControlLock lock(*this);
  return switchedContent_ && IsSwitched() ? switchedContent_ : content_;
}

void YButton::SetSwitchedContent(const YContentDataRef& content) {
  const YControlLock lock(*this);
  switchedContent_ = content;
  OnContentChanged(switchedContent_);
  Invalidate();
}

bool YButton::IsSwitched() const {
  const YSharedControlLock lock(*this);
  return switched_.Get();
}

void YButton::SetSwitched(bool on) {
  SetSwitchedVariable(on);
}

void YButton::SetSwitchedVariable(const YVariableRef<bool>& variable) {
  const YControlLock lock(*this);
  if (switched_.Follow(variable)) Invalidate();
}

// ---- Clicks

void YButton::Click(YPoint point) {
  if (switchable) {
    SetSwitched(!IsSwitched());
    PostNotify();
  }
  YOnClickParams parameters;
  parameters.sender = this;
  parameters.position = point;
  OnClick.AddPending(parameters);
  if (modalValue != YModalValue::None) rootWindow->EndWindow(modalValue);
}

void YButton::OnMouseRelease(YPoint point) {
  if (IsEffectivelyEnabled() && ContainsPoint(point)) Click(point);
}

bool YButton::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      pressedByMouse_ = true;
      Invalidate();
      OnMousePress(event.position);
      return true;
    case YSystemEvent::LeftButtonUp:
      pressedByMouse_ = false;
      Invalidate();
      OnMouseRelease(event.position);
      return true;
    case YSystemEvent::MouseLeave:
      ForgetPress(pressedByMouse_);
      break;
    case YSystemEvent::FocusLost:
      ForgetPress(pressedByEnter_);
      break;
    default:
      if (HandleEnter(event)) return true;
  }
  return YControlContent::HandleEvent(event);
}

/// The release goes elsewhere, as when another window opens meanwhile.
void YButton::ForgetPress(bool& pressed) {
  if (std::exchange(pressed, false)) Invalidate();
}

/// Only a press that came here makes a click: a menu entry that is chosen with Enter opens a
/// question, and letting go of the key must not answer it.
bool YButton::HandleEnter(const YSystemEvent& event) {
  if (!event.IsKey() || event.keyCode != YKeyEnter || !IsEffectivelyEnabled()) return false;
  if (event.kind == YSystemEvent::KeyDown) {
    if (pressedByEnter_) return true;  // a key that is held repeats its press
    pressedByEnter_ = true;
    Invalidate();
    OnKeyPress(event.position);
    return true;
  }
  if (event.kind != YSystemEvent::KeyUp || !pressedByEnter_) return false;
  pressedByEnter_ = false;
  Invalidate();
  OnKeyRelease(event.position);
  return true;
}

/// The default button of a window has the Enter key that nobody else wants.
bool YButton::OnWindowEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  if (event.kind == YSystemEvent::WindowFocus) ForgetPress(pressedByEnter_);
  if (IsVisibleOnScreen() && HandleEnter(event)) return true;
  return YControlContent::OnWindowEvent(event);
}

YStdCursor YButton::GetPointerShape(YPoint, YCursor*&) const {
  return YStdCursor::Link;
}

// ---- Look

uint8_t YButton::GetDrawState() const {
  const auto state = static_cast<uint8_t>(YControlContent::GetDrawState() & ~YDrawClicked);
  return IsDown() ? state | YDrawClicked : state;
}

void YButton::DrawFrame(YDrawer& drawer) {
  if (controlType != YControlType::NoBackground) return YControlContent::DrawFrame(drawer);
  const uint8_t state = GetDrawState();
  YColor color = drawer.GetStdColor(highlightColor);
  if (state & YDrawClicked) {
    color = color.Inverted().Weakened(230);
  } else if (state & YDrawHighlighted) {
    color = color.Weakened(30);
  } else {
    return;
  }
  drawer.FillRectangle(YRect::OfSize(GetEffectiveSize()),
                       color.Weakened(static_cast<uint8_t>(drawer.GetStateAlpha())),
                       YColorOp::AlphaBlend);
}

// ---- Properties and state

void YButton::LoadProperties(const YXMLItem& element) {
  YControlContent::LoadProperties(element);
  const auto read = [&](const char* name, auto apply) {
    if (const YString* text = element.FindAttribute(YString::FromLiteral(name))) apply(*text);
  };
  const auto toInt = [](const YString& text) { return static_cast<int32_t>(text.ToInteger()); };
  read("switchable", [&](const YString& text) { switchable = toInt(text) != 0; });
  read("unswitchable", [&](const YString& text) { unswitchable = toInt(text) != 0; });
  read("switched", [&](const YString& text) { SetSwitched(toInt(text) != 0); });
  read("switchedvalue", [&](const YString& text) { switchedValue = toInt(text); });
  read("unswitchedvalue", [&](const YString& text) { unswitchedValue = toInt(text); });
  read("modalvalue",
       [&](const YString& text) { modalValue = YParseIdentifier<YModalValue>(text); });
  read("showbackground", [&](const YString& text) { SetButtonLook(toInt(text) != 0); });
}

bool YButton::SaveState(YXMLItem& item) {
  const bool saved = YControlContent::SaveState(item);
  if (!switchable) return saved;
  item.SetAttributeInt("switched", IsSwitched());
  return true;
}

void YButton::RestoreState(const YXMLItem& item) {
  YControlContent::RestoreState(item);
  if (!switchable) return;
  if (const YString* text = item.FindAttribute("switched")) SetSwitched(text->ToInteger() != 0);
}
