/*
 * Checks reading alpha masks from memory, turning them into pictures and back, listing their
 * covered runs, and parsing colours from text. The mask files are strings built number by number,
 * which the tests then cut short or alter to bring about one error at a time.
 */
#include "gui/draw/alpha_mask.h"

#include <gtest/gtest.h>

#include "gui/draw/bitmap.h"
#include "gui/draw/color_text.h"
#include "support/printers.h"

namespace {
// The lowest byte comes first: 7 gives the bytes 7, 0, 0, 0.
std::string Number(uint32_t value) {
  std::string bytes;
  for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(value >> shift);
  return bytes;
}

/// A mask of 20 x 17 pixels: the left square counts from 0 up, the others are 7, 8 and 9.
std::string MaskFile(uint32_t width = 20, uint32_t height = 17) {
  // The header takes 20 bytes, so the state of the first square is at offset 20, its values at 24
  // to 279 and the terminator at 304.
  std::string file = Number(width) + Number(height) + std::string(12, '?') + Number(1);
  for (int i = 0; i < 256; ++i) file += static_cast<char>(i);
  for (const uint32_t value : {7, 8, 9}) file += Number(0) + Number(value);
  return file + "MASK";
}

TEST(AlphaMask, LoadsSquares) {
  YAlphaMask mask;
  const std::string file = MaskFile();
  mask.LoadFromMemory(file.data(), file.size());
  // Squares have 16 pixels a side, so 20 x 17 needs two by two, stored row by row.
  ASSERT_EQ(mask.Size(), (YPoint{20, 17}));
  EXPECT_EQ(mask.Row(3)[5], 3 * 16 + 5);
  EXPECT_EQ(mask.Row(3)[16], 7);
  EXPECT_EQ(mask.Row(16)[15], 8);
  EXPECT_EQ(mask.Row(16)[19], 9);
  EXPECT_FALSE(mask.Spans());

  YBitmap picture;
  mask.ToColoredBitmap(picture, {1, 2, 3, 127});
  // 53 * 127 / 255 is 26.4.
  EXPECT_EQ(picture.Row(3)[5], (YColor{1, 2, 3, 26}));
  YAlphaMask back;
  back.FromBitmap(picture);
  EXPECT_EQ(back.Row(3)[5], 26);
}

TEST(AlphaMask, RefusesDamagedFiles) {
  const auto load = [](const std::string& file) {
    return MessageOf([&] { YAlphaMask().LoadFromMemory(file.data(), file.size()); });
  };
  const std::string whole = MaskFile();
  // The cuts fall inside a number or a block: 285 keeps one byte of the 7, and 303 lacks the last
  // byte of the 9.
  for (const size_t size : {3u, 19u, 23u, 200u, 285u, 303u}) {
    EXPECT_EQ(load(whole.substr(0, size)), "Could not read required data from stream.") << size;
  }
  std::string damaged = whole;
  damaged[20] = 2;
  EXPECT_EQ(load(damaged), "Invalid file contents. Invalid sector state.");
  EXPECT_EQ(load(whole.substr(0, whole.size() - 4) + "MISK"),
            "Invalid file contents. No alpha mask terminator found.");
  // 100000 * 100000 is 10000000000, more than 32 bits hold.
  for (const uint32_t side : {600000u, 100000u, 0xFFFFFFFFu}) {
    EXPECT_EQ(load(MaskFile(side, side)), "Invalid file contents. Invalid alpha mask size.");
  }
  EXPECT_EQ(load(Number(0) + Number(5) + std::string(12, '\0') + "MASK"), "nothing thrown");
}

TEST(AlphaMask, ListsCoveredRuns) {
  YAlphaMask mask;
  mask.SetSize({5, 2});
  for (const int x : {0, 1, 4}) mask.Row(1)[x] = 9;
  mask.BuildSpans();
  ASSERT_EQ(mask.Spans()->size(), 2u);
  const auto& run = mask.Spans()->back();
  EXPECT_EQ(run.row, 1);
  EXPECT_EQ(run.first, 4);
  EXPECT_EQ(run.last, 4);
}

// The digits form one number, so "FF80" is 00FF80. Eight characters mean that the last two digits
// are alpha, even when reading stops early: "FF8000xy" is 00FF8000.
TEST(ColorText, ReadsColors) {
  const struct {
    YString text;
    YColor color;
  } cases[] = {
      {"FF8000", {0, 128, 255, 255}}, {"ff800080", {0, 128, 255, 128}},
      {"FF80", {128, 255, 0, 255}},   {"FF8000xy", {128, 255, 0, 0}},
      {"#FF8000", {0, 0, 0, 255}},    {"-1", {255, 255, 255, 255}},
      {"", {0, 0, 0, 255}},
  };
  for (const auto& sample : cases) EXPECT_EQ(ParseColorText(sample.text), sample.color);
}
}  // namespace
