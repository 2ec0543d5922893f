#pragma once

#include <memory>

#include "gui/style/base_style.h"
#include "gui/style/style_element.h"

/// The skin of all windows: draws every kind of control with the pictures and colours of a style
/// file. Musicians choose among the files in the styles folder, and change colours and sizes.
class YTexturedStyle : public YBaseStyle {
 public:
  YTexturedStyle();
  ~YTexturedStyle() override;

  YStyleInfo GetInfo() const override;
  /// That of the user, or else the one of all users.
  YString GetStylesFolder() const override;
  /// The names of the style files there, sorted.
  YStringList FindStyleFiles() const;
  /// Loads the style file that the settings name, or else another one.
  void ApplySettings(const YXMLItem& settings) override;
  void StoreSettings(YXMLItem& settings) override;
  void SetChoice(const Choice& choice) override;

  YPoint GetCollapsedSize(const YControl& control) override;
  ClientRects GetClientRects(const YControl& control) override;
  void AdjustGroundTop(const YControl& control, YRect& rect) override;
  void AdjustContentRect(const YControl& control, YRect& rect) override;

  void PrepareControl(YControl& control) override;
  void ReleaseControl(YControl& control) override;
  YControl* GetCaptionButton(const YControl& control, YCaptionButton& button) override;

  void DrawControl(YControl& control, YDrawer& drawer) override;
  void DrawItemBackground(const YControl& control, YDrawer& drawer, const YRect& rect,
                          uint8_t itemState, bool current) override;
  void DrawCheckBoxIcon(const YControl& control, YDrawer& drawer, const YRect& rect,
                        uint8_t itemState) override;
  void DrawTreeExpander(const YControl& control, YDrawer& drawer, const YRect& rect,
                        bool expanded) override;
  void DrawTreeLine(const YControl& control, YDrawer& drawer, YPoint from, YPoint to) override;
  void DrawTabItem(const YControl& control, YDrawer& drawer, const YRect& rect,
                   bool selected) override;
  void DrawMenuBarItem(const YControl& control, YDrawer& drawer, const YRect& rect, bool selected,
                       bool enabled) override;
  void DrawSplitter(const YControl& control, YDrawer& drawer, const YRect& rect, bool upright,
                    bool pressed) override;

  double GetTrackerPosition(const YControl& tracker, int32_t x) override;
  YRect GetTrackerValueButtonRect(const YControl& tracker) override;
  void ScrollBarMouseEvent(YControl& scrollBar, const YSystemEvent& event) override;
  YStdCursor GetScrollBarCursor(const YControl& scrollBar, YPoint point) override;

 protected:
  void ReadDefinition(const YStyleSource& source) override;
  YPoint GetBorders(YControlType type) const override;
  int32_t GetCaptionHeight(YControlType type, YCaptionType caption,
                           bool withoutTopBorder) const override;

 private:
  struct Elements;
  class ControlCaptionInstance;
  class SpecialCaptionButtonTag;

  /// How the caption of a control looks; null when it has none.
  const YStyleCaption* GetCaption(YControlType type, YCaptionType caption) const;
  void DrawCaptionText(const YControl& control, YDrawer& drawer, uint8_t state);

  void DrawCheckBox(const YControl& control, YDrawer& drawer, const YRect& rect, uint8_t state);
  void DrawRotator(const YControl& control, YDrawer& drawer, YPoint size, uint8_t state);
  void DrawKnob(const YControl& control, YDrawer& drawer, YPoint size, uint8_t state);
  void DrawScrollBar(YControl& control, YDrawer& drawer, const YRect& rect, uint8_t state);
  void DrawSizeGrip(const YControl& control, YDrawer& drawer, YPoint size, uint8_t state);
  void DrawValue(const YStyleValueElement& element, const YControl& control, YDrawer& drawer,
                 YRect rect, uint8_t state);

  std::unique_ptr<Elements> elements_;
  YString styleName_;  // empty while the library's own one serves
};
