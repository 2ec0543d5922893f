#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

#include "core/string.h"

/// Take whole texts through a decoder or an encoder, which handle one byte or unit at a time. Plain
/// characters, the bulk of every document, pass by at the speed of memory.

/// How many bytes from the start on are printable ASCII or tabs.
inline size_t YCountPlainBytes(std::span<const uint8_t> bytes) noexcept {
  constexpr uint64_t kOnes = 0x0101010101010101;
  size_t count = 0;
  for (; count + 8 <= bytes.size(); count += 8) {
    uint64_t word;
    std::memcpy(&word, &bytes[count], 8);
    // The top bit of a byte stays clear in both terms only from 0x20 to 0x7F.
    if ((word | (word - kOnes * 0x20)) & (kOnes * 0x80)) break;
  }
  const auto isPlain = [](uint8_t byte) { return (byte >= ' ' && byte < 0x80) || byte == '\t'; };
  while (count < bytes.size() && isPlain(bytes[count])) ++count;
  return count;
}

/// Appends what `decoder` makes of the bytes. Plain characters are taken as they are; the others go
/// to `store`, which returns false at the end of what is wanted. Returns the number of bytes used.
template <class Decoder, class Store>
size_t YDecodeBytes(std::span<const uint8_t> bytes, Decoder& decoder, YString& text, Store store) {
  size_t used = 0;
  bool goesOn = true;
  while (goesOn && used < bytes.size()) {
    if (decoder.TakesPlainBytes()) {
      const auto rest = bytes.subspan(used);
      const size_t plain = YCountPlainBytes(rest);
      text.AppendNarrow({reinterpret_cast<const char*>(rest.data()), plain});
      used += plain;
      if (used == bytes.size()) break;
    }
    decoder.Put(bytes[used++], [&](char16_t unit) { goesOn = store(unit) && goesOn; });
  }
  return used;
}

/// Stores the ASCII characters that `units` starts with as bytes; returns their number.
template <class Unit>
int32_t YNarrowPlainUnits(const Unit* units, int32_t length, uint8_t* bytes) noexcept {
  constexpr int32_t kBlock = 16;
  int32_t count = 0;
  for (; count + kBlock <= length; count += kBlock) {
    uint32_t all = 0;
    for (int32_t i = 0; i < kBlock; ++i) all |= units[count + i];
    if (all >= 0x80) break;
    for (int32_t i = 0; i < kBlock; ++i) bytes[count + i] = static_cast<uint8_t>(units[count + i]);
  }
  for (; count < length && units[count] < 0x80; ++count) {
    bytes[count] = static_cast<uint8_t>(units[count]);
  }
  return count;
}

/// Hands the bytes that `encoder` makes of a text to `sink`, piece by piece.
template <class Encoder, class Sink>
void YEncodeText(const YString& text, Encoder encoder, Sink sink) {
  constexpr int32_t kPiece = 512;
  constexpr int32_t kLongest = 4;  // bytes that one unit can give
  uint8_t piece[kPiece + kLongest];
  int32_t count = 0;
  text.Visit([&](const auto* units) {
    for (int32_t i = 0; i < text.Length();) {
      if (encoder.GivesPlainBytes()) {
        const int32_t rest = std::min(text.Length() - i, kPiece - count);
        const int32_t plain = YNarrowPlainUnits(units + i, rest, piece + count);
        i += plain;
        count += plain;
      }
      if (i < text.Length() && count < kPiece) {
        encoder.Put(units[i++], [&](uint8_t byte) { piece[count++] = byte; });
      }
      if (count >= kPiece) {
        sink(std::span<const uint8_t>(piece, static_cast<size_t>(count)));
        count = 0;
      }
    }
  });
  if (count > 0) sink(std::span<const uint8_t>(piece, static_cast<size_t>(count)));
}
