#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/object.h"
#include "gui/draw/bitmap.h"
#include "gui/draw/color.h"
#include "gui/draw/drawing_modes.h"
#include "gui/draw/geometry.h"
#include "gui/draw/style_items.h"
#include "text/string.h"

class YAlphaMask;
class YFont;

/// How a control looks just now; styles choose colours and icons by it.
enum YDrawState : uint8_t {
  YDrawEnabled = 1,
  YDrawFocused = 2,
  YDrawHighlighted = 4,
  YDrawClicked = 8,
};

enum class YGradient : int32_t { LeftToRight = 1, TopToBottom = 2 };

/// The one interface through which controls, styles, graphs and editors draw. This class itself is
/// a view onto another drawer: it moves what it is given by an origin and hands it on, so that a
/// control draws in coordinates of its own. `YDrawerToYBitmap` draws into a bitmap.
///
/// `alpha` weakens a whole picture, 255 being all of it. A drawing operation never throws.
class YDrawer : public YObject {
 public:
  /// A view without a size reaches to the right and lower end of `inner`.
  explicit YDrawer(YDrawer& inner, YPoint origin = {}, YPoint size = {})
      : inner_(&inner), origin_(origin), size_(size) {}

  virtual int32_t Width() const;
  virtual int32_t Height() const;

  /// What the style of the control being drawn provides. These are for drawers that a style stands
  /// behind, and for views onto them. A picture that the style lacks is an empty bitmap.
  virtual const YBitmap& GetStdIcon(YStdIcon icon);
  virtual const YBitmap& GetStdBitmap(YStdBitmap bitmap);
  /// The font -1 is the control's own.
  virtual YFont& GetStdFont(YStdFont font);
  virtual YColor GetStdColor(YStdColor color);
  virtual int32_t GetStyleValue(YStdSize value);
  /// With which alpha pictures are drawn in the present state.
  virtual int32_t GetStateAlpha();
  virtual int32_t ScaleX(int32_t x);
  virtual int32_t ScaleY(int32_t y);
  /// Bits of `YDrawState`.
  virtual uint8_t GetState() const;
  virtual void SetState(uint8_t state);

  /// Prefer `YDrawerClipGuard` to setting the clip rectangle and setting it back.
  virtual YRect GetClipRect() const;
  virtual void SetClipRect(const YRect& clip);

  /// Fills `rect` with copies of a part of a bitmap, from the top left corner on.
  virtual void PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                      uint8_t alpha, YColorOp op);
  virtual void BitBlt(const YRect& rect, const YBitmap& source, YPoint sourcePoint, uint8_t alpha,
                      YColorOp op);
  /// Draws a colour where the mask covers.
  virtual void AlphaMask(const YRect& rect, const YAlphaMask& mask, YPoint maskPoint, YColor color,
                         YColorOp op);
  virtual void StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                          uint8_t alpha, YColorOp op);
  /// Stretches along one axis, horizontally or vertically, and repeats along the other.
  virtual void StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                           uint8_t alpha, YColorOp op);
  virtual void StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                           uint8_t alpha, YColorOp op);

  /// How `DrawBitmapLayout` places a bitmap. Without a bit for an axis it is centred there.
  enum BitmapLayout : uint8_t {
    LayoutLeft = 1,
    LayoutRight = 2,
    LayoutFillWidth = 4,
    LayoutTop = 8,
    LayoutBottom = 16,
    LayoutFillHeight = 32,
  };
  /// Places a bitmap in `rect`; one that is too large is made smaller and keeps its proportions.
  void DrawBitmapLayout(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                        uint8_t layout, uint8_t alpha, YColorOp op);

  /// `layout` holds bits of `YTextFlags`.
  virtual void AlignedTextOut(YFont& font, const YRect& rect, const YString& text, uint8_t layout,
                              YColor color, YColorOp op);

  /// Lines begin where the last one ended or where `MoveTo` set the pen. The integer and the
  /// floating-point operations each have a pen of their own.
  virtual void MoveTo(YPoint point);
  virtual void LineTo(YPoint point, YColor color, YColorOp op);
  virtual void MoveToF(YPointF point);
  virtual void LineToF(YPointF point, YColor color, YColorOp op);
  /// The two colours alternate like the fields of a chess board.
  virtual void DrawDottedLine(YPoint from, YPoint to, YColor even, YColor odd);

  virtual void Rectangle(const YRect& rect, YColor color, YColorOp op);
  virtual void FillRectangle(const YRect& rect, YColor color, YColorOp op);

  virtual void FillRectangleGradient(const YRect& rect, YColor first, YColor second,
                                     YGradient direction, YColorOp op);
  virtual void RoundRectangle(const YRect& rect, int32_t radius, YColor color, YColorOp op);
  virtual void FillRoundRectangle(const YRect& rect, int32_t radius, YColor color, YColorOp op);
  virtual void Circle(YPoint center, int32_t radius, YColor color, YColorOp op);
  virtual void FillCircle(YPoint center, int32_t radius, YColor color, YColorOp op);
  virtual void PolyLine(std::span<const YPoint> points, YColor color, YColorOp op);
  virtual void FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op);

  /// Opaque black outside the clip rectangle.
  virtual YColor GetPixel(YPoint point) const;
  virtual void SetPixel(YPoint point, YColor color);

  /// Fills `rect` with a part of a bitmap, stretched or repeated along each axis.
  void DrawBitmapFill(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                      YBitmapFill fill, uint8_t alpha, YColorOp op);
  /// Draws a bitmap as a frame with a border of that width and height: the corners keep their size,
  /// and each edge and the centre are filled in their own way.
  void DrawBitmapFrame(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                       YPoint border, YBitmapFill center, YBitmapFill topAndBottom,
                       YBitmapFill leftAndRight, uint8_t alpha, YColorOp op);

  /// Fills `rect` so that it looks slightly rounded: towards the middle row a bright colour becomes
  /// darker by `change`, and a dark one brighter.
  void FillRounded(const YRect& rect, YColor color, YColorOp op = YColorOp::AlphaBlend,
                   uint8_t change = 16);

  /// How strongly larger text is shadowed; 0 draws no shadow.
  uint8_t textShadowAlpha = 0;

 protected:
  /// For drawers that draw themselves.
  YDrawer() = default;

 private:
  std::vector<YPoint> Translated(std::span<const YPoint> points) const;

  YDrawer* inner_ = nullptr;
  YPoint origin_;
  YPoint size_;
};

/// Narrows the clip rectangle of a drawer to `area` as long as the guard lives.
class YDrawerClipGuard {
 public:
  YDrawerClipGuard(YDrawer& drawer, const YRect& area)
      : drawer_(drawer), saved_(drawer.GetClipRect()) {
    drawer.SetClipRect(saved_ & area);
  }
  ~YDrawerClipGuard() { drawer_.SetClipRect(saved_); }
  YDrawerClipGuard(const YDrawerClipGuard&) = delete;
  YDrawerClipGuard& operator=(const YDrawerClipGuard&) = delete;

 private:
  YDrawer& drawer_;
  YRect saved_;
};
