/*
 * Implements a text that is either a view of an 8-bit literal or UTF-16 in a reference-counted
 * block. Reading goes through Visit, which picks the character width once, or through the index
 * operator. Changes ask Reserve for a block of their own before they write; Reallocate copies a
 * literal or shared text at that point. Most insertions and appends then open a gap with OpenGap
 * and fill it. The packer at the end departs from this: it writes behind texts that already share
 * its block.
 */
#include "text/string.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/system_error.h"
#include "text/exception.h"
#include "text/folding.h"
#include "text/run_length.h"
#include "text/string_list.h"
#include "text/transcode.h"
#include "text/utf8.h"

namespace {
// Flushing before the return matters: the builder's destructor runs after the return value is
// made, too late for characters still on its stage if the result was moved out.
template <class Map>
YString Mapped(const YString& text, Map map) {
  YString result;
  YStringBuilder builder(result);
  for (int32_t i = 0; i < text.Length(); ++i) builder.AppendChar(map(text[i]));
  builder.Flush();
  return result;
}

// Equal characters skip the folding, which is needed just where the two texts differ. A count of 0
// or less compares nothing and gives 0.
template <bool NoCase>
int32_t Compare(const YString& left, int32_t startLeft, const YString& right, int32_t startRight,
                int32_t count) {
  const auto fold = [](char16_t character) {
    const char16_t base = YFoldAccent(character);
    return NoCase ? YLowerCase(base) : base;
  };
  // Both texts end in a 0, which stops the walk at the shorter one.
  const auto walk = [&](const auto* a, const auto* b) {
    for (int32_t i = 0; i < count; ++i) {
      if (a[i] != b[i]) {
        const int32_t difference = fold(a[i]) - fold(b[i]);
        if (difference != 0) return difference;
      } else if (a[i] == 0) {
        break;
      }
    }
    return 0;
  };
  // A start past the end lands on the terminator, so that side compares as an empty text.
  startLeft = std::clamp(startLeft, 0, left.Length());
  startRight = std::clamp(startRight, 0, right.Length());
  return left.Visit([&](const auto* a) {
    return right.Visit([&](const auto* b) { return walk(a + startLeft, b + startRight); });
  });
}
}  // namespace

