/*
 * Reads the looks of controls from a skin's XML and draws them. Settings pass inwards: what an
 * element says is copied into its states, and what a state says into its pictures, so the
 * innermost item wins. Pictures are loaded and recoloured while the style loads; drawing then
 * picks the look for the current state, takes the first of its pictures that fits, and lays fill
 * and outline over it. Corners and borders are checked as the skin writes them, without the user's
 * factors. Larger elements are put together from several such parts.
 */
#include "gui/style/style_element.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gui/draw/bitmap_filters.h"
#include "gui/style/style_attributes.h"

namespace {
/// Contrast, brightness and saturation, as the element of a picture asks for them.
void AdjustColors(YBitmap& bitmap, const YXMLItem& item) {
  // Neighbouring floats around 1 lie much further apart than this, so for contrast and factor it
  // amounts to a test for exactly 1. A picture without these attributes skips the filters
  // altogether.
  constexpr float kNothing = 1e-20F;
  float contrast = 1;
  float brightness = 0;
  ReadAttribute(item, "changecontrast", contrast);
  ReadAttribute(item, "changebrightness", brightness);
  if (std::abs(contrast - 1) >= kNothing || std::abs(brightness) >= kNothing) {
    // Both become whole numbers on a scale of 255: contrast 1 gives 255, and brightness 0.1 gives
    // 25, cut from 25.5.
    ChangeBitmapContrast(bitmap, ScaleLength(255, contrast), ScaleLength(255, brightness));
  }
  float saturation = 0;
  float factor = 1;
  ReadAttribute(item, "changesaturation", saturation);
  ReadAttribute(item, "multiplysaturation", factor);
  if (std::abs(saturation) >= kNothing || std::abs(factor - 1) >= kNothing) {
    ChangeBitmapSaturation(bitmap, ScaleLength(1, saturation), factor);
  }
}
}  // namespace

// ---- Pictures

void YStyleImage::ReadAttributes(const YXMLItem& item) {
  // A field whose attribute is absent keeps its value. Inheritance rests on this: the method runs
  // for the element, the state and the picture in turn, on copies of one object.
  ReadAttribute(item, "minw", minimum.x);
  ReadAttribute(item, "minh", minimum.y);
  ReadAttribute(item, "hcorner", corner.x);
  ReadAttribute(item, "vcorner", corner.y);
  ReadAttribute(item, "hfill", horizontalFill);
  ReadAttribute(item, "vfill", verticalFill);
  ReadAttribute(item, "fill", fill);
  // One weight for each main colour, from "changecolortomain0" to "changecolortomain3".
  for (size_t i = 0; i < tint.weights.size(); ++i) {
    ReadAttribute(item, "changecolortomain" + YString::FromInteger(static_cast<int64_t>(i)),
                  tint.weights[i]);
  }
  ReadAttribute(item, "colorizewithsaturation", tint.withSaturation);
}

void YStyleImage::Load(const YXMLItem& item, const YStyleSource& source) {
  ReadAttributes(item);
  // Checked before the multiplication, so that a skin is judged by its own numbers: a corner of
  // 150 passes even if a factor of 2 then makes it 300.
  CheckLength(std::max(corner.x, corner.y));
  for (int32_t* length : {&minimum.x, &minimum.y, &corner.x, &corner.y}) {
    *length = ScaleLength(*length, source.pictureFactor);
  }
  // Leaves at least one pixel between opposite corners: with corners 8 wide, the picture needs a
  // rectangle 17 wide. This has to follow the scaling, since it counts with the scaled corners.
  minimum = {std::max(minimum.x, 2 * corner.x + 1), std::max(minimum.y, 2 * corner.y + 1)};
  // The bitmap is finished first and then kept as const, so copies of this image, and of the
  // states that hold it, can share the same pixels.
  auto loaded = std::make_shared<YBitmap>(source.LoadImage(item.GetRequiredAttribute("id")));
  // The skin's own corrections come first; the user's colours then work on the corrected picture.
  AdjustColors(*loaded, item);
  source.Recolor(*loaded, tint);
  bitmap = std::move(loaded);
}

// ---- States

