/*
 * Builds the title bar of a control, answers clicks on its buttons and draws the title in the room
 * they leave. PrepareControl finds the bar in the control's attachments, or makes one if there is
 * a caption, and Update then lays out its buttons anew. Buttons that the control describes itself
 * are reached through a tag in the description's slots, and a click finds its meaning by comparing
 * the sender with the buttons known here. DrawCaptionText takes its rectangles from the panel, so
 * it draws nothing until a bar exists. ReleaseControl removes the bar and its buttons again.
 */
#include "gui/style/caption_bar.h"

#include <algorithm>

#include "gui/window/caption_button.h"
#include "gui/window/content.h"
#include "gui/window/layout.h"
#include "gui/window/window_snapshot.h"
#include "gui/window/windows.h"

namespace {
constexpr int32_t kBarKey = 0x45444343;
constexpr int32_t kButtonKey = 0x43425343;

/// With Ctrl, Alt and Shift the "?" gives those who write about a window its picture or its help as
/// a page.
bool AreAllModifiersHeld() {
  // The mask drops other modifiers, and the comparison asks for all three: Ctrl and Alt without
  // Shift don't count.
  constexpr uint8_t kKeys = YModifierCtrl | YModifierAlt | YModifierShift;
  return (YWindows::GetInstance()->GetWindowSystem().GetKeyboardState() & kKeys) == kKeys;
}
}  // namespace

/// Ties the control that shows a caption button to the button, and dies with it.
class YTexturedStyle::SpecialCaptionButtonTag : public YObject {
 public:
  explicit SpecialCaptionButtonTag(YButton& shown) : button(&shown) {}
  ~SpecialCaptionButtonTag() override { delete button; }

  YButton* const button;
};

YTexturedStyle::ControlCaptionInstance::ControlCaptionInstance(YControl& control)
    : control_(control), panel_(control.AddChild<YPanel>("CaptionPanel", false)) {
  panel_.overlayControl = true;
  panel_.keptOnChildReset = true;
  panel_.enableSaveState = false;
  // A press beside the buttons moves the window, and a group that is off can be switched on again.
  panel_.passThrough = true;
  panel_.useParentHelp = true;
  panel_.OnLeftDoubleClick.AddHandler<&ControlCaptionInstance::OnDoubleClick>(*this);
}

YTexturedStyle::ControlCaptionInstance* YTexturedStyle::ControlCaptionInstance::Find(
    const YControl& control) {
  // The cast relies on PrepareControl, which puts nothing but a ControlCaptionInstance under this
  // key.
  const YObjectSlot* slot = control.attachments.FindSlot(kBarKey);
  return slot ? static_cast<ControlCaptionInstance*>(slot->object.get()) : nullptr;
}

YButton* YTexturedStyle::ControlCaptionInstance::FindButton(YCaptionButton& button) {
  const YObjectSlot* slot = button.slots.FindSlot(kButtonKey);
  return slot ? static_cast<SpecialCaptionButtonTag&>(*slot->object).button : nullptr;
}

void YTexturedStyle::ControlCaptionInstance::Remove() {
  // The tags go first, since each deletes its button, and the panel that holds the buttons is
  // still there at this point.
  for (const auto& button : control_.ownedObjects) button->slots.RemoveSlot(kButtonKey);
  delete &panel_;
  control_.attachments.RemoveSlot(kBarKey);  // This object, too.
}

// ---- Placing the buttons. The control is being laid out, and its children follow.

void YTexturedStyle::ControlCaptionInstance::Update(const YStyleCaption* caption) {
  // Without a caption the panel is only hidden. Its buttons and layouts stay for the next call
  // that brings a caption.
  panel_.visible = caption != nullptr;
  if (!caption) return;
  const YRect& border = caption->contentBorder;
  panel_.x = border.left;
  panel_.y = border.top;
  panel_.width = control_.GetEffectiveSize().x - border.left - border.right;
  // The bar covers the caption's image less its border: an image 30 high with borders of 4 above
  // and 2 below gives a panel 24 high.
  panel_.height = caption->imageHeight - border.top - border.bottom;

  // Each placed button adds a layout, so the old ones must go first or they would pile up with
  // every update.
  panel_.DeleteLayouts();
  for (int32_t i = 0; i < kUsual; ++i) PlaceUsualButton(static_cast<Usual>(i));
  // Places are given from the right, so the control's own buttons are taken from last to first: of
  // three, 2, 1 and 0 are placed in turn and read 0, 1, 2 from the left. An empty list ends the
  // loop at once.
  for (size_t i = control_.ownedObjects.size(); i-- > 0;) {
    PlaceOwnButton(*control_.ownedObjects[i], i);
  }
}

