#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/object.h"
#include "io/files/text_stream.h"
#include "io/xml/xml_item.h"

/// The characters that documents write as references, such as "&amp;".
struct YXMLEntity {
  char16_t character;
  std::string_view name;
};
inline constexpr YXMLEntity YXMLEntities[] = {{u'&', "amp"},   {u'<', "lt"},   {u'>', "gt"},
                                              {u'\'', "apos"}, {u'"', "quot"}, {u'\n', "#10"}};

/// How many levels of elements a document has at most. Trees are copied and deleted level by level:
/// a few bytes must not fill the stack.
inline constexpr int YXMLMostLevels = 1000;

/// Where the markup parser takes its characters from: the lines of a document, or one rich text.
/// Text of a document is reduced to words; that of a rich text stays as it is, blank by blank.
///
/// A line ends like a word does, but quoted values go on in the next line without a trace of the
/// line end. Special characters are < > " / ! and =. Everything up to the space separates.
class YMLSource {
 public:
  explicit YMLSource(YTextReader& reader) : reader_(&reader) {}
  explicit YMLSource(YString text);
  YMLSource(const YMLSource&) = delete;
  YMLSource& operator=(const YMLSource&) = delete;

  /// Whether more was asked for than there was.
  bool IsAtEnd() const { return atEnd_; }
  /// Reads the following lines in another encoding; a text stays as it is.
  void SetEncoding(const YString& encoding);

  /// Takes the next character behind blanks if it is a special one; otherwise returns 0.
  char16_t NextSpecial();
  /// Takes the next character behind blanks, or returns 0 at the end.
  char16_t NextNonSpace();

  // What these return is valid until the next call.

  /// Takes a special character or a word; empty at the end.
  std::u16string_view ReadToken();
  /// Takes the rest of a quoted value as it stands, apart from its references.
  std::u16string_view ReadQuoted();
  /// Takes everything up to the delimiter or the end, with characters for references and, in a
  /// document, a space for each run of blanks.
  std::u16string_view ReadTextUntil(char16_t delimiter);
  /// Takes the words up to the delimiter, with a space between them; of a rich text all that stands
  /// from the first one to the last.
  std::u16string_view ReadUntilString(std::u16string_view delimiter);

  /// A name as a text of its own. Documents repeat few names: each is made once. The next name may
  /// take its place.
  const YString& ShareName(std::u16string_view name);
  YString MakeValue(std::u16string_view value) { return packer_.Pack(value); }

 private:
  /// Makes sure that a character waits; false at the end.
  bool Refill() { return next_ != end_ || ReadLine(); }
  bool ReadLine();
  bool SkipSpace();
  std::u16string_view ReadRawUntil(char16_t delimiter);

  YTextReader* reader_ = nullptr;
  YString line_;
  const char16_t* next_ = u"";
  const char16_t* end_ = next_;
  bool atEnd_ = false;
  std::u16string text_;
  std::array<YString, 256> names_;
  YStringPacker packer_;
};

/// Reads markup: elements, attributes, text, comments and sections. Documents and rich texts say
/// what becomes of it.
///
/// It is no parser of standard XML, and stored documents depend on that: values may stand without
/// quotes, text is reduced to words, names in references have no case, and only six references
/// exist; all others stay in the text.
class YMLParser : public YObject {
 public:
  /// Returns whether a handler ended the parse, or at least some markup was there.
  bool Parse(YMLSource& source);

 protected:
  /// An element opens or closes; `<a/>` does both. The attributes may be taken out of the list.
  /// Returning true ends the parse, here and below.
  virtual bool OnElement(const YString& name, YAttributeList& attributes, bool closing) = 0;
  virtual bool OnText(std::u16string_view text) = 0;

 private:
  // Each returns whether a handler ended the parse.
  bool ReadStartTag(YMLSource& source);
  bool ReadEndTag(YMLSource& source);
  bool ReadDeclaration(YMLSource& source);
  static YString ReadValue(YMLSource& source);

  YAttributeList attributes_;
};
