#pragma once

#include <vector>

#include "gui/draw/bitmap_drawer.h"

/// What a shape covers. Drawn by `Copy` in an opaque colour, each pixel keeps its coverage as
/// alpha; what the shape doesn't touch is -1.
class Coverage {
 public:
  template <class Draw>
  Coverage(YPoint size, Draw&& draw) : bitmap_(size) {
    for (int32_t y = 0; y < size.y; ++y) std::fill_n(bitmap_.Row(y), size.x, YColor{1, 0, 0, 0});
    YDrawerToYBitmap drawer(bitmap_);
    draw(static_cast<YDrawer&>(drawer), YColor{0, 0, 0, 255}, YColorOp::Copy);
  }

  int At(int32_t x, int32_t y) const {
    const YColor pixel = bitmap_.Row(y)[x];
    return pixel.blue == 1 ? -1 : pixel.alpha;
  }
  /// Of one row, from the first touched pixel to the last one.
  std::vector<int> Row(int32_t y) const {
    std::vector<int> row;
    for (int32_t x = 0; x < bitmap_.Width(); ++x) row.push_back(At(x, y));
    while (!row.empty() && row.back() < 0) row.pop_back();
    row.erase(row.begin(), std::find_if(row.begin(), row.end(), [](int c) { return c >= 0; }));
    return row;
  }
  int Count() const {
    int count = 0;
    for (int32_t y = 0; y < bitmap_.Height(); ++y) {
      for (int32_t x = 0; x < bitmap_.Width(); ++x) count += At(x, y) >= 0;
    }
    return count;
  }

 private:
  YBitmap bitmap_;
};
