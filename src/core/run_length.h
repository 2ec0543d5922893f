#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

/// How many characters at the start of a text pass a test. Texts run to thousands of characters
/// without one that matters, so whole registers of them are tested at once.
///
/// The test is a generic lambda, since it gets both characters and registers: it combines
/// comparisons with plain character constants by & and |.
template <class Character, class Test>
size_t YRunLength(const Character* text, size_t size, Test test) {
  using Unit = std::conditional_t<sizeof(Character) == 1, uint8_t, uint16_t>;
  constexpr size_t kBlock = 16 / sizeof(Unit);
  typedef Unit Register __attribute__((vector_size(16)));

  size_t length = 0;
  for (; size - length >= kBlock; length += kBlock) {
    Register block;
    std::memcpy(&block, text + length, sizeof block);
    const auto failed = ~test(block);  // all bits of a character, or none
    uint64_t halves[2];
    std::memcpy(halves, &failed, sizeof halves);
    constexpr int kBits = 8 * sizeof(Unit);
    if (halves[0]) return length + static_cast<size_t>(std::countr_zero(halves[0]) / kBits);
    if (halves[1]) {
      return length + kBlock / 2 + static_cast<size_t>(std::countr_zero(halves[1]) / kBits);
    }
  }
  while (length < size && test(static_cast<Unit>(text[length]))) ++length;
  return length;
}
