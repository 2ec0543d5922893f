#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <string>
#include <string_view>
#include <utility>

#include "text/data_block.h"

class YStringList;

/// The one text type of the system, passed by value everywhere.
///
/// A text is either a view of a literal, which costs nothing and is never copied, or UTF-16 in a
/// block that copies share and that a change makes its own first. 8-bit characters are Latin-1;
/// text from outside comes in through `FromUTF8`.
///
/// Copies may live on different threads. One object must not be changed on one thread while another
/// reads it.
class YString {
 public:
  static constexpr int32_t kWhole = std::numeric_limits<int32_t>::max();

  constexpr YString() noexcept : data_(""), length_(0), offset_(kLiteral) {}
  YString(const YString& other) noexcept
      : data_(other.data_), length_(other.length_), offset_(other.offset_) {
    if (!IsLiteral()) GetBlock()->count.fetch_add(1, std::memory_order_relaxed);
  }
  YString(YString&& other) noexcept
      : data_(std::exchange(other.data_, "")),
        length_(std::exchange(other.length_, 0)),
        offset_(std::exchange(other.offset_, kLiteral)) {}
  /// A view of a literal in ASCII. The compiler refuses everything else: an array that could change
  /// or end before the text needs `FromCString`, and other letters need `FromUTF8`. Where a
  /// template stands between the literal and the text, say `YString("…")`.
  template <size_t N>
  consteval YString(const char (&text)[N])
      : data_(text), length_(CountASCII(text)), offset_(kLiteral) {}
  constexpr ~YString() {
    if (!IsLiteral()) Release();
  }

  /// The new reference comes first: the old one may be what keeps `other` alive.
  YString& operator=(const YString& other) noexcept { return *this = YString(other); }
  YString& operator=(YString&& other) noexcept {
    YString taken(std::move(other));
    std::swap(data_, taken.data_);
    std::swap(length_, taken.length_);
    std::swap(offset_, taken.offset_);
    return *this;
  }

  static YString CreateEmpty() noexcept { return {}; }
  /// A view of text that lives as long as the program.
  static YString FromLiteral(const char* text) noexcept {
    return {text, std::char_traits<char>::length(text)};
  }
  static YString FromLiteralOrEmpty(const char* text) noexcept;
  /// Copies; null gives the empty text.
  static YString FromCString(const char* text);
  static YString FromWideString(const char16_t* text);
  static YString FromWide(std::u16string_view text);
  static YString FromCharacter(char16_t character);
  /// Reads UTF-8 as the UTF-8 codec does: a broken sequence becomes U+0001, a byte-order mark goes.
  static YString FromUTF8(std::string_view text);

  int32_t Length() const noexcept { return length_; }
  bool IsEmpty() const noexcept { return length_ == 0; }
  constexpr bool IsLiteral() const noexcept { return offset_ == kLiteral; }
  /// The character at an index from 0 to the length, where the terminator stands.
  char16_t operator[](int32_t index) const noexcept {
    return IsLiteral() ? static_cast<unsigned char>(Narrow()[index]) : Wide()[index];
  }

  /// The UTF-16 units in place, until the text changes. A literal becomes a copy first.
  std::u16string_view MakeWide() {
    if (IsLiteral()) Reserve(length_ + 1);
    return {Wide(), static_cast<size_t>(length_)};
  }

  /// Calls `visitor` with a pointer to the characters, which are 8 or 16 bits wide and end in a 0:
  /// the quick way to walk over a text.
  template <class Visitor>
  decltype(auto) Visit(Visitor&& visitor) const {
    if (IsLiteral()) return visitor(static_cast<const unsigned char*>(data_));
    return visitor(Wide());
  }

  void SetEmpty() noexcept { *this = YString(); }

  /// Makes the text writable, with room for `size` characters including the terminator.
  void Reserve(int64_t size) {
    if (!HasRoom(size)) Reallocate(size);
  }

  YString& operator+=(const YString& other) { return Append(other); }
  YString& operator+=(char16_t character) {
    if (!HasRoom(length_ + 2)) return AppendWide({&character, 1});
    Writable()[length_] = character;
    Writable()[++length_] = 0;
    return *this;
  }
  YString& Append(const YString& other);
  YString& AppendCString(const char* text);
  YString& AppendNarrow(std::string_view text);
  YString& AppendWide(std::u16string_view text);
  void AppendNewLine() { *this += u'\n'; }
  friend YString operator+(const YString& left, const YString& right);
  friend YString operator+(YString&& left, const YString& right) {
    return std::move(left.Append(right));
  }
  void Insert(int32_t position, const YString& text);

  /// `count` characters from `start` on; what lies outside the text is left out.
  YString Mid(int32_t start, int32_t count = kWhole) const;
  void Remove(int32_t position, int32_t count);
  void TrimLeft();
  void Trim();
  YString ToUpper() const;
  YString ToLower() const;

  /// Exact search; returns the index or -1.
  int32_t FindChar(char16_t character, int32_t from = 0) const noexcept;
  int32_t ReverseFindChar(char16_t character, int32_t from = kWhole) const noexcept;
  /// Finds a text regardless of the case of A-Z; an empty pattern is never found.
  int32_t Find(const YString& pattern, int32_t start = 0) const;
  /// Both return the number of replacements.
  int32_t Replace(const YString& old, const YString& replacement);
  int32_t ReplaceChar(char16_t character, const YString& replacement);

  /// Appends the parts between separators; leading separators are skipped.
  void Split(char16_t separator, YStringList& parts) const;
  void SplitByText(const YString& separator, YStringList& parts) const;

  /// Character by character; see `CompareNoCase` for names.
  friend bool operator==(const YString& left, const YString& right) noexcept {
    if (left.length_ != right.length_) return false;
    if (left.IsLiteral() || right.IsLiteral()) return left.HasSameCharacters(right);
    return std::memcmp(left.data_, right.data_, 2 * static_cast<size_t>(left.length_)) == 0;
  }

