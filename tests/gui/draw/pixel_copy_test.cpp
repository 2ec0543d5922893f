/*
 * Runs the copy and fill routines for images of four channels at every level of the vector code
 * and compares whole buffers, so that a byte written beside the rectangle shows up as well. The
 * expected buffers come from a plain loop over the pixels. A second test covers the status codes
 * for bad arguments.
 */
#include "gui/draw/pixel_copy.h"

#include <cstdlib>
#include <numeric>

#include "vector/levels.h"

// Picks the variant of a routine for the current level, so a variable called level has to be in
// scope.
#define AT(name) name.levels[level]

namespace {

constexpr uint8_t kColour[] = {1, 2, 3, 4};

/// Copies and fills a rectangle within larger images, and holds every byte of these against what a
/// plain loop over the pixels gives.
void CheckRectangle(ImageSize size, int stride, int offset) {
  SCOPED_TRACE(testing::Message() << size.width << " x " << size.height << ", stride " << stride);
  const int bytes = std::abs(stride) * size.height;
  // With a negative stride the first row lies last in memory: 5 rows of -140 bytes take 700 bytes
  // and start at 560.
  const int start = stride < 0 ? bytes + stride : 0;
  std::vector<uint8_t> source(bytes), background(bytes, 99);
  std::iota(source.begin(), source.end(), 0);
  auto copied = background, filled = background;
  for (int y = 0; y < size.height; ++y) {
    for (int i = 0; i < 4 * size.width; ++i) {
      copied[start + y * stride + i] = source[start + y * stride + i];
      filled[start + y * stride + i] = kColour[i % 4];
    }
  }
  AtEveryLevel([&](int level) {
    PlacedArray<uint8_t> copy(background, offset), fill(background, offset);
    ASSERT_EQ(AT(ImageCopy4Channel)(&source[start], stride, copy.data() + start, stride, size),
              VecStatus::Ok);
    EXPECT_EQ(copy.values(), copied);
    ASSERT_EQ(AT(ImageSet4Channel)(kColour, fill.data() + start, stride, size), VecStatus::Ok);
    EXPECT_EQ(fill.values(), filled);
  });
}

TEST(Images, CopyAndFillExactlyTheRectangle) {
  for (int offset : {0, 1, 2, 3}) {
    CheckRectangle({1, 1}, 4, offset);
    CheckRectangle({7, 3}, 28, offset);
    // Rows of 28 bytes with a stride of 41 leave 13 bytes between them, which must keep their 99.
    CheckRectangle({7, 3}, 41, offset);
    CheckRectangle({33, 5}, -140, offset);
    CheckRectangle({100, 20}, 400, offset);
  }
}

TEST(Images, RefuseEmptyRectangles) {
  AtEveryLevel([&](int level) {
    uint8_t pixel[4] = {9, 9, 9, 9};
    // The null pointer is reported ahead of the empty size.
    EXPECT_EQ(AT(ImageSet4Channel)(nullptr, pixel, 4, {0, 0}), VecStatus::NullPointer);
    EXPECT_EQ(AT(ImageSet4Channel)(kColour, pixel, 4, {1, -1}), VecStatus::BadLength);
    EXPECT_EQ(AT(ImageCopy4Channel)(kColour, 4, pixel, 4, {0, 1}), VecStatus::BadLength);
    EXPECT_EQ(AT(ImageCopy4Channel)(kColour, 4, nullptr, 4, {1, 1}), VecStatus::NullPointer);
    EXPECT_THAT(pixel, testing::Each(9));
  });
}

}  // namespace
