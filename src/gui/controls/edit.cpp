#include "gui/controls/edit.h"

#include <algorithm>

#include "gui/controls/help_text.h"
#include "gui/controls/keyboard.h"
#include "gui/controls/menu.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/standard_buttons.h"
#include "gui/controls/window_menu.h"
#include "gui/draw/alpha_mask.h"
#include "gui/draw/drawer.h"
#include "gui/window/clipboard.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "gui/window/windows.h"
#include "text/characters.h"
#include "text/exception.h"
#include "text/folding.h"

namespace {
/// A keyboard, for the button that opens one.
const YAlphaMask& GetKeyboardMask() {
  static const YAlphaMask mask = [] {
    constexpr const char* kRows[] = {
        ".#################.", "#.................#", "#.#.#.#.#.#.#.#.#.#", "#.................#",
        "#.#.#.#.#.#.#.#.#.#", "#.................#", "#.#.#.#.#.#.#.#.#.#", "#.................#",
        "#...###########...#", "#.................#", ".#################."};
    YAlphaMask made;
    made.SetSize({19, 11});
    for (int32_t y = 0; y < 11; ++y) {
      for (int32_t x = 0; x < 19; ++x) made.Row(y)[x] = kRows[y][x] == '#' ? 255 : 0;
    }
    made.BuildSpans();
    return made;
  }();
  return mask;
}
}  // namespace

YEdit::YEdit(YControl* parentControl, const YString& name, const YString& text, bool withKeyboard)
    : YControl(parentControl, name),
      text_(text),
      verticalBar_(AddChild<YScrollBar>("VScrollBar", YVertical)),
      horizontalBar_(AddChild<YScrollBar>("HScrollBar", YHorizontal)) {
  controlType = YControlType::Edit;
  layoutRatioX = 0;
  showsInputState = true;
  saveSubControlState = false;
  verticalBar_.visible = horizontalBar_.visible = false;
  verticalBar_.OnNotify.AddHandler<&YEdit::OnScroll>(*this);
  horizontalBar_.OnNotify.AddHandler<&YEdit::OnScroll>(*this);
  AddLayout<YLayoutRight>().AddControl(verticalBar_);
  AddLayout<YLayoutBottom>().AddControl(horizontalBar_);
  if (withKeyboard) {
    keyboardButton_ = &AddChild<YButton>(
        "Key", YContentDataRef::FromImage(YSymbol{&GetKeyboardMask(), YStdColor::Text}),
        YHandlerEntry<YOnClickParams>::To<&YEdit::OpenKeyboard>(*this));
    keyboardButton_->controlType = YControlType::NoBackground;
    keyboardButton_->tabStop = false;
    keyboardButton_->useParentHelp = true;
    AddLayout<YLayoutRight>().AddControl(*keyboardButton_);
  }
  ApplyStyleDefaultSize();
}

YEdit::~YEdit() = default;

YMultiLineEdit::YMultiLineEdit(YControl* parentControl, const YString& name, const YString& text,
                               bool withKeyboard)
    : YEdit(parentControl, name, text, withKeyboard) {
  SetMultiLine(true);
  layoutRatioX = 100;
}

// ---- The text and its lines

YString YEdit::GetText() const {
  const YSharedControlLock lock(*this);
  return text_;
}

/// What the field shows, character for character. On one line a line feed is a blank.
YString YEdit::GetDisplayText() const {
  if (multiLine_) return text_;
  if (mask_ != 0)
    return YString::FromWide(std::u16string(static_cast<size_t>(text_.Length()), mask_));
  YString shown = text_;
  shown.ReplaceChar(u'\n', " ");
  return shown;
}

void YEdit::SetText(const YString& text) {
  const YControlLock lock(*this);
  if (text != text_) TakeText(text);
}

void YEdit::TakeText(YString text) {
  text_ = std::move(text);
  cursor_ = std::min(cursor_, text_.Length());
  ClearSelection();
  UpdateLines();
  ScrollToCursor();
  Invalidate();
}

/// After the user has changed it.
void YEdit::TextChanged() {
  ClearSelection();
  UpdateLines();
  ScrollToCursor();
  Invalidate();
  PostNotify();
}

