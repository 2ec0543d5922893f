#pragma once

#include "gui/style/style_element.h"
#include "gui/style/textured_style.h"

/// What the textured style draws each kind of control with.
struct YTexturedStyle::Elements {
  /// Controls grow to the pictures that they are drawn with, so this raises their sizes in
  /// `tables`. `previous` lends the dials that the new definition doesn't describe.
  Elements(const YStyleSource& source, Tables& tables, const Elements* previous);

  /// What the ground of a control is drawn with; null for those that have none.
  const YStyleElement* Find(YControlType type) const;
  const YStyleCaptionedElement* FindCaptioned(YControlType type) const;

  YStyleCaptionedElement window;
  YStyleElement windowEdge;  // lies over all of a window that stands on the screen by itself
  YStyleCaptionedElement panel;
  YStyleCaptionedElement control;
  YStyleCaptionedElement edit;
  YStyleCaptionedElement menu;
  YStyleButtonElement button;
  YStyleButtonElement captionButton;
  YStyleCheckElement checkBox;
  YStyleCheckElement radioButton;
  YStyleValueElement tracker;
  YStyleValueElement progressBar;
  YStyleRotaryElement rotator;
  YStyleRotaryElement knob;
  YStyleScrollBarElement hScrollBar;
  YStyleScrollBarElement vScrollBar;
  YStyleItemsElement tabSet;
  YStyleItemsElement menuBar;
  YStyleElement listSelector;
  YStyleElement listSelectedItem;
  YStyleElement menuSelector;
  YStyleElement menuSelectedItem;
  YStyleElement splitterV;
  YStyleElement splitterH;
  std::array<YBitmap, 3> checkIcons;  // by `YCheckBoxState`
  uint8_t checkIconAlpha = 255;
  YColor treeLineColor = {0, 0, 0, 0xA0};
  YColor treeFillColor = {0xC0, 0xC0, 0xC0, 0xC0};
  int32_t treeParentCrossOffset = 3;

 private:
  void LoadItems(const YStyleSource& source);
  void LoadDials(const YStyleSource& source, Tables& tables);
  void RaiseSizes(Tables& tables) const;
  void RaiseCaptions(const Tables& tables);
};
