#pragma once

#include "gui/controls/button.h"
#include "gui/style/textured_style.h"
#include "gui/window/panels.h"

/// What the style adds to a control with a caption: a bar over its title with the usual buttons of
/// windows and those that the control wants. The control keeps it, and its panel is a child of the
/// control.
class YTexturedStyle::ControlCaptionInstance : public YEventTarget {
 public:
  explicit ControlCaptionInstance(YControl& control);

  /// The bar of a control, or null.
  static ControlCaptionInstance* Find(const YControl& control);
  /// The control that shows a caption button, or null.
  static YButton* FindButton(YCaptionButton& button);

  /// Brings the bar up to date. Without a caption it hides.
  void Update(const YStyleCaption* caption);
  /// Deletes the panel and what it has left with the caption buttons.
  void Remove();

  const YPanel& GetPanel() const { return panel_; }

 private:
  struct StandardButton {
    const char* name;
    YStdIcon icon;
    YHandlerEntry<YOnClickParams> handler;
    YButton* button = nullptr;
  };
  void PlaceStandardButton(StandardButton& standard, bool visible);
  void PlaceOwnButton(YCaptionButton& description, size_t index);
  YButton& AddButton(const YString& name, const YContentDataRef& content,
                     const YHandlerEntry<YOnClickParams>& handler);
  /// Gives the button the next place from the right.
  void Place(YButton& button);

  void OnCloseClick(const YOnClickParams&);
  void OnMaximizeClick(const YOnClickParams&) { control_.ToggleMaximize(); }
  void OnMinimizeClick(const YOnClickParams&) { control_.Minimize(); }
  void OnCollapseClick(const YOnClickParams&) { control_.SetCollapsed(!control_.collapsed); }
  void OnHelpClick(const YOnClickParams&);
  void OnOwnButtonClick(const YOnClickParams& parameters);
  void OnDoubleClick(const YOnClickParams&);

  YControl& control_;
  YPanel& panel_;
  StandardButton close_;
  StandardButton maximize_;
  StandardButton minimize_;
  StandardButton collapse_;
  StandardButton help_;
};
