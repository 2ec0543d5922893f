#include "platform/desktop/virtual_keys.h"

#include <algorithm>
#include <iterator>

#include "platform/desktop.h"

namespace plat {
namespace {

struct Range {
  uint32_t first, last;  // keysyms
  int virtualKey;        // of the first
};

constexpr Range kRanges[] = {
    {'0', '9', '0'},
    {'A', 'Z', 'A'},
    {'a', 'z', 'A'},
    {' ', ' ', KeySpace},
    {'\b', '\b', KeyBackspace},
    {'\t', '\t', KeyTab},
    {'\r', '\r', KeyEnter},
    {0x1B, 0x1B, KeyEscape},
    // Punctuation goes by its place on an American keyboard.
    {';', ';', 0xBA},
    {':', ':', 0xBA},
    {'=', '=', 0xBB},
    {'+', '+', 0xBB},
    {',', ',', 0xBC},
    {'<', '<', 0xBC},
    {'-', '-', 0xBD},
    {'_', '_', 0xBD},
    {'.', '.', 0xBE},
    {'>', '>', 0xBE},
    {'/', '/', 0xBF},
    {'?', '?', 0xBF},
    {'`', '`', 0xC0},
    {'~', '~', 0xC0},
    {'[', ']', 0xDB},
    {'{', '}', 0xDB},
    {'\'', '\'', 0xDE},
    {'"', '"', 0xDE},
    {0xFE20, 0xFE20, KeyTab},  // with Shift
    {0xFF08, 0xFF08, KeyBackspace},
    {0xFF09, 0xFF09, KeyTab},
    {0xFF0D, 0xFF0D, KeyEnter},
    {0xFF13, 0xFF13, 0x13},  // Pause
    {0xFF14, 0xFF14, 0x91},  // Scroll Lock
    {0xFF1B, 0xFF1B, KeyEscape},
    {0xFF50, 0xFF50, KeyHome},
    {0xFF51, 0xFF54, KeyLeft},  // then up, right, down
    {0xFF55, 0xFF56, KeyPageUp},
    {0xFF57, 0xFF57, KeyEnd},
    {0xFF61, 0xFF61, 0x2C},  // Print
    {0xFF63, 0xFF63, KeyInsert},
    {0xFF67, 0xFF67, KeyMenu},
    {0xFF6A, 0xFF6A, 0x2F},      // Help
    {0xFF7F, 0xFF7F, 0x90},      // Num Lock
    {0xFF80, 0xFF80, KeySpace},  // from here on the numeric pad
    {0xFF89, 0xFF89, KeyTab},
    {0xFF8D, 0xFF8D, KeyEnter},
    {0xFF95, 0xFF95, KeyHome},
    {0xFF96, 0xFF99, KeyLeft},
    {0xFF9A, 0xFF9B, KeyPageUp},
    {0xFF9C, 0xFF9C, KeyEnd},
    {0xFF9D, 0xFF9D, 0x0C},  // the 5 in the middle
    {0xFF9E, 0xFF9E, KeyInsert},
    {0xFF9F, 0xFF9F, KeyDelete},
    {0xFFAA, 0xFFAF, 0x6A},  // multiply, add, separator, subtract, decimal, divide
    {0xFFB0, 0xFFB9, KeyPad0},
    {0xFFBD, 0xFFBD, 0xBB},
    {0xFFBE, 0xFFD5, KeyF1},
    {0xFFE1, 0xFFE2, KeyShift},
    {0xFFE3, 0xFFE4, KeyCtrl},
    {0xFFE5, 0xFFE5, 0x14},  // Caps Lock
    {0xFFE7, 0xFFE8, KeyAlt},
    {0xFFE9, 0xFFEA, KeyAlt},
    {0xFFEB, 0xFFEC, 0x5B},  // the keys with the system's sign
    {0xFFFF, 0xFFFF, KeyDelete},
};

}  // namespace

int GetVirtualKey(uint32_t keysym) {
  const auto* range = std::find_if(
      std::begin(kRanges), std::end(kRanges),
      [keysym](const Range& each) { return each.first <= keysym && keysym <= each.last; });
  if (range == std::end(kRanges)) return 0;
  const uint32_t place = keysym - range->first;
  // Pairs of modifiers lie beside each other and share a key.
  const bool isPair = range->first >= 0xFFE1 && range->first <= 0xFFE9;
  return range->virtualKey + static_cast<int>(isPair ? 0 : place);
}

uint8_t GetHeldAfter(uint8_t held, int virtualKey, bool down) {
  const int changed = virtualKey == KeyShift  ? Shift
                      : virtualKey == KeyCtrl ? Ctrl
                      : virtualKey == KeyAlt  ? Alt
                                              : 0;
  return static_cast<uint8_t>(down ? held | changed : held & ~changed);
}

}  // namespace plat
