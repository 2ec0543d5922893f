#pragma once

#include "gui/controls/button.h"
#include "gui/draw/color.h"

class YColorEditor;

/// A button that shows a colour, which it keeps in a variable of its owner's or inside.
class YColorButton : public YButton {
 public:
  YColorButton(YControl* parent, const YString& name, const YVariableRef<YColor>& color = {});

  YColor GetColor() const { return color_.Get(); }
  void SetColorVariable(const YVariableRef<YColor>& color);

 protected:
  YVariableRef<YColor> color_;
};

/// Lets the user change the colour in a window. The button follows each step there and posts
/// `OnNotify`; "cancel" gives the old colour back.
class YColorSelectButton : public YColorButton {
 public:
  using YColorButton::YColorButton;
  ~YColorSelectButton() override;

  void Click(YPoint point) override;

 private:
  std::unique_ptr<YColorEditor> window_;
};
