#include "gui/window/layout.h"

#include <algorithm>

#include "gui/draw/attributes.h"
#include "gui/window/control.h"
#include "gui/window/layout_parts.h"
#include "gui/window/style.h"
#include "text/exception.h"

namespace layouts {

int32_t GetWeight(const YControl& control, YAxis axis) {
  return std::max(control.LayoutRatio(axis), 0);
}

int32_t GetCellSize(const YControl& control, YAxis axis) {
  return control.EffectiveSize(axis) + 2 * control.LayoutBorder(axis);
}

int32_t GetCellSize(const YControl& control, YAxis axis, YLayout::Sizes sizes) {
  int32_t size = control.MinSize(axis);
  if (axis == YVertical && control.collapsed) {
    // The control itself may not know yet: the next arrangement tells it.
    size = control.GetStyle().GetCollapsedSize(control).y;
  } else if (sizes == YLayout::Minimal) {
    if (GetWeight(control, axis) == 0 && !control.plastic) {
      size = std::max(size, control.EffectiveSize(axis));
    }
  } else if (!control.plastic) {
    size = control.EffectiveSize(axis);
  }
  return size + 2 * control.LayoutBorder(axis);
}

int32_t GetPlasticCellSize(YControl& control, YAxis axis, int32_t otherSize) {
  return GetPlasticExtent(control, axis, otherSize - 2 * control.LayoutBorder(!axis)) +
         2 * control.LayoutBorder(axis);
}

int32_t TakeShare(int32_t weight, int32_t& free, int64_t& weights) {
  const auto share = static_cast<int32_t>(int64_t{weight} * free / weights);
  free -= share;
  weights -= weight;
  return share;
}

void AddStrip(YLayoutExtents& extents, YAxis axis, YPoint* spare, int32_t gap, YPoint size) {
  const int32_t strip = Along(axis, size) + gap;
  Along(axis, extents.used) += strip;
  int32_t& inner = Along(axis, extents.inner);
  inner -= strip;
  if (spare) {
    Along(!axis, extents.spareBefore) = Along(!axis, extents.spareAfter) = 0;
    Along(axis, *spare) = std::max(std::min(-inner, gap), 0);
  } else {
    extents.spareBefore = extents.spareAfter = {};
  }
  inner = std::max(inner, 0);
  int32_t& length = Along(!axis, extents.inner);
  length = std::max(length, Along(!axis, size));
}

void TakeBorder(YLayoutExtents& extents, YPoint size) {
  extents.used += size;
  extents.inner = {std::max(extents.inner.x - size.x, 0), std::max(extents.inner.y - size.y, 0)};
  extents.spareBefore = extents.spareAfter = {};
}

uint8_t GetStretchFlags(const YControl& control) {
  if (!control.visible) return 0;
  const int weighted = (GetWeight(control, YHorizontal) > 0 ? YControl::StretchX : 0) |
                       (GetWeight(control, YVertical) > 0 ? YControl::StretchY : 0);
  return control.GetStretchFlags() & weighted;
}

}  // namespace layouts

using namespace layouts;

// ---- One control

void PlaceInCell(YControl& control, const YRect& cell) {
  for (const YAxis axis : {YHorizontal, YVertical}) {
    const int32_t border = control.LayoutBorder(axis);
    int32_t size = control.EffectiveSize(axis);
    int32_t place = Start(axis, cell) + border;
    if (GetWeight(control, axis) > 0 || control.plastic) {
      size = std::max(Length(axis, cell) - 2 * border, 0);
    } else {
      const int placement = control.layoutPlacement >> (axis == YVertical ? 2 : 0);
      if (!(placement & YAlignLeft)) {
        place = placement & YAlignRight ? End(axis, cell) - border - size
                                        : Start(axis, cell) + (Length(axis, cell) - size) / 2;
      }
    }
    control.Position(axis) = place;
    // A collapsed control remembers how high it was.
    if (axis == YHorizontal || !control.collapsed) control.Size(axis) = size;
  }
  control.UpdateAbsolutePosition();
}

