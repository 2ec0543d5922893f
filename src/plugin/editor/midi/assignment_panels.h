/*
 * Panels that edit MIDI assignments are built in two layers: a panel that a shared flag switches
 * on and off, and on top of it a list with fields for the selected row. The base constructor
 * builds the common controls, then a derived class adds its own and supplies the number and the
 * extra values of its kind. Since those come from virtual functions, nothing can be shown until
 * the derived object is complete, and the owner makes the first call of Actualise. The panels hold
 * references to the plug-in's data, which must outlive them.
 */
#pragma once

#include <bitset>
#include <memory>

#include "plugin/editor/midi/controller_list_box.h"
#include "plugin/editor/midi/midi_source.h"
#include "plugin/effect_plugin.h"

class YButton;
class YCheckBox;
class YStringListBoxWithTreeWindow;

/// A panel that is switched on and off by the button "Enable" in its caption.
class YSwitchedPanel : public YPanel {
 public:
  YSwitchedPanel(YControl* parent, const YString& name, const YString& title, const YString& help,
                 YShared<bool>& on);

  void Actualise() override;

 private:
  // The call is virtual, so a click refreshes the whole derived panel and not just its enabled
  // state.
  void OnEnable(const YOnItemParams<YCaptionButton*>&) { Actualise(); }

  YShared<bool>& on_;
};

/// The assignments of one kind: a list of them, and what edits the selected one.
class YAssignmentPanel : public YSwitchedPanel {
 public:
  using Plugin = YAudioEffectPluginToAudioPluginAdapter;

  // Defined in the source file, where YStringListBoxWithTreeWindow is a complete type. The
  // unique_ptr below needs that to delete the window.
  ~YAssignmentPanel() override;

  // Makes the row current and sets whether it learns. The row must be a valid index of the list.
  void Select(int32_t row, bool learn);
  /// The assignments that are learning take such messages from now on.
  void Learn(const Plugin::Received& received);
  /// The host's index of what the selected assignment drives.
  int32_t GetDrivenParameter() const { return GetSelected().parameter; }
  void Actualise() override;

 protected:
  struct Texts {
    YString name, title, help;
    YString valueName, valueLabel, valueHelp;  // of the beginning of the range
    YString maximumHelp;
  };
  // The members are initialised in the order of their declaration, and later ones lean on earlier
  // ones: AddParameterButton uses list_, and AddPlace uses values_. The layouts are created along
  // the way, so reordering the members would change the arrangement or use a reference before it
  // is set.
  template <class Assignments>
  YAssignmentPanel(YControl* parentControl, const Texts& texts, YMIDISource::Kind source,
                   Plugin& plugin, Assignments& assignments, YShared<bool>& on)
      : YSwitchedPanel(parentControl, texts.name, texts.title, texts.help, on),
        plugin_(plugin),
        list_(AddChild<YControllerListBox>(texts.name, plugin, assignments)),
        parameter_(AddParameterButton()),
        source_(AddPanel("MIDI", Translate("MIDI")), source),
        values_(AddPanel("Values", Translate("Values"))),
        value_(AddPlace(texts.valueName, texts.valueLabel, texts.valueHelp)),
        maxValue_(AddPlace("MaxValue", Translate("Max value"), texts.maximumHelp)) {
    // Only handlers are attached here. Actualise would reach GetNumber and ShowValues, which are
    // still pure virtual during this constructor.
    Connect();
  }

  /// What only one kind has: the number that an assignment listens to, and more values.
  virtual YShared<int32_t>& GetNumber(YMIDIAssignment& assignment) const = 0;
  // Called at the end of Actualise to bind or copy the values that the base class doesn't know.
  virtual void ShowValues(YMIDIAssignment& assignment) = 0;

  // Derived panels add their own fields here, after the two places that the base class has put in.
  YPanel& GetValuePanel() const { return values_; }
  // Looked up anew on each call, so it follows the selection. It needs a current row in the list.
  YMIDIAssignment& GetSelected() const { return GetAssignment(list_.GetCurrentIndex()); }

 private:
  YButton& AddParameterButton();
  YPanel& AddPanel(const YString& name, const YString& title);
  YMovingValue<double> AddPlace(const YString& name, const YString& label, const YString& help);
  void Connect();

  YMIDIAssignment& GetAssignment(int32_t row) const;

  void OnSelection(const YOnNotifyParams&) { Actualise(); }
  void OnItemCheck(const YOnItemParams<YListBoxItem*>& event);
  void OnPlaceChange(const YOnNotifyParams& event);
  void OnLearn(const YOnItemParams<YCaptionButton*>& event);
  void OnParameterButton(const YOnClickParams&);
  void OnParameterChosen(const YOnNotifyParams&);

  Plugin& plugin_;
  YControllerListBox& list_;
  // One flag for each row, starting cleared. The index is not checked, so a list may hold at most
  // 32 assignments. The flags belong to the window and are not saved with the assignments.
  std::bitset<32> learning_;
  YButton& parameter_;
  YMIDISource source_;
  YPanel& values_;
  YMovingValue<double> value_, maxValue_;
  // Empty until the parameter button is first pressed.
  std::unique_ptr<YStringListBoxWithTreeWindow> selector_;
};

class YControllerPanel final : public YAssignmentPanel {
 public:
  YControllerPanel(YControl* parent, Plugin& plugin);

 private:
  YShared<int32_t>& GetNumber(YMIDIAssignment& assignment) const override;
  void ShowValues(YMIDIAssignment& assignment) override;
  void OnDepth(const YOnNotifyParams&);
  void OnInvert(const YOnNotifyParams&);

  YMovingValue<double> depth_;
  YMovingValue<int32_t> rangeMode_;
  // A plain reference and not a YMovingValue, because the state is copied to and from the
  // assignment by hand.
  YCheckBox& invert_;
};

class YNotePanel final : public YAssignmentPanel {
 public:
  YNotePanel(YControl* parent, Plugin& plugin);

 private:
  YShared<int32_t>& GetNumber(YMIDIAssignment& assignment) const override;
  void ShowValues(YMIDIAssignment& assignment) override;

  YMovingValue<int32_t> mode_;
};
