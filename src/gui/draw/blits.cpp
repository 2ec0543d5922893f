#include "gui/draw/blits.h"

#include <algorithm>
#include <vector>

#include "gui/draw/pixel_lanes.h"

namespace {

/// What a pixel of the target shows of the source: one of its pixels, mixed with the next one by a
/// weight from 0 to 255.
struct Sample {
  int32_t pixel;
  int32_t weight;
};

/// One axis of the target: its first pixel that is drawn, and a sample for this one and the others.
struct Axis {
  int32_t first = 0;
  std::vector<Sample> samples;

  void Add(float place, int32_t size) {
    const int32_t pixel = std::clamp(static_cast<int32_t>(place), 0, std::max(size - 2, 0));
    const int32_t weight = static_cast<int32_t>((place - static_cast<float>(pixel)) * 255.0f);
    samples.push_back({pixel, std::clamp(weight, 0, size > 1 ? 255 : 0)});
  }
};

struct Span {
  int32_t first, last;
};

/// A number of pixels. Rectangles and scales far beyond any bitmap reach the limits.
int64_t Whole(float pixels) {
  return static_cast<int64_t>(std::clamp(pixels, -1e10f, 1e10f));
}

/// The first and the last pixel of the target fall on the first and the last one of the source.
/// Steps are counted from the first pixel that is drawn, in single precision.
Axis StretchAxis(Span target, Span clip, Span source, int32_t size) {
  Axis axis;
  if (target.first > target.last || source.first > source.last || source.first >= size) return axis;
  const auto distance = [](int64_t from, int64_t to) { return static_cast<float>(to - from); };
  float from = static_cast<float>(source.first);
  float to = static_cast<float>(source.last);
  const float step =
      target.first < target.last ? (to - from) / distance(target.first, target.last) : 0;
  const float perPixel = step > 0 ? 1 / step : 0;

  int64_t first = target.first;
  int64_t last = target.last;
  if (first < clip.first) {
    from += distance(first, clip.first) * step;
    first = clip.first;
  }
  if (from < 0) {
    first -= Whole(perPixel * from);
    from = 0;
  }
  if (last > clip.last) {
    to -= distance(clip.last, last) * step;
    last = clip.last;
  }
  if (to >= static_cast<float>(size)) {
    last = std::min(last, first + Whole((static_cast<float>(size - 1) - from) * perPixel));
  }
  if (first > last) return axis;
  axis.first = static_cast<int32_t>(first);
  axis.samples.reserve(static_cast<size_t>(last - first + 1));
  for (int64_t i = 0; i <= last - first; ++i) {
    axis.Add(static_cast<float>(i) * step + from, size);
  }
  return axis;
}

/// Repeats what of the source lies inside its bitmap, counted from the first pixel of the target.
Axis RepeatAxis(Span target, Span clip, Span source, int32_t size) {
  Axis axis;
  const int32_t from = std::max(source.first, 0);
  const int32_t to = std::min(source.last, size - 1);
  if (from > to) return axis;
  const int32_t count = to - from + 1;
  axis.first = std::max(target.first, clip.first);
  const int32_t last = std::min(target.last, clip.last);
  for (int64_t i = axis.first; i <= last; ++i) {
    axis.Add(static_cast<float>(from + (i - target.first) % count), size);
  }
  return axis;
}

Axis MakeAxis(YBlitAxis kind, Span target, Span clip, Span source, int32_t size) {
  return kind == YBlitAxis::Stretch ? StretchAxis(target, clip, source, size)
                                    : RepeatAxis(target, clip, source, size);
}

/// Mixes all bytes of `a` and `b`. The weights add up to 255 and the divisor is 256, so every mix
/// darkens a little.
void MixRows(const YColor* a, const YColor* b, int32_t weight, std::vector<YColor>& to) {
  const PixelLanes ofB = AllLanes(weight);
  const PixelLanes ofA = AllLanes(255 - weight);
  const size_t count = to.size();
  const auto mixFour = [&](const YColor* first, const YColor* second, YColor* mixed) {
    const FourPixels x = FourPixels::Load(first);
    const FourPixels y = FourPixels::Load(second);
    FourPixels{(x.first * ofA + y.first * ofB) >> 8, (x.second * ofA + y.second * ofB) >> 8}.Store(
        mixed);
  };
  size_t i = 0;
  for (; i + 4 <= count; i += 4) mixFour(a + i, b + i, &to[i]);
  if (i == count) return;
  YColor rest[3][4];
  std::copy(a + i, a + count, rest[0]);
  std::copy(b + i, b + count, rest[1]);
  mixFour(rest[0], rest[1], rest[2]);
  std::copy_n(rest[2], count - i, &to[i]);
}

/// Rows of the source, mixed horizontally. Several rows of the target may lie between the same two.
class SampledRows {
 public:
  SampledRows(const YBitmap& source, const std::vector<Sample>& columns)
      : source_(source), columns_(columns) {}