int32_t GetPlasticExtent(YControl& control, YAxis axis, int32_t otherExtent) {
  YStyle& style = control.GetStyle();
  const int32_t client = style.RemoveBorders(control, !axis, otherExtent);
  return style.AddBorders(control, axis, control.ComputePlasticSize(axis, client));
}

// ---- What all layouts share

YLayout::~YLayout() {
  for (YControl* control : controls_) {
    control->placedByLayout = false;
    control->layout = nullptr;
  }
}

void YLayout::LoadProperties(const YXMLItem& element) {
  ReadAttribute(element, "layoutspace", space);
  ReadAttribute(element, "deflayoutborderx", defaultBorder.x);
  ReadAttribute(element, "deflayoutbordery", defaultBorder.y);
}

void YLayout::LoadControlProperties(YControl&, const YXMLItem&) {}

void YLayout::AddControl(YControl& control) {
  AttachControl(control);
}

void YLayout::AttachControl(YControl& control) {
  if (control.layout) control.layout->DetachControl(control);
  controls_.push_back(&control);
  control.layout = this;
  control.placedByLayout = true;
  if (defaultBorder.x >= 0) control.layoutBorderX = defaultBorder.x;
  if (defaultBorder.y >= 0) control.layoutBorderY = defaultBorder.y;
}

void YLayout::DetachControl(YControl& control) {
  const auto found = std::find(controls_.begin(), controls_.end(), &control);
  if (found == controls_.end())
    throw YException("Index out of range.", YErrorCode::InvalidArgument);
  controls_.erase(found);
  control.placedByLayout = false;
  control.layout = nullptr;
}

int32_t YLayout::GetGap(const YControl& owner) const {
  if (controls_.empty()) return 0;
  return owner.GetStyle().GetStdSize(YStdSize::LayoutSpace) + space;
}

// ---- Columns and rows

namespace {

/// A collapsed control has no weight in a column; in a row it keeps it.
bool SharesFreeSpace(const YControl& control, YAxis axis) {
  return GetWeight(control, axis) > 0 && !(axis == YVertical && control.collapsed);
}

bool Adapts(const YControl& control, YAxis axis) {
  return control.plastic && !(axis == YVertical && control.collapsed);
}

}  // namespace

void YLayoutStack::LoadControlProperties(YControl& control, const YXMLItem& element) {
  ReadAttribute(element, "space", control.layoutSpace);
}

void YLayoutStack::AddControl(YControl& control) {
  AttachControl(control);
  control.layoutSpace = 0;
}

bool YLayoutStack::HasVisibleControls() const {
  return std::any_of(controls_.begin(), controls_.end(),
                     [](const YControl* control) { return control->visible; });
}

int32_t YLayoutStack::GetThickness(Sizes sizes) const {
  int32_t thickness = 0;
  for (const YControl* control : controls_) {
    if (control->visible) thickness = std::max(thickness, GetCellSize(*control, !axis_, sizes));
  }
  return thickness;
}

YLayoutStack::Totals YLayoutStack::Measure(int32_t thickness, int32_t gap, Sizes sizes) const {
  Totals totals;
  for (YControl* control : controls_) {
    if (!control->visible) continue;
    totals.fixed += control->layoutSpace + gap;
    const bool shares = SharesFreeSpace(*control, axis_);
    if (shares) totals.weight += GetWeight(*control, axis_);
    if (Adapts(*control, axis_)) {
      const int32_t size = GetPlasticCellSize(*control, axis_, thickness);
      control->Size(axis_) = size - 2 * control->LayoutBorder(axis_);
      (shares ? totals.adapting : totals.fixed) += size;
    } else if (!shares) {
      totals.fixed += GetCellSize(*control, axis_, sizes);
    }
  }
  return totals;
}

int32_t YLayoutStack::GetMinimalLength(const Totals& totals, int32_t gap, Sizes sizes) const {
  // The free space at which each control with weight gets at least its own size.
  int64_t shared = 0;
  for (const YControl* control : controls_) {
    if (!control->visible || control->plastic || !SharesFreeSpace(*control, axis_)) continue;
    shared = std::max(
        shared, GetCellSize(*control, axis_, sizes) * totals.weight / GetWeight(*control, axis_));
  }
  return std::max(static_cast<int32_t>(totals.fixed + shared) - gap, 0);
}

