/*
 * Checks how a style element turns its XML into pixels and sizes: which look serves a state, what
 * is inherited and how colours are worked out. Each test builds an Element from a snippet, draws
 * it over black and reads back one pixel, or asks for the sizes. The expected numbers therefore
 * hold the effects of blending and rounding too.
 */
#include "gui/style/style_element.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "gui/draw/bitmap_drawer.h"
#include "io/files/memory_stream.h"
#include "support/printers.h"

namespace {
constexpr uint8_t kEnabled = YDrawEnabled;
constexpr uint8_t kFocused = kEnabled | YDrawFocused;
constexpr uint8_t kHot = kEnabled | YDrawHighlighted;
constexpr uint8_t kPressed = kEnabled | YDrawClicked;

/// An element of a definition, which may have main colours.
struct Element {
  explicit Element(const std::string& xml, const std::string& root = "<style/>") {
    // The root goes into the archive before the element is loaded, since the main colours come
    // from there.
    Parse(archive.GetIndex(), root);
    YXMLItem item;
    Parse(item, xml);
    element.Load(item, YStyleSource(archive));
  }
  /// Takes ' for a quotation mark.
  static void Parse(YXMLItem& item, std::string xml) {
    std::replace(xml.begin(), xml.end(), '\'', '"');
    YMemoryStream stream;
    // The stream is attached to the buffer of xml, which is a copy of the caller's text and
    // outlives the stream.
    stream.Attach(xml.data(), static_cast<int64_t>(xml.size()));
    item.LoadFromStream(stream);
  }
  /// What a black pixel becomes, as 0xRRGGBB.
  uint32_t Draw(uint8_t state, YPoint size = {1, 1}, YPoint place = {}) const {
    YBitmap bitmap(size);
    // Black ground makes the results easy to foresee: a translucent colour just gets darker.
    for (int32_t i = 0; i < size.x * size.y; ++i) bitmap.Pixels()[i] = YColor::FromRGB(0);
    YDrawerToYBitmap drawer(bitmap);
    element.Draw(drawer, bitmap.Bounds(), state);
    const YColor pixel = bitmap.Row(place.y)[place.x];
    return static_cast<uint32_t>(pixel.red << 16 | pixel.green << 8 | pixel.blue);
  }

  YResourceArchive archive;
  YStyleElement element;
};

TEST(StyleElement, MissingStatesLookLikeTheNearestOne) {
  const Element element(
      "<image Gradient='0' op='Copy'><normal color='000001'/><hl color='000002'/>"
      "<focused color='000003'/><clickedhl color='000004'/></image>");
  // Focus goes before hot: both together give 3. Pressed alone has no look of its own here and
  // gives the normal one, but pressed and hot gives 4 with or without the focus. Without the
  // enabled bit the other bits don't count, and the look is normal.
  const struct {
    uint8_t state;
    uint32_t look;
  } cases[] = {{kEnabled, 1},
               {kHot, 2},
               {kFocused, 3},
               {kFocused | kHot, 3},
               {kPressed, 1},
               {kPressed | kFocused, 3},
               {kPressed | kHot, 4},
               {kPressed | kHot | kFocused, 4},
               {0, 1},
               {YDrawHighlighted | YDrawFocused, 1}};
  for (const auto& [state, look] : cases) EXPECT_EQ(element.Draw(state), look) << int{state};
}

TEST(StyleElement, EachStateHasItsOwnAlphaWhateverItLooksLike) {
  const Element element(
      "<image Gradient='0' color='0000FF' Disabledalpha='100' clickedalpha='50' "
      "FocusedHLalpha='300'><normal/></image>");
  EXPECT_EQ(element.Draw(kEnabled), 255u);
  EXPECT_EQ(element.Draw(0), 99u);
  // Full blue over black comes out one below the alpha: 100 gives 99 and 50 gives 49. Of 300 only
  // 300 - 256 = 44 is left, which gives 43.
  EXPECT_EQ(element.Draw(kPressed), 49u);
  EXPECT_EQ(element.Draw(kFocused | kHot), 43u) << "the low 8 bits of 300";
}

TEST(StyleElement, StatesAndPicturesInheritWhatTheyDontSay) {
  const Element element(
      "<image width='7' height='x' hcorner='5' minw='3'>"
      "<normal height='4'/><hl width=''><image id='none'/><image id='none' "
      "minw='20'/></hl></image>");
  // The width 7 comes from the element, while the state's own height 4 replaces the one that is no
  // number.
  EXPECT_EQ(element.element.GetNormal().GetNaturalSize(), (YPoint{7, 4}));
  const Element pictures(
      "<image hcorner='5' minw='3' minimalsizebycorners='1'>"
      "<normal><image id='none'/><image id='none' minw='20' vcorner='2'/></normal></image>");
  // The second picture's own minw of 20 replaces the inherited 3, and the state is as wide as its
  // most demanding picture.
  EXPECT_EQ(pictures.element.GetNormal().GetNaturalSize(), (YPoint{20, 5}));
  EXPECT_EQ(pictures.element.GetNormal().GetImageSize(), (YPoint{1, 1}));
}

TEST(StyleElement, SquareFillsChangeTowardsTheirMiddle) {
  // Of the nine rows, 0 is the edge and 4 the middle. A mid grey gets darker towards it, but black
  // can only get lighter.
  const struct {
    const char* color;
    uint32_t edge;
    uint32_t middle;
  } cases[] = {{"808080", 0x7F7F7F, 0x6F6F6F}, {"000000", 0x000000, 0x0F0F0F}};
  for (const auto& [color, edge, middle] : cases) {
    const Element element(std::string("<image op='Copy' color='") + color + "'><normal/></image>");
    EXPECT_EQ(element.Draw(kEnabled, {1, 9}, {0, 0}), edge);
    EXPECT_EQ(element.Draw(kEnabled, {1, 9}, {0, 4}), middle);
  }
}

TEST(StyleElement, ColoursFollowTheMainColours) {
  const char* blue = "<style maincolor0='0000FFFF'/>";
  const std::string start = "<image Gradient='0' op='Copy' color='646464' changecolortomain0='255'";
  // With 255 the colour goes over to the main colour entirely: grey 0x64 becomes blue of about the
  // same strength. Without saturation it stays grey, and a 0 in the state overrides the element
  // and leaves 0x64 as it is.
  EXPECT_EQ(Element(start + "><normal/></image>", blue).Draw(kEnabled), 0x000063u);
  EXPECT_EQ(Element(start + " colorizewithsaturation='0'><normal/></image>", blue).Draw(kEnabled),
            0x636363u);
  EXPECT_EQ(Element(start + "><normal changecolortomain0='0'/></image>", blue).Draw(kEnabled),
            0x646464u);
}

TEST(StyleElement, AFaultyDefinitionSaysWhatIsMissing) {
  // Only the normal look is required, as it is what the other states fall back on.
  EXPECT_EQ(MessageOf([] { Element("<image/>"); }), "Could not find required subitem (normal).");
  EXPECT_EQ(MessageOf([] { Element("<image><normal><image/></normal></image>"); }),
            "Could not find required attribute (id).");
}
}  // namespace
