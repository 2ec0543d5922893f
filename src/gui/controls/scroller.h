#pragma once

#include "gui/controls/scroll_bar.h"
#include "gui/window/content_controls.h"
#include "gui/window/panels.h"

/// A window onto something larger. What is added to `container` scrolls.
class YScroller : public YControl {
 public:
  enum Bars : uint8_t { Horizontal = 1, Vertical = 2 };
  YScroller(YControl* parent, const YString& name, uint8_t bars,
            YControlType type = YControlType::Empty);

  void AdoptStyleSizes() override;
  void LoadProperties(const YXMLItem& element) override;
  /// Along an axis with a scroll bar it needs no room.
  YPoint GetContentSize() override;
  uint8_t GetStretchFlags() const override { return StretchX | StretchY; }
  void ApplyLayout() override;
  /// After the content has changed its size.
  void Actualise() override;
  bool HandleEvent(const YSystemEvent& event) override;

  YScrollBar& horizontalBar;
  YScrollBar& verticalBar;
  YContainer& container;

 protected:
  /// How high the content is when it is that wide.
  virtual int32_t GetContentHeight(int32_t) const { return container.minHeight; }

 private:
  void OnScroll(const YOnNotifyParams&) { Refresh(); }
};

/// Shows a long text. With `fitsScreen` it wants to be as large as the text needs, in the shape of
/// the screen and at most half of it along each side.
class YViewer : public YScroller {
 public:
  YViewer(YControl* parent, const YString& name, const YContentDataRef& content, bool fitsScreen);

  YPoint GetContentSize() override;

 protected:
  int32_t GetContentHeight(int32_t width) const override;

 private:
  YStatic& text_;
  const bool fitsScreen_;
};