void YLayoutStack::Place(const YRect& rect, int32_t gap) const {
  const Totals totals = Measure(Length(!axis_, rect), gap, Current);
  int32_t free = std::max(Length(axis_, rect) - totals.fixed + gap, 0);
  int64_t weights = totals.weight;
  YRect cell = rect;
  for (YControl* control : controls_) {
    if (!control->visible) continue;
    const int32_t size = SharesFreeSpace(*control, axis_)
                             ? TakeShare(GetWeight(*control, axis_), free, weights)
                             : GetCellSize(*control, axis_);
    End(axis_, cell) = Start(axis_, cell) + size - 1;
    PlaceInCell(*control, cell);
    Start(axis_, cell) += size + control->layoutSpace + gap;
  }
}

// ---- A strip along an edge

void YLayoutSide::AdaptSingleControl(int32_t length) const {
  if (controls_.size() != 1) return;
  YControl& control = *controls_.front();
  if (!control.plastic || !control.visible) return;
  const int32_t size = GetPlasticExtent(control, !axis_, length - 2 * control.LayoutBorder(axis_));
  (axis_ == YVertical ? control.minWidth : control.minHeight) = size;
}

YRect YLayoutSide::Arrange(const YControl& owner, YRect area) {
  AdaptSingleControl(Length(axis_, area));
  const int32_t thickness = GetThickness(Current);
  if (thickness <= 0) return area;
  const int32_t gap = GetGap(owner);
  YRect strip = area;
  if (IsBefore()) {
    End(!axis_, strip) = Start(!axis_, area) + thickness - 1;
    Start(!axis_, area) += thickness + gap;
  } else {
    Start(!axis_, strip) = End(!axis_, area) - thickness + 1;
    End(!axis_, area) -= thickness + gap;
  }
  Place(strip, gap);
  return area;
}

void YLayoutSide::ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) {
  if (sizes == Minimal) {
    YStyle& style = owner.GetStyle();
    AdaptSingleControl(axis_ == YVertical ? style.ScaleY(owner.minClientHeight)
                                          : style.ScaleX(owner.minClientWidth));
  }
  YPoint size;
  const int32_t thickness = Along(!axis_, size) = GetThickness(sizes);
  if (thickness <= 0) return;
  const int32_t gap = GetGap(owner);
  Along(axis_, size) = GetMinimalLength(Measure(thickness, gap, sizes), gap, sizes);
  AddStrip(extents, !axis_, IsBefore() ? &extents.spareBefore : &extents.spareAfter, gap, size);
}

uint8_t YLayoutSide::GetStretchFlags() const {
  uint8_t flags = 0;
  for (const YControl* control : controls_) flags |= layouts::GetStretchFlags(*control);
  return flags & (axis_ == YVertical ? YControl::StretchY : YControl::StretchX);
}

// ---- The whole area

YRect YLayoutClient::Arrange(const YControl& owner, YRect area) {
  Place(area, GetGap(owner));
  return {};
}

void YLayoutClient::ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) {
  if (controls_.empty()) return;
  extents.spareBefore = extents.spareAfter = {};
  if (!HasVisibleControls()) return;
  const int32_t gap = GetGap(owner);
  YPoint size;
  Along(!axis_, size) = GetThickness(sizes);
  Totals totals = Measure(Along(!axis_, size), gap, sizes);
  totals.fixed += totals.adapting;
  Along(axis_, size) = GetMinimalLength(totals, gap, sizes);
  // Nothing stands behind it, so it needs no gap there.
  AddStrip(extents, !axis_, nullptr, 0, size);
}

uint8_t YLayoutClient::GetStretchFlags() const {
  uint8_t flags = 0;
  for (const YControl* control : controls_) flags |= layouts::GetStretchFlags(*control);
  return flags;
}
