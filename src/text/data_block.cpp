#include "text/data_block.h"

#include <utility>

YDataBlock::YDataBlock(std::vector<uint8_t> bytes)
    : owner_(std::make_shared<std::vector<uint8_t>>(std::move(bytes))) {
  Refresh();
}

YDataBlock YDataBlock::Borrow(const void* bytes, size_t size) {
  YDataBlock block;
  block.data_ = static_cast<const uint8_t*>(bytes);
  block.size_ = size;
  return block;
}

YDataBlock YDataBlock::Part(size_t offset, size_t size) const {
  YDataBlock part = *this;
  part.data_ += offset;
  part.size_ = size;
  return part;
}

std::vector<uint8_t>& YDataBlock::MutableBytes() {
  // A count of 1 is stable: only a holder can add another one, and this is the only holder.
  if (!owner_ || owner_.use_count() != 1 || owner_->size() != size_) {
    owner_ = std::make_shared<std::vector<uint8_t>>(data_, data_ + size_);
    Refresh();
  }
  return *owner_;
}

void YDataBlock::Refresh() {
  data_ = owner_->data();
  size_ = owner_->size();
}
