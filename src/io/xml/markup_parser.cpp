#include "io/xml/markup_parser.h"

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "text/exception.h"
#include "text/folding.h"
#include "text/run_length.h"

namespace {
constexpr bool IsSpace(char16_t character) {
  return character <= u' ';
}

constexpr bool IsSpecial(char16_t character) {
  return character == u'<' || character == u'>' || character == u'"' || character == u'/' ||
         character == u'!' || character == u'=';
}

bool Matches(std::u16string_view text, std::string_view name) {
  if (text.size() < name.size()) return false;
  return std::equal(name.begin(), name.end(), text.begin(), [](char wanted, char16_t character) {
    const char16_t folded = YFoldAccent(character);
    return (folded >= u'A' && folded <= u'Z' ? folded + 32 : folded) == wanted;
  });
}

/// The entity whose reference stands at an '&', or null.
const YXMLEntity* FindEntity(std::u16string_view text) {
  text.remove_prefix(1);
  for (const YXMLEntity& entity : YXMLEntities) {
    if (!Matches(text, entity.name)) continue;
    // "#1049" is another reference than "#10".
    const char16_t next = text.size() > entity.name.size() ? text[entity.name.size()] : u';';
    const bool isLonger = entity.name[0] == '#' && next >= u'0' && next <= u'9';
    if (!isLonger) return &entity;
  }
  return nullptr;
}

/// Only the references of the table are known; others stay as they are.
void DecodeEntities(std::u16string& text) {
  size_t to = 0;
  for (size_t from = 0; from < text.size();) {
    const std::u16string_view rest = std::u16string_view(text).substr(from);
    const YXMLEntity* entity = rest[0] == u'&' ? FindEntity(rest) : nullptr;
    text[to++] = entity ? entity->character : rest[0];
    // The character behind the name goes too; it is taken for the semicolon.
    from += entity ? std::min(entity->name.size() + 2, rest.size()) : 1;
  }
  text.resize(to);
}
}  // namespace

YMLSource::YMLSource(YString text) : line_(std::move(text)) {
  const std::u16string_view characters = line_.MakeWide();
  next_ = characters.data();
  end_ = next_ + characters.size();
}

void YMLSource::SetEncoding(const YString& encoding) {
  if (reader_) reader_->SetEncoding(encoding);
}

bool YMLSource::ReadLine() {
  while (next_ == end_) {
    if (!reader_ || !reader_->ReadLine(line_)) {
      atEnd_ = true;
      return false;
    }
    const std::u16string_view characters = line_.MakeWide();
    next_ = characters.data();
    end_ = next_ + characters.size();
  }
  return true;
}

bool YMLSource::SkipSpace() {
  while (Refill()) {
    while (next_ != end_ && IsSpace(*next_)) ++next_;
    if (next_ != end_) return true;
  }
  return false;
}

char16_t YMLSource::NextSpecial() {
  return SkipSpace() && IsSpecial(*next_) ? *next_++ : u'\0';
}

char16_t YMLSource::NextNonSpace() {
  return SkipSpace() ? *next_++ : u'\0';
}

std::u16string_view YMLSource::ReadToken() {
  if (!SkipSpace()) return {};
  const char16_t* const start = next_++;
  if (!IsSpecial(*start)) {
    next_ += YRunLength(next_, static_cast<size_t>(end_ - next_), [](auto unit) {
      return (unit > ' ') & (unit != '<') & (unit != '>') & (unit != '"') & (unit != '/') &
             (unit != '!') & (unit != '=');
    });
  }
  return {start, next_};
}

const YString& YMLSource::ShareName(std::u16string_view name) {
  static const YString none;
  if (name.empty()) return none;
  const size_t hash = name.front() + 7u * name[name.size() / 2] + 31u * name.back() + name.size();
  YString& known = names_[hash % names_.size()];
  const std::u16string_view text = known.MakeWide();
  const bool isKnown =
      text.size() == name.size() && std::memcmp(text.data(), name.data(), 2 * name.size()) == 0;
  if (isKnown) return known;
  known = packer_.Pack(name);
  // Names are written as they are: one that no file can hold would spoil the document.
  if (YString::FromUTF8(known.ToStdString()) != known) {
    known.SetEmpty();
    YThrowInvalidContents("Invalid character in a name.");
  }
  return known;
}

std::u16string_view YMLSource::ReadRawUntil(char16_t delimiter) {
  const std::u16string_view rest(next_, end_);
  const size_t found = rest.find(delimiter);
  atEnd_ = found == rest.npos;
  const std::u16string_view text = rest.substr(0, found);
  next_ += text.size() + (atEnd_ ? 0 : 1);
  if (text.find(u'&') == text.npos) return text;
  text_ = text;
  DecodeEntities(text_);
  return text_;
}

std::u16string_view YMLSource::ReadTextUntil(char16_t delimiter) {
  if (!reader_) return ReadRawUntil(delimiter);
  text_.clear();
  bool isSpace = false;
  bool hasReference = false;
  while (Refill()) {
    if (*next_ == delimiter) {
      ++next_;
      break;
    }
    if (IsSpace(*next_)) {
      ++next_;
      isSpace = true;
      continue;
    }
    if (isSpace) text_ += u' ';
    hasReference |= *next_ == u'&';
    const char16_t* const start = next_++;
    next_ += YRunLength(next_, static_cast<size_t>(end_ - next_), [=](auto unit) {
      return (unit > ' ') & (unit != static_cast<uint16_t>(delimiter)) & (unit != '&');
    });
    text_.append(start, next_);
    isSpace = next_ == end_;
  }
  if (isSpace) text_ += u' ';
  if (hasReference) DecodeEntities(text_);
  return text_;
}

