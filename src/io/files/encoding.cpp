/*
 * Builds codecs from a scheme, which knows one encoding unit by unit, and `SchemeCodec`, which
 * applies it to blocks, lines and writers. Calls make the decoder or encoder they use, so a
 * half-read character is remembered there and the codecs themselves stay constant and can be
 * shared. `YDecodeBytes` and `YEncodeText` drive them with a sink that stores the result.
 * `FindCodec` picks one of the constant codec objects by name.
 */
#include "io/files/encoding.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <span>
#include <utility>
#include <vector>

#include "io/files/stream.h"
#include "io/files/text_stream.h"
#include "text/exception.h"
#include "text/formatter.h"
#include "text/transcode.h"
#include "text/utf8.h"

namespace YEncoding {
namespace {

struct CodePage {
  const char* names[6];  // the first one is the codec's own
  char16_t high[128];    // what the bytes from 0x80 on stand for; U+FFFD where that is nothing
};

constexpr CodePage kCodePages[] = {
#include "io/files/code_pages.inc"
};

/// Each scheme below is one encoding: a decoder that takes bytes and an encoder that takes units,
/// one at a time, and hand the result to a sink.
struct AsciiScheme {
  struct Decoder {
    bool TakesPlainBytes() const { return true; }
    template <class Sink>
    void Put(uint8_t byte, Sink&& sink) {
      // Each byte becomes the character of the same number, also from 0x80 on.
      sink(byte);
    }
  };
  struct Encoder {
    bool GivesPlainBytes() const { return true; }
    template <class Sink>
    void Put(char16_t unit, Sink&& sink) {
      sink(static_cast<uint8_t>(unit));
    }
  };
  YString GetName() const { return "ascii"; }
  Decoder MakeDecoder() const { return {}; }
  Encoder MakeEncoder() const { return {}; }
};

struct Utf8Scheme {
  YString GetName() const { return "utf8"; }
  YUtf8Decoder MakeDecoder() const { return {}; }
  YUtf8Encoder MakeEncoder() const { return {}; }
};

struct Utf16Scheme {
  struct Decoder {
    // False, because a byte such as 0x41 may be half of a character: 0x41 0x41 is U+4141.
    bool TakesPlainBytes() const { return false; }
    template <class Sink>
    void Put(uint8_t byte, Sink&& sink) {
      // The low byte comes first and waits: 0x41 0x00 gives one unit, 0x0041. A lone last byte
      // gives nothing.
      if (hasLow) sink(static_cast<char16_t>(byte << 8 | low));
      low = byte;
      hasLow = !hasLow;
    }
    uint8_t low = 0;
    bool hasLow = false;
  };
  struct Encoder {
    bool GivesPlainBytes() const { return false; }
    template <class Sink>
    void Put(char16_t unit, Sink&& sink) {
      sink(static_cast<uint8_t>(unit));
      sink(static_cast<uint8_t>(unit >> 8));
    }
  };
  YString GetName() const { return "utf16"; }
  Decoder MakeDecoder() const { return {}; }
  Encoder MakeEncoder() const { return {}; }
};

struct TableScheme {
  struct Decoder {
    bool TakesPlainBytes() const { return true; }
    template <class Sink>
    void Put(uint8_t byte, Sink&& sink) {
      sink(byte < 0x80 ? byte : page.high[byte - 0x80]);
    }
    const CodePage& page;
  };
  struct Encoder {
    bool GivesPlainBytes() const { return true; }
    template <class Sink>
    void Put(char16_t unit, Sink&& sink) {
      if (unit < 0x80) return sink(static_cast<uint8_t>(unit));
      // The place in the table gives the byte: a match at `high[5]` is 0x85. A character without a
      // place is left out.
      const auto* found = std::find(std::begin(page.high), std::end(page.high), unit);
      if (found != std::end(page.high)) sink(static_cast<uint8_t>(0x80 + (found - page.high)));
    }
    const CodePage& page;
  };
  YString GetName() const { return YString::FromLiteral(page->names[0]); }
  Decoder MakeDecoder() const { return {*page}; }
  Encoder MakeEncoder() const { return {*page}; }

  const CodePage* page;
};

template <class Scheme>
class SchemeCodec : public Codec {
 public:
  constexpr explicit SchemeCodec(Scheme scheme = {}) : scheme_(scheme) {}

  YString GetName() const override { return scheme_.GetName(); }

  YString Decode(const YDataBlock& block) const override {
    YString text;
    auto decoder = scheme_.MakeDecoder();
    // The sink's false ends the decoding; the 0 itself isn't stored.
    YDecodeBytes(block.Bytes(), decoder, text, [&](char16_t unit) {
      if (unit != 0) text += unit;
      return unit != 0;
    });
    return text;
  }

