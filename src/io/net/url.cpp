#include "io/net/url.h"

namespace {
template <class Test>
YString Encode(const YDataBlock& bytes, Test isKept) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  YString text;
  YStringBuilder builder(text);
  for (const uint8_t byte : bytes.Bytes()) {
    if (isKept(byte)) {
      builder.AppendChar(byte);
    } else {
      builder.AppendChar(u'%');
      builder.AppendChar(static_cast<char16_t>(kDigits[byte >> 4]));
      builder.AppendChar(static_cast<char16_t>(kDigits[byte & 15]));
    }
  }
  builder.Flush();
  return text;
}
}  // namespace

namespace YURL {

bool NamesServer(const YString& url) {
  const int32_t scheme = url.Find("://");
  return scheme >= 0 && url.FindChar(u'/') > scheme;
}

void Parse(const YString& url, YString& host, YString& path, uint16_t& port) {
  const YString rest = NamesServer(url) ? url.Mid(url.Find("://") + 3) : url;
  const int32_t slash = rest.FindChar(u'/');
  path = slash < 0 ? YString("/") : rest.Mid(slash);
  host = slash < 0 ? rest : rest.Mid(0, slash);
  port = 0;
  const int32_t colon = host.FindChar(u':');
  if (colon >= 0) {
    port = static_cast<uint16_t>(host.Mid(colon + 1).ToInteger());
    host = host.Mid(0, colon);
  }
  if (port == 0) port = 80;
}

YString Resolve(const YString& path, const YString& reference) {
  if (reference[0] == u'/') return reference;
  const int32_t query = path.FindChar(u'?');
  const int32_t slash = path.ReverseFindChar(u'/', query < 0 ? YString::kWhole : query);
  return path.Mid(0, slash + 1) + reference;
}

YString EncodePath(const YString& path) {
  const auto isKept = [](uint8_t byte) { return byte > ' ' && byte < 0x80; };
  std::vector<uint8_t> latin;
  for (int32_t i = 0; i < path.Length(); ++i) {
    if (path[i] > 0xFF) return Encode(path.ToUTF8(), isKept);
    latin.push_back(static_cast<uint8_t>(path[i]));
  }
  return Encode(YDataBlock(std::move(latin)), isKept);
}

YString EncodeFormValue(const YString& value) {
  return Encode(value.ToUTF8(), [](uint8_t byte) {
    return (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') ||
           (byte >= 'a' && byte <= 'z');
  });
}

}  // namespace YURL
