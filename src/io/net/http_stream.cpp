#include "io/net/http_stream.h"

#include <algorithm>

#include "io/files/text_stream.h"
#include "io/net/url.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {
[[noreturn]] void Fail(const YString& message) {
  throw YException(Translate(message), YErrorCode::Http);
}

YString Trimmed(YString text) {
  text.Trim();
  return text;
}

YString Join(const YFormFields& fields) {
  YString joined;
  for (const YAttribute& field : fields) {
    if (!joined.IsEmpty()) joined += u'&';
    joined += field.name + "=" + YURL::EncodeFormValue(field.value);
  }
  return joined;
}
}  // namespace

void YHTTPStream::OpenURL(const YString& host, const YString& path, const YFormFields& fields,
                          uint16_t port) {
  socket_.end = PlatformSocket::Clock::now() + longestTime;
  received_ = 0;
  Connect(host, port);
  isPost_ = false;
  path_ = path;
  fields_ = Join(fields);
}

void YHTTPStream::Open(const YString& host, const YString& path, const YFormFields& fields,
                       uint16_t port) {
  OpenURL(host, path, fields, port);
  isPost_ = true;
}

void YHTTPStream::Connect(const YString& host, uint16_t port) {
  status_ = -1;
  YTCPClient::Open(host, port);
  host_ = host;
  port_ = port;
}

bool YHTTPStream::Request(int redirectsLeft) {
  Send();
  ReadHead();
  if (redirectsLeft < 1 || status_ / 100 != 3) return status_ / 100 == 2;

  const YString location = GetHeader("Location");
  YString host = host_;
  uint16_t port = port_;
  if (YURL::NamesServer(location)) {
    YURL::Parse(location, host, path_, port);
  } else {
    path_ = YURL::Resolve(path_, location);
  }
  // What a user has written is meant for one server.
  if (isPost_ && !(host == host_ && port == port_)) return false;
  if (!isPost_) fields_.SetEmpty();
  Connect(host, port);
  return Request(redirectsLeft - 1);
}

void YHTTPStream::Send() {
  // The fields are ASCII by now, so their length is also their size.
  YString request = isPost_ ? YString("POST ") : YString("GET ");
  request += YURL::EncodePath(path_);
  if (!isPost_ && !fields_.IsEmpty()) request += "?" + fields_;
  request += " HTTP/1.0\r\n";
  if (isPost_) {
    request += YFormat("Content-Type: application/x-www-form-urlencoded\r\nContent-Length: {0}\r\n",
                       fields_.Length());
  }
  request += YFormat("Host: {0}:{1}\r\nConnection: Close\r\n\r\n", host_, port_);
  if (isPost_) request += fields_;
  WriteString(request);
}

void YHTTPStream::ReadHead() {
  replyHeaders_.Clear();
  contentLength_ = 0;
  bodyLeft_ = -1;
  YTextReader reader(*this, "utf-8", 1);  // so that the body stays in the connection
  YString line;
  if (!reader.ReadLine(line)) Fail("Invalid HTTP reply header.");
  const int32_t space = line.FindChar(u' ');
  if (space < 0) Fail("Invalid HTTP reply header line.");
  status_ = static_cast<int>(line.Mid(space + 1, 3).ToInteger());
  statusText_ = Trimmed(line.Mid(space + 4));

  while (true) {
    if (!reader.ReadLine(line)) Fail("YHTTPStream reading HTTP reply header.");
    if (line.IsEmpty()) break;
    const int32_t colon = line.FindChar(u':');
    if (colon < 0) Fail("YHTTPStream invalid HTTP reply header line.");
    replyHeaders_.Add({Trimmed(line.Mid(0, colon)), Trimmed(line.Mid(colon + 1))});
  }
  replyHeaders_.Sort();
  const int32_t length = replyHeaders_.Find("Content-length");
  if (length < 0) return;
  bodyLeft_ = replyHeaders_[length].value.ToInteger();
  contentLength_ = std::max<int64_t>(bodyLeft_, 0);
}

const YString& YHTTPStream::GetHeader(const YString& name) const {
  const int32_t index = replyHeaders_.Find(name);
  if (index < 0) Fail("Requested HTTP header not found.");
  return replyHeaders_[index].value;
}

int64_t YHTTPStream::Read(void* buffer, int64_t count) {
  const int64_t wanted = bodyLeft_ < 0 ? count : std::min(count, bodyLeft_);
  if (wanted < 1) return 0;
  const int64_t got = YTCPClient::Read(buffer, wanted);
  received_ += std::max<int64_t>(got, 0);
  if (received_ > largestReply) Fail("The reply of the server is too long.");
  // Some servers keep the connection open, so that only the size tells the end. And a reply that
  // stops before it is none.
  if (bodyLeft_ < 0) return got;
  if (got < wanted) ThrowReadFailure();
  bodyLeft_ -= got;
  return got;
}

YString YHTTPStream::MakeMessage(const YString& reply) {
  constexpr int32_t kLongest = 300;
  std::u16string text = reply.Mid(0, kLongest).ToStdWide();
  std::ranges::replace_if(
      text, [](char16_t character) { return character < u' '; }, u' ');
  if (reply.Length() > kLongest) text += u"...";
  return Trimmed(YString::FromWide(text));
}
