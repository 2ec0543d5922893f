/*
 * Reports key lengths and text keys as not implemented unless a cipher overrides them.
 */
#include "io/crypto/crypto_stream.h"

void YCryptoStream::SetKeyLength(int32_t) {
  YThrowNotImplemented("set crypto key length");
}

void YCryptoStream::SetKeyText(const YString&) {
  YThrowNotImplemented("set crypto-stream key in text form");
}
