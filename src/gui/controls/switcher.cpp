/*
 * Implements two compact controls for one value: one that steps through choices with arrow
 * buttons, and one that is dragged or clicked like a field. Both leave the value itself, the menu
 * and the text editing to YControlValue and only decide which input starts what. Events they do
 * not take go on to the base class. In the second control a press may start a relative drag, and
 * the release looks at relativeDrag_ to tell a finished drag from a click.
 */
#include "gui/controls/switcher.h"

#include <utility>

#include "gui/controls/help_text.h"
#include "gui/controls/repeater_button.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

// ---- Switcher

YSwitcher::YSwitcher(YControl* parentControl, const YString& name, YEditedValue value)
    : YControlValue(parentControl, name, std::move(value)) {
  controlType = YControlType::Switcher;
  layoutRatioY = 0;
  textPlace_ = YTextLeft;
  Actualise();
  const auto addButton = [&](const YString& buttonName, YStdIcon icon, auto handler) {
    YContentDataRef arrow = YContentDataRef::FromStdIcon(icon);
    // The content is made unique first, so that the border is changed for this arrow alone.
    arrow.MakeUnique().borderX = 1;
    auto& button = AddChild<YRepeaterButton>(buttonName, arrow);
    button.controlType = YControlType::NoBackground;
    button.useParentHelp = true;
    button.tabStop = false;
    button.OnClick.AddHandlerEntry(handler);
    AddLayout<YLayoutRight>().AddControl(button);
  };
  addButton("Up", YStdIcon::Right,
            YHandlerEntry<YOnClickParams>::To<&YSwitcher::OnUpButton>(*this));
  addButton("Down", YStdIcon::Left,
            YHandlerEntry<YOnClickParams>::To<&YSwitcher::OnDownButton>(*this));
  // Has to follow both addButton calls, because it walks the layouts they add. The class is named
  // since a constructor does not reach overrides in derived classes anyway.
  YSwitcher::AdoptStyleSizes();
  ApplyStyleDefaultSize();
}

/// The arrows stand side by side without the usual distance.
void YSwitcher::AdoptStyleSizes() {
  // The base goes first, so that the spaces set below are the ones that remain. With a standard
  // distance of 4 each layout gets -4.
  YControlValue::AdoptStyleSizes();
  for (const auto& place : layouts) place->space = -GetStyle().GetStdSize(YStdSize::LayoutSpace);
}

void YSwitcher::StepWithinRange(int32_t count) {
  // The arrow buttons and the up and down keys meet here with 1 or -1. Edit receives the step as a
  // function, so the change happens inside the edit and not before it.
  Edit([&] { return GetValue()->Step(count, 0); });
}

bool YSwitcher::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  switch (event.kind) {
    case YSystemEvent::LeftButtonUp:
      // A release outside the inner area, or on a value without choices, is left to the base
      // class.
      if (!HasValueChoices() || !innerRect.Contains(ToLocal(event.position))) break;
      ShowValueMenu();
      return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp: {
      const bool down = event.kind == YSystemEvent::KeyDown;
      if (event.keyCode == YKeyEnter && HasValueChoices()) {
        // Only the press acts, but the release is taken as well, so that the base class never sees
        // half of a key stroke. The arrow keys below do the same.
        if (down) ShowValueMenu();
        return true;
      }
      if (event.keyCode != YKeyUp && event.keyCode != YKeyDown) break;
      if (down) StepWithinRange(event.keyCode == YKeyUp ? 1 : -1);
      return true;
    }
    default:
      break;
  }
  return YControlValue::HandleEvent(event);
}

YStdCursor YSwitcher::GetPointerShape(YPoint point, YCursor*& cursor) const {
  return HasValueChoices() ? YStdCursor::Link : YControlValue::GetPointerShape(point, cursor);
}

void YSwitcher::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Left mouse button</control> shows a menu with list of all possible values. This "
      "function might be unavailable in certain cases when the number of possible values is too "
      "high.",
      "<control>Up</control> and <control>down</control> arrow keys, <control>buttons</control> in "
      "the control and <control>mouse-wheel</control> increase or decrease the value."};
  YControlValue::GetHelpDescription(item);
  YWriteHelp({"Switcher",
              "Switcher is an alternative to tracker or knob controls, but it has only a limited "
              "set of values.",
              kLines},
             item);
}

// ---- Value button

YValueButton::YValueButton(YControl* parentControl, const YString& name, YEditedValue value)
    : YControlValue(parentControl, name, std::move(value)),
      menuOnClick_(HasValueChoices() && GetValue()->GetCount() < 20) {
  controlType = YControlType::Edit;
  showsInputState = true;
  barAlpha = 50;
  layoutRatioY = 0;
  ApplyStyleDefaultSize();
}

bool YValueButton::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      // When a click is meant for the menu or for text, no drag may start, or the release would
      // merely end it.
      if (!menuOnClick_ && !WantsTextEdit(event.modifiers)) BeginRelativeDrag(event.position);
      return true;
    case YSystemEvent::MiddleButtonDown:
      BeginRelativeDrag(event.position);
      return true;
    case YSystemEvent::RightButtonDown:
      ResetToDefault();
      return true;
    case YSystemEvent::LeftButtonUp:
      // Ends a drag and does nothing else. Where a plain press starts a drag, this is also the way
      // a simple click ends.
      if (std::exchange(relativeDrag_, false)) return true;
      // The menu is tested before the text, so with a menu the modifier for text editing has no
      // effect on a click; the double click still edits text.
      if (menuOnClick_) {
        ShowValueMenu();
      } else if (WantsTextEdit(event.modifiers)) {
        EditValueAsText();
      }
      return true;
    case YSystemEvent::MiddleButtonUp:
      relativeDrag_ = false;
      return true;
    case YSystemEvent::LeftDoubleClick:
      if (!textEditAllowed) break;
      EditValueAsText();
      return true;
    default:
      // Mouse moves and the wheel have no case of their own and pass through here to the base
      // class.
      if (HandleValueKey(event)) return true;
  }
  return YControlValue::HandleEvent(event);
}

YStdCursor YValueButton::GetPointerShape(YPoint, YCursor*&) const {
  if (relativeDrag_) return YStdCursor::Hollow;
  // The condition covers both tests: a link where a click opens something, otherwise the arrows
  // for a vertical drag.
  return menuOnClick_ || WantsTextEdit() ? YStdCursor::Link : YStdCursor::ArrowUpDown;
}

void YValueButton::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      kDialHelpLines[0], kDialHelpLines[1], kDialHelpLines[2], kDialHelpLines[3],
      "<control>Shift + left mouse button</control> or <control>double-click using left mouse "
      "button</control> lets you edit the value as text."};
  YControlValue::GetHelpDescription(item);
  YWriteHelp({"Value button",
              "Value button is an alternative to the tracker and its main advantage is that it is "
              "very small. In some cases the button simply serves as a clickable item and a menu "
              "is shown when clicked. However mouse wheel and other controls still do work.",
              kLines},
             item);
}
