/*
 * Keeps a position between two limits, paints it as a percentage and repaints as little as a
 * change needs. The text, the shown span and the edge of the bar all come from GetFraction.
 */
#include "gui/controls/progress_bar.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/help_text.h"
#include "gui/draw/attributes.h"
#include "gui/draw/drawer.h"
#include "gui/draw/text_flags.h"
#include "gui/window/window_state.h"

YProgressBar::YProgressBar(YControl* parentControl, const YString& name, double from, double to)
    : YControl(parentControl, name), minimum(from), maximum(to), position_(from) {
  controlType = YControlType::ProgressBar;
  layoutRatioY = 0;
  tabStop = false;
  ApplyStyleDefaultSize();
}

double YProgressBar::GetFraction() const {
  const YSharedControlLock lock(*this);
  // Equal limits count as finished, which also avoids a division by zero. The result isn't
  // limited: 150 in 0 to 100 gives 1.5.
  return maximum == minimum ? 1 : (position_ - minimum) / (maximum - minimum);
}

int32_t YProgressBar::GetPercent() const {
  // The clamp keeps the product within int32_t. Halves round up: 0.125 gives 13.
  return static_cast<int32_t>(std::floor(std::clamp(GetFraction(), -1e6, 1e6) * 100 + 0.5));
}

void YProgressBar::SetPosition(double position) {
  const YControlLock lock(*this);
  if (position == position_) return;
  const auto getEdge = [&] {
    return static_cast<int32_t>((width - 1) * std::clamp(GetFraction(), 0.0, 1.0));
  };
  // Both old values must be taken before `position_` changes. If the percentage stays, only the
  // strip between the edges is repainted: from 50 to 50.4 at width 1001, that is 500 to 504.
  const int32_t oldPercent = GetPercent();
  const int32_t oldEdge = getEdge();
  position_ = position;
  if (GetPercent() != oldPercent) {
    Invalidate();
  } else {
    const int32_t edge = getEdge();
    InvalidateRect({std::min(oldEdge, edge), 0, std::max(oldEdge, edge), height - 1});
  }
}

void YProgressBar::PaintContent(YDrawer& drawer) {
  drawer.AlignedTextOut(drawer.GetStdFont(font), clientRect,
                        YString::FromInteger(GetPercent()) + "%", YTextCaption | YTextCenter,
                        drawer.GetStdColor(YStdColor::Text), YColorOp::AlphaBlend);
}

void YProgressBar::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  ReadAttribute(element, "mmin", minimum);
  ReadAttribute(element, "mmax", maximum);
  ReadAttribute(element, "value", position_);
}

void YProgressBar::GetHelpDescription(YXMLItem& item) const {
  YControl::GetHelpDescription(item);
  YWriteHelp({"Progress-bar",
              "Progressbar shows state during a time consuming operation. The operation shall "
              "finish when the percentage reaches 100%."},
             item);
}
