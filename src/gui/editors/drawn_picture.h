#pragma once

#include <functional>
#include <utility>

#include "gui/draw/drawer.h"
#include "gui/window/content.h"

/// A small picture for buttons and menus. It is drawn anew each time, in the colours of what it
/// lies on and at the scale of the style.
class YDrawnPicture : public YContentObject {
 public:
  using Draws = std::function<void(YDrawer& drawer, const YRect& place)>;
  /// The size is the one for the factor 1.
  YDrawnPicture(YPoint size, Draws draws) : size_(size), draws_(std::move(draws)) {}
  static YContentDataRef Make(YPoint size, Draws draws) {
    return YContentDataRef::FromAttachedObject(
        std::make_unique<YDrawnPicture>(size, std::move(draws)));
  }

  std::unique_ptr<YContentObject> Clone() const override {
    return std::make_unique<YDrawnPicture>(*this);
  }
  bool IsWidthDependent() const override { return false; }
  int32_t GetNaturalWidth(YDrawer& drawer, YStdFont) override { return drawer.ScaleX(size_.x); }
  int32_t GetNaturalHeight(YDrawer& drawer, YStdFont) override { return drawer.ScaleY(size_.y); }
  int32_t GetWidthForHeight(YDrawer& drawer, int32_t, YStdFont font) override {
    return GetNaturalWidth(drawer, font);
  }
  int32_t GetHeightForWidth(YDrawer& drawer, int32_t, int32_t& usedWidth, YStdFont font) override {
    usedWidth = GetNaturalWidth(drawer, font);
    return GetNaturalHeight(drawer, font);
  }
  void Draw(YDrawer& drawer, const YRect& rect, YStdFont font, YColor) override {
    const YPoint size = {GetNaturalWidth(drawer, font), GetNaturalHeight(drawer, font)};
    draws_(drawer, {rect.left, rect.top, rect.left + size.x - 1, rect.top + size.y - 1});
  }

 private:
  YPoint size_;
  Draws draws_;
};