void YEdit::SetMaxLength(int32_t length) {
  const YControlLock lock(*this);
  maxLength_ = length;
  if (length >= 0 && text_.Length() > length) TakeText(text_.Mid(0, length));
}

void YEdit::SetFilter(const YCharFilter& filter) {
  const YControlLock lock(*this);
  filter_ = &filter;
}

void YEdit::SetMultiLine(bool on) {
  const YControlLock lock(*this);
  multiLine_ = on;
  if (keyboardButton_) {  // stands beside the first line
    keyboardButton_->layoutPlacement = on ? YAlignTop : YAlignCenter;
    keyboardButton_->layoutRatioY = on ? 0 : 100;
  }
  scroll_ = {};
  UpdateLines();
  Invalidate();
}

void YEdit::SetWrapLines(bool on) {
  const YControlLock lock(*this);
  wrapLines_ = on;
  UpdateLines();
  Invalidate();
}

void YEdit::SetReadOnly(bool on) {
  const YControlLock lock(*this);
  readOnly_ = on;
  if (keyboardButton_) keyboardButton_->SetVisible(!on);
}

void YEdit::SetCenterText(bool on) {
  const YControlLock lock(*this);
  centerText_ = on;
  Invalidate();
}

void YEdit::SetMaskCharacter(char16_t character) {
  const YControlLock lock(*this);
  mask_ = character;
  UpdateLines();
  Invalidate();
}

void YEdit::SetHintText(const YString& text) {
  const YControlLock lock(*this);
  hint_ = text;
  Invalidate();
}

YFont& YEdit::GetTextFont() const {
  return GetStyle().GetStdFont(font, this, GetDrawState());
}

YRect YEdit::GetTextRect() const {
  const int32_t border = GetStyle().GetStdSize(YStdSize::ContentBorderX);
  const int32_t above = multiLine_ ? GetStyle().GetStdSize(YStdSize::ContentBorderY) : 0;
  return innerRect.Shrunk({border, above});
}

void YEdit::UpdateLines() {
  const bool wraps = multiLine_ && wrapLines_;
  if (wraps && GetTextRect().IsEmpty()) return;
  // The cursor stands behind the last character.
  lines_.Build(GetDisplayText(), GetTextFont(),
               wraps ? GetTextRect().Width() - 1 : YEditLines::kUnlimited);
  UpdateScrollBars();
}

// ---- Scrolling

int32_t YEdit::GetVisibleLineCount() const {
  return std::max(GetTextRect().Height() / GetTextFont().GetLineHeight(), 1);
}

void YEdit::UpdateScrollBars() {
  const bool showsBoth = multiLine_ && !wrapLines_;
  // Who only reads needs no bar beside a text that fits.
  const bool scrolls = multiLine_ && !(readOnly_ && lines_.Count() <= GetVisibleLineCount());
  if (verticalBar_.visible != scrolls) verticalBar_.SetVisible(scrolls);
  if (horizontalBar_.visible != showsBoth) horizontalBar_.SetVisible(showsBoth);
  const int32_t width = lines_.GetWidth() + 1;
  scroll_.x = std::max(std::min(scroll_.x, width - GetTextRect().Width()), 0);
  if (!multiLine_) return;
  horizontalBar_.SetParameters(0, width - 1, scroll_.x, GetTextRect().Width());
  verticalBar_.SetParameters(0, lines_.Count() - 1, scroll_.y, GetVisibleLineCount());
  scroll_.y = verticalBar_.position;
}

void YEdit::OnScroll(const YOnNotifyParams&) {
  const YControlLock lock(*this);
  scroll_ = {horizontalBar_.position, verticalBar_.position};
  Invalidate();
}

void YEdit::ScrollToCursor() {
  if (GetTextRect().IsEmpty()) return;
  const int32_t line = lines_.Find(cursor_);
  const int32_t x =
      GetTextFont().GetTextWidth(GetLineText(line).Mid(0, cursor_ - lines_[line].start));
  const YPoint before = scroll_;
  scroll_.x = std::clamp(scroll_.x, std::max(x - GetTextRect().Width() + 1, 0), x);
  if (multiLine_)
    scroll_.y = std::clamp(scroll_.y, std::max(line - GetVisibleLineCount() + 1, 0), line);
  if (scroll_ == before) return;
  UpdateScrollBars();
  Invalidate();
}

