#include "platform/desktop/x11_keyboard.h"

// The library's header is C, and names a field with a word of C++.
#define explicit isExplicit
#include <xcb/xkb.h>
#undef explicit
#include <xkbcommon/xkbcommon-compose.h>
#include <xkbcommon/xkbcommon-x11.h>

#include <algorithm>
#include <cstdlib>

#include "platform/desktop/utf.h"
#include "platform/desktop/virtual_keys.h"

namespace plat {
namespace {

using namespace std::string_view_literals;

constexpr xcb_xkb_device_spec_t kCoreKeyboard = XCB_XKB_ID_USE_CORE_KBD;

// Where no layout is Latin, a letter goes by its place on an American keyboard.
constexpr std::string_view kPlaces = "QWERTYUIOP\0\0\0\0ASDFGHJKL\0\0\0\0\0ZXCVBNM"sv;
constexpr xkb_keycode_t kFirstPlace = 24;

const char* GetLocaleName() {
  for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
    const char* value = std::getenv(name);
    if (value && *value) return value;
  }
  return "C";
}

}  // namespace

X11Keyboard::X11Keyboard(X11Connection& connection)
    : x_(connection), context_(xkb_context_new(XKB_CONTEXT_NO_FLAGS)) {
  xkb_x11_setup_xkb_extension(x_, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                              XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, &firstEvent_,
                              nullptr);
  if (firstEvent_) {
    constexpr uint16_t kEvents =
        XCB_XKB_EVENT_TYPE_NEW_KEYBOARD_NOTIFY | XCB_XKB_EVENT_TYPE_MAP_NOTIFY;
    constexpr uint16_t kParts = XCB_XKB_MAP_PART_KEY_TYPES | XCB_XKB_MAP_PART_KEY_SYMS |
                                XCB_XKB_MAP_PART_MODIFIER_MAP | XCB_XKB_MAP_PART_VIRTUAL_MODS;
    xcb_xkb_select_events(x_, kCoreKeyboard, kEvents, 0, kEvents, kParts, kParts, nullptr);
    // A key that is held down shall repeat without being released in between.
    constexpr uint32_t kRepeat = XCB_XKB_PER_CLIENT_FLAG_DETECTABLE_AUTO_REPEAT;
    x_.Get<xcb_xkb_per_client_flags_reply>(
        xcb_xkb_per_client_flags(x_, kCoreKeyboard, kRepeat, kRepeat, 0, 0, 0));
  }
  Load();
  // Languages such as "en_DE.UTF-8" have no table of their own.
  for (const char* locale : {GetLocaleName(), "en_US.UTF-8"}) {
    if (compose_) break;
    auto* table = xkb_compose_table_new_from_locale(context_, locale, XKB_COMPOSE_COMPILE_NO_FLAGS);
    if (table) compose_ = xkb_compose_state_new(table, XKB_COMPOSE_STATE_NO_FLAGS);
    xkb_compose_table_unref(table);
  }
}

X11Keyboard::~X11Keyboard() {
  xkb_compose_state_unref(compose_);
  xkb_state_unref(state_);
  xkb_keymap_unref(keymap_);
  xkb_context_unref(context_);
}

void X11Keyboard::Load() {
  const int device = firstEvent_ ? xkb_x11_get_core_keyboard_device_id(x_) : -1;
  xkb_keymap* keymap =
      device < 0
          ? xkb_keymap_new_from_names(context_, nullptr, XKB_KEYMAP_COMPILE_NO_FLAGS)
          : xkb_x11_keymap_new_from_device(context_, x_, device, XKB_KEYMAP_COMPILE_NO_FLAGS);
  if (!keymap) return;
  xkb_state_unref(state_);
  xkb_keymap_unref(keymap_);
  keymap_ = keymap;
  state_ = xkb_state_new(keymap);
}

bool X11Keyboard::Handle(const xcb_generic_event_t& event) {
  if (!firstEvent_ || GetKind(event) != firstEvent_) return false;
  Load();
  return true;
}

