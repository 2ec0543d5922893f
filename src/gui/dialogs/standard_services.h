#pragma once

#include <memory>
#include <vector>

#include "core/event.h"
#include "gui/window/windows.h"

/// What every program of ours gives its windows: messages, help, and the style that the user has
/// chosen.
class YStandardServices : public YWindowServices, public YEventTarget {
 public:
  bool AskQuestion(const YContentDataRef& question, YControl* owner) override;
  void ShowError(const YString& message, YControl* owner) override;
  void ShowHelp(YHelpRequest request, YControl& control) override;
  /// Windows that documents describe need more than these services.
  void LoadChildren(YControl& owner, const YXMLItem& element, bool addToLayout) override;
  std::unique_ptr<YValue> LoadValue(const YXMLItem& element) override;
  std::unique_ptr<YContentObject> MakeRichText(const YString& markup, bool singleLine) override;
  std::unique_ptr<YStyle> MakeDefaultStyle() override;

 private:
  void OnErrorClosed(const YOnNotifyParams& closed);

  std::vector<std::unique_ptr<YControl>> errors_;  // that the user hasn't closed yet
};