  template <size_t N>
  friend bool operator==(const YString& text, const char (&characters)[N]) noexcept {
    return text == FromLiteral(characters);
  }

  /// Comparisons that ignore accents, and case where the name says so. They return the difference
  /// of the first two characters that differ, or 0. At most `count` characters are compared.
  static int32_t CompareNoAccents(const YString& a, const YString& b,
                                  int32_t count = kWhole) noexcept;
  static int32_t CompareNoCaseNoAccents(const YString& a, const YString& b,
                                        int32_t count = kWhole) noexcept;
  static int32_t CompareNoCase(const YString& a, int32_t startA, const YString& b, int32_t startB,
                               int32_t count = kWhole) noexcept;
  /// Whether two names are the same name.
  bool EqualsNoCase(const YString& other) const noexcept {
    return CompareNoCaseNoAccents(*this, other) == 0;
  }

  /// Same for texts that differ only in the case of A-Z.
  uint32_t GetHash() const noexcept;

  /// The low 8 bits of each character, accents removed first. A literal gives its own bytes.
  YDataBlock ToBytes(bool appendNul = false) const;
  YDataBlock FoldToASCII(bool appendNul = false) const;
  YDataBlock ToWideBytes(bool appendNul = false) const;
  YDataBlock ToUTF8(bool appendNul = false) const;
  std::string ToStdString() const;
  std::u16string ToStdWide() const;

  /// Numbers as text. The point is always a point, whatever locale a host has set. Fill characters
  /// come between the minus sign and the digits.
  static YString FromInteger(int64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
  static YString FromInt32(int32_t value, int radix = 10, int width = 0, char16_t fill = u' ') {
    return FromInteger(value, radix, width, fill);
  }
  static YString FromUnsigned(uint64_t value, int radix = 10, int width = 0, char16_t fill = u' ');
  static YString ToHex64(int64_t value) { return FromInteger(value, 16, 16, u'0'); }
  /// Below 10, `precision` counts decimals; from 10 on, significant digits.
  static YString FromDouble(double value, int precision);
  /// Reads digits as far as they go; `used` receives the number of characters read.
  int64_t ToInteger(int radix = 10, int32_t* used = nullptr) const noexcept;
  /// Reads the number at the start of the text, 0 when there is none.
  double ToDouble() const;

  /// What the operating system says about the calling thread's last error.
  static YString GetSystemErrorText();

 private:
  friend class YStringPacker;
  static constexpr uint32_t kLiteral = 1;

  /// Stands in front of the characters that texts share.
  struct Block {
    int32_t capacity;  // in bytes, this header included
    std::atomic<int32_t> count;
  };

  YString(const char* literal, size_t length) noexcept
      : data_(literal), length_(static_cast<int32_t>(length)), offset_(kLiteral) {}

  static consteval int32_t CountASCII(const char* text) {
    int32_t length = 0;
    for (; text[length] != 0; ++length) {
      if (text[length] < 0) throw "Letters beyond ASCII need YString::FromUTF8.";
    }
    return length;
  }

  const char* Narrow() const noexcept { return static_cast<const char*>(data_); }
  const char16_t* Wide() const noexcept { return static_cast<const char16_t*>(data_); }
  char16_t* Writable() noexcept { return const_cast<char16_t*>(Wide()); }
  Block* GetBlock() const noexcept {
    return reinterpret_cast<Block*>(const_cast<char*>(Narrow()) - offset_);
  }
  /// Whether nobody shares the block. Only a holder could change that, and this is the only one.
  bool IsUnique() const noexcept { return GetBlock()->count.load(std::memory_order_acquire) == 1; }
  /// Whether `size` characters can be written where the text stands.
  bool HasRoom(int64_t size) const noexcept {
    return !IsLiteral() && IsUnique() && offset_ + 2 * size <= GetBlock()->capacity;
  }
  void Reallocate(int64_t size);
  void Release() noexcept;
  /// Makes room for `count` characters at `position`, which the caller fills in.
  char16_t* OpenGap(int32_t position, int64_t count);
  void CopyCharacters(int32_t start, int32_t count, char16_t* target) const noexcept;
  template <class Search>
  int32_t ReplaceEach(int32_t length, const YString& replacement, Search find);
  bool HasSameCharacters(const YString& other) const noexcept;

  const void* data_;
  int32_t length_;
  uint32_t offset_;  // of the characters in their block; `kLiteral` when there is none
};

/// Builds a text character by character without touching the text for each of them.
class YStringBuilder {
 public:
  explicit YStringBuilder(YString& target) : target_(target) {}
  ~YStringBuilder() { Flush(); }
  YStringBuilder(const YStringBuilder&) = delete;
  YStringBuilder& operator=(const YStringBuilder&) = delete;

  void AppendChar(char16_t character) {
    stage_[count_++] = character;
    if (count_ == kStage) Flush();
  }
  void Flush() {
    // The stage counts as empty first: when memory runs out, the destructor must not try again.
    const auto count = static_cast<size_t>(std::exchange(count_, 0));
    if (count > 0) target_.AppendWide({stage_, count});
  }

 private:
  static constexpr int kStage = 255;
  YString& target_;
  char16_t stage_[kStage];
  int count_ = 0;
};

/// Makes small texts that share their blocks: a document holds them by the hundred thousand. A
/// block lives as long as one of its texts.
class YStringPacker {
 public:
  YString Pack(std::u16string_view text);

 private:
  static constexpr size_t kRoom = 2044;  // with the header and the way blocks grow, 4 KB
  static constexpr size_t kSmall = 64;
  YString block_;  // what is used of it
};
