/*
 * Shows a container that may be larger than the client area by shifting it against the positions
 * of two scroll bars. ApplyLayout does the central work: it sizes the container, gives each
 * visible bar its range and turns the bar's position into the container's offset. A bar that
 * notifies leads to OnScroll, which asks for a Refresh and moves nothing itself. The viewer below
 * puts one wrapping text into the container and replaces the two questions about size.
 */
#include "gui/controls/scroller.h"

#include <algorithm>
#include <cmath>

#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"

YScroller::YScroller(YControl* parentControl, const YString& name, uint8_t bars, YControlType type)
    : YControl(parentControl, name),
      horizontalBar(AddChild<YScrollBar>("hscrollbar", YHorizontal)),
      verticalBar(AddChild<YScrollBar>("vscrollbar", YVertical)),
      container(AddChild<YContainer>("container")) {
  controlType = type;
  tabStop = false;
  noPressRepaint = true;
  sizeFromChildren = false;
  auto& layoutOfBars = AddLayout<YLayoutCorner>();
  layoutOfBars.bottomGroup.AddControl(horizontalBar);
  layoutOfBars.rightGroup.AddControl(verticalBar);
  // Both bars exist whatever `bars` says, so the references stay valid; the flags only decide what
  // is visible.
  horizontalBar.visible = bars & Horizontal;
  verticalBar.visible = bars & Vertical;
  for (YScrollBar* const bar : {&horizontalBar, &verticalBar}) {
    bar->increase = 16;
    bar->OnNotify.AddHandler<&YScroller::OnScroll>(*this);
  }
  // Has to follow AddLayout, because it writes to the first layout.
  YScroller::AdoptStyleSizes();
  ApplyStyleDefaultSize();
}

void YScroller::AdoptStyleSizes() {
  YControl::AdoptStyleSizes();
  layouts.front()->space = GetStyle().GetStdSize(YStdSize::ScrollerLayoutSpace);
}

void YScroller::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  if (const YString* on = element.FindAttribute("hscrollbar")) {
    horizontalBar.SetVisible(on->ToInteger() != 0);
  }
  if (const YString* on = element.FindAttribute("vscrollbar")) {
    verticalBar.SetVisible(on->ToInteger() != 0);
  }
}

YPoint YScroller::GetContentSize() {
  return {horizontalBar.visible ? 0 : container.minWidth,
          verticalBar.visible ? 0 : container.minHeight};
}

// The base call comes first, since the view is read from clientRect afterwards. Width is settled
// before height, because the height of wrapping content depends on it. With a view 300 wide and a
// minimum of 500, the bar gets 0 to 500 with pages of 300, and position 120 puts the container at
// -120.
void YScroller::ApplyLayout() {
  YControl::ApplyLayout();
  const YPoint view = clientRect.Size();
  const auto scroll = [&](YScrollBar& bar, int32_t viewed, int32_t needed) {
    if (!bar.visible) return 0;
    if (needed > viewed) {
      // Notify stays at Silent here, so that setting a bar during layout doesn't call OnScroll and
      // ask for another Refresh.
      bar.SetParameters(0, needed, bar.position, viewed);
    } else {
      bar.ResetAndDisable();
    }
    // Read after the bar was set, so the offset agrees with the position the bar holds now.
    return -bar.position;
  };
  container.width = horizontalBar.visible ? std::max(view.x, container.minWidth) : view.x;
  container.positionOffset.x = scroll(horizontalBar, view.x, container.width);
  container.height = view.y;
  if (verticalBar.visible) {
    container.height = std::max(view.y, GetContentHeight(container.width));
  }
  container.positionOffset.y = scroll(verticalBar, view.y, container.height);
}

void YScroller::Actualise() {
  // Before Refresh, because the layout works from the container's minimum width and height.
  container.ComputeMinimumSize();
  Refresh();
}

bool YScroller::HandleEvent(const YSystemEvent& event) {
  if (event.kind == YSystemEvent::MouseWheel) return verticalBar.HandleEvent(event);
  return YControl::HandleEvent(event);
}

// ---- Texts

YViewer::YViewer(YControl* parentControl, const YString& name, const YContentDataRef& content,
                 bool fitsScreen)
    : YScroller(parentControl, name, Vertical, YControlType::Panel),
      text_(container.AddChild<YStatic>("static", content, true)),
      fitsScreen_(fitsScreen) {
  AddLayout<YLayoutOccupyBorder>(10, 10, 10, 10);
  text_.layoutRatioY = 100;
  text_.minClientWidth = 200;
  text_.plastic = true;
  container.SetClientControl(&text_);
}

int32_t YViewer::GetContentHeight(int32_t width) const {
  return GetPlasticExtent(text_, YVertical, width);
}

YPoint YViewer::GetContentSize() {
  const YContentDataRef content = text_.GetContent();
  // Without a wish for the screen's shape the text asks for no height, as the vertical bar takes
  // care of it.
  if (!fitsScreen_ || !content) return YScroller::GetContentSize();
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(text_);
  const YRect area = GetWorkArea(rootWindow);
  const YPoint half = {area.Width() / 2, area.Height() / 2};
  YPoint size = content->Measure(*drawer);
  if (size.x > half.x) {
    size.y = content->GetHeightForWidth(*drawer, half.x, &size.x);
    // Too high even at half the screen's width: the height is cut there and the rest is scrolled
    // to.
    if (size.y > half.y) return {size.x, half.y};
  }
  // The same surface in the shape of the screen.
  const double surface = static_cast<double>(size.x) * size.y;
  // For half a screen of 800 by 600, a text of 700 by 100 has a surface of 70000, and the root of
  // 70000 * 800 / 600 gives a width of 305. The lower bound, here 200, keeps short texts from
  // becoming a narrow column.
  const int32_t width =
      std::max(half.x / 4, static_cast<int32_t>(std::sqrt(surface * half.x / half.y)));
  size.y = content->GetHeightForWidth(*drawer, width, &size.x);
  return {size.x, std::min(size.y, half.y)};  // many short lines don't wrap
}
