#pragma once

#include <cstdint>
#include <optional>

#include "gui/window/content.h"
#include "gui/window/control.h"

/// Base of every control that shows a content: labels, buttons, value controls.
class YControlContent : public YControl {
 public:
  YControlContent(YControl* parent, const YString& name, YContentDataRef content);

  void SetContent(const YContentDataRef& content);
  virtual YContentDataRef GetContent() const;
  /// Looks like a button, or has no background at all.
  void SetButtonLook(bool on);

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  int32_t ComputePlasticSize(YAxis axis, int32_t otherExtent) override;
  void PaintContent(YDrawer& drawer) override;

 protected:
  /// Called when the content was replaced; buttons centre the new one.
  virtual void OnContentChanged(YContentDataRef&) {}

  YContentDataRef content_;
};

/// A label. It keeps its width in a layout, unless it is told to share the free space.
class YStatic : public YControlContent {
 public:
  YStatic(YControl* parent, const YString& name, const YContentDataRef& content,
          bool sharesSpace = false);

  /// Puts a label and then the control into the last layout of `parent`, or into a new form of two
  /// columns. The label hides and shows itself with the control.
  static YStatic& CreateLabel(YControl& parent, const YContentDataRef& content, YControl& control);
};

/// A text that wraps.
class YStaticMultiLine : public YStatic {
 public:
  YStaticMultiLine(YControl* parent, const YString& name, const YString& text,
                   uint8_t textLayout = YTextVerticalCenter);
};

/// A label on colours that run from top to bottom: a headline. It notifies when it is pressed.
class YPanelGradient : public YStatic {
 public:
  YPanelGradient(YControl* parent, const YString& name, const YContentDataRef& content);

  struct Color {
    YContentColor color;
    float brightness = 1;  // of a colour of the style
  };
  Color top = {YStdColor::Light};
  Color bottom = {YStdColor::Dark};
  /// Lines along the edges.
  std::optional<Color> leftLine;
  std::optional<Color> topLine;
  std::optional<Color> rightLine;
  std::optional<Color> bottomLine;

  void PaintContent(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  virtual void OnPressed() { PostNotify(); }

 protected:
  /// White text on colours of its own.
  YPanelGradient(YControl* parent, const YString& name, const YContentDataRef& content,
                 YColor topColor, YColor bottomColor, int32_t border);
};

class YPanelGradientRed : public YPanelGradient {
 public:
  YPanelGradientRed(YControl* parent, const YString& name, const YContentDataRef& content);
};

class YPanelGradientBlack : public YPanelGradient {
 public:
  YPanelGradientBlack(YControl* parent, const YString& name, const YContentDataRef& content);
};
