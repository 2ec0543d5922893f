/*
 * Paints the editor from back to front: labels and grid of the three sides, axis lines, graphs,
 * then a hint and the zoom rectangle. A SidePainter lives for one side and one paint; it places
 * labels by a scale if there is one and the view isn't zoomed in far, and evenly otherwise. Scales
 * also leave their grid places in `grid_`, which SnapToGrid uses until the next paint. Graphs may
 * set a hint while they draw, so the hint can only be shown after them.
 */
#include <algorithm>
#include <cmath>

#include "gui/draw/drawer.h"
#include "gui/draw/text_layout.h"
#include "gui/graphs/graph_editor.h"
#include "gui/window/content.h"
#include "values/unit_values.h"

namespace {
/// What the drawing of labels and lines takes of the shape colour, of 256.
constexpr int32_t kLabelShare = 150;
// Grid lines take their share of the inverted shape colour, unlike labels and axis lines, which
// use the colour itself.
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
  // Has to be set while the graph draws, as PaintContent clears it just before. If several graphs
  // set one, the last drawn wins.
  hint_ = text;
  hintColor_ = color;
}

void YGraphEditor::PaintContent(YDrawer& drawer) {
  if (plot_.IsEmpty()) return;
  const int32_t gap = drawer.ScaleX(4);
  // Emptied before the sides are drawn, since DrawScale only appends. Left and right share one
  // list.
  for (std::vector<double>& places : grid_) places.clear();
  DrawSide(drawer, bottom, {plot_.left, plot_.bottom + 1, plot_.right, clientRect.bottom});
  DrawSide(drawer, left, {clientRect.left, plot_.top, plot_.left - gap, plot_.bottom});
  DrawSide(drawer, right, {plot_.right + gap, plot_.top, clientRect.right, plot_.bottom});
  DrawAxisLines(drawer);

  hint_ = {};
  DrawGraphs(drawer);
  if (!hint_.IsEmpty()) {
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
    // Where the bottom line is drawn, this one ends a pixel above it, so that the corner isn't
    // blended twice.
    draw({plot_.left, plot_.top, plot_.left, plot_.bottom - bottom.labels});
  }
}

void YGraphEditor::DrawGraphs(YDrawer& drawer) {
  // Two passes, each from the back of the list to its front. If the second of three graphs has
  // `drawnLast`, the order of the indexes is 2, 0, 1.
  for (const bool last : {false, true}) {
    for (size_t i = graphs_.size(); i-- > 0;) {
      YGraph& graph = *graphs_[i];
      if (graph.visible && !graph.drawnAbove && graph.drawnLast == last) graph.Draw(*this, drawer);
    }
  }
}

// ---- Labels and grid

/// Draws the labels of one side of the plot, and the grid lines that belong to them.
class YGraphEditor::SidePainter {
 public:
  /// The labels stand in `area`.
  SidePainter(YGraphEditor& editor, YDrawer& drawer, const Side& side, const YRect& area)
      : editor_(editor),
        drawer_(drawer),
        side_(side),
        scale_(editor.FindScale(side)),
        area_(area),
        axis_(&side == &editor.bottom ? YHorizontal : YVertical),
        align_(&side == &editor.left ? YTextRight : YTextLeft),
        visible_(editor.visible_[axis_]),
        shape_(drawer.GetStdColor(YStdColor::Shape)) {}

  void Draw() {
    // Closer than this, the labels of a scale lie too far apart.
    if (scale_ && visible_.to - visible_.from > 0.1) {
      DrawScale();
    } else {
      // Adds nothing to `grid_`, so SnapToGrid then returns places unchanged unless the other side
      // of this axis has a scale.
      DrawEvenly();
    }
  }

 private:
  void DrawScale();
  void DrawEvenly();
  void DrawLabel(const YRect& rect, const YString& text, uint8_t layout);
  void DrawLine(int32_t pixel, bool major);
  int32_t Scale(int32_t distance, YAxis axis) const {
    // At least 1, because DrawEvenly divides by the result.
    return std::max(1, axis == YVertical ? drawer_.ScaleY(distance) : drawer_.ScaleX(distance));
  }

  YGraphEditor& editor_;
  YDrawer& drawer_;
  // Must be one of the editor's own members and no copy, since its address decides on axis,
  // alignment and grid.
  const Side& side_;
  const YAxisRenderer* const scale_;
  const YRect area_;
  // Declared before `visible_`, which is initialised with it.
  const YAxis axis_;
  const uint8_t align_;
  const Span& visible_;
  const YColor shape_;
};

