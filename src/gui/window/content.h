#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <variant>

#include "core/object.h"
#include "gui/draw/color.h"
#include "gui/draw/drawing_modes.h"
#include "gui/draw/geometry.h"
#include "gui/draw/style_items.h"
#include "gui/draw/text_flags.h"
#include "text/formatter.h"
#include "text/string.h"

class YAlphaMask;
class YBitmap;
class YDrawer;
class YXMLItem;

/// Stands for the font of the control that is being drawn.
constexpr YStdFont kControlFont = static_cast<YStdFont>(-1);

/// What a content shows in place of text and image: something that measures and draws itself. Rich
/// text is such an object; `gui/markup/` implements it.
class YContentObject : public YObject {
 public:
  /// A content that is copied gets an object of its own.
  virtual std::unique_ptr<YContentObject> Clone() const = 0;

  /// Whether the height depends on the width.
  virtual bool IsWidthDependent() const = 0;
  /// The narrowest width that makes sense, and the height when nothing wraps.
  virtual int32_t GetNaturalWidth(YDrawer& drawer, YStdFont font) = 0;
  virtual int32_t GetNaturalHeight(YDrawer& drawer, YStdFont font) = 0;
  /// The narrowest width at which it is no higher than `height`.
  virtual int32_t GetWidthForHeight(YDrawer& drawer, int32_t height, YStdFont font) = 0;
  /// Also how much of the width is really used.
  virtual int32_t GetHeightForWidth(YDrawer& drawer, int32_t width, int32_t& usedWidth,
                                    YStdFont font) = 0;
  /// A colour without alpha stands for the text colour of the style.
  virtual void Draw(YDrawer& drawer, const YRect& rect, YStdFont font, YColor textColor) = 0;
};

/// Owns an object that is copied when its owner is copied.
template <class T>
class YClonedPtr : public std::unique_ptr<T> {
 public:
  using std::unique_ptr<T>::unique_ptr;
  YClonedPtr(std::unique_ptr<T> object) : std::unique_ptr<T>(std::move(object)) {}
  YClonedPtr(YClonedPtr&&) noexcept = default;
  YClonedPtr(const YClonedPtr& other) : std::unique_ptr<T>(other ? other->Clone() : nullptr) {}
  YClonedPtr& operator=(YClonedPtr other) noexcept {
    this->swap(other);
    return *this;
  }
};

/// A mask drawn in a colour of the style.
struct YSymbol {
  const YAlphaMask* mask = nullptr;
  YStdColor color = YStdColor::Shape;
};

/// A picture of the style, one that lives as long as the content, or one that is asked for each
/// time.
using YContentImage = std::variant<std::monostate, YStdIcon, YStdBitmap, const YBitmap*, YSymbol,
                                   std::function<const YBitmap*()>>;

/// A colour of the style, or a fixed one.
using YContentColor = std::variant<YStdColor, YColor>;

/// Where the image stands beside the text.
enum class YImagePosition : int32_t { Right, Left, Below, Above };

/// What a simple control shows: a text, an image, both, or an object that draws itself. Labels,
/// buttons, the rows of lists and menus and the tabs of tab sets all hold one.
struct YContentData {
  /// An empty text is as high as a line; one that isn't there takes no room.
  std::optional<YString> text;
  /// Gives a text that changes by itself, in place of the one above.
  std::function<YString()> textProvider;
  uint8_t textLayout = YTextVerticalCenter;  // bits of `YTextFlags`
  uint8_t textAlpha = 255;
  YContentColor textColor = YStdColor::Text;
  YStdFont font = kControlFont;

  YContentImage image;
  uint8_t imageLayout = 0;  // bits of `YDrawer::BitmapLayout`
  uint8_t imageAlpha = 255;
  YImagePosition imagePosition = YImagePosition::Left;
  int32_t spaceBetweenTextAndImage = 0;  // the style may ask for more

  /// Shown in place of text and image.
  YClonedPtr<YContentObject> object;

  /// Of the whole content in its rectangle; and the room around it, if not that of the style.
  uint8_t alignment = YAlignLeft | YAlignTop;
  std::optional<int16_t> borderX;
  std::optional<int16_t> borderY;

  /// Back to nothing, but for the place: alignment and borders stay.
  void Clear();
  void SetText(YString newText);
  bool HasText() const { return text || textProvider; }
  YString GetText() const;
  void SetBorders(YPoint borders);
  /// Shows a text with markup. It stays on one line when the text layout said so before.
  void SetSTML(const YString& markup);
  void SetAttachedObject(std::unique_ptr<YContentObject> newObject);
  /// Reads what an element says about its content; the rest stays.
  void Load(const YXMLItem& item);

  // ---- Sizes, borders included. The drawer is bound to the style and, for its font, the control.

  /// Whether the height depends on the width.
  bool IsWidthDependent() const;
  /// With every line of text unbroken.
  YPoint Measure(YDrawer& drawer) const;
  /// The narrowest width that makes sense: a text that wraps needs that of its longest word.
  int32_t GetNaturalWidth(YDrawer& drawer) const;
  int32_t GetNaturalHeight(YDrawer& drawer) const;
  int32_t GetHeightForWidth(YDrawer& drawer, int32_t width, int32_t* usedWidth = nullptr) const;
  int32_t MeasureWidthForHeight(YDrawer& drawer, int32_t height) const;

  /// Draws nothing outside of `rect`.
  void DrawContent(YDrawer& drawer, const YRect& rect) const;
};

/// A content that several holders share. One that changes it gets a copy of its own first.
class YContentDataRef {
 public:
  YContentDataRef() = default;
  explicit YContentDataRef(YContentData&& content)
      : data_(std::make_shared<YContentData>(std::move(content))) {}

  static YContentDataRef FromText(YString text, uint8_t layout = YTextCaption);
  static YContentDataRef FromFormatter(const YStringFormatter& formatter,
                                       uint8_t layout = YTextCaption) {
    return FromText(formatter.GetResult(), layout);
  }
  static YContentDataRef FromImage(YContentImage image, uint8_t layout = 0);
  static YContentDataRef FromStdIcon(YStdIcon icon, uint8_t layout = 0) {
    return FromImage(icon, layout);
  }
  static YContentDataRef FromStdBitmap(YStdBitmap bitmap, uint8_t layout = 0) {
    return FromImage(bitmap, layout);
  }
  static YContentDataRef FromTextAndImage(YString text, YContentImage image,
                                          YImagePosition position = YImagePosition::Left);
  static YContentDataRef FromAttachedObject(std::unique_ptr<YContentObject> object);

  explicit operator bool() const { return data_ != nullptr; }
  const YContentData* operator->() const { return data_.get(); }
  const YContentData& operator*() const { return *data_; }
  /// Whether both show the same content, not an equal one.
  friend bool operator==(const YContentDataRef&, const YContentDataRef&) = default;

  /// The content for changing; no other holder sees the change.
  YContentData& MakeUnique();

 private:
  std::shared_ptr<YContentData> data_;
};
