#include "core/string.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <utility>
#include <vector>

#include "core/exception.h"
#include "core/folding.h"
#include "core/string_list.h"
#include "core/utf8.h"
#include "platform/system_error.h"

namespace {
template <class Map>
YString Mapped(const YString& text, Map map) {
  YString result;
  YStringBuilder builder(result);
  for (int32_t i = 0; i < text.Length(); ++i) builder.AppendChar(map(text[i]));
  builder.Flush();
  return result;
}

template <bool NoCase>
int32_t Compare(const YString& a, int32_t startA, const YString& b, int32_t startB, int32_t count) {
  // Both texts end in a 0, which stops the walk at the shorter one.
  startA = std::clamp(startA, 0, a.Length());
  startB = std::clamp(startB, 0, b.Length());
  for (int32_t i = 0; i < count; ++i) {
    char16_t left = YFoldAccent(a[startA + i]);
    char16_t right = YFoldAccent(b[startB + i]);
    if (NoCase) {
      left = YLowerCase(left);
      right = YLowerCase(right);
    }
    if (left != right) return left - right;
    if (left == 0) return 0;
  }
  return 0;
}
}  // namespace

YString::YString(const YString& other) noexcept
    : data_(other.data_), length_(other.length_), flags_(other.flags_) {
  if (!IsLiteral()) GetBlock()->count.fetch_add(1, std::memory_order_relaxed);
}

YString::YString(YString&& other) noexcept
    : data_(std::exchange(other.data_, "")),
      length_(std::exchange(other.length_, 0)),
      flags_(std::exchange(other.flags_, kLiteral)) {}

YString& YString::operator=(const YString& other) noexcept {
  // The new reference comes first: the old one may be what keeps `other` alive.
  YString copy(other);
  return *this = std::move(copy);
}

YString& YString::operator=(YString&& other) noexcept {
  std::swap(data_, other.data_);
  std::swap(length_, other.length_);
  std::swap(flags_, other.flags_);
  return *this;
}

void YString::Release() noexcept {
  if (IsLiteral()) return;
  Block* block = GetBlock();
  if (block->count.fetch_sub(1, std::memory_order_acq_rel) == 1) std::free(block);
}

YString::Block* YString::Allocate(Block* old, int64_t size) {
  const uint64_t capacity = std::bit_ceil(sizeof(Block) + 2 * static_cast<uint64_t>(size));
  if (size < 0 || capacity > static_cast<uint64_t>(kWhole)) throw YException("Out of memory.");
  if (old && old->capacity >= static_cast<int64_t>(capacity)) return old;
  void* memory = std::realloc(old, capacity);
  if (!memory) throw YException("Out of memory.");
  auto* block = static_cast<Block*>(memory);
  if (!old) new (block) Block{0, 1};
  block->capacity = static_cast<int32_t>(capacity);
  return block;
}

void YString::CopyCharacters(int32_t start, int32_t count, char16_t* target) const noexcept {
  if (IsLiteral()) {
    std::transform(Narrow() + start, Narrow() + start + count, target,
                   [](char c) { return static_cast<unsigned char>(c); });
  } else {
    std::memcpy(target, Wide() + start, 2 * static_cast<size_t>(count));
  }
}

void YString::Reserve(int32_t size) {
  const bool unique = !IsLiteral() && GetBlock()->count.load(std::memory_order_acquire) == 1;
  if (unique) {
    data_ = Allocate(GetBlock(), size) + 1;
    return;
  }
  Block* block = Allocate(nullptr, size);
  auto* characters = reinterpret_cast<char16_t*>(block + 1);
  const int32_t kept = std::clamp(length_, 0, size - 1);
  CopyCharacters(0, kept, characters);
  characters[kept] = 0;
  Release();
  data_ = characters;
  length_ = kept;
  flags_ = 0;
}

YString YString::FromLiteral(const char* text) noexcept {
  YString result;
  result.data_ = text;
  result.length_ = static_cast<int32_t>(std::strlen(text));
  return result;
}

YString YString::FromLiteralOrEmpty(const char* text) noexcept {
  return text ? FromLiteral(text) : YString();
}

YString YString::FromCString(const char* text) {
  return text ? Mapped(FromLiteral(text), std::identity()) : YString();
}

YString YString::FromWideString(const char16_t* text) {
  return text ? FromWide(std::u16string_view(text)) : YString();
}

YString YString::FromWide(std::u16string_view text) {
  YString result;
  result.AppendWide(text);
  return result;
}

YString YString::FromWideBuffer(const YDataBlock& units) {
  std::u16string text(units.Size() / 2, 0);
  if (!text.empty()) std::memcpy(text.data(), units.Data(), 2 * text.size());
  return FromWideString(text.c_str());
}

YString YString::FromCharacter(char16_t character) {
  return FromWideString(std::u16string(1, character).c_str());
}

YString YString::FromUTF8(std::string_view text) {
  YString result;
  YStringBuilder builder(result);
  YUtf8Decoder decoder;
  for (const char byte : text) {
    decoder.Put(static_cast<uint8_t>(byte), [&](char16_t unit) { builder.AppendChar(unit); });
  }
  builder.Flush();
  return result;
}

YString& YString::operator+=(char16_t character) {
  return AppendWide({&character, 1});
}

YString& YString::Append(const YString& other) {
  if (other.IsEmpty()) return *this;
  const YString held(other);  // `other` may be this text, whose block moves
  const int32_t length = length_;
  if (length > kWhole - held.length_ - 1) throw YException("Out of memory.");
  Reserve(length + held.length_ + 1);
  held.CopyCharacters(0, held.length_, Writable() + length);
  length_ = length + held.length_;
  Writable()[length_] = 0;
  return *this;
}

