/*
 * Paints one period of a generator's table as a filled curve and, when phase editing is on, turns
 * mouse input into a new phase. Painting and the phase accessors each take the generator's lock
 * only for a short copy, read or write. Every gesture ends in `SetPhase`, which clamps, stores and
 * then tells the listeners. The shape itself isn't computed here: after a phase change, someone
 * who hears the event has to do that before the curve looks different.
 */
#include "gui/generators/signal_generator_viewer.h"

#include <algorithm>

#include "dsp/signalgenerator/signal_generator.h"
#include "gui/controls/wheel.h"
#include "gui/graphs/filled_curve.h"
#include "gui/window/style.h"

YSignalGeneratorViewer::YSignalGeneratorViewer(YControl* parentControl, const YString& name,
                                               YSignalGenerator& generator)
    : YControl(parentControl, name), generator_(generator) {
  controlType = YControlType::NoBackground;
  ApplyStyleDefaultSize();
}

YPoint YSignalGeneratorViewer::GetContentSize() {
  return {1, GetStyle().ScaleY(92)};
}

void YSignalGeneratorViewer::PaintContent(YDrawer& drawer) {
  constexpr int32_t kMargin = 5;
  const YRect area = {kMargin, kMargin, width - 1 - kMargin, height - 1 - kMargin};
  const YColor color = drawer.GetStdColor(YStdColor::Shape);
  const int32_t middle = (area.top + area.bottom) / 2;
  drawer.FillRectangle({area.left, middle, area.right, middle}, color.Weakened(80),
                       YColorOp::AlphaBlend);
  // The middle line is already painted, so a tiny viewer still shows something. Going on would
  // divide by the width below.
  if (area.Width() < 2 || area.Height() < 2) return;

  // Whoever computes the shape must not wait for the drawing.
  std::array<float, YSignalGenerator::kTableLength + 1> table;
  {
    const YLocker locker(generator_.lock);
    table = generator_.GetTable();
  }
  const double reach = area.Height() / 2;
  YDrawFilledCurve(drawer, area.left, area.right, middle, color.Weakened(100), color.Weakened(200),
                   [&](int32_t column) {
                     // The whole part of `place` picks a table entry and the rest weighs it
                     // against the next one. The table's extra entry at the end gives the last
                     // index a neighbour too.
                     const double place = static_cast<double>(column - area.left) / area.Width() *
                                          YSignalGenerator::kTableLength;
                     const auto index = static_cast<size_t>(place);
                     return middle - reach * std::lerp(table[index], table[index + 1],
                                                       place - static_cast<double>(index));
                   });
}

// ---- The phase

bool YSignalGeneratorViewer::HandleEvent(const YSystemEvent& event) {
  if (!editsPhase) return YControl::HandleEvent(event);
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      isDragged_ = true;
      anchor_ = ToLocal(event.position);
      return true;
    case YSystemEvent::LeftButtonUp:
      isDragged_ = false;
      return true;
    case YSystemEvent::LeftDoubleClick:
      SetPhase(0);
      return true;
    case YSystemEvent::MouseWheel:
      SetPhase(GetPhase() + YCountNotches(event) * 0.01);
      return true;
    case YSystemEvent::MouseMove:
      if (!isDragged_) break;
      FollowDrag();
      return true;
    case YSystemEvent::MouseLeave:
      // While the mouse is held it only leaves when it was taken away.
      isDragged_ = false;
      break;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

/// One width of the viewer is a whole period. It asks where the pointer is now: events from before
/// it was put back may still be on their way, and would count twice.
void YSignalGeneratorViewer::FollowDrag() {
  // The distance is taken before the pointer is put back. With a width of 200, a move by 50 pixels
  // adds 0.25 to the phase. If the pointer can't be put back, the anchor moves to it instead, so
  // the same way isn't counted again.
  const YPoint pointer = ToLocal(GetCursorPosition());
  const double way = pointer.x - anchor_.x;
  if (pointer != anchor_ && !SetCursorPosition(anchor_)) anchor_ = pointer;
  if (way != 0) SetPhase(GetPhase() + way / std::max(width, 1));
}

double YSignalGeneratorViewer::GetPhase() const {
  const YLocker locker(generator_.lock);
  return generator_.operations.phase;
}

void YSignalGeneratorViewer::SetPhase(double phase) {
  {
    const YLocker locker(generator_.lock);
    generator_.operations.phase = std::clamp(phase, -1.0, 1.0);
  }
  // Listeners are told after the block above has released the lock, so one that takes the lock
  // itself doesn't meet it still held here.
  PostNotify();
  generator_.events.OnPhaseChange.AddPending({this});
}

YStdCursor YSignalGeneratorViewer::GetPointerShape(YPoint point, YCursor*& cursor) const {
  if (isDragged_) return YStdCursor::Hollow;
  return editsPhase ? YStdCursor::ArrowLeftRight : YControl::GetPointerShape(point, cursor);
}
