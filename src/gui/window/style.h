#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>

#include "core/event.h"
#include "gui/draw/color.h"
#include "gui/draw/geometry.h"
#include "gui/draw/style_items.h"
#include "gui/window/renderer.h"
#include "text/string.h"

class YAlphaMask;
class YBitmap;
class YCaptionButton;
class YControl;
class YCursor;
class YDrawer;
class YFont;
class YStream;
class YXMLItem;
struct YSystemEvent;

/// What the items of lists, trees and menus tell the style that draws them.
enum YItemState : uint8_t {
  YItemCheckMask = 3,  // a `YCheckBoxState`
  YItemEnabled = 4,
  YItemSelected = 8,
  YItemExpanded = 16,
  YItemHasCheckBox = 32,
};

struct YStyleInfo {
  int32_t number = 0;
  int32_t kind = 0;
  YString className;
  YString description;
  YString author;
};

/// The skin of the window system. Every control measures itself, finds its fonts, colours and
/// pictures, and draws its ground and frame through the style of its window.
///
/// `state` holds bits of `YDrawState`. Points and rectangles count from the control's top left
/// corner. The callers hold the lock of the control's window. Measuring and drawing change nothing
/// in the style; what it hands out stays valid until it loads another definition.
class YStyle : public YEventTarget {
 public:
  virtual YStyleInfo GetInfo() const = 0;

  // ---- The definition that it draws by, and what the user changed in it. A change counts as a
  // whole: where something is missing in a definition, these throw, and the old look stays.

  /// Takes another definition from an archive.
  virtual void LoadResources(YStream& stream) = 0;
  virtual void SaveResources(YStream& stream) = 0;
  /// Takes over the user's choice, colours and sizes, or copies them into a settings element.
  virtual void ApplySettings(const YXMLItem&) {}
  virtual void StoreSettings(YXMLItem&) {}
  /// Draws smaller than the user has chosen, until it regrows or changes, but no smaller than with
  /// the factor 1: a window of that size shall come down to the room that there is for it. Returns
  /// false when it can do nothing more.
  virtual bool Shrink(YPoint /*size*/, YPoint /*room*/) { return false; }
  /// Draws as large as the user has chosen again. Returns false when it does already.
  virtual bool Regrow() { return false; }
  /// Finds the usual definition, unless the style has one.
  virtual void LoadDefinition() = 0;

  // ---- What it provides by name. The control may be null.

  virtual const YBitmap& GetStdIcon(YStdIcon icon, const YControl* control, uint8_t state) = 0;
  virtual const YBitmap& GetStdBitmap(YStdBitmap bitmap, const YControl* control,
                                      uint8_t state) = 0;
  virtual YFont& GetStdFont(YStdFont font, const YControl* control, uint8_t state) = 0;
  virtual YCursor& GetStdCursor(YStdCursor cursor, const YControl* control, uint8_t state) = 0;
  /// For a control, the colour fits the ground that it stands on and fades with its state.
  virtual YColor GetStdColor(YStdColor color, const YControl* control, uint8_t state) = 0;
  virtual int32_t GetStdSize(YStdSize size) = 0;
  virtual uint8_t GetTextShadowAlpha(const YControl&) { return 255; }

  /// Lengths in code and window definitions are made for the factor 1 and go through these two.
  virtual int32_t ScaleX(int32_t x) { return x; }
  virtual int32_t ScaleY(int32_t y) { return y; }
  /// For the width of a short text: letters grow with the height, however narrow the rest becomes.
  int32_t ScaleTextWidth(int32_t x) { return std::max(ScaleX(x), ScaleY(x)); }
  /// What becomes of a length that is made for the factor 1, exact enough to compare factors.
  YPoint GetScale() {
    constexpr int32_t kLength = 10'000;
    return {ScaleX(kLength), ScaleY(kLength)};
  }

  // ---- Sizes of controls. A client size is what remains within the frame.

