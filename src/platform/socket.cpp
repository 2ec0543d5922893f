/*
 * Drives a non-blocking IPv4 socket, so that connecting, sending and receiving can be bounded in
 * time and stopped. Each tries its system call first and turns to Wait() only when that can't
 * finish at once. Open() must come before Connect(), and errno carries the reason from a failed
 * call to the next decision.
 */
#include "platform/socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <memory>

std::optional<uint32_t> PlatformSocket::Resolve(const std::string& host) {
  addrinfo hints = {};
  hints.ai_family = AF_INET;
  hints.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return std::nullopt;
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> list(found, &freeaddrinfo);
  sockaddr_in address;
  // The hints admit only IPv4, so the first entry holds a sockaddr_in.
  std::memcpy(&address, list->ai_addr, sizeof address);
  return address.sin_addr.s_addr;
}

bool PlatformSocket::Open() {
  Close();
  socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP);
  return IsOpen();
}

void PlatformSocket::Close() {
  if (IsOpen()) close(socket_);
  socket_ = -1;
}

bool PlatformSocket::Wait(short events) {
  // Nothing but time ends a wait that was asked to stop.
  constexpr std::chrono::milliseconds kLongestStep(50);
  // Signals, which some hosts send all the time, must not prolong the wait.
  const auto last = std::min(Clock::now() + timeLimit, end);
  pollfd waiting = {socket_, events, 0};
  while (!stop.stop_requested()) {
    // Rounding up turns a remaining 0.4 ms into 1 ms; as 0 it would end the wait too early.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(last - Clock::now());
    const auto step = std::clamp(left, std::chrono::milliseconds(0), kLongestStep);
    const int ready = poll(&waiting, 1, static_cast<int>(step.count()));
    // With 120 ms left the steps are about 50, 50 and 20, and only the last counts as a timeout. A
    // deadline already past still gets one poll of 0 ms, so a ready socket succeeds.
    timedOut_ = ready == 0 && left <= step;
    if (timedOut_ || (ready < 0 && errno != EINTR)) return false;
    if (ready > 0) return true;
  }
  return false;
}

bool PlatformSocket::Connect(uint32_t address, uint16_t port) {
  if (stop.stop_requested()) return false;
  sockaddr_in target = {};
  target.sin_family = AF_INET;
  target.sin_port = htons(port);
  target.sin_addr.s_addr = address;
  if (connect(socket_, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0) return true;
  // After either error the connection attempt goes on in the background.
  if (errno != EINPROGRESS && errno != EINTR) return false;
  if (!Wait(POLLOUT)) return false;
  // Being writable only means that the attempt has ended; SO_ERROR tells whether it worked.
  int error = 0;
  socklen_t size = sizeof error;
  return getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

template <class Move>
int64_t PlatformSocket::Repeat(short events, Move move) {
  while (!stop.stop_requested()) {
    const int64_t moved = move();
    if (moved >= 0) return moved;
    const bool mustWait = errno == EAGAIN || errno == EWOULDBLOCK;
    // A signal leads straight to another try, a full or empty buffer only after Wait() has
    // succeeded.
    if (errno != EINTR && !(mustWait && Wait(events))) break;
  }
  return -1;
}

int64_t PlatformSocket::Send(const void* bytes, size_t size) {
  // Without the flag, a closed connection would end the whole host.
  return Repeat(POLLOUT, [&] { return send(socket_, bytes, size, MSG_NOSIGNAL); });
}

int64_t PlatformSocket::Receive(void* buffer, size_t size) {
  return Repeat(POLLIN, [&] { return recv(socket_, buffer, size, 0); });
}
