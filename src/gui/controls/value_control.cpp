/*
 * Turns the wheel, keys, drags and typed text into changes of one value, or of two that form a
 * range, and shows the result as text with an optional bar. Input methods pass a function to
 * `Edit`, which takes the lock, runs it, and calls `Actualise` and `PostNotify` only if it reports
 * a change. Positions are fractions from 0 to 1. `Actualise` rebuilds the text and also keeps the
 * ends of a range in order, so code that writes the values directly, as loading and restoring do,
 * must call it afterwards.
 */
#include "gui/controls/value_control.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/edit_text_dialog.h"
#include "gui/controls/value_menu.h"
#include "gui/controls/wheel.h"
#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "io/xml/xml_item.h"
#include "text/translation.h"

YControlValue::YControlValue(YControl* parentControl, const YString& name, YEditedValue value,
                             YEditedValue maximum)
    : YControlContent(parentControl, name, YContentDataRef::FromText({}, YTextCaption)),
      value_(std::move(value)),
      maximum_(std::move(maximum)) {
  YControlValue::Actualise();
}

// Defined here because the header only declares `YValueMenu` and `YEditTextDialog`, and the unique
// pointers to them need the complete types to delete them.
YControlValue::~YControlValue() = default;

// ---- Changes

void YControlValue::StepValue(int32_t count, bool upper) {
  // `Edit` tests only `value_`, so `upper` requires that the control has a maximum. A count of 0
  // doesn't even take the lock.
  if (count != 0) Edit([&] { return Get(upper)->StepFine(count); });
}

void YControlValue::SetRelativeValue(double position, bool upper) {
  Edit([&] { return Get(upper)->SetPosition(std::clamp(position, 0.0, 1.0)); });
}

void YControlValue::StepChoice(int32_t count) {
  // This also guarantees a count above 0, without which the remainder below would divide by zero.
  if (!HasValueChoices()) return;
  Edit([&] {
    const int32_t choices = value_->GetCount();
    // The remainder of a negative number is negative in C++, hence the second round: with 5
    // choices, stepping -1 from index 0 gives (-1 + 5) % 5 = 4, and stepping 1 from index 4 gives
    // 0.
    return value_->SetIndex(((value_->GetIndex() + count) % choices + choices) % choices);
  });
}

void YControlValue::ResetToDefault() {
  Edit([&] {
    // The first result is kept in a variable so that both ends are reset. Written as one `||` with
    // the value first, a change there would skip the maximum.
    const bool changed = value_->SetDefault();
    return (maximum_ && maximum_->SetDefault()) || changed;
  });
}

void YControlValue::RestorePositions() {
  Edit([&] {
    // `GetShownSpan` puts the position of a single value into `to` and leaves `from` at 0, so
    // which half is read depends on whether there is a maximum.
    value_->SetPosition(maximum_ ? saved_.from : saved_.to);
    if (maximum_) maximum_->SetPosition(saved_.to);
    return true;
  });
}

// ---- Typed values and menus

void YControlValue::EditValueAsText(bool upper) {
  const YEditedValue& value = Get(upper);
  if (!value) return;
  const YString prompt = upper ? YString("Enter new maximum value") : YString("Enter new value");
  const bool isNumber = value->GetKind().GetKind() == YCharFilter::FloatKind;
  // Assigning replaces an earlier dialog, so a control has at most one. It starts with the present
  // text, and for `FloatKind` it filters typing by `Quantity` instead of the value's own kind.
  dialog_ = std::make_unique<YEditTextDialog>(
      this, YContentDataRef::FromText(Translate(prompt)), value->GetDisplayText(),
      YEditTextDialog::Options{.filter = isNumber ? &YCharFilter::Quantity() : &value->GetKind()});
  // The choice of handler settles which end the text will go to.
  if (upper) {
    dialog_->OnText.AddHandler<&YControlValue::OnMaximumTextEntered>(*this);
  } else {
    dialog_->OnText.AddHandler<&YControlValue::OnTextEntered>(*this);
  }
  dialog_->ShowModeless(this);
}

void YControlValue::OnTextEntered(const YOnStringParams& parameters) {
  Edit([&] { return value_->SetFromUserText(parameters.text); });
}

void YControlValue::OnMaximumTextEntered(const YOnStringParams& parameters) {
  Edit([&] { return maximum_->SetFromUserText(parameters.text); });
}

