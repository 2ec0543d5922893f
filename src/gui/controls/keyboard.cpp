#include "gui/controls/keyboard.h"

#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/draw/alpha_mask.h"
#include "gui/window/panels.h"
#include "gui/window/windows.h"

namespace {

/// A row of a picture: the alpha of its pixels from a column on, the last one up to `last`.
struct MaskRow {
  int32_t row;
  int32_t first;
  std::array<uint8_t, 4> alpha;
  int32_t last;
};

YAlphaMask MakeMask(YPoint size, std::span<const MaskRow> rows) {
  YAlphaMask mask;
  mask.SetSize(size);
  for (const MaskRow& row : rows) {
    for (int32_t x = row.first; x <= row.last; ++x)
      mask.Row(row.row)[x] = row.alpha[static_cast<size_t>(std::min(x - row.first, 3))];
  }
  mask.BuildSpans();
  return mask;
}

const YAlphaMask& GetBackspaceMask() {
  static const YAlphaMask mask = MakeMask({20, 5}, std::array<MaskRow, 5>{{
                                                       {0, 5, {12, 75, 144, 222}, 8},
                                                       {1, 2, {48, 120, 186, 255}, 8},
                                                       {2, 0, {78, 210, 255, 255}, 19},
                                                       {3, 2, {51, 123, 189, 255}, 8},
                                                       {4, 5, {12, 78, 150, 222}, 8},
                                                   }});
  return mask;
}

const YAlphaMask& GetEnterMask() {
  static const YAlphaMask mask = MakeMask({24, 12}, std::array<MaskRow, 10>{{
                                                        {1, 21, {255}, 21},
                                                        {2, 21, {255}, 21},
                                                        {3, 21, {255}, 21},
                                                        {4, 21, {255}, 21},
                                                        {5, 21, {255}, 21},
                                                        {4, 7, {12, 75, 144, 222}, 10},
                                                        {5, 4, {48, 120, 186, 255}, 10},
                                                        {6, 2, {78, 210, 255, 255}, 21},
                                                        {7, 4, {51, 123, 189, 255}, 10},
                                                        {8, 7, {12, 78, 150, 222}, 10},
                                                    }});
  return mask;
}

YContainer& AddBlock(YControl& owner, YLayout& layout, const YString& name, int32_t ratio) {
  auto& block = owner.AddChild<YContainer>(name);
  block.layoutRatioX = ratio;
  layout.AddControl(block);
  return block;
}

void AddGap(YControl& owner, YLayout& layout) {
  layout.AddControl(owner.AddChild<YSpacer>("spacer", YPoint{8, 8}));
}

}  // namespace

class YKeyboardControl::Key : public YButton {
 public:
  Key(YControl* parentControl, const YString& name, const YContentDataRef& content, uint32_t sends)
      : YButton(parentControl, name, content), code(sends) {
    tabStop = false;
  }
  const uint32_t code;  // a character or a virtual key
};

YKeyboardControl::YKeyboardControl(YControl* parentControl, const YString& name,
                                   const YCharFilter& filter, bool multiLine)
    : YControl(parentControl, name),
      editArea(AddLayout<YLayoutTop>()),
      buttonArea(AddLayout<YLayoutBottom>()) {
  controlType = YControlType::Empty;
  tabStop = false;
  auto& blocks = AddLayout<YLayoutHorizontal>();
  const YCharFilter::Kind kind = filter.GetKind();
  const bool hasLetters = kind & YCharFilter::LettersKind || kind == YCharFilter::IntegerHexaKind;
  if (hasLetters) AddLetters(blocks, filter);
  if (kind & YCharFilter::IntegerKind) {
    YContainer& numbers = AddBlock(*this, blocks, "Numbers", 3);
    if (!hasLetters) numbers.minClientWidth = 150;
    numbers.AddLayout<YLayoutVertical>();
    for (const char* const row : {"789", "456", "123", ".0-"}) AddKeyRow(numbers, row, filter);
  }
  AddGap(*this, blocks);
  AddSpecialKeys(blocks, multiLine);
  if (kind == YCharFilter::AllKind) {
    AddGap(*this, blocks);
    YContainer& signs = AddBlock(*this, blocks, "SpecChar", 0);
    signs.AddLayout<YLayoutVertical>();
    for (const char* const row : {"+-/*=", ".,!?:", "`@#$%", "<>()~"})
      AddKeyRow(signs, row, filter);
  }
}

