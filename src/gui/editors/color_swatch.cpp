/*
 * Paints equal swatches side by side, one for each colour, into a bitmap that becomes the image of
 * the content.
 */
#include "gui/editors/color_swatch.h"

#include <algorithm>
#include <memory>

#include "gui/draw/bitmap.h"
#include "gui/window/content.h"
#include "gui/window/control.h"
#include "gui/window/style.h"

void YShowColors(YContentData& content, std::span<const YColor> colors, int32_t width,
                 const YControl& control) {
  const YPoint size = {control.GetStyle().ScaleX(width), control.GetStyle().ScaleY(24)};
  const auto picture =
      std::make_shared<YBitmap>(YPoint{size.x * static_cast<int32_t>(colors.size()), size.y});
  for (int32_t y = 0; y < size.y; ++y) {
    YColor* pixel = picture->Row(y);
    for (const YColor color : colors) pixel = std::fill_n(pixel, size.x, color);
  }
  // The function shares ownership of the bitmap, so the pointer it returns stays valid while the
  // function exists.
  content.image = [picture] { return picture.get(); };
}
