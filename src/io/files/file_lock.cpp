#include "io/files/file_lock.h"

#include "platform/file.h"
#include "text/exception.h"
#include "text/formatter.h"

YFileLock::YFileLock(const YString& guardedFile, std::chrono::milliseconds limit)
    : file_(PlatformFile::OpenExclusively((guardedFile + ".lock").ToStdString(), limit),
            &std::fclose) {
  if (file_) return;
  const YString reason = YString::GetSystemErrorText();
  throw YException(
      YFormat(Translate("File \"{0}\" can't be changed now."), guardedFile) + " " + reason,
      YErrorCode::Open);
}
