/*
 * Holds one byte of coverage per pixel, row after row, and fills it from a stream or from a
 * bitmap's alpha. Both ways go through SetSize, which clears the coverage and drops the spans.
 * BuildSpans therefore has to run after the pixels are in place, and again after they change.
 */
#include "gui/draw/alpha_mask.h"

#include <algorithm>
#include <cstring>

#include "gui/draw/bitmap.h"
#include "io/files/memory_stream.h"
#include "text/exception.h"

namespace {
constexpr int32_t kSector = 16;
constexpr int32_t kLargestSide = 32767 * kSector;
constexpr int64_t kLargestArea = 1 << 28;

uint32_t ReadNumber(YStream& stream) {
  uint8_t bytes[4];
  stream.ReadExactly(bytes, sizeof bytes);
  // The lowest byte comes first: 1, 2, 0, 0 gives 513. The last one is cast before the shift, as
  // it could reach the sign bit of an int.
  return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | static_cast<uint32_t>(bytes[3]) << 24;
}
}  // namespace

void YAlphaMask::SetSize(YPoint size) {
  // One side below 1 makes the whole mask empty. A size that is too large throws before any member
  // changes.
  if (size.x < 1 || size.y < 1) size = {};
  if (size.x > kLargestSide || size.y > kLargestSide ||
      static_cast<int64_t>(size.x) * size.y > kLargestArea) {
    YThrowInvalidContents("Invalid alpha mask size.");
  }
  coverage_.assign(static_cast<size_t>(size.x) * static_cast<size_t>(size.y), 0);
  spans_.reset();
  size_ = size;
}

void YAlphaMask::BuildSpans() {
  std::vector<Run> spans;
  for (int32_t y = 0; y < size_.y; ++y) {
    const uint8_t* const row = Row(y);
    for (int32_t x = 0; x < size_.x; ++x) {
      if (row[x] == 0) continue;
      const int32_t first = x;
      while (x + 1 < size_.x && row[x + 1] != 0) ++x;
      // Both ends are inclusive and a run never crosses rows: coverage 0, 5, 9, 0, 7 gives the
      // runs 1 to 2 and 4 to 4.
      spans.push_back({y, first, x});
    }
  }
  spans_ = std::move(spans);
}

// The file holds squares of 16 pixels from the top left on, the last ones reaching over the edge.
// One that has the same coverage everywhere is a single number. What else the header says about the
// squares follows from the size.
void YAlphaMask::Load(YStream& stream) {
  const uint32_t width = ReadNumber(stream);
  const uint32_t height = ReadNumber(stream);
  uint8_t rest[12];
  stream.ReadExactly(rest, sizeof rest);
  // Limited before the conversion to signed numbers: 4000000000 would turn negative and pass as an
  // empty mask, but as kLargestSide + 1 it is rejected.
  SetSize({static_cast<int32_t>(std::min<uint32_t>(width, kLargestSide + 1)),
           static_cast<int32_t>(std::min<uint32_t>(height, kLargestSide + 1))});

  for (int32_t top = 0; top < size_.y; top += kSector) {
    for (int32_t left = 0; left < size_.x; left += kSector) {
      uint8_t pixels[kSector][kSector];
      switch (ReadNumber(stream)) {
        case 0:
          std::memset(pixels, static_cast<int>(ReadNumber(stream) & 0xFF), sizeof pixels);
          break;
        case 1:
          stream.ReadExactly(pixels, sizeof pixels);
          break;
        default:
          YThrowInvalidContents("Invalid sector state.");
      }
      // At a width of 20 the second square starts at 16 and only 4 of its columns are copied,
      // though all 16 were read.
      const int32_t columns = std::min(kSector, size_.x - left);
      const int32_t rows = std::min(kSector, size_.y - top);
      for (int32_t y = 0; y < rows; ++y) std::copy_n(pixels[y], columns, Row(top + y) + left);
    }
  }
  char end[4];
  stream.ReadExactly(end, sizeof end);
  if (std::memcmp(end, "MASK", sizeof end) != 0) {
    YThrowInvalidContents("No alpha mask terminator found.");
  }
}

void YAlphaMask::LoadFromMemory(const void* data, size_t size) {
  // The data is borrowed, so it must stay valid until Load returns.
  YMemoryStream stream(YDataBlock::Borrow(data, size));
  Load(stream);
}

void YAlphaMask::FromBitmap(const YBitmap& bitmap) {
  SetSize(bitmap.Size());
  const YColor* const pixels = bitmap.Pixels();
  // Reads as many pixels as the mask has, in one go, which relies on rows that follow each other
  // without gaps.
  std::transform(pixels, pixels + coverage_.size(), coverage_.begin(),
                 [](YColor pixel) { return pixel.alpha; });
}

void YAlphaMask::ToColoredBitmap(YBitmap& target, YColor color) const {
  target.CreateSystemBitmap(size_, true);
  std::transform(coverage_.begin(), coverage_.end(), target.Pixels(),
                 [&](uint8_t coverage) { return color.Weakened(coverage); });
}
