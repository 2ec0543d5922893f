#pragma once

#include <memory>

#include "gui/controls/button.h"
#include "gui/draw/color.h"

class YColorEditor;

/// A button that shows a colour, which it keeps in a variable of its owner's or inside.
class YColorButton : public YButton {
 public:
  YColorButton(YControl* parent, const YString& name, const YVariableRef<YColor>& color = {});

  using YControl::GetColor;
  YColor GetColor() const;
  void SetColorVariable(const YVariableRef<YColor>& color);

  YPoint GetContentSize() override;
  void PaintContent(YDrawer& drawer) override;
  void LoadProperties(const YXMLItem& element) override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  YVariableRef<YColor> color_;
};

/// Lets the user change the colour in a window. The button follows each step there and posts
/// `OnNotify`; "cancel" gives the old colour back.
class YColorSelectButton : public YColorButton {
 public:
  YColorSelectButton(YControl* parent, const YString& name, const YVariableRef<YColor>& color = {});
  ~YColorSelectButton() override;

  void Click(YPoint point) override;

 private:
  void TakeColor(YColor color);
  void OnEditorChange(const YOnNotifyParams&);
  void OnEditorClosed(const YOnNotifyParams&);

  std::unique_ptr<YColorEditor> window_;
  YColor saved_;
};
