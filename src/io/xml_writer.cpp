/*
 * Turns an element tree into XML text and sends it to a stream, a file or a compressed stream.
 * Writer appends tags, attributes and contents to one growing string and passes it to the text
 * writer whenever a finished element leaves it long enough. YXMLEscaper::Append does the work on
 * characters, for names without references and for values and texts with them. Finish has to
 * follow the last Write, or the rest of the string is lost.
 */
#include "io/xml_writer.h"

#include <algorithm>
#include <string_view>

#include "core/exception.h"
#include "io/file_stream.h"
#include "io/text_stream.h"
#include "io/xml_item.h"
#include "io/zlib_stream.h"

namespace {
// An empty result means that the character stands for itself; Append relies on this.
std::u16string_view Reference(char16_t character) {
  switch (character) {
    case u'&':
      return u"&amp;";
    case u'<':
      return u"&lt;";
    case u'>':
      return u"&gt;";
    case u'\'':
      return u"&apos;";
    case u'"':
      return u"&quot;";
    case u'\n':
      return u"&#10;";
    default:
      return {};
  }
}

constexpr bool IsHigh(char16_t unit) {
  return unit >= 0xD800 && unit <= 0xDBFF;
}
constexpr bool IsLow(char16_t unit) {
  return unit >= 0xDC00 && unit <= 0xDFFF;
}
/// The pairs of U+10FE01 to U+10FEFF.
constexpr bool IsRawByte(char16_t high, char16_t low) {
  return high == 0xDBFF && low >= 0xDE01 && low <= 0xDEFF;
}

/// Writes one document.
class Writer {
 public:
  Writer(YStream& stream, bool compact, const YString& encoding)
      : writer_(stream, encoding), compact_(compact) {
    // This bypasses page_, which is still empty, so the declaration comes before everything else.
    writer_.WriteLine("<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>");
  }

  void Write(const YXMLItem& item, int depth = 0) {
    if (item.GetName().IsEmpty()) {
      throw YException(Translate("XML entity cannot have empty name."));
    }
    Indent(depth);
    page_ += u'<';
    // Without references the name is copied as it stands, except that unpaired surrogates and raw
    // bytes are still left out.
    YXMLEscaper::Append(page_, item.GetName(), false);
    for (const YAttribute& attribute : item.GetAttributes()) {
      page_ += u' ';
      YXMLEscaper::Append(page_, attribute.name, false);
      page_ += u"=\"";
      YXMLEscaper::Append(page_, attribute.value);
      page_ += u'"';
    }
    // Text or a single child is enough to need a closing tag.
    if (item.GetText().IsEmpty() && !item.GetFirst()) {
      page_ += u"/>";
    } else {
      page_ += u'>';
      WriteContent(item, depth);
      page_ += u"</";
      YXMLEscaper::Append(page_, item.GetName(), false);
      page_ += u'>';
    }
    if (!compact_ || depth <= 1) page_ += u'\n';
    // The size is checked only after a whole element, so the page may grow well beyond kPage, for
    // example by one long text. Children flush on their own, and the opening tag of their parent
    // goes out with the first of them.
    if (page_.size() >= kPage) Flush();
  }

  void Finish() {
    Flush();
    writer_.Detach();
  }

 private:
  static constexpr size_t kPage = 4096;
  static constexpr size_t kLine = 60;
  static constexpr int kDeepest = 32;

  void Flush() {
    writer_.WriteText(YString::FromWide(page_));
    page_.clear();
  }

  void Indent(int depth) {
    // The depth arrives already limited by WriteContent, so no cap is needed here.
    if (!compact_) page_.append(static_cast<size_t>(depth), u'\t');
  }

  void WriteContent(const YXMLItem& item, int depth) {
    if (compact_) {
      YXMLEscaper::Append(page_, item.GetText());
    } else {
      page_ += u'\n';
      WriteLines(item.GetText(), depth + 1);
    }
    for (const YXMLItem& child : item.SubItems()) {
      // In indented output the depth serves only the tabs and may stop at 32: an element on level
      // 40 is indented like one on level 32. Its text gets one tab more.
      Write(child, compact_ ? depth + 1 : std::min(depth + 1, kDeepest));
    }
    Indent(depth);
  }

  /// Breaks a text at the first space behind each 60 characters.
  void WriteLines(const YString& text, int depth) {
    std::u16string escaped;
    YXMLEscaper::Append(escaped, text);
    for (size_t start = 0; start < escaped.size();) {
      // When no space follows, find returns npos, the largest size_t, and min turns it into the
      // end of the text. References contain no spaces, so none is torn apart.
      const size_t end = std::min(escaped.find(u' ', start + kLine), escaped.size());
      Indent(depth);
      page_.append(escaped, start, end - start);
      page_ += u'\n';
      // Skips the space that the line break replaces. Behind the last line this lies past the end
      // and stops the loop.
      start = end + 1;
    }
  }

  YTextWriter writer_;
  bool compact_;
  std::u16string page_;
};
}  // namespace

YString YXMLEscaper::Escape(const YString& text) {
  std::u16string escaped;
  Append(escaped, text);
  return YString::FromWide(escaped);
}

void YXMLEscaper::Append(std::u16string& target, const YString& text, bool escaped) {
  for (int32_t i = 0; i < text.Length(); ++i) {
    const char16_t unit = text[i];
    // A pair is taken in one step, and the additional increment keeps its low half from being seen
    // again as a single one.
    if (IsHigh(unit) && IsLow(text[i + 1])) {
      const char16_t low = text[++i];
      // Raw bytes vanish here as a whole pair.
      if (!IsRawByte(unit, low)) target.append({unit, low});
    } else if (!IsHigh(unit) && !IsLow(unit)) {
      const std::u16string_view reference = escaped ? Reference(unit) : std::u16string_view();
      if (reference.empty()) {
        target += unit;
      } else {
        target += reference;
      }
    }
  }
}

void YXMLItem::SaveToStream(YStream& stream, bool compact, const YString& encoding) const {
  Writer writer(stream, compact, encoding);
  writer.Write(*this);
  writer.Finish();
}

void YXMLItem::SaveToFile(const YString& path, bool compact, const YString& encoding) const {
  YReplacingFileStream file(path);
  SaveToStream(file, compact, encoding);
  // Comes after the Writer has finished; if writing throws, the new content is not committed.
  file.Commit();
}

void YXMLItem::SaveToCompressedStream(YStream& stream, const YString& encoding) const {
  YZLibStream deflater(stream, true);
  SaveToStream(deflater, true, encoding);
  // Ends the compressed data, which must wait until SaveToStream has flushed its last page into
  // the deflater.
  deflater.Finish();
}
