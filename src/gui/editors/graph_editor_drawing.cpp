/*
 * Paints the graph editor from back to front: labels and grid of the three sides, the axis lines,
 * the graphs, then a hint and the zoom rectangle. A side with a renderer gets its labels and lines
 * from there; otherwise they are spread evenly over the plot. Graphs may set a hint while they
 * draw, and it takes the place of the values at the pointer.
 */
#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/draw/text_layout.h"
#include "gui/editors/graph_editor.h"
#include "gui/window/content.h"
#include "values/unit_values.h"

namespace {
/// What the drawing of labels and lines takes of the shape colour, of 256.
constexpr int32_t kLabelShare = 150;
constexpr int32_t kMajorGridShare = 120;
constexpr int32_t kMinorGridShare = 50;

/// Around the text of a hint, and from the pointer to the hint.
constexpr YPoint kHintBorder = {5, 3};
constexpr int32_t kHintDistance = 20;
}  // namespace

YString YGraphEditor::Side::Format(double value) const {
  return text ? text(value) : YValuePercents::FormatFraction(value);
}

void YGraphEditor::SetHint(const YString& text, YColor color) {
  hint_ = text;
  hintColor_ = color;
}

void YGraphEditor::PaintContent(YDrawer& drawer) {
  if (plot_.IsEmpty()) return;
  const int32_t gap = drawer.ScaleX(4);
  // Sides with a renderer enter the values of their grid lines here again; left and right share
  // the vertical list.
  for (std::vector<double>& places : grid_) places.clear();
  DrawSide(drawer, bottom, {plot_.left, plot_.bottom + 1, plot_.right, clientRect.bottom});
  DrawSide(drawer, left, {clientRect.left, plot_.top, plot_.left - gap, plot_.bottom});
  DrawSide(drawer, right, {plot_.right + gap, plot_.top, clientRect.right, plot_.bottom});
  DrawAxisLines(drawer);

  hint_ = {};
  DrawGraphs(drawer);
  if (!hint_.IsEmpty()) {
    // The pointer may be outside the plot during a drag; `DrawHint` brings the box back inside.
    DrawHint(drawer, ToLocal(GetCursorPosition()), hint_, hintColor_);
  } else if (const auto pointer = GetPointerInPlot(); pointer && showsPointerValue) {
    DrawHint(drawer, *pointer, GetPointerText(*pointer), drawer.GetStdColor(YStdColor::Shape));
  }
  if (drag_ == Drag::Rectangle) DrawZoomRectangle(drawer);
}

void YGraphEditor::DrawAxisLines(YDrawer& drawer) const {
  if (!showsAxisLines) return;
  const YColor color = drawer.GetStdColor(YStdColor::Shape).Weakened(kLabelShare);
  const auto draw = [&](const YRect& line) {
    drawer.FillRectangle(line, color, YColorOp::AlphaBlend);
  };
  if (bottom.labels) draw({plot_.left, plot_.bottom, plot_.right, plot_.bottom});
  if (left.labels || right.labels) {
    // `bottom.labels` counts as 1 here: the upright line ends above the bottom one, so their
    // shared corner isn't blended twice.
    draw({plot_.left, plot_.top, plot_.left, plot_.bottom - bottom.labels});
  }
}

void YGraphEditor::DrawGraphs(YDrawer& drawer) {
  for (const bool last : {false, true}) {
    // Backwards, so that within each round the first graph lies on top. It is also the first to be
    // offered input.
    for (size_t i = graphs_.size(); i-- > 0;) {
      YGraph& graph = *graphs_[i];
      if (graph.visible && !graph.drawnAbove && graph.drawnLast == last) graph.Draw(*this, drawer);
    }
  }
}

// ---- Labels and grid

