#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <utility>

#include "plugin/midi/midi_processor.h"
#include "plugin/midi/preset_trigger.h"
#include "plugin/parameters/parameter_description.h"
#include "text/enum_identifiers.h"

class YAudioPlugin;
struct YStoreContext;

/// The host lists the framework's own parameters behind those of the effect.
inline constexpr int32_t kFrameworkParameterOrder = 73;

/// What lies behind the 128 MIDI controllers in the numbers that assignments use.
enum YPseudoController : int32_t {
  kAftertouchController = 128,
  kPitchBendController,
  kVelocityController,        // of note on and note off
  kNoteOnVelocityController,  // of note on alone
};

/// Which part of a parameter's range a controller covers, going by `value` and `range`.
enum YRangeMode : int32_t {
  kRangeUpAndDown,  // centred on the value, as far as the nearer end allows
  kRangeFull,       // the whole width, moved away from the ends
  kRangeUpOnly,
  kRangeDownOnly,
  kRangeInterval,  // from `value` to `maxValue`
};
constexpr std::string_view kRangeModeNames[] = {"Up and down", "Full range", "Up only", "Down only",
                                                "Interval"};
constexpr YEnumIdentifiers GetIdentifiers(YRangeMode) {
  return YEnumIdentifiers(kRangeModeNames);
}

enum YNoteControllerMode : int32_t {
  kNoteLinear,  // the note's frequency within 20 Hz to 20 kHz
  kNoteLogarithmic,
  kNoteOnOff,  // while the key is down
  kNoteOnOffAllOctaves,
  kNoteSwitch,  // the other way round with each press
  kNoteSwitchAllOctaves,
};
constexpr std::string_view kNoteControllerModeNames[] = {
    "Linear", "Logarithmic", "On/Off", "On/Off (all octaves)", "Switch", "Switch (all octaves)"};
constexpr YEnumIdentifiers GetIdentifiers(YNoteControllerMode) {
  return YEnumIdentifiers(kNoteControllerModeNames);
}

/// What all assignments have in common. The adjustable fields are host parameters themselves. The
/// window that edits them, the host and the audio thread use them without a lock; only the name
/// needs the plug-in's settings lock.
struct YMIDIAssignment {
  YMIDIAssignment();

  YParameterDescription enabled;
  YParameterDescription value;
  YParameterDescription maxValue;
  YShared<int32_t> parameter = 0;  // the host's index of what is driven
  YString parameterName;           // its identifier, by which settings find it again, once chosen
  YShared<int32_t> channel = 0;    // 1 to 16, or 0 for any

  bool Matches(int32_t eventChannel) const {
    return enabled.IsOn() && (channel == 0 || channel == eventChannel);
  }
};

/// A controller that drives a parameter.
struct YController : YMIDIAssignment {
  YController();

  YParameterDescription range;
  YParameterDescription invert;
  YShared<int32_t> rangeMode = kRangeInterval;
  YShared<int32_t> controller = 1;

  /// The parameter's value for a controller position from -1 to 1.
  double Map(double position) const;
};

/// Notes that drive a parameter.
struct YNoteController : YMIDIAssignment {
  YShared<int32_t> mode = kNoteLogarithmic;
  YShared<int32_t> note = 48;
};

/// Lets MIDI drive the plug-in's parameters and step through its presets. Channels count from 1
/// here.
///
/// The three `On` operations run on the thread that delivers MIDI. They answer by how many presets
/// to step on, which is below 0 for going back.
class YMIDIAssignments {
 public:
  explicit YMIDIAssignments(YAudioPlugin& plugin) : plugin_(plugin) {}

  /// Makes the adjustable fields of all rows host parameters, and the triggers.
  void CreateParameters();
  /// Finds the driven parameters again after the plug-in's have changed.
  void FindParameters();
  /// Both lists of rows. Loading switches off a row that isn't stored, and it loses its parameter.
  /// But settings that are about the sound say nothing about assignments that the user has made
  /// since: with `keepsOthers`, only the rows that are on in them change. Pedals that step
  /// through presets stay the user's own: they move to a free row where theirs is wanted, and while
  /// there is one, those in the settings are left out.
  void StoreControllers(const YStoreContext& context, bool keepsOthers = false);
  bool IsPedal(const YMIDIAssignment& row) {
    return row.enabled.IsOn() && FindPresetTrigger(row.parameter);
  }
  /// The switches and the preset controller.
  void StoreSwitches(const YStoreContext& context);

  int32_t OnController(int32_t channel, int32_t controller, double value);
  int32_t OnPitchBend(int32_t channel, double bend);
  int32_t OnNote(const YMIDINote& note);
  void ForgetHeldNotes() { heldNotes_ = 0; }

  std::array<YController, 32> controllers;
  std::array<YNoteController, 32> noteControllers;
  YShared<bool> controllersEnabled = false;
  YShared<bool> noteControllersEnabled = false;
  std::array<YPresetTrigger, 2> presetTriggers{YPresetTrigger("Preset trigger - previous", -1),
                                               YPresetTrigger("Preset trigger - next", 1)};

  /// Loads the previous preset when the controller falls below a third of its range, and the next
  /// one when it rises above two thirds.
  struct PresetSwitch {
    YShared<bool> enabled = false;
    YShared<int32_t> controller = 0;
    YShared<int32_t> channel = 0;
    double last = 0.5;

    bool Matches(int32_t eventChannel, int32_t firstController, int32_t lastController) const {
      return enabled && (channel == 0 || channel == eventChannel) &&
             controller >= firstController && controller <= lastController;
    }
  };
  PresetSwitch presetSwitch;

 private:
  /// Null for the index of any other parameter.
  YPresetTrigger* FindPresetTrigger(int32_t parameter);
  /// Loads a list of settings that are about the sound. `hasPedal` tells about both lists.
  template <class Rows>
  void LoadSoundRows(const YXMLItem& list, const YString& rowName, bool hasPedal, Rows& rows);

  /// Moves a parameter and tells the host, which can then show and record what the hand does.
  void Drive(const YMIDIAssignment& row, double value);
  /// Moves what the rows with controllers from `first` to `last` drive.
  void ApplyControllers(int32_t channel, int32_t first, int32_t last, double position);
  int32_t SwitchPreset(int32_t channel, int32_t controller, double value);
  int32_t TakeSteps() { return std::exchange(steps_, 0); }
  void ApplyFrequency(const YNoteController& row, int32_t note);
  void ApplyNote(const YNoteController& row, const YMIDINote& note);

  YAudioPlugin& plugin_;
  YShared<int32_t> heldNotes_ = 0;
  int32_t lastNote_ = 0;
  int32_t steps_ = 0;  // that the present event has asked the triggers for
};
