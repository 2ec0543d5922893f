#pragma once

#include <memory>

#include "gui/controls/edit_lines.h"
#include "gui/window/control.h"
#include "text/char_filter.h"

class YButton;
class YKeyboardControl;
class YMenu;
class YScrollBar;

/// A field in which the user edits a text, on one line or on several.
///
///   auto& name = AddChild<YEdit>("name", preset.name);
///   name.OnNotify.AddHandler<&Dialog::OnNameChanged>(*this);
///   … name.GetText() …
///
/// Positions count the units of the text; the cursor stands before the one at its position.
class YEdit : public YControl {
 public:
  /// With a keyboard, a button at the right end opens one on the screen.
  YEdit(YControl* parent, const YString& name, const YString& text = {}, bool withKeyboard = false);
  ~YEdit() override;

  YString GetText() const;
  /// Doesn't heed the longest length, nor tell anybody.
  void SetText(const YString& text);
  void SetMaxLength(int32_t length);
  void SetFilter(const YCharFilter& filter);
  const YCharFilter& GetFilter() const { return *filter_; }
  void SetMultiLine(bool on);
  bool IsMultiLine() const { return multiLine_; }
  void SetWrapLines(bool on);
  void SetReadOnly(bool on);
  void SetCenterText(bool on);
  /// Shown in place of each character of a secret; 0 shows the text. What is masked is neither
  /// copied nor stored.
  void SetMaskCharacter(char16_t character);
  /// Shown while there is no text.
  void SetHintText(const YString& text);

  int32_t GetCursor() const { return cursor_; }
  void SetCursor(int32_t position);

  /// What is selected, from `first` up to the one before `end`. It may be nothing.
  struct Selection {
    int32_t first = 0;
    int32_t end = 0;
    bool IsEmpty() const { return first >= end; }
  };
  Selection GetSelection() const;
  /// The cursor goes to `end`.
  void SetSelection(int32_t anchor, int32_t end);
  void SelectAll() { SetSelection(0, text_.Length()); }
  void ClearSelection();
  /// Draws the selection to where the cursor is now.
  void ExtendSelection();

  // ---- What the user does. All but the first tell those who listen to `OnNotify`.

  /// Returns whether the text is on the clipboard now.
  bool Copy();
  void Cut();
  void Paste();
  void DeleteSelection();
  /// Puts a text in the place of the selection.
  void InsertText(const YString& text);

  /// Enter was pressed in a field of one line. Without a handler the window gets the key.
  YEvent<YOnNotifyParams> OnEnter;

  /// Makes another field look and behave as this one, with the same text.
  void CopyStateTo(YEdit& destination) const;

  /// How many lines of text the field is high, at least.
  int32_t contentLines = 1;

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  uint8_t GetStretchFlags() const override;
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool HandleEvent(const YSystemEvent& event) override;
  bool TakesText() const override { return !readOnly_; }
  YStdCursor GetPointerShape(YPoint, YCursor*&) const override { return YStdCursor::IBeam; }
  void OnTimer() override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  // The text and its lines
  void TakeText(YString text);
  void TextChanged();
  void UpdateLines();
  void Remove(const Selection& part);
  YString GetDisplayText() const;
  YFont& GetTextFont() const;

  /// Where the text stands.
  YRect GetTextRect() const;

  // Places: the lines as they stand in the field, scrolled
  YString GetLineText(int32_t line) const;
  YPoint GetLinePlace(int32_t line) const;
  int32_t GetPositionAt(YPoint point) const;
  void ScrollToCursor();
  void UpdateScrollBars();
  void OnScroll(const YOnNotifyParams&);
  int32_t GetVisibleLineCount() const;

  // Input
  void MoveCursor(int32_t position, bool select);
  void MoveToLine(int32_t line, bool select);
  void SelectWordAt(int32_t position);
  bool HandleKeyDown(const YSystemEvent& event);
  bool HandleKeyUp(const YSystemEvent& event) const;
  bool HandleMovement(const YSystemEvent& event);
  void Type(char16_t character);
  void EraseCharacter(int32_t from, int32_t to);
  void ShowContextMenu();
  void OnContextMenuClosed(const YOnNotifyParams&);
  void SetBlinking(bool on);
  void OpenKeyboard(const YOnClickParams&);
  void OnKeyboardClosed(const YOnNotifyParams&);

  YString text_;
  YString hint_;
  YEditLines lines_;
  int32_t cursor_ = 0;
  int32_t anchor_ = 0;      // the other end of the selection
  bool selecting_ = false;  // there is a selection, if only an empty one
  YPoint scroll_;           // pixels from the left, lines from the top
  int32_t maxLength_ = std::numeric_limits<int32_t>::max();
  const YCharFilter* filter_ = &YCharFilter::All();
  char16_t mask_ = 0;
  bool multiLine_ = false;
  bool wrapLines_ = true;
  bool readOnly_ = false;
  bool centerText_ = false;
  bool blinking_ = false;
  bool cursorShown_ = false;
  YScrollBar& verticalBar_;
  YScrollBar& horizontalBar_;
  std::unique_ptr<YMenu> menu_;
  YButton* keyboardButton_ = nullptr;
  std::unique_ptr<YKeyboardControl> keyboard_;
};

/// A field of several lines.
class YMultiLineEdit : public YEdit {
 public:
  YMultiLineEdit(YControl* parent, const YString& name, const YString& text = {},
                 bool withKeyboard = false);
};
