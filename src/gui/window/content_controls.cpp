/*
 * Puts contents on the screen as controls: labels, texts of several lines and headlines with a
 * gradient. Measuring and painting each fetch the handle under a shared lock and then work without
 * it, on a content that stays alive as long as they hold it. The style supplies the drawer for
 * measuring and adjusts the rectangle for painting. `YPanelGradient` paints its lines and
 * background first and leaves the content to the code it inherits.
 */
#include "gui/window/content_controls.h"

#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

// ---- All that show a content

YControlContent::YControlContent(YControl* parentControl, const YString& name,
                                 YContentDataRef content)
    : YControl(parentControl, name), content_(std::move(content)) {}

void YControlContent::SetContent(const YContentDataRef& content) {
  // Held over the change and `OnContentChanged`, so that `GetContent` in another thread doesn't
  // read the handle while it is replaced.
  const YControlLock lock(*this);
  content_ = content;
  OnContentChanged(content_);
  Invalidate();
}

YContentDataRef YControlContent::GetContent() const {
  const YSharedControlLock lock(*this);
  return content_;
}

void YControlContent::SetButtonLook(bool on) {
  controlType = on ? YControlType::Button : YControlType::NoBackground;
}

void YControlContent::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  // Other controls may share this content, and what the element says is meant for this one alone.
  content_.MakeUnique().Load(element);
}

YPoint YControlContent::GetContentSize() {
  const YContentDataRef content = GetContent();
  if (!content) return {};
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  // A plastic control reports how small it can get, any other the size with its text unbroken.
  if (!plastic) return content->Measure(*drawer);
  return {content->GetNaturalWidth(*drawer), content->GetNaturalHeight(*drawer)};
}

int32_t YControlContent::ComputePlasticSize(YAxis axis, int32_t otherExtent) {
  const YContentDataRef content = GetContent();
  if (!content) return 0;
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  // `otherExtent` lies on the other axis: it is the width when a height is asked for, and the
  // height when a width is.
  return axis == YVertical ? content->GetHeightForWidth(*drawer, otherExtent)
                           : content->MeasureWidthForHeight(*drawer, otherExtent);
}

void YControlContent::PaintContent(YDrawer& drawer) {
  const YContentDataRef content = GetContent();
  if (!content) return;
  // A copy, because the style changes the rectangle that it is given.
  YRect rect = innerRect;
  GetStyle().AdjustContentRect(*this, rect);
  content->DrawContent(drawer, rect);
}

// ---- Labels

YStatic::YStatic(YControl* parentControl, const YString& name, const YContentDataRef& content,
                 bool sharesSpace)
    : YControlContent(parentControl, name, content) {
  tabStop = false;
  noPressRepaint = true;
  controlType = YControlType::Static;
  if (!sharesSpace) layoutRatioX = 0;
  ApplyStyleDefaultSize();
}

YStatic& YStatic::CreateLabel(YControl& parent, const YContentDataRef& content, YControl& control) {
  const YControlLock lock(parent);
  if (parent.layouts.empty()) parent.AddLayout<YLayoutGrid>(2);
  // The last layout takes the pair; a parent without one has just got a grid. The label is added
  // before the control, and this order has to stay for it to come first.
  YLayout& layout = *parent.layouts.back();
  // The parent owns the label. A control "gain" gets a label "gainLabel".
  auto& label = parent.AddChild<YStatic>(control.identifier + "Label", content);
  label.layoutRatioY = 0;
  layout.AddControl(label);
  control.layoutRatioX = 100;
  control.linkedControl = &label;
  layout.AddControl(control);
  return label;
}

YStaticMultiLine::YStaticMultiLine(YControl* parentControl, const YString& name,
                                   const YString& text, uint8_t textLayout)
    : YStatic(parentControl, name, YContentDataRef::FromText(text, textLayout & ~YTextSingleLine),
              true) {}

// ---- Headlines

