#pragma once

#include "text/string.h"

/// Web addresses.
namespace YURL {

/// Whether an address starts with a scheme and a server. One of a path alone may still hold another
/// address behind its "?".
bool NamesServer(const YString& url);
/// Takes an address apart; the path is "/" and the port 80 unless it names others.
void Parse(const YString& url, YString& host, YString& path, uint16_t& port);
/// Where a reference such as a redirect leads from a path of the same server.
YString Resolve(const YString& path, const YString& reference);

/// A path as a request line may hold it.
YString EncodePath(const YString& path);
/// A value for a form: UTF-8, with only letters and digits left as they are.
YString EncodeFormValue(const YString& value);

}  // namespace YURL
