#pragma once

#include <cstdint>

/// Which characters an edit field takes. Typed values hand out the filter that fits their kind.
class YCharFilter {
 public:
  /// 1 letters, 2 digits and '-', 4 '.', 8 hexadecimal letters, 16 anything; AlphaFilter's space
  /// and '-' come with 7.
  enum Kind : uint8_t {
    LettersKind = 1,
    IntegerKind = 2,
    AlphaStrictKind = 3,
    FloatKind = 6,
    AlphaKind = 7,
    IntegerHexaKind = 10,
    AllKind = 23,
  };

  bool Accepts(char16_t character) const noexcept { return accepts_(character); }
  Kind GetKind() const noexcept { return kind_; }

  static const YCharFilter& All() noexcept;
  static const YCharFilter& Letters() noexcept;
  static const YCharFilter& AlphaStrict() noexcept;
  static const YCharFilter& Alpha() noexcept;
  static const YCharFilter& Integer() noexcept;
  static const YCharFilter& Float() noexcept;
  /// A number with a unit or in words: "2 kHz", "50% left", "center".
  static const YCharFilter& Quantity() noexcept;
  static const YCharFilter& IntegerHexa() noexcept;

 private:
  using Test = bool (*)(char16_t);
  constexpr YCharFilter(Kind kind, Test accepts) : accepts_(accepts), kind_(kind) {}

  Test accepts_;
  Kind kind_;
};
