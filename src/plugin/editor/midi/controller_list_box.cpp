#include "plugin/editor/midi/controller_list_box.h"

#include "plugin/audio_plugin.h"
#include "plugin/midi/midi_assignments.h"

YString YControllerListBoxItem::GetText() const {
  const YLocker lock(plugin_.settingsLock);
  // Assignments that were never made drive the first parameter.
  return assignment_.parameterName.IsEmpty()
             ? plugin_.parameters.GetParameterID(assignment_.parameter)
             : assignment_.parameterName;
}

YCheckBoxState YControllerListBoxItem::GetCheckState() const {
  return assignment_.enabled.IsOn() ? YCheckBoxState::On : YCheckBoxState::Off;
}

void YControllerListBoxItem::SetCheckState(YCheckBoxState state) {
  assignment_.enabled.SetNormalized(state == YCheckBoxState::Off ? 0 : 1);
  // From now on it is made, and settings keep it even when it is off.
  const YLocker lock(plugin_.settingsLock);
  assignment_.parameterName = GetText();
}
