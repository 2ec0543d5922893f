/*
 * Asks a server for the latest version and shows the outcome in a message. `Start` gives
 * `AskVersion` to the request as its job, and the text that it returns arrives in `TakeAnswer`.
 * Only the question about another version leads on to `OpenDownloadPage`.
 */
#include "shell/editor/update_check.h"

#include "io/files/execute.h"
#include "io/net/http_stream.h"
#include "io/net/url.h"
#include "plugin/version.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

/// The latest version, or nothing when the server names none.
YString AskVersion(const YString& url, const YString& product, const std::stop_token& stop) {
  YString host;
  YString path;
  uint16_t port;
  YURL::Parse(url, host, path, port);
  YHTTPStream stream(stop);
  stream.OpenURL(host, path, {{"cmd", "check"}, {"product", product}}, port);
  // An empty result would be reported as "no updates", so a failed request has to throw.
  if (!stream.Request()) throw YException(stream.GetStatusText(), YErrorCode::Http);
  // The first line is the status and the second the version: "ok" and "3.2" give "3.2".
  if (!stream.ReadTextLine().EqualsNoCase("OK")) return {};
  return YHTTPStream::MakeMessage(stream.ReadTextLine());
}

}  // namespace

YUpdateCheck::YUpdateCheck(const YKestovaAudioEffectPlugin& plugin, YControl& root)
    : plugin_(plugin), root_(root) {
  request_.OnAnswer().AddHandler<&YUpdateCheck::TakeAnswer>(*this);
}

void YUpdateCheck::Start() {
  // The job gets copies of the address and the name, so it doesn't touch the plug-in while it
  // runs.
  request_.Start(root_, Translate("Looking for updates"),
                 [url = GetURL(), product = plugin_.productName](const YRequestRun& run) {
                   return AskVersion(url, product, run.stop);
                 });
}

void YUpdateCheck::TakeAnswer(const YOnAnswerParams& answer) {
  const YString present = YFormat("{0}.{1}", kMajorVersion, kMinorVersion);
  // Tested first, because the text is then an error message and no version.
  if (answer.isError) {
    message_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(answer.text), &root_);
  } else if (answer.text.IsEmpty() || answer.text.EqualsNoCase(present)) {
    message_ = YMessageDialogWindow::MakeInformation(
        YContentDataRef::FromText(Translate("No new updates have been found.")), &root_);
  } else {
    message_ = YMessageDialogWindow::MakeQuestion(
        YContentDataRef::FromText(YFormat(Translate("There is a newer version {0} available. Would "
                                                    "you like to proceed to the download page?"),
                                          answer.text)),
        &root_, true);
    message_->OnYes.AddHandler<&YUpdateCheck::OpenDownloadPage>(*this);
  }
  message_->ShowModeless();
}

// The name is encoded, since a space or "&" in it would break the query.
void YUpdateCheck::OpenDownloadPage(const YOnNotifyParams&) {
  YFile::ExecuteWWW(GetURL() +
                    "?cmd=redirect&product=" + YURL::EncodeFormValue(plugin_.productName));
}
