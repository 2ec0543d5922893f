#include "platform/desktop/x11_desktop.h"

#include <xcb/randr.h>
#include <xcb/render.h>
#include <xkbcommon/xkbcommon-keysyms.h>

#include <algorithm>
#include <array>
#include <cstdio>
#include <utility>

#include "platform/desktop/utf.h"
#include "platform/desktop/virtual_keys.h"
#include "platform/desktop/x11_window.h"
#include "platform/process.h"

namespace plat {
namespace {

constexpr int kWheelNotch = 120;
// Another program may have the mouse for a moment, the window manager for one.
constexpr int kGrabPause = 20;

uint8_t ToHeld(int state) {
  constexpr std::pair<int, Held> kBits[] = {
      {XCB_BUTTON_MASK_1, Left},    {XCB_BUTTON_MASK_2, Middle}, {XCB_BUTTON_MASK_3, Right},
      {XCB_MOD_MASK_CONTROL, Ctrl}, {XCB_MOD_MASK_1, Alt},       {XCB_MOD_MASK_SHIFT, Shift}};
  int held = 0;
  for (const auto& [bit, meaning] : kBits) held |= state & bit ? meaning : 0;
  return static_cast<uint8_t>(held);
}

}  // namespace

std::unique_ptr<Desktop> Desktop::OpenX11() {
  std::unique_ptr<X11Connection> connection = X11Connection::Open();
  if (!connection) return nullptr;
  return std::make_unique<X11Desktop>(std::move(connection));
}

X11Desktop::X11Desktop(std::unique_ptr<X11Connection> connection)
    : connection_(std::move(connection)), x_(*connection_), keyboard_(x_), clipboard_(x_) {}

X11Desktop::~X11Desktop() {
  clipboard_.HandOver();
}

std::unique_ptr<Window> X11Desktop::Open(Sink& sink, std::u16string_view title, const Box& box,
                                         bool taskButton) {
  return std::make_unique<X11Window>(*this, sink, title, box, taskButton);
}

// ---- The loop

bool X11Desktop::Wait(int milliseconds) {
  for (WindowCarrier* window : windows_) static_cast<X11Window*>(window)->SendPlace();
  if (isGrabRefused_ && (milliseconds < 0 || milliseconds > kGrabPause)) {
    x_.Wait(kGrabPause);
    return true;
  }
  return x_.Wait(milliseconds);
}

bool X11Desktop::DeliverInput() {
  if (isGrabRefused_) UpdateGrab();
  while (Event event = x_.TakeEvent()) {
    // Of a row of moves only the last one matters; a slow window would lag behind otherwise.
    const auto isMove = [](const Event& each) { return GetKind(*each) == XCB_MOTION_NOTIFY; };
    while (isMove(event)) {
      Event next = x_.TakeEvent();
      if (!next) break;
      const bool replaces =
          isMove(next) && reinterpret_cast<const xcb_motion_notify_event_t&>(*next).event ==
                              reinterpret_cast<const xcb_motion_notify_event_t&>(*event).event;
      if (!replaces) {
        x_.PutBack(std::move(next));
        break;
      }
      event = std::move(next);
    }
    if (Handle(*event) || DeliverLeave()) return true;
  }
  return DeliverLeave();
}

X11Window* X11Desktop::FindWindow(xcb_window_t window) const {
  return static_cast<X11Window*>(FindNative(window));
}

bool X11Desktop::Handle(const xcb_generic_event_t& event) {
  if (keyboard_.Handle(event) || clipboard_.Handle(event)) return false;
  switch (const int kind = GetKind(event)) {
    case 0:  // An error; a host may have destroyed the window.
      return false;
    case XCB_BUTTON_PRESS:
    case XCB_BUTTON_RELEASE:
      return HandleButton(reinterpret_cast<const xcb_button_press_event_t&>(event),
                          kind == XCB_BUTTON_PRESS);
    case XCB_MOTION_NOTIFY:
      // All events of mouse and keyboard are laid out alike.
      return HandleMotion(reinterpret_cast<const xcb_button_press_event_t&>(event));
    case XCB_KEY_PRESS:
    case XCB_KEY_RELEASE:
      return HandleKey(reinterpret_cast<const xcb_key_press_event_t&>(event),
                       kind == XCB_KEY_PRESS);
    case XCB_ENTER_NOTIFY:
      under_ = FindWindow(reinterpret_cast<const xcb_enter_notify_event_t&>(event).event);
      UpdateHostKeys();
      return false;
    case XCB_LEAVE_NOTIFY:
      if (under_ == FindWindow(reinterpret_cast<const xcb_leave_notify_event_t&>(event).event)) {
        under_ = nullptr;
        UpdateHostKeys();
      }
      // A host that hides its window ends a drag there, and gets its keys back.
      if (capture_ && !IsViewable(static_cast<xcb_window_t>(capture_->GetNative()))) {
        SetCapture(nullptr);
      }
      return false;
    case XCB_FOCUS_IN:
    case XCB_FOCUS_OUT: {
      const auto& focus = reinterpret_cast<const xcb_focus_in_event_t&>(event);
      const bool isGrab =
          focus.mode == XCB_NOTIFY_MODE_GRAB || focus.mode == XCB_NOTIFY_MODE_UNGRAB;
      const bool isTransfer = !isGrab && focus.detail != XCB_NOTIFY_DETAIL_INFERIOR &&
                              focus.detail < XCB_NOTIFY_DETAIL_POINTER;
      return isTransfer && HandleFocus();
    }
    default: {
      // All others name the window in the same place.
      const xcb_window_t native = reinterpret_cast<const xcb_expose_event_t&>(event).window;
      if (X11Window* window = FindWindow(native)) return window->Handle(event);
      const bool isChange = kind == XCB_MAP_NOTIFY || kind == XCB_UNMAP_NOTIFY;
      return isChange && HandleHost(native, kind == XCB_MAP_NOTIFY);
    }
  }
}

// ---- Mouse and keyboard

void X11Desktop::SendMouse(WindowCarrier& window, const xcb_button_press_event_t& event,
                           Mouse mouse) {
  mouse.onScreen = {event.root_x, event.root_y};
  if (event.event == window.GetNative()) {
    mouse.at = {event.event_x, event.event_y};
  } else {
    const Box box = window.GetBox();
    mouse.at = {event.root_x - box.x, event.root_y - box.y};
  }
  DeliverMouse(window, mouse, event.time);
}

X11Window* X11Desktop::FindUnder(const xcb_button_press_event_t& event) const {
  // A window that has grabbed the mouse hears of it outside, too. One that has closed over an
  // earlier click still gets what was on its way.
  X11Window* window = FindWindow(event.event);
  const bool isUnder =
      window && window->IsShown() && window->Covers({event.event_x, event.event_y});
  return isUnder ? window : nullptr;
}

bool X11Desktop::HandleButton(const xcb_button_press_event_t& event, bool isPress) {
  constexpr Held kButtons[] = {Left, Middle, Right};
  constexpr int kWheelUp = 4, kWheelDown = 5;
  userTime_ = event.time;
  X11Window* window = FindUnder(event);
  const bool isButton = event.detail <= std::size(kButtons);

  if (isPress && isButton && !capture_ && !(window && window->IsPopup())) {
    if (IsGrabbedByPopup()) {
      // Whoever lies below gets the press as if there had been no popup. That has to come first:
      // once the popup is gone, the press is gone with it.
      xcb_allow_events(x_, XCB_ALLOW_REPLAY_POINTER, event.time);
      xcb_ungrab_keyboard(x_, XCB_CURRENT_TIME);
      x_.Flush();
      grabbed_ = 0;
      LeavePopups(window);
      UpdateGrab();
      return true;
    }
    const uint64_t number = window ? GetNumber(*window) : 0;
    LeavePopups(window);
    if (number && !Find(number)) return true;
  } else if (IsGrabbedByPopup()) {
    xcb_allow_events(x_, XCB_ALLOW_SYNC_POINTER, event.time);
    x_.Flush();
  }

  WindowCarrier* target = capture_ ? capture_ : window;
  if (!target) return false;
  uint8_t held = ToHeld(event.state);
  if (isButton) {
    const Held button = kButtons[event.detail - 1];
    held = static_cast<uint8_t>(isPress ? held | button : held & ~button);
    SendMouse(*target, event, {isPress ? Mouse::Down : Mouse::Up, button, {}, held, 0});
    return true;
  }
  if (!isPress || event.detail > kWheelDown) return false;
  const int delta = event.detail == kWheelUp ? kWheelNotch : -kWheelNotch;
  SendMouse(*target, event, {Mouse::Wheel, {}, {}, held, delta});
  return true;
}

bool X11Desktop::HandleMotion(const xcb_button_press_event_t& event) {
  // When a host hides its window during a drag, nobody hears of the button's release.
  if (!(ToHeld(event.state) & (Left | Middle | Right))) SetCapture(nullptr);
  X11Window* window = FindUnder(event);
  if (window) under_ = window;
  WindowCarrier* target = capture_ ? capture_ : window;
  if (!target) return false;
  SendMouse(*target, event, {Mouse::Move, {}, {}, ToHeld(event.state), 0});
  return true;
}

bool X11Desktop::HandleKey(const xcb_key_press_event_t& event, bool isPress) {
  if (isPress) userTime_ = event.time;
  // Keys for a window that has closed over an earlier one are for nobody else.
  X11Window* const addressee = FindWindow(event.event);
  if (addressee && !addressee->IsShown()) return false;
  // Popups are active without the system's focus, and hosts pass keys on to the editor.
  WindowCarrier* const listener = active_ ? active_ : addressee;
  auto* window = static_cast<X11Window*>(event.event == keyHost_ ? GetPointed() : listener);
  if (!window) return false;
  const uint64_t number = GetNumber(*window);
  const int virtualKey = keyboard_.GetVirtualKey(event);
  const std::u16string typed = isPress ? keyboard_.Type(event) : std::u16string();
  const uint8_t held = GetHeldAfter(ToHeld(event.state), virtualKey, isPress);
  if (virtualKey) window->GetSink().OnKey(isPress, virtualKey, held);
  for (const char16_t character : typed) {
    if (Find(number) && window->IsShown()) window->GetSink().OnCharacter(character, held);
  }
  return true;
}

void X11Desktop::UpdateHostKeys() {
  const auto* window = static_cast<const X11Window*>(GetPointed());
  const xcb_window_t wanted = window && window->IsEmbedded() ? GetOutermost(window->GetHost()) : 0;
  const bool isDrag = wanted && capture_;
  if (wanted == keyHost_ && isDrag == isDragKeyGrabbed_) return;
  if (keyHost_) xcb_ungrab_key(x_, XCB_GRAB_ANY, keyHost_, XCB_MOD_MASK_ANY);
  keyHost_ = wanted;
  isDragKeyGrabbed_ = isDrag;
  const auto grab = [&](uint32_t name) {
    const xcb_keycode_t key = keyboard_.FindKey(name);
    if (!key) return;
    xcb_grab_key(x_, false, wanted, XCB_MOD_MASK_ANY, key, XCB_GRAB_MODE_ASYNC,
                 XCB_GRAB_MODE_ASYNC);
  };
  if (wanted) grab(XKB_KEY_F1);
  if (isDrag) {
    grab(XKB_KEY_Escape);
    grab(XKB_KEY_BackSpace);
  }
  x_.Flush();
}

void X11Desktop::UpdateGrab() {
  UpdateHostKeys();
  // A popup that is left alone has nobody who would serve it any more, and the mouse of the whole
  // desktop would stand still.
  const auto isShown = [this](bool popup) {
    return std::any_of(windows_.begin(), windows_.end(), [popup](const auto* window) {
      return window->IsShown() && static_cast<const X11Window*>(window)->IsPopup() == popup;
    });
  };
  const bool isPopup = isShown(true) && isShown(false);
  // A replayed press passes only the window managers' own grabs below the window that had grabbed
  // the mouse, and one of these gives the focus to what was clicked. So popups grab it at the root.
  const auto captured = capture_ ? static_cast<xcb_window_t>(capture_->GetNative()) : 0;
  const xcb_window_t wanted = isPopup ? x_.GetRoot() : captured;
  isGrabRefused_ = false;
  if (wanted == grabbed_) return;

  if (IsGrabbedByPopup()) xcb_ungrab_keyboard(x_, XCB_CURRENT_TIME);
  if (!wanted) xcb_ungrab_pointer(x_, XCB_CURRENT_TIME);
  grabbed_ = wanted;
  if (wanted) {
    constexpr uint16_t kEvents = XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                 XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_ENTER_WINDOW |
                                 XCB_EVENT_MASK_LEAVE_WINDOW;
    const auto reply = x_.Get<xcb_grab_pointer_reply>(xcb_grab_pointer(
        x_, true, wanted, kEvents, isPopup ? XCB_GRAB_MODE_SYNC : XCB_GRAB_MODE_ASYNC,
        XCB_GRAB_MODE_ASYNC, XCB_WINDOW_NONE, XCB_CURSOR_NONE, XCB_CURRENT_TIME));
    isGrabRefused_ = isPopup && !(reply && reply->status == XCB_GRAB_STATUS_SUCCESS);
    if (isGrabRefused_) grabbed_ = 0;
  }
  if (IsGrabbedByPopup()) {
    xcb_allow_events(x_, XCB_ALLOW_SYNC_POINTER, XCB_CURRENT_TIME);
    xcb_grab_keyboard(x_, false, grabbed_, XCB_CURRENT_TIME, XCB_GRAB_MODE_ASYNC,
                      XCB_GRAB_MODE_ASYNC);
  }
  x_.Flush();
}

// ---- Focus

xcb_window_t X11Desktop::GetFocus() {
  const auto reply = x_.Get<xcb_get_input_focus_reply>(xcb_get_input_focus(x_));
  return reply ? reply->focus : 0;
}

bool X11Desktop::IsOwnFocus() {
  return FindWindow(GetFocus());
}

void X11Desktop::Focus(xcb_window_t window) {
  xcb_set_input_focus(x_, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
  x_.Flush();
}

bool X11Desktop::HandleFocus() {
  // These events are late, and most of them are echoes of what we did. Only what holds now counts.
  const bool isSettled = std::none_of(windows_.begin(), windows_.end(), [](const auto* window) {
    return static_cast<const X11Window*>(window)->IsWaitingForFocus();
  });
  const auto* active = static_cast<const X11Window*>(active_);
  if (!isSettled || (active && active->IsPopup())) return false;
  X11Window* focused = FindWindow(GetFocus());
  if (focused == active_) return false;
  // In a host's window one can be active without the system's focus.
  if (!focused && active && active->IsEmbedded() && !active->IsTyping()) return false;
  SetActive(focused);
  return true;
}

// ---- Hosts that hide and show their windows

xcb_window_t X11Desktop::FindHost(xcb_window_t window) {
  while (const X11Window* own = FindWindow(window)) {
    window = static_cast<xcb_window_t>(own->IsEmbedded() ? own->GetHost() : own->GetOwner());
  }
  return window ? GetOutermost(window) : 0;
}

bool X11Desktop::IsViewable(xcb_window_t window) {
  const auto reply = x_.Get<xcb_get_window_attributes_reply>(xcb_get_window_attributes(x_, window));
  return reply && reply->map_state == XCB_MAP_STATE_VIEWABLE;
}

bool X11Desktop::WatchHost(xcb_window_t host) {
  const uint32_t mask = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
  xcb_change_window_attributes(x_, host, XCB_CW_EVENT_MASK, &mask);
  const auto reply = x_.Get<xcb_get_window_attributes_reply>(xcb_get_window_attributes(x_, host));
  return reply && reply->map_state != XCB_MAP_STATE_UNMAPPED;
}

bool X11Desktop::HandleHost(xcb_window_t host, bool isMapped) {
  std::vector<X11Window*> windows;
  for (WindowCarrier* each : windows_) {
    auto* window = static_cast<X11Window*>(each);
    if (window->IsShown() && window->GetFollowed() == host) windows.push_back(window);
  }
  for (X11Window* window : windows) {
    if (!window->IsPopup()) window->FollowHost(isMapped);
  }
  const bool hasMenu = std::ranges::any_of(windows, &X11Window::IsPopup);
  if (hasMenu && !isMapped) LeavePopups(nullptr);
  return hasMenu;
}

void X11Desktop::OnHide() {
  const bool isAnyShown = std::any_of(windows_.begin(), windows_.end(),
                                      [](const auto* each) { return each->IsShown(); });
  if (!isAnyShown) clipboard_.HandOver();
  UpdateHostKeys();
}

// ---- Screen

Box X11Desktop::GetWorkArea(std::optional<Point> near) {
  Box monitor = GetBox(x_.GetRoot());
  const auto* extension = xcb_get_extension_data(x_, &xcb_randr_id);
  if (extension && extension->present) {
    const auto reply =
        x_.Get<xcb_randr_get_monitors_reply>(xcb_randr_get_monitors(x_, x_.GetRoot(), true));
    int64_t least = -1;
    auto each = reply ? xcb_randr_get_monitors_monitors_iterator(reply.get())
                      : xcb_randr_monitor_info_iterator_t{};
    for (; each.rem; xcb_randr_monitor_info_next(&each)) {
      const Box box = {each.data->x, each.data->y, each.data->width, each.data->height};
      int64_t distance = each.data->primary ? 0 : 1;
      if (near) {
        const int64_t x = near->x - std::clamp(near->x, box.x, box.x + box.w - 1);
        const int64_t y = near->y - std::clamp(near->y, box.y, box.y + box.h - 1);
        distance = x * x + y * y;
      }
      if (!box.IsEmpty() && (least < 0 || distance < least)) {
        least = distance;
        monitor = box;
      }
    }
  }
  // Window managers tell one area for all monitors together.
  const std::vector<uint32_t> free =
      x_.GetProperty(x_.GetRoot(), x_.GetAtom("_NET_WORKAREA")).GetNumbers();
  if (free.size() < 4) return monitor;
  const auto number = [&free](size_t index) { return static_cast<int>(free[index]); };
  const Box area = Intersect(monitor, {number(0), number(1), number(2), number(3)});
  return area.IsEmpty() ? monitor : area;
}

Point X11Desktop::GetPointer() {
  const auto reply = x_.Get<xcb_query_pointer_reply>(xcb_query_pointer(x_, x_.GetRoot()));
  return reply ? Point{reply->root_x, reply->root_y} : Point{};
}

uint8_t X11Desktop::GetHeld() {
  const auto reply = x_.Get<xcb_query_pointer_reply>(xcb_query_pointer(x_, x_.GetRoot()));
  return reply ? ToHeld(reply->mask) : uint8_t{0};
}

bool X11Desktop::MovePointer(Point to) {
  xcb_warp_pointer(x_, XCB_WINDOW_NONE, x_.GetRoot(), 0, 0, 0, 0, static_cast<int16_t>(to.x),
                   static_cast<int16_t>(to.y));
  return GetPointer() == to;
}

void X11Desktop::InvertFrame(const Box& box, int thickness) {
  const xcb_gcontext_t context = xcb_generate_id(x_);
  xcb_create_gc(
      x_, context, x_.GetRoot(), XCB_GC_FUNCTION | XCB_GC_SUBWINDOW_MODE,
      std::array<uint32_t, 2>{XCB_GX_INVERT, XCB_SUBWINDOW_MODE_INCLUDE_INFERIORS}.data());
  const auto make = [](int x, int y, int w, int h) {
    return xcb_rectangle_t{static_cast<int16_t>(x), static_cast<int16_t>(y),
                           static_cast<uint16_t>(std::max(w, 0)),
                           static_cast<uint16_t>(std::max(h, 0))};
  };
  const int sides = box.h - 2 * thickness;
  const std::array<xcb_rectangle_t, 4> parts = {
      make(box.x, box.y, box.w, thickness),
      make(box.x, box.y + box.h - thickness, box.w, thickness),
      make(box.x, box.y + thickness, thickness, sides),
      make(box.x + box.w - thickness, box.y + thickness, thickness, sides)};
  xcb_poly_fill_rectangle(x_, x_.GetRoot(), context, parts.size(), parts.data());
  xcb_free_gc(x_, context);
  x_.Flush();
}

void X11Desktop::ShowText(std::u16string_view text) {
  const std::string words = ToUtf8(text);
  const std::vector<std::string> programs[] = {
      {"/usr/bin/zenity", "--info", "--no-markup", "--text=" + words},
      {"/usr/bin/kdialog", "--msgbox", words},
      {"/usr/bin/xmessage", "-center", words}};
  for (const std::vector<std::string>& program : programs) {
    int code = 0;
    if (StartProgram(program, {}, &code) && code >= 0 && code < 126) return;
  }
  std::fprintf(stderr, "%s\n", words.c_str());
}

std::unique_ptr<Cursor> X11Desktop::MakeCursor(const Image& image, Point hotSpot) {
  return std::make_unique<X11Cursor>(x_, image, hotSpot);
}

X11Cursor::X11Cursor(X11Connection& connection, const Image& image, Point hotSpot)
    : x_(connection), cursor_(XCB_CURSOR_NONE) {
  const auto formats =
      x_.Get<xcb_render_query_pict_formats_reply>(xcb_render_query_pict_formats(x_));
  if (!formats || image.size.w <= 0 || image.size.h <= 0) return;
  constexpr uint8_t kDepth = 32;
  auto format = xcb_render_query_pict_formats_formats_iterator(formats.get());
  const auto fits = [](const xcb_render_pictforminfo_t& each) {
    return each.depth == kDepth && each.direct.alpha_mask == 0xFF &&
           each.direct.alpha_shift == 24 && each.direct.red_shift == 16 &&
           each.direct.blue_shift == 0;
  };
  while (format.rem && !fits(*format.data)) xcb_render_pictforminfo_next(&format);
  if (!format.rem) return;

  // X wants colours that are multiplied by their alpha.
  const size_t count = static_cast<size_t>(image.size.w) * image.size.h;
  std::vector<uint32_t> pixels(image.pixels, image.pixels + count);
  for (uint32_t& pixel : pixels) {
    const uint32_t alpha = pixel >> 24;
    const auto scale = [&](int shift) { return (pixel >> shift & 0xFF) * alpha / 255 << shift; };
    pixel = alpha << 24 | scale(16) | scale(8) | scale(0);
  }
  const auto width = static_cast<uint16_t>(image.size.w),
             height = static_cast<uint16_t>(image.size.h);
  const xcb_pixmap_t pixmap = xcb_generate_id(x_);
  const xcb_gcontext_t context = xcb_generate_id(x_);
  const xcb_render_picture_t picture = xcb_generate_id(x_);
  xcb_create_pixmap(x_, kDepth, pixmap, x_.GetRoot(), width, height);
  xcb_create_gc(x_, context, pixmap, 0, nullptr);
  xcb_put_image(x_, XCB_IMAGE_FORMAT_Z_PIXMAP, pixmap, context, width, height, 0, 0, 0, kDepth,
                static_cast<uint32_t>(count * 4), reinterpret_cast<const uint8_t*>(pixels.data()));
  xcb_render_create_picture(x_, picture, pixmap, format.data->id, 0, nullptr);
  cursor_ = xcb_generate_id(x_);
  xcb_render_create_cursor(x_, cursor_, picture, static_cast<uint16_t>(hotSpot.x),
                           static_cast<uint16_t>(hotSpot.y));
  xcb_render_free_picture(x_, picture);
  xcb_free_gc(x_, context);
  xcb_free_pixmap(x_, pixmap);
}

X11Cursor::~X11Cursor() {
  if (cursor_) xcb_free_cursor(x_, cursor_);
}

// ---- The clipboard

void X11Desktop::Copy(std::string_view format, Bytes data) {
  clipboard_.Copy(format, std::move(data));
  OnHide();
}

void X11Desktop::CopyText(std::u16string_view text) {
  clipboard_.CopyText(text);
  OnHide();
}

// ---- Windows of others

NativeWindow X11Desktop::GetParent(NativeWindow window) {
  const auto native = static_cast<xcb_window_t>(window);
  // A window manager marks the windows that it has put into a frame.
  if (x_.GetProperty(native, x_.GetAtom("WM_STATE")).type) return 0;
  const auto tree = x_.Get<xcb_query_tree_reply>(xcb_query_tree(x_, native));
  return tree && tree->parent != x_.GetRoot() ? tree->parent : 0;
}

xcb_window_t X11Desktop::GetOutermost(xcb_window_t window) {
  // Nothing stays above a popup: whatever comes from it belongs to whom it belongs to.
  for (const X11Window* own = FindWindow(window); own && own->IsPopup() && own->GetOwner();
       own = FindWindow(window)) {
    window = static_cast<xcb_window_t>(own->GetOwner());
  }
  // One of ours that stands free may be on its way into a frame, which doesn't count.
  const X11Window* const own = FindWindow(window);
  if (own && !own->IsEmbedded()) return window;
  while (const NativeWindow parent = GetParent(window)) window = static_cast<xcb_window_t>(parent);
  return window;
}

std::string X11Desktop::GetClass(NativeWindow window) {
  const auto property = x_.GetProperty(static_cast<xcb_window_t>(window), XCB_ATOM_WM_CLASS);
  const std::string_view names = property.GetText();  // of the instance, then of the class
  const size_t end = names.find('\0');
  return end == names.npos ? std::string() : std::string(names.data() + end + 1);
}

Box X11Desktop::GetBox(NativeWindow window) {
  const auto native = static_cast<xcb_window_t>(window);
  const auto size = xcb_get_geometry(x_, native);
  const auto place = xcb_translate_coordinates(x_, native, x_.GetRoot(), 0, 0);
  const auto geometry = x_.Get<xcb_get_geometry_reply>(size);
  const auto translated = x_.Get<xcb_translate_coordinates_reply>(place);
  if (!geometry || !translated) return {};
  return {translated->dst_x, translated->dst_y, geometry->width, geometry->height};
}

void X11Desktop::Resize(NativeWindow window, Size size) {
  const std::array<uint32_t, 2> values = {static_cast<uint32_t>(std::max(size.w, 1)),
                                          static_cast<uint32_t>(std::max(size.h, 1))};
  xcb_configure_window(x_, static_cast<xcb_window_t>(window),
                       XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values.data());
  x_.Flush();
}

std::u16string X11Desktop::GetTitleAt(Point point) {
  xcb_window_t window = x_.GetRoot();
  while (true) {
    const auto reply = x_.Get<xcb_translate_coordinates_reply>(xcb_translate_coordinates(
        x_, x_.GetRoot(), window, static_cast<int16_t>(point.x), static_cast<int16_t>(point.y)));
    if (!reply || !reply->child) return {};
    window = reply->child;
    for (const xcb_atom_t name : {x_.GetAtom("_NET_WM_NAME"), xcb_atom_t{XCB_ATOM_WM_NAME}}) {
      const auto title = x_.GetProperty(window, name);
      if (!title.bytes.empty()) return ToUtf16(title.GetText());
    }
  }
}

}  // namespace plat