void YKeyboardControl::AddLetters(YLayout& blocks, const YCharFilter& filter) {
  YContainer& modes = AddBlock(*this, blocks, "SpecKeys1", 0);
  auto& modeColumn = modes.AddLayout<YLayoutVertical>();
  modeColumn.AddControl(modes.AddChild<YContainer>("Filler"));
  const auto addMode = [&](const YString& name, const YString& label, int8_t state) {
    auto& box = modes.AddChild<YCheckBox>(name, YContentDataRef::FromText(Translate(label)), state);
    box.tabStop = false;
    box.layoutRatioY = 0;
    capsMode_.Add(box);
    modeColumn.AddControl(box);
    return &box;
  };
  autoCaps_ = addMode("AutoCapsLock", " Auto Caps ", 1);
  capsLock_ = addMode("CapsLock", " Caps Lock ", 0);
  addMode("NoCapsLock", " Disabled ", 0);

  YContainer& letters = AddBlock(*this, blocks, "Letters", 10);
  auto& rows = letters.AddLayout<YLayoutVertical>();
  AddKeyRow(letters, "QWERTYUIOP", filter);
  AddKeyRow(letters, "ASDFGHJKL", filter, 10, 10);
  AddKeyRow(letters, "ZXCVBNM", filter, 20, 30);
  auto& bar = letters.AddChild<YContainer>("SpacebarContainer");
  bar.AddLayout<YLayoutOccupyBorder>(30, 0, 40, 0);
  Key& space = AddKey(bar, "Spacebar", YContentDataRef::FromText({}), u' ');
  space.OnClick.AddHandler<&YKeyboardControl::OnKeyClick>(*this);
  space.SetEnabled(filter.Accepts(u' '));
  bar.SetClientControl(&space);
  rows.AddControl(bar);
  AddGap(*this, blocks);
}

void YKeyboardControl::AddSpecialKeys(YLayout& blocks, bool multiLine) {
  YContainer& block = AddBlock(*this, blocks, "SpecKeys2", 0);
  auto& column = block.AddLayout<YLayoutVertical>();
  const auto add = [&](const YString& name, const YString& label, uint32_t code,
                       const YAlphaMask* mask = nullptr) {
    const YString text = Translate(label);
    Key& key = AddKey(block, name,
                      mask ? YContentDataRef::FromTextAndImage(text, YSymbol{mask, YStdColor::Text})
                           : YContentDataRef::FromText(text),
                      code);
    key.OnClick.AddHandler<&YKeyboardControl::OnSpecialKeyClick>(*this);
    column.AddControl(key);
  };
  add("BackSpace", "Backspace", YKeyBackspace, &GetBackspaceMask());
  add("Delete", "Delete", YKeyDelete);
  if (!multiLine) return;
  add("Tab", "Tab", YKeyTab);
  add("Enter", "Enter", YKeyEnter, &GetEnterMask());
}

YKeyboardControl::Key& YKeyboardControl::AddKey(YControl& owner, const YString& name,
                                                const YContentDataRef& content, uint32_t code) {
  Key& key = owner.AddChild<Key>(name, content, code);
  key.layoutRatioY = 100;
  return key;
}

void YKeyboardControl::AddKeyRow(YControl& block, const char* characters, const YCharFilter& filter,
                                 int32_t leftMargin, int32_t rightMargin) {
  auto& row = block.AddChild<YContainer>(YString::FromCString(characters));
  block.layouts.back()->AddControl(row);
  row.AddLayout<YLayoutOccupyBorder>(leftMargin, 0, rightMargin, 0);
  auto& keys = row.AddLayout<YLayoutHorizontal>();
  for (const char* at = characters; *at; ++at) {
    const auto character = static_cast<char16_t>(*at);
    const YString label = YString::FromCharacter(character);
    Key& key = AddKey(row, label, YContentDataRef::FromText(label), character);
    key.SetFont(YStdFont::Large1);
    key.SetEnabled(filter.Accepts(character));
    key.OnClick.AddHandler<&YKeyboardControl::OnKeyClick>(*this);
    keys.AddControl(key);
  }
}

// ---- Typing

/// A sentence begins at the start and behind a full stop, an exclamation or a question mark.
bool YKeyboardControl::IsCapital() const {
  if (!targetEdit || capsMode_.GetChecked() != autoCaps_)
    return capsLock_ && capsMode_.GetChecked() == capsLock_;
  const YString text = targetEdit->GetText();
  const YEdit::Selection selection = targetEdit->GetSelection();
  const int32_t place = selection.IsEmpty() ? targetEdit->GetCursor() : selection.first;
  for (int32_t i = place - 1; i >= 0; --i) {
    const char16_t unit = text[i];
    if (unit == u'.' || unit == u'!' || unit == u'?') return true;
    if ((unit >= u'a' && unit <= u'z') || (unit >= u'A' && unit <= u'Z') ||
        (unit >= u'0' && unit <= u'9'))
      return false;
  }
  return true;
}

void YKeyboardControl::OnKeyClick(const YOnClickParams& parameters) {
  auto character = static_cast<char16_t>(static_cast<const Key*>(parameters.sender)->code);
  if (character >= u'A' && character <= u'Z' && !IsCapital()) character += u'a' - u'A';
  YSystemEvent event = {.kind = YSystemEvent::Character};
  event.character = character;
  Send(event);
}

void YKeyboardControl::OnSpecialKeyClick(const YOnClickParams& parameters) {
  YSystemEvent event = {.kind = YSystemEvent::KeyDown};
  event.keyCode = static_cast<const Key*>(parameters.sender)->code;
  Send(event);
  event.kind = YSystemEvent::KeyUp;
  Send(event);
}

/// A tab alone would move the focus.
void YKeyboardControl::Send(YSystemEvent event) {
  if (!targetEdit) return;
  event.modifiers = YWindows::GetInstance()->GetWindowSystem().GetKeyboardState();
  if (event.keyCode == YKeyTab) event.modifiers |= YModifierCtrl;
  event.position = GetCursorPosition();
  targetEdit->HandleEvent(event);
}