  virtual YPoint GetMinimalClientSize(const YControl& control) = 0;
  /// The size that a new control gets.
  virtual YPoint GetDefaultSize(const YControl& control) = 0;
  /// A width of 0 keeps the control's width.
  virtual YPoint GetCollapsedSize(const YControl& control) = 0;
  /// Both along one axis, without the caption.
  virtual int32_t AddBorders(const YControl& control, bool vertical, int32_t clientSize) = 0;
  virtual int32_t RemoveBorders(const YControl& control, bool vertical, int32_t size) = 0;
  /// With the caption.
  virtual YPoint ClientToControlSize(const YControl& control, YPoint clientSize) = 0;

  /// Where the control's children and its content may stand.
  struct ClientRects {
    YRect outer;
    YRect inner;
  };
  virtual ClientRects GetClientRects(const YControl& control) = 0;
  /// Moves the upper edge of a rectangle below the control's caption.
  virtual void AdjustClientTop(const YControl& control, YRect& rect) = 0;
  /// The same without the space between caption and client area, which shows the ground already.
  virtual void AdjustGroundTop(const YControl& control, YRect& rect) {
    AdjustClientTop(control, rect);
  }
  /// Moves the content of a button that is pressed.
  virtual void AdjustContentRect(const YControl& control, YRect& rect) = 0;

  virtual bool ContainsPoint(const YControl& control, YPoint point) = 0;
  /// Whether a window is moved by this point.
  virtual bool IsInCaption(const YControl& control, YPoint point) = 0;

  // ---- The life of a control

  /// Called before the control is laid out; adds what the style needs, such as a caption bar.
  virtual void PrepareControl(YControl& control) = 0;
  /// Takes away what `PrepareControl` has added.
  virtual void ReleaseControl(YControl& control) = 0;
  /// Sees every input event before the control does. True keeps the event from it.
  virtual bool HandleEvent(YControl& control, const YSystemEvent& event) = 0;
  /// The control that shows a caption button, or null.
  virtual YControl* GetCaptionButton(const YControl& control, YCaptionButton& button) = 0;
  /// May give a window another outline than its rectangle. An empty mask keeps the rectangle.
  virtual void GetWindowShape(const YControl&, YAlphaMask&) {}

  // ---- Drawing

  YRenderer& GetRenderer() const { return *renderer_; }
  /// Ground, frame and caption.
  virtual void DrawControl(YControl& control, YDrawer& drawer) = 0;

  /// `itemState` holds bits of `YItemState`; the current item is the one that the keys move.
  virtual void DrawItemBackground(const YControl& control, YDrawer& drawer, const YRect& rect,
                                  uint8_t itemState, bool current) = 0;
  virtual void DrawCheckBoxIcon(const YControl& control, YDrawer& drawer, const YRect& rect,
                                uint8_t itemState) = 0;
  virtual void DrawTreeExpander(const YControl& control, YDrawer& drawer, const YRect& rect,
                                bool expanded) = 0;
  virtual void DrawTreeLine(const YControl& control, YDrawer& drawer, YPoint from, YPoint to) = 0;
  virtual void DrawTabItem(const YControl& control, YDrawer& drawer, const YRect& rect,
                           bool selected) = 0;
  virtual void DrawMenuBarItem(const YControl& control, YDrawer& drawer, const YRect& rect,
                               bool selected, bool enabled) = 0;
  /// A splitter between columns stands upright.
  virtual void DrawSplitter(const YControl& control, YDrawer& drawer, const YRect& rect,
                            bool upright, bool pressed) = 0;

  // ---- Controls whose parts lie where the style has drawn them

  /// The value from 0 to 1 at a place of a tracker. Beside the tracker it lies outside.
  virtual double GetTrackerPosition(const YControl& tracker, int32_t x) = 0;
  /// Empty when the tracker has no value button.
  virtual YRect GetTrackerValueButtonRect(const YControl& tracker) = 0;
  virtual void ScrollBarMouseEvent(YControl& scrollBar, const YSystemEvent& event) = 0;
  virtual YStdCursor GetScrollBarCursor(const YControl& scrollBar, YPoint point) = 0;

 protected:
  /// Every style has one as soon as it has loaded its definition.
  std::unique_ptr<YRenderer> renderer_;
};
