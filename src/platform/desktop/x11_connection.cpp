#include "platform/desktop/x11_connection.h"

#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/ipc.h>
#include <sys/shm.h>
#include <sys/timerfd.h>
#include <unistd.h>
#include <xcb/shm.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <utility>

namespace plat {
namespace {

void Listen(int epoll, int descriptor) {
  epoll_event event = {};
  event.events = EPOLLIN;
  event.data.fd = descriptor;
  epoll_ctl(epoll, EPOLL_CTL_ADD, descriptor, &event);
}

bool Poll(int descriptor, int milliseconds) {
  pollfd waiting = {descriptor, POLLIN, 0};
  // A signal shortens the wait; whoever waits looks at the time anyway.
  const int ready = poll(&waiting, 1, milliseconds);
  return ready > 0 || (ready < 0 && errno == EINTR);
}

}  // namespace

std::unique_ptr<X11Connection> X11Connection::Open() {
  std::unique_ptr<X11Connection> result(new X11Connection);
  int number = 0;
  result->connection_ = xcb_connect(nullptr, &number);
  if (result->IsLost()) return nullptr;
  auto screens = xcb_setup_roots_iterator(xcb_get_setup(result->connection_));
  for (; number > 0 && screens.rem > 1; --number) xcb_screen_next(&screens);
  result->screen_ = screens.data;
  result->FindVisual();
  if (!result->visual_) return nullptr;

  xcb_connection_t* connection = result->connection_;
  result->colormap_ = xcb_generate_id(connection);
  xcb_create_colormap(connection, XCB_COLORMAP_ALLOC_NONE, result->colormap_, result->GetRoot(),
                      result->visual_);
  const auto* shared = xcb_get_extension_data(connection, &xcb_shm_id);
  result->hasShared_ = shared && shared->present;

  result->epoll_ = epoll_create1(EPOLL_CLOEXEC);
  result->signal_ = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
  result->timer_ = timerfd_create(CLOCK_MONOTONIC, TFD_CLOEXEC | TFD_NONBLOCK);
  if (result->epoll_ < 0 || result->signal_ < 0 || result->timer_ < 0) return nullptr;
  for (const int each : {xcb_get_file_descriptor(connection), result->signal_, result->timer_}) {
    Listen(result->epoll_, each);
  }
  return result;
}

X11Connection::~X11Connection() {
  ReleaseShared();
  xcb_disconnect(connection_);
  for (const int each : {epoll_, signal_, timer_}) {
    if (each >= 0) close(each);
  }
}

void X11Connection::FindVisual() {
  for (auto depth = xcb_screen_allowed_depths_iterator(screen_); depth.rem;
       xcb_depth_next(&depth)) {
    if (depth.data->depth != kDepth) continue;
    for (auto visual = xcb_depth_visuals_iterator(depth.data); visual.rem;
         xcb_visualtype_next(&visual)) {
      const xcb_visualtype_t& type = *visual.data;
      const bool fits = type._class == XCB_VISUAL_CLASS_TRUE_COLOR && type.red_mask == 0xFF0000 &&
                        type.green_mask == 0xFF00 && type.blue_mask == 0xFF;
      // The server's own is the quickest.
      if (fits && (!visual_ || type.visual_id == screen_->root_visual)) visual_ = type.visual_id;
    }
  }
}

xcb_atom_t X11Connection::GetAtom(std::string_view name) {
  const auto found = atoms_.find(name);
  if (found != atoms_.end()) return found->second;
  const auto length = static_cast<uint16_t>(name.size());
  const auto reply =
      Get<xcb_intern_atom_reply>(xcb_intern_atom(connection_, false, length, name.data()));
  if (!reply) return XCB_ATOM_NONE;
  return atoms_[std::string(name)] = reply->atom;
}

std::vector<uint32_t> X11Connection::Property::GetNumbers() const {
  std::vector<uint32_t> numbers(format == 32 ? bytes.size() / 4 : 0);
  if (!numbers.empty()) std::memcpy(numbers.data(), bytes.data(), numbers.size() * 4);
  return numbers;
}

X11Connection::Property X11Connection::GetProperty(xcb_window_t window, xcb_atom_t name,
                                                   bool remove) {
  constexpr uint32_t kEverything = 0x1FFFFFFF;
  const auto reply = Get<xcb_get_property_reply>(
      xcb_get_property(connection_, remove, window, name, XCB_ATOM_ANY, 0, kEverything));
  if (!reply) return {};
  const auto* bytes = static_cast<const std::byte*>(xcb_get_property_value(reply.get()));
  const int size = xcb_get_property_value_length(reply.get());
  return {reply->type, reply->format, {bytes, bytes + size}};
}

void X11Connection::SetProperty(xcb_window_t window, xcb_atom_t name, xcb_atom_t type,
                                const std::vector<uint32_t>& numbers) {
  xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, window, name, type, 32,
                      static_cast<uint32_t>(numbers.size()), numbers.data());
}

void X11Connection::SetText(xcb_window_t window, std::string_view name, xcb_atom_t type,
                            std::string_view text) {
  xcb_change_property(connection_, XCB_PROP_MODE_REPLACE, window, GetAtom(name), type, 8,
                      static_cast<uint32_t>(text.size()), text.data());
}

void X11Connection::SendMessage(xcb_window_t to, xcb_window_t about, std::string_view type,
                                const std::vector<uint32_t>& numbers) {
  xcb_client_message_event_t event = {};
  event.response_type = XCB_CLIENT_MESSAGE;
  event.format = 32;
  event.window = about;
  event.type = GetAtom(type);
  std::copy(numbers.begin(), numbers.end(), event.data.data32);
  const uint32_t mask =
      to == GetRoot() ? XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY
                      : 0;
  xcb_send_event(connection_, false, to, mask, reinterpret_cast<const char*>(&event));
}

