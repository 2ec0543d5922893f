/*
 * Connects the window system with message windows, control help, rich text and the user's style.
 * Most calls are passed straight on; only error messages leave state behind, as ShowError keeps
 * each window in errors_ until OnErrorClosed removes it. Loading controls or values from XML is
 * refused with an exception.
 */
#include "gui/dialogs/standard_services.h"

#include "gui/controls/message_window.h"
#include "gui/dialogs/help_window.h"
#include "gui/markup/stml.h"
#include "gui/style/style_settings.h"
#include "gui/window/style.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"
#include "text/formatter.h"
#include "values/value.h"

namespace {

[[noreturn]] void ThrowNotProvided(const YString& service) {
  throw YException(YFormat(Translate("Service \"{0}\" is not implemented."), service),
                   YErrorCode::NotProvided);
}

}  // namespace

bool YStandardServices::AskQuestion(const YContentDataRef& question, YControl* owner) {
  return YMessageDialogWindow::AskQuestion(question, owner);
}

void YStandardServices::ShowError(const YString& message, YControl* owner) {
  // The list owns the window, since ShowModeless returns while it is still open. The reference
  // stays valid when the vector grows, because only the pointers move.
  YControl& window = *errors_.emplace_back(
      YMessageDialogWindow::MakeError(YContentDataRef::FromText(message), owner));
  window.OnNotify2.AddHandler<&YStandardServices::OnErrorClosed>(*this);
  window.ShowModeless();
}

void YStandardServices::OnErrorClosed(const YOnNotifyParams& closed) {
  std::erase_if(errors_, [&](const auto& window) { return window.get() == closed.sender; });
}

void YStandardServices::ShowHelp(YHelpRequest request, YControl& control) {
  YShowControlHelp(request, control);
}

void YStandardServices::LoadChildren(YControl&, const YXMLItem& element, bool) {
  // An element without children asks for nothing, so it passes without an exception.
  if (element.GetFirst()) ThrowNotProvided(Translate("load controls"));
}

std::unique_ptr<YValue> YStandardServices::LoadValue(const YXMLItem&) {
  ThrowNotProvided(Translate("load values"));
}

std::unique_ptr<YContentObject> YStandardServices::MakeRichText(const YString& markup,
                                                                bool singleLine) {
  return std::make_unique<YSTML>(markup, singleLine);
}

std::unique_ptr<YStyle> YStandardServices::MakeDefaultStyle() {
  return YStyleSettings::CreateStyle();
}
