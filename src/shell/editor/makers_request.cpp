/*
 * Runs the work as a background request behind a progress window and turns a YException into one
 * message about the connection, unless its code is General.
 */
#include "shell/editor/makers_request.h"

#include "text/exception.h"

void YMakersRequest::Start(YControl& owner, const YString& text, YBackgroundRequest::Work work) {
  request_.Start([work = std::move(work)](const YRequestRun& run) {
    try {
      return work(run);
    } catch (const YException& exception) {
      if (exception.code == YErrorCode::General) throw;
    }
    throw YException(
        Translate("Couldn't connect to Kestova server. Please check your internet connection."));
  });
  progress_.Show(owner, text);
}
