#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "gui/draw/color.h"
#include "gui/draw/geometry.h"
#include "gui/draw/style_items.h"
#include "gui/window/axis.h"

class YBitmap;
class YDrawer;
class YFont;
class YSTML;

/// What the items of a rich text share while it is measured or drawn.
class YSTMLContext {
 public:
  YSTMLContext(YDrawer& target, const YSTML& text, YStdFont font);

  /// The default one for `kControlFont`.
  YFont& GetFont(YStdFont font);
  /// The default text colour without one.
  YColor GetColor(std::optional<YStdColor> color) const;

  YDrawer& drawer;
  const YSTML& document;
  YColor textColor;

 private:
  const YStdFont defaultFont_;
  /// Every line asks for them; those of a style stay where they are.
  std::array<YFont*, 8> fonts_{};
};

/// A length as tags give it.
struct YSTMLSize {
  enum Unit : uint8_t { Pixels, Percent, Standard };
  Unit unit = Pixels;
  int32_t value = 0;  // a `YStdSize` for the last one

  static YSTMLSize FromStandard(YStdSize size) { return {Standard, static_cast<int32_t>(size)}; }
  /// Nothing was asked for: the natural size.
  bool IsNatural() const { return unit != Standard && value == 0; }
  /// For all but percentages.
  int32_t GetPixels(YSTMLContext& context, YAxis axis) const;
  /// At least the natural length; a length in pixels takes no more than there is.
  int32_t Raise(YSTMLContext& context, YAxis axis, int32_t natural, int32_t available) const;
};

/// Where something stands in more room than it needs.
enum class YSTMLPlacement : uint8_t { Begin, Center, End };

/// A part of a rich text: a paragraph, a row of a table, a line. Items stand below each other.
///
/// `inverted` tells whether what lies below is drawn in the inverse of its usual colours.
class YSTMLItem {
 public:
  YSTMLItem() = default;
  virtual ~YSTMLItem() = default;
  YSTMLItem& operator=(const YSTMLItem&) = delete;

  virtual std::unique_ptr<YSTMLItem> Clone() const = 0;

  /// Finds the height at which the item will be drawn, and keeps it.
  virtual void Layout(YSTMLContext& context, YPoint room) = 0;
  int32_t GetHeight() const { return height_; }

  /// Also raises `usedWidth` to what it needs.
  virtual int32_t GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) = 0;
  virtual int32_t GetMinWidth(YSTMLContext& context) = 0;
  /// With each paragraph on one line.
  virtual int32_t GetMinHeight(YSTMLContext& context) = 0;
  virtual bool IsWrapping() const = 0;

  virtual void Draw(YSTMLContext& context, const YRect& rect, bool inverted) = 0;

  struct Background {
    /// The colour of texts, with the content in its inverse.
    bool isInverse = false;
    /// The colour of texts with this alpha, or else a colour; neither without alpha.
    uint8_t textAlpha = 0;
    YColor color = {0, 0, 0, 0};
    /// As many lines, one within the other.
    int32_t border = 0;
    uint8_t borderAlpha = 255;
  };
  Background background;

 protected:
  YSTMLItem(const YSTMLItem&) = default;
  /// Returns whether the content is drawn inverted.
  bool DrawBackground(YSTMLContext& context, YRect rect, bool inverted) const;

  int32_t height_ = 0;
};

/// Holds items below each other. The rich text itself is one, and so is each cell of a table.
class YSTMLContainer : public YSTMLItem {
 public:
  YSTMLContainer() = default;

  std::unique_ptr<YSTMLItem> Clone() const override;
  void Layout(YSTMLContext& context, YPoint room) override;
  int32_t GetHeightForWidth(YSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t GetMinWidth(YSTMLContext& context) override;
  int32_t GetMinHeight(YSTMLContext& context) override;
  bool IsWrapping() const override;
  void Draw(YSTMLContext& context, const YRect& rect, bool inverted) override;

  std::vector<std::unique_ptr<YSTMLItem>> items;

 protected:
  YSTMLContainer(const YSTMLContainer& other);
  void DrawItems(YSTMLContext& context, YRect rect, bool inverted);
};
