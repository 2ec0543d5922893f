#pragma once

#include <vector>

#include "gui/controls/edit.h"
#include "gui/controls/menu.h"

/// An edit field with a menu of texts that are often wanted.
class YComboEdit : public YEdit {
 public:
  YComboEdit(YControl* parent, const YString& name, const YString& text = {});

  void SetItems(std::vector<YString> texts);

  void LoadProperties(const YXMLItem& element) override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HandleEvent(const YSystemEvent& event) override;

 private:
  void OnMenuButton(const YOnClickParams&) { ShowMenu(); }
  void ShowMenu();
  void OnMenuChoice(const YOnNotifyParams&);

  std::vector<YString> texts_;
  std::unique_ptr<YMenu> dropDownMenu_;
};
