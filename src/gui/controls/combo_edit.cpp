#include "gui/controls/combo_edit.h"

#include "gui/controls/button.h"
#include "gui/controls/help_text.h"
#include "gui/window/layout.h"
#include "gui/window/window_state.h"

YComboEdit::YComboEdit(YControl* parentControl, const YString& name, const YString& text)
    : YEdit(parentControl, name, text, true) {
  auto& button =
      AddChild<YButton>("Menu", YContentDataRef::FromStdIcon(YStdIcon::Down),
                        YHandlerEntry<YOnClickParams>::To<&YComboEdit::OnMenuButton>(*this));
  button.controlType = YControlType::NoBackground;
  button.useParentHelp = true;
  button.tabStop = false;
  AddLayout<YLayoutRight>().AddControl(button);
}

void YComboEdit::SetItems(std::vector<YString> texts) {
  const YControlLock lock(*this);
  texts_ = std::move(texts);
}

void YComboEdit::ShowMenu() {
  dropDownMenu_ = std::make_unique<YMenu>(nullptr);
  for (size_t i = 0; i < texts_.size(); ++i) {
    dropDownMenu_->AddItem(
        std::make_unique<YMenuItem>(YContentDataRef::FromText(texts_[i]), static_cast<int64_t>(i)));
  }
  dropDownMenu_->SelectIndex(dropDownMenu_->FindItemByText(GetText()));
  dropDownMenu_->OnNotify2.AddHandler<&YComboEdit::OnMenuChoice>(*this);
  dropDownMenu_->ShowBelow(*this);
}

void YComboEdit::OnMenuChoice(const YOnNotifyParams&) {
  const int64_t index = dropDownMenu_->GetResult();
  if (index >= 0 && index < static_cast<int64_t>(texts_.size()))
    SetText(texts_[static_cast<size_t>(index)]);
}

bool YComboEdit::HandleEvent(const YSystemEvent& event) {
  const bool isKey = event.kind == YSystemEvent::KeyDown || event.kind == YSystemEvent::KeyUp;
  if (!isKey || (event.keyCode != YKeyUp && event.keyCode != YKeyDown))
    return YEdit::HandleEvent(event);
  if (event.kind == YSystemEvent::KeyDown) ShowMenu();
  return true;
}

void YComboEdit::LoadProperties(const YXMLItem& element) {
  YEdit::LoadProperties(element);
  std::vector<YString> texts;
  if (const YXMLItem* const items = element.FindSubItem("items")) {
    YXMLItemIterator elements(*items, "item");
    while (const YXMLItem* const item = elements.Next())
      texts.push_back(item->GetRequiredAttribute("text"));
  }
  SetItems(std::move(texts));
}

void YComboEdit::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Up or Down key</control> or a click on the button shows the menu."};
  YEdit::GetHelpDescription(item);
  YWriteHelp({"Combo-edit",
              "Combo-edit control is editable like normal editor, however you can use button "
              "located on the right side to show a menu containing predefined values ",
              kLines},
             item);
}
