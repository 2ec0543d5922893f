#pragma once

#include <array>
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
  // All bits of a character are set when it fails.
  const auto fails = [&](const Character* block) {
    Register characters;
    std::memcpy(&characters, block, sizeof characters);
    return ~test(characters);
  };
  const auto halves = [](const auto& failed) {
    std::array<uint64_t, 2> bits;
    std::memcpy(&bits, &failed, sizeof bits);
    return bits;
  };

  size_t length = 0;
  for (; size - length >= kBlock; length += kBlock) {
    constexpr int kBits = 8 * sizeof(Unit);
    const auto [low, high] = halves(fails(text + length));
    if (low) return length + static_cast<size_t>(std::countr_zero(low) / kBits);
    if (high) return length + kBlock / 2 + static_cast<size_t>(std::countr_zero(high) / kBits);
    // A run that has got this far is likely to be long.
    if (length < 2 * kBlock) continue;
    for (; size - length >= 5 * kBlock; length += 4 * kBlock) {
      const Character* const next = text + length + kBlock;
      const auto [even, odd] = halves(fails(next) | fails(next + kBlock) |
                                      fails(next + 2 * kBlock) | fails(next + 3 * kBlock));
      if (even | odd) break;
    }
  }
  while (length < size && test(static_cast<Unit>(text[length]))) ++length;
  return length;
}