// Close, Maximize and Minimize are for root controls alone, while Collapse and Help can appear on
// any control with a bar.
bool YTexturedStyle::ControlCaptionInstance::IsWanted(Usual usual) const {
  const auto wantsForWindow = [&](YControl::CaptionButton button) {
    return control_.IsRoot() && control_.captionButtons & button;
  };
  switch (usual) {
    case Close:
      return wantsForWindow(YControl::ButtonClose);
    case Maximize:
      return wantsForWindow(YControl::ButtonMaximize) && !control_.collapsed &&
             control_.resizableX && control_.resizableY;
    case Minimize:
      return wantsForWindow(YControl::ButtonMinimize) && control_.CanMinimize();
    case Collapse:
      return control_.collapsable;
    default:
      // This is Help, as Update stops before kUsual.
      return control_.captionButtons & YControl::ButtonHelp && !control_.useParentHelp;
  }
}

void YTexturedStyle::ControlCaptionInstance::Place(YButton& button) {
  button.AdaptSize();
  panel_.AddLayout<YLayoutRight>().AddControl(button);
}

template <auto Handler>
YButton& YTexturedStyle::ControlCaptionInstance::AddButton(const YString& name,
                                                           const YContentDataRef& content) {
  auto& button = panel_.AddChild<YButton>(name, content);
  button.OnClick.AddHandler<Handler>(*this);
  // The type is set before the default size is asked for, because the style keeps its default
  // sizes by control type.
  button.controlType = YControlType::CaptionButton;
  button.ApplyStyleDefaultSize();
  button.layoutRatioX = 0;
  button.tabStop = false;
  button.listedInHelp = false;
  return button;
}

void YTexturedStyle::ControlCaptionInstance::PlaceUsualButton(Usual usual) {
  // Indexed by Usual, so the rows must keep the order of that enum.
  static constexpr struct {
    const char* name;
    YStdIcon icon;
  } kButtons[] = {{"Close", YStdIcon::Close},
                  {"Maximize", YStdIcon::Maximize},
                  {"Minimize", YStdIcon::Minimize},
                  {"Collapse", YStdIcon::Collapse},
                  {"Help", YStdIcon::Help}};
  const bool wanted = IsWanted(usual);
  // A reference to the array's element, so that a button made below is remembered. It is made when
  // first wanted and from then on only shown or hidden; while hidden it gets no layout and takes
  // no place.
  YButton*& button = buttons_[usual];
  if (wanted && !button) {
    button = &AddButton<&ControlCaptionInstance::OnUsualClick>(
        YString::FromLiteral(kButtons[usual].name),
        YContentDataRef::FromStdIcon(kButtons[usual].icon));
    button->OnRightClick.AddHandler<&ControlCaptionInstance::OnUsualRightClick>(*this);
  }
  if (!button) return;
  button->visible = wanted;
  // Set on every update, so that the button follows the window's state however that was changed.
  if (usual == Maximize) button->SetSwitched(control_.IsMaximized());
  if (wanted) Place(*button);
}

void YTexturedStyle::ControlCaptionInstance::PlaceOwnButton(YCaptionButton& description,
                                                            size_t index) {
  // The button is made once, and its name keeps the index it had then. All that follows is copied
  // from the description on each update, so changes belong in the description.
  YButton* button = FindButton(description);
  if (!button) {
    const YString name = "Button" + YString::FromInteger(static_cast<int64_t>(index));
    button = &AddButton<&ControlCaptionInstance::OnOwnClick>(name, *description.content);
    // The right button doesn't turn a switch, and its owner takes each click for a turn.
    if (!description.switchable)
      button->OnRightClick.AddHandler<&ControlCaptionInstance::OnOwnClick>(*this);
    description.slots.InsertSlot(kButtonKey, std::make_unique<SpecialCaptionButtonTag>(*button));
  }
  // The bar is hardly higher than a line of text.
  YContentDataRef content = *description.content;
  // Made unique first, so that the description's own content keeps its border.
  content.MakeUnique().borderY = 0;
  button->SetContent(content);
  button->SetSwitchedContent(description.switchedContent ? *description.switchedContent
                                                         : YContentDataRef());
  button->help = description.help;
  button->minClientWidth = description.minClientSize.x;
  button->minClientHeight = description.minClientSize.y;
  button->visible = description.visible;
  button->SetEnabled(description.enabled);
  button->switchable = description.switchable;
  if (description.switchable) button->SetSwitchedVariable(description.GetState());
  // The gap is added before the button's layout and so parts it from what was placed to its right.
  // The first in the bar needs none.
  if (description.spaceBefore && !panel_.layouts.empty()) {
    panel_.AddLayout<YLayoutOccupyBorder>(0, 0, 8, 0);
  }
  Place(*button);
}

// ---- Clicks