bool YControlValue::HasValueChoices() const {
  const YSharedControlLock lock(*this);
  // A range has no choices, even if each of its ends could list some.
  if (!value_ || maximum_) return false;
  const int32_t count = value_->GetCount();
  return count > 0 && count <= YValue::kMostChoices;
}

void YControlValue::ShowValueMenu() {
  // The menu opens in its constructor and keeps references to this control and the value. The
  // previous menu object is destroyed only after the new one has been built.
  if (valueMenuAllowed && HasValueChoices()) menu_ = std::make_unique<YValueMenu>(*this, *value_);
}

// ---- Input that these controls share

bool YControlValue::HandleEvent(const YSystemEvent& event) {
  switch (event.kind) {
    case YSystemEvent::MouseWheel:
      StepValue(YCountNotches(event));
      return true;
    case YSystemEvent::MouseMove: {
      // Without a relative drag the move goes on to the base class.
      if (!relativeDrag_) break;
      constexpr int32_t kStepsPerPixel = 4;
      // Three pixels up make 12 fine steps, or 3 while Ctrl or the middle button is held.
      const bool isFine = event.modifiers & YModifierCtrl || middlePressed;
      StepValue(FollowRelativeDrag(event) * (isFine ? 1 : kStepsPerPixel));
      return true;
    }
    case YSystemEvent::MouseLeave:
      // While the mouse is held it only leaves when it was taken away.
      relativeDrag_ = false;
      break;
    default:
      break;
  }
  return YControlContent::HandleEvent(event);
}

bool YControlValue::HandleValueKey(const YSystemEvent& event, bool upper) {
  // Relies on End, Home and the arrows having adjacent key codes that run from End to Down. The
  // `default` branch below takes what remains in that range as an arrow.
  const bool isOurs = YKeyEnd <= event.keyCode && event.keyCode <= YKeyDown;
  if (!isOurs || event.kind == YSystemEvent::Character || !event.IsKey()) return false;
  // The release is consumed but changes nothing, so one press doesn't step twice.
  if (event.kind == YSystemEvent::KeyUp) return true;
  switch (event.keyCode) {
    case YKeyEnd:
      SetRelativeValue(1, upper);
      break;
    case YKeyHome:
      SetRelativeValue(0, upper);
      break;
    default:
      StepValue(event.keyCode == YKeyUp || event.keyCode == YKeyRight ? 1 : -1, upper);
  }
  return true;
}

void YControlValue::BeginRelativeDrag(YPoint windowPoint) {
  relativeDrag_ = true;
  dragOrigin_ = ToLocal(windowPoint);
}

/// It asks where the pointer is now: events from before it was put back may still be on their way,
/// and would count twice. Where the button is up by now, the pointer is already on its way to
/// something else, and stays there.
int32_t YControlValue::FollowRelativeDrag(const YSystemEvent& move) {
  YPoint pointer = ToLocal(GetCursorPosition());
  const uint8_t held = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState();
  const bool isOver = !(held & YModifierButtons);
  if (isOver) pointer = ToLocal(move.position);
  // y grows downwards, so moving up from 100 to 97 gives +3.
  const int32_t way = dragOrigin_.y - pointer.y;
  // If the pointer was put back, the origin stays. If that failed, or the button is up, the origin
  // moves to the pointer, or the next call would count the same way again. A pointer that is still
  // at the origin is left alone.
  if (pointer != dragOrigin_ && (isOver || !SetCursorPosition(dragOrigin_))) dragOrigin_ = pointer;
  return way;
}

bool YControlValue::WantsTextEdit(uint8_t modifiers) const {
  return textEditAllowed && modifiers & YModifierShift;
}

bool YControlValue::WantsTextEdit() const {
  return WantsTextEdit(YWindows::GetInstance()->GetWindowSystem().GetKeyboardState());
}

// ---- What it shows

YValueFace::Span YControlValue::GetShownSpan() const {
  if (!value_) return {};
  const double position = value_->GetPosition();
  return maximum_ ? Span{position, maximum_->GetPosition()} : Span{0, position};
}

