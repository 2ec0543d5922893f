#pragma once

#include "io/files/stream.h"
#include "platform/socket.h"

/// Where a server is.
struct YNetAddress {
  /// Finds a host by its name or by an address such as "192.168.1.20".
  void ResolveName(const YString& host);
  static YString FormatIPv4(uint32_t address);

  uint32_t address = 0;  // in network order
};

/// A TCP connection: `Write` sends, `Read` receives. Both wait for the other side, and throw when
/// it is silent for half a minute.
class YSocketStream : public YStream {
 public:
  void Write(const void* data, int64_t count) override;
  /// Waits for as many bytes as asked. Less come only at the end of the connection, and -1 behind
  /// it.
  int64_t Read(void* buffer, int64_t count) override;
  void Close() { socket_.Close(); }

  void SetTimeLimit(std::chrono::milliseconds limit) { socket_.timeLimit = limit; }

 protected:
  PlatformSocket socket_;
};

/// A connection to a server.
class YTCPClient : public YSocketStream {
 public:
  void Open(const YString& host, uint16_t port);
};
