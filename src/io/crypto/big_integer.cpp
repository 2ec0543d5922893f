#include "io/crypto/big_integer.h"

#include <algorithm>
#include <bit>

#include "platform/random.h"
#include "text/exception.h"

namespace {
constexpr int kBits = 32;

const YBigInteger& One() {
  static const YBigInteger one(1, 1);
  return one;
}

/// Divides in place by one word and returns the remainder.
uint32_t ShortDivide(std::vector<uint32_t>& words, uint32_t divisor) {
  uint64_t rest = 0;
  for (size_t i = words.size(); i-- > 0;) {
    rest = rest << kBits | words[i];
    words[i] = static_cast<uint32_t>(rest / divisor);
    rest %= divisor;
  }
  return static_cast<uint32_t>(rest);
}

/// `words` times 2^shift, with one word more.
std::vector<uint32_t> ShiftedLeft(const std::vector<uint32_t>& words, size_t count, int shift) {
  std::vector<uint32_t> shifted(count + 1);
  uint64_t carried = 0;
  for (size_t i = 0; i < count; ++i) {
    carried |= static_cast<uint64_t>(words[i]) << shift;
    shifted[i] = static_cast<uint32_t>(carried);
    carried >>= kBits;
  }
  shifted[count] = static_cast<uint32_t>(carried);
  return shifted;
}

/// Takes `factor` times the divisor away from the words at `from`; returns whether too much went.
bool SubtractProduct(uint32_t* from, const std::vector<uint32_t>& divisor, size_t count,
                     uint64_t factor) {
  uint64_t carry = 0;
  int64_t borrow = 0;
  for (size_t i = 0; i <= count; ++i) {
    carry += i < count ? factor * divisor[i] : 0;
    const int64_t difference = int64_t{from[i]} - static_cast<uint32_t>(carry) + borrow;
    from[i] = static_cast<uint32_t>(difference);
    borrow = difference >> kBits;
    carry >>= kBits;
  }
  return borrow < 0;
}

void AddBack(uint32_t* to, const std::vector<uint32_t>& divisor, size_t count) {
  uint64_t carry = 0;
  for (size_t i = 0; i <= count; ++i) {
    carry += uint64_t{to[i]} + (i < count ? divisor[i] : 0);
    to[i] = static_cast<uint32_t>(carry);
    carry >>= kBits;
  }
}
}  // namespace

size_t YBigInteger::CountUsed() const {
  size_t count = words_.size();
  while (count > 0 && words_[count - 1] == 0) --count;
  return count;
}

std::strong_ordering operator<=>(const YBigInteger& a, const YBigInteger& b) {
  const size_t count = a.CountUsed();
  if (count != b.CountUsed()) return count <=> b.CountUsed();
  for (size_t i = count; i-- > 0;) {
    if (a.words_[i] != b.words_[i]) return a.words_[i] <=> b.words_[i];
  }
  return std::strong_ordering::equal;
}

YBigInteger operator+(const YBigInteger& a, const YBigInteger& b) {
  YBigInteger sum(std::max(a.words_.size(), b.words_.size()) + 1);
  uint64_t carry = 0;
  for (size_t i = 0; i < sum.words_.size(); ++i) {
    if (i < a.words_.size()) carry += a.words_[i];
    if (i < b.words_.size()) carry += b.words_[i];
    sum.words_[i] = static_cast<uint32_t>(carry);
    carry >>= kBits;
  }
  sum.Resize(sum.CountUsed());
  return sum;
}

YBigInteger operator-(const YBigInteger& a, const YBigInteger& b) {
  YBigInteger difference = a;
  const size_t count = b.CountUsed();
  int64_t borrow = 0;
  for (size_t i = 0; i < difference.words_.size(); ++i) {
    borrow += int64_t{difference.words_[i]} - (i < count ? b.words_[i] : 0);
    difference.words_[i] = static_cast<uint32_t>(borrow);
    borrow >>= kBits;
  }
  return difference;
}

YBigInteger operator*(const YBigInteger& a, const YBigInteger& b) {
  YBigInteger product(a.words_.size() + b.words_.size());
  for (size_t i = 0; i < a.words_.size(); ++i) {
    uint64_t carry = 0;
    for (size_t j = 0; j < b.words_.size(); ++j) {
      carry += uint64_t{a.words_[i]} * b.words_[j] + product.words_[i + j];
      product.words_[i + j] = static_cast<uint32_t>(carry);
      carry >>= kBits;
    }
    product.words_[i + b.words_.size()] = static_cast<uint32_t>(carry);
  }
  product.Resize(product.CountUsed());
  return product;
}

