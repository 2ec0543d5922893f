/*
 * Reads a TGA picture into a bitmap, either with a palette or with direct colours. `LoadTGA`
 * follows the order of the stream: header, identification field, palette, pixels. The pixels,
 * packed or not, are first collected in one buffer in the order of the file, and only then copied
 * row by row, since the file may start with the bottom row. The header has to pass `IsValid`
 * before the palette is read, because the buffer there has a fixed size.
 */
#include <algorithm>
#include <vector>

#include "gui/draw/image_file.h"
#include "io/files/stream.h"
#include "text/exception.h"

namespace {
struct TgaHeader {
  uint8_t bytes[18];

  // Low byte first. The cast makes values from 0x8000 negative, which the checks for palette
  // length and picture size then turn away.
  int16_t Number(int at) const { return static_cast<int16_t>(bytes[at] | bytes[at + 1] << 8); }
  int IdLength() const { return bytes[0]; }
  bool IsIndexed() const { return bytes[1] != 0; }
  bool IsPacked() const { return (bytes[2] & 8) != 0; }
  int PaletteLength() const { return Number(5); }
  int PaletteBits() const { return bytes[7]; }
  YPoint Size() const { return {Number(12), Number(14)}; }
  // Indices are taken as one byte each, whatever the header says about pixel depth.
  int PixelBits() const { return IsIndexed() ? 8 : bytes[16]; }
  bool IsValid() const {
    if (!IsIndexed()) return PixelBits() % 8 == 0 && PixelBits() >= 8 && PixelBits() <= 32;
    const bool hasColors = PaletteBits() == 24 || PaletteBits() == 32;
    return hasColors && PaletteLength() >= 0 && PaletteLength() <= 256;
  }
  bool StartsAtTop() const { return (bytes[17] & 32) != 0; }
};

/// The four kinds of colours that pixels and palettes consist of.
YColor ReadColor(const uint8_t* bytes, int bits) {
  switch (bits) {
    case 32:
      return {bytes[0], bytes[1], bytes[2], bytes[3]};
    case 24:
      return {bytes[0], bytes[1], bytes[2], 255};
    case 16: {
      const int value = bytes[0] | bytes[1] << 8;
      const auto channel = [&](int shift) {
        return static_cast<uint8_t>((value >> shift & 31) << 3);
      };
      // Five bits move to the top of a byte, so 31 becomes 248. The highest bit of the value
      // becomes an alpha of 128 or 0.
      return {channel(0), channel(5), channel(10), static_cast<uint8_t>(value >> 15 << 7)};
    }
    default:
      return {bytes[0], bytes[0], bytes[0], 255};
  }
}

YBitmap::Palette ReadPalette(YStream& stream, const TgaHeader& header) {
  const int bits = header.PaletteBits();
  // Enough for the most that `IsValid` lets through: 256 entries of 32 bits, which makes 1024
  // bytes.
  uint8_t bytes[256 * 4];
  stream.ReadExactly(bytes, header.PaletteLength() * bits / 8);
  YBitmap::Palette palette;
  for (int i = 0; i < header.PaletteLength(); ++i)
    palette[i] = ReadColor(bytes + i * bits / 8, bits);
  return palette;
}

/// Both append pixels in the order of the file, as far as `size` bytes. The memory grows with what
/// arrives, since a damaged header may ask for any size.

void ReadRows(YStream& stream, size_t rowBytes, bool mayEndEarly, size_t size,
              std::vector<uint8_t>& data) {
  const auto wanted = static_cast<int64_t>(rowBytes);
  while (data.size() < size) {
    data.resize(data.size() + rowBytes);
    if (stream.Read(&data[data.size() - rowBytes], wanted) == wanted) continue;
    if (!mayEndEarly) stream.ThrowReadFailure();
    // Fills what is missing with zeros, which are indices of the first palette entry, and thereby
    // ends the loop.
    data.resize(size);
  }
}

/// A packet holds several pixels, or one that is repeated. The last one may say more than there is
/// room for.
void ReadPackets(YStream& stream, size_t pixelBytes, size_t size, std::vector<uint8_t>& data) {
  while (data.size() < size) {
    uint8_t packet;
    stream.ReadExactly(&packet, 1);
    const size_t at = data.size();
    // The low seven bits hold the count less one: 131 stands for 3 + 1 = 4 pixels, or 12 bytes at
    // 24 bits. The limit is a whole number of pixels, so there is room for at least one here.
    data.resize(std::min(size, at + ((packet & 127u) + 1) * pixelBytes));
    const bool repeats = packet >= 128;
    stream.ReadExactly(&data[at], static_cast<int64_t>(repeats ? pixelBytes : data.size() - at));
    if (!repeats) continue;
    // Must run forwards: each byte is copied from one pixel before, which may itself have just
    // been written, and so the first pixel spreads through the packet.
    for (size_t i = at + pixelBytes; i < data.size(); ++i) data[i] = data[i - pixelBytes];
  }
}
}  // namespace

void LoadTGA(YBitmap& bitmap, YStream& stream, bool native) {
  bitmap.Release();
  TgaHeader header;
  if (stream.Read(header.bytes, sizeof header.bytes) < static_cast<int64_t>(sizeof header.bytes)) {
    YThrowInvalidContents("No TGA header present.");
  }
  stream.Seek(header.IdLength(), YSeekOrigin::Current);
  if (!header.IsValid()) YThrowInvalidContents("Invalid TGA header.");
  const YPoint size = header.Size();
  // An empty picture isn't an error; the bitmap stays as `Release` left it.
  if (size.x < 1 || size.y < 1) return;
  CheckImageSize(size);

  YBitmap::Palette palette;
  if (header.IsIndexed()) palette = ReadPalette(stream, header);
  const int bits = header.PixelBits();
  const auto rowBytes = static_cast<size_t>(size.x * bits / 8);
  const size_t dataSize = rowBytes * static_cast<size_t>(size.y);
  std::vector<uint8_t> data;
  // Reserves 1 MiB at most, so a header alone can't claim a huge block.
  data.reserve(std::min<size_t>(dataSize, 1 << 20));
  if (header.IsPacked()) {
    ReadPackets(stream, static_cast<size_t>(bits / 8), dataSize, data);
  } else {
    // A picture with a palette may end early; the rest keeps the first colour.
    ReadRows(stream, rowBytes, header.IsIndexed(), dataSize, data);
  }

  const auto rowOf = [&](int32_t y) {
    // In a picture of 10 rows stored from the bottom, y = 0 is found in row 9 of the buffer.
    return data.data() + rowBytes * static_cast<size_t>(header.StartsAtTop() ? y : size.y - 1 - y);
  };
  if (header.IsIndexed()) {
    bitmap.CreateIndexedSystemBitmap(size, palette);
    uint8_t* indices = bitmap.Indices().data();
    // `copy_n` returns the end of what it wrote, so the rows of indices follow one another without
    // gaps.
    for (int32_t y = 0; y < size.y; ++y) indices = std::copy_n(rowOf(y), size.x, indices);
    return;
  }
  bitmap.CreateSystemBitmap(size, native);
  for (int32_t y = 0; y < size.y; ++y) {
    const uint8_t* source = rowOf(y);
    YColor* const row = bitmap.Row(y);
    for (int32_t x = 0; x < size.x; ++x, source += bits / 8) row[x] = ReadColor(source, bits);
  }
}
