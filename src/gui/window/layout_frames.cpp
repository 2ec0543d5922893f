/*
 * Measures and places controls for three layouts: corners with a group along each edge, a set of
 * controls of which one is placed, and a bare margin. In each, Arrange takes an inclusive
 * rectangle, fills its part and returns what is left, while ComputeExtents works the room needed
 * into the extents passed in. The corner layout runs both through ComputeEdges, so what it
 * measures and what it places rest on the same numbers.
 */
#include <algorithm>
#include <string_view>
#include <utility>

#include "gui/draw/attributes.h"
#include "gui/window/control.h"
#include "gui/window/layout_parts.h"
#include "gui/window/style.h"
#include "text/enum_identifiers.h"
#include "text/exception.h"
#include "text/formatter.h"

using namespace layouts;

// ---- Edges and corners

namespace {

// The index decides where a control goes: 0 to 3 go straight to corners_, 4 to 7 pick a group
// after subtracting 4. In a corner's index bit 0 means right and bit 1 bottom, so corner2 is the
// bottom left one.
constexpr std::string_view kTargetNames[] = {"corner0", "corner1", "corner2", "corner3",
                                             "left",    "top",     "right",   "bottom"};

}  // namespace

void YLayoutCorner::LoadControlProperties(YControl& control, const YXMLItem& element) {
  const int32_t target =
      YEnumIdentifiers(kTargetNames).Find(element.GetRequiredAttribute("target"));
  if (target < 0) {
    throw YException(Translate("Invalid target for corner layout."), YErrorCode::InvalidArgument);
  }
  if (target < std::ssize(corners_)) {
    SetCorner(target, control);
    return;
  }
  YLayoutStack* const groups[] = {&leftGroup, &topGroup, &rightGroup, &bottomGroup};
  YLayoutStack& group = *groups[target - std::ssize(corners_)];
  group.AddControl(control);
  group.LoadControlProperties(control, element);
}

void YLayoutCorner::SetCorner(int32_t corner, YControl& control) {
  AttachControl(control);
  control.layoutPlacement = YAlignCenter;
  YControl* const old = std::exchange(corners_[corner], &control);
  if (old) YLayout::DetachControl(*old);
}

// Also clears the corner that held the control, as Arrange and ComputeEdges would otherwise go on
// using it. For a control that stands in no corner the replacement changes nothing.
void YLayoutCorner::DetachControl(YControl& control) {
  YLayout::DetachControl(control);
  std::replace(corners_.begin(), corners_.end(), &control, static_cast<YControl*>(nullptr));
}

/// How much each edge takes, and the gap behind it, which an empty edge lacks.
struct YLayoutCorner::Edges {
  YPoint before;
  YPoint after;
  YPoint gapBefore;
  YPoint gapAfter;
  YPoint inner;  // what the groups need along their edges
};

// The order matters: the groups set the thickness of the edges, then the corners can only raise
// it, and the gaps come last because they depend on the final thickness.
YLayoutCorner::Edges YLayoutCorner::ComputeEdges(const YControl& owner) {
  Edges edges;
  const int32_t styleGap = owner.GetStyle().GetStdSize(YStdSize::LayoutSpace);
  const auto add = [&](YLayoutClient& group, YAxis axis, YPoint& thickness) {
    YLayoutExtents extents;
    group.ComputeExtents(owner, extents, Minimal);
    const int32_t size = Along(axis, extents.used);
    // A group that uses 20, with a style gap of 4 and a space of 2, takes 26. An empty group takes
    // 0, without any gap.
    Along(axis, thickness) = size > 0 ? size + styleGap + group.space : 0;
    // Along the edge only the largest demand counts: left and right compete for the height, top
    // and bottom for the width.
    Along(!axis, edges.inner) = std::max(Along(!axis, edges.inner), Along(!axis, extents.inner));
  };
  add(leftGroup, YHorizontal, edges.before);
  add(topGroup, YVertical, edges.before);
  add(rightGroup, YHorizontal, edges.after);
  add(bottomGroup, YVertical, edges.after);
  for (int32_t i = 0; i < std::ssize(corners_); ++i) {
    if (!corners_[i]) continue;
    int32_t& width = (i & 1 ? edges.after : edges.before).x;
    int32_t& height = (i & 2 ? edges.after : edges.before).y;
    width = std::max(width, corners_[i]->minWidth);
    height = std::max(height, corners_[i]->minHeight);
  }
  const int32_t gap = styleGap + space;
  for (const YAxis axis : {YHorizontal, YVertical}) {
    if (Along(axis, edges.before) > 0) Along(axis, edges.gapBefore) = gap;
    if (Along(axis, edges.after) > 0) Along(axis, edges.gapAfter) = gap;
  }
  return edges;
}

