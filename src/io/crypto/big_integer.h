#pragma once

#include <compare>
#include <cstdint>
#include <utility>
#include <vector>

#include "text/string.h"

/// A whole number from 0 on, of any size: the arithmetic behind RSA keys.
class YBigInteger {
 public:
  YBigInteger() = default;
  /// `count` zero words, or a small number in so many words.
  explicit YBigInteger(size_t count, uint32_t digit = 0) : words_(count) {
    if (count > 0) words_[0] = digit;
  }

  /// The words, lowest first. The highest ones may be 0.
  const std::vector<uint32_t>& GetWords() const { return words_; }
  uint32_t& operator[](size_t index) { return words_[index]; }
  /// Takes away high words or adds zeros.
  void Resize(size_t count) { words_.resize(count); }

  friend std::strong_ordering operator<=>(const YBigInteger& a, const YBigInteger& b);
  friend bool operator==(const YBigInteger& a, const YBigInteger& b) { return (a <=> b) == 0; }
  friend YBigInteger operator+(const YBigInteger& a, const YBigInteger& b);
  /// `b` must not be greater than `a`.
  friend YBigInteger operator-(const YBigInteger& a, const YBigInteger& b);
  friend YBigInteger operator*(const YBigInteger& a, const YBigInteger& b);

  struct Division;
  /// Throws when the divisor is 0.
  static Division Divide(const YBigInteger& number, const YBigInteger& divisor);
  static YBigInteger ModPow(const YBigInteger& base, const YBigInteger& exponent,
                            const YBigInteger& modulus);
  /// The number that gives 1 when it is multiplied by `number`, modulo `modulus`; 0 when there is
  /// none, since the two have a common factor.
  static YBigInteger ModInverse(const YBigInteger& number, const YBigInteger& modulus);

  /// The primes up to 107 count as none.
  bool IsProbablePrime(int rounds) const;
  void RandomFill();
  /// A random prime of as many words as this number has, with the two highest bits set.
  void GeneratePrime(int rounds);

  YString ToHexText() const;

 private:
  std::vector<uint32_t> words_;
};

struct YBigInteger::Division {
  YBigInteger quotient;
  YBigInteger remainder;
};
