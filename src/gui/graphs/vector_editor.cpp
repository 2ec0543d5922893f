/*
 * Keeps a direction as a unit vector and lets the mouse, a markup attribute or a saved state
 * change it. All three ways end in SetVector, which normalises, stores and repaints; only the
 * mouse also posts a notification. The vector lies in the control or in a variable of the program,
 * and one pointer reaches it in both cases.
 */
#include "gui/graphs/vector_editor.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/help_text.h"
#include "gui/draw/drawer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "text/formatter.h"

namespace {

/// What has no direction, such as numbers without an end, becomes (0, 0).
YPointF Normalise(YPointF vector) {
  const double length = std::hypot(vector.x, vector.y);
  // Dividing by 0 or by infinity would put NaN or a false zero into the vector. The usual case:
  // (3, 4) has the length 5 and becomes (0.6, 0.8).
  if (length == 0 || !std::isfinite(length)) return {};
  return {vector.x / length, vector.y / length};
}

}  // namespace

YVector2DEditor::YVector2DEditor(YControl* parentControl, const YString& name, YPointF* variable)
    : YControl(parentControl, name) {
  layoutRatioX = layoutRatioY = 0;
  ApplyStyleDefaultSize();
  SetVariable(variable);
}

YPointF YVector2DEditor::GetVector() const {
  const YSharedControlLock lock(*this);
  return *vector_;
}

void YVector2DEditor::SetVector(YPointF vector) {
  const YControlLock lock(*this);
  // This compares the vector as given, before it is normalised: (0, 1) over a stored (0, 1) ends
  // here, while (0, 2) is stored and painted again with the same result.
  if (vector == *vector_) return;
  *vector_ = Normalise(vector);
  Invalidate();
}

void YVector2DEditor::SetVariable(YPointF* variable) {
  const YControlLock lock(*this);
  // Going back to own_ brings back what was last stored there, not the value of the variable that
  // is left.
  vector_ = variable ? variable : &own_;
  *vector_ = Normalise(*vector_);
  Invalidate();
}

YPoint YVector2DEditor::GetCenter() const {
  return {(clientRect.left + clientRect.right) / 2, (clientRect.top + clientRect.bottom) / 2};
}

void YVector2DEditor::SetFromPoint(YPoint windowPoint) {
  // Only the direction of the click counts, not its distance: 10 pixels below the centre gives (0,
  // 10), which is stored as (0, 1). The centre itself gives (0, 0).
  const YPoint way = ToLocal(windowPoint) - GetCenter();
  SetVector({static_cast<double>(way.x), static_cast<double>(way.y)});
  PostNotify();
}

YPointF YVector2DEditor::ParseVector(const YString& text) {
  YPointF vector;
  // The semicolon is tried only if the comma has not given both numbers.
  for (const YString& format : {YString("{0},{1}"), YString("{0};{1}")}) {
    YFormatter reader(format, text);
    reader >> vector.x >> vector.y;
    if (reader.GetCount() == 2) break;
  }
  return vector;
}

void YVector2DEditor::PaintContent(YDrawer& drawer) {
  const YColor color = drawer.GetStdColor(YStdColor::Shape);
  const YColor weak = color.Weakened(120);
  const YPoint center = GetCenter();
  const int32_t radius = std::min(clientRect.Width(), clientRect.Height()) / 2;
  drawer.FillCircle(center, 3, weak, YColorOp::AlphaBlend);
  drawer.Circle(center, radius, weak, YColorOp::AlphaBlend);
  drawer.MoveTo(center);
  // The cast cuts towards zero: a radius of 32 and an x of 0.6 give 19.
  const YPoint end = {static_cast<int32_t>(radius * vector_->x),
                      static_cast<int32_t>(radius * vector_->y)};
  drawer.LineTo(center + end, color, YColorOp::AlphaBlend);
}

YPoint YVector2DEditor::GetContentSize() {
  return {GetStyle().ScaleX(64), GetStyle().ScaleY(64)};
}

bool YVector2DEditor::HandleEvent(const YSystemEvent& event) {
  if (event.kind != YSystemEvent::LeftButtonDown && event.kind != YSystemEvent::MouseMove)
    return YControl::HandleEvent(event);
  // SetVector takes the same lock again within this one, so the lock has to allow nesting.
  const YControlLock lock(*this);
  if (leftPressed) SetFromPoint(event.position);
  return true;
}

void YVector2DEditor::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Click/drag using left mouse button</control> to set the vector direction."};
  YControl::GetHelpDescription(item);
  YWriteHelp(
      {"Vector editor", "Vector editor is a simple control used to specify a 2D vector.", kLines},
      item);
}

// ---- Properties and state

void YVector2DEditor::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  if (const YString* const text = element.FindAttribute("value")) SetVector(ParseVector(*text));
}

bool YVector2DEditor::SaveState(YXMLItem& item) {
  YControl::SaveState(item);
  const YPointF vector = GetVector();
  item.SetAttribute("x", YString::FromDouble(vector.x, 12));
  item.SetAttribute("y", YString::FromDouble(vector.y, 12));
  return true;
}

void YVector2DEditor::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  // Starting from the present vector lets a state with one attribute replace just that part: x = 1
  // over (0, 1) gives (1, 1), stored as about (0.707, 0.707).
  YPointF vector = GetVector();
  if (const YString* const x = item.FindAttribute("x")) vector.x = x->ToDouble();
  if (const YString* const y = item.FindAttribute("y")) vector.y = y->ToDouble();
  SetVector(vector);
}
