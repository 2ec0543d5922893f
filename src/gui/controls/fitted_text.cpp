#include "gui/controls/fitted_text.h"

#include "gui/controls/scroller.h"
#include "gui/draw/drawer.h"
#include "gui/window/renderer.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"

namespace {
YPoint GetHalfScreen(const YControl& control) {
  const YPoint screen = YControl::GetWorkArea(control.rootWindow).Size();
  return {screen.x / 2, screen.y / 2};
}
}  // namespace

YFittedText::YFittedText(YControl* parentControl, const YString& name,
                         const YContentDataRef& content, bool balanced)
    : YContainer(parentControl, name), balanced_(balanced) {
  SetContent(content);
}

void YFittedText::SetContent(const YContentDataRef& content) {
  const YControlLock lock(*this);
  content_ = content;
  if (content_->textLayout == YTextCaption) content_.MakeUnique().textLayout = YTextVerticalCenter;
  if (label_ && FitsScreen()) {
    label_->SetContent(content_);
    ShapeLabel();
    return;
  }
  Fill();
  rootWindow->minimumSizesComputed = false;
  rootWindow->Refresh();
}

void YFittedText::AdoptStyleSizes() {
  YContainer::AdoptStyleSizes();
  if (FitsScreen() != (label_ != nullptr)) Fill();
}

bool YFittedText::FitsScreen() {
  const YPoint half = GetHalfScreen(*this);
  const auto drawer = GetStyle().GetRenderer().CreateDrawer(*this);
  return content_->GetNaturalWidth(*drawer) <= half.x &&
         content_->GetHeightForWidth(*drawer, half.x) <= half.y;
}

void YFittedText::Fill() {
  DestroyChildren();
  label_ = nullptr;
  if (!FitsScreen()) {
    SetClientControl(&AddChild<YViewer>("text", content_, true));
    return;
  }
  label_ = &AddChild<YStatic>("text", content_, true);
  SetClientControl(label_);
  ShapeLabel();
}

void YFittedText::ShapeLabel() {
  label_->plasticAdaptSize = balanced_ || label_->GetContentSize().x > GetHalfScreen(*this).x;
}