void YGraphEditor::DrawSide(YDrawer& drawer, const Side& side, const YRect& area) {
  // Sides are told apart by address, so the argument has to be the member itself and not a copy.
  const YAxis axis = &side == &bottom ? YHorizontal : YVertical;
  const uint8_t align = &side == &left ? YTextRight : YTextLeft;
  const YColor shape = drawer.GetStdColor(YStdColor::Shape);
  const auto drawLabel = [&](const YRect& rect, const YString& text, uint8_t layout) {
    if (!side.labels) return;
    drawer.AlignedTextOut(drawer.GetStdFont(YStdFont::Small), rect, text, layout | YTextSingleLine,
                          shape.Weakened(kLabelShare), YColorOp::AlphaBlend);
  };
  const auto drawLine = [&](int32_t pixel, bool major) {
    YRect line = plot_;
    // Shrinks the plot to a single column or row, depending on the axis. The right side draws no
    // lines, as the left one covers the same rows.
    Start(axis, line) = End(axis, line) = pixel;
    // The outermost ones would lie on the lines of the axes.
    if (&side == &right || pixel <= Start(axis, plot_) || pixel >= End(axis, plot_)) return;
    drawer.FillRectangle(line, shape.Inverted().Weakened(major ? kMajorGridShare : kMinorGridShare),
                         YColorOp::AlphaBlend);
  };
  const Span& visible = visible_[axis];

  // Closer than this, the labels of a scale lie too far apart.
  if (side.renderer && visible.to - visible.from > 0.1) {
    const auto layout = side.renderer->Arrange(drawer, area, axis, visible.from, visible.to);
    std::vector<double>& places = grid_[axis];
    const YAxisRenderer::PlacedLabel* previous = nullptr;
    for (const YAxisRenderer::PlacedLabel& label : layout.labels) {
      const YDrawerClipGuard clip(drawer, area);
      drawLabel(label.rect, label.label->text, align | YTextVerticalCenter);
    }
    for (const YAxisRenderer::PlacedLabel& label : layout.labels) {
      drawLine(label.pixel, true);
      places.push_back(label.label->value);
      // Lines between two labels, for renderers that have no grid of their own. Labels at 100 and
      // 140 with 4 subdivisions give 110, 120 and 130. Before the first label there is nothing to
      // divide.
      for (int32_t i = 1; previous && !side.renderer->hasGrid && i < side.subdivisions; ++i) {
        const double from = previous->label->value;
        drawLine(previous->pixel + (label.pixel - previous->pixel) * i / side.subdivisions, false);
        places.push_back(from + (label.label->value - from) * i / side.subdivisions);
      }
      previous = &label;
    }
    for (const YAxisRenderer::GridLine& line : layout.gridLines) {
      drawLine(line.pixel, false);
      places.push_back(line.value);
    }
    return;
  }

  const int32_t length = Length(axis, plot_);
  const auto pixelAt = [&](int32_t i, int32_t count) {
    // Multiplying first spreads the rounding: 100 pixels in 3 parts give 33, 66 and 100. The
    // product is 64 bits wide so that it can't overflow.
    const auto way = static_cast<int32_t>(int64_t{i} * length / count);
    return axis == YVertical ? plot_.bottom - way : plot_.left + way;
  };
  const auto scale = [&](int32_t distance, YAxis along) {
    // At least 1, because the distances serve as divisors.
    return std::max(1, along == YVertical ? drawer.ScaleY(distance) : drawer.ScaleX(distance));
  };
  const int32_t distance = scale(side.labelDistance, axis);

  // 300 pixels at a distance of 80 make 3 parts, with labels at 0, 100, 200 and 300. A short plot
  // still gets its two ends.
  const int32_t count = std::max(1, length / distance);
  const double range = side.maximum - side.minimum;
  for (int32_t i = 0; side.labels && i <= count; ++i) {
    const double place = visible.from + (visible.to - visible.from) * i / count;
    YRect rect = area;
    uint8_t layout;
    if (axis == YHorizontal) {
      // The outermost labels are aligned inwards so that they don't leave the area; those between
      // are centred on their place.
      layout = YTextVerticalCenter | (i == 0 ? YTextLeft : i == count ? YTextRight : YTextCenter);
    } else {
      layout = align | (i == 0 ? YTextBottom : i == count ? 0 : YTextVerticalCenter);
    }
    if (i > 0 && i < count) {
      Start(axis, rect) = pixelAt(i, count) - distance;
      End(axis, rect) = pixelAt(i, count) + distance;
    }
    drawLabel(rect, side.Format(side.minimum + range * place), layout);
  }

  // Where labels have much room, the grid is made as fine as that of the other axis.
  const Side& other = &side == &bottom ? left : bottom;
  // With distances of 80 here and 30 on the other axis, each part is cut in 2.
  const int32_t finer = std::max(1, distance / scale(other.labelDistance, !axis));
  // Dividing first keeps the number of lines a multiple of the number of parts, so the labels fall
  // on grid lines. A plot shorter than one distance gives 0 and no lines.
  const int32_t lines = length / distance * finer * side.subdivisions;
  for (int32_t i = 1; i < lines; ++i) drawLine(pixelAt(i, lines), i % side.subdivisions == 0);
}

