#pragma once

#include <xcb/xcb.h>

#include <cstdint>
#include <cstdlib>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace plat {

struct Free {
  void operator()(void* block) const { std::free(block); }
};
template <class T>
using Malloced = std::unique_ptr<T, Free>;
using Event = Malloced<xcb_generic_event_t>;

/// The kind of an event, without the bit that marks those which another program has sent.
inline int GetKind(const xcb_generic_event_t& event) {
  return event.response_type & 0x7F;
}

/// A connection to an X server, with one descriptor that tells of its events, of what this process
/// has to say to itself, and of the next timer.
///
/// Errors of the server don't matter here: hosts destroy windows whenever they like. They end no
/// process, since this isn't Xlib.
class X11Connection {
 public:
  /// Null when no server answers, or none that shows 8 bits of each colour.
  static std::unique_ptr<X11Connection> Open();
  ~X11Connection();
  X11Connection(const X11Connection&) = delete;
  X11Connection& operator=(const X11Connection&) = delete;

  operator xcb_connection_t*() const { return connection_; }
  xcb_window_t GetRoot() const { return screen_->root; }
  /// What windows are made of, whatever their hosts are made of.
  xcb_visualid_t GetVisual() const { return visual_; }
  xcb_colormap_t GetColormap() const { return colormap_; }
  static constexpr uint8_t kDepth = 24;
  bool IsLost() const { return xcb_connection_has_error(connection_) != 0; }

  xcb_atom_t GetAtom(std::string_view name);

  /// Waits for the answer to a request; null when there is none. Events that come in meanwhile are
  /// kept, and the descriptor tells of them.
  template <auto Reply, class Cookie>
  auto Get(Cookie cookie) {
    using Result = std::remove_pointer_t<decltype(Reply(connection_, cookie, nullptr))>;
    Malloced<Result> reply(Reply(connection_, cookie, nullptr));
    Collect();
    return reply;
  }
  struct Property {
    xcb_atom_t type = XCB_ATOM_NONE;
    int format = 0;
    std::vector<std::byte> bytes;

    std::string_view GetText() const {
      return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
    /// The numbers of a property of 32 bits.
    std::vector<uint32_t> GetNumbers() const;
  };
  Property GetProperty(xcb_window_t window, xcb_atom_t name, bool remove = false);
  void SetProperty(xcb_window_t window, xcb_atom_t name, xcb_atom_t type,
                   const std::vector<uint32_t>& numbers);
  void SetProperty(xcb_window_t window, std::string_view name, xcb_atom_t type,
                   const std::vector<uint32_t>& numbers) {
    SetProperty(window, GetAtom(name), type, numbers);
  }
  void SetText(xcb_window_t window, std::string_view name, xcb_atom_t type, std::string_view text);
  /// Tells a program something about a window. Window managers listen at the root.
  void SendMessage(xcb_window_t to, xcb_window_t about, std::string_view type,
                   const std::vector<uint32_t>& numbers);

  /// The next event that has come in, or null.
  Event TakeEvent();
  void PutBack(Event event) { events_.push_front(std::move(event)); }

  /// Sends what waits to be sent. The library may read events while it does.
  void Flush();

  int GetDescriptor() const { return epoll_; }
  /// From now on the descriptor tells of nothing. That of a dead server would always be readable,
  /// and the loops of hosts would run without a pause.
  void Silence();
  /// Any thread: makes the descriptor readable.
  void Signal();
  /// By the clock of `GetTime`; -1 for no timer.
  void SetTimer(int64_t due);
  static int64_t GetTime();
  /// Waits for the descriptor, or only for the server; false when time is up.
  bool Wait(int milliseconds);
  bool WaitForServer(int milliseconds);

  /// Waits until the server has taken the last image.
  void WaitForImage();
  /// Copies a part of an image to the same place of a window.
  void PutImage(xcb_window_t window, const uint32_t* pixels, int stride, int x, int y, int w,
                int h);

 private:
  X11Connection() = default;
  void Collect();
  void FindVisual();
  bool ReserveShared(size_t size);
  void ReleaseShared();

  xcb_connection_t* connection_ = nullptr;
  const xcb_screen_t* screen_ = nullptr;
  xcb_visualid_t visual_ = 0;
  xcb_colormap_t colormap_ = 0;
  xcb_gcontext_t context_ = 0;
  std::map<std::string, xcb_atom_t, std::less<>> atoms_;
  std::deque<Event> events_;
  int epoll_ = -1, signal_ = -1, timer_ = -1;

  // Memory through which images reach a server on the same machine.
  bool hasShared_ = false;
  uint32_t segment_ = 0;
  void* shared_ = nullptr;
  size_t sharedSize_ = 0;
  xcb_get_input_focus_cookie_t sharedInUse_ = {};
};

}  // namespace plat