  const std::vector<YColor>& Get(int32_t y) {
    Row& row = rows_[y % 2];
    if (row.y != y) {
      row.y = y;
      row.pixels.resize(columns_.size());
      Fill(row.pixels.data(), source_.Row(y));
    }
    return row.pixels;
  }

 private:
  void Fill(YColor* to, const YColor* from) const {
    if (source_.Width() == 1) {
      std::fill_n(to, columns_.size(), *from);
      return;
    }
    for (const Sample& column : columns_) {
      const YColor* pair = from + column.pixel;
      const auto mix = [&](int32_t a, int32_t b) {
        return static_cast<uint8_t>((b * column.weight + a * (255 - column.weight)) >> 8);
      };
      *to++ = {mix(pair[0].blue, pair[1].blue), mix(pair[0].green, pair[1].green),
               mix(pair[0].red, pair[1].red), mix(pair[0].alpha, pair[1].alpha)};
    }
  }

  struct Row {
    int32_t y = -1;
    std::vector<YColor> pixels;
  };
  const YBitmap& source_;
  const std::vector<Sample>& columns_;
  Row rows_[2];
};

/// Unlike a stretched picture, a repeated one keeps its exact pixels.
void BlitPattern(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                 uint8_t alpha, const YPixelRule& rule) {
  const YRect tile = sourceRect & source.Bounds();
  const YRect visible = rect & target.GetClipRect();
  if (tile.IsEmpty() || visible.IsEmpty()) return;
  const auto phase = [](int64_t place, int64_t origin, int32_t size) {
    return static_cast<int32_t>((place - origin) % size);
  };
  for (int32_t y = visible.top; y <= visible.bottom; ++y) {
    const YColor* from = source.Row(tile.top + phase(y, rect.top, tile.Height()));
    YColor* to = target.Row(y);
    int32_t column = tile.left + phase(visible.left, rect.left, tile.Width());
    for (int32_t x = visible.left; x <= visible.right;) {
      const int32_t count = std::min(tile.right - column, visible.right - x) + 1;
      rule.blend(to + x, from + column, count, alpha);
      x += count;
      column = tile.left;
    }
  }
}

}  // namespace

bool ClipBlit(const YRect& clip, YPoint sourceSize, YRect& rect, YPoint& sourcePoint) {
  const auto clipAxis = [](Span range, int32_t size, int32_t& first, int32_t& last,
                           int32_t& source) {
    int64_t from = std::max(first, range.first);
    int64_t at = int64_t{source} + from - first;
    from -= std::min<int64_t>(at, 0);
    at = std::max<int64_t>(at, 0);
    const int64_t to = std::min({int64_t{last}, int64_t{range.last}, from + size - at - 1});
    if (to < from) return false;
    first = static_cast<int32_t>(from);
    last = static_cast<int32_t>(to);
    source = static_cast<int32_t>(at);
    return true;
  };
  return clipAxis({clip.left, clip.right}, sourceSize.x, rect.left, rect.right, sourcePoint.x) &&
         clipAxis({clip.top, clip.bottom}, sourceSize.y, rect.top, rect.bottom, sourcePoint.y);
}

void BlitBitmap(YBitmap& target, YRect rect, const YBitmap& source, YPoint sourcePoint,
                uint8_t alpha, const YPixelRule& rule) {
  if (!ClipBlit(target.GetClipRect(), source.Size(), rect, sourcePoint)) return;
  for (int32_t y = rect.top; y <= rect.bottom; ++y) {
    rule.blend(target.Row(y) + rect.left, source.Row(sourcePoint.y + y - rect.top) + sourcePoint.x,
               rect.Width(), alpha);
  }
}

void BlitPart(YBitmap& target, const YRect& rect, const YBitmap& source, const YRect& sourceRect,
              YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha, const YPixelRule& rule) {
  if (horizontal == YBlitAxis::Repeat && vertical == YBlitAxis::Repeat) {
    return BlitPattern(target, rect, source, sourceRect, alpha, rule);
  }
  const YRect& clip = target.GetClipRect();
  const Axis columns = MakeAxis(horizontal, {rect.left, rect.right}, {clip.left, clip.right},
                                {sourceRect.left, sourceRect.right}, source.Width());
  const Axis rows = MakeAxis(vertical, {rect.top, rect.bottom}, {clip.top, clip.bottom},
                             {sourceRect.top, sourceRect.bottom}, source.Height());
  if (columns.samples.empty() || rows.samples.empty()) return;

  SampledRows sampled(source, columns.samples);
  const int32_t width = static_cast<int32_t>(columns.samples.size());
  std::vector<YColor> mixed(columns.samples.size());
  YColor* to = target.Row(rows.first) + columns.first;
  for (const Sample& row : rows.samples) {
    const std::vector<YColor>& upper = sampled.Get(row.pixel);
    const std::vector<YColor>& lower = row.weight > 0 ? sampled.Get(row.pixel + 1) : upper;
    MixRows(upper.data(), lower.data(), row.weight, mixed);
    rule.blend(to, mixed.data(), width, alpha);
    to += target.Width();
  }
}
