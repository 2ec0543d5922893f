/*
 * Draws the visible part of a sound into a bitmap and copies that bitmap on each paint. `Draw`
 * renders anew only when the bitmap's size differs from the plot, so releasing the bitmap is how a
 * new buffer or a new mapping asks for a fresh picture. `Render` gets one extent of sample values
 * for each pixel column from `Columns`, converts it to the chosen scale, and inks the rows between
 * its ends, channel over channel.
 */
#include "gui/graphs/audio_image_graph.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/audiofile/sample_buffer.h"
#include "gui/draw/bitmap_drawer.h"
#include "gui/draw/bitmap_filters.h"
#include "gui/graphs/graph_editor.h"
#include "vector/statistics.h"

namespace {

constexpr uint8_t kAlpha = 240;
constexpr float kSmoothing = 0.2f;

/// The lowest and the highest value in a column of the picture.
struct Extent {
  double low;
  double high;
};

// Decibels are mapped so that full amplitude gives 1 and the bottom of the range gives 0. An
// amplitude of 0.001 is −60 dB, which gives 0.33 for a range of 90 and 0.5 for 120. The floor of
// 1e-10 keeps the logarithm finite for silence, which then ends up at 0.
double ToScale(double value, YAudioImageGraph::Scale scale) {
  const double amplitude = std::abs(value);
  const auto decibels = [&](double range) {
    return std::max(0.0, 20 * std::log10(std::max(amplitude, 1e-10)) / range + 1);
  };
  switch (scale) {
    case YAudioImageGraph::Waveform:
      return value;
    case YAudioImageGraph::Amplitude:
      return amplitude;
    case YAudioImageGraph::Power:
      return amplitude * amplitude;
    case YAudioImageGraph::Decibels90:
      return decibels(90);
    case YAudioImageGraph::Decibels120:
      return decibels(120);
  }
  return value;
}

Extent ToScale(Extent extent, YAudioImageGraph::Scale scale) {
  const double low = ToScale(extent.low, scale), high = ToScale(extent.high, scale);
  // The other scales drop the sign, so a column that crosses zero must reach down to 0: {−0.5,
  // 0.25} becomes {0, 0.5} as amplitude. Without a crossing, negative values merely swap their
  // order, which the last line puts right.
  if (scale != YAudioImageGraph::Waveform && extent.low < 0 && extent.high > 0) {
    return {0, std::max(low, high)};
  }
  return {std::min(low, high), std::max(low, high)};
}

/// Goes through the visible samples of a channel, column by column. Neighbouring columns touch, so
/// that steep waves have no gaps.
class Columns {
 public:
  Columns(const float* samples, int32_t count, int32_t columns)
      : samples_(samples), count_(count), columns_(columns) {}

  // Call it once for each column, from the first on: it advances the column, and blocks rely on
  // the one before.
  Extent Next() {
    const int32_t column = column_++;
    return count_ > columns_ ? FromBlock(column) : FromLine(column);
  }

 private:
  /// More samples than columns: the extremes of each block.
  Extent FromBlock(int32_t column) {
    // The product is formed in 64 bits, as a long sound times the column would overflow 32. Ten
    // samples on four columns start at 0, 2, 5 and 7, so the blocks leave out no sample and none
    // is empty.
    const auto startOf = [&](int64_t i) { return static_cast<int32_t>(i * count_ / columns_); };
    const int32_t start = startOf(column);
    float low = 0, high = 0;
    sMinMax(samples_ + start, startOf(column + 1) - start, &low, &high);
    Extent extent = {std::clamp(low, -1.0f, 1.0f), std::clamp(high, -1.0f, 1.0f)};
    // The extent is remembered as it was before widening, else one tall column would spread to
    // those after it. After {0.5, 0.8}, a block of {−0.2, 0.1} is drawn as {−0.2, 0.5} and so
    // touches its neighbour.
    const Extent own = extent;
    if (column > 0) {
      extent.low = std::min(extent.low, previous_.high);
      extent.high = std::max(extent.high, previous_.low);
    }
    previous_ = own;
    return extent;
  }