  YDataBlock Encode(const YString& text, bool appendNul) const override {
    std::vector<uint8_t> bytes;
    bytes.reserve(static_cast<size_t>(text.Length()) + appendNul);
    YEncodeText(text, scheme_.MakeEncoder(), [&](std::span<const uint8_t> piece) {
      bytes.insert(bytes.end(), piece.begin(), piece.end());
    });
    // Goes through an encoder because the 0 is as wide as the encoding's units: two bytes in
    // UTF-16, one in a code page.
    if (appendNul) scheme_.MakeEncoder().Put(0, [&](uint8_t byte) { bytes.push_back(byte); });
    return YDataBlock(std::move(bytes));
  }

  bool ReadLine(YTextReader& reader, YString& line) const override {
    line.Remove(0, YString::kWhole);  // and keep its memory
    // Kept for all rounds of the loop, since a character may begin in one piece of bytes and end
    // in the next.
    auto decoder = scheme_.MakeDecoder();
    bool ended = false;
    const auto store = [&](char16_t unit) {
      ended = unit == 0 || unit == u'\n';
      if (!ended && unit != u'\r') line += unit;
      return !ended;
    };
    while (!ended) {
      const auto bytes = reader.Peek();
      if (bytes.empty()) break;
      // Skips just what was decoded, so the bytes behind the line's end stay for the next call.
      reader.Skip(YDecodeBytes(bytes, decoder, line, store));
    }
    // A last line without a line feed still counts: "a\n\nb" gives a, an empty line, b and then
    // false.
    return ended || !line.IsEmpty();
  }

  void WriteText(YTextWriter& writer, const YString& text) const override {
    YEncodeText(text, scheme_.MakeEncoder(),
                [&](std::span<const uint8_t> piece) { writer.Put(piece); });
  }

 private:
  Scheme scheme_;
};

// Only `Encode` folds; `WriteText` still sends each character through `AsciiScheme`.
class AsciiCodec final : public SchemeCodec<AsciiScheme> {
 public:
  /// A whole text loses its accents rather than its letters.
  YDataBlock Encode(const YString& text, bool appendNul) const override {
    return text.FoldToASCII(appendNul);
  }
};

class Utf16Codec final : public SchemeCodec<Utf16Scheme> {
 public:
  void ReadMark(YStream& stream) const override {
    uint8_t mark[2];
    for (uint8_t& byte : mark) stream.ReadExactly(&byte, 1);
    // This mark stands for the low byte first, the order in which `Utf16Scheme` reads and writes;
    // the opposite one is refused.
    if (mark[0] != 0xFF || mark[1] != 0xFE) throw YException("Invalid UTF8 header.");
  }
  void WriteMark(YStream& stream) const override {
    const uint8_t mark[] = {0xFF, 0xFE};
    stream.Write(mark, sizeof mark);
  }
};

using TableCodec = SchemeCodec<TableScheme>;

// Expands to one codec for each page in the same order, so that `kTables[i]` belongs to
// `kCodePages[i]`; `FindCodec` relies on that.
template <size_t... Index>
constexpr std::array<TableCodec, sizeof...(Index)> MakeTableCodecs(std::index_sequence<Index...>) {
  return {TableCodec({&kCodePages[Index]})...};
}

constexpr AsciiCodec kAscii;
constexpr SchemeCodec<Utf8Scheme> kUtf8;
constexpr Utf16Codec kUtf16;
constexpr auto kTables = MakeTableCodecs(std::make_index_sequence<std::size(kCodePages)>());

}  // namespace

void Codec::WriteLine(YTextWriter& writer, const YString& text) const {
  WriteText(writer, text);
  // Encoded like the text, so in UTF-16 the line feed takes two bytes, 0x0A 0x00.
  WriteText(writer, "\n");
}

const Codec& FindCodec(const YString& name) {
  if (name.IsEmpty()) return kAscii;
  if (name.EqualsNoCase("utf8") || name.EqualsNoCase("utf-8")) return kUtf8;
  if (name.EqualsNoCase("utf16") || name.EqualsNoCase("utf-16")) return kUtf16;
  for (size_t i = 0; i < kTables.size(); ++i) {
    for (const char* known : kCodePages[i].names) {
      // Places in `names` that a page doesn't use are null.
      if (known && name.EqualsNoCase(YString::FromLiteral(known))) return kTables[i];
    }
  }
  throw YException(YFormat("No codec found for encoding {0}.", name));
}

}  // namespace YEncoding
