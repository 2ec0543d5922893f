#pragma once

#include <memory>
#include <span>
#include <vector>

#include "core/event.h"
#include "text/string.h"

class YControl;
class YMenu;
class YValue;
class YWindowMenu;

/// The choices of a value, popped up at the pointer for the control that edits it. A choice goes
/// into the value, and the control tells its listeners and lays itself out again:
///
///   if (value->GetCount() > 0) valueMenu_ = std::make_unique<YValueMenu>(*this, *value);
///
/// The control keeps it until it opens the next one, or shows another value. Long lists that fall
/// into groups open as a window with a column of buttons for each group.
class YValueMenu : public YEventTarget {
 public:
  YValueMenu(YControl& control, YValue& value);
  ~YValueMenu() override;

  /// The plain menu, or null when the choices are grouped.
  YMenu* GetMenu() const { return menu_.get(); }
  YWindowMenu* GetWindow() const { return window_.get(); }

  /// The first choice of each column, if the texts make groups that are worth it: they begin with
  /// the same word. Otherwise nothing.
  static std::vector<int32_t> FindColumns(std::span<const YString> texts);

 private:
  bool OpenGrouped(std::span<const YString> texts);
  void OpenPlain(std::span<const YString> texts);
  void OnClosed(const YOnNotifyParams&);

  YControl& control_;
  YValue& value_;
  std::unique_ptr<YMenu> menu_;
  std::unique_ptr<YWindowMenu> window_;
};
