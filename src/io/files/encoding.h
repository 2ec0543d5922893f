#pragma once

#include "text/data_block.h"
#include "text/string.h"

class YStream;
class YTextReader;
class YTextWriter;

/// The encodings in which text enters and leaves the system: ASCII, UTF-8, UTF-16 and 28 code
/// pages.
namespace YEncoding {

/// Turns bytes into text and back, a whole block or a line at a time. Codecs live as long as the
/// program and keep no state, so that one serves any number of readers, writers and threads.
///
/// Bad input is never an error: what can't be read or written in an encoding is left out.
class Codec {
 public:
  virtual YString GetName() const = 0;

  /// Reads up to the first 0 character.
  virtual YString Decode(const YDataBlock& bytes) const = 0;
  virtual YDataBlock Encode(const YString& text, bool appendNul = false) const = 0;

  /// The byte-order mark at the start of a stream; only UTF-16 has one.
  virtual void ReadMark(YStream&) const {}
  virtual void WriteMark(YStream&) const {}

  /// Reads to the next line feed or 0 character and drops carriage returns. Returns false when the
  /// data ends before the line has a character.
  virtual bool ReadLine(YTextReader& reader, YString& line) const = 0;
  virtual void WriteText(YTextWriter& writer, const YString& text) const = 0;
  void WriteLine(YTextWriter& writer, const YString& text) const;

 protected:
  ~Codec() = default;
};

/// The codec with a name such as "utf-8" or "windows-1252", in any case. The empty name is ASCII.
/// Throws when there is none.
const Codec& FindCodec(const YString& name);

}  // namespace YEncoding
