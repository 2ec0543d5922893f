#pragma once

#include <memory>

class YControl;

/// The window in which the user chooses skin, size and colours of all windows of the program. They
/// change at once; "cancel" gives back what was there, and "ok" keeps it for every later start.
std::unique_ptr<YControl> YMakeStyleWindow(YControl& owner);

/// The one that is open, or null. Another one beside it would take back what the user does in it.
YControl* YFindStyleWindow();

/// The same for those who draw skins: it changes the colours, and loads and saves the definition.
std::unique_ptr<YControl> YMakeDefinitionWindow(YControl& owner);
