#include <algorithm>
#include <vector>

#include "gui/draw/image_file.h"
#include "io/files/stream.h"
#include "text/exception.h"

namespace {
struct TgaHeader {
  uint8_t bytes[18];

  int16_t Number(int at) const { return static_cast<int16_t>(bytes[at] | bytes[at + 1] << 8); }
  int IdLength() const { return bytes[0]; }
  bool IsIndexed() const { return bytes[1] != 0; }
  bool IsPacked() const { return (bytes[2] & 8) != 0; }
  int PaletteLength() const { return Number(5); }
  int PaletteBits() const { return bytes[7]; }
  YPoint Size() const { return {Number(12), Number(14)}; }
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
      return {channel(0), channel(5), channel(10), static_cast<uint8_t>(value >> 15 << 7)};
    }
    default:
      return {bytes[0], bytes[0], bytes[0], 255};
  }
}

YBitmap::Palette ReadPalette(YStream& stream, const TgaHeader& header) {
  const int bits = header.PaletteBits();
  uint8_t bytes[256 * 4];
  stream.ReadExactly(bytes, header.PaletteLength() * bits / 8);
  YBitmap::Palette palette;
  for (int i = 0; i < header.PaletteLength(); ++i)
    palette[i] = ReadColor(bytes + i * bits / 8, bits);
  return palette;
}

/// Reads packets: several pixels, or one that is repeated. The last one may say more than there is
/// room for.
void Unpack(YStream& stream, int pixelBytes, std::vector<uint8_t>& data) {
  const auto step = static_cast<size_t>(pixelBytes);
  for (size_t at = 0; at < data.size();) {
    uint8_t packet;
    stream.ReadExactly(&packet, 1);
    const size_t size = std::min(((packet & 127u) + 1) * step, data.size() - at);
    const bool repeats = packet >= 128;
    stream.ReadExactly(&data[at], static_cast<int64_t>(repeats ? step : size));
    if (repeats) {
      for (size_t i = at + step; i < at + size; ++i) data[i] = data[i - step];
    }
    at += size;
  }
}
}  // namespace

void LoadTGA(YBitmap& bitmap, YStream& stream, bool native) {
  bitmap.Release();
  TgaHeader header;
  if (stream.Read(header.bytes, sizeof header.bytes) < static_cast<int64_t>(sizeof header.bytes)) {
    YThrowInvalidContents("No TGA header present.");
  }
  stream.Seek(header.IdLength(), YSeekCurrent);
  if (!header.IsValid()) YThrowInvalidContents("Invalid TGA header.");
  const YPoint size = header.Size();
  if (size.x < 1 || size.y < 1) return;
  CheckImageSize(size);

  YBitmap::Palette palette;
  if (header.IsIndexed()) palette = ReadPalette(stream, header);
  const int bits = header.PixelBits();
  const auto rowBytes = static_cast<size_t>(size.x * bits / 8);
  std::vector<uint8_t> data(rowBytes * static_cast<size_t>(size.y));
  if (header.IsPacked()) {
    Unpack(stream, bits / 8, data);
  } else {
    const int64_t read = stream.Read(data.data(), static_cast<int64_t>(data.size()));
    // A picture with a palette may end early; the rest keeps the first colour.
    if (!header.IsIndexed() && read < static_cast<int64_t>(data.size())) stream.ThrowReadFailure();
  }
  if (header.IsIndexed()) {
    bitmap.CreateIndexedSystemBitmap(size, palette);
  } else {
    bitmap.CreateSystemBitmap(size, native);
  }
  for (int32_t y = 0; y < size.y; ++y) {
    const uint8_t* source =
        data.data() + rowBytes * static_cast<size_t>(header.StartsAtTop() ? y : size.y - 1 - y);
    if (header.IsIndexed()) {
      std::copy_n(source, size.x, bitmap.Indices().begin() + static_cast<ptrdiff_t>(y) * size.x);
      continue;
    }
    for (YColor* pixel = bitmap.Row(y); pixel < bitmap.Row(y) + size.x; source += bits / 8) {
      *pixel++ = ReadColor(source, bits);
    }
  }
}
