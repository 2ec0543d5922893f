#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "gui/draw/drawer.h"
#include "gui/style/style_source.h"

/// A picture of the style file. Its corners keep their size, and the rest fills what lies between.
struct YStyleImage {
  void ReadAttributes(const YXMLItem& item);
  /// Reads the picture itself, in the user's colours.
  void Load(const YXMLItem& item, const YStyleSource& source);

  YPoint minimum;  // smaller rectangles aren't drawn with it
  YPoint corner;
  YBitmapFill fill = YBitmapFill::Stretch;  // of the centre; then of the upper and lower edges
  YBitmapFill horizontalFill = YBitmapFill::Stretch;
  YBitmapFill verticalFill = YBitmapFill::Stretch;
  YStyleSource::Tint tint;
  std::shared_ptr<const YBitmap> bitmap;
};

/// How something looks in one state: a picture, a fill and an outline, each of them optional.
struct YStyleElementState {
  void ReadAttributes(const YXMLItem& item);
  /// `inherited` holds what the element says for the pictures of all its states.
  void Load(const YXMLItem& item, const YStyleSource& source, YStyleImage inherited);

  YPoint GetNaturalSize() const;
  /// The size of the first picture.
  YPoint GetImageSize() const;

  void Draw(YDrawer& drawer, const YRect& rect, uint8_t stateAlpha) const;
  /// Draws the picture in its own size, placed by bits of `YDrawer::BitmapLayout`.
  void DrawWithLayout(YDrawer& drawer, const YRect& rect, uint8_t layout, uint8_t stateAlpha) const;

  YPoint size;
  bool minimalSizeByCorners = false;
  int32_t cornerSize = 0;
  YColorOp op = YColorOp::AlphaBlend;
  uint8_t alpha = 255;  // of the picture
  YColor color = {0, 0, 0, 0};
  YColor rectangleColor = {0, 0, 0, 0};
  YPoint rectangleBorder;
  int32_t gradient = 16;  // how much the fill of a square rectangle changes towards its middle
  std::vector<YStyleImage> images;  // the first one that fits is drawn

 private:
  const YStyleImage* FindImage(const YRect& rect) const;
  void DrawColors(YDrawer& drawer, const YRect& rect, uint8_t stateAlpha, bool withGradient) const;
};

/// The look of one thing in all its states. Those that the style doesn't describe look like others,
/// but with an alpha of their own.
class YStyleElement {
 public:
  void Load(const YXMLItem& item, const YStyleSource& source);

  void Draw(YDrawer& drawer, const YRect& rect, uint8_t drawState) const;
  void DrawWithLayout(YDrawer& drawer, const YRect& rect, uint8_t layout, uint8_t drawState) const;

  const YStyleElementState& GetNormal() const { return states_[Normal]; }
  /// Lets the least width of the first picture follow the user's sizes.
  void ScaleMinimalWidth(double factor);

  YPoint border;  // between frame and content
  YPoint contentOffset;

 protected:
  /// The state's own look, or else the one that comes nearest.
  const YStyleElementState& FindLook(uint8_t drawState) const;

 private:
  enum State {
    Normal,
    Focused,
    Highlighted,
    FocusedHighlighted,
    Clicked,
    ClickedHighlighted,
    Disabled,
    kStates
  };
  static State GetState(uint8_t drawState);

  std::array<YStyleElementState, kStates> states_;
  std::array<bool, kStates> present_{};
  std::array<uint8_t, kStates> alphas_{};
};

/// The band at the upper edge of a control, with its title.
struct YStyleCaption : YStyleElement {
  void Load(const YXMLItem& item, const YStyleSource& source);
  /// Makes the band high enough for text and buttons of that height.
  void MakeRoomFor(int32_t content);
  /// Of pictures that are higher the band shows the upper part.
  void DrawBand(YDrawer& drawer, const YRect& band, uint8_t drawState) const;

  YColor textColor = YColor::FromRGB(0xFFFFFF);
  YColorOp textOp = YColorOp::AlphaBlend;
  YStdFont font = YStdFont::Normal;
  int32_t height = 0;  // with the distance to what lies below
  int32_t topBorder = 0;
  int32_t imageHeight = 0;
  YRect contentBorder = {0, 0, 0, 0};
  int32_t textOffset = 0;
  bool backgroundUnderCaption = false;  // the background begins below the band
  bool centerText = true;
};

struct YStyleCaptionedElement : YStyleElement {
  void Load(const YXMLItem& item, const YStyleSource& source);
  /// Null without a caption.
  const YStyleCaption* GetCaption(YCaptionType type) const;
  void DrawWithCaption(YDrawer& drawer, const YRect& rect, YCaptionType type,
                       uint8_t drawState) const;

  std::array<YStyleCaption, 3> captions;
};

struct YStyleButtonElement : YStyleElement {
  void Load(const YXMLItem& item, const YStyleSource& source);

  YPoint contentMove;  // while it is pressed
};

struct YStyleCheckElement {
  void Load(const YXMLItem& item, const YStyleSource& source);

  YStyleElement image;
  std::array<YStyleElement, 3> marks;  // by `YCheckBoxState`
};

/// Trackers and progress bars.
struct YStyleValueElement : YStyleElement {
  void Load(const YXMLItem& item, const YStyleSource& source);

  YStyleElement selector;
  YStyleElement valueButton;
  bool selectorOverlay = false;  // the selector leaves parts of the ground visible
  int32_t borderSize = 0;
  bool enableValueButton = false;
};

/// Rotators and knobs.
struct YStyleRotaryElement {
  /// What the definition leaves out stays. `dialSource` is for the dial itself.
  void Load(const YXMLItem& item, const YStyleSource& source, const YStyleSource& dialSource);

  YStyleElement image;
  YStyleElement selector;
  YStyleElement valueButton;
  double baseAngle = 0;
  double selectorRatio = 0;
};

struct YStyleScrollBarElement : YStyleElement {
  void Load(const YXMLItem& item, const YStyleSource& source);

  YStyleElement locator;
  int32_t arrowSize = 0;
};

/// Tab sets and menu bars.
struct YStyleItemsElement : YStyleElement {
  void Load(const YXMLItem& container, const YStyleSource& source);

  YStyleElement item;
  YStyleElement selectedItem;
};
