#pragma once

#include "io/files/stream.h"

class YXMLItem;

/// Writes each byte as two hexadecimal digits into another stream, and reads such digits back. This
/// is how blocks of bytes travel through XML documents.
class YHexaStream : public YStream {
 public:
  explicit YHexaStream(YStream& inner) : inner_(&inner) {}

  void Write(const void* data, int64_t count) override;
  int64_t Read(void* buffer, int64_t count) override;
  void Seek(int64_t offset, YSeekOrigin origin = YSeekOrigin::Start) override {
    inner_->Seek(2 * offset, origin);
  }
  int64_t GetPosition() override { return inner_->GetPosition() / 2; }
  int64_t GetSize() override { return inner_->GetSize() / 2; }
  bool IsEnd() override { return inner_->IsEnd(); }
  void Flush() override { inner_->Flush(); }

  static uint8_t DigitValue(char16_t character);

  /// The rest of a stream, or all of it, as digits.
  static YString EncodeBytes(YStream& stream, bool rewind = true);

  /// Blocks of bytes as the text of an element, compressed first if asked.
  static void EncodeFromStream(YXMLItem& item, YStream& stream, bool compressed);
  static void EncodeValue(YXMLItem& item, const void* bytes, int64_t length, bool compressed);
  /// Writes the bytes at the stream's position and moves it back there.
  static void DecodeToStream(const YXMLItem& item, YStream& stream, bool compressed);
  /// Compressed text must hold `length` bytes; of plain text, what is there and fits is taken.
  static void DecodeValue(const YXMLItem& item, void* buffer, int64_t length, bool compressed);

 private:
  YStream* inner_;
};