// ---- Events

void X11Connection::Collect() {
  const size_t before = events_.size();
  while (auto* event = xcb_poll_for_queued_event(connection_)) events_.emplace_back(event);
  if (events_.size() > before) Signal();
}

Event X11Connection::TakeEvent() {
  if (events_.empty()) return Event(xcb_poll_for_event(connection_));
  Event event = std::move(events_.front());
  events_.pop_front();
  return event;
}

void X11Connection::Silence() {
  for (const int each : {xcb_get_file_descriptor(connection_), signal_, timer_}) {
    epoll_ctl(epoll_, EPOLL_CTL_DEL, each, nullptr);
  }
}

void X11Connection::Signal() {
  const uint64_t one = 1;
  [[maybe_unused]] const ssize_t written = write(signal_, &one, sizeof one);
}

int64_t X11Connection::GetTime() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

void X11Connection::SetTimer(int64_t due) {
  itimerspec time = {};
  if (due >= 0) {
    time.it_value.tv_sec = due / 1000;
    time.it_value.tv_nsec = due % 1000 * 1'000'000 + 1;  // 0 would stop it
  }
  timerfd_settime(timer_, TFD_TIMER_ABSTIME, &time, nullptr);
}

void X11Connection::Flush() {
  xcb_flush(connection_);
  Collect();
}

bool X11Connection::Wait(int milliseconds) {
  Flush();
  if (!Poll(epoll_, milliseconds)) return false;
  uint64_t count;
  [[maybe_unused]] const ssize_t taken = read(signal_, &count, sizeof count);
  return true;
}

bool X11Connection::WaitForServer(int milliseconds) {
  Flush();
  return !events_.empty() || Poll(xcb_get_file_descriptor(connection_), milliseconds);
}

// ---- Images

void X11Connection::ReleaseShared() {
  if (!shared_) return;
  xcb_shm_detach(connection_, segment_);
  shmdt(shared_);
  shared_ = nullptr;
  sharedSize_ = 0;
}

void X11Connection::WaitForImage() {
  if (sharedInUse_.sequence) Get<xcb_get_input_focus_reply>(std::exchange(sharedInUse_, {}));
}

bool X11Connection::ReserveShared(size_t size) {
  if (!hasShared_) return false;
  WaitForImage();
  if (size <= sharedSize_) return true;
  // A window that grows under the user's hand asks for more at each step, and new memory costs more
  // than the whole picture.
  if (sharedSize_ > 0) size += size / 2;
  ReleaseShared();
  const int id = shmget(IPC_PRIVATE, size, IPC_CREAT | 0600);
  void* memory = id < 0 ? nullptr : shmat(id, nullptr, 0);
  hasShared_ = memory && memory != reinterpret_cast<void*>(-1);
  if (hasShared_) {
    segment_ = xcb_generate_id(connection_);
    // A server on another machine refuses.
    const Malloced<xcb_generic_error_t> error(xcb_request_check(
        connection_,
        xcb_shm_attach_checked(connection_, segment_, static_cast<uint32_t>(id), true)));
    Collect();
    hasShared_ = !error;
    if (error) shmdt(memory);
  }
  // It ends with the last who has it.
  if (id >= 0) shmctl(id, IPC_RMID, nullptr);
  if (!hasShared_) return false;
  shared_ = memory;
  sharedSize_ = size;
  return true;
}

void X11Connection::PutImage(xcb_window_t window, const uint32_t* pixels, int stride, int x, int y,
                             int w, int h) {
  if (w <= 0 || h <= 0) return;
  if (!context_) {
    context_ = xcb_generate_id(connection_);
    xcb_create_gc(connection_, context_, window, XCB_GC_GRAPHICS_EXPOSURES,
                  std::array<uint32_t, 1>{0}.data());
  }
  const auto copy = [&](uint32_t* to, int first, int rows) {
    for (int row = first; row < first + rows; ++row, to += w) {
      std::copy_n(pixels + static_cast<ptrdiff_t>(y + row) * stride + x, w, to);
    }
  };
  const auto at = [](int value) { return static_cast<int16_t>(value); };
  const auto length = [](int value) { return static_cast<uint16_t>(value); };
  const size_t rowSize = static_cast<size_t>(w) * 4;
  if (ReserveShared(rowSize * h)) {
    copy(static_cast<uint32_t*>(shared_), 0, h);
    xcb_shm_put_image(connection_, window, context_, length(w), length(h), 0, 0, length(w),
                      length(h), at(x), at(y), kDepth, XCB_IMAGE_FORMAT_Z_PIXMAP, false, segment_,
                      0);
    sharedInUse_ = xcb_get_input_focus(connection_);
  } else {
    const size_t most = (xcb_get_maximum_request_length(connection_) - 8ull) * 4;
    const int rows = std::max(1, static_cast<int>(std::min<size_t>(most / rowSize, h)));
    std::vector<uint32_t> block(static_cast<size_t>(w) * rows);
    for (int row = 0; row < h; row += rows) {
      const int count = std::min(rows, h - row);
      copy(block.data(), row, count);
      xcb_put_image(connection_, XCB_IMAGE_FORMAT_Z_PIXMAP, window, context_, length(w),
                    length(count), at(x), at(y + row), 0, kDepth,
                    static_cast<uint32_t>(rowSize * count),
                    reinterpret_cast<const uint8_t*>(block.data()));
    }
  }
}

}  // namespace plat
