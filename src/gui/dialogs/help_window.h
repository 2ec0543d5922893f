#pragma once

#include "gui/window/content.h"

class YControl;
enum class YHelpRequest : int32_t;

/// Shows a help text until the user closes it. It belongs to the window `owner`.
void YShowHelpWindow(const YContentDataRef& content, YControl& owner, const YString& title = {});

/// Shows the help on a control, if there is any. One who has asked for it with the help button of a
/// window is told when there is none; F1 over the wrong place stays silent. For a page the user
/// chooses a file.
void YShowControlHelp(YHelpRequest request, YControl& control);
