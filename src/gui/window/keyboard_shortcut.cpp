#include "gui/window/keyboard_shortcut.h"

#include "gui/window/control.h"

bool YOnKeyboardShortcut::Post(YControl& sender, const YSystemEvent& event, bool preview) {
  const uint8_t modifiers = event.modifiers & ~YModifierButtons;
  bool found = false;
  for (const std::unique_ptr<Entry>& entry : entries_) {
    if (entry->shortcut.Matches(event.keyCode, modifiers, preview))
      found |= entry->event.AddPending({{&sender}, entry->shortcut, event.position});
  }
  return found;
}

bool YOnKeyboardShortcut::HasShortcut(uint32_t keyCode, uint8_t modifiers, bool preview) const {
  for (const std::unique_ptr<Entry>& entry : entries_) {
    if (entry->shortcut.Matches(keyCode, modifiers, preview)) return true;
  }
  return false;
}
