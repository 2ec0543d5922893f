#pragma once

#include "gui/draw/geometry.h"
#include "gui/window/control.h"

/// Edits a direction: a vector of length 1, which points down for (0, 1). It is shown as a line
/// from the centre of a circle, and follows the mouse. Without a direction it is (0, 0).
class YVector2DEditor : public YControl {
 public:
  YVector2DEditor(YControl* parent, const YString& name, YPointF* variable = nullptr);

  YPointF GetVector() const;
  /// Gives it the length 1 and raises no event; what the user does is posted as `OnNotify`.
  void SetVector(YPointF vector);
  /// Keeps the vector in a variable that outlives the control, or inside again for null. What is
  /// there gets the length 1, too.
  void SetVariable(YPointF* variable);
  /// Points from the centre to a place in the window.
  void SetFromPoint(YPoint windowPoint);

  /// Reads two numbers with a comma or a semicolon between them.
  static YPointF ParseVector(const YString& text);

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  void PaintContent(YDrawer& drawer) override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool HandleEvent(const YSystemEvent& event) override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  YPoint GetCenter() const;

  YPointF own_;
  YPointF* vector_ = &own_;
};
