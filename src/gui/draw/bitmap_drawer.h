#pragma once

#include "gui/draw/drawer.h"

enum class YBlitAxis;

/// Draws into a bitmap, inside its clip rectangle and in its coordinates. It is made on demand and
/// lighter than the bitmap, which must outlive it. Drawers onto one bitmap share its pens and clip.
class YDrawerToYBitmap : public YDrawer {
 public:
  /// `nativeShapes` lets opaque shapes on a native bitmap take the fast road without smooth edges.
  explicit YDrawerToYBitmap(YBitmap& target, bool nativeShapes = false)
      : target_(target), nativeShapes_(nativeShapes) {}

  int32_t Width() const override { return target_.Width(); }
  int32_t Height() const override { return target_.Height(); }
  YRect GetClipRect() const override { return target_.GetClipRect(); }
  void SetClipRect(const YRect& clip) override { target_.SetClipRect(clip); }

  void PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, uint8_t alpha,
              YColorOp op) override;
  void BitBlt(const YRect& rect, const YBitmap& source, YPoint sourcePoint, uint8_t alpha,
              YColorOp op) override;
  void AlphaMask(const YRect& rect, const YAlphaMask& mask, YPoint maskPoint, YColor color,
                 YColorOp op) override;
  void StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, uint8_t alpha,
                  YColorOp op) override;
  void StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect, uint8_t alpha,
                   YColorOp op) override;
  void StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect, uint8_t alpha,
                   YColorOp op) override;
  void AlignedTextOut(YFont& font, const YRect& rect, const YString& text, uint8_t layout,
                      YColor color, YColorOp op) override;

  void MoveTo(YPoint point) override { target_.penPosition = point; }
  void LineTo(YPoint point, YColor color, YColorOp op) override;
  void MoveToF(YPointF point) override { target_.penPositionF = point; }
  void LineToF(YPointF point, YColor color, YColorOp op) override;
  void DrawDottedLine(YPoint from, YPoint to, YColor even, YColor odd) override;

  void Rectangle(const YRect& rect, YColor color, YColorOp op) override;
  void FillRectangle(const YRect& rect, YColor color, YColorOp op) override;
  void FillRectangleGradient(const YRect& rect, YColor first, YColor second, YGradient direction,
                             YColorOp op) override;
  void RoundRectangle(const YRect& rect, int32_t radius, YColor color, YColorOp op) override;
  void FillRoundRectangle(const YRect& rect, int32_t radius, YColor color, YColorOp op) override;
  void Circle(YPoint center, int32_t radius, YColor color, YColorOp op) override;
  void FillCircle(YPoint center, int32_t radius, YColor color, YColorOp op) override;
  void PolyLine(std::span<const YPoint> points, YColor color, YColorOp op) override;
  void FillPolygon(std::span<const YPoint> points, YColor color, YColorOp op) override;

  YColor GetPixel(YPoint point) const override;
  void SetPixel(YPoint point, YColor color) override;

  /// Makes a native bitmap of that size; one that has the size already keeps its pixels.
  static void CreateBitmap(YBitmap& bitmap, YPoint size);
  /// Tells that the pixels of a bitmap have changed, so that the next blit from it sees them.
  static void UpdateBitmap(YBitmap& bitmap) { bitmap.ForgetPremultipliedPixels(); }

 private:
  void DrawPart(const YRect& rect, const YBitmap& source, const YRect& sourceRect,
                YBlitAxis horizontal, YBlitAxis vertical, uint8_t alpha, YColorOp op);
  bool DrawsNatively(YColor color, YColorOp op) const;
  void DrawNativeOutline(std::span<const YPoint> points, YColor color, YColorOp op);

  YBitmap& target_;
  bool nativeShapes_;
};
