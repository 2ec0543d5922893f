/*
 * Turns a value by dragging the mouse up and down, or opens a text editor where text is clicked.
 * The event handler of YRotator decides at the press: it either saves the positions and begins a
 * relative drag, or leaves the work to the release, which opens the editor. YKnob puts a caption
 * above the value and tells the base class through IsOnText where a click means typing.
 */
#include "gui/controls/knob.h"

#include <algorithm>

#include "gui/controls/help_text.h"
#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

// ---- Rotator

YRotator::YRotator(YControl* parentControl, const YString& name, YEditedValue value,
                   YControlType type)
    : YControlValue(parentControl, name, std::move(value)) {
  controlType = type;
  layoutRatioX = layoutRatioY = 0;
  ApplyStyleDefaultSize();
}

YRotator::YRotator(YControl* parentControl, const YString& name, YEditedValue value)
    : YRotator(parentControl, name, std::move(value), YControlType::Rotator) {}

bool YRotator::HandleEvent(const YSystemEvent& event) {
  const YControlLock lock(*this);
  const auto wantsTextEdit = [&] {
    return WantsTextEdit(event.modifiers) || (textEditAllowed && IsOnText(ToLocal(event.position)));
  };
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
    case YSystemEvent::LeftDoubleClick:
      if (wantsTextEdit()) return true;
      SavePositions();
      BeginRelativeDrag(event.position);
      return true;
    case YSystemEvent::RightButtonDown:
      ResetToDefault();
      return true;
    case YSystemEvent::LeftButtonUp:
      // The old value of the flag is tested as it is cleared, so a drag that happens to end over
      // the text doesn't open the editor.
      if (!std::exchange(relativeDrag_, false) && wantsTextEdit()) EditValueAsText();
      return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
      // Either key calls off a running drag and brings back the positions saved at the press. The
      // key-up is swallowed too, so that the base class doesn't get half a key stroke.
      if (relativeDrag_ && (event.keyCode == YKeyEscape || event.keyCode == YKeyBackspace)) {
        if (event.kind == YSystemEvent::KeyDown) RestorePositions();
        return true;
      }
      if (HandleValueKey(event)) return true;
      break;
    default:
      break;
  }
  return YControlValue::HandleEvent(event);
}

YStdCursor YRotator::GetPointerShape(YPoint point, YCursor*&) const {
  if (relativeDrag_) return YStdCursor::Hollow;
  const bool editsText = WantsTextEdit() || (textEditAllowed && IsOnText(point));
  return editsText ? YStdCursor::Link : YStdCursor::ArrowUpDown;
}

void YRotator::GetHelpDescription(YXMLItem& item) const {
  YControlValue::GetHelpDescription(item);
  YWriteHelp({"Knob", "Knob is an alternative to trackers, which simulates physical knobs.",
              kDialHelpLines},
             item);
}

// ---- Knob

YKnob::YKnob(YControl* parentControl, const YString& name, YEditedValue value)
    : YRotator(parentControl, name, std::move(value), YControlType::Knob) {
  // The base constructor has set this ratio to 0.
  layoutRatioX = 100;
  textPlace_ = YTextLeft;
}

void YKnob::SetExtraContent(const YContentDataRef& caption) {
  const YControlLock lock(*this);
  caption_ = caption;
  // Made unique first, so that the new layout doesn't reach others who hold the same content.
  caption_.MakeUnique().textLayout = YTextCaption | textPlace_;
  Invalidate();
}

/// The dial takes a square at the left.
bool YKnob::IsOnText(YPoint point) const {
  // With a height of 30, an x of 30 still belongs to the dial and 31 is text.
  return point.x > GetEffectiveSize().y && innerRect.Contains(point);
}

namespace {
/// The caption is bold beside a value in the normal font.
class CaptionFont {
 public:
  explicit CaptionFont(YControl& control) : control_(control), saved_(control.font) {
    if (saved_ == YStdFont::Normal) control.font = YStdFont::Bold;
  }
  ~CaptionFont() { control_.font = saved_; }
  CaptionFont(const CaptionFont&) = delete;
  CaptionFont& operator=(const CaptionFont&) = delete;

 private:
  YControl& control_;
  const YStdFont saved_;
};
}  // namespace

YPoint YKnob::GetContentSize() {
  const YControlLock lock(*this);
  Actualise();
  // Measured before CaptionFont changes the control's font, or the value would be taken for bold.
  const YPoint value = YRotator::GetContentSize();
  const CaptionFont font(*this);
  const YPoint caption = caption_->Measure(*GetStyle().GetRenderer().CreateDrawer(*this));
  return {std::max(value.x, caption.x), std::max(value.y, caption.y)};
}

void YKnob::PaintContent(YDrawer& drawer) {
  YRect upper = innerRect;
  GetStyle().AdjustContentRect(*this, upper);
  YRect lower = upper;
  // The halves meet in the middle: from 0 to 30, the caption gets 0 to 15 and the value 15 to 30.
  upper.bottom = lower.top = (upper.top + upper.bottom) / 2;
  GetContent()->DrawContent(drawer, lower);
  const CaptionFont font(*this);
  caption_->DrawContent(drawer, upper);
}