// ---- Hints

std::optional<YPoint> YGraphEditor::GetPointerInPlot() const {
  const YPoint pointer = ToLocal(GetCursorPosition());
  return mouseInside && plot_.Contains(pointer) ? std::optional(pointer) : std::nullopt;
}

YString YGraphEditor::GetPointerText(YPoint pointer) const {
  return bottom.Format(GetMapping(YHorizontal, bottom.minimum, bottom.maximum).ToValue(pointer.x)) +
         "\n" + left.Format(GetMapping(YVertical, left.minimum, left.maximum).ToValue(pointer.y));
}

void YGraphEditor::DrawHint(YDrawer& drawer, YPoint pointer, const YString& text,
                            YColor color) const {
  YFont& hintFont = drawer.GetStdFont(kControlFont);
  const YPoint size = YMeasureText(hintFont, text) + kHintBorder + kHintBorder;
  // Beside the pointer, and within the plot wherever that is.
  YPoint place = {std::max(plot_.left, pointer.x) + kHintDistance, pointer.y - size.y / 2};
  if (place.x + size.x > plot_.right) {
    // Too little room on the right moves the box to the left. With a plot up to 300, a width of 60
    // and the pointer at 250, 270 becomes 170.
    place.x = std::min(plot_.right, pointer.x) - kHintDistance - size.x;
  }
  // The upper limit is applied last, so a hint taller than the plot shows its beginning.
  place.y = std::max(std::min(place.y, plot_.bottom - size.y), plot_.top + 1);

  // An alpha of 0 stands for no colour given.
  if (color.alpha == 0) color = drawer.GetStdColor(YStdColor::Shape).Inverted();
  // The ground is the opposite of the text's brightness: white text gives 0 and black text 254.
  // The weights add up to 65535, so the result fits into a byte.
  const auto grey = static_cast<uint8_t>(
      (19595 * (255 - color.red) + 38469 * (255 - color.green) + 7471 * (255 - color.blue)) >> 16);
  const YColor ground = {grey, grey, grey, color.alpha};
  const YRect box = YRect::At(place, size);
  drawer.Rectangle(box, ground, YColorOp::AlphaBlend);
  // Whatever lies below, the text has to be readable.
  const YRect inner = {box.left + 1, box.top + 1, box.right - 1, box.bottom - 1};
  drawer.FillRectangle(inner, ground.Weakened(200), YColorOp::AlphaBlend);
  const YPoint start = box.TopLeft() + kHintBorder;
  drawer.AlignedTextOut(hintFont, {start.x, start.y, box.right, box.bottom}, text, YTextLeft, color,
                        YColorOp::AlphaBlend);
}