// Must not be called on a literal, which has no block. The members still point to the block
// afterwards, so the caller has to overwrite them or be the destructor.
void YString::Release() noexcept {
  // The last holder needs no atomic change: nobody else can see the block.
  Block* block = GetBlock();
  if (IsUnique() || block->count.fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(block);
}

// Gives the text a block of its own for `size` characters, terminator included. A block held alone
// grows in place through realloc; otherwise a new one is made and the characters are copied. Both
// throws come before any member changes, so the text stays as it was.
void YString::Reallocate(int64_t size) {
  const int64_t wanted = std::max<int64_t>(sizeof(Block) + 2 * size, 16);
  // Most texts are made in one piece and never grow; one that does grow gets room for more.
  const auto least = static_cast<uint64_t>(wanted);
  // With the 8-byte header, a text that isn't empty and needs 5 characters wants 8 + 10 = 18 bytes
  // and gets 32, room for 12 characters.
  const uint64_t capacity = IsEmpty() ? least : std::bit_ceil(least);
  if (capacity > static_cast<uint64_t>(kWhole)) throw YException("Out of memory.");
  // A packed text can start further into its block. It must be copied, since realloc keeps the
  // characters at their old distance from the header. Testing the offset first also keeps IsUnique
  // away from literals.
  const bool isAlone = offset_ == sizeof(Block) && IsUnique();
  Block* old = isAlone ? GetBlock() : nullptr;
  void* memory = std::realloc(old, capacity);
  if (!memory) throw YException("Out of memory.");
  auto* block = static_cast<Block*>(memory);
  auto* characters = reinterpret_cast<char16_t*>(block + 1);
  if (!old) {
    new (block) Block{0, 1};
    // One place of `size` is for the terminator. OpenGap, Remove and MakeWide ask for at least
    // length_ + 1, so they keep the whole text.
    const auto kept = static_cast<int32_t>(std::clamp<int64_t>(size - 1, 0, length_));
    CopyCharacters(0, kept, characters);
    characters[kept] = 0;
    // This comes after the copy, because it may free the block that the characters were read from.
    if (!IsLiteral()) Release();
    length_ = kept;
    offset_ = sizeof(Block);
  }
  block->capacity = static_cast<int32_t>(capacity);
  data_ = characters;
}

// Expects a position from 0 to the length. The returned places hold no meaningful characters until
// the caller fills them, though the length already counts them. With length 5, position 2 and
// count 3, the 3 units at 2 move to 5 and the terminator goes to 8.
char16_t* YString::OpenGap(int32_t position, int64_t count) {
  Reserve(length_ + count + 1);
  char16_t* gap = Writable() + position;
  if (position < length_) {
    std::memmove(gap + count, gap, 2 * static_cast<size_t>(length_ - position));
  }
  length_ += static_cast<int32_t>(count);
  Writable()[length_] = 0;
  return gap;
}

void YString::CopyCharacters(int32_t start, int32_t count, char16_t* target) const noexcept {
  Visit([&](const auto* characters) { std::copy_n(characters + start, count, target); });
}

YString YString::FromLiteralOrEmpty(const char* text) noexcept {
  return text ? FromLiteral(text) : YString();
}

YString YString::FromCString(const char* text) {
  YString result;
  result.AppendCString(text);
  return result;
}

YString YString::FromWideString(const char16_t* text) {
  return text ? FromWide(std::u16string_view(text)) : YString();
}

YString YString::FromWide(std::u16string_view text) {
  YString result;
  result.AppendWide(text);
  return result;
}

// Character 0 gives the empty text, since it reads as the terminator.
YString YString::FromCharacter(char16_t character) {
  const char16_t text[] = {character, 0};
  return FromWideString(text);
}

YString YString::FromUTF8(std::string_view text) {
  YString result;
  YUtf8Decoder decoder;
  YDecodeBytes({reinterpret_cast<const uint8_t*>(text.data()), text.size()}, decoder, result,
               [&](char16_t unit) {
                 result += unit;
                 return true;
               });
  return result;
}

YString operator+(const YString& left, const YString& right) {
  if (left.IsEmpty()) return right;
  if (right.IsEmpty()) return left;
  YString result;
  // The sum is taken in 64 bits, so two long texts reach the size check in Reallocate instead of
  // overflowing.
  char16_t* characters = result.OpenGap(0, int64_t{left.length_} + right.length_);
  left.CopyCharacters(0, left.length_, characters);
  right.CopyCharacters(0, right.length_, characters + left.length_);
  return result;
}

YString& YString::Append(const YString& other) {
  // What is appended to itself is held by a copy while the block moves.
  if (&other == this) return Append(YString(other));
  if (!other.IsEmpty()) other.CopyCharacters(0, other.length_, OpenGap(length_, other.length_));
  return *this;
}

YString& YString::AppendCString(const char* text) {
  return text ? AppendNarrow(text) : *this;
}

YString& YString::AppendNarrow(std::string_view text) {
  if (text.empty()) return *this;
  // As unsigned char, byte 0xE9 becomes U+00E9; a signed char would be extended to U+FFE9.
  const auto* characters = reinterpret_cast<const unsigned char*>(text.data());
  std::copy_n(characters, text.size(), OpenGap(length_, static_cast<int64_t>(text.size())));
  return *this;
}

// The view must not point into this text's own block, which OpenGap may move or free before the
// copy.
YString& YString::AppendWide(std::u16string_view text) {
  std::copy(text.begin(), text.end(), OpenGap(length_, static_cast<int64_t>(text.size())));
  return *this;
}

void YString::Insert(int32_t position, const YString& text) {
  // The copy keeps the old block alive and shared, so the gap opens in a new block and the source
  // stays unchanged.
  if (&text == this) return Insert(position, YString(text));
  if (text.IsEmpty()) return;
  position = std::clamp(position, 0, length_);
  text.CopyCharacters(0, text.length_, OpenGap(position, text.length_));
}

YString YString::Mid(int32_t start, int32_t count) const {
  if (start < 0) return {};
  // Subtracting from the length avoids start + count, which would overflow for kWhole. Mid(4, 10)
  // of "abcdef" gives min(10, 6 - 4) = 2 characters, "ef".
  count = std::min(count, length_ - std::min(start, length_));
  if (count <= 0) return {};
  // The count can equal the length just when the start is 0, so the whole text is shared instead
  // of copied.
  if (count == length_) return *this;
  YString result;
  CopyCharacters(start, count, result.OpenGap(0, count));
  return result;
}

void YString::Remove(int32_t position, int32_t count) {
  if (position < 0 || position >= length_) return;
  count = std::min(count, length_ - position);
  if (count <= 0) return;
  // A literal or shared text would be copied merely to be emptied. A block with room is kept for
  // later use.
  if (count == length_ && !HasRoom(1)) return SetEmpty();
  Reserve(length_ + 1);
  char16_t* gap = Writable() + position;
  // The 1 takes the terminator along: removing 2 characters at 1 from "abcdef" moves 6 - 1 - 2 + 1
  // = 4 units.
  std::memmove(gap, gap + count, 2 * static_cast<size_t>(length_ - position - count + 1));
  length_ -= count;
}

void YString::TrimLeft() {
  int32_t blanks = 0;
  while (blanks < length_ && (*this)[blanks] <= u' ') ++blanks;
  Remove(0, blanks);
}

// The end goes first, so that trimming the start has fewer characters to move. Control characters
// count as blanks, a no-break space doesn't.
void YString::Trim() {
  int32_t end = length_;
  while (end > 0 && (*this)[end - 1] <= u' ') --end;
  Remove(end, length_ - end);
  TrimLeft();
}

YString YString::ToUpper() const {
  return Mapped(*this, YUpperCase);
}
YString YString::ToLower() const {
  return Mapped(*this, YLowerCase);
}

int32_t YString::FindChar(char16_t character, int32_t from) const noexcept {
  from = std::max(from, 0);
  if (from >= length_) return -1;
  return Visit([&](const auto* text) {
    using Unit = std::conditional_t<sizeof *text == 1, uint8_t, uint16_t>;
    const auto wanted = static_cast<Unit>(character);
    // A literal can't hold a character above 0xFF. Without this test U+0141 would be cut to 0x41
    // and found as "A".
    if (wanted != character) return -1;
    const auto size = static_cast<size_t>(length_ - from);
    const size_t passed = YRunLength(text + from, size, [=](auto unit) { return unit != wanted; });
    return passed == size ? -1 : from + static_cast<int32_t>(passed);
  });
}

int32_t YString::ReverseFindChar(char16_t character, int32_t from) const noexcept {
  // The search includes `from` itself. In an empty text it starts at -1 and ends at once.
  for (int32_t i = std::min(from, length_ - 1); i >= 0; --i) {
    if ((*this)[i] == character) return i;
  }
  return -1;
}

int32_t YString::Find(const YString& pattern, int32_t start) const {
  if (pattern.IsEmpty()) return -1;
  // Negative when the pattern is longer than the text, so the loop below doesn't run.
  const int32_t last = length_ - pattern.length_;
  const auto search = [&](const auto* text, const auto* wanted) {
    for (int32_t i = std::max(start, 0); i <= last; ++i) {
      int32_t matched = 0;
      while (YLowerCase(text[i + matched]) == YLowerCase(wanted[matched])) {
        if (++matched == pattern.length_) return i;
      }
    }
    return -1;
  };
  return Visit([&](const auto* text) {
    return pattern.Visit([&](const auto* wanted) { return search(text, wanted); });
  });
}

/// `find(start)` gives the next place to replace or -1. The result is built apart: the text, or
/// what is sought, may be the replacement too.
template <class Search>
int32_t YString::ReplaceEach(int32_t length, const YString& replacement, Search find) {
  YString result;
  int32_t done = 0;
  int32_t replaced = 0;
  // The search goes on behind the last match in the unchanged text, so replacements aren't
  // searched again. Replacing "aa" by "b" in "aaaaa" matches at 0 and 2 and gives "bba". A match
  // must have at least one character, or `done` would stand still; Find ensures this by rejecting
  // empty patterns.
  for (int32_t i = find(0); i >= 0; i = find(done)) {
    CopyCharacters(done, i - done, result.OpenGap(result.length_, i - done));
    result += replacement;
    done = i + length;
    ++replaced;
  }
  if (replaced == 0) return 0;
  CopyCharacters(done, length_ - done, result.OpenGap(result.length_, length_ - done));
  *this = std::move(result);
  return replaced;
}

int32_t YString::Replace(const YString& old, const YString& replacement) {
  return ReplaceEach(old.length_, replacement, [&](int32_t start) { return Find(old, start); });
}

int32_t YString::ReplaceChar(char16_t character, const YString& replacement) {
  return ReplaceEach(1, replacement, [&](int32_t start) { return FindChar(character, start); });
}

// Separators in a row further on give empty parts, one at the end gives none: ";a;;b;" yields "a",
// "" and "b". Parts already in the list stay.
void YString::Split(char16_t separator, YStringList& parts) const {
  int32_t start = 0;
  while (start < length_ && (*this)[start] == separator) ++start;
  while (start < length_) {
    const int32_t found = FindChar(separator, start);
    const int32_t end = found < 0 ? length_ : found;
    parts.Append(Mid(start, end - start));
    start = end + 1;
  }
}

// Unlike Split, this gives an empty first part for a separator at the start. The separator is
// matched regardless of case, as in Find; an empty one yields the whole text as one part.
void YString::SplitByText(const YString& separator, YStringList& parts) const {
  int32_t start = 0;
  while (start < length_) {
    const int32_t found = Find(separator, start);
    const int32_t end = found < 0 ? length_ : found;
    parts.Append(Mid(start, end - start));
    start = end + separator.length_;
    if (found < 0) return;
  }
}

// Both lengths must be equal, as operator== has checked: length_ characters are read from either
// side.
bool YString::HasSameCharacters(const YString& other) const noexcept {
  if (data_ == other.data_) return true;
  return Visit([&](const auto* a) {
    return other.Visit([&](const auto* b) { return std::equal(a, a + length_, b); });
  });
}

int32_t YString::CompareNoAccents(const YString& a, const YString& b, int32_t count) noexcept {
  return Compare<false>(a, 0, b, 0, count);
}

int32_t YString::CompareNoCaseNoAccents(const YString& a, const YString& b,
                                        int32_t count) noexcept {
  return Compare<true>(a, 0, b, 0, count);
}

int32_t YString::CompareNoCase(const YString& a, int32_t startA, const YString& b, int32_t startB,
                               int32_t count) noexcept {
  return Compare<true>(a, startA, b, startB, count);
}

uint32_t YString::GetHash() const noexcept {
  // Long texts are sampled: names differ early, and hashing must not cost more than comparing.
  const bool sampled = length_ >= 16;
  const int32_t end = sampled ? std::min(length_ / 4, 8) : length_;
  uint32_t hash = 0;
  for (int32_t i = 0; i < end; i += sampled ? 4 : 1) {
    // Just the low 8 bits count, and sign extension spreads a value from 0x80 up over the higher
    // bits. "ab" and "AB" both give 0x61 ^ 0x62 << 1 = 0xA5.
    const auto character = static_cast<int32_t>(static_cast<int8_t>(YLowerCase((*this)[i])));
    hash ^= static_cast<uint32_t>(character) << (i % 32);
  }
  return hash;
}

YDataBlock YString::ToBytes(bool appendNul) const {
  if (!IsLiteral()) return FoldToASCII(appendNul);
  // A literal already has a 0 behind its bytes, so the longer size is enough to include it.
  return YDataBlock::Borrow(Narrow(), static_cast<size_t>(length_) + appendNul);
}

YDataBlock YString::FoldToASCII(bool appendNul) const {
  // The vector starts out zeroed, which supplies the terminator.
  std::vector<uint8_t> bytes(static_cast<size_t>(length_) + appendNul);
  for (int32_t i = 0; i < length_; ++i) {
    bytes[static_cast<size_t>(i)] = static_cast<uint8_t>(YFoldAccent((*this)[i]));
  }
  return YDataBlock(std::move(bytes));
}

YDataBlock YString::ToWideBytes(bool appendNul) const {
  std::vector<uint8_t> bytes(2 * (static_cast<size_t>(length_) + appendNul));
  for (int32_t i = 0; i < length_; ++i) {
    const char16_t unit = (*this)[i];
    // The bytes keep the machine's own order.
    std::memcpy(&bytes[2 * static_cast<size_t>(i)], &unit, 2);
  }
  return YDataBlock(std::move(bytes));
}

YDataBlock YString::ToUTF8(bool appendNul) const {
  std::vector<uint8_t> bytes;
  // Enough for ASCII; other characters take more bytes and make the vector grow.
  bytes.reserve(static_cast<size_t>(length_) + appendNul);
  YEncodeText(*this, YUtf8Encoder(), [&](std::span<const uint8_t> piece) {
    bytes.insert(bytes.end(), piece.begin(), piece.end());
  });
  if (appendNul) bytes.push_back(0);
  return YDataBlock(std::move(bytes));
}

std::string YString::ToStdString() const {
  const YDataBlock bytes = ToUTF8();
  return {reinterpret_cast<const char*>(bytes.Data()), bytes.Size()};
}

std::u16string YString::ToStdWide() const {
  std::u16string text(static_cast<size_t>(length_), 0);
  CopyCharacters(0, length_, text.data());
  return text;
}

YString YString::GetSystemErrorText() {
  const std::string text = LastSystemErrorText();
  return text.empty() ? YString("No error description available.") : FromUTF8(text);
}

// Writes the text behind those already in the current block and returns a YString that points
// there. The length of block_ counts the places used, terminators included. After "abc" it is 4,
// so "de" starts at place 4, at byte offset 8 + 8 = 16, and leaves it at 7.
YString YStringPacker::Pack(std::u16string_view text) {
  if (text.empty()) return {};
  if (text.size() > kSmall) return YString::FromWide(text);
  auto used = static_cast<size_t>(block_.length_);
  if (block_.IsLiteral() || used + text.size() + 1 > kRoom) {
    // Dropping the reference first leaves the old block to its texts. It also makes block_ empty,
    // so Reserve allocates exactly 8 + 2 * 2044 = 4096 bytes.
    block_ = YString();
    block_.Reserve(kRoom);
    used = 0;
  }
  // Others share the block, but nobody looks behind the part that is used.
  char16_t* const characters = block_.Writable() + used;
  std::copy(text.begin(), text.end(), characters);
  characters[text.size()] = 0;
  // The copy adds a reference to the block. While the packer or another text holds one too,
  // HasRoom fails, so changing a packed text copies it and can't overwrite its neighbour.
  YString packed(block_);
  packed.data_ = characters;
  packed.length_ = static_cast<int32_t>(text.size());
  packed.offset_ += static_cast<uint32_t>(2 * used);
  block_.length_ = static_cast<int32_t>(used + text.size() + 1);
  return packed;
}