YString& YString::AppendCString(const char* text) {
  return Append(FromLiteralOrEmpty(text));
}

YString& YString::AppendWide(std::u16string_view text) {
  const int32_t length = length_;
  if (text.size() >= static_cast<size_t>(kWhole - length)) throw YException("Out of memory.");
  Reserve(length + static_cast<int32_t>(text.size()) + 1);
  std::memcpy(Writable() + length, text.data(), 2 * text.size());
  length_ = length + static_cast<int32_t>(text.size());
  Writable()[length_] = 0;
  return *this;
}

void YString::Insert(int32_t position, const YString& text) {
  if (text.IsEmpty()) return;
  const YString held(text);
  const int32_t place = std::clamp(position, 0, length_);
  const int32_t length = length_;
  if (length > kWhole - held.length_ - 1) throw YException("Out of memory.");
  Reserve(length + held.length_ + 1);
  char16_t* gap = Writable() + place;
  std::memmove(gap + held.length_, gap, 2 * static_cast<size_t>(length - place));
  held.CopyCharacters(0, held.length_, gap);
  length_ = length + held.length_;
  Writable()[length_] = 0;
}

YString YString::Mid(int32_t start, int32_t count) const {
  if (start < 0) return {};
  count = std::min(count, length_ - std::min(start, length_));
  if (count <= 0) return {};
  if (count == length_) return *this;
  YString result;
  result.Reserve(count + 1);
  CopyCharacters(start, count, result.Writable());
  result.length_ = count;
  result.Writable()[count] = 0;
  return result;
}

void YString::Remove(int32_t position, int32_t count) {
  if (position < 0 || position >= length_) return;
  count = std::min(count, length_ - position);
  if (count <= 0) return;
  Reserve(length_ + 1);
  char16_t* gap = Writable() + position;
  std::memmove(gap, gap + count, 2 * static_cast<size_t>(length_ - position - count + 1));
  length_ -= count;
}

void YString::TrimLeft() {
  Reserve(length_ + 1);
  int32_t blanks = 0;
  while (blanks < length_ && Wide()[blanks] <= u' ') ++blanks;
  Remove(0, blanks);
}

void YString::Trim() {
  TrimLeft();
  while (length_ > 0 && Wide()[length_ - 1] <= u' ') --length_;
  Writable()[length_] = 0;
}

YString YString::ToUpper() const {
  return Mapped(*this, YUpperCase);
}
YString YString::ToLower() const {
  return Mapped(*this, YLowerCase);
}

int32_t YString::FindChar(char16_t character, int32_t from) const noexcept {
  for (int32_t i = std::max(from, 0); i < length_; ++i) {
    if ((*this)[i] == character) return i;
  }
  return -1;
}

int32_t YString::ReverseFindChar(char16_t character, int32_t from) const noexcept {
  for (int32_t i = std::min(from, length_ - 1); i >= 0; --i) {
    if ((*this)[i] == character) return i;
  }
  return -1;
}

int32_t YString::Find(const YString& pattern, int32_t start) const {
  if (pattern.IsEmpty()) return -1;
  for (int32_t i = std::max(start, 0); i <= length_ - pattern.length_; ++i) {
    int32_t matched = 0;
    while (matched < pattern.length_ &&
           YLowerCase((*this)[i + matched]) == YLowerCase(pattern[matched]))
      ++matched;
    if (matched == pattern.length_) return i;
  }
  return -1;
}

int32_t YString::Replace(const YString& old, const YString& replacement) {
  const YString wanted(old);
  const YString inserted(replacement);
  int32_t replaced = 0;
  for (int32_t i = Find(wanted); i >= 0; i = Find(wanted, i + inserted.length_)) {
    Remove(i, wanted.length_);
    Insert(i, inserted);
    ++replaced;
  }
  return replaced;
}

int32_t YString::ReplaceChar(char16_t character, const YString& replacement) {
  const YString inserted(replacement);
  int32_t replaced = 0;
  for (int32_t i = FindChar(character); i >= 0; i = FindChar(character, i + inserted.length_)) {
    Remove(i, 1);
    Insert(i, inserted);
    ++replaced;
  }
  return replaced;
}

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

bool operator==(const YString& left, const YString& right) noexcept {
  if (left.length_ != right.length_) return false;
  if (left.data_ == right.data_) return true;
  if (left.IsLiteral() == right.IsLiteral()) {
    const size_t width = left.IsLiteral() ? 1 : 2;
    return std::memcmp(left.data_, right.data_, width * static_cast<size_t>(left.length_)) == 0;
  }
  for (int32_t i = 0; i < left.length_; ++i) {
    if (left[i] != right[i]) return false;
  }
  return true;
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
    const auto character = static_cast<int32_t>(static_cast<int8_t>(YLowerCase((*this)[i])));
    hash ^= static_cast<uint32_t>(character) << (i % 32);
  }
  return hash;
}

YDataBlock YString::ToBytes(bool appendNul) const {
  if (!IsLiteral()) return FoldToASCII(appendNul);
  return YDataBlock::Borrow(Narrow(), static_cast<size_t>(length_) + appendNul);
}

YDataBlock YString::FoldToASCII(bool appendNul) const {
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
    std::memcpy(&bytes[2 * static_cast<size_t>(i)], &unit, 2);
  }
  return YDataBlock(std::move(bytes));
}

YDataBlock YString::ToUTF8(bool appendNul) const {
  std::vector<uint8_t> bytes;
  bytes.reserve(static_cast<size_t>(length_) + appendNul);
  YUtf8Encoder encoder;
  for (int32_t i = 0; i < length_; ++i) {
    encoder.Put((*this)[i], [&](uint8_t byte) { bytes.push_back(byte); });
  }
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