void YTexturedStyle::ControlCaptionInstance::OnUsualClick(const YOnClickParams& parameters) {
  // The position in the array is the Usual value: a sender equal to buttons_[2] means Minimize. An
  // unknown sender gives kUsual, which no case handles.
  switch (std::ranges::find(buttons_, parameters.sender) - buttons_.begin()) {
    case Close:
      // The window stays open if the request is refused.
      if (control_.OnCloseRequest()) control_.CancelWindow();
      break;
    case Maximize:
      control_.ToggleMaximize();
      break;
    case Minimize:
      control_.Minimize();
      break;
    case Collapse:
      control_.SetCollapsed(!control_.collapsed);
      break;
    case Help:
      control_.OpenHelp(AreAllModifiersHeld() ? YHelpRequest::Page : YHelpRequest::Button,
                        control_);
      break;
  }
}

void YTexturedStyle::ControlCaptionInstance::OnUsualRightClick(const YOnClickParams& parameters) {
  // A right click does the same as a left one, except on Help, where it does nothing unless all
  // modifiers are held.
  if (parameters.sender != buttons_[Help]) return OnUsualClick(parameters);
  if (AreAllModifiersHeld()) SaveWindowSnapshot(control_);
}

void YTexturedStyle::ControlCaptionInstance::OnOwnClick(const YOnClickParams& parameters) {
  for (const auto& description : control_.ownedObjects) {
    YButton* const button = FindButton(*description);
    // Leaves the loop with the click, so the list isn't walked further after the owner's code has
    // run.
    if (button == parameters.sender) return description->Click(button->IsSwitched());
  }
}

void YTexturedStyle::ControlCaptionInstance::OnDoubleClick(const YOnClickParams&) {
  // Collapsing comes first: a window that can do both is not maximized by a double click.
  if (control_.collapsable) {
    control_.SetCollapsed(!control_.collapsed);
  } else if (control_.IsRoot() && control_.captionButtons & YControl::ButtonMaximize) {
    control_.ToggleMaximize();
  }
}

// ---- The style's side

void YTexturedStyle::PrepareControl(YControl& control) {
  YBaseStyle::PrepareControl(control);
  const YStyleCaption* caption = GetCaption(control.controlType, control.captionType);
  auto* bar = ControlCaptionInstance::Find(control);
  if (!bar && caption) {
    auto made = std::make_unique<ControlCaptionInstance>(control);
    bar = made.get();
    control.attachments.InsertSlot(kBarKey, std::move(made));
  }
  // Also called with a null caption, so that a control that has lost its caption hides its bar.
  if (bar) bar->Update(caption);
}

void YTexturedStyle::ReleaseControl(YControl& control) {
  if (auto* bar = ControlCaptionInstance::Find(control)) bar->Remove();
}

// The control isn't needed, as the button hangs on its description. The result is null until the
// description has first been placed.
YControl* YTexturedStyle::GetCaptionButton(const YControl&, YCaptionButton& button) {
  return ControlCaptionInstance::FindButton(button);
}

namespace {
/// Puts a title into the middle of the bar, or at least of what its buttons leave free.
YRect CenterTitle(const YRect& bar, const YRect& free, int32_t width) {
  const auto center = [width](const YRect& rect) {
    // A title wider than the rectangle gives 0 here and so gets the whole of it.
    const int32_t side = std::max((rect.Width() - width) / 2, 0);
    return YRect{rect.left + side, rect.top, rect.right - side, rect.bottom};
  };
  const YRect middle = center(bar);
  // With a bar from 0 to 300 and free room from 0 to 180, a title 50 wide stays in the bar's
  // middle at 125 to 175. One 100 wide would reach 200, so it is centred in the free room instead,
  // at 40 to 140.
  return (middle & free) == middle ? middle : center(free);
}
}  // namespace

void YTexturedStyle::DrawCaptionText(const YControl& control, YDrawer& drawer, uint8_t state) {
  const YStyleCaption* caption = GetCaption(control.controlType, control.captionType);
  const auto* bar = ControlCaptionInstance::Find(control);
  if (!caption || !bar) return;

  const YPanel& panel = bar->GetPanel();
  // Moves the panel's rectangles into the coordinates of the control, which is what is being
  // drawn.
  const YPoint offset = panel.GetPositionInParent() + YPoint{0, caption->textOffset};
  const YRect free = panel.clientRect + offset;
  const auto place = [&](int32_t width) {
    return caption->centerText ? CenterTitle(panel.fullClientRect + offset, free, width) : free;
  };
  const YColor color = Fade(caption->textColor, state);
  const YDrawerClipGuard clip(drawer, free);  // A long title ends at the buttons.
  if (control.captionContent) {
    YContentDataRef content = *control.captionContent;
    YContentData& data = content.MakeUnique();
    data.font = caption->font;
    data.textColor = color;
    // Left, because place() has already done any centring. The borders are cleared before
    // measuring, so that the width is that of the bare content.
    data.alignment = YAlignLeft;
    data.SetBorders({});
    data.DrawContent(drawer, place(data.Measure(drawer).x));
  } else {
    YFont& font = GetStdFont(caption->font, &control, state);
    drawer.AlignedTextOut(font, place(font.GetTextWidth(control.caption)), control.caption,
                          YTextSingleLine | YTextVerticalCenter, color, caption->textOp);
  }
}