YRect YLayoutCorner::Arrange(const YControl& owner, YRect area) {
  const Edges edges = ComputeEdges(owner);
  const YRect middle = {area.left + edges.before.x, area.top + edges.before.y,
                        area.right - edges.after.x, area.bottom - edges.after.y};
  // One of the nine fields; each place is 0, 1 or 2.
  const auto field = [&](int column, int row) {
    // Right and bottom are inclusive, hence the steps of 1. With an area from 0 to 99, 20 before
    // and 30 after, the columns are 0 to 19, 20 to 69 and 70 to 99.
    const YRect all[] = {{area.left, area.top, middle.left - 1, middle.top - 1},
                         middle,
                         {middle.right + 1, middle.bottom + 1, area.right, area.bottom}};
    return YRect{all[column].left, all[row].top, all[column].right, all[row].bottom};
  };
  for (int32_t i = 0; i < std::ssize(corners_); ++i) {
    if (corners_[i]) PlaceInCell(*corners_[i], field(i & 1 ? 2 : 0, i & 2 ? 2 : 0));
  }
  // A group keeps away from the corners that hold something.
  const auto place = [&](YLayoutClient& group, YAxis axis, YRect strip, YControl* first,
                         YControl* last) {
    if (first) Start(axis, strip) += Along(axis, edges.gapBefore);
    if (last) End(axis, strip) -= Along(axis, edges.gapAfter);
    group.Arrange(owner, strip);
  };
  place(leftGroup, YVertical, field(0, 1), corners_[0], corners_[2]);
  place(topGroup, YHorizontal, field(1, 0), corners_[0], corners_[1]);
  place(rightGroup, YVertical, field(2, 1), corners_[1], corners_[3]);
  place(bottomGroup, YHorizontal, field(1, 2), corners_[2], corners_[3]);
  return {middle.left + edges.gapBefore.x, middle.top + edges.gapBefore.y,
          middle.right - edges.gapAfter.x, middle.bottom - edges.gapAfter.y};
}

// The requested sizes are ignored: ComputeEdges measures the groups with Minimal, here as in
// Arrange.
void YLayoutCorner::ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes) {
  const Edges edges = ComputeEdges(owner);
  const YPoint taken = edges.before + edges.gapBefore + edges.after + edges.gapAfter;
  TakeBorder(extents, taken);
  extents.inner = {std::max(extents.inner.x, edges.inner.x),
                   std::max(extents.inner.y, edges.inner.y)};
}

uint8_t YLayoutCorner::GetStretchFlags() const {
  return leftGroup.GetStretchFlags() | topGroup.GetStretchFlags() | rightGroup.GetStretchFlags() |
         bottomGroup.GetStretchFlags();
}

// ---- One of several

YRect YLayoutSwitch::Arrange(const YControl& owner, YRect area) {
  const auto found = std::find_if(controls_.begin(), controls_.end(),
                                  [](const YControl* control) { return control->visible; });
  if (found == controls_.end()) return area;
  YControl& control = **found;
  YRect cell = area;
  for (const YAxis axis : {YHorizontal, YVertical}) {
    if (GetWeight(control, axis) > 0) continue;
    // Without weight the control gets its own size, but no more than there is. Along an axis from
    // 0 to 99, a size of 30 and a gap of 5 give the cell 0 to 29 and leave 35 to 99.
    End(axis, cell) = std::min(End(axis, cell), Start(axis, cell) + GetCellSize(control, axis) - 1);
    Start(axis, area) = End(axis, cell) + 1 + GetGap(owner);
  }
  PlaceInCell(control, cell);
  // With weight along both axes nothing was cut from either rectangle, so the control has taken
  // everything and an empty rectangle says so.
  return cell == area ? YRect() : area;
}

// Unlike Arrange, this doesn't look for the visible control: all of them go into the maximum.
// Heights come first, because the width of a plastic control is computed for the height found.
void YLayoutSwitch::ComputeExtents(const YControl&, YLayoutExtents& extents, Sizes sizes) {
  int32_t height = 0;
  for (const YControl* control : controls_) {
    height = std::max(height, GetCellSize(*control, YVertical, sizes));
  }
  int32_t width = 0;
  for (YControl* control : controls_) {
    width = std::max(width, control->plastic ? GetPlasticCellSize(*control, YHorizontal, height)
                                             : GetCellSize(*control, YHorizontal, sizes));
  }
  extents.inner = {std::max(extents.inner.x, width), std::max(extents.inner.y, height)};
  extents.spareBefore = extents.spareAfter = {};
}

uint8_t YLayoutSwitch::GetStretchFlags() const {
  uint8_t flags = 0;
  for (const YControl* control : controls_) flags |= control->GetStretchFlags();
  return flags;
}

// ---- A margin

void YLayoutOccupyBorder::LoadProperties(const YXMLItem& element) {
  YLayout::LoadProperties(element);
  ReadAttribute(element, "x1", before_.x);
  ReadAttribute(element, "y1", before_.y);
  ReadAttribute(element, "x2", after_.x);
  // y1 stands for y2 as well until an attribute y2 replaces it, so this line belongs between the
  // two reads.
  after_.y = before_.y;
  ReadAttribute(element, "y2", after_.y);
}

void YLayoutOccupyBorder::AddControl(YControl&) {
  throw YException(YFormat(Translate("Service \"{0}\" is not implemented."),
                           Translate("add control to occupy-space layout")),
                   YErrorCode::NotProvided);
}

YRect YLayoutOccupyBorder::Arrange(const YControl&, YRect area) {
  area.left += before_.x;
  area.top += before_.y;
  // A margin larger than the area leaves one pixel instead of a reversed rectangle: 0 to 9 with 8
  // before and 5 after becomes 8 to 8.
  area.right = std::max(area.right - after_.x, area.left);
  area.bottom = std::max(area.bottom - after_.y, area.top);
  return area;
}

void YLayoutOccupyBorder::ComputeExtents(const YControl&, YLayoutExtents& extents, Sizes) {
  TakeBorder(extents, before_ + after_);
}
