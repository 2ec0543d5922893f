/*
 * Copies and fills rectangles of four-byte pixels, and treats one whose rows leave no gap as a
 * single long row, so that the vector routines run through it in one call. Both operations check
 * their arguments first, then let `Rows` say how many rows of what length there are, and use the
 * stride only to find where each begins.
 */
#include "gui/draw/pixel_copy.h"

#include "vector/map.h"
#include "vector/memory.h"

namespace vec {

namespace {

/// A rectangle whose rows follow each other without a gap is one long row.
struct Rows {
  int64_t pixels, count;

  Rows(ImageSize size, bool contiguous)
      : pixels(contiguous ? int64_t{size.width} * size.height : size.width),
        count(contiguous ? 1 : size.height) {}
};

// A height below 1 is an error, not an empty picture. An error already found is passed on.
VEC_INLINE VecStatus CheckSize(VecStatus status, ImageSize size) {
  return status == VecStatus::Ok && size.height < 1 ? VecStatus::BadLength : status;
}

}  // namespace

template <int L>
VecStatus Images<L>::ImageCopy4Channel(const void* src, int srcStride, void* dst, int dstStride,
                                       ImageSize size) {
  const VecStatus status = CheckSize(CheckArguments(size.width, src, dst), size);
  if (status != VecStatus::Ok) return status;
  const int64_t rowSize = int64_t{4} * size.width;
  // With a width of 3 and a height of 2, strides of 12 give one row of 6 pixels. A stride of 16,
  // or a negative one, keeps two rows of 3.
  const Rows rows(size, srcStride == rowSize && dstStride == rowSize);
  const char* from = static_cast<const char*>(src);
  char* to = static_cast<char*>(dst);
  for (int64_t y = 0; y < rows.count; ++y) {
    Bytes<L>::Copy(from + y * srcStride, to + y * dstStride, 4 * rows.pixels);
  }
  return VecStatus::Ok;
}

template <int L>
VecStatus Images<L>::ImageSet4Channel(const void* value, void* dst, int dstStride, ImageSize size) {
  const VecStatus status = CheckSize(CheckArguments(size.width, value, dst), size);
  if (status != VecStatus::Ok) return status;
  const Rows rows(size, dstStride == int64_t{4} * size.width);
  const int32_t pixel = Get(static_cast<const int32_t*>(value));
  for (int64_t y = 0; y < rows.count; ++y) {
    int32_t* row = reinterpret_cast<int32_t*>(static_cast<char*>(dst) + y * dstStride);
    Map<L>([=] { return pixel; }, row, rows.pixels);
  }
  return VecStatus::Ok;
}

}  // namespace vec

VECTOR_INSTANTIATE(Images);
