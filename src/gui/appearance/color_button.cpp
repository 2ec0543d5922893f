/*
 * Shows a colour from a followed variable, and lets the derived button change it in a modeless
 * editor window. While that window is open, its notifications run through `TakeColor`, which hands
 * the colour to the button and posts the button's own `OnNotify`. Closing the window takes the
 * same path, with either the final colour or the one saved at the click.
 */
#include "gui/appearance/color_button.h"

#include "gui/appearance/color_editor.h"
#include "gui/controls/standard_buttons.h"
#include "gui/draw/color_text.h"
#include "gui/draw/drawer.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"

YColorButton::YColorButton(YControl* parentControl, const YString& name,
                           const YVariableRef<YColor>& color)
    : YButton(parentControl, name, YContentDataRef::FromText({})) {
  color_.Follow(color);
}

YColor YColorButton::GetColor() const {
  const YSharedControlLock lock(*this);
  return color_.Get();
}

void YColorButton::SetColorVariable(const YVariableRef<YColor>& color) {
  const YControlLock lock(*this);
  if (color_.Follow(color)) Invalidate();
}

YPoint YColorButton::GetContentSize() {
  return {GetStyle().ScaleX(32), GetStyle().ScaleY(16)};
}

/// The colour is shown without its alpha, which belongs to where it is used.
void YColorButton::PaintContent(YDrawer& drawer) {
  YRect rect = YRect::OfSize(GetEffectiveSize());
  GetStyle().AdjustContentRect(*this, rect);
  const YColor frame = drawer.GetStdColor(YStdColor::Shape);
  // The frame lies 4 inside the content, and the filling 1 further in, so that it doesn't cover
  // the frame.
  rect = rect.Shrunk(4);
  drawer.Rectangle(rect, frame, YColorOp::AlphaBlend);
  rect = rect.Shrunk(1);
  // The alpha of the frame replaces the colour's own, so even a colour with alpha 0 is filled
  // visibly.
  drawer.FillRectangle(rect, GetColor().WithAlpha(frame.alpha), YColorOp::AlphaBlend);
}

void YColorButton::LoadProperties(const YXMLItem& element) {
  YButton::LoadProperties(element);
  if (const YString* const text = element.FindAttribute("color"))
    SetColorVariable(ParseColorText(*text));
}

bool YColorButton::SaveState(YXMLItem& item) {
  YButton::SaveState(item);
  item.SetAttribute("color", ColorToText(GetColor()));
  return true;
}

void YColorButton::RestoreState(const YXMLItem& item) {
  YButton::RestoreState(item);
  if (const YString* const text = item.FindAttribute("color"))
    SetColorVariable(ParseColorText(*text));
}

// ---- With a window

YColorSelectButton::YColorSelectButton(YControl* parentControl, const YString& name,
                                       const YVariableRef<YColor>& color)
    : YColorButton(parentControl, name, color) {}

// Defined here because the header only declares `YColorEditor`, and `std::unique_ptr` needs the
// complete type to delete it.
YColorSelectButton::~YColorSelectButton() = default;

void YColorSelectButton::Click(YPoint point) {
  YColorButton::Click(point);
  // A second editor would also replace `saved_` with a colour that is already changed.
  if (window_ && window_->windowOpen) return window_->ActivateWindow();
  // Taken before the editor exists, as each step in it overwrites the colour of the button.
  saved_ = GetColor();
  window_ = std::make_unique<YColorEditor>(nullptr, identifier + "Editor", saved_);
  const YDialogButtons end(*window_);
  window_->controlType = YControlType::Window;
  window_->InitializeWindow(this, Translate("Select a color"), {736, 1});
  window_->SetCaptionType(YCaptionType::Normal);
  window_->minClientWidth = 240;  // beside the field: the title needs it
  window_->OnNotify.AddHandler<&YColorSelectButton::OnEditorChange>(*this);
  window_->OnNotify2.AddHandler<&YColorSelectButton::OnEditorClosed>(*this);
  end.ok.SetFocus();  // Enter would pick the first colour of the palette otherwise
  window_->ShowModeless();
}

void YColorSelectButton::TakeColor(YColor color) {
  SetColorVariable(color);
  PostNotify();
}

void YColorSelectButton::OnEditorChange(const YOnNotifyParams&) {
  TakeColor(window_->GetColor());
}

/// Escape and the title bar cancel, too.
void YColorSelectButton::OnEditorClosed(const YOnNotifyParams&) {
  // "Ok" takes the text field into account, so a colour typed without Enter counts as well.
  TakeColor(window_->HasEndedWith(YModalValue::Ok) ? window_->GetTypedColor() : saved_);
}
