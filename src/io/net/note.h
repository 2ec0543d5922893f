#pragma once

#include <stop_token>

#include "text/string.h"

class YXMLItem;

/// Notes and presets that a user sends to the makers. What fails throws, with the server's own
/// words if it has any.
namespace YNote {

/// Where they go. Both texts belong to the server.
struct Receiver {
  YString url;    // of the script that takes them
  YString check;  // a number that shows where they come from
  std::stop_token stop;
};

struct Attachment {
  YString name;  // nothing is attached without one
  YString content;
  bool isHex = false;
};
void Send(const Receiver& receiver, const YString& subject, const YString& text,
          const YString& email, const Attachment& attachment = {});

/// Sends what a user has typed, unless it is nothing.
void Validate(const Receiver& receiver, const YString& subject, const YString& text,
              const YString& email);

struct Author {
  YString name;
  YString email;
  YString website;
  YString notes;
};
void AttachPresetXML(const Receiver& receiver, const YString& subject, const Author& author,
                     const YXMLItem& preset, const YString& attachmentName);

}  // namespace YNote
