#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <utility>

#include "core/object.h"
#include "text/exception.h"

/// What one part of the system attached to an object of another.
struct YObjectSlot {
  static constexpr int32_t kFree = -1;

  int32_t key = kFree;
  int64_t value = 0;
  std::unique_ptr<YObject> object;
};

/// The attachments of a control, a bitmap or a cursor: up to `Size` numbers and objects, each under
/// a key that its owner chose. Attached objects die with the table.
template <int Size>
class YObjectSlots {
 public:
  /// Both replace what the key holds. They throw when every slot is taken by another key.
  void InsertSlot(int32_t key, int64_t value) { Insert({key, value, nullptr}); }
  void InsertSlot(int32_t key, std::unique_ptr<YObject> object) {
    Insert({key, 0, std::move(object)});
  }
  /// Null when the key holds nothing.
  YObjectSlot* FindSlot(int32_t key) noexcept {
    for (YObjectSlot& slot : slots_) {
      if (slot.key == key) return &slot;
    }
    return nullptr;
  }
  const YObjectSlot* FindSlot(int32_t key) const noexcept {
    return const_cast<YObjectSlots*>(this)->FindSlot(key);
  }
  void RemoveSlot(int32_t key) noexcept {
    if (YObjectSlot* slot = FindSlot(key)) Empty(*slot);
  }
  void ClearSlots() noexcept {
    for (YObjectSlot& slot : slots_) Empty(slot);
  }

 private:
  void Insert(YObjectSlot filled) {
    YObjectSlot* slot = FindSlot(filled.key);
    if (!slot) slot = FindSlot(YObjectSlot::kFree);
    if (!slot) throw YException("No free object slot.");
    std::swap(*slot, filled);
  }
  /// The slot is free before its object dies, since the object may still look into the table.
  static void Empty(YObjectSlot& slot) noexcept { std::exchange(slot, {}); }

  std::array<YObjectSlot, Size> slots_;
};
