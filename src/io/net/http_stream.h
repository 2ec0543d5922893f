#pragma once

#include <vector>

#include "io/net/socket_stream.h"
#include "io/xml/attribute_list.h"

using YFormFields = std::vector<YAttribute>;

/// One HTTP request: open it, send it with `Request`, then read the reply's body from the stream.
///
/// Servers may be slow or hostile: a request fails when it takes too long or too much comes back.
class YHTTPStream : public YTCPClient {
 public:
  YHTTPStream() = default;
  /// Everything fails soon after a stop was asked for.
  explicit YHTTPStream(std::stop_token stop) { socket_.stop = std::move(stop); }

  std::chrono::milliseconds longestTime = std::chrono::seconds(60);  // from the opening on
  int64_t largestReply = 16 * 1024 * 1024;

  /// Prepares a GET with the fields in the address.
  void OpenURL(const YString& host, const YString& path, const YFormFields& fields, uint16_t port);
  /// Prepares a POST with the fields as a form.
  void Open(const YString& host, const YString& path, const YFormFields& fields, uint16_t port);

  /// Sends the request and reads the head of the reply. Returns whether the server did what was
  /// asked; otherwise the body says why not. A form isn't sent on to another server.
  bool Request(int redirectsLeft = 1);
  int GetStatus() const { return status_; }
  const YString& GetStatusText() const { return statusText_; }
  const YString& GetHeader(const YString& name) const;
  /// The size of the body that the reply announces, or 0.
  int64_t GetSize() override { return contentLength_; }

  int64_t Read(void* buffer, int64_t count) override;
  /// What a server says, as a user may read it: in one line, and not too long. It is no markup.
  static YString MakeMessage(const YString& reply);

 private:
  void Connect(const YString& host, uint16_t port);
  void Send();
  void ReadHead();

  bool isPost_ = false;
  YString host_;
  uint16_t port_ = 0;
  YString path_;
  YString fields_;

  int status_ = -1;
  YString statusText_;
  YAttributeList replyHeaders_;
  int64_t contentLength_ = 0;
  int64_t bodyLeft_ = -1;  // -1: up to the end of the connection
  int64_t received_ = 0;
};