YString YEdit::GetLineText(int32_t line) const {
  return GetDisplayText().Mid(lines_[line].start, lines_[line].length);
}

YPoint YEdit::GetLinePlace(int32_t line) const {
  const int32_t lineHeight = GetTextFont().GetLineHeight();
  YPoint place = GetTextRect().TopLeft() - YPoint{scroll_.x, 0};
  if (centerText_) {
    const int32_t free = GetTextRect().Width() - GetTextFont().GetTextWidth(GetLineText(line));
    place.x += std::max(free / 2, 0);
  }
  place.y +=
      multiLine_ ? (line - scroll_.y) * lineHeight : (GetTextRect().Height() - lineHeight) / 2;
  return place;
}

int32_t YEdit::GetPositionAt(YPoint point) const {
  int32_t line = 0;
  if (multiLine_) {
    const int32_t lineHeight = GetTextFont().GetLineHeight();
    const int32_t way = point.y - GetTextRect().top;
    line = std::clamp(scroll_.y + (way < 0 ? -1 : way / lineHeight), 0, lines_.Count() - 1);
  }
  const int32_t x = point.x - GetLinePlace(line).x;
  return lines_[line].start +
         (x > 0 ? GetTextFont().FitCharacters(GetLineText(line), x).length : 0);
}

// ---- Cursor and selection

void YEdit::SetCursor(int32_t position) {
  const YControlLock lock(*this);
  cursor_ = std::clamp(position, 0, text_.Length());
  cursorShown_ = blinking_;
  Invalidate();
}

YEdit::Selection YEdit::GetSelection() const {
  const YSharedControlLock lock(*this);
  if (!selecting_) return {};
  return {std::min(anchor_, cursor_), std::max(anchor_, cursor_)};
}

void YEdit::SetSelection(int32_t anchor, int32_t end) {
  const YControlLock lock(*this);
  anchor_ = std::clamp(anchor, 0, text_.Length());
  SetCursor(end);
  selecting_ = true;
}

void YEdit::ClearSelection() {
  const YControlLock lock(*this);
  if (selecting_) Invalidate();
  selecting_ = false;
  anchor_ = cursor_;
}

void YEdit::ExtendSelection() {
  const YControlLock lock(*this);
  selecting_ = true;
  Invalidate();
}

// ---- Changes by the user

void YEdit::Remove(const Selection& part) {
  text_.Remove(part.first, part.end - part.first);
  cursor_ = part.first;
  ClearSelection();
}

void YEdit::DeleteSelection() {
  const YControlLock lock(*this);
  if (const Selection selection = GetSelection(); !selection.IsEmpty()) Remove(selection);
  TextChanged();
}

void YEdit::InsertText(const YString& text) {
  const YControlLock lock(*this);
  if (const Selection selection = GetSelection(); !selection.IsEmpty()) Remove(selection);
  text_.Insert(cursor_, text);
  SetCursor(cursor_ + text.Length());
  TextChanged();
}

namespace {
/// The clipboard belongs to all programs: what goes wrong there is told, and the text stays.
template <class Use>
bool UseClipboard(YControl& control, Use use) {
  try {
    use();
    return true;
  } catch (const YException& exception) {
    YWindows::GetInstance()->GetServices().ShowError(exception.message, &control);
    return false;
  }
}

/// The character that a field with this filter takes for another one, or 0 for none. Half of the
/// world's keyboards write 1.5 as 1,5, which must not become 15, and the minus of web pages is a
/// sign or a dash of its own, without which -4 would become 4.
char16_t Take(char16_t character, const YCharFilter& filter) {
  if (filter.Accepts(character)) return character;
  if (character == u',' && filter.GetKind() == YCharFilter::FloatKind) return u'.';
  const bool isMinus = character == u'\u2212' || character == u'\u2013';
  return isMinus && filter.Accepts(u'-') ? u'-' : u'\0';
}
}  // namespace

bool YEdit::Copy() {
  const Selection selection = GetSelection();
  if (selection.IsEmpty() || mask_ != 0) return false;
  const YString part = GetText().Mid(selection.first, selection.end - selection.first);
  return UseClipboard(*this, [&] { YClipboard::SetString(part); });
}

