#include "presets/window/preset_menu.h"

#include "gui/controls/message_window.h"
#include "io/xml/xml_writer.h"
#include "presets/preset_manager.h"
#include "text/exception.h"

namespace {
enum Command : int64_t { kEdit = 100000, kAdd = 100001 };  // the values below are presets
}

YPresetMenu::YPresetMenu(YPresetManagerBase& manager, YControl& host)
    : YMenu(nullptr), manager_(manager), host_(host) {
  document_.LoadFromFile(manager.GetPresetsFilePath());
  for (YXMLItemIterator items(document_, "preset"); YXMLItem* preset = items.Next();) {
    YString content;
    manager.GetPresetContent(*preset, content);
    AddItem(YMenuItem::CreateWithIcon(YXMLEscaper::Escape(content), {},
                                      static_cast<int64_t>(presets_.size())));
    presets_.push_back(preset);
  }
  const YString editor = Translate("Shows a preset editor providing additional features.");
  AddItem(YMenuItem::CreateWithDescription("Add", editor, YStdIcon::Add, kAdd));
  AddItem(YMenuItem::CreateWithDescription("Edit", editor, YStdIcon::Process, kEdit));
  AddItem(YMenuItem::CreateWithDescription("Close", Translate("Closes this menu."), YStdIcon::Close,
                                           kNothingChosen));
  OnNotify2.AddHandler<&YPresetMenu::OnClosed>(*this);
}

template <class Action>
void YPresetMenu::Try(Action action) {
  try {
    action();
  } catch (const YException& exception) {
    dialog_ = YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message), &host_);
    dialog_->ShowModeless();
  }
}

void YPresetMenu::OnClosed(const YOnNotifyParams&) {
  const int64_t result = GetResult();
  if (result == kEdit) {
    OnEdit.Raise({this});
  } else if (result == kAdd) {
    auto question = std::make_unique<YPresetNameDialog>(&host_, 0);
    question->OnName.AddHandler<&YPresetMenu::OnName>(*this);
    question->ShowModeless();
    dialog_ = std::move(question);
  } else if (result >= 0 && result < std::ssize(presets_)) {
    Try([&] { manager_.ApplyPresetItem(*presets_[static_cast<size_t>(result)]); });
  }
}

void YPresetMenu::OnName(const YOnStringParams& name) {
  Try([&] { manager_.SaveNewPreset(name.text); });
}
