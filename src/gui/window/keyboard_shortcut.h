#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/event.h"
#include "gui/draw/geometry.h"
#include "gui/window/system_event.h"

/// A key that a control wants although another one has the focus.
struct YKeyboardShortcut {
  uint32_t keyCode = 0;
  uint8_t modifiers = 0;             // bits of `YModifier` that must be held
  bool allowsMoreModifiers = false;  // others may be held, too
  bool preview = false;              // taken before the focused control sees the key, not after
  // Both are told to the handler.
  uint32_t command = 0;
  uint64_t data = 0;

  bool Matches(uint32_t key, uint8_t held, bool early) const {
    return early == preview && key == keyCode &&
           (allowsMoreModifiers ? (held & modifiers) == modifiers : held == modifiers);
  }
};

struct YOnKeyboardShortcutParams : YOnNotifyParams {
  YKeyboardShortcut shortcut;
  YPoint position = {};  // of the pointer, counted from the window's top left corner
};

/// The shortcuts of a control:
///
///   OnKeyboardShortcut.AddHandler<&Editor::OnUndo>(*this, {.keyCode = 'Z', .modifiers = Ctrl});
class YOnKeyboardShortcut {
 public:
  template <auto Function, class Target>
  void AddHandler(Target& target, const YKeyboardShortcut& shortcut) {
    entries_.push_back(std::make_unique<Entry>(shortcut));
    entries_.back()->event.template AddHandler<Function>(target);
  }

  /// Posts the matching shortcuts for a pressed key, so that their handlers run once it was
  /// dispatched. Returns whether there was one. Mouse buttons that are held don't count.
  bool Post(YControl& sender, const YSystemEvent& event, bool preview);
  /// Whether a released key belongs to a shortcut.
  bool HasShortcut(uint32_t keyCode, uint8_t modifiers, bool preview = false) const;

 private:
  struct Entry {
    explicit Entry(const YKeyboardShortcut& wanted) : shortcut(wanted) {}
    YKeyboardShortcut shortcut;
    YEvent<YOnKeyboardShortcutParams> event;
  };
  std::vector<std::unique_ptr<Entry>> entries_;
};
