#pragma once

#include <array>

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
  /// The usual buttons, from the right.
  enum Usual { Close, Maximize, Minimize, Collapse, Help, kUsual };

  bool IsWanted(Usual usual) const;
  void PlaceUsualButton(Usual usual);
  void PlaceOwnButton(YCaptionButton& description, size_t index);
  template <auto Handler>
  YButton& AddButton(const YString& name, const YContentDataRef& content);
  /// Gives the button the next place from the right.
  void Place(YButton& button);

  void OnUsualClick(const YOnClickParams& parameters);
  void OnUsualRightClick(const YOnClickParams& parameters);
  void OnOwnClick(const YOnClickParams& parameters);
  void OnDoubleClick(const YOnClickParams&);

  YControl& control_;
  YPanel& panel_;
  std::array<YButton*, kUsual> buttons_{};
};
