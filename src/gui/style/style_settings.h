#pragma once

#include <memory>

class YStyle;

/// The style that the user has chosen, with colours and sizes. They lie in "Style.cfg" among the
/// library's settings.
namespace YStyleSettings {

/// The style as the user left it, or the usual one at the first start. Where no skins are
/// installed, or the chosen one is faulty, it is the library's own.
std::unique_ptr<YStyle> CreateStyle();
void Save(YStyle& style);
/// Forgets them; the next start begins with the usual ones.
void Reset();

}  // namespace YStyleSettings
