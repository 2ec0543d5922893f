#include "gui/dialogs/standard_services.h"

#include "gui/controls/message_window.h"
#include "gui/dialogs/help_window.h"
#include "gui/markup/stml.h"
#include "gui/style/style_settings.h"
#include "gui/window/style.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"
#include "text/formatter.h"

YStandardServices::YStandardServices() {
  YSTML::Register();
}

bool YStandardServices::AskQuestion(const YContentDataRef& question, YControl* owner) {
  return YMessageDialogWindow::AskQuestion(question, owner);
}

void YStandardServices::ShowError(const YString& message, YControl* owner) {
  YControl& window = *errors_.emplace_back(
      YMessageDialogWindow::MakeError(YContentDataRef::FromText(message), owner));
  window.OnNotify2.AddHandler<&YStandardServices::OnErrorClosed>(*this);
  window.ShowModeless();
}

void YStandardServices::OnErrorClosed(const YOnNotifyParams& closed) {
  std::erase_if(errors_, [&](const auto& window) { return window.get() == closed.sender; });
}

void YStandardServices::ShowHelp(int32_t mode, YControl& control) {
  YShowControlHelp(static_cast<YHelpRequest>(mode), control);
}

void YStandardServices::LoadChildren(YControl&, const YXMLItem& element, bool) {
  // Windows are made in code; none is described by a document yet.
  if (!element.GetFirst()) return;
  throw YException(
      YFormat(Translate("Service \"{0}\" is not implemented."), Translate("load controls")),
      YErrorCode::NotProvided);
}

std::unique_ptr<YStyle> YStandardServices::MakeDefaultStyle() {
  return YStyleSettings::CreateStyle();
}
