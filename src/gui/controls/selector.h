#pragma once

#include <vector>

#include "gui/controls/value_control.h"

/// The choices of a value side by side; the one that is taken is marked. It draws itself from text
/// and shape, so it fits on every ground.
class YSelector : public YControl {
 public:
  YSelector(YControl* parent, const YString& name, YEditedValue value = {});

  /// Replaces the choices by those of another value.
  void SetValue(YEditedValue value);
  /// Adds a choice that no value stands behind.
  void AddItem(const YContentDataRef& content);

  int32_t GetSelected() const { return selected_.Get(); }
  /// Keeps the selection in a variable of the owner's, or selects a choice.
  void SetValueVariable(const YVariableRef<int32_t>& selected, bool notify = false);

  /// Empty where there is no such choice; -1 where there is none.
  YRect GetItemRect(int32_t index) const;
  int32_t GetItemAt(YPoint point) const;

  /// Marks the choice with a shaded bar.
  bool gradientLook = false;

  YPoint GetContentSize() override;
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  void Actualise() override;
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint, YCursor*&) const override { return YStdCursor::Link; }
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  int32_t GetCount() const { return static_cast<int32_t>(items_.size()); }
  int32_t Limit(int32_t index) const { return std::max(std::min(index, GetCount() - 1), 0); }
  void SetHotItem(int32_t index);

  std::vector<YContentDataRef> items_;
  YVariableRef<int32_t> selected_;
  int32_t hotItem_ = -1;  // under the mouse
  YEditedValue value_;
};