void X11Keyboard::SetModifiers(const xcb_key_press_event_t& event) {
  // Events of hosts hold the state as well, so it needn't be followed.
  xkb_state_update_mask(state_, event.state & 0xFF, 0, 0, 0, 0, event.state >> 13 & 3);
}

int X11Keyboard::GetVirtualKey(const xcb_key_press_event_t& event) {
  if (!state_) return 0;
  SetModifiers(event);
  // The numeric pad depends on Num Lock; all other keys keep their number, whatever is held.
  const xkb_keycode_t key = event.detail;
  const xkb_keysym_t typed = xkb_state_key_get_one_sym(state_, key);
  if (typed >= 0xFF00 && plat::GetVirtualKey(typed)) return plat::GetVirtualKey(typed);
  // Where the layout has other letters than Latin ones, another layout of the user tells the key.
  // Digits may need Shift.
  const xkb_layout_index_t layouts = xkb_keymap_num_layouts_for_key(keymap_, key);
  const xkb_layout_index_t current = xkb_state_key_get_layout(state_, key);
  int signs[] = {0, 0};  // without and with Shift
  for (xkb_layout_index_t turn = 0; turn < layouts; ++turn) {
    for (xkb_level_index_t level = 0; level < 2; ++level) {
      const xkb_keysym_t* names = nullptr;
      const xkb_layout_index_t layout = (current + turn) % layouts;
      if (!xkb_keymap_key_get_syms_by_level(keymap_, key, layout, level, &names)) continue;
      const int candidate = plat::GetVirtualKey(*names);
      if (candidate >= '0' && candidate <= 'Z') return candidate;
      if (!signs[level]) signs[level] = candidate;
    }
  }
  if (signs[0]) return signs[0];
  // Some layouts have a sign above a letter that isn't Latin.
  const bool hasPlace = key >= kFirstPlace && key - kFirstPlace < kPlaces.size();
  const int letter = hasPlace ? kPlaces[key - kFirstPlace] : 0;
  return letter ? letter : signs[1];
}

xcb_keycode_t X11Keyboard::FindKey(uint32_t name) const {
  if (!keymap_) return 0;
  const xkb_keycode_t last = std::min<xkb_keycode_t>(xkb_keymap_max_keycode(keymap_), 255);
  for (xkb_keycode_t key = xkb_keymap_min_keycode(keymap_); key <= last; ++key) {
    const xkb_keysym_t* names = nullptr;
    if (xkb_keymap_key_get_syms_by_level(keymap_, key, 0, 0, &names) && *names == name) {
      return static_cast<xcb_keycode_t>(key);
    }
  }
  const int letter = plat::GetVirtualKey(name);
  const size_t place = letter ? kPlaces.find(static_cast<char>(letter)) : kPlaces.npos;
  return place == kPlaces.npos ? 0 : static_cast<xcb_keycode_t>(kFirstPlace + place);
}

std::u16string X11Keyboard::Type(const xcb_key_press_event_t& event) {
  constexpr size_t kLongest = 64;
  if (!state_) return {};
  SetModifiers(event);
  char text[kLongest] = {};
  if (compose_) {
    // Modifiers take no part in a sequence, and its last character stands until the next key.
    const xkb_keysym_t name = xkb_state_key_get_one_sym(state_, event.detail);
    const bool isTaken = xkb_compose_state_feed(compose_, name) == XKB_COMPOSE_FEED_ACCEPTED;
    switch (isTaken ? xkb_compose_state_get_status(compose_) : XKB_COMPOSE_NOTHING) {
      case XKB_COMPOSE_COMPOSING:
      case XKB_COMPOSE_CANCELLED:
        return {};
      case XKB_COMPOSE_COMPOSED:
        xkb_compose_state_get_utf8(compose_, text, sizeof text);
        return ToUtf16(text);
      case XKB_COMPOSE_NOTHING:
        break;
    }
  }
  // With Alt a key is a command.
  if (event.state & XCB_MOD_MASK_1) return {};
  constexpr char kDelete = 0x7F;
  xkb_state_key_get_utf8(state_, event.detail, text, sizeof text);
  return *text == kDelete ? std::u16string() : ToUtf16(text);
}

}  // namespace plat
