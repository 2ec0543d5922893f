/*
 * Sets up the plain controls that group others or keep room free, by giving fields of the common
 * control base their values in the constructors.
 */
#include "gui/window/panels.h"

YPanel::YPanel(YControl* parentControl, const YString& name, bool withBackground)
    : YControl(parentControl, name) {
  tabStop = false;
  noPressRepaint = true;
  controlType = withBackground ? YControlType::Panel : YControlType::Empty;
  ApplyStyleDefaultSize();
}

// Passing false gives it the type Empty, not Panel.
YContainer::YContainer(YControl* parentControl, const YString& name)
    : YPanel(parentControl, name, false) {
  helpFromSubControls = true;
}

YSpacer::YSpacer(YControl* parentControl, const YString& name, YPoint size)
    : YControl(parentControl, name) {
  tabStop = false;
  controlType = YControlType::Empty;
  minClientWidth = size.x;
  minClientHeight = size.y;
  layoutRatioX = layoutRatioY = 0;
}