YPanelGradient::YPanelGradient(YControl* parentControl, const YString& name,
                               const YContentDataRef& content)
    : YStatic(parentControl, name, content, true) {
  controlType = YControlType::NoBackground;
}

YPanelGradient::YPanelGradient(YControl* parentControl, const YString& name,
                               const YContentDataRef& content, YColor topColor, YColor bottomColor,
                               int32_t border)
    : YPanelGradient(parentControl, name, content) {
  top = {topColor};
  bottom = {bottomColor};
  // The content came from the caller, who may show it elsewhere. White text and border must not
  // appear there.
  YContentData& own = content_.MakeUnique();
  own.textColor = YColor::FromRGB(0xFFFFFF);
  own.SetBorders({border, border});
}

YPanelGradientRed::YPanelGradientRed(YControl* parentControl, const YString& name,
                                     const YContentDataRef& content)
    : YPanelGradient(parentControl, name, content, YColor::FromRGB(0x802020),
                     YColor::FromRGB(0x400000), 5) {}

YPanelGradientBlack::YPanelGradientBlack(YControl* parentControl, const YString& name,
                                         const YContentDataRef& content)
    : YPanelGradient(parentControl, name, content, YColor::FromRGB(0x404040), YColor::FromRGB(0),
                     8) {}

void YPanelGradient::PaintContent(YDrawer& drawer) {
  // Brightness applies only to colours of the style; fixed ones are used as they are. At 1.5 a
  // part of 100 becomes 150, and one of 200 would become 300 and is held at 255, as it has to fit
  // into a byte. Alpha is left alone.
  const auto get = [&](const Color& shade) {
    if (const auto* own = std::get_if<YColor>(&shade.color)) return *own;
    YColor color = drawer.GetStdColor(std::get<YStdColor>(shade.color));
    for (uint8_t* part : {&color.blue, &color.green, &color.red}) {
      *part = static_cast<uint8_t>(std::clamp(*part * shade.brightness, 0.0f, 255.0f));
    }
    return color;
  };
  // Each line takes its pixels from the rest.
  YRect rest = fullClientRect;
  const auto drawLine = [&](const std::optional<Color>& line, YAxis across, bool atStart) {
    if (!line) return;
    YRect edge = rest;
    if (atStart) {
      // The edge ends where the rest began, which makes it one pixel wide, and the rest moves in
      // by one: 0 to 99 becomes an edge at 0 and a rest from 1 to 99.
      End(across, edge) = Start(across, rest)++;
    } else {
      Start(across, edge) = End(across, rest)--;
    }
    drawer.FillRectangle(edge, get(*line), YColorOp::AlphaBlend);
  };
  // The order decides who gets the corners. If all four are there, the left line has the full
  // height, the top line reaches to the right edge, the right line starts below it, and the bottom
  // line fills what is left between the sides.
  drawLine(leftLine, YHorizontal, true);
  drawLine(topLine, YVertical, true);
  drawLine(rightLine, YHorizontal, false);
  drawLine(bottomLine, YVertical, false);
  // Full alpha makes the gradient cover all of the rest, whatever alpha its colours bring.
  drawer.FillRectangleGradient(rest, get(top).WithAlpha(255), get(bottom).WithAlpha(255),
                               YGradient::TopToBottom, YColorOp::AlphaBlend);
  YStatic::PaintContent(drawer);
}

bool YPanelGradient::HandleEvent(const YSystemEvent& event) {
  // A left press goes to `OnPressed` alone and doesn't reach `YStatic`; all other events do.
  if (event.kind != YSystemEvent::LeftButtonDown) return YStatic::HandleEvent(event);
  OnPressed();
  return false;
}

YStdCursor YPanelGradient::GetPointerShape(YPoint point, YCursor*& cursor) const {
  // Who makes the panel repaint on a press has given it something to do.
  return noPressRepaint ? YStatic::GetPointerShape(point, cursor) : YStdCursor::Link;
}
