#include "io/net/socket_stream.h"

#include <cstring>

#include "text/exception.h"
#include "text/formatter.h"

namespace {
YException NetworkError(const YString& message) {
  return YException(message, YErrorCode::Network);
}
}  // namespace

void YNetAddress::ResolveName(const YString& host) {
  const auto found = PlatformSocket::Resolve(host.ToStdString());
  if (!found)
    throw NetworkError(YFormat(Translate("Could not resolve network name \"{0}\"."), host));
  address = *found;
}

YString YNetAddress::FormatIPv4(uint32_t address) {
  uint8_t bytes[4];
  std::memcpy(bytes, &address, sizeof bytes);
  return YFormat("{0}.{1}.{2}.{3}", bytes[0], bytes[1], bytes[2], bytes[3]);
}

void YSocketStream::Write(const void* data, int64_t count) {
  if (!socket_.IsOpen()) throw NetworkError(Translate("Could not write to socket stream."));
  const auto* bytes = static_cast<const uint8_t*>(data);
  for (int64_t sent = 0; sent < count;) {
    const int64_t moved = socket_.Send(bytes + sent, static_cast<size_t>(count - sent));
    if (moved < 1) {
      throw NetworkError(sent == 0 ? Translate("All data were not sent before target disconnected.")
                                   : Translate("Not all data have been sent."));
    }
    sent += moved;
  }
}

int64_t YSocketStream::Read(void* buffer, int64_t count) {
  if (!socket_.IsOpen()) {
    throw NetworkError(Translate("The network socket stream has not been initialized."));
  }
  auto* bytes = static_cast<uint8_t*>(buffer);
  int64_t received = 0;
  while (received < count) {
    const int64_t moved = socket_.Receive(bytes + received, static_cast<size_t>(count - received));
    if (moved < 0 && socket_.HasTimedOut()) {
      throw NetworkError(Translate("The server does not answer."));
    }
    if (moved < 1) return received > 0 ? received : -1;
    received += moved;
  }
  return received;
}

void YTCPClient::Open(const YString& host, uint16_t port) {
  if (!socket_.Open()) throw NetworkError(Translate("Could not create TCP socket."));
  YNetAddress remote;
  remote.ResolveName(host);
  if (socket_.Connect(remote.address, port)) return;
  throw NetworkError(
      YFormat(Translate("Could not connect to a TCP server (host {0}, port {1}, code {2})."),
              YNetAddress::FormatIPv4(remote.address), port, -1));
}
