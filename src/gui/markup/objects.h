#pragma once

#include <variant>

#include "gui/markup/item.h"

/// Something of a size of its own that places itself in its cell: below other items, or in a line
/// of text.
class YSTMLObject : public YSTMLItem {
 public:
  virtual YPoint GetNaturalSize(YSTMLContext& context) const = 0;
  std::unique_ptr<YSTMLObject> CloneObject() const {
    return std::unique_ptr<YSTMLObject>(static_cast<YSTMLObject*>(Clone().release()));
  }

  void Layout(YSTMLContext& context, YPoint room) override;
  int32_t GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t GetMinWidth(YSTMLContext& context) override { return GetNaturalSize(context).x; }
  int32_t GetMinHeight(YSTMLContext& context) override { return GetNaturalSize(context).y; }
  bool IsWrapping() const override { return false; }
  void Draw(YSTMLContext& context, const YRect& rect, bool inverted) override;

  YSTMLSize width;
  YSTMLSize height;
  YSTMLPlacement alignX = YSTMLPlacement::Begin;
  YSTMLPlacement alignY = YSTMLPlacement::Center;

 protected:
  virtual void DrawObject(YSTMLContext& context, const YRect& rect, bool inverted) const = 0;
};

/// A picture of the style, or one that the program has added to the rich text.
struct YSTMLImage : YSTMLObject {
  /// A number is the key of an added picture.
  std::variant<std::monostate, int32_t, YStdIcon, YStdBitmap> source;

  std::unique_ptr<YSTMLItem> Clone() const override { return std::make_unique<YSTMLImage>(*this); }
  YPoint GetNaturalSize(YSTMLContext& context) const override;
  void DrawObject(YSTMLContext& context, const YRect& rect, bool inverted) const override;

 private:
  const YBitmap* FindBitmap(YSTMLContext& context) const;
};

struct YSTMLLine : YSTMLObject {
  int32_t thickness = 1;
  YStdColor color = YStdColor::Shape;
  uint8_t alpha = 200;
  YPoint space = {6, 6};  // on each side

  std::unique_ptr<YSTMLItem> Clone() const override { return std::make_unique<YSTMLLine>(*this); }
  YPoint GetNaturalSize(YSTMLContext& context) const override;
  void DrawObject(YSTMLContext& context, const YRect& rect, bool inverted) const override;
};

struct YSTMLRectangle : YSTMLObject {
  YColor color = YColor::FromRGB(0xFF0000);
  YColor frameColor = {0, 0, 0, 0};

  std::unique_ptr<YSTMLItem> Clone() const override {
    return std::make_unique<YSTMLRectangle>(*this);
  }
  YPoint GetNaturalSize(YSTMLContext&) const override { return {1, 1}; }
  void DrawObject(YSTMLContext& context, const YRect& rect, bool inverted) const override;
};

/// A value as a bar that starts at the middle value.
struct YSTMLIndicator : YSTMLObject {
  YColor color = YColor::FromRGB(0xFF0000);
  YColor frameColor = YColor::FromRGB(0);
  double value = 0;
  double minimum = 0;
  double maximum = 1;
  double middle = 0;

  std::unique_ptr<YSTMLItem> Clone() const override {
    return std::make_unique<YSTMLIndicator>(*this);
  }
  YPoint GetNaturalSize(YSTMLContext&) const override { return {1, 1}; }
  void DrawObject(YSTMLContext& context, const YRect& rect, bool inverted) const override;
};
