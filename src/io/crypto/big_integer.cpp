/*
 * Computes on word vectors by copying them into GMP numbers and back. Each operator wraps its
 * operands in a `Number` and takes a new YBigInteger out with `Get`, so no GMP memory outlives the
 * call. Results have as many words as their value needs, whatever the operands had; callers that
 * want a fixed length resize them.
 */
#include "io/crypto/big_integer.h"

#include <gmp.h>

#include <algorithm>

#include "platform/random.h"
#include "text/exception.h"

namespace {

/// A number while GMP computes with it.
class Number {
 public:
  Number() { mpz_init(value_); }
  explicit Number(const YBigInteger& number) : Number() {
    const auto& words = number.GetWords();
    mpz_import(value_, words.size(), kLowestFirst, sizeof(uint32_t), 0, 0, words.data());
  }
  ~Number() { mpz_clear(value_); }
  Number(const Number&) = delete;
  Number& operator=(const Number&) = delete;

  operator mpz_ptr() { return value_; }
  operator mpz_srcptr() const { return value_; }

  // Rounds the bits up to whole words: 33 bits give (33 + 31) / 32 = 2. GMP counts 0 as one bit
  // and exports nothing for it, so it comes out as one zero word. The sign is lost.
  YBigInteger Get() const {
    YBigInteger number((mpz_sizeinbase(value_, 2) + 31) / 32);
    mpz_export(&number[0], nullptr, kLowestFirst, sizeof(uint32_t), 0, 0, value_);
    return number;
  }

 private:
  static constexpr int kLowestFirst = -1;
  mpz_t value_;
};

/// GMP ends the process where somebody divides by 0.
void CheckDivisor(const Number& divisor) {
  // GMP keeps 0 in no limbs, so an empty number and one of zero words both end here.
  if (mpz_size(divisor) == 0) throw YException("Big integer object has not been initialized.");
}

}  // namespace

std::strong_ordering operator<=>(const YBigInteger& a, const YBigInteger& b) {
  return mpz_cmp(Number(a), Number(b)) <=> 0;
}

YBigInteger operator+(const YBigInteger& a, const YBigInteger& b) {
  Number sum;
  mpz_add(sum, Number(a), Number(b));
  return sum.Get();
}

YBigInteger operator-(const YBigInteger& a, const YBigInteger& b) {
  Number difference;
  mpz_sub(difference, Number(a), Number(b));
  return difference.Get();
}

YBigInteger operator*(const YBigInteger& a, const YBigInteger& b) {
  Number product;
  mpz_mul(product, Number(a), Number(b));
  return product.Get();
}

YBigInteger::Division YBigInteger::Divide(const YBigInteger& number, const YBigInteger& divisor) {
  const Number by(divisor);
  CheckDivisor(by);
  Number quotient, remainder;
  mpz_tdiv_qr(quotient, remainder, Number(number), by);
  return {quotient.Get(), remainder.Get()};
}

YBigInteger YBigInteger::ModPow(const YBigInteger& base, const YBigInteger& exponent,
                                const YBigInteger& modulus) {
  const Number by(modulus);
  CheckDivisor(by);
  Number power;
  mpz_powm(power, Number(base), Number(exponent), by);
  return power.Get();
}

YBigInteger YBigInteger::ModInverse(const YBigInteger& number, const YBigInteger& modulus) {
  const Number by(modulus);
  CheckDivisor(by);
  Number inverse;
  // `YBigInteger(1)` is one zero word, so this gives 0, not 1.
  return mpz_invert(inverse, Number(number), by) != 0 ? inverse.Get() : YBigInteger(1);
}

bool YBigInteger::IsProbablePrime(int rounds) const {
  const Number number(*this);
  return mpz_cmp_ui(static_cast<mpz_srcptr>(number), 107) > 0 &&
         mpz_probab_prime_p(number, rounds) != 0;
}

void YBigInteger::RandomFill() {
  FillRandom(words_.data(), words_.size() * sizeof(uint32_t));
}

void YBigInteger::GeneratePrime(int rounds) {
  if (words_.empty()) throw YException("Big integer object has not been initialized.");
  const size_t count = words_.size();
  RandomFill();
  words_[0] |= 1;
  // Walks up the odd numbers from a random start. A sum may lose or gain a word, so each round
  // restores the length and the top bits. Two such primes are each at least 3/4 of their range;
  // their product is at least 9/16 and fills its whole length.
  do {
    *this = *this + YBigInteger(1, 2);
    Resize(count);
    words_[count - 1] |= 0xC0000000;
  } while (!IsProbablePrime(rounds));
}

YString YBigInteger::ToHexText() const {
  YString text;
  // Highest word first: the words 1, 2 give 0000000200000001.
  for (size_t i = words_.size(); i-- > 0;) text += YString::FromUnsigned(words_[i], 16, 8, u'0');
  return text;
}
