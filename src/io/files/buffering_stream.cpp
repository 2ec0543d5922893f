/*
 * Collects written bytes in `plain_` until a block is full, encodes it into `encoded_` and passes
 * it to the target; reading goes the other way and hands out bytes through `read_`. The processor
 * is called before and after each transformation and may let a block through untransformed. A
 * subclass has to set the block sizes before bytes can flow. The CBC processor carries the
 * previous blocks from call to call, so blocks must be read in the order in which they were
 * written.
 */
#include "io/files/buffering_stream.h"

#include <algorithm>

#include "text/exception.h"

namespace {
using Block = YBufferingStream::Block;

void Mix(Block block, std::span<const uint8_t> with) {
  for (size_t i = 0; i < std::min(block.size(), with.size()); ++i) block[i] ^= with[i];
}

// `block` must be at least as long as `chain`; only that much is kept.
void Copy(std::span<const uint8_t> block, std::vector<uint8_t>& chain) {
  std::copy_n(block.begin(), chain.size(), chain.begin());
}
}  // namespace

void YBufferingStream::BlockModificationProcessor::SetBlockSizes(size_t plain, size_t encoded) {
  plainSize_ = plain;
  encodedSize_ = encoded;
}

bool YBufferingStream::BlockModificationProcessor::PrepareWriteBlock(Block plain, size_t length) {
  std::fill(plain.begin() + static_cast<std::ptrdiff_t>(length), plain.end(), uint8_t{0});
  return true;
}

void YBufferingStream::CBCBlockModification::SetBlockSizes(size_t plain, size_t encoded) {
  BlockModificationProcessor::SetBlockSizes(plain, encoded);
  // The chains take the smaller of the two sizes, 64 for blocks of 64 and 128 bytes, and start
  // again from zeros.
  for (auto* chain : {&plainChain_, &cipherChain_, &read_}) {
    *chain = std::vector<uint8_t>(std::min(plain, encoded));
  }
}

bool YBufferingStream::CBCBlockModification::PrepareWriteBlock(Block plain, size_t length) {
  if (length < plainSize_) {
    Mix(plain.first(length), plainChain_);
    return false;
  }
  // Kept before the mixing, because a short last block is mixed with the plain bytes as they were.
  Copy(plain, plainChain_);
  Mix(plain, cipherChain_);
  return true;
}

void YBufferingStream::CBCBlockModification::FinishWriteBlock(Block encoded) {
  Copy(encoded, cipherChain_);
}

bool YBufferingStream::CBCBlockModification::PrepareReadBlock(Block encoded, size_t length) {
  if (length < encodedSize_) {
    Mix(encoded.first(length), plainChain_);
    return false;
  }
  // `cipherChain_` still holds the block before, which `FinishReadBlock` needs, so this one waits
  // in `read_`.
  Copy(encoded, read_);
  return true;
}

void YBufferingStream::CBCBlockModification::FinishReadBlock(Block decoded) {
  Mix(decoded, cipherChain_);
  cipherChain_ = read_;
  Copy(decoded, plainChain_);
}

void YBufferingStream::SetProcessor(std::unique_ptr<BlockModificationProcessor> processor) {
  processor_ = std::move(processor);
  processor_->SetBlockSizes(plain_.size(), encoded_.size());
}

void YBufferingStream::SetBlockSizes(size_t plain, size_t encoded) {
  plain_.assign(plain, 0);
  encoded_.assign(encoded, 0);
  pending_ = 0;
  // The old span points into the buffers that were just replaced.
  read_ = {};
  processor_->SetBlockSizes(plain, encoded);
}

void YBufferingStream::CheckReady() const {
  if (plain_.empty() || encoded_.empty()) {
    throw YException(Translate("Buffering stream has not been initialized."),
                     YErrorCode::NotInitialized);
  }
}

void YBufferingStream::WriteBlock(size_t length) {
  pending_ = 0;
  if (!processor_->PrepareWriteBlock(plain_, length)) {
    target_.Write(plain_.data(), static_cast<int64_t>(length));
    return;
  }
  EncodeBlock(plain_.data(), encoded_.data());
  processor_->FinishWriteBlock(encoded_);
  target_.Write(encoded_.data(), static_cast<int64_t>(encoded_.size()));
}

void YBufferingStream::Write(const void* data, int64_t count) {
  CheckReady();
  const auto* bytes = static_cast<const uint8_t*>(data);
  while (count > 0) {
    // With blocks of 8 and 5 bytes waiting, 10 more are taken as 3, which complete a block, and 7,
    // which wait.
    const size_t taken = std::min(static_cast<size_t>(count), plain_.size() - pending_);
    std::copy_n(bytes, taken, plain_.data() + pending_);
    pending_ += taken;
    bytes += taken;
    count -= static_cast<int64_t>(taken);
    if (pending_ == plain_.size()) WriteBlock(pending_);
  }
}

// With the default processor, 10 bytes in blocks of 8 become two blocks, which read back as 16
// bytes.
void YBufferingStream::FinishBlock() {
  if (pending_ > 0) WriteBlock(pending_);
}

bool YBufferingStream::ReadBlock() {
  const int64_t got = target_.Read(encoded_.data(), static_cast<int64_t>(encoded_.size()));
  if (got < 1) return false;
  const auto length = static_cast<size_t>(got);
  if (processor_->PrepareReadBlock(encoded_, length)) {
    // Only a block that is to be decoded must be whole; the processor may have taken a short one
    // as it is.
    if (length < encoded_.size()) ThrowReadFailure();
    DecodeBlock(encoded_.data(), plain_.data());
    processor_->FinishReadBlock(plain_);
    // This is no copy; it holds because `Read` fetches another block only when this one is used
    // up.
    read_ = plain_;
  } else {
    read_ = std::span(encoded_).first(length);
  }
  return true;
}

int64_t YBufferingStream::Read(void* buffer, int64_t count) {
  CheckReady();
  auto* bytes = static_cast<uint8_t*>(buffer);
  int64_t handed = 0;
  while (handed < count && (!read_.empty() || ReadBlock())) {
    const size_t taken = std::min(static_cast<size_t>(count - handed), read_.size());
    std::copy_n(read_.begin(), taken, bytes + handed);
    read_ = read_.subspan(taken);
    handed += static_cast<int64_t>(taken);
  }
  return handed;
}
