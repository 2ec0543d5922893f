#pragma once

#include "gui/window/content_controls.h"
#include "gui/window/panels.h"

/// A text of any length in a window that grows with it: what would take more than half of the
/// screen along either side, as a long path or list does, stands in a viewer and scrolls.
class YFittedText : public YContainer {
 public:
  /// A balanced text wraps to the shape of the screen; others do so only where a line is too long.
  YFittedText(YControl* parent, const YString& name, const YContentDataRef& content, bool balanced);

  /// The window grows if it must.
  void SetContent(const YContentDataRef& content);
  void AdoptStyleSizes() override;

 private:
  bool FitsScreen();
  void Fill();
  void ShapeLabel();

  YContentDataRef content_;
  const bool balanced_;
  YStatic* label_ = nullptr;  // or else there is a viewer
};
