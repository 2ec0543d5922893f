#pragma once

#include "gui/controls/list_box.h"

class YAudioPlugin;
struct YMIDIAssignment;

/// Stands for an assignment of a MIDI controller or of notes: the check box is the switch of the
/// assignment itself, and the text is the name of the parameter that it drives.
class YControllerListBoxItem : public YListBoxItem {
 public:
  YControllerListBoxItem(YAudioPlugin& plugin, YMIDIAssignment& assignment)
      : plugin_(plugin), assignment_(assignment) {}

  YMIDIAssignment& GetAssignment() const { return assignment_; }

  YString GetText() const override;
  YContentDataRef GetContent() const override { return YContentDataRef::FromText(GetText()); }
  YCheckBoxState GetCheckState() const override;
  void SetCheckState(YCheckBoxState state) override;

 private:
  YAudioPlugin& plugin_;
  YMIDIAssignment& assignment_;
};

/// The list of all controllers, or of all notes, that drive parameters. The plug-in keeps what is
/// switched on, so the window's saved state has no part in it.
///
///   AddChild<YControllerListBox>("Controllers", plugin, assignments.controllers);
class YControllerListBox : public YListBox {
 public:
  template <class Assignments>
  YControllerListBox(YControl* parentControl, const YString& name, YAudioPlugin& plugin,
                     Assignments& assignments)
      : YListBox(parentControl, name) {
    itemChecks = true;
    savesItemState = false;
    for (YMIDIAssignment& assignment : assignments)
      AddItem(std::make_unique<YControllerListBoxItem>(plugin, assignment));
  }
};
