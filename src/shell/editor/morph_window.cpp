/*
 * Shows a pad with a handle whose place mixes four settings, and takes the mix back unless the
 * window ends with "Ok". Mouse events reach YMorphPad::HandleEvent(), MoveHandle() turns the pixel
 * into a place from 0 to 1 on each axis, and YSlotMorph::Apply() gets it at once. The pad keeps
 * the place, not the pixel, and GetHandle() works the pixel out for painting and for hits. The
 * window owns the morph, to which the pad only refers.
 */
#include "shell/editor/morph_window.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/standard_buttons.h"
#include "gui/draw/drawer.h"

namespace {

/// The pad between the four corners.
class YMorphPad final : public YControl {
 public:
  YMorphPad(YControl* parent, const YString& name, YSlotMorph& morph, YPointF place)
      : YControl(parent, name), morph_(morph), place_(place) {
    showsPressedState = false;
    minClientWidth = minClientHeight = 300;
  }

  /// The same border on all sides.
  void AdjustControlRects(YRect& inner, YRect& client) override {
    // The top border is the measure, and the right edge is inclusive: with a width of 320 and a
    // top of 10, left becomes 10 and right 309, which leaves 10 pixels on either side.
    inner.left = inner.top;
    inner.right = GetEffectiveSize().x - 1 - inner.top;
    client = inner;
  }
  void PaintContent(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;

 private:
  static constexpr int32_t kRadius = 8;

  /// Where the handle's centre can be.
  YRect GetRange() const { return innerRect.Shrunk(kRadius); }
  YPoint GetHandle() const;
  bool IsOnHandle(YPoint point) const;
  void MoveHandle(YPoint center);

  YSlotMorph& morph_;
  YPointF place_;  // from (0, 0) to (1, 1)
  bool dragging_ = false;
  YPoint grip_;  // from the handle's centre to where it was grabbed
};

YPoint YMorphPad::GetHandle() const {
  // The handle can stand on the last pixel too, hence the Width() - 1: with a left edge of 18 and
  // a width of 285, a place of 0.5 gives 18 + 142 = 160.
  const YRect range = GetRange();
  return {range.left + static_cast<int32_t>(std::lround((range.Width() - 1) * place_.x)),
          range.top + static_cast<int32_t>(std::lround((range.Height() - 1) * place_.y))};
}

bool YMorphPad::IsOnHandle(YPoint point) const {
  const YPoint distance = point - GetHandle();
  // A square and not the circle that is painted: a point 8 pixels across and 8 down still counts.
  return std::abs(distance.x) <= kRadius && std::abs(distance.y) <= kRadius;
}

void YMorphPad::MoveHandle(YPoint center) {
  const YRect range = GetRange();
  // The inverse of GetHandle(). The clamp holds the handle at the edge when the pointer is dragged
  // beyond it, and the 1.0 keeps the division from being one of integers.
  place_ = {std::clamp((center.x - range.left) / (range.Width() - 1.0), 0.0, 1.0),
            std::clamp((center.y - range.top) / (range.Height() - 1.0), 0.0, 1.0)};
  Invalidate();
  morph_.Apply(place_.x, place_.y);
}

bool YMorphPad::HandleEvent(const YSystemEvent& event) {
  const YPoint point = ToLocal(event.position);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      if (!innerRect.Contains(point)) break;
      if (!IsOnHandle(point)) MoveHandle(point);
      // Not always zero after a jump: a press 5 pixels left of the range leaves the handle on the
      // edge and grip_.x at -5, so that a move by 3 still moves the handle by 3.
      grip_ = point - GetHandle();
      dragging_ = true;
      return true;
    case YSystemEvent::MouseMove:
      if (!dragging_) break;
      MoveHandle(point - grip_);
      return true;
    case YSystemEvent::LeftButtonUp:
    case YSystemEvent::MouseLeave:
      dragging_ = false;
      return true;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

YStdCursor YMorphPad::GetPointerShape(YPoint point, YCursor*& cursor) const {
  if (dragging_) return YStdCursor::Hollow;
  return IsOnHandle(point) ? YStdCursor::Move : YControl::GetPointerShape(point, cursor);
}

void YMorphPad::PaintContent(YDrawer& drawer) {
  constexpr YColorOp kOp = YColorOp::AlphaBlend;
  const YRect& area = innerRect;
  const YPoint center{(area.left + area.right) / 2, (area.top + area.bottom) / 2};
  const YColor blue = drawer.GetStdColor(YStdColor::Blue);
  const YColor lightBlue = blue.Weakened(80);
  const YColor shape = drawer.GetStdColor(YStdColor::Shape);
  const auto line = [&](YPoint from, YPoint to) {
    drawer.MoveTo(from);
    drawer.LineTo(to, lightBlue, kOp);
  };
  line({area.left, area.top}, {area.right, area.bottom});
  line({area.right, area.top}, {area.left, area.bottom});
  line({center.x, area.top}, {center.x, area.bottom});
  line({area.left, center.y}, {area.right, center.y});
  drawer.FillCircle(center, 3, blue, kOp);

  constexpr int32_t kLabel = 16;
  // Slot 2 has the remainder 0 and the quotient 1, so its label is at the bottom left. The
  // window's constructor places the handle by the same rule, and the two must agree.
  for (int32_t slot = 0; slot < YSlotMorph::kCorners; ++slot) {
    const YRect label = YRect::At({slot % 2 ? area.right - kLabel + 1 : area.left,
                                   slot / 2 ? area.bottom - kLabel + 1 : area.top},
                                  {kLabel, kLabel});
    drawer.FillRectangle(label, lightBlue, kOp);
    drawer.AlignedTextOut(drawer.GetStdFont(YStdFont::Bold), label,
                          YKestovaAudioEffectPlugin::GetSlotName(slot),
                          YTextCenter | YTextVerticalCenter, shape, kOp);
  }

  const YPoint handle = GetHandle();
  drawer.FillCircle(handle, kRadius, shape.Weakened(60), kOp);
  drawer.Circle(handle, kRadius, shape, kOp);
  drawer.FillCircle(handle, 2, shape, kOp);
}

}  // namespace

YKestovaAudioEffectPlugin::ABCDEditor::ABCDEditor(YControl* owner,
                                                  YKestovaAudioEffectPlugin& plugin)
    : YControl(nullptr, "ABCDEditor"), morph(plugin) {
  InitializeWindow(owner, Translate("ABCD morphing"), {1, 1});
  const int32_t slot = plugin.GetCurrentSlot();
  const bool isCorner = slot < YSlotMorph::kCorners;
  // Slot 3 starts at (1, 1), and a slot that has no corner starts in the middle. The pad applies
  // nothing until the handle is moved.
  const YPointF place = isCorner ? YPointF{slot % 2 * 1.0, slot / 2 * 1.0} : YPointF{0.5, 0.5};
  SetClientControl(&AddChild<YMorphPad>("pad", morph, place));
  YOkCancelButtons(*this, true);
}

bool YKestovaAudioEffectPlugin::ABCDEditor::HandleEvent(const YSystemEvent& event) {
  if (event.kind != YSystemEvent::Hidden) return YControl::HandleEvent(event);
  // Read before it is cleared, so that a second Hidden event doesn't cancel again.
  const bool wasOpen = windowOpen;
  // The host may have closed the editor, and this window with it. It doesn't come back with it.
  windowOpen = false;
  if (wasOpen && !morph.IsOutdated() && !HasEndedWith(YModalValue::Ok)) morph.Cancel();
  return true;
}
