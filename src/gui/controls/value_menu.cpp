/*
 * Lists the choices of a value and writes the chosen index back. The constructor collects the
 * texts and tries a window with a column of buttons for each group; if the texts don't group well
 * or the window would exceed the work area, it opens a plain menu. Either `window_` or `menu_` is
 * then set, and `OnClosed` tells by `menu_` how to read the result.
 */
#include "gui/controls/value_menu.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/controls/window_menu.h"
#include "gui/window/layout.h"
#include "gui/window/window_state.h"
#include "values/value.h"

namespace {

/// Shorter lists are always plain menus.
constexpr size_t kFewestGroupedChoices = 20;
// One run of this many neighbours with the same first word is enough to group the whole list.
constexpr int32_t kShortestRun = 5;
/// A button ends the window with this plus the number of its choice.
constexpr int32_t kFirstResult = 100;

/// Keeps texts off the ends of the marked row.
constexpr int32_t kTextBorder = 4;

/// The first word; empty for choices that belong to no group.
YString GetGroup(const YString& text) {
  const char16_t first = text.IsEmpty() ? 0 : text[0];
  // Only the letters A to Z start a group: "Low pass" belongs to "Low", "12 dB" to none.
  if ((first < 'A' || first > 'Z') && (first < 'a' || first > 'z')) return {};
  const int32_t space = text.FindChar(' ');
  return space < 0 ? text : text.Mid(0, space);
}

}  // namespace

std::vector<int32_t> YValueMenu::FindColumns(std::span<const YString> texts) {
  if (texts.size() < kFewestGroupedChoices) return {};
  std::vector<YString> groups;
  std::ranges::transform(texts, std::back_inserter(groups), GetGroup);
  // Needs i of at least 1, as it looks at the choice before. Past the end it answers false, which
  // lets the loop below look one ahead at the last choice.
  const auto continues = [&](size_t i) {
    return i < groups.size() && !groups[i].IsEmpty() && groups[i].EqualsNoCase(groups[i - 1]);
  };
  int32_t longest = 1;
  for (size_t i = 1, run = 1; i < groups.size(); ++i) {
    run = continues(i) ? run + 1 : 1;
    longest = std::max(longest, static_cast<int32_t>(run));
  }
  if (longest < kShortestRun) return {};

  // Choices that stand alone share a column.
  std::vector<int32_t> columns = {0};
  bool inGroup = true;
  // Groups A A A X Y B B give columns 0, 3 and 5: X opens one because a group just ended, Y joins
  // it, and B opens one because the next choice continues it.
  for (size_t i = 1; i < groups.size(); ++i) {
    if (continues(i)) {
      inGroup = true;
    } else if (inGroup || continues(i + 1)) {
      columns.push_back(static_cast<int32_t>(i));
      inGroup = false;
    }
  }
  return columns;
}

YValueMenu::YValueMenu(YControl& control, YValue& value) : control_(control), value_(value) {
  std::vector<YString> texts;
  for (int32_t i = 0; i < value.GetCount(); ++i) texts.push_back(value.GetContentAtIndex(i));
  if (!texts.empty() && !OpenGrouped(texts)) OpenPlain(texts);
}

YValueMenu::~YValueMenu() = default;

/// Answers false when the choices make no groups, or more than the screen can show.
bool YValueMenu::OpenGrouped(std::span<const YString> texts) {
  const std::vector<int32_t> columns = FindColumns(texts);
  if (columns.empty()) return false;
  window_ = std::make_unique<YWindowMenu>(control_.identifier + "Menu");
  window_->InheritStyle(control_);
  const YString present = value_.GetDisplayText();
  YControl* presentButton = nullptr;
  auto column = columns.begin();
  for (int32_t i = 0; i < static_cast<int32_t>(texts.size()); ++i) {
    // The first column is always 0, so a layout exists before the first button is added to one.
    if (column != columns.end() && *column == i) {
      window_->AddLayout<YLayoutLeft>();
      ++column;
    }
    auto& button =
        window_->AddChild<YButton>(YString::FromInteger(i), YContentDataRef::FromText(texts[i]));
    button.modalValue = static_cast<YModalValue>(kFirstResult + i);
    button.layoutRatioY = 0;  // all of one height
    window_->layouts.back()->AddControl(button);
    // The present choice is found by its text; among equal texts the last one gets the focus.
    if (texts[i] == present) presentButton = &button;
  }
  window_->ComputeMinimumSize();
  const YPoint screen = YControl::GetWorkArea(control_.rootWindow).Size();
  if (window_->width > screen.x || window_->height > screen.y) {
    // Clearing the window matters: the plain menu takes over, and only one of the two may exist.
    window_ = nullptr;
    return false;
  }
  window_->OnNotify2.AddHandler<&YValueMenu::OnClosed>(*this);
  window_->OpenAtPointer(control_);
  if (presentButton) presentButton->SetFocus();
  return true;
}

void YValueMenu::OpenPlain(std::span<const YString> texts) {
  menu_ = std::make_unique<YMenu>(nullptr, control_.identifier + "Menu");
  const YString present = value_.GetDisplayText();
  for (int32_t i = 0; i < static_cast<int32_t>(texts.size()); ++i) {
    auto content = YContentDataRef::FromText(texts[i]);
    content.MakeUnique().SetBorders({kTextBorder, 2});
    menu_->AddItem(std::make_unique<YMenuItem>(std::move(content), i));
    if (texts[i] == present) menu_->SelectIndex(i);
  }
  menu_->OnNotify2.AddHandler<&YValueMenu::OnClosed>(*this);
  menu_->ShowModeless(&control_);
}

void YValueMenu::OnClosed(const YOnNotifyParams&) {
  // A button with result 103 means choice 3. Window results below `kFirstResult` turn negative and
  // leave the value as it was, as does a negative menu result.
  const int64_t index = menu_ ? menu_->GetResult() : window_->Window().modalResult - kFirstResult;
  if (index < 0) return;
  {
    // The lock covers only the write and is released before listeners are notified.
    const YControlLock lock(control_);
    value_.SetIndex(static_cast<int32_t>(index));
  }
  control_.PostNotify();
  control_.Refresh();
}
