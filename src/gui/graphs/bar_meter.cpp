/*
 * Paints a level meter as a row of small bars. PaintContent draws the whole scale faintly, then
 * lets the active ranges draw themselves over it in the order they were added. A range reads its
 * variables and calls back into DrawRange, which turns values into bar numbers by `minimum`,
 * `maximum` and `pitch`.
 */
#include "gui/graphs/bar_meter.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/draw/drawer.h"
#include "gui/draw/hsv.h"
#include "gui/window/layout.h"

YBarMeter::YBarMeter(YControl* parentControl, const YString& name) : YControl(parentControl, name) {
  tabStop = false;
  controlType = YControlType::NoBackground;
}

// The text starts empty, and the caller fills it through the returned button. `textSize` is a
// least width below the meter, but a least height beside it.
YButton& YBarMeter::AddText(bool below, YStdFont textFont, int32_t textSize) {
  auto& text = AddChild<YButton>("text", YContentDataRef::FromText({}));
  text.SetControlType(YControlType::NoBackground);
  text.SetFont(textFont);
  if (below) {
    text.minClientWidth = textSize;
    AddLayout<YLayoutBottom>().AddControl(text);
  } else {
    text.minClientHeight = textSize;
    AddLayout<YLayoutRight>().AddControl(text);
  }
  return text;
}

void YBarMeter::PaintContent(YDrawer& drawer) {
  const YColor shape = drawer.GetStdColor(YStdColor::Shape);
  DrawRange(drawer, minimum, maximum, shape.WithAlpha((shape.alpha + 1) / 8));
  for (const auto& range : ranges_) {
    if (range->active) range->Draw(*this, drawer);
  }
}

void YBarMeter::Range2Colors::Draw(const YBarMeter& meter, YDrawer& drawer) {
  const auto choose = [&](YColor own, YStdColor ofStyle) {
    return own.alpha != 0 ? own : drawer.GetStdColor(ofStyle);
  };
  // Read once each, so that both parts agree even if another thread writes meanwhile. With 0 to
  // 0.8 and a split of 0.5, the second colour takes 0.5 to 0.8.
  const double from = start.Get();
  const double to = end.Get();
  // Runs backwards if the range starts above the split; DrawRange then draws nothing.
  meter.DrawRange(drawer, from, std::min(to, split), choose(color, styleColor));
  if (to > split) {
    meter.DrawRange(drawer, std::max(from, split), to, choose(colorAbove, styleColorAbove));
  }
}

// A range that ends at `minimum` or below lights nothing, so a level of 0 leaves a meter from 0 to
// 1 dark.
void YBarMeter::DrawRange(YDrawer& drawer, double from, double to, YColor color) const {
  const double first = (from - minimum) / (maximum - minimum);
  const double last = (to - minimum) / (maximum - minimum);
  // Levels that are no numbers light nothing.
  if (!(first <= last && first <= 1 && last > 0)) return;

  const YRect& area = clientRect;
  const YAxis axis = area.Width() > area.Height() ? YHorizontal : YVertical;
  // Bars count from 0 to `count` inclusive: a length of 101 at a pitch of 2 gives 50, and the
  // place 0.25 rounds to bar 13. `pitch` must be above 0.
  const int32_t count = (Length(axis, area) - 1) / pitch;
  const auto barOf = [&](double place) {
    return static_cast<int32_t>(count * std::clamp(place, 0.0, 1.0) + 0.5);
  };
  const YColor shade = ShadeColor(color, 64);
  for (int32_t i = barOf(first); i <= barOf(last); ++i) {
    YRect bar = area;
    const auto line = [&](int32_t at, YColor lineColor) {
      Start(axis, bar) = End(axis, bar) = at;
      drawer.FillRectangle(bar, lineColor, YColorOp::AlphaBlend);
    };
    if (axis == YHorizontal) {
      const int32_t left = area.left + i * pitch;
      if (pitch == 2) {
        line(left, color);
        continue;
      }
      bar.left = left;
      // Leaves one pixel free before the next bar: a pitch of 6 fills `left` to `left + 4`. The
      // maximum keeps a pitch of 1 from reversing the rectangle.
      bar.right = std::max(left, left + pitch - 2);
      drawer.FillRectangleGradient(bar, color, shade, YGradient::LeftToRight, YColorOp::AlphaBlend);
      continue;
    }
    const int32_t bottom = area.bottom - i * pitch;
    if (pitch == 2) {
      line(bottom, color);
    } else if (pitch == 4) {
      line(bottom - 2, shade);
      line(bottom - 1, color);
      line(bottom, shade);
    } else {
      bar.top = std::min(bottom, bottom - pitch + 2);
      bar.bottom = bottom;
      drawer.FillRectangleGradient(bar, color, shade, YGradient::TopToBottom, YColorOp::AlphaBlend);
    }
  }
}
