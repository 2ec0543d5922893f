/*
 * Zooms and scrolls a graph editor by mouse and keys. The two zoomers hold the state: drags,
 * double clicks, digits and arrows change them, and UpdateZoom turns their start and page size
 * into the visible range of both axes. Places on the vertical axis are counted from the other end
 * than the vertical zoomer counts, hence the `1 - ...` where the two meet. Zoomer calls that pass
 * `false` are followed by UpdateZoom here; the arrow keys pass `true` and leave it out.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "gui/controls/zoomer.h"
#include "gui/draw/drawer.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/window_state.h"

// Whether an axis can be zoomed is stored nowhere but in the visibility of its zoomer, which
// CanZoom reads back.
void YGraphEditor::SetZoomable(bool alongX, bool alongY) {
  zoomers_[YHorizontal]->SetVisible(alongX);
  zoomers_[YVertical]->SetVisible(alongY);
}

bool YGraphEditor::CanZoom(YAxis axis) const {
  return zoomers_[axis]->visible;
}

void YGraphEditor::UpdateZoom() {
  const YControlLock lock(*this);
  const YZoomer& x = *zoomers_[YHorizontal];
  const YZoomer& y = *zoomers_[YVertical];
  visible_[YHorizontal] = {x.GetStart(), x.GetStart() + x.GetPageSize()};
  // The vertical zoomer runs the other way: a start of 0.2 and a page of 0.5 show the places from
  // 0.3 to 0.8.
  visible_[YVertical] = {1 - y.GetStart() - y.GetPageSize(), 1 - y.GetStart()};
  UpdateGraphs();
  Invalidate();
}

YPointF YGraphEditor::GetPlaceAt(YPoint point) const {
  return {GetMapping(YHorizontal).ToValue(point.x), GetMapping(YVertical).ToValue(point.y)};
}

/// What lies under the point stays there.
void YGraphEditor::ZoomAt(YPoint point, bool in) {
  const YPointF place = GetPlaceAt(point);
  for (const YAxis axis : {YHorizontal, YVertical}) {
    if (!CanZoom(axis)) continue;
    // The place is taken before either zoomer changes, and turned round for the vertical zoomer:
    // place 0.7 is its 0.3.
    const double center = axis == YVertical ? 1 - place.y : place.x;
    in ? zoomers_[axis]->ZoomInAt(center, false) : zoomers_[axis]->ZoomOutAt(center, false);
  }
  UpdateZoom();
}

// ---- Dragging with Alt

bool YGraphEditor::HandleZoomDrag(const YSystemEvent& event) {
  // Mouse zooming needs both axes, whereas the keys make do with one.
  if (!CanZoom(YHorizontal) || !CanZoom(YVertical) || !event.IsMouse()) return false;
  const YPoint point = ToLocal(event.position);
  // Alt and the plot matter for a press or a double click; a drag that has begun goes on without
  // them.
  const bool isMeant = event.modifiers & YModifierAlt && plot_.Contains(point);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      if (!isMeant) return false;
      dragStart_ = dragEnd_ = GetPlaceAt(point);
      drag_ = event.modifiers & YModifierCtrl ? Drag::Pan : Drag::Rectangle;
      Invalidate();
      return true;
    case YSystemEvent::LeftButtonUp: {
      // The drag is over before the zoom is applied. A pan has nothing left to do, as its moves
      // were applied one by one.
      const Drag ended = std::exchange(drag_, Drag::None);
      if (ended == Drag::Rectangle) ZoomToRectangle();
      return ended != Drag::None;
    }
    case YSystemEvent::MouseLeave:
      if (std::exchange(drag_, Drag::None) != Drag::None) Invalidate();
      return false;
    case YSystemEvent::LeftDoubleClick:
    case YSystemEvent::RightDoubleClick:
      // The right button zooms in, the left one out.
      if (isMeant) ZoomAt(point, event.kind == YSystemEvent::RightDoubleClick);
      return false;
    case YSystemEvent::MouseMove:
      if (showsPointerValue || drag_ != Drag::None) Invalidate();
      dragEnd_ = GetPlaceAt(point);
      if (drag_ == Drag::Pan) {
        YZoomer& x = *zoomers_[YHorizontal];
        YZoomer& y = *zoomers_[YVertical];
        // The place that was grabbed follows the pointer: dragged from 0.5 to 0.4, the horizontal
        // start grows by 0.1. The vertical difference is reversed because its zoomer runs the
        // other way.
        x.SetStart(x.GetStart() + dragStart_.x - dragEnd_.x, false);
        y.SetStart(y.GetStart() + dragEnd_.y - dragStart_.y, false);
        UpdateZoom();
        // Read again under the new visible range, so that the next move counts just its own way.
        dragStart_ = GetPlaceAt(point);
      }
      return drag_ != Drag::None;
    default:
      return false;
  }
}

void YGraphEditor::ZoomToRectangle() {
  const auto [left, right] = std::minmax({dragStart_.x, dragEnd_.x});
  const auto [low, high] = std::minmax({dragStart_.y, dragEnd_.y});
  // A press without a move, or one along a single axis, spans no area and leaves the zoom as it
  // was. UpdateZoom still runs and has the rectangle painted away.
  if (left < right && low < high) {
    const auto show = [](YZoomer& zoomer, double start, double length) {
      zoomer.SetLength(length, false);
      zoomer.SetStart(start, false);
    };
    show(*zoomers_[YHorizontal], left, right - left);
    // Places 0.2 to 0.6 become start 0.4 and length 0.4, which UpdateZoom turns back into 0.2 to
    // 0.6.
    show(*zoomers_[YVertical], 1 - high, high - low);
  }
  UpdateZoom();
}

void YGraphEditor::DrawZoomRectangle(YDrawer& drawer) const {
  const YAxisMapping x = GetMapping(YHorizontal);
  const YAxisMapping y = GetMapping(YVertical);
  const auto round = [](double pixel) { return static_cast<int32_t>(std::lround(pixel)); };
  // The corners come in any order. The braces matter: they choose the std::minmax that returns
  // values, where the one for two arguments would return references to temporaries that are gone.
  const auto [left, right] =
      std::minmax({round(x.ToPixel(dragStart_.x)), round(x.ToPixel(dragEnd_.x))});
  const auto [top, bottom] =
      std::minmax({round(y.ToPixel(dragStart_.y)), round(y.ToPixel(dragEnd_.y))});
  const YRect rect = {left, top, right, bottom};
  const YColor color = drawer.GetStdColor(YStdColor::Blue);
  drawer.FillRectangle(rect, color.Weakened(50), YColorOp::AlphaBlend);
  drawer.Rectangle(rect, color.WithAlpha(255), YColorOp::AlphaBlend);
}

// ---- Keys

bool YGraphEditor::HandleZoomKey(const YSystemEvent& event) {
  if (event.kind == YSystemEvent::Character && event.character >= u'0' && event.character <= u'9') {
    // "1" shows all, and each further digit less, up to "0".
    ZoomToLevel(event.character == u'0' ? 9 : event.character - u'1');
    return CanZoom(YHorizontal) || CanZoom(YVertical);
  }
  // Relies on the codes of all four arrows lying between these two.
  const bool isArrow = event.keyCode >= YKeyLeft && event.keyCode <= YKeyDown;
  // The release of an arrow is taken like its press, though just the press scrolls.
  if ((event.kind != YSystemEvent::KeyDown && event.kind != YSystemEvent::KeyUp) || !isArrow) {
    return false;
  }
  const bool upright = event.keyCode == YKeyUp || event.keyCode == YKeyDown;
  // The bool serves as the index, so YHorizontal must be 0 and YVertical 1.
  YZoomer& zoomer = *zoomers_[upright];
  // Where nothing can be scrolled, the arrows move the focus.
  if (!zoomer.visible) return false;
  if (event.kind == YSystemEvent::KeyDown) {
    const bool isBackward = event.keyCode == YKeyLeft || event.keyCode == YKeyUp;
    isBackward ? zoomer.ScrollBackward(true) : zoomer.ScrollForward(true);
  }
  return true;
}

// Level 0 gives a zoom of 1, level 3 (key "4") about 0.42 and level 9 (key "0") about 0.075.
void YGraphEditor::ZoomToLevel(int32_t level) {
  for (const YAxis axis : {YHorizontal, YVertical}) {
    if (CanZoom(axis)) zoomers_[axis]->SetZoom(std::pow(0.75, level), false);
  }
  UpdateZoom();
}
