#pragma once

#include <memory>
#include <string>

#include "platform/desktop/x11_connection.h"

struct xkb_context;
struct xkb_keymap;
struct xkb_state;
struct xkb_compose_state;

namespace plat {

/// The user's keyboard: which virtual key a key is, and what it types.
class X11Keyboard {
 public:
  explicit X11Keyboard(X11Connection& connection);
  ~X11Keyboard();

  /// Whether the event was about a new layout.
  bool Handle(const xcb_generic_event_t& event);

  int GetVirtualKey(const xcb_key_press_event_t& event);
  /// The key with this name, such as `XKB_KEY_F1`; 0 when there is none.
  xcb_keycode_t FindKey(uint32_t name) const;
  /// Empty for keys that type nothing, and within a sequence that composes a character.
  std::u16string Type(const xcb_key_press_event_t& event);

 private:
  void Load();
  void SetModifiers(const xcb_key_press_event_t& event);

  X11Connection& x_;
  uint8_t firstEvent_ = 0;
  xkb_context* context_;
  xkb_keymap* keymap_ = nullptr;
  xkb_state* state_ = nullptr;
  xkb_compose_state* compose_ = nullptr;
};

}  // namespace plat