/// The first graph with a scale of its own has it shown.
const YAxisRenderer* YGraphEditor::FindScale(const Side& side) const {
  if (&side == &right) return side.renderer;
  const YAxis axis = &side == &left ? YVertical : YHorizontal;
  // The list runs from front to back, so the foremost visible graph with a scale wins over
  // `side.renderer`.
  for (YGraph* graph : graphs_) {
    const YAxisRenderer* const scale = graph->visible ? graph->GetScale(axis) : nullptr;
    if (scale) return scale;
  }
  return side.renderer;
}

void YGraphEditor::DrawSide(YDrawer& drawer, const Side& side, const YRect& area) {
  SidePainter(*this, drawer, side, area).Draw();
}

void YGraphEditor::SidePainter::DrawLabel(const YRect& rect, const YString& text, uint8_t layout) {
  // Only the text is left out; a side without labels still draws its grid lines.
  if (!side_.labels) return;
  drawer_.AlignedTextOut(drawer_.GetStdFont(YStdFont::Small), rect, text, layout | YTextSingleLine,
                         shape_.Weakened(kLabelShare), YColorOp::AlphaBlend);
}

void YGraphEditor::SidePainter::DrawLine(int32_t pixel, bool major) {
  const YRect& plot = editor_.plot_;
  // The outermost ones would lie on the lines of the axes.
  if (&side_ == &editor_.right || pixel <= Start(axis_, plot) || pixel >= End(axis_, plot)) return;
  YRect line = plot;
  Start(axis_, line) = End(axis_, line) = pixel;
  drawer_.FillRectangle(line, shape_.Inverted().Weakened(major ? kMajorGridShare : kMinorGridShare),
                        YColorOp::AlphaBlend);
}

/// Where the renderer of the side wants them.
void YGraphEditor::SidePainter::DrawScale() {
  const auto layout = scale_->Arrange(drawer_, area_, axis_, visible_.from, visible_.to);
  for (const YAxisRenderer::PlacedLabel& label : layout.labels) {
    // Ends with each pass of the loop, so the grid lines below, which lie outside `area_`, aren't
    // cut off.
    const YDrawerClipGuard clip(drawer_, area_);
    DrawLabel(label.rect, label.label->text, align_ | YTextVerticalCenter);
  }
  std::vector<double>& places = editor_.grid_[axis_];
  const YAxisRenderer::PlacedLabel* previous = nullptr;
  for (const YAxisRenderer::PlacedLabel& label : layout.labels) {
    DrawLine(label.pixel, true);
    places.push_back(label.label->value);
    // Fills the gap between two labels unless the scale brings its own grid. Labels at the pixels
    // 100 and 140 with 4 subdivisions give lines at 110, 120 and 130.
    for (int32_t i = 1; previous && !scale_->hasGrid && i < side_.subdivisions; ++i) {
      const double from = previous->label->value;
      DrawLine(previous->pixel + (label.pixel - previous->pixel) * i / side_.subdivisions, false);
      // Stored even where DrawLine skips the line, so graphs can also snap to places on the edge.
      places.push_back(from + (label.label->value - from) * i / side_.subdivisions);
    }
    previous = &label;
  }
  for (const YAxisRenderer::GridLine& line : layout.gridLines) {
    DrawLine(line.pixel, false);
    places.push_back(line.value);
  }
}

/// At even distances.
void YGraphEditor::SidePainter::DrawEvenly() {
  const YRect& plot = editor_.plot_;
  const int32_t length = Length(axis_, plot);
  const auto pixelAt = [&](int32_t i, int32_t count) {
    // Multiplied in 64 bits, so that a large index times the length can't overflow.
    const auto way = static_cast<int32_t>(int64_t{i} * length / count);
    return axis_ == YVertical ? plot.bottom - way : plot.left + way;
  };
  const int32_t distance = Scale(side_.labelDistance, axis_);
  // As many gaps as fit: a length of 250 at a distance of 60 gives 4, with labels at 0, 62, 125,
  // 187 and 250. A plot shorter than one distance still gets a label at each end.
  const int32_t count = std::max(1, length / distance);
  const double range = side_.maximum - side_.minimum;
  for (int32_t i = 0; side_.labels && i <= count; ++i) {
    const double place = visible_.from + (visible_.to - visible_.from) * i / count;
    YRect rect = area_;
    uint8_t layout;
    if (axis_ == YHorizontal) {
      // The outer labels are aligned inwards, so that they don't stick out past the ends of the
      // plot.
      layout = YTextVerticalCenter | (i == 0 ? YTextLeft : i == count ? YTextRight : YTextCenter);
    } else {
      layout = align_ | (i == 0 ? YTextBottom : i == count ? 0 : YTextVerticalCenter);
    }
    if (i > 0 && i < count) {
      // Reaches a full distance to both sides, so the text stays centred on its pixel and may be
      // wider than its gap.
      Start(axis_, rect) = pixelAt(i, count) - distance;
      End(axis_, rect) = pixelAt(i, count) + distance;
    }
    DrawLabel(rect, side_.Format(side_.minimum + range * place), layout);
  }

  // Where labels have much room, the grid is made as fine as that of the other axis.
  const Side& other = &side_ == &editor_.bottom ? editor_.left : editor_.bottom;
  const int32_t finer = std::max(1, distance / Scale(other.labelDistance, !axis_));
  // With distances of 60 and 30, `finer` is 2; 4 label gaps and 4 subdivisions then make 32 parts.
  // Every fourth line is a major one, and every second of those belongs to a label. A length below
  // one distance gives no lines.
  const int32_t lines = length / distance * finer * side_.subdivisions;
  for (int32_t i = 1; i < lines; ++i) DrawLine(pixelAt(i, lines), i % side_.subdivisions == 0);
}

