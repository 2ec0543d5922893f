#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "io/files/encoding.h"

class YStream;

/// Takes text out of a stream, line by line, in a named encoding.
class YTextReader {
 public:
  /// Reads the byte-order mark where the encoding has one. Bytes are taken from the stream in
  /// pieces of `capacity`; a capacity of 1 leaves the stream right behind the last line read.
  explicit YTextReader(YStream& source, const YString& encoding = "utf-8", int32_t capacity = 1024);

  /// Reads all following lines in another encoding.
  void SetEncoding(const YString& encoding) { codec_ = &YEncoding::FindCodec(encoding); }

  /// The next line without its line end; false at the end of the stream.
  bool ReadLine(YString& line) { return codec_->ReadLine(*this, line); }

  /// For codecs: the bytes that wait in the buffer, which is filled when it is empty. None are left
  /// at the end of the stream.
  std::span<const uint8_t> Peek();
  void Skip(size_t count) { position_ += count; }

 private:
  YStream& source_;
  const YEncoding::Codec* codec_;
  std::vector<uint8_t> buffer_;
  size_t filled_ = 0;
  size_t position_ = 0;
};

/// Puts text into a stream in a named encoding. The stream gets it in pieces, the last one with
/// `Detach`.
class YTextWriter {
 public:
  /// Writes the byte-order mark where the encoding has one.
  explicit YTextWriter(YStream& target, const YString& encoding = "utf-8", int32_t capacity = 1024);
  /// Hands over what still waits, also when an exception passes. Errors are lost here: call
  /// `Detach` to learn of them.
  ~YTextWriter();
  YTextWriter(const YTextWriter&) = delete;
  YTextWriter& operator=(const YTextWriter&) = delete;

  void WriteText(const YString& text) {
    if (target_) codec_->WriteText(*this, text);
  }
  void WriteLine(const YString& text = {}) {
    if (target_) codec_->WriteLine(*this, text);
  }
  /// Hands the waiting bytes to the stream and lets go of it: from now on nothing is written.
  void Detach();

  /// For codecs: adds encoded bytes.
  void Put(std::span<const uint8_t> bytes);

 private:
  void Flush();

  YStream* target_;
  const YEncoding::Codec* codec_;
  std::vector<uint8_t> buffer_;
  size_t count_ = 0;
};