void YStyleElementState::ReadAttributes(const YXMLItem& item) {
  ReadAttribute(item, "width", size.x);
  ReadAttribute(item, "height", size.y);
  ReadAttribute(item, "minimalsizebycorners", minimalSizeByCorners);
  ReadAttribute(item, "cornersize", cornerSize);
  ReadAttribute(item, "op", op);
  ReadAttribute(item, "alpha", alpha);
  ReadAttribute(item, "color", color);
  ReadAttribute(item, "rectanglecolor", rectangleColor);
  ReadAttribute(item, "rectangleborderx", rectangleBorder.x);
  ReadAttribute(item, "rectanglebordery", rectangleBorder.y);
  ReadAttribute(item, "Gradient", gradient);
}

// Expects the element's attributes in this state already and lets the state's own replace them.
// `inherited` is a copy, so what this state adds for its pictures doesn't reach the other states.
// Pictures are appended, so the list should be empty beforehand.
void YStyleElementState::Load(const YXMLItem& item, const YStyleSource& source,
                              YStyleImage inherited) {
  ReadAttributes(item);
  inherited.ReadAttributes(item);
  YXMLItemIterator pictures(item, "image");
  while (const YXMLItem* picture = pictures.Next()) {
    YStyleImage image = inherited;
    image.Load(*picture, source);
    images.push_back(std::move(image));
  }
  // With pictures, a written width or height gives way to the size of the first one.
  if (!images.empty()) size = GetImageSize();
  // Fill and outline take the tint of the state. A tint written at a single picture concerns that
  // picture alone.
  source.Recolor(color, inherited.tint);
  source.Recolor(rectangleColor, inherited.tint);
}

YPoint YStyleElementState::GetImageSize() const {
  return images.empty() ? YPoint() : images.front().bitmap->Size();
}

// The room that the look asks for. Without pictures it is the written size, otherwise the size of
// the last picture, or with `minimalSizeByCorners` the largest minimum in each direction: minima
// of 17 x 9 and 11 x 21 give 17 x 21, where any of the pictures fits.
YPoint YStyleElementState::GetNaturalSize() const {
  if (images.empty()) return size;
  if (!minimalSizeByCorners) return images.back().bitmap->Size();
  YPoint largest;
  for (const YStyleImage& image : images) {
    largest = {std::max(largest.x, image.minimum.x), std::max(largest.y, image.minimum.y)};
  }
  return largest;
}

// The skin's order decides, not the closest fit. With minima 40 and 17 wide, a rectangle 30 wide
// gets the second picture and one 50 wide the first; in the reverse order, both would get the
// narrower one. Null means that only fill and outline are drawn.
const YStyleImage* YStyleElementState::FindImage(const YRect& rect) const {
  for (const YStyleImage& image : images) {
    if (image.minimum.x <= rect.Width() && image.minimum.y <= rect.Height()) return &image;
  }
  return nullptr;
}

void YStyleElementState::Draw(YDrawer& drawer, const YRect& rect, uint8_t stateAlpha) const {
  if (const YStyleImage* image = FindImage(rect)) {
    drawer.DrawBitmapFrame(rect, *image->bitmap, image->bitmap->Bounds(), image->corner,
                           image->fill, image->horizontalFill, image->verticalFill,
                           YWeakenAlpha(alpha, stateAlpha), op);
  }
  // Drawn after the picture and so on top of it, inset by `rectangleBorder`. A gradient of 0
  // selects the plain fill.
  DrawColors(drawer, rect.Shrunk(rectangleBorder), stateAlpha, gradient != 0);
}

void YStyleElementState::DrawWithLayout(YDrawer& drawer, const YRect& rect, uint8_t layout,
                                        uint8_t stateAlpha) const {
  if (const YStyleImage* image = FindImage(rect)) {
    drawer.DrawBitmapLayout(rect, *image->bitmap, image->bitmap->Bounds(), layout,
                            YWeakenAlpha(alpha, stateAlpha), op);
  }
  // Here fill and outline cover the whole rectangle, without the inset and the gradient that
  // `Draw` gives them.
  DrawColors(drawer, rect, stateAlpha, false);
}

