/*
 * Looks up the base letter of an accented character by binary search in a table.
 */
#include "text/folding.h"

#include <algorithm>
#include <iterator>

namespace {
struct Folding {
  char16_t character;
  char16_t base;
};

// Entries have to ascend by character, or the binary search misses some.
constexpr Folding kFoldings[] = {
#include "text/folding_table.inc"
};
}  // namespace

char16_t YFoldAccent(char16_t character) noexcept {
  if (character < 0xC0) return character;
  const auto* found = std::lower_bound(
      std::begin(kFoldings), std::end(kFoldings), character,
      [](const Folding& folding, char16_t wanted) { return folding.character < wanted; });
  return found != std::end(kFoldings) && found->character == character ? found->base : character;
}
