#pragma once

#include "gui/window/windows.h"

/// What the windows of an editor need from the rooms above them.
class YEditorServices final : public YWindowServices {
 public:
  bool AskQuestion(const YContentDataRef& question, YControl* owner) override;
  void ShowError(const YString& message, YControl* owner) override;
  void ShowHelp(int32_t mode, YControl& control) override;
  void LoadChildren(YControl& owner, const YXMLItem& element, bool addToLayout) override;
  std::unique_ptr<YStyle> MakeDefaultStyle() override;
};
