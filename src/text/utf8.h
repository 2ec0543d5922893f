#pragma once

#include <cstdint>

/// Turns bytes into UTF-16 units, one byte at a time, so that a sequence may span two reads.
///
/// A broken sequence gives U+0001, and the byte that broke it is read again as the start of
/// something new: it may be the quote that ends an attribute. A byte-order mark is dropped wherever
/// it stands.
class YUtf8Decoder {
 public:
  /// Whether the next ASCII byte stands for itself.
  bool TakesPlainBytes() const { return pending_ == 0; }
  template <class Sink>
  void Put(uint8_t byte, Sink&& sink) {
    if (pending_ > 0) {
      if ((byte & 0xC0) == 0x80) {
        value_ = value_ << 6 | (byte & 0x3F);
        if (--pending_ == 0) Emit(sink);
        return;
      }
      pending_ = 0;
      sink(u'\1');
    }
    if (byte < 0x80) {
      sink(static_cast<char16_t>(byte));
    } else if ((byte & 0xE0) == 0xC0) {
      Start(1, byte & 0x1F);
    } else if ((byte & 0xF0) == 0xE0) {
      Start(2, byte & 0x0F);
    } else if ((byte & 0xF8) == 0xF0) {
      Start(3, byte & 0x07);
    }
  }

 private:
  void Start(int pending, uint32_t value) {
    pending_ = pending;
    value_ = value;
  }
  template <class Sink>
  void Emit(Sink& sink) {
    if (value_ == 0xFEFF) return;
    if (value_ <= 0xFFFF) {
      sink(static_cast<char16_t>(value_));
      return;
    }
    sink(static_cast<char16_t>(((value_ - 0x10000) >> 10) + 0xD800));
    sink(static_cast<char16_t>(((value_ - 0x10000) & 0x3FF) + 0xDC00));
  }

  int pending_ = 0;
  uint32_t value_ = 0;
};

/// Turns UTF-16 units into bytes. A lone low surrogate is left out; a high surrogate without its
/// partner is left out together with the unit that follows. U+10FE01 to U+10FEFF stand for single
/// raw bytes.
class YUtf8Encoder {
 public:
  /// Whether the next ASCII character stands for itself.
  bool GivesPlainBytes() const { return high_ == 0; }
  template <class Sink>
  void Put(char16_t unit, Sink&& sink) {
    const bool isLow = unit >= 0xDC00 && unit <= 0xDFFF;
    if (high_) {
      const uint32_t high = high_;
      high_ = 0;
      if (isLow) Emit((high - 0xD800) * 0x400 + (unit - 0xDC00u) + 0x10000, sink);
    } else if (unit >= 0xD800 && unit <= 0xDBFF) {
      high_ = unit;
    } else if (!isLow) {
      Emit(unit, sink);
    }
  }

 private:
  template <class Sink>
  static void Emit(uint32_t code, Sink& sink) {
    const auto tail = [&](int shift) { sink(static_cast<uint8_t>(0x80 | (code >> shift & 0x3F))); };
    if (code < 0x80 || (code >= 0x10FE01 && code <= 0x10FEFF)) {
      sink(static_cast<uint8_t>(code));
    } else if (code < 0x800) {
      sink(static_cast<uint8_t>(0xC0 | code >> 6));
      tail(0);
    } else if (code < 0x10000) {
      sink(static_cast<uint8_t>(0xE0 | code >> 12));
      tail(6);
      tail(0);
    } else {
      sink(static_cast<uint8_t>(0xF0 | code >> 18));
      tail(12);
      tail(6);
      tail(0);
    }
  }

  char16_t high_ = 0;
};