  /// More columns than samples: lines from sample to sample.
  Extent FromLine(int32_t column) const {
    const double step = (count_ - 1.0) / columns_;
    const double from = column * step, to = from + step;
    const double first = At(from), last = At(to);
    Extent extent = {std::min(first, last), std::max(first, last)};
    // A step is shorter than one sample, so at most one sample lies inside the column. It may be a
    // peak higher than both ends: with four samples on four columns, column 1 runs from 0.75 to
    // 1.5 and has to include sample 1.
    if (const double corner = std::floor(to); corner > from) {
      extent = {std::min(extent.low, At(corner)), std::max(extent.high, At(corner))};
    }
    return extent;
  }
  double At(double place) const {
    // Both indices stop at the last sample, so the end of the line, or a sound of a single sample,
    // reads nothing beyond it.
    const int32_t before = std::min(static_cast<int32_t>(place), count_ - 1);
    const int32_t after = std::min(before + 1, count_ - 1);
    return std::lerp(samples_[before], samples_[after], place - before);
  }

  const float* const samples_;
  const int32_t count_;
  const int32_t columns_;
  int32_t column_ = 0;
  Extent previous_ = {};
};

/// Colours of several channels darken each other, as inks do.
void AddInk(YColor& pixel, YColor ink) {
  // Adding 1 makes white neutral: 256 * above >> 8 is `above` again.
  const auto mix = [](uint8_t below, uint8_t above) {
    return static_cast<uint8_t>((below + 1) * above >> 8);
  };
  pixel = {mix(pixel.blue, ink.blue), mix(pixel.green, ink.green), mix(pixel.red, ink.red), kAlpha};
}

}  // namespace

void YAudioImageGraph::SetBuffer(const YAudioSampleBuffer* buffer, YBitmap* picture) {
  buffer_ = buffer;
  ownPicture_.Release();
  picture_ = picture ? picture : &ownPicture_;
  picture_->Release();
}

void YAudioImageGraph::Draw(YGraphEditor& editor, YDrawer& drawer) {
  if (!buffer_ || buffer_->Length() < 1) return;
  const YRect& plot = editor.GetPlot();
  if (picture_->Size() != plot.Size()) Render(editor, drawer);
  drawer.BitBlt(plot, *picture_, {}, alpha, YColorOp::AlphaBlend);
}

void YAudioImageGraph::Render(const YGraphEditor& editor, YDrawer& drawer) {
  YBitmap& picture = *picture_;
  picture.Release();
  YDrawerToYBitmap::CreateBitmap(picture, editor.GetPlot().Size());
  // White, because inks multiply what is there, and transparent, because only inked pixels get
  // `kAlpha`.
  std::fill_n(picture.Pixels(), picture.Width() * picture.Height(), YColor{255, 255, 255, 0});

  const YGraphEditor::Span& time = editor.GetVisible(upright ? YVertical : YHorizontal);
  const int32_t length = buffer_->Length();
  const auto sampleAt = [&](double place) {
    return std::clamp(static_cast<int32_t>(length * place), 0, length - 1);
  };
  const int32_t first = sampleAt(time.from);
  const int32_t count = sampleAt(time.to) - first + 1;

  const int32_t columns = upright ? picture.Height() : picture.Width();
  const int32_t height = upright ? picture.Width() : picture.Height();
  YGraphEditor::Span range = editor.GetVisible(upright ? YHorizontal : YVertical);
  // The editor's axis runs from 0 to 1, while a waveform needs −1 to 1, so 0.5 becomes the zero
  // line.
  if (scale == Waveform) range = {2 * range.from - 1, 2 * range.to - 1};
  const auto rows = YAxisMapping::Between(range.to, range.from, 0, height);
  const auto rowOf = [&](double value) {
    // One row of excess on either side is kept, so an extent wholly outside the view yields an
    // empty loop below instead of a line at the edge.
    return static_cast<int32_t>(std::clamp(rows.ToPixel(value), -1.0, height + 0.0));
  };

  for (int32_t channel = 0; channel < buffer_->ChannelCount(); ++channel) {
    const YColor ink = buffer_->ChannelCount() == 1
                           ? YColor{}
                           : drawer.GetStdColor(channel % 2 ? YStdColor::Red : YStdColor::Blue);
    Columns extents(buffer_->Channel(channel) + first, count, columns);
    for (int32_t column = 0; column < columns; ++column) {
      const Extent shown = ToScale(extents.Next(), scale);
      const int32_t end = std::min(rowOf(shown.low), height - 1);
      for (int32_t row = std::max(rowOf(shown.high), 0); row <= end; ++row) {
        AddInk(upright ? picture.Row(columns - 1 - column)[row] : picture.Row(row)[column], ink);
      }
    }
  }
  SmoothBitmap(picture, kSmoothing);
}
