#include "io/xml/hexa_stream.h"

#include <algorithm>

#include "io/files/memory_stream.h"
#include "io/files/zlib_stream.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {
constexpr char kDigits[] = "0123456789ABCDEF";
constexpr int64_t kPiece = 512;

/// The bytes behind the text of an element.
class EncodedText {
 public:
  EncodedText(const YXMLItem& item, bool compressed) : text_(item.GetText().ToUTF8()) {
    if (compressed) inflater_.Initialize(&hexa_, false);
    source_ = compressed ? static_cast<YStream*>(&inflater_) : &hexa_;
  }
  YStream& Source() { return *source_; }

 private:
  YMemoryStream text_;
  YHexaStream hexa_{text_};
  YZLibStream inflater_;
  YStream* source_;
};
}  // namespace

uint8_t YHexaStream::DigitValue(char16_t character) {
  if (character >= u'0' && character <= u'9') return static_cast<uint8_t>(character - u'0');
  const int letter = character | 32;
  if (letter >= 'a' && letter <= 'f') return static_cast<uint8_t>(letter - 'a' + 10);
  throw YException(Translate("Invalid character to be converted to a number."));
}

void YHexaStream::Write(const void* data, int64_t count) {
  const auto* bytes = static_cast<const uint8_t*>(data);
  while (count > 0) {
    const int64_t piece = std::min(count, kPiece);
    char text[2 * kPiece];
    for (int64_t i = 0; i < piece; ++i) {
      text[2 * i] = kDigits[bytes[i] >> 4];
      text[2 * i + 1] = kDigits[bytes[i] & 15];
    }
    inner_->Write(text, 2 * piece);
    bytes += piece;
    count -= piece;
  }
}

int64_t YHexaStream::Read(void* buffer, int64_t count) {
  auto* bytes = static_cast<uint8_t*>(buffer);
  int64_t read = 0;
  while (read < count) {
    const int64_t wanted = std::min(count - read, kPiece);
    char text[2 * kPiece];
    const int64_t got = std::max<int64_t>(inner_->Read(text, 2 * wanted), 0) / 2;
    for (int64_t i = 0; i < got; ++i) {
      const auto digit = [&](int64_t at) {
        return DigitValue(static_cast<unsigned char>(text[at]));
      };
      bytes[read++] = static_cast<uint8_t>(digit(2 * i) << 4 | digit(2 * i + 1));
    }
    if (got < wanted) break;
  }
  return read;
}

YString YHexaStream::EncodeBytes(YStream& stream, bool rewind) {
  if (rewind) stream.Seek(0);
  YString text;
  YStringBuilder builder(text);
  uint8_t piece[kPiece];
  for (int64_t count; (count = stream.Read(piece, kPiece)) > 0;) {
    for (int64_t i = 0; i < count; ++i) {
      builder.AppendChar(static_cast<char16_t>(kDigits[piece[i] >> 4]));
      builder.AppendChar(static_cast<char16_t>(kDigits[piece[i] & 15]));
    }
  }
  builder.Flush();
  return text;
}

void YHexaStream::EncodeFromStream(YXMLItem& item, YStream& stream, bool compressed) {
  if (!compressed) {
    item.SetText(EncodeBytes(stream));
    return;
  }
  stream.Seek(0);
  YMemoryStream packed;
  YZLibStream deflater(packed, true);
  stream.CopyTo(deflater);
  deflater.Finish();
  item.SetText(EncodeBytes(packed));
}

void YHexaStream::EncodeValue(YXMLItem& item, const void* bytes, int64_t length, bool compressed) {
  YMemoryStream stream;
  stream.Attach(bytes, length);
  EncodeFromStream(item, stream, compressed);
}

void YHexaStream::DecodeToStream(const YXMLItem& item, YStream& stream, bool compressed) {
  const int64_t start = stream.GetPosition();
  EncodedText(item, compressed).Source().CopyTo(stream);
  stream.Seek(start);
}

void YHexaStream::DecodeValue(const YXMLItem& item, void* buffer, int64_t length, bool compressed) {
  if (EncodedText(item, compressed).Source().Read(buffer, length) < length && compressed) {
    throw YException("Value doesn't have correct format.");
  }
}
