#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <stop_token>
#include <string>

/// A TCP connection over IPv4. Addresses stand in network order.
///
/// Every call waits, but not for ever: it fails when nothing has moved for `timeLimit`, when `end`
/// has come, and soon after `stop` was asked for.
class PlatformSocket {
 public:
  PlatformSocket() = default;
  ~PlatformSocket() { Close(); }
  PlatformSocket(const PlatformSocket&) = delete;
  PlatformSocket& operator=(const PlatformSocket&) = delete;

  /// The address of a host by its name or its four numbers.
  static std::optional<uint32_t> Resolve(const std::string& host);

  bool Open();
  bool Connect(uint32_t address, uint16_t port);
  void Close();
  bool IsOpen() const { return socket_ >= 0; }

  /// Both move what can be moved at once and return its size, 0 when the other side has closed the
  /// connection, or -1 when it failed.
  int64_t Send(const void* bytes, size_t size);
  int64_t Receive(void* buffer, size_t size);
  /// Whether the last failure was no end of the connection, but that of our patience.
  bool HasTimedOut() const { return timedOut_ || stop.stop_requested(); }

  using Clock = std::chrono::steady_clock;
  std::chrono::milliseconds timeLimit = std::chrono::seconds(30);
  Clock::time_point end = Clock::time_point::max();
  std::stop_token stop;

 private:
  bool Wait(short events);
  template <class Move>
  int64_t Repeat(short events, Move move);

  int socket_ = -1;
  bool timedOut_ = false;
};
