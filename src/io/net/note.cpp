#include "io/net/note.h"

#include "io/crypto/hash_stream.h"
#include "io/files/memory_stream.h"
#include "io/net/http_stream.h"
#include "io/net/url.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace YNote {

void Send(const YString& url, const YString& subject, const YString& check, const YString& text,
          const YString& email, const Attachment& attachment) {
  YFormFields fields = {{"email", email},
                        {"text", text},
                        {"subject", subject},
                        {"hash", YMD5Stream::HashText(check + subject + email)}};
  if (!attachment.name.IsEmpty()) {
    fields.push_back({"attachementname", attachment.name});
    fields.push_back({attachment.isHex ? YString("attachementhex") : YString("attachement"),
                      attachment.content});
  }

  YString host;
  YString path;
  uint16_t port;
  YURL::Parse(url, host, path, port);
  YHTTPStream stream;
  stream.Open(host, path, fields, port);
  const bool isTaken = stream.Request();
  const YString reply = stream.ReadAllText();
  if (!reply.IsEmpty()) throw YException(reply);
  if (!isTaken) {
    throw YException(YString::FromInteger(stream.GetStatus()) + " " + stream.GetStatusText());
  }
}

void Validate(const YString& url, const YString& subject, const YString& check, const YString& text,
              const YString& email) {
  if (text.IsEmpty()) throw YException(Translate("You did not specify any note."));
  Send(url, subject, check, text, email);
}

void AttachPresetXML(const YString& url, const YString& subject, const YString& check,
                     const Author& author, const YXMLItem& preset, const YString& attachmentName) {
  YString text = "TESTING PRESET\n";
  const YAttribute lines[] = {{"Name: ", author.name},
                              {"E-mail: ", author.email},
                              {"WWW: ", author.website},
                              {"Notes: ", author.notes}};
  for (const auto& [label, value] : lines) {
    if (!value.IsEmpty()) text += label + value + "\n";
  }
  YMemoryStream document;
  preset.SaveToStream(document);
  Send(url, subject, check, text, author.email,
       {attachmentName, YHexaStream::EncodeBytes(document), true});
}

}  // namespace YNote