// An alpha of 0, the default of both colours, leaves that part out. Rounded corners go before the
// gradient: with a `cornerSize` above 0 the fill is plain even if `withGradient` is set.
void YStyleElementState::DrawColors(YDrawer& drawer, const YRect& rect, uint8_t stateAlpha,
                                    bool withGradient) const {
  const YColor fill = color.Weakened(stateAlpha);
  const YColor outline = rectangleColor.Weakened(stateAlpha);
  if (cornerSize > 0) {
    if (color.alpha) drawer.FillRoundRectangle(rect, cornerSize, fill, op);
    if (rectangleColor.alpha) drawer.RoundRectangle(rect, cornerSize, outline, op);
    return;
  }
  if (color.alpha && withGradient) {
    drawer.FillRounded(rect, fill, op, static_cast<uint8_t>(gradient));
  } else if (color.alpha) {
    drawer.FillRectangle(rect, fill, op);
  }
  if (rectangleColor.alpha) drawer.Rectangle(rect, outline, op);
}

// ---- Elements

void YStyleElement::Load(const YXMLItem& item, const YStyleSource& source) {
  struct Keys {
    const char* state;
    const char* alpha;
  };
  // Must keep the order of `State`, which is the index here and in the three member arrays.
  static constexpr Keys kKeys[kStates] = {
      {"normal", "normalalpha"},       {"focused", "Focusedalpha"}, {"hl", "HLalpha"},
      {"focusedhl", "FocusedHLalpha"}, {"clicked", "Clickedalpha"}, {"clickedhl", "ClickedHLalpha"},
      {"disabled", "Disabledalpha"}};

  // Templates with what the element says for all its states; the loop copies them for each one.
  YStyleImage image;
  YStyleElementState state;
  image.ReadAttributes(item);
  state.ReadAttributes(item);
  for (size_t i = 0; i < kStates; ++i) {
    const auto name = YString::FromLiteral(kKeys[i].state);
    // The normal look is the only one required, because `FindLook` falls back to it in the end.
    const YXMLItem* child = i == Normal ? &item.GetRequiredSubItem(name) : item.FindSubItem(name);
    // Starting from the template also drops the pictures of an earlier load, to which `Load` would
    // otherwise append.
    states_[i] = state;
    present_[i] = child != nullptr;
    if (child) states_[i].Load(*child, source, image);
    // The alpha belongs to the element's item and is read even for a state without an item of its
    // own. A skin can thus dim disabled controls by an alpha alone and reuse the normal picture.
    alphas_[i] = 255;
    ReadAttribute(item, YString::FromLiteral(kKeys[i].alpha), alphas_[i]);
  }
  // An element may be loaded over an earlier one, as the dials are, and offsets that the new item
  // leaves out mustn't survive from there.
  border = contentOffset = {};
  ReadAttribute(item, "borderx", border.x);
  ReadAttribute(item, "bordery", border.y);
  ReadAttribute(item, "contentoffsetx", contentOffset.x);
  ReadAttribute(item, "contentoffsety", contentOffset.y);
  for (int32_t* length : {&border.x, &border.y, &contentOffset.x, &contentOffset.y}) {
    CheckLength(*length);
    *length = ScaleLength(*length, source.pictureFactor);
  }
}

// Call it after `Load`, which sets the minimum anew. It changes when the picture is chosen for
// drawing and, with `minimalSizeByCorners`, the natural size: a factor of 1.5 turns 20 into 30.
void YStyleElement::ScaleMinimalWidth(double factor) {
  std::vector<YStyleImage>& images = states_[Normal].images;
  if (!images.empty()) images.front().minimum.x = ScaleLength(images.front().minimum.x, factor);
}

// The exact state, whether or not the skin describes it; it selects the alpha. Disabled outweighs
// clicked, and clicked outweighs focused.
YStyleElement::State YStyleElement::GetState(uint8_t drawState) {
  const bool highlighted = drawState & YDrawHighlighted;
  if (!(drawState & YDrawEnabled)) return Disabled;
  if (drawState & YDrawClicked) return highlighted ? ClickedHighlighted : Clicked;
  if (drawState & YDrawFocused) return highlighted ? FocusedHighlighted : Focused;
  return highlighted ? Highlighted : Normal;
}

