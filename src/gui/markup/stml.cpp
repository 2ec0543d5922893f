/*
 * Keeps a parsed rich text, measures it and draws it. The markup is read once, in the constructor;
 * measuring and drawing then work on the items in body_. Each such call builds its own context
 * from the drawer, this text and the font.
 */
#include "gui/markup/stml.h"

#include <algorithm>
#include <limits>

#include "gui/draw/drawer.h"
#include "gui/markup/parser.h"

YSTML::YSTML(const YString& markup, bool singleLine) {
  YSTMLParser(body_, singleLine).Read(markup);
}

// Items are cloned one by one, while bitmaps given by pointer are shared with the copy.
YSTML::YSTML(const YSTML& other) : images_(other.images_) {
  for (const auto& item : other.body_.items) body_.items.push_back(item->Clone());
}

std::unique_ptr<YContentObject> YSTML::Clone() const {
  // The copy constructor is private, so std::make_unique could not call it.
  return std::unique_ptr<YContentObject>(new YSTML(*this));
}

const YBitmap* YSTML::FindImage(int32_t key, YDrawer& drawer) const {
  const auto found = std::ranges::find(images_, key, &std::pair<int32_t, Image>::first);
  if (found == images_.end()) return nullptr;
  if (const auto* icon = std::get_if<YStdIcon>(&found->second)) return &drawer.GetStdIcon(*icon);
  if (const auto* standard = std::get_if<YStdBitmap>(&found->second)) {
    return &drawer.GetStdBitmap(*standard);
  }
  return std::get<const YBitmap*>(found->second);
}

int32_t YSTML::GetNaturalWidth(YDrawer& drawer, YStdFont font) {
  YSTMLContext context(drawer, *this, font);
  return body_.GetMinWidth(context);
}

int32_t YSTML::GetNaturalHeight(YDrawer& drawer, YStdFont font) {
  YSTMLContext context(drawer, *this, font);
  return body_.GetMinHeight(context);
}

int32_t YSTML::GetWidthForHeight(YDrawer& drawer, int32_t height, YStdFont font) {
  YSTMLContext context(drawer, *this, font);
  int32_t width = 0;
  body_.GetHeightForWidth(context, std::numeric_limits<int32_t>::max(), width);
  int32_t tooNarrow = body_.GetMinWidth(context);
  // Halves the range between a width that is too narrow and one that will do, on the premise that
  // more width never needs more height. From 100 and 300 it tries 200, then 150 if that fits. When
  // no width tried fits, the unwrapped width comes back.
  while (width - tooNarrow > 1) {
    const int32_t middle = tooNarrow + (width - tooNarrow) / 2;
    int32_t usedWidth = 0;
    if (body_.GetHeightForWidth(context, middle, usedWidth) <= height) {
      width = middle;
    } else {
      tooNarrow = middle;
    }
  }
  return width;
}

int32_t YSTML::GetHeightForWidth(YDrawer& drawer, int32_t width, int32_t& usedWidth,
                                 YStdFont font) {
  YSTMLContext context(drawer, *this, font);
  // Rows and cells only raise this value, so it has to start at 0.
  usedWidth = 0;
  return body_.GetHeightForWidth(context, width, usedWidth);
}

void YSTML::Draw(YDrawer& drawer, const YRect& rect, YStdFont font, YColor textColor) {
  YSTMLContext context(drawer, *this, font);
  if (textColor.alpha != 0) context.textColor = textColor;
  // Drawing relies on the sizes that the layout stores in the items.
  body_.Layout(context, rect.Size());
  body_.Draw(context, rect, false);
}
