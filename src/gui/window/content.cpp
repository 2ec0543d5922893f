/*
 * Measures and draws what a simple control shows: a text, an image, both, or an object that does
 * this itself. Measuring and drawing both begin with a `Parts`, which settles font, text, picture,
 * border and gap once, so that the steps after it work with the same values. Sizes are then built
 * from the inside out: text, joined with the image, plus the border on both sides. Drawing with an
 * alignment measures first, places the content, and then takes border, image and gap off again in
 * the reverse order. `YContentDataRef` shares the data between holders and copies it before a
 * change.
 */
#include "gui/window/content.h"

#include <algorithm>
#include <limits>

#include "gui/draw/alpha_mask.h"
#include "gui/draw/drawer.h"
#include "gui/draw/font.h"
#include "gui/draw/text_layout.h"
#include "gui/window/axis.h"
#include "gui/window/windows.h"
#include "io/xml/xml_item.h"
#include "text/characters.h"
#include "text/exception.h"

namespace {

// Null stands for "no picture", and covers an image that isn't set, a symbol, a null pointer and
// an empty bitmap alike. A provider is called each time, so its bitmap is looked up anew for every
// measuring and drawing.
const YBitmap* GetBitmap(const YContentImage& image, YDrawer& drawer) {
  const YBitmap* bitmap = nullptr;
  if (const auto* icon = std::get_if<YStdIcon>(&image)) bitmap = &drawer.GetStdIcon(*icon);
  if (const auto* standard = std::get_if<YStdBitmap>(&image)) {
    bitmap = &drawer.GetStdBitmap(*standard);
  }
  if (const auto* own = std::get_if<const YBitmap*>(&image)) bitmap = *own;
  if (const auto* provider = std::get_if<std::function<const YBitmap*()>>(&image)) {
    bitmap = (*provider)();
  }
  return bitmap && !bitmap->IsEmpty() ? bitmap : nullptr;
}

/// The parts of a content as they are just now: what all measuring and drawing begins with.
struct Parts {
  Parts(const YContentData& content, YDrawer& drawer)
      : border{content.borderX.value_or(drawer.GetStyleValue(YStdSize::ContentBorderX)),
               content.borderY.value_or(drawer.GetStyleValue(YStdSize::ContentBorderY))} {
    // An object measures and draws itself, so that the border is all it needs from here. It must
    // be set before this return.
    if (content.object) return;
    if (content.HasText()) {
      // Asked for once and kept, since a provider may give another text at the next call. What is
      // measured and what is drawn from the same `Parts` can't differ.
      text = content.GetText();
      font = &drawer.GetStdFont(content.font);
      isSingleLine = content.textLayout & YTextSingleLine;
    }
    if (const auto* symbol = std::get_if<YSymbol>(&content.image)) {
      if (symbol->mask && !symbol->mask->IsEmpty()) mask = symbol->mask;
    } else {
      bitmap = GetBitmap(content.image, drawer);
    }
    // Relies on the order of `YImagePosition`: `Right` and `Left` come before `Below` and `Above`.
    // A new position has to keep to that.
    axis = content.imagePosition >= YImagePosition::Below ? YVertical : YHorizontal;
    // Without a picture `space` stays 0, so that a text alone isn't moved or widened by a gap.
    if (!mask && !bitmap) return;
    // The pictures of the style come in its size.
    image = mask ? YPoint{drawer.ScaleX(mask->Size().x), drawer.ScaleY(mask->Size().y)}
                 : bitmap->Size();
    space = std::max(content.spaceBetweenTextAndImage,
                     drawer.GetStyleValue(axis == YVertical ? YStdSize::ContentSpaceY
                                                            : YStdSize::ContentSpaceX));
  }

  /// The extent of text and image together.
  int32_t Join(YAxis along, int32_t textExtent) const {
    // With an image of 16, a gap of 4 and a text of 50, the extent along the axis of the image is
    // 70. Across it the larger of the two counts, here 50.
    const int32_t imageExtent = Along(along, image);
    return along == axis ? imageExtent + space + textExtent : std::max(imageExtent, textExtent);
  }
  /// What the image leaves to the text.
  int32_t GetTextRoom(YAxis along, int32_t extent) const {
    // The reverse of `Join`: of 70 along the axis, 70 - 16 - 4 = 50 are left to the text. Across
    // it the text has the whole extent.
    return along == axis ? extent - Along(along, image) - space : extent;
  }

