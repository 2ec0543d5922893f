#include "io/files/execute.h"

#include <string>
#include <vector>

#include "io/files/file.h"
#include "platform/process.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

/// Encodes what would end a part of an address or start another one.
YString Encode(const YString& text) {
  YString encoded;
  for (const unsigned char byte : text.ToStdString()) {
    const bool plain = (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z') ||
                       (byte >= '0' && byte <= '9') || byte == '-' || byte == '.' || byte == '_' ||
                       byte == '@';
    encoded += plain ? YString::FromCharacter(byte) : "%" + YString::FromInteger(byte, 16, 2, u'0');
  }
  return encoded;
}

/// A slash starts a path; anything else is an address.
bool IsPath(const YString& file) {
  return file[0] == u'/';
}

}  // namespace

int32_t YFile::Execute(const YString& file, const YStringList& arguments, const YString& directory,
                       bool wait) {
  std::vector<std::string> vector = {file.ToStdString()};
  for (const YString& argument : arguments) vector.push_back(argument.ToStdString());
  const std::string folder = directory.ToStdString();
  int exitCode = 0;
  int* const result = wait ? &exitCode : nullptr;
  if (StartProgram(vector, folder, result)) return exitCode;
  // The desktop may take a while to find out that a file is missing; nobody waits for that.
  const bool missing = IsPath(file) && !Exists(file);
  if (missing || !OpenWithDefaultApplication(vector[0], folder, result))
    throw YException(YFormat(Translate("Could not execute file \"{0}\"."), file));
  return exitCode;
}

void YFile::ExecuteWWW(const YString& address) {
  if (address.IsEmpty()) return;
  const bool complete = IsPath(address) || address.FindChar(u':') >= 0;
  const YString whole = complete ? address : "http://" + address;
  guarded("YFile::ExecuteWWW",
          [&] { OpenWithDefaultApplication(whole.ToStdString(), {}, nullptr); });
}

void YFile::ExecuteMail(const YString& address, const YString& subject) {
  YString link = "mailto:" + Encode(address);
  if (!subject.IsEmpty()) link += "?subject=" + Encode(subject);
  if (TryDefaultApplication(link.ToStdString())) return;
  throw YException(
      Translate("Could not open your mail client. There is probably none configured in your "
                "system."));
}