// Goes from the most telling state to the least. If a skin has just "normal" and "hl", a control
// that is clicked and highlighted finds nothing for clicked and ends with "hl"; without the
// highlight it gets the normal look. A disabled one skips these steps and falls straight back to
// normal.
const YStyleElementState& YStyleElement::FindLook(uint8_t drawState) const {
  const bool highlighted = drawState & YDrawHighlighted;
  // Prefers the highlighted variant, then the plain one. Null if the skin has neither, so that the
  // search goes on.
  const auto find = [&](State plain, State whenHighlighted) {
    if (highlighted && present_[whenHighlighted]) return &states_[whenHighlighted];
    return present_[plain] ? &states_[plain] : nullptr;
  };
  const YStyleElementState* look = nullptr;
  if (!(drawState & YDrawEnabled)) {
    look = find(Disabled, Disabled);
  } else {
    if (drawState & YDrawClicked) look = find(Clicked, ClickedHighlighted);
    if (!look && drawState & YDrawFocused) look = find(Focused, FocusedHighlighted);
    if (!look && highlighted) look = find(Highlighted, Highlighted);
  }
  return look ? *look : states_[Normal];
}

// Look and alpha are found separately: the look may be borrowed from another state, while the
// alpha is that of the actual one.
void YStyleElement::Draw(YDrawer& drawer, const YRect& rect, uint8_t drawState) const {
  FindLook(drawState).Draw(drawer, rect, alphas_[GetState(drawState)]);
}

void YStyleElement::DrawWithLayout(YDrawer& drawer, const YRect& rect, uint8_t layout,
                                   uint8_t drawState) const {
  FindLook(drawState).DrawWithLayout(drawer, rect, layout, alphas_[GetState(drawState)]);
}

// ---- What some kinds of controls have beside their ground

void YStyleCaption::Load(const YXMLItem& item, const YStyleSource& source) {
  YStyleElement::Load(item, source);
  ReadAttribute(item, "captiontextcolor", textColor);
  ReadAttribute(item, "captiontextop", textOp);
  ReadAttribute(item, "captionfont", font);
  const auto writtenHeight =
      static_cast<int32_t>(item.GetRequiredAttribute("captionheight").ToInteger());
  // Without a height of its own, the picture of the band is as high as the caption.
  int32_t writtenImageHeight = writtenHeight;
  ReadAttribute(item, "captionimageheight", writtenImageHeight);
  height = ScaleLength(writtenHeight, source.resizeY);
  imageHeight = ScaleLength(writtenImageHeight, source.resizeY);
  ReadAttribute(item, "topborder", topBorder);
  ReadAttribute(item, "contentleftborder", contentBorder.left);
  ReadAttribute(item, "contenttopborder", contentBorder.top);
  ReadAttribute(item, "contentrightborder", contentBorder.right);
  ReadAttribute(item, "contentbottomborder", contentBorder.bottom);
  // The written heights are checked, not the scaled ones, so the user's factor can't make a skin
  // fail here.
  for (const int32_t length : {writtenHeight, writtenImageHeight, topBorder, contentBorder.left,
                               contentBorder.top, contentBorder.right, contentBorder.bottom}) {
    CheckLength(length);
  }
  ReadAttribute(item, "captiontextoffset", textOffset);
  ReadAttribute(item, "backgroundundercaption", backgroundUnderCaption);
  ReadAttribute(item, "centertext", centerText);
}

// Only ever enlarges. With borders of 2 and 2, a content of 20 and an `imageHeight` of 18, 6
// pixels are missing. Both heights grow by them, which keeps the distance to what lies below.
void YStyleCaption::MakeRoomFor(int32_t content) {
  const int32_t missing = contentBorder.top + content + contentBorder.bottom - imageHeight;
  if (missing <= 0) return;
  imageHeight += missing;
  height += missing;
}

// A look 30 high in a band of 20 is drawn at its full 30, and the clip cuts off the lower 10, so
// it isn't squeezed. A lower look is drawn at the height of the band. The edges of rectangles are
// inclusive, hence the -1.
void YStyleCaption::DrawBand(YDrawer& drawer, const YRect& band, uint8_t drawState) const {
  const YDrawerClipGuard clip(drawer, band);
  const int32_t shown = std::max(FindLook(drawState).size.y, band.Height());
  Draw(drawer, {band.left, band.top, band.right, band.top + shown - 1}, drawState);
}

void YStyleCaptionedElement::Load(const YXMLItem& item, const YStyleSource& source) {
  YStyleElement::Load(item.GetRequiredSubItem("image"), source);
  captions[0].Load(item.GetRequiredSubItem("smallcaption"), source);
  captions[1].Load(item.GetRequiredSubItem("normalcaption"), source);
  captions[2].Load(item.GetRequiredSubItem("largecaption"), source);
}