void YEdit::Cut() {
  if (Copy()) DeleteSelection();
}

void YEdit::Paste() {
  YString pasted;
  if (!UseClipboard(*this, [&] { pasted = YClipboard::GetString(); })) return;
  const YControlLock lock(*this);
  std::u16string accepted;
  for (char16_t character : pasted.ToStdWide()) {
    if (!multiLine_ && character < u' ') character = u' ';
    if (const char16_t taken = Take(character, *filter_)) accepted += taken;
  }
  const Selection selection = GetSelection();
  const int32_t length = text_.Length() - (selection.end - selection.first);
  const auto room = static_cast<size_t>(std::max(maxLength_ - length, 0));
  InsertText(YString::FromWide(accepted.substr(0, room)));
}

// ---- The mouse

void YEdit::MoveCursor(int32_t position, bool select) {
  SetCursor(position);
  select ? ExtendSelection() : ClearSelection();
  ScrollToCursor();
}

/// Accented letters belong to words, too.
void YEdit::SelectWordAt(int32_t position) {
  const auto isInWord = [&](int32_t at) {
    const char16_t unit = YFoldAccent(text_[at]);
    return (unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') ||
           (unit >= u'0' && unit <= u'9');
  };
  int32_t first = position;
  int32_t end = position;
  while (first > 0 && isInWord(first - 1)) --first;
  while (end < text_.Length() && isInWord(end)) ++end;
  SetSelection(first, end);
  ScrollToCursor();
}

bool YEdit::HandleEvent(const YSystemEvent& event) {
  YControlLock lock(*this);
  const auto getPosition = [&] { return GetPositionAt(ToLocal(event.position)); };
  switch (event.kind) {
    case YSystemEvent::LeftButtonDown:
      MoveCursor(getPosition(), event.modifiers & YModifierShift);
      return true;
    case YSystemEvent::LeftDoubleClick:
      SelectWordAt(getPosition());
      leftPressed = false;  // moving on would end the selection of the word
      return true;
    case YSystemEvent::MouseMove:
      if (!leftPressed) break;
      MoveCursor(getPosition(), true);
      return true;
    case YSystemEvent::RightButtonDown:
      return true;
    case YSystemEvent::RightButtonUp:
      lock.Release();
      ShowContextMenu();
      return true;
    case YSystemEvent::MouseWheel:
      if (!multiLine_) break;
      return verticalBar_.HandleEvent(event);
    case YSystemEvent::KeyDown:
      if (HandleKeyDown(event)) return true;
      break;
    case YSystemEvent::KeyUp:
      if (HandleKeyUp(event)) return true;
      break;
    case YSystemEvent::Character:
      // With Ctrl a key is a command, and with Alt as well it is AltGr.
      if ((event.modifiers & (YModifierCtrl | YModifierAlt)) != YModifierCtrl)
        Type(event.character);
      return true;
    case YSystemEvent::FocusGot:
      SetBlinking(true);
      break;
    case YSystemEvent::FocusLost:
      SetBlinking(false);
      break;
    default:
      break;
  }
  return YControl::HandleEvent(event);
}

namespace {
enum ContextMenu { kCopy, kPaste, kCut, kClear };
}

void YEdit::ShowContextMenu() {
  const bool selected = !GetSelection().IsEmpty();
  menu_ = std::make_unique<YMenu>(nullptr);
  const auto add = [&](ContextMenu value, const YString& label, YStdIcon icon, bool isEnabled) {
    auto item = YMenuItem::CreateWithIcon(Translate(label), icon, value);
    if (!isEnabled) item->flags &= static_cast<uint8_t>(~YItemEnabled);
    menu_->AddItem(std::move(item));
  };
  add(kCopy, "Copy", YStdIcon::ClipboardCopy, selected && mask_ == 0);
  add(kPaste, "Paste", YStdIcon::ClipboardPaste, !readOnly_);
  add(kCut, "Cut", YStdIcon::Delete, !readOnly_ && selected && mask_ == 0);
  add(kClear, "Clear", YStdIcon::Cancel, !readOnly_ && !text_.IsEmpty());
  menu_->OnNotify2.AddHandler<&YEdit::OnContextMenuClosed>(*this);
  menu_->ShowModeless(this);
}

void YEdit::OnContextMenuClosed(const YOnNotifyParams&) {
  switch (menu_->GetResult()) {
    case kCopy:
      Copy();
      break;
    case kPaste:
      Paste();
      break;
    case kCut:
      Cut();
      break;
    case kClear:
      SetText({});
      PostNotify();
      break;
    default:
      break;
  }
}

// ---- The keyboard

namespace {
bool IsTyped(uint32_t key) {
  return (key >= '0' && key <= '9') || (key >= 'A' && key <= 'Z') || key == YKeySpace;
}
}  // namespace

/// A field at its longest length refuses to be typed into, also over a selection.
void YEdit::Type(char16_t character) {
  if (readOnly_ || text_.Length() >= maxLength_ || character < u' ' || character == 127) return;
  if (const char16_t taken = Take(character, *filter_)) InsertText(YString::FromCharacter(taken));
}

void YEdit::EraseCharacter(int32_t from, int32_t to) {
  if (GetSelection().IsEmpty()) {
    Remove({from, to});
    TextChanged();
  } else {
    DeleteSelection();
  }
}

bool YEdit::HandleKeyDown(const YSystemEvent& event) {
  const bool ctrl = event.modifiers & YModifierCtrl;
  if (HandleMovement(event)) return true;
  if (ctrl && event.keyCode == 'A') {
    SelectAll();
    return true;
  }
  if (ctrl && event.keyCode == 'C') {
    Copy();
    return true;
  }
  if (readOnly_) return false;
  switch (event.keyCode) {
    case YKeyBackspace:
      EraseCharacter(YPreviousCharacter(text_, cursor_), cursor_);
      return true;
    case YKeyDelete:
      EraseCharacter(cursor_, YNextCharacter(text_, cursor_));
      return true;
    case YKeyTab:
      if (ctrl) InsertText("\t");
      return ctrl;
    case YKeyEnter:
      if (!multiLine_) return OnEnter.AddPending({this});
      InsertText("\n");
      return true;
    case 'V':
      if (ctrl) Paste();
      return true;
    default:
      // The character that follows does the typing, and no shortcut gets the key.
      return IsTyped(event.keyCode);
  }
}

bool YEdit::HandleKeyUp(const YSystemEvent& event) const {
  if (readOnly_) return false;
  switch (event.keyCode) {
    case YKeyBackspace:
    case YKeyDelete:
    case YKeyEnd:
    case YKeyHome:
    case YKeyLeft:
    case YKeyRight:
      return true;
    case YKeyUp:
    case YKeyDown:
    case YKeyEnter:
      return multiLine_;
    default:
      return IsTyped(event.keyCode);
  }
}

/// Keeps the column.
void YEdit::MoveToLine(int32_t line, bool select) {
  const int32_t present = lines_.Find(cursor_);
  line = std::clamp(line, 0, lines_.Count() - 1);
  YFont& textFont = GetTextFont();
  const int32_t column =
      textFont.GetTextWidth(GetLineText(present).Mid(0, cursor_ - lines_[present].start));
  if (line != present)
    MoveCursor(lines_[line].start + textFont.FitCharacters(GetLineText(line), column).length,
               select);
}

bool YEdit::HandleMovement(const YSystemEvent& event) {
  const bool select = event.modifiers & YModifierShift;
  const Selection selection = GetSelection();
  const bool collapses = !select && !selection.IsEmpty();
  const int32_t current = lines_.Find(cursor_);
  const YEditLines::Line line = lines_[current];
  switch (event.keyCode) {
    case YKeyLeft:
      MoveCursor(collapses ? selection.first : YPreviousCharacter(text_, cursor_), select);
      return true;
    case YKeyRight:
      MoveCursor(collapses ? selection.end : YNextCharacter(text_, cursor_), select);
      return true;
    case YKeyHome:
      MoveCursor(line.start, select);
      return true;
    case YKeyEnd:
      MoveCursor(line.start + line.length, select);
      return true;
    case YKeyUp:
      if (multiLine_) MoveToLine(current - 1, select);
      return multiLine_;
    case YKeyDown:
      if (multiLine_) MoveToLine(current + 1, select);
      return multiLine_;
    case YKeyPageUp:
      if (multiLine_) MoveToLine(current - GetVisibleLineCount(), select);
      return multiLine_;
    case YKeyPageDown:
      if (multiLine_) MoveToLine(current + GetVisibleLineCount(), select);
      return multiLine_;
    default:
      return false;
  }
}

void YEdit::SetBlinking(bool on) {
  blinking_ = cursorShown_ = on;
  SetTimer(on ? 200 : 0);
  Invalidate();
}

void YEdit::OnTimer() {
  const YControlLock lock(*this);
  cursorShown_ = !cursorShown_;
  InvalidateRect(innerRect);
}

// ---- The keyboard on the screen

void YEdit::CopyStateTo(YEdit& destination) const {
  const YControlLock lock(destination);
  destination.font = font;
  destination.maxLength_ = maxLength_;
  destination.filter_ = filter_;
  destination.mask_ = mask_;
  destination.hint_ = hint_;
  destination.contentLines = contentLines;
  destination.minClientWidth = minClientWidth;
  destination.minClientHeight = minClientHeight;
  destination.multiLine_ = multiLine_;
  destination.wrapLines_ = wrapLines_;
  destination.centerText_ = centerText_;
  destination.TakeText(text_);
  destination.cursor_ = cursor_;
  destination.anchor_ = anchor_;
  destination.selecting_ = selecting_;
}

/// It stands over the field and has a copy of it, which the keys type into. Closing the window
/// brings the text back.
void YEdit::OpenKeyboard(const YOnClickParams&) {
  keyboard_ =
      std::make_unique<YKeyboardControl>(nullptr, YString("Keyboard"), *filter_, multiLine_);
  YKeyboardControl& window = *keyboard_;
  window.InitializeWindow(this, "Keyboard", {1, 1});
  YMakePopup(window);
  window.InheritStyle(*this);
  auto& edit = window.AddChild<YEdit>("Edit");
  CopyStateTo(edit);
  edit.layoutRatioX = 100;
  window.editArea.AddControl(edit);
  window.targetEdit = &edit;
  auto& close = window.AddChild<YStandardButton>("Close", YStdButton::Close);
  close.tabStop = false;
  window.buttonArea.AddControl(close);
  window.ComputeMinimumSize();
  window.autoDetectMinimalSize = false;

  const YPoint place =
      YWindows::GetInstance()->GetWindowSystem().GetRectangle(*rootWindow).TopLeft() +
      GetAbsolutePosition();
  YPopupAt(window, {place.x + (GetEffectiveSize().x - window.width) / 2, place.y});
  window.OnNotify2.AddHandler<&YEdit::OnKeyboardClosed>(*this);
  edit.SetFocus();
  window.ShowModeless(this);
}

void YEdit::OnKeyboardClosed(const YOnNotifyParams&) {
  keyboard_->targetEdit->CopyStateTo(*this);
  PostNotify();
}

// ---- Look

YPoint YEdit::GetContentSize() {
  const int32_t borders = multiLine_ ? 2 * GetStyle().GetStdSize(YStdSize::ContentBorderY) : 0;
  return {0, contentLines * GetTextFont().GetLineHeight() + borders};
}

uint8_t YEdit::GetStretchFlags() const {
  return multiLine_ ? StretchX | StretchY : StretchX;
}

void YEdit::ApplyLayout() {
  YControl::ApplyLayout();
  const YControlLock lock(*this);
  UpdateLines();
  ScrollToCursor();
}

void YEdit::PaintContent(YDrawer& drawer) {
  const YSharedControlLock lock(*this);
  const YDrawerClipGuard clip(drawer, GetTextRect());
  const YColor color = drawer.GetStdColor(YStdColor::Text);
  if (text_.IsEmpty() && !blinking_) {
    const uint8_t layout = YTextCaption | (centerText_ ? YTextCenter : YTextLeft);
    drawer.AlignedTextOut(drawer.GetStdFont(YStdFont::Italic), GetTextRect(), hint_, layout, color,
                          YColorOp::AlphaBlend);
    return;
  }
  YFont& textFont = drawer.GetStdFont(font);
  const int32_t lineHeight = textFont.GetLineHeight();
  const Selection selection = GetSelection();
  const int32_t cursorLine = lines_.Find(cursor_);
  for (int32_t i = multiLine_ ? scroll_.y : 0; i < lines_.Count(); ++i) {
    const YPoint place = GetLinePlace(i);
    if (place.y > GetTextRect().bottom) break;
    const YEditLines::Line& line = lines_[i];
    const YString text = GetLineText(i);
    const auto getX = [&](int32_t position) {
      return place.x + textFont.GetTextWidth(text.Mid(0, position - line.start));
    };
    drawer.AlignedTextOut(
        textFont,
        {place.x, place.y, std::max(GetTextRect().right, place.x), place.y + lineHeight - 1}, text,
        YTextSingleLine, color, YColorOp::AlphaBlend);
    const int32_t first = std::max(selection.first, line.start);
    const int32_t end = std::min(selection.end, line.start + line.length);
    if (first < end) {
      drawer.FillRectangle({getX(first), place.y, getX(end) - 1, place.y + lineHeight - 1}, color,
                           YColorOp::Invert);
    }
    if (cursorShown_ && i == cursorLine) {
      const int32_t x = getX(cursor_);
      drawer.FillRectangle({x, place.y, x, place.y + lineHeight - 1}, color, YColorOp::Invert);
    }
  }
}

// ---- Properties, help and state

void YEdit::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  const YControlLock lock(*this);
  const auto read = [&](const char* key, auto apply) {
    if (const YString* const text = element.FindAttribute(YString::FromLiteral(key))) apply(*text);
  };
  const auto readFlag = [&](const char* key, void (YEdit::*set)(bool)) {
    read(key, [&](const YString& text) { (this->*set)(text.ToInteger() != 0); });
  };
  readFlag("wraplines", &YEdit::SetWrapLines);
  readFlag("readonly", &YEdit::SetReadOnly);
  readFlag("multiline", &YEdit::SetMultiLine);
  readFlag("centertext", &YEdit::SetCenterText);
  const auto toInt = [](const YString& text) { return static_cast<int32_t>(text.ToInteger()); };
  read("maxlength", [&](const YString& text) { SetMaxLength(toInt(text)); });
  read("text", [&](const YString& text) { SetText(text); });
  read("cursorpos", [&](const YString& text) { MoveCursor(toInt(text), false); });
  read("showchar", [&](const YString& text) {
    if (!text.IsEmpty()) SetMaskCharacter(text[0]);
  });
  Selection selection = GetSelection();
  read("selectionstart", [&](const YString& text) { selection.first = toInt(text); });
  read("selectionend", [&](const YString& text) { selection.end = toInt(text); });
  if (!selection.IsEmpty()) SetSelection(selection.first, selection.end);
  read("filter", [&](const YString& text) {
    SetFilter(text.EqualsNoCase("int")     ? YCharFilter::Integer()
              : text.EqualsNoCase("float") ? YCharFilter::Float()
                                           : YCharFilter::All());
  });
}

void YEdit::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Shift+arrows/home/end</control> modifies selection.",
      "<control>Ctrl+C</control> copies selected text to clipboard.",
      "<control>Ctrl+V</control> pastes text from clipboard replacing selected text or inserting "
      "it into current cursor position.",
      "<control>Ctrl+A</control> selects the whole text.",
      "<control>Ctrl+Tab</control> inserts a tabulator character. This combination is provided "
      "because tab key alone moves keyboard focus to the next control."};
  YControl::GetHelpDescription(item);
  YWriteHelp({"Edit",
              "Edit control provides standard way to specify any kind of text string. It can have "
              "limited length or limited set of allowed characters. ",
              kLines},
             item);
}

bool YEdit::SaveState(YXMLItem& item) {
  const bool saved = YControl::SaveState(item);
  const YSharedControlLock lock(*this);
  if (mask_ != 0) return saved;
  item.SetAttribute("text", text_);
  return true;
}

void YEdit::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  if (const YString* const text = item.FindAttribute("text")) SetText(*text);
  NotifyCallback.Raise({this});
}
