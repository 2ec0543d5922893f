#pragma once

#include <optional>

#include "gui/controls/button.h"

/// A button that explains itself: a title above a description, beside an icon. Both texts may have
/// markup.
class YButtonWithInfo : public YButton {
 public:
  YButtonWithInfo(YControl* parent, const YString& name, const YString& title,
                  const YString& description, std::optional<YStdIcon> icon = {});
};
