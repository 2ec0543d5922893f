/*
 * Writes an element tree as an XML document, indented or compact. SaveToStream runs a Writer,
 * whose Write and WriteContent call each other down the tree while Put gathers the pieces in a
 * fixed page and passes it on when full. Finish must come last, as it hands over what is still in
 * the page. Names are checked and rejected if a reader could not take them back, whereas attribute
 * values and texts go through YXMLEscaper.
 */
#include "io/xml/xml_writer.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>

#include "io/files/file_stream.h"
#include "io/files/text_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/markup_parser.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"
#include "text/run_length.h"

namespace {
constexpr bool IsSurrogate(char16_t unit) {
  // The upper five bits are the same for all units from 0xD800 to 0xDFFF.
  return (unit & 0xF800) == 0xD800;
}
constexpr bool IsPair(char16_t high, char16_t low) {
  return (high & 0xFC00) == 0xD800 && (low & 0xFC00) == 0xDC00;
}
/// The pairs of U+10FE01 to U+10FEFF.
constexpr bool IsRawByte(char16_t high, char16_t low) {
  // U+10FE01 less 0x10000 is 0xFFE01; its upper ten bits give 0xDBFF and its lower ten, 0x201,
  // give 0xDE01.
  return high == 0xDBFF && low >= 0xDE01 && low <= 0xDEFF;
}

/// Whether a reader takes the name back as it is. A document with another one would be lost with
/// it.
bool IsReadable(const YString& name) {
  constexpr std::u16string_view kSpecial = u"<>\"/!=";
  for (int32_t i = 0; i < name.Length(); ++i) {
    if (name[i] <= u' ' || kSpecial.find(name[i]) != kSpecial.npos) return false;
  }
  // A lone question mark is refused, but one at the start of a longer name passes here. Write
  // refuses that for elements only, so an attribute may have such a name.
  return !name.IsEmpty() && name != "?";
}

/// Writes one document. Small pieces are collected, so that the codec gets them together.
class Writer {
 public:
  Writer(YStream& stream, bool compact, const YString& encoding)
      : writer_(stream, encoding, 16 * 1024), compact_(compact) {
    Put("<?xml version=\"1.0\" encoding=\"");
    Put(encoding);
    Put("\"?>\n");
  }

  void Write(const YXMLItem& item, int depth = 0) {
    if (item.GetName().IsEmpty()) {
      throw YException(Translate("XML entity cannot have empty name."));
    }
    // "<?" begins an instruction.
    CheckName(IsReadable(item.GetName()) && item.GetName()[0] != u'?');
    // The same bound as in the parser, so a tree that could be loaded is not too deep to be saved.
    if (depth >= YXMLMostLevels) throw YException(Translate("Too many nested elements."));
    Indent(depth);
    Put("<");
    Put(item.GetName());
    for (const YAttribute& attribute : item.GetAttributes()) {
      CheckName(IsReadable(attribute.name));
      Put(" ");
      Put(attribute.name);
      Put("=\"");
      Put(YXMLEscaper::Escape(attribute.value));
      Put("\"");
    }
    if (item.GetText().IsEmpty() && !item.GetFirst()) {
      Put("/>");
    } else {
      Put(">");
      WriteContent(item, depth);
      Put("</");
      Put(item.GetName());
      Put(">");
    }
    // Compact output still ends a line after the root and after each of its children; everything
    // deeper runs together.
    if (!compact_ || depth <= 1) Put("\n");
  }

  void Finish() {
    Flush();
    writer_.Detach();
  }

 private:
  static void CheckName(bool isReadable) {
    if (!isReadable) throw YException(Translate("XML entity has an invalid name."));
  }

  static constexpr int kDeepest = 32;
  static constexpr int32_t kPage = 4096;

  void Put(const YString& text) {
    // With 4000 units in the page, a text of 200 does not fit into the remaining 96, so the page
    // goes out first and the text starts a new one.
    if (text.Length() > kPage - count_) Flush();
    // Such a text is also longer than the room left, so the page was flushed just above and the
    // order is kept.
    if (text.Length() > kPage) return writer_.WriteText(text);
    text.Visit(
        [&](const auto* characters) { std::copy_n(characters, text.Length(), page_ + count_); });
    count_ += text.Length();
  }

