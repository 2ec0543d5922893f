#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>

#include "text/run_length.h"
#include "text/string.h"

/// These take whole texts through a decoder or an encoder, which handle one byte or unit at a time.
/// Plain characters, the bulk of every document, pass by in runs.

/// Appends what `decoder` makes of the bytes. ASCII is taken as it is; line ends, zeros and other
/// characters go to `store`, which returns false at the end of what is wanted. Returns the number
/// of bytes used.
template <class Decoder, class Store>
size_t YDecodeBytes(std::span<const uint8_t> bytes, Decoder& decoder, YString& text, Store store) {
  size_t used = 0;
  bool goesOn = true;
  while (goesOn && used < bytes.size()) {
    if (decoder.TakesPlainBytes()) {
      const auto rest = bytes.subspan(used);
      const size_t plain = YRunLength(rest.data(), rest.size(), [](auto byte) {
        return (byte < 0x80) & (byte != 0) & (byte != '\n') & (byte != '\r');
      });
      text.AppendNarrow({reinterpret_cast<const char*>(rest.data()), plain});
      used += plain;
      if (used == bytes.size()) break;
    }
    decoder.Put(bytes[used++], [&](char16_t unit) { goesOn = store(unit) && goesOn; });
  }
  return used;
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
        const auto rest = static_cast<size_t>(std::min(text.Length() - i, kPiece - count));
        const size_t plain = YRunLength(units + i, rest, [](auto unit) { return unit < 0x80; });
        std::copy_n(units + i, plain, piece + count);
        i += static_cast<int32_t>(plain);
        count += static_cast<int32_t>(plain);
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
