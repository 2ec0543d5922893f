/*
 * Attaches a picture to a content that paints the given colours as stripes of equal width inside a
 * thin frame.
 */
#include "gui/appearance/color_swatch.h"

#include <memory>
#include <vector>

#include "gui/controls/drawn_picture.h"

void YShowColors(YContentData& content, std::span<const YColor> colors, int32_t width) {
  const auto count = static_cast<int32_t>(colors.size());
  // The colours are copied into the function, since it runs at painting time, when the caller's
  // span may be gone; `YColorEditor::DrawPreset` passes a local variable.
  const auto draw = [colors = std::vector(colors.begin(), colors.end()), count](
                        YDrawer& drawer, const YRect& place) {
    // Whole pixels only: three colours on a width of 100 get 33 each.
    const int32_t each = place.Width() / count;
    for (int32_t i = 0; i < count; ++i) {
      const YPoint corner = place.TopLeft() + YPoint{i * each, 0};
      drawer.FillRectangle(YRect::At(corner, {each, place.Height()}), colors[i],
                           YColorOp::AlphaBlend);
    }
    // Some colours are transparent, or the same as the ground.
    drawer.Rectangle(place, drawer.GetStdColor(YStdColor::Shape).Weakened(96),
                     YColorOp::AlphaBlend);
  };
  content.SetAttachedObject(std::make_unique<YDrawnPicture>(YPoint{width * count, 24}, draw));
}
