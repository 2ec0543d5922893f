#pragma once

#include <vector>

#include "io/net/socket_stream.h"
#include "io/xml/attribute_list.h"

using YFormFields = std::vector<YAttribute>;

/// One HTTP request: open it, send it with `Request`, then read the reply's body from the stream.
class YHTTPStream : public YTCPClient {
 public:
  /// Prepares a GET with the fields in the address.
  void OpenURL(const YString& host, const YString& path, const YFormFields& fields, uint16_t port);
  /// Prepares a POST with the fields as a form.
  void Open(const YString& host, const YString& path, const YFormFields& fields, uint16_t port);

  /// Sends the request and reads the head of the reply. Returns whether the server did what was
  /// asked; otherwise the body says why not.
  bool Request(int redirectsLeft = 1);
  int GetStatus() const { return status_; }
  const YString& GetStatusText() const { return statusText_; }
  const YString& GetHeader(const YString& name) const;
  /// The size of the body that the reply announces, or 0.
  int64_t GetSize() override { return contentLength_; }

  int64_t Read(void* buffer, int64_t count) override;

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
};
