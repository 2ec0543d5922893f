#pragma once

#include <string>
#include <string_view>

namespace plat {

/// Between the text of our windows and that of X. What isn't valid becomes U+FFFD.
std::string ToUtf8(std::u16string_view text);
std::u16string ToUtf16(std::string_view text);
/// For old programs; what they don't know becomes a question mark.
std::string ToLatin1(std::u16string_view text);

}  // namespace plat
