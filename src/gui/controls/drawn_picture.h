#pragma once

#include <functional>
#include <utility>

#include "gui/draw/drawer.h"
#include "gui/window/content.h"

/// A small picture for buttons and menus, with or without a text behind it. It is drawn anew each
/// time, in the colours of what it lies on and at the scale of the style.
class YDrawnPicture : public YContentObject {
 public:
  using Draws = std::function<void(YDrawer& drawer, const YRect& place)>;
  /// The size is the one for the factor 1.
  static YContentDataRef Make(YPoint size, Draws draws, YString text = {});

  YDrawnPicture(YPoint size, Draws draws, YString text = {})
      : size_(size), draws_(std::move(draws)), text_(std::move(text)) {}

  std::unique_ptr<YContentObject> Clone() const override {
    return std::make_unique<YDrawnPicture>(*this);
  }
  bool IsWidthDependent() const override { return false; }
  int32_t GetNaturalWidth(YDrawer& drawer, YStdFont font) override;
  int32_t GetNaturalHeight(YDrawer& drawer, YStdFont) override { return drawer.ScaleY(size_.y); }
  int32_t GetWidthForHeight(YDrawer& drawer, int32_t, YStdFont font) override {
    return GetNaturalWidth(drawer, font);
  }
  int32_t GetHeightForWidth(YDrawer& drawer, int32_t, int32_t& usedWidth, YStdFont font) override {
    usedWidth = GetNaturalWidth(drawer, font);
    return GetNaturalHeight(drawer, font);
  }
  void Draw(YDrawer& drawer, const YRect& rect, YStdFont font, YColor textColor) override;

 private:
  static constexpr int32_t kTextDistance = 6;

  YPoint size_;
  Draws draws_;
  YString text_;
};
