#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

/// Bytes that several holders share. Copying a block copies a reference; a holder that wants to
/// change the bytes asks for `MutableBytes`, which gives it a copy of its own while others look on.
///
/// A block may also borrow bytes that somebody else keeps alive, such as a literal or a host's
/// chunk.
class YDataBlock {
 public:
  YDataBlock() = default;
  explicit YDataBlock(std::vector<uint8_t> bytes);
  static YDataBlock Borrow(const void* bytes, size_t size);
  /// Some of the bytes; they stay where they are, and live as long as anybody holds a part.
  YDataBlock Part(size_t offset, size_t size) const;

  const uint8_t* Data() const { return data_; }
  size_t Size() const { return size_; }
  bool IsOwned() const { return owner_ != nullptr; }
  std::span<const uint8_t> Bytes() const { return {data_, size_}; }

  /// The bytes for changing, in a vector that no other holder sees. Call `Refresh` after resizing
  /// it.
  std::vector<uint8_t>& MutableBytes();
  void Refresh();

 private:
  std::shared_ptr<std::vector<uint8_t>> owner_;
  const uint8_t* data_ = nullptr;
  size_t size_ = 0;
};