double YGraphEditor::SnapToGrid(YAxis axis, double place) const {
  const std::vector<double>& grid = grid_[axis];
  if (grid.empty()) return place;
  // Starts from the nearer end of the axis, so the ends count as lines too. With lines at 0.2 and
  // 0.4, 0.33 snaps to 0.4 and 0.05 to 0.
  double nearest = place < 0.5 ? 0 : 1;
  for (const double line : grid) {
    if (std::abs(line - place) < std::abs(nearest - place)) nearest = line;
  }
  return nearest;
}

// ---- Hints

std::optional<YPoint> YGraphEditor::GetPointerInPlot() const {
  const YPoint pointer = ToLocal(GetCursorPosition());
  return mouseInside && plot_.Contains(pointer) ? std::optional(pointer) : std::nullopt;
}

YString YGraphEditor::GetPointerText(YPoint pointer) const {
  // The mappings take in the zoom, so the text gives the value that is really under the pointer.
  return bottom.Format(GetMapping(YHorizontal, bottom.minimum, bottom.maximum).ToValue(pointer.x)) +
         "\n" + left.Format(GetMapping(YVertical, left.minimum, left.maximum).ToValue(pointer.y));
}

void YGraphEditor::DrawHint(YDrawer& drawer, YPoint pointer, const YString& text,
                            YColor color) const {
  YFont& hintFont = drawer.GetStdFont(kControlFont);
  const YPoint border = {drawer.ScaleX(kHintBorder.x), drawer.ScaleY(kHintBorder.y)};
  const int32_t distance = drawer.ScaleX(kHintDistance);
  const YPoint size = YMeasureText(hintFont, text) + border + border;
  // Beside the pointer, and within the plot wherever that is.
  YPoint place = {std::max(plot_.left, pointer.x) + distance, pointer.y - size.y / 2};
  // Changes to the left of the pointer when the right has no room: with the plot ending at 400,
  // the pointer at 380, a distance of 20 and a width of 60, the hint starts at 300.
  if (place.x + size.x > plot_.right) {
    place.x = std::min(plot_.right, pointer.x) - distance - size.x;
  }
  // The upper limit is applied last, so a hint taller than the plot keeps its top in view.
  place.y = std::max(std::min(place.y, plot_.bottom - size.y), plot_.top + 1);

  // Has to come before the ground is mixed, which takes over the alpha of this colour.
  if (color.alpha == 0) color = drawer.GetStdColor(YStdColor::Shape).Inverted();
  // The brightness of the inverted text colour, with weights that add up to 65535: white text gets
  // a ground of 0, black text one of 254.
  const auto grey = static_cast<uint8_t>(
      (19595 * (255 - color.red) + 38469 * (255 - color.green) + 7471 * (255 - color.blue)) >> 16);
  const YColor ground = {grey, grey, grey, color.alpha};
  const YRect box = YRect::At(place, size);
  drawer.Rectangle(box, ground, YColorOp::AlphaBlend);
  // Whatever lies below, the text has to be readable.
  const YRect inner = box.Shrunk(1);
  drawer.FillRectangle(inner, ground.Weakened(200), YColorOp::AlphaBlend);
  const YPoint start = box.TopLeft() + border;
  drawer.AlignedTextOut(hintFont, {start.x, start.y, box.right, box.bottom}, text, YTextLeft, color,
                        YColorOp::AlphaBlend);
}
