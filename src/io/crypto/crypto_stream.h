#pragma once

#include "io/files/buffering_stream.h"

/// A cipher: what is written through it is encrypted, what is read is decrypted.
class YCryptoStream : public YBufferingStream {
 public:
  using YBufferingStream::YBufferingStream;

  virtual void SetKeyLength(int32_t bits);
  virtual void GenerateKey(bool randomExponent = false) = 0;
  /// The public part of a key encrypts, the private one decrypts; some ciphers have only one.
  virtual void WriteKey(YStream& target, bool privatePart) const = 0;
  virtual void ReadKey(YStream& source, bool privatePart) = 0;
  virtual void SetKeyText(const YString& text);
};