  YPoint border;
  YFont* font = nullptr;  // null without a text
  YString text;
  bool isSingleLine = false;
  const YAlphaMask* mask = nullptr;
  const YBitmap* bitmap = nullptr;
  YPoint image;  // its size
  YAxis axis = YHorizontal;
  int32_t space = 0;
};

// Adds up the widths of the characters and starts again at each space or control character, line
// breaks included. If each character is 10 wide, "ab cde" gives 30.
int32_t GetWidestWord(YFont& font, const YString& text) {
  int32_t widest = 0;
  int32_t width = 0;
  for (int32_t i = 0; i < text.Length(); i = YNextCharacter(text, i)) {
    const char32_t character = YCharacterAt(text, i);
    width = character > U' ' ? width + font.GetCharacterWidth(character) : 0;
    widest = std::max(widest, width);
  }
  return widest;
}

/// The narrowest width at which a text is no higher than `height`, found by halving.
int32_t GetTextWidthForHeight(YFont& font, const YString& text, int32_t height) {
  int32_t tooNarrow = GetWidestWord(font, text);
  int32_t width = YMeasureText(font, text).x;
  // `width` is the narrowest known to do, `tooNarrow` the widest taken as not enough. From 40 and
  // 100 the first try is 70. If the text fits there and really uses 65, the search goes on between
  // 40 and 65; if it is too high, between 70 and 100. It ends when no whole number lies between
  // them.
  while (width - tooNarrow > 1) {
    const int32_t middle = (width + tooNarrow) / 2;
    const YPoint size = YMeasureText(font, text, middle);
    if (size.y <= height) {
      // The measured width, not the one tried, since the lines may leave some of it unused. This
      // saves steps.
      width = size.x;
    } else {
      tooNarrow = middle;
    }
  }
  return width;
}

/// Moves one axis of a rectangle to where a content of that extent stands in it. Whatever starts at
/// the beginning keeps all the room.
void Align(YAxis axis, YRect& rect, uint8_t alignment, int32_t extent) {
  // The vertical bits lie two places above the horizontal ones. Shifted down, top and bottom are
  // tested as left and right.
  const int place = alignment >> (axis == YVertical ? 2 : 0);
  if (place & YAlignLeft) return;
  const int32_t free = Length(axis, rect) - extent;
  Start(axis, rect) += place & YAlignRight ? free : free / 2;
  // The end belongs to the rectangle, hence the 1. For an extent of 40 in 0 to 99, 60 are free: at
  // the right it stands at 60 to 99, in the middle at 30 to 69.
  End(axis, rect) = Start(axis, rect) + extent - 1;
}

void DrawContentImage(const YContentData& content, const Parts& parts, YDrawer& drawer,
                      const YRect& rect) {
  auto alpha = YWeakenAlpha(static_cast<uint8_t>(drawer.GetStateAlpha()), content.imageAlpha);
  const YBitmap* bitmap = parts.bitmap;
  // Declared out here because `bitmap` may point to it until the drawing below is done.
  YBitmap colored;
  if (parts.mask) {
    const YColor color = drawer.GetStdColor(std::get<YSymbol>(content.image).color);
    parts.mask->ToColoredBitmap(colored, color.Weakened(alpha));
    if (colored.Size() != parts.image) colored.CreateScaledCopy(parts.image);
    bitmap = &colored;
    // The alpha is already in the colour of the mask. Passed on again, it would weaken the symbol
    // twice.
    alpha = 255;
  }
  if (!bitmap) return;
  drawer.DrawBitmapLayout(rect, *bitmap, bitmap->Bounds(), content.imageLayout, alpha,
                          YColorOp::AlphaBlend);
}

}  // namespace

// ---- What it shows

void YContentData::Clear() {
  // Everything not copied here goes back to its default, and that includes font, text layout and
  // colours. Callers that still need one of these must read it before.
  YContentData empty;
  empty.alignment = alignment;
  empty.borderX = borderX;
  empty.borderY = borderY;
  *this = std::move(empty);
}

void YContentData::SetText(YString newText) {
  text = std::move(newText);
  // `GetText` prefers the provider, so that the new text wouldn't show while there is one.
  textProvider = nullptr;
}

// Gives an empty text when there is none. `HasText` tells the two apart.
YString YContentData::GetText() const {
  if (textProvider) return textProvider();
  return text.value_or(YString());
}

void YContentData::SetBorders(YPoint borders) {
  borderX = static_cast<int16_t>(borders.x);
  borderY = static_cast<int16_t>(borders.y);
}

void YContentData::SetSTML(const YString& markup) {
  YWindowServices& services = YWindows::GetInstance()->GetServices();
  // The text layout is read for the argument, before `SetAttachedObject` clears it. This needs the
  // `YWindows` instance, which supplies the services.
  SetAttachedObject(services.MakeRichText(markup, textLayout & YTextSingleLine));
}

void YContentData::SetAttachedObject(std::unique_ptr<YContentObject> newObject) {
  // Has to come first, as it would drop the new object too.
  Clear();
  object = std::move(newObject);
}