  void Flush() {
    // The count is reset while the view is built. Only the first count_ units of the page are ever
    // read, as the array is not initialized.
    writer_.WriteText(YString::FromWide({page_, static_cast<size_t>(std::exchange(count_, 0))}));
  }

  void Indent(int depth) {
    // Only the tabs are capped. The depth itself keeps counting, because Write checks it against
    // YXMLMostLevels.
    for (int i = 0; i < std::min(depth, kDeepest) && !compact_; ++i) Put("\t");
  }

  void WriteContent(const YXMLItem& item, int depth) {
    // Escaping comes before the breaking into lines, so line breaks of the text itself are
    // references by then and the ones added are layout only.
    const YString text = YXMLEscaper::Escape(item.GetText());
    if (compact_) {
      Put(text);
    } else {
      Put("\n");
      WriteLines(text, depth);
    }
    for (const YXMLItem& child : item.SubItems()) Write(child, depth + 1);
    Indent(depth);
  }

  /// Breaks a text at the first space behind each 60 characters.
  void WriteLines(const YString& text, int depth) {
    constexpr int32_t kLine = 60;
    for (int32_t start = 0; start < text.Length();) {
      // The search starts 60 characters on, so only the last line can be shorter. With spaces at
      // 50 and 65 the first line ends at 65, and that space gives way to the line break.
      const int32_t space = text.FindChar(u' ', start + kLine);
      const int32_t end = space < 0 ? text.Length() : space;
      Indent(depth);
      Put("\t");
      Put(text.Mid(start, end - start));
      Put("\n");
      start = end + 1;
    }
  }

  YTextWriter writer_;
  bool compact_;
  char16_t page_[kPage];
  int32_t count_ = 0;
};
}  // namespace

YString YXMLEscaper::Escape(const YString& text) {
  const auto isPlain = [](auto unit) {
    return (unit != '&') & (unit != '<') & (unit != '>') & (unit != '\'') & (unit != '"') &
           (unit != '\n');
  };
  const auto size = static_cast<size_t>(text.Length());
  const size_t plain = text.Visit([&](const auto* characters) {
    // Units of one byte cannot be surrogates, so the second test is needed for wide text only. It
    // also stops at units above the surrogates, which the loop below then copies unchanged.
    if constexpr (sizeof *characters == 1) {
      return YRunLength(characters, size, isPlain);
    } else {
      return YRunLength(characters, size,
                        [&](auto unit) { return isPlain(unit) & (unit < 0xD800); });
    }
  });
  // Text without anything to replace or drop is returned as it is, with no second string built.
  if (plain == size) return text;

  std::u16string escaped;
  for (int32_t i = 0; i < text.Length(); ++i) {
    const char16_t unit = text[i];
    const auto* const entity = std::ranges::find(YXMLEntities, unit, &YXMLEntity::character);
    if (entity != std::end(YXMLEntities)) {
      escaped += u'&';
      escaped.append(entity->name.begin(), entity->name.end());
      escaped += u';';
    } else if (!IsSurrogate(unit)) {
      // A half without its partner matches neither branch and is dropped alone: after 0xD83D and
      // `A`, the `A` is still written.
      escaped += unit;
    } else if (IsPair(unit, text[i + 1])) {
      const char16_t low = text[++i];
      if (!IsRawByte(unit, low)) escaped.append({unit, low});
    }
  }
  return YString::FromWide(escaped);
}

void YXMLItem::SaveToStream(YStream& stream, bool compact, const YString& encoding) const {
  Writer writer(stream, compact, encoding);
  writer.Write(*this);
  writer.Finish();
}

void YXMLItem::SaveToFile(const YString& path, bool compact, const YString& encoding) const {
  YReplacingFileStream file(path);
  SaveToStream(file, compact, encoding);
  // An exception from writing skips this line, so the target is replaced only by a finished
  // document.
  file.Commit();
}

void YXMLItem::SaveToCompressedStream(YStream& stream, const YString& encoding) const {
  YZLibStream deflater(stream, true);
  SaveToStream(deflater, true, encoding);
  // The Writer has handed over its last page by now; only then can the compressed data be ended.
  deflater.Finish();
}
