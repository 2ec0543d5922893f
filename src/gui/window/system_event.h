#pragma once

#include <cstdint>

#include "core/event.h"
#include "gui/draw/geometry.h"

class YControl;

/// What is held while an event happens.
enum YModifier : uint8_t {
  YModifierLeftButton = 1,
  YModifierMiddleButton = 2,
  YModifierRightButton = 4,
  YModifierCtrl = 16,
  YModifierAlt = 32,
  YModifierShift = 64,
  YModifierButtons = YModifierLeftButton | YModifierMiddleButton | YModifierRightButton,
};

/// The keys that controls ask for. Letters and digits carry their ASCII code, the letters that of
/// the capital; hosts send the same codes.
enum YKey : uint32_t {
  YKeyBackspace = 8,
  YKeyTab = 9,
  YKeyEnter = 13,
  YKeyEscape = 27,
  YKeySpace = 32,
  YKeyPageUp = 33,
  YKeyPageDown = 34,
  YKeyEnd = 35,
  YKeyHome = 36,
  YKeyLeft = 37,
  YKeyUp = 38,
  YKeyRight = 39,
  YKeyDown = 40,
  YKeyInsert = 45,
  YKeyDelete = 46,
  YKeyF1 = 112,
};

/// What happened to a window: the one record in which input, and what follows from it, travels
/// through the controls. `YControl::DispatchEvent` says which control gets to see it.
struct YSystemEvent {
  enum Kind : uint32_t {
    // Routed by position. A double click that nobody wants is repeated as a press.
    LeftButtonDown,
    RightButtonDown,
    MiddleButtonDown,
    LeftButtonUp,
    RightButtonUp,
    MiddleButtonUp,
    LeftDoubleClick,
    RightDoubleClick,
    MiddleDoubleClick,
    MouseMove,
    MouseWheel,
    MouseEnter,
    MouseLeave,
    // Routed to the focused control. A character follows the press of its key.
    KeyDown,
    KeyUp,
    Character,
    // Told to one control alone.
    FocusGot,
    FocusLost,
    WindowFocus,
    CollapsedChanged,
    Hidden,
    MenuResult,
  };

  Kind kind = MouseMove;
  /// The pointer, counted from the window's top left corner. `YControl::ToLocal` converts.
  YPoint position = {};
  /// Of the mouse, counted on the screen: unlike the one above it holds when the window moves.
  YPoint onScreen = {};
  uint8_t modifiers = 0;  // bits of `YModifier`

  uint32_t keyCode = 0;  // of `KeyDown` and `KeyUp`, such as `YKeyTab`
  char16_t character = 0;
  int32_t wheelDelta = 0;  // 120 for each notch, above 0 away from the user

  /// `WindowFocus`: whether the window got the focus. When it lost it, `other` is the window of
  /// ours that gets it.
  bool gained = false;
  /// `MenuResult`: the menu, and which entry was chosen.
  YControl* other = nullptr;
  int32_t result = 0;

  bool IsMouse() const { return kind <= MouseLeave; }
  bool IsKey() const { return kind >= KeyDown && kind <= Character; }
  bool IsPress() const { return kind <= MiddleButtonDown; }
};

/// What the click events of a control tell.
struct YOnClickParams : YOnNotifyParams {
  YPoint position = {};  // counted from the window's top left corner
};