void YContentData::Load(const YXMLItem& item) {
  if (const YString* markup = item.FindAttribute("stml")) {
    SetSTML(*markup);
  } else {
    if (const YString* value = item.FindAttribute("text")) SetText(*value);
    if (const YString* icon = item.FindAttribute("icon")) {
      image = YParseIdentifier<YStdIcon>(*icon);
    } else if (const YString* bitmap = item.FindAttribute("bitmap")) {
      image = YParseIdentifier<YStdBitmap>(*bitmap);
    }
  }
  // Read after the markup, because `SetSTML` clears the font. The other way round, an element with
  // both would lose it.
  if (const YString* value = item.FindAttribute("font")) font = YParseIdentifier<YStdFont>(*value);
  if (const YString* value = item.FindAttribute("alignment")) alignment = YParseAlignment(*value);
  // A border of its own on one axis leaves that of the style on the other.
  if (const YString* value = item.FindAttribute("borderx")) {
    borderX = static_cast<int16_t>(value->ToInteger());
  }
  if (const YString* value = item.FindAttribute("bordery")) {
    borderY = static_cast<int16_t>(value->ToInteger());
  }
  if (const YString* value = item.FindAttribute("spacebetweentextandbitmap")) {
    spaceBetweenTextAndImage = static_cast<int32_t>(value->ToInteger());
  }
}

// ---- Sizes

bool YContentData::IsWidthDependent() const {
  if (object) return object->IsWidthDependent();
  return HasText() && !(textLayout & YTextSingleLine);
}

YPoint YContentData::Measure(YDrawer& drawer) const {
  const Parts parts(*this, drawer);
  YPoint size = parts.image;
  if (object) {
    size.y = object->GetNaturalHeight(drawer, font);
    size.x = object->GetWidthForHeight(drawer, size.y, font);
  } else if (parts.font) {
    // An empty text still counts with the height of a line, so that a label doesn't collapse while
    // it has nothing to say.
    const YPoint extent = parts.text.IsEmpty() ? YPoint{0, parts.font->GetLineHeight()}
                                               : YMeasureText(*parts.font, parts.text);
    size = {parts.Join(YHorizontal, extent.x), parts.Join(YVertical, extent.y)};
  }
  // What has no width gets no border at the sides either, while the height always gets its own. An
  // empty text without an image, with a line height of 16 and borders of 3, measures 0 by 22.
  if (size.x > 0) size.x += 2 * parts.border.x;
  size.y += 2 * parts.border.y;
  return size;
}

int32_t YContentData::GetNaturalWidth(YDrawer& drawer) const {
  const Parts parts(*this, drawer);
  int32_t width = parts.image.x;
  if (object) {
    width = object->GetNaturalWidth(drawer, font);
  } else if (!parts.text.IsEmpty()) {
    // A single line can't be broken and needs its full width; other text can shrink to its longest
    // word. With an image of 16 at the left, a gap of 4, a longest word of 30 and borders of 5,
    // the result is 16 + 4 + 30 + 10 = 60.
    width = parts.Join(
        YHorizontal,
        parts.isSingleLine
            ? YMeasureText(*parts.font, parts.text, std::numeric_limits<int32_t>::max(), textLayout)
                  .x
            : GetWidestWord(*parts.font, parts.text));
  }
  return width + 2 * parts.border.x;
}

int32_t YContentData::GetNaturalHeight(YDrawer& drawer) const {
  const Parts parts(*this, drawer);
  int32_t height = parts.image.y;
  if (object) {
    height = object->GetNaturalHeight(drawer, font);
  } else if (!parts.text.IsEmpty()) {
    height = parts.Join(YVertical, YMeasureText(*parts.font, parts.text).y);
  }
  return height + 2 * parts.border.y;
}

int32_t YContentData::GetHeightForWidth(YDrawer& drawer, int32_t width, int32_t* usedWidth) const {
  const Parts parts(*this, drawer);
  // The border comes off before the text is wrapped, and an image beside the text after that. Of a
  // width of 100, with borders of 5, an image of 16 and a gap of 4, the text gets 70.
  const int32_t room = width - 2 * parts.border.x;
  YPoint size = parts.image;
  if (object) {
    size.y = object->GetHeightForWidth(drawer, room, size.x, font);
  } else if (!parts.text.IsEmpty()) {
    const YPoint extent =
        YMeasureText(*parts.font, parts.text, parts.GetTextRoom(YHorizontal, room), textLayout);
    size = {parts.Join(YHorizontal, extent.x), parts.Join(YVertical, extent.y)};
  }
  // Can be less than the width given, as wrapped lines seldom fill it.
  if (usedWidth) *usedWidth = size.x + 2 * parts.border.x;
  return size.y + 2 * parts.border.y;
}

