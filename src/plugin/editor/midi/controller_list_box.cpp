#include "plugin/editor/midi/controller_list_box.h"

#include "plugin/audio_plugin.h"
#include "plugin/midi/midi_assignments.h"

YString YControllerListBoxItem::GetText() const {
  const YLocker lock(plugin_.settingsLock);
  return assignment_.parameterName;
}

YCheckBoxState YControllerListBoxItem::GetCheckState() const {
  return assignment_.enabled.IsOn() ? YCheckBoxState::On : YCheckBoxState::Off;
}

void YControllerListBoxItem::SetCheckState(YCheckBoxState state) {
  assignment_.enabled.SetNormalized(state == YCheckBoxState::Off ? 0 : 1);
}
