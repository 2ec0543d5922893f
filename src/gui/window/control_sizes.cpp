#include <algorithm>

#include "gui/draw/attributes.h"
#include "gui/window/control.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

YPoint Max(YPoint a, YPoint b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y)};
}

/// The size of a client control that adapts, in an area that has to be that large anyway: with its
/// smallest height or its smallest width, whichever makes the area grow less.
YPoint GetPlasticClientSize(YControl& client, YPoint area) {
  YPoint low = Max(area, {0, client.minHeight});
  low.x = std::max(low.x, GetPlasticExtent(client, YHorizontal, low.y));
  YPoint narrow = Max(area, {client.minWidth, 0});
  narrow.y = std::max(narrow.y, GetPlasticExtent(client, YVertical, narrow.x));
  return low.x + low.y < narrow.x + narrow.y ? low : narrow;
}

/// How large a control has to be for its layouts, its children and its content: at least, or for
/// the sizes that its children have now.
YPoint GetNeededSize(YControl& control, YLayout::Sizes sizes) {
  YStyle& style = control.GetStyle();
  YLayoutExtents extents;
  for (const auto& layout : control.layouts) layout->ComputeExtents(control, extents, sizes);
  YPoint inner = Max(extents.inner,
                     {style.ScaleX(control.minClientWidth), style.ScaleY(control.minClientHeight)});

  bool isFilled = false;
  YControl* const client = control.clientControl;
  if (client && client->visible) {
    isFilled = true;
    if (client->plastic) {
      inner = GetPlasticClientSize(*client, inner);
    } else {
      inner = Max(inner, sizes == YLayout::Minimal ? YPoint{client->minWidth, client->minHeight}
                                                   : client->GetEffectiveSize());
    }
    inner += {2 * client->layoutBorderX, 2 * client->layoutBorderY};
  }
  for (const auto& child : control.children) {
    if (!control.sizeFromChildren || !child->visible || child->placedByLayout ||
        child->overlayControl) {
      continue;
    }
    isFilled = true;
    inner = Max(inner, YPoint{child->x, child->y} + child->GetEffectiveSize());
  }
  if (control.plasticAdaptSize) {
    control.PlasticAdaptSize(inner);
  } else {
    inner = Max(inner, sizes == YLayout::Minimal ? control.GetContentSize()
                                                 : control.GetCurrentContentSize());
  }
  // With nothing behind the innermost strips, no gap is needed there. Strips from both sides keep
  // one between them.
  for (const YAxis axis : {YHorizontal, YVertical}) {
    if (isFilled || Along(axis, inner) > 0) continue;
    Along(axis, extents.used) -=
        std::max(Along(axis, extents.spareBefore), Along(axis, extents.spareAfter));
  }
  return style.ClientToControlSize(control,
                                   Max(extents.used + inner, style.GetMinimalClientSize(control)));
}

YPoint FindSmallestSize(YControl& control) {
  for (const auto& child : control.children) child->ComputeMinimumSize();
  return GetNeededSize(control, YLayout::Minimal);
}

/// The same for a window, whose lists give way where it would be higher than the screen.
YPoint FindSmallestWindow(YControl& window) {
  int32_t& excess = window.Window().excessHeight;
  excess = 0;
  const YPoint size = FindSmallestSize(window);
  if (!window.hasNativeWindow || window.anchored) return size;
  const int32_t screen = YControl::GetWorkArea(window.Window().owner).Height();
  if (size.y <= screen) return size;
  excess = size.y - screen;
  // Of several lists, one above the other, each has given all of it.
  return Max(FindSmallestSize(window), {0, screen});
}

}  // namespace

void YControl::ComputeMinimumSize() {
  const YPoint needed = IsRoot() ? FindSmallestWindow(*this) : FindSmallestSize(*this);
  if (autoDetectMinimalSize) {
    minWidth = needed.x;
    minHeight = needed.y;
  }
  if (ratioFromMinimum) {
    layoutRatioX = minWidth;
    layoutRatioY = minHeight;
  }
  if (overlayControl) return;
  YPoint size = fitToMinimum ? needed : Max({width, height}, needed);
  if (IsRoot()) {
    // A window takes no room that its controls can't use.
    const uint8_t stretch = GetStretchFlags();
    if (!(stretch & StretchX)) size.x = needed.x;
    if (!(stretch & StretchY)) size.y = needed.y;
  }
  SetSize(size);
}

int32_t YControl::GetListHeight(int32_t rows, int32_t rowHeight) const {
  constexpr int32_t kLeastRows = 2;
  return std::max(std::min(rows, kLeastRows) * rowHeight,
                  std::min(rows * rowHeight, kLongestSide) - Window().excessHeight);
}

void YControl::AdaptSize() {
  const YPoint needed = GetNeededSize(*this, YLayout::Current);
  SetSize(Max({width, height}, needed));
  minWidth = needed.x;
  minHeight = needed.y;
}

void YControl::SetSize(YPoint size) {
  const YControlLock lock(*this);
  if (IsRoot()) size = {std::min(size.x, kLongestSide), std::min(size.y, kLongestSide)};
  const YPoint old = {width, height};
  if (size == old) return;
  const YRect left = GetRectInParent();
  width = size.x;
  height = size.y;
  if (IsRoot()) {
    if (shown) Refresh();
    if (!hasNativeWindow) return;
    YWindows::GetInstance()->GetWindowSystem().SetSize(*this, size);
    OnSizeChanged(old, size);
  } else if (rootWindow->shown) {
    if (placedByLayout) {
      parent->Relayout();
      parent->Invalidate();
    } else {
      Relayout();
      parent->InvalidateRect(left | GetRectInParent());
    }
  }
}

void YControl::OnSizeChanged(YPoint, YPoint) {}

YPoint YControl::GetContentSize() {
  return {};
}

YPoint YControl::GetCurrentContentSize() {
  return GetContentSize();
}

uint8_t YControl::GetStretchFlags() const {
  uint8_t flags = 0;
  if (clientControl && clientControl->visible) flags = clientControl->GetStretchFlags();
  for (const auto& each : layouts) flags |= each->GetStretchFlags();
  return flags;
}

// ---- Contents that reflow

int32_t YControl::ComputePlasticSize(YAxis, int32_t) {
  throw YException(YFormat(Translate("Service \"{0}\" is not implemented."),
                           Translate("compute plastic control size")),
                   YErrorCode::NotProvided);
}

void YControl::PlasticAdaptSize(YPoint& size) {
  const YControlLock lock(*this);
  struct PlasticGuard {
    ~PlasticGuard() { control.plastic = false; }
    YControl& control;
  } const guard{*this};
  plastic = true;

  const YPoint screen = GetWorkArea(rootWindow).Size();
  const double ratio = static_cast<double>(screen.x) / screen.y * plasticAspectRatio;
  // The wider a text is, the lower: halving finds the width at which both go together as wanted.
  int32_t narrow = GetContentSize().x;
  int32_t wide = GetStyle().RemoveBorders(*this, YHorizontal, screen.x);
  while (wide - narrow > 1) {
    const int32_t middle = (narrow + wide) / 2;
    (ComputePlasticSize(YVertical, middle) * ratio > middle ? narrow : wide) = middle;
  }
  const int32_t clientHeight = ComputePlasticSize(YVertical, wide);
  size = Max(size, {ComputePlasticSize(YHorizontal, clientHeight), clientHeight});
}