YBigInteger::Division YBigInteger::Divide(const YBigInteger& number, const YBigInteger& divisor) {
  const size_t count = divisor.CountUsed();
  if (count == 0) throw YException("Big integer object has not been initialized.");
  Division result = {number, YBigInteger(1)};
  if (count == 1) {
    result.remainder.words_[0] = ShortDivide(result.quotient.words_, divisor.words_[0]);
    return result;
  }
  if (number.words_.size() < count) return {YBigInteger(1), number};

  // Long division, one word of the quotient at a time. With the top bit of the divisor set, the two
  // highest words give an estimate that is right or at most two too large.
  const int shift = std::countl_zero(divisor.words_[count - 1]);
  const std::vector<uint32_t> by = ShiftedLeft(divisor.words_, count, shift);
  std::vector<uint32_t> rest = ShiftedLeft(number.words_, number.words_.size(), shift);
  result.quotient = YBigInteger(number.words_.size() - count + 1);
  for (size_t i = result.quotient.words_.size(); i-- > 0;) {
    uint32_t* const part = &rest[i];
    const uint64_t high = uint64_t{part[count]} << kBits | part[count - 1];
    uint64_t estimate = high / by[count - 1];
    uint64_t left = high % by[count - 1];
    while (estimate >> kBits || estimate * by[count - 2] > (left << kBits | part[count - 2])) {
      --estimate;
      left += by[count - 1];
      if (left >> kBits) break;
    }
    if (SubtractProduct(part, by, count, estimate)) {
      --estimate;
      AddBack(part, by, count);
    }
    result.quotient.words_[i] = static_cast<uint32_t>(estimate);
  }
  result.remainder = YBigInteger(count);
  for (size_t i = 0; i < count; ++i) {
    const uint64_t pair = uint64_t{rest[i + 1]} << kBits | rest[i];
    result.remainder.words_[i] = static_cast<uint32_t>(pair >> shift);
  }
  return result;
}

YBigInteger YBigInteger::ModPow(const YBigInteger& base, const YBigInteger& exponent,
                                const YBigInteger& modulus) {
  YBigInteger result = Divide(One(), modulus).remainder;
  for (size_t i = exponent.words_.size(); i-- > 0;) {
    for (int bit = kBits; bit-- > 0;) {
      result = Divide(result * result, modulus).remainder;
      if (exponent.words_[i] >> bit & 1) result = Divide(result * base, modulus).remainder;
    }
  }
  return result;
}

YBigInteger YBigInteger::ModInverse(const YBigInteger& number, const YBigInteger& modulus) {
  // Euclid's algorithm, which also tells how often `number` went into each remainder. The signs of
  // these counts alternate.
  YBigInteger rest = Divide(number, modulus).remainder;
  YBigInteger last = modulus;
  YBigInteger count = One();
  YBigInteger lastCount(1);
  bool isNegative = false;
  while (rest > One()) {
    Division division = Divide(last, rest);
    last = std::exchange(rest, std::move(division.remainder));
    lastCount = std::exchange(count, lastCount + division.quotient * count);
    isNegative = !isNegative;
  }
  count = Divide(count, modulus).remainder;
  return isNegative ? modulus - count : count;
}

bool YBigInteger::IsProbablePrime(int rounds) const {
  if (words_.empty() || (words_[0] & 1) == 0) return false;
  for (const uint32_t prime : {3,  5,  7,  11, 13, 17, 19, 23, 29, 31, 37,  41,  43, 47,
                               53, 59, 61, 67, 71, 73, 79, 83, 89, 97, 101, 103, 107}) {
    std::vector<uint32_t> quotient = words_;
    if (ShortDivide(quotient, prime) == 0) return false;
  }
  if (*this == One()) return false;

  const YBigInteger least = *this - One();
  YBigInteger odd = least;
  int halvings = 0;
  while ((odd.words_[0] & 1) == 0) {
    ShortDivide(odd.words_, 2);
    ++halvings;
  }
  for (int round = 0; round < rounds; ++round) {
    YBigInteger base(1);
    do {
      base.RandomFill();
      base = Divide(base, least).remainder;
    } while (base <= One());
    YBigInteger power = ModPow(base, odd, *this);
    if (power == One()) continue;
    for (int i = 1; power != least; ++i) {
      if (i >= halvings) return false;
      power = Divide(power * power, *this).remainder;
    }
  }
  return true;
}

void YBigInteger::RandomFill() {
  FillRandom(words_.data(), words_.size() * sizeof(uint32_t));
}

void YBigInteger::GeneratePrime(int rounds) {
  if (words_.empty()) throw YException("Big integer object has not been initialized.");
  const size_t count = words_.size();
  RandomFill();
  words_[0] |= 1;
  do {
    *this = *this + YBigInteger(1, 2);
    Resize(count);
    words_[count - 1] |= 0xC0000000;
  } while (!IsProbablePrime(rounds));
}

YString YBigInteger::ToHexText() const {
  YString text;
  for (size_t i = words_.size(); i-- > 0;) text += YString::FromUnsigned(words_[i], 16, 8, u'0');
  return text;
}