// The types after `None` must run small, normal, large, as `Load` fills the array in that order.
const YStyleCaption* YStyleCaptionedElement::GetCaption(YCaptionType type) const {
  return type == YCaptionType::None ? nullptr : &captions[static_cast<size_t>(type) - 1];
}

void YStyleCaptionedElement::DrawWithCaption(YDrawer& drawer, const YRect& rect, YCaptionType type,
                                             uint8_t drawState) const {
  const YStyleCaption* caption = GetCaption(type);
  if (!caption) return Draw(drawer, rect, drawState);
  const YRect band = {rect.left, rect.top, rect.right, caption->imageHeight - 1};
  if (caption->backgroundUnderCaption) {
    caption->DrawBand(drawer, band, drawState);
    Draw(drawer, {rect.left, caption->imageHeight, rect.right, rect.bottom}, drawState);
  } else {
    // The ground covers the caption's place too, so it has to be drawn before the band.
    Draw(drawer, rect, drawState);
    caption->DrawBand(drawer, band, drawState);
  }
}

void YStyleButtonElement::Load(const YXMLItem& item, const YStyleSource& source) {
  YStyleElement::Load(item.GetRequiredSubItem("image"), source);
  ReadAttribute(item, "contentmovex", contentMove.x);
  ReadAttribute(item, "contentmovey", contentMove.y);
}

void YStyleCheckElement::Load(const YXMLItem& item, const YStyleSource& source) {
  image.Load(item.GetRequiredSubItem("image"), source);
  // The sub-items are named after the identifiers of the states, and all three marks are required.
  for (size_t i = 0; i < marks.size(); ++i) {
    const YString name = YGetIdentifier(static_cast<YCheckBoxState>(i));
    marks[i].Load(item.GetRequiredSubItem(name), source);
  }
}

void YStyleValueElement::Load(const YXMLItem& item, const YStyleSource& source) {
  YStyleElement::Load(item.GetRequiredSubItem("image"), source);
  selector.Load(item.GetRequiredSubItem("selector"), source);
  ReadAttribute(item, "selectoroverlay", selectorOverlay);
  ReadAttribute(item, "bordersize", borderSize);
  ReadAttribute(item, "enablevaluebutton", enableValueButton);
  // A skin without the button needn't describe it, so its item is required only from here on.
  if (!enableValueButton) return;
  valueButton.Load(item.GetRequiredSubItem("valuebutton"), source);
  valueButton.ScaleMinimalWidth(source.resizeX);
}

// Each part is optional, and one without an item keeps what the object held before, such as the
// dial of the previous skin. The selector is enlarged whatever `dialSource` is.
void YStyleRotaryElement::Load(const YXMLItem& item, const YStyleSource& source,
                               const YStyleSource& dialSource) {
  if (const YXMLItem* part = item.FindSubItem("image")) image.Load(*part, dialSource);
  if (const YXMLItem* part = item.FindSubItem("selector")) selector.Load(*part, source.Enlarged());
  if (const YXMLItem* part = item.FindSubItem("valuebutton")) valueButton.Load(*part, source);
  // Unlike the parts, both numbers start from their defaults on each load.
  baseAngle = 0.785398;  // the lower left, a quarter of a half turn
  selectorRatio = 0.5;
  ReadAttribute(item, "baseangle", baseAngle);
  ReadAttribute(item, "selectorratio", selectorRatio);
}

// Ground and arrows use the same enlarged factor, so that they stay in proportion: with both of
// the user's sizes at 2, an arrow size of 17 becomes 34. At 1.4 it stays 17, since `Enlarged`
// changes nothing below its threshold. The locator keeps the plain source.
void YStyleScrollBarElement::Load(const YXMLItem& item, const YStyleSource& source) {
  const YStyleSource arrowSource = source.Enlarged();
  YStyleElement::Load(item.GetRequiredSubItem("image"), arrowSource);
  locator.Load(item.GetRequiredSubItem("locator"), source);
  arrowSize = ScaleLength(static_cast<int32_t>(item.GetRequiredAttribute("arrowsize").ToInteger()),
                          arrowSource.pictureFactor);
}

void YStyleItemsElement::Load(const YXMLItem& container, const YStyleSource& source) {
  YStyleElement::Load(container.GetRequiredSubItem("image"), source);
  item.Load(container.GetRequiredSubItem("item"), source);
  selectedItem.Load(container.GetRequiredSubItem("selecteditem"), source);
}