void YControlValue::Actualise() {
  const YControlLock lock(*this);
  YContentData& content = content_.MakeUnique();
  if (!value_) {
    content.SetText({});
    content.textLayout = YTextCaption;
  } else {
    if (maximum_) {
      // An end that was moved past the other trades places with it: 0.7 .. 0.5 becomes 0.5 .. 0.7.
      // Both positions are read before either is written, so the first write can't spoil the
      // second.
      const Span span = GetShownSpan();
      if (span.from > span.to) {
        value_->SetPosition(span.to);
        maximum_->SetPosition(span.from);
      }
    }
    YString text = value_->GetDisplayText();
    if (maximum_) text += " .. " + maximum_->GetDisplayText();
    content.SetText(std::move(text));
    content.textLayout = YTextCaption | textPlace_;
  }
  Invalidate();
}

void YControlValue::ApplyLayout() {
  YControlContent::ApplyLayout();
  // Rebuilding the text here also picks up a changed `textPlace_`, which is applied only in
  // `Actualise`.
  Actualise();
}

/// A number has room for the text of any other that it may become, so nothing is cut off later. How
/// wide lists are is up to who shows them: the longest name may be long indeed.
YPoint YControlValue::GetContentSize() {
  const YControlLock lock(*this);
  YPoint size = YControlContent::GetContentSize();
  if (!value_ || value_->GetKind().GetKind() == YCharFilter::AllKind) return size;
  // Measures the texts at 17 even positions, 0, 1/16 and so on up to 1, rather than at each
  // possible value. Only the width can grow; the height stays that of the present content.
  constexpr int32_t kPlaces = 16;
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  // Works on a second reference, so that the trial texts never replace the one that is shown.
  YContentDataRef content = content_;
  for (int32_t i = 0; i <= kPlaces; ++i) {
    const double position = i / double{kPlaces};
    YString text = value_->GetContentAt(position);
    if (maximum_) text += " .. " + maximum_->GetContentAt(position);
    content.MakeUnique().SetText(std::move(text));
    size.x = std::max(size.x, content->Measure(*drawer).x);
  }
  return size;
}

void YControlValue::PaintContent(YDrawer& drawer) {
  if (barAlpha != 0 && value_) {
    // Up to the frame, as in a tracker.
    YRect bar = YRect::OfSize(GetEffectiveSize());
    bar = bar.Shrunk(1);
    const double length = value_->GetPosition() * (bar.right - bar.left);
    // Rounds to the nearest pixel: a width of 98 at position 0.25 gives 24.5, which becomes 25.
    // Only `value_` sets the length, even in a range.
    bar.right = bar.left + static_cast<int32_t>(std::floor(length + 0.5));
    drawer.FillRectangle(bar, drawer.GetStdColor(YStdColor::Shape).Weakened(barAlpha),
                         YColorOp::AlphaBlend);
  }
  // Comes after the bar, so the text lies on top of it.
  YControlContent::PaintContent(drawer);
}

// ---- Properties and state

void YControlValue::LoadProperties(const YXMLItem& element) {
  YControlContent::LoadProperties(element);
  const YControlLock lock(*this);
  const auto load = [&](const YString& key, YEditedValue& value) {
    // An owned value is dropped even if the element names no new one, while a value that belongs
    // to somebody else stays until an item replaces it.
    if (value.IsOwned()) value = {};
    const YXMLItem* const item = element.FindSubItem(key);
    if (item) value = YWindows::GetInstance()->GetServices().LoadValue(*item);
  };
  load("value", value_);
  load("maxvalue", maximum_);
  Actualise();
}

bool YControlValue::SaveState(YXMLItem& item) {
  bool written = YControlContent::SaveState(item);
  const YSharedControlLock lock(*this);
  if (value_ && value_->Store(item)) written = true;
  // The maximum gets a sub-item of its own, so that it can't overwrite what the value stored in
  // `item`.
  if (maximum_ && maximum_->Store(item.GetOrAddSubItem("MaxValue"))) written = true;
  return written;
}

void YControlValue::RestoreState(const YXMLItem& item) {
  YControlContent::RestoreState(item);
  const YControlLock lock(*this);
  if (value_) value_->Load(item);
  const YXMLItem* const maximum = item.FindSubItem("MaxValue");
  if (maximum_ && maximum) maximum_->Load(*maximum);
  Actualise();
  // Raised while the lock is still held, after the text and the order of the ends are up to date.
  NotifyCallback.Raise({this});
}
