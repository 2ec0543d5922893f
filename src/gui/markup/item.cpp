/*
 * Provides what rich text items build on: the shared context, lengths, backgrounds and the
 * container that stacks items. Layout has to run before drawing, as it leaves in each item the
 * height by which DrawItems steps down. The inverted flag travels down through Draw, and a
 * background may change it for the content above it.
 */
#include "gui/markup/item.h"

#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/draw/hsv.h"
#include "gui/window/content.h"

YSTMLContext::YSTMLContext(YDrawer& target, const YSTML& text, YStdFont font)
    : drawer(target),
      document(text),
      textColor(target.GetStdColor(YStdColor::Text)),
      defaultFont_(font == kControlFont ? YStdFont::Normal : font) {}

YFont& YSTMLContext::GetFont(YStdFont font) {
  if (font == kControlFont) font = defaultFont_;
  // The value of the font is the index, so it has to be below the 8 places of the table. The
  // pointers found here stay in use for the life of the context.
  YFont*& known = fonts_[static_cast<size_t>(font)];
  if (!known) known = &drawer.GetStdFont(font);
  return *known;
}

YColor YSTMLContext::GetColor(std::optional<YStdColor> color) const {
  return color ? drawer.GetStdColor(*color) : textColor;
}

int32_t YSTMLSize::GetPixels(YSTMLContext& context, YAxis axis) const {
  if (unit == Standard) return context.drawer.GetStyleValue(static_cast<YStdSize>(value));
  return axis == YVertical ? context.drawer.ScaleY(value) : context.drawer.ScaleX(value);
}

int32_t YSTMLSize::Raise(YSTMLContext& context, YAxis axis, int32_t natural,
                         int32_t available) const {
  if (IsNatural()) return natural;
  if (unit == Percent) {
    // The product is taken in 64 bits, as it may exceed 32 before the division. 50 percent of 301
    // gives 150.
    return std::max(natural, static_cast<int32_t>(int64_t{value} * available / 100));
  }
  // With 200 pixels available, a wish for 300 gives 200, but a natural length of 250 stays 250.
  return std::max(natural, std::min(available, GetPixels(context, axis)));
}

// ---- Background

bool YSTMLItem::DrawBackground(YSTMLContext& context, YRect rect, bool inverted) const {
  YDrawer& drawer = context.drawer;
  const auto getTextColor = [&] {
    const YColor text = drawer.GetStdColor(YStdColor::Text);
    return inverted ? text.Inverted() : text;
  };
  // An inverse block draws neither border nor other fill. It flips the flag, so one inverse block
  // inside another is back to the usual colours.
  if (background.isInverse) {
    drawer.FillRounded(rect, getTextColor());
    return !inverted;
  }
  if (background.border > 0) {
    const YColor color = getTextColor().Weakened(background.borderAlpha);
    for (int32_t i = 0; i < background.border && !rect.IsEmpty(); ++i) {
      drawer.Rectangle(rect, color, YColorOp::AlphaBlend);
      // Shrinking the rectangle also keeps the fill below inside the border.
      rect = rect.Shrunk(1);
    }
  }
  if (background.textAlpha != 0) {
    drawer.FillRounded(rect, getTextColor().Weakened(background.textAlpha));
  } else if (background.color.alpha != 0) {
    // The text keeps its colours here: they go with this one.
    drawer.FillRounded(rect, inverted ? InvertBrightness(background.color) : background.color);
    return false;
  }
  return inverted;
}

// ---- Containers

YSTMLContainer::YSTMLContainer(const YSTMLContainer& other) : YSTMLItem(other) {
  for (const auto& item : other.items) items.push_back(item->Clone());
}

std::unique_ptr<YSTMLItem> YSTMLContainer::Clone() const {
  // The copy constructor is protected, where std::make_unique cannot reach it.
  return std::unique_ptr<YSTMLItem>(new YSTMLContainer(*this));
}

void YSTMLContainer::Layout(YSTMLContext& context, YPoint room) {
  int32_t total = 0;
  for (const auto& item : items) {
    // Each item is offered what those above have left: of 100 pixels, a second item below one of
    // 30 sees 70. This may fall below 0, since the sum is not limited until the end.
    item->Layout(context, {room.x, room.y - total});
    total += item->GetHeight();
  }
  height_ = std::min(room.y, total);
}

int32_t YSTMLContainer::GetHeightForWidth(YSTMLContext& context, int32_t width,
                                          int32_t& usedWidth) {
  int32_t total = 0;
  for (const auto& item : items) total += item->GetHeightForWidth(context, width, usedWidth);
  return total;
}

int32_t YSTMLContainer::GetMinWidth(YSTMLContext& context) {
  int32_t widest = 0;
  for (const auto& item : items) widest = std::max(widest, item->GetMinWidth(context));
  return widest;
}

int32_t YSTMLContainer::GetMinHeight(YSTMLContext& context) {
  int32_t total = 0;
  for (const auto& item : items) total += item->GetMinHeight(context);
  return total;
}

bool YSTMLContainer::IsWrapping() const {
  return std::ranges::any_of(items, [](const auto& item) { return item->IsWrapping(); });
}

void YSTMLContainer::Draw(YSTMLContext& context, const YRect& rect, bool inverted) {
  DrawItems(context, rect, DrawBackground(context, rect, inverted));
}

void YSTMLContainer::DrawItems(YSTMLContext& context, YRect rect, bool inverted) {
  const YRect clip = context.drawer.GetClipRect();
  for (const auto& item : items) {
    rect.bottom = rect.top + item->GetHeight() - 1;
    // The items go from top to bottom, so none after this one can reach into the clip rectangle
    // either.
    if (rect.top > clip.bottom) return;
    if (rect.bottom >= clip.top) item->Draw(context, rect, inverted);
    rect.top = rect.bottom + 1;
  }
}
