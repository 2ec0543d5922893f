#include "io/net/note.h"

#include "io/crypto/hash_stream.h"
#include "io/files/memory_stream.h"
#include "io/net/http_stream.h"
#include "io/net/url.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace YNote {

void Send(const Receiver& receiver, const YString& subject, const YString& text,
          const YString& email, const Attachment& attachment) {
  YFormFields fields = {{"email", email},
                        {"text", text},
                        {"subject", subject},
                        {"hash", YMD5Stream::HashText(receiver.check + subject + email)}};
  if (!attachment.name.IsEmpty()) {
    fields.push_back({"attachementname", attachment.name});
    fields.push_back({attachment.isHex ? YString("attachementhex") : YString("attachement"),
                      attachment.content});
  }

  YString host;
  YString path;
  uint16_t port;
  YURL::Parse(receiver.url, host, path, port);
  YHTTPStream stream(receiver.stop);
  stream.Open(host, path, fields, port);
  const bool isDone = stream.Request();
  const YString reply = isDone ? YHTTPStream::MakeMessage(stream.ReadAllText()) : YString();
  // The page that comes with a failure isn't made for our user. Nor is one that comes without: a
  // hotel's network answers in the server's place until somebody logs in.
  if (!isDone || reply[0] == u'<') {
    throw YException(YString::FromInteger(stream.GetStatus()) + " " + stream.GetStatusText(),
                     YErrorCode::Http);
  }
  if (!reply.IsEmpty()) throw YException(reply);
}

void Validate(const Receiver& receiver, const YString& subject, const YString& text,
              const YString& email) {
  if (text.IsEmpty()) throw YException(Translate("You did not specify any note."));
  Send(receiver, subject, text, email);
}

void AttachPresetXML(const Receiver& receiver, const YString& subject, const Author& author,
                     const YXMLItem& preset, const YString& attachmentName) {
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
  Send(receiver, subject, text, author.email,
       {attachmentName, YHexaStream::EncodeBytes(document), true});
}

}  // namespace YNote
