#pragma once

#include "gui/controls/check_box.h"
#include "gui/window/layout.h"
#include "text/char_filter.h"

class YEdit;
struct YSystemEvent;

/// A keyboard on the screen, for those who have only the mouse at hand. It has the keys that the
/// filter lets through, and types into an edit field.
class YKeyboardControl : public YControl {
 public:
  YKeyboardControl(YControl* parent, const YString& name, const YCharFilter& filter,
                   bool multiLine);

  YEdit* targetEdit = nullptr;
  /// Above and below the keys, for those who make a window of the keyboard.
  YLayoutTop& editArea;
  YLayoutBottom& buttonArea;

 private:
  class Key;

  void AddLetters(YLayout& blocks, const YCharFilter& filter);
  void AddSpecialKeys(YLayout& blocks, bool multiLine);
  void AddKeyRow(YControl& block, const char* characters, const YCharFilter& filter,
                 int32_t leftMargin = 0, int32_t rightMargin = 0);
  Key& AddKey(YControl& owner, const YString& name, const YContentDataRef& content, uint32_t code);
  bool IsCapital() const;
  void OnKeyClick(const YOnClickParams& parameters);
  void OnSpecialKeyClick(const YOnClickParams& parameters);
  void Send(YSystemEvent event);

  YCheckBoxGroup capsMode_;
  YCheckBox* autoCaps_ = nullptr;
  YCheckBox* capsLock_ = nullptr;
};
