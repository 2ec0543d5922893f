/*
 * Draws a scale into a control's client area, with each label's text and, if wanted, a short tick
 * beside it. The shared renderer arranges the labels anew at each paint; the control adds only the
 * direction, the side of the ticks and the colours.
 */
#include "gui/graphs/static_axis.h"

#include "gui/draw/drawer.h"
#include "gui/draw/text_flags.h"

YStaticAxis::YStaticAxis(YControl* parentControl, const YString& name,
                         const YAxisRenderer& renderer)
    : YControl(parentControl, name), renderer_(renderer) {
  tabStop = false;
  controlType = YControlType::Static;
  font = YStdFont::Small;
  minClientWidth = minClientHeight = 12;
  ApplyStyleDefaultSize();
}

void YStaticAxis::PaintContent(YDrawer& drawer) {
  const YRect& area = clientRect;
  // The shape chooses the direction: 100 by 20 pixels gives a horizontal scale, and a square area
  // a vertical one.
  const YAxis axis = area.Width() > area.Height() ? YHorizontal : YVertical;
  const bool alignsRight = axis == YVertical && !ticksBefore;
  const YColor tickColor = drawer.GetStdColor(YStdColor::Shape).Weakened(128);
  const YColor textColor = drawer.GetStdColor(YStdColor::Text);
  YFont& labelFont = drawer.GetStdFont(font);
  constexpr int32_t kTickLength = 2;

  for (const YAxisRenderer::PlacedLabel& label : renderer_.Arrange(drawer, area, axis).labels) {
    if (showsTicks) {
      YRect tick = area;
      Start(axis, tick) = End(axis, tick) = label.pixel;
      if (ticksBefore) {
        // Both ends belong to the rectangle: a tick of 2 pixels that starts at 10 ends at 11.
        End(!axis, tick) = Start(!axis, tick) + kTickLength - 1;
      } else {
        Start(!axis, tick) = End(!axis, tick) - kTickLength + 1;
      }
      drawer.FillRectangle(tick, tickColor, YColorOp::AlphaBlend);
    }
    drawer.AlignedTextOut(labelFont, label.rect, label.label->text,
                          YTextCaption | (alignsRight ? YTextRight : YTextLeft), textColor,
                          YColorOp::AlphaBlend);
  }
}