std::u16string_view YMLSource::ReadQuoted() {
  if (!Refill()) return {};
  const char16_t* const start = next_;
  next_ += YRunLength(next_, static_cast<size_t>(end_ - next_),
                      [](auto unit) { return (unit != '"') & (unit != '&'); });
  if (next_ != end_ && *next_ == u'"') return {start, next_++};
  text_.assign(start, next_);
  while (Refill()) {
    const char16_t character = *next_++;
    if (character == u'"') {
      DecodeEntities(text_);
      return text_;
    }
    text_ += character;
  }
  YThrowInvalidContents("No ending delimiter found.");
}

std::u16string_view YMLSource::ReadUntilString(std::u16string_view delimiter) {
  text_.clear();
  if (!Refill()) return text_;
  do {
    const std::u16string_view line(next_, end_);
    const size_t found = line.find(delimiter);
    std::u16string_view part = line.substr(0, found);
    if (!reader_ && found != line.npos) {
      next_ += part.size() + delimiter.size();
      while (!part.empty() && IsSpace(part.back())) part.remove_suffix(1);
      while (!part.empty() && IsSpace(part.front())) part.remove_prefix(1);
      return part;
    }
    bool isSpace = true;
    for (const char16_t character : part) {
      if (!IsSpace(character)) {
        if (isSpace && !text_.empty()) text_ += u' ';
        text_ += character;
      }
      isSpace = IsSpace(character);
    }
    next_ += part.size();
    if (found != line.npos) {
      next_ += delimiter.size();
      return text_;
    }
  } while (Refill());
  YThrowInvalidContents("No ending delimiter found.");
}

bool YMLParser::Parse(YMLSource& source) {
  bool found = false;
  while (true) {
    const std::u16string_view text = source.ReadTextUntil(u'<');
    if (!text.empty() && OnText(text)) return found;
    if (source.IsAtEnd()) return found;

    bool ended = false;
    switch (source.NextSpecial()) {
      case u'\0':
        ended = ReadStartTag(source);
        break;
      case u'/':
        ended = ReadEndTag(source);
        break;
      case u'!':
        ended = ReadDeclaration(source);
        break;
      default:
        break;
    }
    if (ended) return true;
    found = true;
  }
}

bool YMLParser::ReadStartTag(YMLSource& source) {
  const YString name = source.ShareName(source.ReadToken());
  if (name.IsEmpty()) YThrowInvalidContents("No element name found.");
  const bool isInstruction = name[0] == u'?';
  attributes_.Clear();
  bool isEmpty = false;
  bool closing = false;
  while (true) {
    const char16_t special = source.NextSpecial();
    if (special == u'>') break;
    if (special == u'/') {
      if (source.NextSpecial() != u'>') {
        YThrowInvalidContents("Invalid element finishing sequence.");
      }
      isEmpty = closing = true;
      break;
    }
    if (special) YThrowInvalidContents("Special character found where attribute expected.");

    const YString& attribute = source.ShareName(source.ReadToken());
    if (attribute == "?") {
      if (source.NextSpecial() != u'>') YThrowInvalidContents("Invalid special element sequence.");
      closing = true;
      break;
    }
    if (source.NextSpecial() != u'=') {
      YThrowInvalidContents("Invalid character found where attribute expected.");
    }
    attributes_.Add({attribute, ReadValue(source)});
  }
  attributes_.Sort();
  if (!isInstruction) {
    if (isEmpty && OnElement(name, attributes_, false)) return true;
    return OnElement(name, attributes_, closing);
  }
  const int32_t encoding = attributes_.Find("encoding");
  if (encoding >= 0) {
    // Many programs write this line with apostrophes, which are part of the value here.
    const YString& value = attributes_[encoding].value;
    source.SetEncoding(value[0] == u'\'' ? value.Mid(1, value.FindChar(u'\'', 1) - 1) : value);
  }
  return false;
}

YString YMLParser::ReadValue(YMLSource& source) {
  if (source.NextSpecial() == u'"') return source.MakeValue(source.ReadQuoted());
  std::u16string value(source.ReadToken());
  DecodeEntities(value);
  return source.MakeValue(value);
}

bool YMLParser::ReadEndTag(YMLSource& source) {
  const YString& name = source.ShareName(source.ReadToken());
  if (source.NextSpecial() != u'>') YThrowInvalidContents("Invalid closing element syntax.");
  attributes_.Clear();
  return OnElement(name, attributes_, true);
}

bool YMLParser::ReadDeclaration(YMLSource& source) {
  switch (source.NextNonSpace()) {
    case u'-':
      source.ReadUntilString(u"-->");
      return false;
    case u'[': {
      const bool isData = YString::FromWide(source.ReadTextUntil(u'[')).EqualsNoCase("CDATA");
      const std::u16string_view content = source.ReadUntilString(u"]]>");
      return isData && !content.empty() && OnText(content);
    }
    default:
      source.ReadUntilString(u">");
      return false;
  }
}
