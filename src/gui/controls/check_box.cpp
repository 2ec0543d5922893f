#include "gui/controls/check_box.h"

#include <algorithm>

#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"
#include "text/formatter.h"

namespace {
/// Variables and files may hold anything.
constexpr YCheckBoxState ToState(int64_t number) {
  return static_cast<YCheckBoxState>(std::clamp<int64_t>(number, 0, 2));
}
}  // namespace

// ---- Groups

void YCheckBoxGroup::Add(YCheckBox& box) {
  boxes_.push_back(&box);
  box.group_ = this;
  if (checked_) {
    box.state_.Set(0);
  } else if (box.IsOn()) {
    checked_ = &box;
  }
  box.Invalidate();
}

void YCheckBoxGroup::Check(YCheckBox& box) {
  checked_ = &box;
  for (YCheckBox* const each : boxes_) {
    const int8_t state = each == &box;
    if (each->state_.Get() == state) continue;
    each->state_.Set(state);
    each->Invalidate();
  }
}

// ---- Check box

YCheckBox::YCheckBox(YControl* parentControl, const YString& name, const YContentDataRef& content,
                     const State& state)
    : YControlContent(parentControl, name, content) {
  controlType = YControlType::CheckBox;
  showsInputState = true;
  state_.Follow(state);
  defaultState = GetState();
  ApplyStyleDefaultSize();
}

YCheckBoxState YCheckBox::GetState() const {
  const YSharedControlLock lock(*this);
  return ToState(state_.Get());
}

void YCheckBox::SetState(YCheckBoxState state) {
  SetStateVariable(static_cast<int8_t>(state));
}

/// In a group, the box that is set is the one that is on.
void YCheckBox::SetStateVariable(const State& state) {
  const YControlLock lock(*this);
  if (!state_.Follow(state)) return;
  Invalidate();
  if (group_) group_->Check(*this);
}

void YCheckBox::Toggle() {
  const YControlLock lock(*this);
  const int32_t state = static_cast<int32_t>(GetState());
  SetState(static_cast<YCheckBoxState>(threeState ? (state + 1) % 3 : state == 0));
  PostNotify();
}

bool YCheckBox::HandleEvent(const YSystemEvent& event) {
  if (event.kind == YSystemEvent::LeftButtonDown) {
    if (ContainsPoint(event.position)) Toggle();
    return true;
  }
  const bool isKey = event.kind == YSystemEvent::KeyDown || event.kind == YSystemEvent::KeyUp;
  if (!isKey || event.keyCode != YKeyEnter) return YControlContent::HandleEvent(event);
  if (event.kind == YSystemEvent::KeyDown) Toggle();
  return true;
}

// ---- Properties and state

void YCheckBox::LoadProperties(const YXMLItem& element) {
  YControlContent::LoadProperties(element);
  const auto read = [&](const char* key, auto apply) {
    if (const YString* const text = element.FindAttribute(YString::FromLiteral(key)))
      apply(text->ToInteger());
  };
  read("threestate", [&](int64_t on) { threeState = on != 0; });
  read("default", [&](int64_t state) { defaultState = ToState(state); });
  read("check", [&](int64_t state) { SetState(ToState(state)); });
}

bool YCheckBox::SaveState(YXMLItem& item) {
  YControlContent::SaveState(item);
  item.SetAttributeInt("check", static_cast<int32_t>(GetState()));
  return true;
}

void YCheckBox::RestoreState(const YXMLItem& item) {
  YControlContent::RestoreState(item);
  const YControlLock lock(*this);
  const YString* const text = item.FindAttribute("check");
  const YCheckBoxState state = text ? ToState(text->ToInteger()) : defaultState;
  state_.Set(static_cast<int8_t>(state));
  if (group_ && state != YCheckBoxState::Off) group_->Check(*this);
  Invalidate();
}

YCheckBoxWithInfo::YCheckBoxWithInfo(YControl* parentControl, const YString& name,
                                     const YString& title, const YString& description,
                                     const State& state)
    : YCheckBox(parentControl, name, YContentDataRef(YContentData()), state) {
  YContentData& content = content_.MakeUnique();
  content.SetSTML((YStringFormatter("<b>{0}</b><p>{1}") << title << description).GetResult());
  content.alignment = YAlignLeft;
}
