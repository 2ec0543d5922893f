#pragma once

#include "text/string.h"

class YXMLItem;

/// Notes and presets that a user sends to the makers. `url` is the address of the script that takes
/// them, and `check` a number that shows where the note comes from; both belong to the server. What
/// fails throws, with the server's own words if it has any.
namespace YNote {

struct Attachment {
  YString name;  // nothing is attached without one
  YString content;
  bool isHex = false;
};
void Send(const YString& url, const YString& subject, const YString& check, const YString& text,
          const YString& email, const Attachment& attachment = {});

/// Sends what a user has typed, unless it is nothing.
void Validate(const YString& url, const YString& subject, const YString& check, const YString& text,
              const YString& email);

struct Author {
  YString name;
  YString email;
  YString website;
  YString notes;
};
void AttachPresetXML(const YString& url, const YString& subject, const YString& check,
                     const Author& author, const YXMLItem& preset, const YString& attachmentName);

}  // namespace YNote
