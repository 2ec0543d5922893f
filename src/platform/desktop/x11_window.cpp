#include "platform/desktop/x11_window.h"

#include <fcntl.h>
#include <unistd.h>
#include <xcb/shape.h>
#include <xkbcommon/xkbcommon-keysyms.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <utility>

#include "platform/desktop/utf.h"
#include "platform/desktop/x11_desktop.h"

namespace plat {
namespace {

// How long the server may still talk about a place that a window has already left.
constexpr int kEchoTime = 1000;

// The state of a minimized window.
constexpr uint32_t kIconic = 3;

// X knows no empty windows.
Box Clamp(const Box& box) {
  return {box.x, box.y, std::max(box.w, 1), std::max(box.h, 1)};
}

/// The files in a list of percent-encoded addresses, a line for each.
std::vector<std::string> ReadAddresses(std::string_view list) {
  const auto getDigit = [](char digit) {
    constexpr std::string_view kDigits = "0123456789abcdefABCDEF";
    const size_t place = kDigits.find(digit);
    return place == kDigits.npos ? -1 : static_cast<int>(place < 16 ? place : place - 6);
  };
  std::vector<std::string> paths;
  while (!list.empty()) {
    std::string_view line = list.substr(0, list.find_first_of("\r\n"));
    list.remove_prefix(std::min(line.size() + 1, list.size()));
    constexpr std::string_view kScheme = "file://";
    if (!line.starts_with(kScheme)) continue;
    line.remove_prefix(std::min(line.find('/', kScheme.size()), line.size()));
    std::string path;
    for (size_t place = 0; place < line.size(); ++place) {
      const bool isCode = line[place] == '%' && place + 2 < line.size() &&
                          getDigit(line[place + 1]) >= 0 && getDigit(line[place + 2]) >= 0;
      path += isCode ? static_cast<char>(getDigit(line[place + 1]) << 4 | getDigit(line[place + 2]))
                     : line[place];
      if (isCode) place += 2;
    }
    if (!path.empty()) paths.push_back(std::move(path));
  }
  return paths;
}

/// Whether a window lies behind its owner or the host and can't come forward: Sway and its kin
/// raise only new ones.
bool IsLeftBehind(X11Connection& x, xcb_window_t owner, xcb_window_t host) {
  const auto getWindows = [&x](std::string_view name) {
    return x.GetProperty(x.GetRoot(), x.GetAtom(name)).GetNumbers();
  };
  const std::vector<uint32_t> stack = getWindows("_NET_CLIENT_LIST_STACKING");
  if (stack.empty() || (stack.back() != owner && stack.back() != host)) return false;
  const std::vector<uint32_t> manager = getWindows("_NET_SUPPORTING_WM_CHECK");
  return !manager.empty() &&
         x.GetProperty(manager[0], x.GetAtom("_NET_WM_NAME")).GetText() == "wlroots wm";
}

}  // namespace

X11Window::X11Window(X11Desktop& desktop, Sink& sink, std::u16string_view title, const Box& box,
                     bool taskButton)
    : WindowCarrier(desktop, sink, box),
      desktop_(desktop),
      x_(desktop.GetConnection()),
      title_(title),
      hasTaskButton_(taskButton) {
  Create();
}

X11Window::~X11Window() {
  Destroy();
  Withdraw(true);
  if (descriptor_ >= 0) close(descriptor_);
}

int X11Window::GetDescriptor() {
  if (descriptor_ < 0) descriptor_ = fcntl(x_.GetDescriptor(), F_DUPFD_CLOEXEC, 0);
  return descriptor_;
}

void X11Window::Create() {
  window_ = xcb_generate_id(x_);
  placed_ = Clamp(box_);
  isPlaceSent_ = isShowingSent_ = true;
  superseded_.clear();
  isViewable_ = isHostHidden_ = isFramed_ = isWaitingForFocus_ = false;
  ground_.reset();
  // Without a background, and with the old pixels kept in place, nothing flickers while a window
  // grows. The depth of a host may be another one than ours.
  const std::array<uint32_t, 5> values = {XCB_BACK_PIXMAP_NONE, 0, XCB_GRAVITY_NORTH_WEST, isPopup_,
                                          x_.GetColormap()};
  const auto created =
      xcb_create_window_checked(x_, X11Connection::kDepth, window_, host_ ? host_ : x_.GetRoot(),
                                static_cast<int16_t>(placed_.x), static_cast<int16_t>(placed_.y),
                                static_cast<uint16_t>(placed_.w), static_cast<uint16_t>(placed_.h),
                                0, XCB_WINDOW_CLASS_INPUT_OUTPUT, x_.GetVisual(),
                                XCB_CW_BACK_PIXMAP | XCB_CW_BORDER_PIXEL | XCB_CW_BIT_GRAVITY |
                                    XCB_CW_OVERRIDE_REDIRECT | XCB_CW_COLORMAP,
                                values.data());
  const Malloced<xcb_generic_error_t> error(xcb_request_check(x_, created));
  if (error || x_.IsLost()) {
    window_ = host_ = 0;
    return;
  }
  SelectEvents();
  GrabKeys();
  Describe();
  if (cursor_) xcb_change_window_attributes(x_, window_, XCB_CW_CURSOR, &cursor_);
  if (shape_) SendShape();
  x_.Flush();
}

void X11Window::Destroy() {
  if (window_) xcb_destroy_window(x_, std::exchange(window_, 0));
  host_ = 0;
  isWaitingForFocus_ = false;
  x_.Flush();
}

void X11Window::SelectEvents() {
  if (!window_) return;
  uint32_t mask =
      XCB_EVENT_MASK_EXPOSURE | XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_VISIBILITY_CHANGE |
      XCB_EVENT_MASK_PROPERTY_CHANGE | XCB_EVENT_MASK_FOCUS_CHANGE | XCB_EVENT_MASK_BUTTON_PRESS |
      XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION | XCB_EVENT_MASK_ENTER_WINDOW |
      XCB_EVENT_MASK_LEAVE_WINDOW | XCB_EVENT_MASK_OWNER_GRAB_BUTTON;
  // X gives the host's keys to the window under the pointer, if that listens.
  if (!host_ || isTyping_) mask |= XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE;
  xcb_change_window_attributes(x_, window_, XCB_CW_EVENT_MASK, &mask);
}

/// The other keys are the host's, but only we know what is selected here when somebody deletes it.
void X11Window::GrabKeys() {
  if (!host_ || !window_) return;
  const auto grab = [this](uint32_t name, uint16_t modifiers) {
    const xcb_keycode_t key = desktop_.GetKeyboard().FindKey(name);
    if (!key) return;
    xcb_grab_key(x_, false, window_, modifiers, key, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
  };
  xcb_ungrab_key(x_, XCB_GRAB_ANY, window_, XCB_MOD_MASK_ANY);
  if (isSelecting_) {
    grab(XKB_KEY_Delete, XCB_MOD_MASK_ANY);
    // Caps Lock and Num Lock count as modifiers, too.
    constexpr int kCapsLock = XCB_MOD_MASK_LOCK, kNumLock = XCB_MOD_MASK_2;
    for (const int locks : {0, kCapsLock, kNumLock, kCapsLock | kNumLock}) {
      grab(XKB_KEY_a, static_cast<uint16_t>(XCB_MOD_MASK_CONTROL | locks));
    }
  }
  x_.Flush();
}

void X11Window::Describe() {
  if (!window_) return;
  if (host_) {
    constexpr uint32_t kVersion = 0, kIsMapped = 1;
    const xcb_atom_t info = x_.GetAtom("_XEMBED_INFO");
    x_.SetProperty(window_, info, info, {kVersion, isShown_ ? kIsMapped : 0});
    return;
  }
  SetTitle(title_);
  // The desktop groups our windows with those of the host.
  const std::string program = program_invocation_short_name;
  x_.SetText(window_, "WM_CLASS", XCB_ATOM_STRING, program + '\0' + program + '\0');

  constexpr uint32_t kHasDecorations = 2;
  const xcb_atom_t motif = x_.GetAtom("_MOTIF_WM_HINTS");
  x_.SetProperty(window_, motif, motif, {kHasDecorations, 0, 0, 0, 0});
  constexpr uint32_t kTakesKeys = 1;
  x_.SetProperty(window_, "WM_HINTS", XCB_ATOM_WM_HINTS, {kTakesKeys, 1, 0, 0, 0, 0, 0, 0, 0});
  x_.SetProperty(window_, "WM_PROTOCOLS", XCB_ATOM_ATOM, {x_.GetAtom("WM_DELETE_WINDOW")});

  const auto nearest = static_cast<xcb_window_t>(GetOwner());
  const xcb_window_t owner = nearest ? desktop_.GetOutermost(nearest) : 0;
  if (owner) {
    x_.SetProperty(window_, "WM_TRANSIENT_FOR", XCB_ATOM_WINDOW, {owner});
  } else {
    xcb_delete_property(x_, window_, XCB_ATOM_WM_TRANSIENT_FOR);
  }
  x_.SetProperty(window_, "_NET_WM_WINDOW_TYPE", XCB_ATOM_ATOM,
                 {x_.GetAtom(isPopup_ ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                             : owner  ? "_NET_WM_WINDOW_TYPE_DIALOG"
                                      : "_NET_WM_WINDOW_TYPE_NORMAL")});
  // From here on the window manager keeps the state.
  std::vector<uint32_t> state;
  if (!owner) state.push_back(x_.GetAtom("_NET_WM_STATE_ABOVE"));
  if (!hasTaskButton_) {
    state.push_back(x_.GetAtom("_NET_WM_STATE_SKIP_TASKBAR"));
    state.push_back(x_.GetAtom("_NET_WM_STATE_SKIP_PAGER"));
  }
  if (!isViewable_) x_.SetProperty(window_, "_NET_WM_STATE", XCB_ATOM_ATOM, state);
  constexpr uint32_t kDragVersion = 5;
  if (acceptsDrops_) x_.SetProperty(window_, "XdndAware", XCB_ATOM_ATOM, {kDragVersion});
  DescribeSize();
}

void X11Window::DescribeSize() {
  if (!window_ || host_) return;
  constexpr uint32_t kPosition = 1, kSize = 2, kSmallest = 16, kLargest = 32;
  std::vector<uint32_t> hints(18);
  hints[0] =
      kPosition | kSize | (smallest_.w > 0 ? kSmallest : 0) | (largest_.w > 0 ? kLargest : 0);
  hints[5] = static_cast<uint32_t>(smallest_.w);
  hints[6] = static_cast<uint32_t>(smallest_.h);
  hints[7] = static_cast<uint32_t>(largest_.w);
  hints[8] = static_cast<uint32_t>(largest_.h);
  x_.SetProperty(window_, "WM_NORMAL_HINTS", XCB_ATOM_WM_SIZE_HINTS, hints);
}

void X11Window::Embed(NativeWindow parent) {
  const bool wasShown = isShown_;
  Show(false);
  Destroy();
  host_ = static_cast<xcb_window_t>(parent);
  if (parent) box_.x = box_.y = 0;
  Create();
  if (wasShown) Show(true);
}

void X11Window::SetOwner(NativeWindow owner) {
  WindowCarrier::SetOwner(owner);
  Describe();
  if (isShown_ && !host_) ShowNative(true);  // and hidden with another host from now on
}

void X11Window::SetPopup(bool popup) {
  WindowCarrier::SetPopup(popup);
  const uint32_t value = popup;
  xcb_change_window_attributes(x_, window_, XCB_CW_OVERRIDE_REDIRECT, &value);
  Describe();
}

void X11Window::SetTitle(std::u16string_view title) {
  title_ = title;
  x_.SetText(window_, "_NET_WM_NAME", x_.GetAtom("UTF8_STRING"), ToUtf8(title));
  x_.SetText(window_, "WM_NAME", XCB_ATOM_STRING, ToLatin1(title));
  x_.Flush();
}

void X11Window::AcceptDrops(bool accept) {
  if (accept == acceptsDrops_) return;
  acceptsDrops_ = accept;
  if (!accept) xcb_delete_property(x_, window_, x_.GetAtom("XdndAware"));
  Describe();
}

// ---- Geometry

Box X11Window::GetBox() const {
  if (!host_) return box_;
  const Box host = desktop_.GetBox(host_);
  return {host.x + box_.x, host.y + box_.y, box_.w, box_.h};
}

void X11Window::SetLimits(Size smallest, Size largest) {
  if (smallest == smallest_ && largest == largest_) return;
  smallest_ = smallest;
  largest_ = largest;
  DescribeSize();
}

void X11Window::PlaceNative() {
  // It is sent together with the next picture, so that nobody sees the one without the other.
  isPlaceSent_ = false;
  x_.Signal();
}

void X11Window::SendPlace() {
  const Box box = Clamp(box_);
  if (!isPlaceSent_ && window_ && box != placed_) {
    superseded_.push_back({std::exchange(placed_, box), X11Connection::GetTime()});
    const std::array<uint32_t, 4> values = {
        static_cast<uint32_t>(box.x), static_cast<uint32_t>(box.y), static_cast<uint32_t>(box.w),
        static_cast<uint32_t>(box.h)};
    xcb_configure_window(x_, window_,
                         XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y | XCB_CONFIG_WINDOW_WIDTH |
                             XCB_CONFIG_WINDOW_HEIGHT,
                         values.data());
  }
  if (!isShowingSent_ && window_) xcb_map_window(x_, window_);
  isPlaceSent_ = isShowingSent_ = true;
}

bool X11Window::HandleConfigure(const xcb_configure_notify_event_t& event) {
  // A window manager's frame hides the place; the manager then tells it by an event of its own.
  const bool isSent = event.response_type & 0x80;
  const bool isPlaced = host_ ? !isSent : isSent || !isFramed_;
  Box box = {event.x, event.y, event.width, event.height};
  if (!isPlaced) {
    box.x = placed_.x;
    box.y = placed_.y;
  }
  // Late echoes of our own requests would make a window jump back while it is dragged.
  const int64_t now = X11Connection::GetTime();
  while (!superseded_.empty() && superseded_.front().time < now - kEchoTime)
    superseded_.pop_front();
  const bool isEcho =
      std::any_of(superseded_.begin(), superseded_.end(), [&](const Request& request) {
        return request.box.w == box.w && request.box.h == box.h &&
               (!isPlaced || (request.box.x == box.x && request.box.y == box.y));
      });
  // What the window has been given since then counts for more.
  if (box == placed_ || isEcho || !isPlaceSent_) return false;

  if (!isPlaced) box = desktop_.GetBox(window_);
  const bool isResized = box.w != placed_.w || box.h != placed_.h;
  placed_ = box_ = box;
  if (!isResized) return false;
  InvalidateAll();
  sink_.OnResize({box.w, box.h});
  return true;
}

void X11Window::SetShape(std::span<const Box> parts) {
  shape_.emplace();
  for (const Box& part : parts) {
    shape_->push_back({static_cast<int16_t>(part.x), static_cast<int16_t>(part.y),
                       static_cast<uint16_t>(part.w), static_cast<uint16_t>(part.h)});
  }
  SendShape();
}

void X11Window::SendShape() {
  xcb_shape_rectangles(x_, XCB_SHAPE_SO_SET, XCB_SHAPE_SK_BOUNDING, 0, window_, 0, 0,
                       static_cast<uint32_t>(shape_->size()), shape_->data());
}

// ---- Showing

void X11Window::ShowNative(bool show) {
  if (!window_) return;
  SendPlace();
  if (host_) Describe();
  if (show) {
    // Nobody has asked for the focus yet; window managers give it to new windows otherwise.
    if (!host_) {
      x_.SetProperty(window_, "_NET_WM_USER_TIME", XCB_ATOM_CARDINAL, {0});
      Describe();
      // Not in a host's window: hosts that answer such requests themselves find the size in them
      // that the window had before.
      const uint32_t above = XCB_STACK_MODE_ABOVE;
      xcb_configure_window(x_, window_, XCB_CONFIG_WINDOW_STACK_MODE, &above);
      followed_ = desktop_.FindHost(static_cast<xcb_window_t>(GetOwner()));
      isHostHidden_ = followed_ && !desktop_.WatchHost(followed_) && !isPopup_;
    }
    isShowingSent_ = isHostHidden_;
  } else {
    isShowingSent_ = true;
    // Many window managers would pass over the windows of plug-ins and give the keyboard to the
    // host's main one. Some choose when the window goes, others a moment later.
    const xcb_window_t heir = FindHeir();
    if (heir) AskForFocus(heir, window_);
    xcb_unmap_window(x_, window_);
    isWaitingForFocus_ = false;
    if (!host_ && !isPopup_) {
      // Tells the window manager that this is no mere minimizing.
      xcb_unmap_notify_event_t event = {};
      event.response_type = XCB_UNMAP_NOTIFY;
      event.event = x_.GetRoot();
      event.window = window_;
      xcb_send_event(x_, false, x_.GetRoot(),
                     XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                     reinterpret_cast<const char*>(&event));
    }
    if (heir) AskForFocus(heir, window_);
  }
  x_.Flush();
}

/// Who gets the keyboard when this window goes; 0 when it doesn't have it, or belongs to nobody on
/// the screen.
xcb_window_t X11Window::FindHeir() {
  const auto owner = static_cast<xcb_window_t>(GetOwner());
  const bool hasFocus = owner && !host_ && !isHostHidden_ && desktop_.GetFocus() == window_;
  return hasFocus ? desktop_.GetOutermost(owner) : 0;
}

void X11Window::FollowHost(bool isMapped) {
  if (isMapped != isHostHidden_) return;
  isHostHidden_ = !isMapped;
  ShowNative(isMapped);
}

void X11Window::Minimize(bool minimize) {
  if (host_ || !window_) return;
  if (minimize) {
    x_.SendMessage(x_.GetRoot(), window_, "WM_CHANGE_STATE", {kIconic});
  } else {
    xcb_map_window(x_, window_);
  }
  x_.Flush();
}

bool X11Window::IsMinimized() const {
  if (host_ || !window_) return false;
  const std::vector<uint32_t> state = x_.GetProperty(window_, x_.GetAtom("WM_STATE")).GetNumbers();
  return !state.empty() && state[0] == kIconic;
}

void X11Window::ActivateNative() {
  if (!window_ || !isShown_) return;
  // The host may have moved the editor into another window of its own.
  if (isHostHidden_) ShowNative(true);
  if (isHostHidden_) return;
  if (host_) {
    if (isTyping_) {
      TakeFocus();
    } else if (desktop_.IsOwnFocus()) {
      desktop_.Focus(desktop_.GetOutermost(host_));
    }
    return;
  }
  const uint32_t above = XCB_STACK_MODE_ABOVE;
  xcb_configure_window(x_, window_, XCB_CONFIG_WINDOW_STACK_MODE, &above);
  if (isPopup_) return;
  if (isViewable_ && IsLeftBehind(x_, static_cast<xcb_window_t>(GetOwner()), followed_)) {
    xcb_unmap_window(x_, window_);
    xcb_map_window(x_, window_);
    isViewable_ = false;
  }
  isWaitingForFocus_ = !isViewable_;
  if (desktop_.GetUserTime()) {
    x_.SetProperty(window_, "_NET_WM_USER_TIME", XCB_ATOM_CARDINAL, {desktop_.GetUserTime()});
  } else {
    xcb_delete_property(x_, window_, x_.GetAtom("_NET_WM_USER_TIME"));
  }
  if (isViewable_) TakeFocus();
  x_.Flush();
}

void X11Window::TakeFocus() {
  SendPlace();
  const xcb_window_t focus = desktop_.GetFocus();
  if (focus == window_) return;
  if (host_) {
    focusBefore_ = focus;
  } else {
    AskForFocus(window_, focus);
  }
  desktop_.Focus(window_);
}

/// Asks the window manager to take the focus from one window to another.
void X11Window::AskForFocus(xcb_window_t winner, xcb_window_t loser) {
  constexpr uint32_t kFromProgram = 1;
  x_.SendMessage(x_.GetRoot(), winner, "_NET_ACTIVE_WINDOW",
                 {kFromProgram, desktop_.GetUserTime(), loser});
}

void X11Window::UpdateTyping() {
  SelectEvents();
  desktop_.GetClipboard().FetchAhead(isTyping_);
  if (!host_) return;
  if (isTyping_) {
    if (desktop_.GetActive() == this) TakeFocus();
  } else if (desktop_.GetFocus() == window_) {
    // Back to the host, whose transport listens to the space bar.
    const auto before =
        x_.Get<xcb_get_window_attributes_reply>(xcb_get_window_attributes(x_, focusBefore_));
    const bool isThere = before && before->map_state == XCB_MAP_STATE_VIEWABLE;
    desktop_.Focus(isThere ? focusBefore_ : desktop_.GetOutermost(host_));
  }
}

// ---- Mouse and pixels

void X11Window::SetCursor(const Cursor& cursor) {
  const uint32_t native = static_cast<const X11Cursor&>(cursor).GetNative();
  if (native == std::exchange(cursor_, native)) return;
  xcb_change_window_attributes(x_, window_, XCB_CW_CURSOR, &cursor_);
  x_.Flush();
}

void X11Window::Present(const Image& image, const Box& part) {
  const Box inside =
      Intersect(Intersect(part, {0, 0, box_.w, box_.h}), {0, 0, image.size.w, image.size.h});
  if (!window_) return;
  x_.WaitForImage();
  // Nobody, a compositor least of all, shall see a new window or size without its picture. Window
  // managers take their own time.
  const bool isChanged = (!isPlaceSent_ || !isShowingSent_) && (host_ || isPopup_);
  if (isChanged) xcb_grab_server(x_);
  SendPlace();
  x_.PutImage(window_, image.pixels, image.size.w, inside.x, inside.y, inside.w, inside.h);
  if (isChanged) xcb_ungrab_server(x_);
  SetGround(image);
  x_.Flush();
}

/// A window manager lets the window grow before there is a picture of that size. The new part shows
/// the colour of the old rim until then, instead of the frame behind the window.
void X11Window::SetGround(const Image& image) {
  constexpr int kFromRim = 3;
  if (host_ || isPopup_ || image.size.w <= kFromRim) return;
  const uint32_t color =
      image.pixels[image.size.h / 2 * image.size.w + image.size.w - kFromRim] & 0xFFFFFF;
  if (std::exchange(ground_, color) == color) return;
  xcb_change_window_attributes(x_, window_, XCB_CW_BACK_PIXEL, &color);
}

// ---- Events

bool X11Window::Handle(const xcb_generic_event_t& event) {
  switch (GetKind(event)) {
    case XCB_EXPOSE: {
      const auto& part = reinterpret_cast<const xcb_expose_event_t&>(event);
      Invalidate({part.x, part.y, part.width, part.height});
      return false;
    }
    case XCB_CONFIGURE_NOTIFY:
      return HandleConfigure(reinterpret_cast<const xcb_configure_notify_event_t&>(event));
    case XCB_VISIBILITY_NOTIFY:
      // A mapped window can still lie in a frame that isn't, where it can't have the focus.
      isViewable_ = true;
      if (std::exchange(isWaitingForFocus_, false)) TakeFocus();
      return false;
    case XCB_UNMAP_NOTIFY:
      isViewable_ = false;
      return false;
    case XCB_REPARENT_NOTIFY: {
      const auto parent = reinterpret_cast<const xcb_reparent_notify_event_t&>(event).parent;
      isFramed_ = !host_ && parent != x_.GetRoot();
      if (!host_ || parent != x_.GetRoot()) return false;
      // The host has gone, and the server has saved our window from it.
      Destroy();
      Withdraw(false);
      return true;
    }
    case XCB_DESTROY_NOTIFY:
      window_ = host_ = 0;
      Withdraw(false);
      return true;
    case XCB_PROPERTY_NOTIFY: {
      const xcb_atom_t name = x_.GetAtom("_NET_WM_STATE");
      const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(event);
      if (change.atom != name || !isViewable_ || host_) return false;
      const std::vector<uint32_t> state = x_.GetProperty(window_, name).GetNumbers();
      const xcb_atom_t wide = x_.GetAtom("_NET_WM_STATE_MAXIMIZED_HORZ");
      const xcb_atom_t high = x_.GetAtom("_NET_WM_STATE_MAXIMIZED_VERT");
      if (std::count(state.begin(), state.end(), wide) == 0 ||
          std::count(state.begin(), state.end(), high) == 0) {
        return false;
      }
      constexpr uint32_t kRemove = 0;
      x_.SendMessage(x_.GetRoot(), window_, "_NET_WM_STATE", {kRemove, wide, high});
      sink_.OnMaximizeRequest();
      return true;
    }
    case XCB_CLIENT_MESSAGE:
      return HandleMessage(reinterpret_cast<const xcb_client_message_event_t&>(event));
    default:
      return false;
  }
}

bool X11Window::HandleMessage(const xcb_client_message_event_t& event) {
  const uint32_t* data = event.data.data32;
  if (event.type == x_.GetAtom("WM_PROTOCOLS") && data[0] == x_.GetAtom("WM_DELETE_WINDOW")) {
    sink_.OnCloseRequest();
    return true;
  }
  const xcb_atom_t copy = x_.GetAtom("XdndActionCopy");
  if (event.type == x_.GetAtom("XdndPosition")) {
    x_.SendMessage(data[0], data[0], "XdndStatus", {window_, acceptsDrops_, 0, 0, copy});
    x_.Flush();
    return false;
  }
  if (event.type != x_.GetAtom("XdndDrop")) return false;
  const std::optional<Bytes> list = desktop_.GetClipboard().TakeDropped("text/uri-list", data[2]);
  x_.SendMessage(data[0], data[0], "XdndFinished", {window_, list.has_value(), copy});
  x_.Flush();
  if (!list) return false;
  sink_.OnDrop(ReadAddresses({reinterpret_cast<const char*>(list->data()), list->size()}));
  return true;
}

}  // namespace plat
