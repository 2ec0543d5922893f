#pragma once

#include "gui/controls/button.h"

/// The buttons that end dialogs, each with its text, its icon and what it answers.
enum class YStdButton { Ok, Cancel, Close, Yes, No, Process };

class YStandardButton : public YButton {
 public:
  YStandardButton(YControl* parent, const YString& name, YStdButton kind);
};

/// The usual last row of a dialog. Enter presses "Ok".
struct YOkCancelButtons {
  YOkCancelButtons(YControl& window, bool withCancel);

  YLayout& layout;
  YButton& ok;
  YButton* cancel = nullptr;
};

/// The same with pictures alone, for a control that was filled before it became a dialog.
struct YDialogButtons {
  explicit YDialogButtons(YControl& control);

  YLayout& layout;
  YButton& ok;
  YButton& cancel;
};

/// The same for a window that only shows something. Enter closes it.
struct YCloseButtons {
  explicit YCloseButtons(YControl& window);

  YLayout& layout;
  YButton& close;
};
