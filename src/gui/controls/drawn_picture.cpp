#include "gui/controls/drawn_picture.h"

#include "gui/draw/text_layout.h"

YContentDataRef YDrawnPicture::Make(YPoint size, Draws draws, YString text) {
  YContentDataRef content = YContentDataRef::FromAttachedObject(
      std::make_unique<YDrawnPicture>(size, std::move(draws), std::move(text)));
  content.MakeUnique().SetBorders({0, 0});
  return content;
}

int32_t YDrawnPicture::GetNaturalWidth(YDrawer& drawer, YStdFont font) {
  const int32_t picture = drawer.ScaleX(size_.x);
  if (text_.IsEmpty()) return picture;
  return picture + drawer.ScaleX(kTextDistance) + YMeasureText(drawer.GetStdFont(font), text_).x;
}

void YDrawnPicture::Draw(YDrawer& drawer, const YRect& rect, YStdFont font, YColor textColor) {
  const int32_t end = rect.left + drawer.ScaleX(size_.x);
  const int32_t top = rect.top + (rect.Height() - drawer.ScaleY(size_.y)) / 2;
  draws_(drawer, {rect.left, top, end - 1, top + drawer.ScaleY(size_.y) - 1});
  if (text_.IsEmpty()) return;
  const YColor color = textColor.alpha ? textColor : drawer.GetStdColor(YStdColor::Text);
  drawer.AlignedTextOut(drawer.GetStdFont(font),
                        {end + drawer.ScaleX(kTextDistance), rect.top, rect.right, rect.bottom},
                        text_, YTextSingleLine | YTextVerticalCenter, color, YColorOp::AlphaBlend);
}
