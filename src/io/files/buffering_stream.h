#pragma once

#include <memory>
#include <span>
#include <vector>

#include "io/files/stream.h"

/// Cuts bytes into blocks, transforms each block and passes it on to another stream, or reads such
/// blocks back. Ciphers are streams of this kind. One object either writes or reads.
///
/// Whoever writes calls `FinishBlock` at the end; nothing else passes on a block that isn't full.
class YBufferingStream : public YStream {
 public:
  using Block = std::span<uint8_t>;

  /// Looks at the blocks on both sides of the transformation, for instance to chain them. This one
  /// fills a short last block with zeros.
  class BlockModificationProcessor {
   public:
    virtual ~BlockModificationProcessor() = default;
    /// The sizes of a block before and after it is encoded.
    virtual void SetBlockSizes(size_t plain, size_t encoded);
    /// Called with `length` valid bytes. Returning false passes those on as they are.
    virtual bool PrepareWriteBlock(Block plain, size_t length);
    virtual void FinishWriteBlock(Block) {}
    virtual bool PrepareReadBlock(Block, size_t) { return true; }
    virtual void FinishReadBlock(Block) {}

   protected:
    size_t plainSize_ = 0;
    size_t encodedSize_ = 0;
  };

  /// Cipher-block chaining from a block of zeros on. A short last block isn't encoded, but mixed
  /// with the plain block before it.
  class CBCBlockModification : public BlockModificationProcessor {
   public:
    void SetBlockSizes(size_t plain, size_t encoded) override;
    bool PrepareWriteBlock(Block plain, size_t length) override;
    void FinishWriteBlock(Block encoded) override;
    bool PrepareReadBlock(Block encoded, size_t length) override;
    void FinishReadBlock(Block decoded) override;

   private:
    std::vector<uint8_t> plainChain_;
    std::vector<uint8_t> cipherChain_;
    std::vector<uint8_t> read_;
  };

  explicit YBufferingStream(YStream& target) : target_(target) {}

  void SetProcessor(std::unique_ptr<BlockModificationProcessor> processor);

  void Write(const void* data, int64_t count) override;
  /// Counts on whole blocks from the other stream, except at its end.
  int64_t Read(void* buffer, int64_t count) override;
  void FinishBlock();

 protected:
  void SetBlockSizes(size_t plain, size_t encoded);
  virtual void EncodeBlock(const uint8_t* plain, uint8_t* encoded) = 0;
  virtual void DecodeBlock(const uint8_t* encoded, uint8_t* plain) = 0;

 private:
  void CheckReady() const;
  void WriteBlock(size_t length);
  bool ReadBlock();

  YStream& target_;
  std::vector<uint8_t> plain_;
  std::vector<uint8_t> encoded_;
  size_t pending_ = 0;             // bytes that wait in the plain block
  std::span<const uint8_t> read_;  // bytes of the last block that nobody has asked for yet
  std::unique_ptr<BlockModificationProcessor> processor_ =
      std::make_unique<BlockModificationProcessor>();
};
