/*
 * Feeds bytes into a Nettle hash whose functions and sizes come from a `nettle_hash` description.
 * `Write` changes only `state_`; `Finish` puts the result into `digest_`, which the digest methods
 * read, so before it they give zeros or the previous digest.
 */
#include "io/crypto/hash_stream.h"

#include <nettle/nettle-meta.h>

#include "io/files/memory_stream.h"
#include "io/xml/hexa_stream.h"

// The state's size is rounded up to 8-byte words: 92 bytes would take 12.
YHashStream::YHashStream(const nettle_hash& algorithm)
    : algorithm_(algorithm),
      state_((algorithm.context_size + 7) / 8),
      digest_(algorithm.digest_size) {
  Reset();
}

void YHashStream::Reset() {
  algorithm_.init(state_.data());
}

void YHashStream::Write(const void* data, int64_t count) {
  if (count < 1) return;
  algorithm_.update(state_.data(), static_cast<size_t>(count), static_cast<const uint8_t*>(data));
}

void YHashStream::Finish() {
  // Nettle also resets the state here, so later writes start a new digest.
  algorithm_.digest(state_.data(), digest_.size(), digest_.data());
}

void YHashStream::WriteDigest(YStream& target) const {
  target.Write(digest_.data(), static_cast<int64_t>(digest_.size()));
}

YString YHashStream::GetDigestText() const {
  YMemoryStream digest;
  WriteDigest(digest);
  return YHexaStream::EncodeBytes(digest);
}

YMD5Stream::YMD5Stream() : YHashStream(nettle_md5) {}

YString YMD5Stream::HashText(const YString& text) {
  const YDataBlock bytes = text.ToBytes();
  YMD5Stream stream;
  stream.Write(bytes.Data(), static_cast<int64_t>(bytes.Size()));
  stream.Finish();
  return stream.GetDigestText();
}

YRIPEMDStream::YRIPEMDStream() : YHashStream(nettle_ripemd160) {}
