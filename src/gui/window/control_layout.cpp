/*
 * Lays out a tree of controls from the top down. A control takes its rectangles from its style,
 * lets its layouts and its client control divide them, and cuts its visible part out of its
 * parent's; then its children do the same. They read the parent's rectangles and absolute
 * position, so the parent has to be through first. `Refresh` and `Relayout` do nothing while the
 * window isn't shown.
 */
#include <algorithm>

#include "gui/window/caption_button.h"
#include "gui/window/control.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"

YPoint YControl::GetPositionInParent() const {
  const YPoint position{x, y};
  // Cells of a layout already count from the parent's corner, other places from its client area.
  // With no offset and a client area that starts at 4, a child with x = 10 stands at 14, but at 10
  // if a layout placed it.
  if (overlayControl || (placedByLayout && noPositionOffset)) return position;
  if (placedByLayout || !parent) return position + positionOffset;
  return position + positionOffset + parent->clientRect.TopLeft();
}

void YControl::UpdateAbsolutePosition() {
  const YControlLock lock(*this);
  const YPoint place = parent ? parent->GetAbsolutePosition() + GetPositionInParent() : YPoint();
  absoluteX = place.x;
  absoluteY = place.y;
}

void YControl::Refresh() {
  const YControlLock lock(*this);
  if (!rootWindow->shown) return;
  if (IsRoot()) {
    InitializeShow();
  } else if (visible) {
    Invalidate();  // what it covered until now
    Relayout();
    Invalidate();
  }
}

void YControl::Relayout() {
  const YControlLock lock(*this);
  if (!rootWindow->shown) return;
  ApplyLayout();
  for (const std::unique_ptr<YControl>& child : children) {
    if (child->visible) child->Relayout();
  }
  laidOut = true;
}

void YControl::ApplyLayout() {
  UpdateHelpButton();
  ApplyStyle();
  ArrangeChildren();

  if (IsRoot()) {
    visibleRect = YRect::OfSize(GetEffectiveSize());
    return;
  }
  // Cut in the parent's coordinates, then moved into the control's own: of a child 30 wide at 90,
  // in a parent of which 100 are visible, the first 10 stay.
  YRect rect = GetRectInParent() & parent->visibleRect;
  if (!overlayControl) rect = rect & (placedByLayout ? parent->fullClientRect : parent->clientRect);
  visibleRect = rect - GetPositionInParent();
}

void YControl::AdjustControlRects(YRect&, YRect&) {}

void YControl::ArrangeChildren() {
  const YControlLock lock(*this);
  const YStyle::ClientRects rects = GetStyle().GetClientRects(*this);
  innerRect = rects.inner;
  clientRect = rects.outer;
  AdjustControlRects(innerRect, clientRect);
  // Kept before the layouts take their strips off `clientRect`. `ApplyLayout` cuts the children in
  // those strips by this one; by the smaller one they would vanish.
  fullClientRect = clientRect;
  UpdateAbsolutePosition();

  for (const std::unique_ptr<YControl>& child : children) {
    if (child->collapsed) child->TakeCollapsedSize();
  }
  // Each layout gets what the one before it left, so their order counts. The client control fills
  // the rest.
  for (const std::unique_ptr<YLayout>& each : layouts)
    clientRect = each->Arrange(*this, clientRect);
  innerRect = innerRect & clientRect;
  if (clientControl) PlaceInCell(*clientControl, clientRect);
}

void YControl::TakeCollapsedSize() {
  const YPoint size = GetStyle().GetCollapsedSize(*this);
  collapsedWidth = size.x;
  collapsedHeight = size.y;
}

/// A help button that could show nothing goes.
void YControl::UpdateHelpButton() {
  if (captionType == YCaptionType::None || !(captionButtons & ButtonHelp) || useParentHelp) return;
  if (!help.IsEmpty() || HasOwnHelp()) return;
  const auto buttonHelps = [](const auto& button) {
    return button->visible && !button->help.IsEmpty();
  };
  const auto childHelps = [](const auto& child) {
    return child->visible && (child->helpFromSubControls || !child->help.IsEmpty());
  };
  if (!helpFromSubControls &&
      (std::ranges::any_of(ownedObjects, buttonHelps) || std::ranges::any_of(children, childHelps)))
    return;
  captionButtons &= ~ButtonHelp;
}