int32_t YContentData::MeasureWidthForHeight(YDrawer& drawer, int32_t height) const {
  const Parts parts(*this, drawer);
  const int32_t room = height - 2 * parts.border.y;
  int32_t width = parts.image.x;
  if (object) {
    width = object->GetWidthForHeight(drawer, room, font);
  } else if (!parts.text.IsEmpty()) {
    // Only a text that wraps can trade height for width. At a height of 60, with borders of 5 and
    // an image of 16 above it with a gap of 4, it has 30 for its lines.
    const int32_t extent =
        parts.isSingleLine
            ? YMeasureText(*parts.font, parts.text).x
            : GetTextWidthForHeight(*parts.font, parts.text, parts.GetTextRoom(YVertical, room));
    width = parts.Join(YHorizontal, extent);
  }
  return width + 2 * parts.border.x;
}

// ---- Drawing

void YContentData::DrawContent(YDrawer& drawer, const YRect& rect) const {
  YRect place = rect;
  if (alignment != (YAlignLeft | YAlignTop)) {
    // First the height at the full width, then the narrowest width that keeps this height. A text
    // that takes two lines in a width of 200 may need only 140 for them, and is then centred as a
    // block of 140. The default alignment keeps the whole rectangle and skips this measuring.
    const int32_t height = GetHeightForWidth(drawer, rect.Width());
    const int32_t width = MeasureWidthForHeight(drawer, height);
    // Limited to the rectangle, so that the free room isn't negative and the content doesn't start
    // before it.
    Align(YHorizontal, place, alignment, std::min(width, rect.Width()));
    Align(YVertical, place, alignment, std::min(height, rect.Height()));
  }
  const Parts parts(*this, drawer);
  // Only after the alignment, because the measured sizes include the border.
  place = place.Shrunk(parts.border);
  const YDrawerClipGuard clip(drawer, rect);
  if (object) {
    const auto* color = std::get_if<YColor>(&textColor);
    object->Draw(drawer, place, font, color ? *color : YColor{0, 0, 0, 0});
    return;
  }

  // The image takes its extent from one end, the text has the rest.
  YRect textPlace = place;
  YRect imagePlace = place;
  // Without a text the image keeps the whole place, and `imageLayout` decides where in it the
  // picture stands.
  if (parts.font) {
    // In a place from 0 to 99, with an image of 16 and a gap of 4, an image at the left takes 0 to
    // 15 and the text 20 to 99. At the right it takes 84 to 99 and the text 0 to 79.
    const int32_t extent = Along(parts.axis, parts.image);
    if (imagePosition == YImagePosition::Left || imagePosition == YImagePosition::Above) {
      End(parts.axis, imagePlace) = Start(parts.axis, place) + extent - 1;
      Start(parts.axis, textPlace) += extent + parts.space;
    } else {
      Start(parts.axis, imagePlace) = End(parts.axis, place) - extent + 1;
      End(parts.axis, textPlace) -= extent + parts.space;
    }
    const YColor color = std::holds_alternative<YColor>(textColor)
                             ? std::get<YColor>(textColor)
                             : drawer.GetStdColor(std::get<YStdColor>(textColor));
    drawer.AlignedTextOut(*parts.font, textPlace, parts.text, textLayout, color.Weakened(textAlpha),
                          YColorOp::AlphaBlend);
  }
  DrawContentImage(*this, parts, drawer, imagePlace);
}

// ---- The shared handle

YContentDataRef YContentDataRef::FromText(YString text, uint8_t layout) {
  YContentData content;
  content.text = std::move(text);
  content.textLayout = layout;
  return YContentDataRef(std::move(content));
}

YContentDataRef YContentDataRef::FromImage(YContentImage image, uint8_t layout) {
  YContentData content;
  content.image = std::move(image);
  content.imageLayout = layout;
  return YContentDataRef(std::move(content));
}

YContentDataRef YContentDataRef::FromTextAndImage(YString text, YContentImage image,
                                                  YImagePosition position) {
  YContentData content;
  content.text = std::move(text);
  content.image = std::move(image);
  content.imagePosition = position;
  return YContentDataRef(std::move(content));
}

YContentDataRef YContentDataRef::FromAttachedObject(std::unique_ptr<YContentObject> object) {
  YContentData content;
  content.object = std::move(object);
  return YContentDataRef(std::move(content));
}

// An empty handle gets a new content, a sole holder keeps its own, and a shared one is copied,
// together with its object. Use the reference at once: a handle copied from this one later shares
// the data, and would see changes made through the old reference.
YContentData& YContentDataRef::MakeUnique() {
  if (!data_) {
    data_ = std::make_shared<YContentData>();
  } else if (data_.use_count() > 1) {
    data_ = std::make_shared<YContentData>(*data_);
  }
  return *data_;
}
