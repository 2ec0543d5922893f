/*
 * Turns controllers, bends and notes into parameter movements and preset steps, and carries the
 * rows that say how to and from settings. An event passes the matching rows, which work out a
 * value, and ends in `Drive`, which sets the parameter and collects the steps of preset triggers
 * in `steps_`; the `On` operation then returns these together with what the preset switch asks
 * for. Rows drive by index but settings know parameters by name, so loading and `FindParameters`
 * translate. `CreateParameters` must come first. Rows can change while MIDI runs, so the order in
 * which loading writes them matters.
 */
#include "plugin/midi/midi_assignments.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <type_traits>
#include <utility>

#include "io/xml/storable.h"
#include "plugin/audio_plugin.h"
#include "plugin/parameters/parameters.h"
#include "text/exception.h"

namespace {

constexpr int32_t kNotesPerOctave = 12;
constexpr int32_t kMiddleNote = 60;
constexpr double kMiddleFrequency = 523.2511306011972;
// The two ends that `ApplyFrequency` maps to the positions 0 and 1.
constexpr double kLowestFrequency = 20;
constexpr double kHighestFrequency = 20000;

// The elements of settings that hold the two lists, and the beginnings of the names of their rows.
constexpr char kControllers[] = "Controllers", kController[] = "Controller";
constexpr char kNoteControllers[] = "NoteControllers", kNoteController[] = "NoteController";
constexpr char kParameterName[] = "ParameterName";

// The note may have a fraction, since a bend is added to it. Twelve notes double the result: 72
// gives twice the frequency of 60, and 48 half of it.
double FrequencyOf(double note) {
  return kMiddleFrequency * std::exp2((note - kMiddleNote) / kNotesPerOctave);
}

/// Random settings must not scramble how the user's controllers are set up.
YParameterDescription Fixed(YParameterDescription record) {
  record.flags &= ~uint32_t{kParameterRandomizable};
  return record;
}

YParameterDescription MakeFraction(const char* name, double initial) {
  YParameterDescription record =
      YParameterDescription::MakeFloat(YString::FromLiteral(name), {}, 0, 1, initial);
  record.text = YPercentValueText;
  return Fixed(std::move(record));
}

void StoreFraction(const YStoreContext& context, const YString& key, YParameterDescription& record,
                   double defaultValue) {
  // Loading goes into a local and reaches the record only once clamped, since other threads read
  // the record without a lock. A stored 1.5 becomes 1.
  double value = record.number.value;
  YStorable::StoreNumber(context, key, value, defaultValue);
  if (!context.store) record.number.value = std::clamp<double>(value, 0, 1);
}

// Stores or loads what both kinds of rows share. The host's index isn't part of it, as it may
// change between sessions; callers set it themselves.
void StoreRow(const YStoreContext& context, YMIDIAssignment& row) {
  YStorable::StoreInteger(context, "Enabled", row.enabled.toggle.value);
  StoreFraction(context, "Value", row.value, 0);
  YStorable::StoreInteger(context, "Channel", row.channel);
  // Emptied first, so that the row can't keep its former name where the element has none.
  if (!context.store) row.parameterName = {};
  YStorable::StoreAlways(context, kParameterName, row.parameterName);
}

void StoreRow(const YStoreContext& context, YController& row) {
  // The cast picks the version for the shared fields; without it this one would call itself
  // without end.
  StoreRow(context, static_cast<YMIDIAssignment&>(row));
  // Not the initial value: settings have always been read this way.
  StoreFraction(context, "MaxValue", row.maxValue, 0);
  StoreFraction(context, "Range", row.range, 1);
  YStorable::StoreInteger(context, "Controller", row.controller, 1);
  YStorable::StoreInteger(context, "Invert", row.invert.toggle.value);
  // Where the element gives no mode, the row gets this one, although a new row starts with
  // `kRangeInterval`.
  if (!context.store) row.rangeMode = kRangeUpOnly;
  YStorable::StoreAlways(context, "FullRange", row.rangeMode);
}

void StoreRow(const YStoreContext& context, YNoteController& row) {
  StoreRow(context, static_cast<YMIDIAssignment&>(row));
  StoreFraction(context, "MaxValue", row.maxValue, 1);
  YStorable::StoreInteger(context, "Note", row.note, 48);
  // When loading, `kNoteLogarithmic` is the starting point for elements without a mode.
  auto mode =
      context.store ? static_cast<YNoteControllerMode>(int32_t{row.mode}) : kNoteLogarithmic;
  YStorable::StoreAlways(context, "Mode", mode);
  if (context.store) return;
  row.mode = mode;
  // Older versions knew two modes only.
  if (const YString* logarithmic = context.item.FindAttribute("Logarithmic")) {
    // Where the old attribute exists it decides alone, whatever `Mode` gave: 0 means linear, any
    // other number logarithmic.
    row.mode = logarithmic->ToInteger() ? kNoteLogarithmic : kNoteLinear;
  }
}

/// Whether somebody has made use of a row.
bool IsUsed(const YMIDIAssignment& row) {
  // A row that is off but names a parameter counts too, so it is stored and isn't given away to a
  // pedal.
  return row.enabled.IsOn() || !row.parameterName.IsEmpty();
}

// An unused row leaves no element, and a full load takes a missing element as a row to switch off.
template <class Row>
void AddRow(YXMLItem& list, const YString& name, Row& row) {
  if (IsUsed(row)) StoreRow(Saving(list.AddSubItem(name)), row);
}

template <class Row>
void LoadRow(YXMLItem& item, YAudioPlugin& plugin, Row& row) {
  // Looked up first, since MIDI goes on meanwhile: a wheel must not press the pedal that was here.
  const int32_t parameter =
      plugin.parameters.FindParameterByName(item.GetAttributeOrDefault(kParameterName, {}));
  StoreRow(Loading(item), row);
  row.parameter = parameter;
}

bool IsStoredOn(const YXMLItem& row) {
  return row.GetAttributeOrDefault("Enabled", {}).ToInteger() != 0;
}

// Counts from 0, unlike the names for the host: the element Controller0 belongs to the host's
// Controller 1.
YString GetRowName(const YString& beginning, size_t index) {
  return beginning + YString::FromInteger(static_cast<int32_t>(index));
}

template <class Rows>
void StoreRows(const YStoreContext& context, YAudioPlugin& plugin, const YString& listName,
               const YString& rowName, Rows& rows) {
  // When loading, a missing list is added empty, so that all its rows are reset below.
  YXMLItem& list = context.item.GetOrAddSubItem(listName);
  for (size_t i = 0; i < rows.size(); ++i) {
    const YString name = GetRowName(rowName, i);
    YXMLItem* item = list.FindSubItem(name);
    if (context.store) {
      // Removes every element of this name, so that a row ends up stored once even if the settings
      // held it twice.
      for (; item; item = list.FindSubItem(name)) item->Remove();
      AddRow(list, name, rows[i]);
    } else if (item) {
      LoadRow(*item, plugin, rows[i]);
    } else {
      // Switched on again, it must not drive what other settings have chosen.
      rows[i].enabled.toggle.value = false;
      rows[i].parameterName = {};
      // The row is already off here, so `Matches` refuses it and MIDI doesn't drive parameter 0
      // through it.
      rows[i].parameter = 0;
    }
  }
}

/// Leaves out the rows that are wanted for others. Returns false when there is none.
template <class Row, size_t kRows>
bool CopyToFreeRow(Row& row, std::array<Row, kRows>& rows,
                   const std::array<YXMLItem*, kRows>& wanted) {
  for (size_t i = 0; i < kRows; ++i) {
    if (wanted[i] || IsUsed(rows[i])) continue;
    YXMLItem copy;
    // The temporary element carries all that settings keep of a row. The host's index isn't in it
    // and has to be handed over separately.
    StoreRow(Saving(copy), row);
    rows[i].parameter = row.parameter;  // first, since the copy is on
    StoreRow(Loading(copy), rows[i]);
    return true;
  }
  return false;
}

/// Puts another value than the present one into the element of a row.
template <class Row>
void StoreFieldAt(YXMLItem& list, const YString& name, const Row& row,
                  YParameterDescription Row::*field, double position) {
  // Works on a copy, so the live row stays as it is and only the given settings change.
  Row copy = row;
  if (YXMLItem* const item = list.FindSubItem(name)) {
    StoreRow(Loading(*item), copy);
    item->Remove();
  } else {
    // A missing element stands for a row that is off, so the live row's switch mustn't come along.
    // If the switch is the field to set, the next step decides it.
    copy.enabled.toggle.value = false;
  }
  (copy.*field).SetNormalized(position);
  // Adds nothing if the copy ends up off and without a parameter name.
  AddRow(list, name, copy);
}

/// Makes these fields of all rows parameters of the host.
template <class Row, size_t kRows>
void CreateRowParameters(
    YAudioPlugin& plugin, const YString& group, const YString& title, const char* listName,
    const char* rowName, std::array<Row, kRows>& rows,
    std::initializer_list<YParameterDescription std::type_identity_t<Row>::*> fields) {
  for (size_t i = 0; i < rows.size(); ++i) {
    Row& row = rows[i];
    const auto number = static_cast<int32_t>(i);
    // Fields of the base arrive as pointers to members of `YMIDIAssignment` and convert to those
    // of `Row`. That is why `Row` is deduced from the array alone.
    for (const auto field : fields) {
      YParameterDescription& record = row.*field;
      // All rows start with the same field names, so the number tells them apart: Value in the
      // first row becomes Controller 1 Value. `StoreRow` has keys of its own, which this doesn't
      // touch.
      record.name = title + YString::FromInteger(number + 1) + " " + record.name;
      // The callback refers to the row itself, so the rows must stay in place for as long as the
      // parameters can call it. Everything else is captured by value.
      plugin.parameters.CreateCustomParameter(record, group, kFrameworkParameterOrder)
          .storeValueAt = [=, &row](double position, YXMLItem& settings) {
        StoreFieldAt(settings.GetOrAddSubItem(YString::FromLiteral(listName)),
                     YString::FromLiteral(rowName) + YString::FromInteger(number), row, field,
                     position);
      };
    }
  }
}

}  // namespace

// The initial 0 and 1 let a row cover the whole parameter until somebody narrows it.
YMIDIAssignment::YMIDIAssignment()
    : enabled(Fixed(YParameterDescription::MakeSwitch("Enabled", {}))),
      value(MakeFraction("Value", 0)),
      maxValue(MakeFraction("MaxValue", 1)) {}

YController::YController()
    : range(MakeFraction("Range", 1)),
      invert(Fixed(YParameterDescription::MakeSwitch("Invert", {}))) {}

// Inverting mirrors the position before the mode applies; `up` is the same position from 0 to 1.
// With all fractions between 0 and 1, each mode's result stays there too.
double YController::Map(double position) const {
  const double x = invert.IsOn() ? -position : position;
  const double up = (x + 1) / 2;
  const double from = value.number.value, depth = range.number.value, half = depth / 2;
  switch (rangeMode) {
    case kRangeUpAndDown:
      // With a value of 0.8 and a range of 1, the nearer end allows 0.2 each way: 0.6 to 1.
      return from + std::min({half, from, 1 - from}) * x;
    case kRangeFull:
      // The centre moves until the width fits: a value of 0.9 with a range of 0.5 is centred on
      // 0.75 and covers 0.5 to 1.
      return std::max(std::min(from, 1 - half), half) + half * x;
    case kRangeUpOnly:
      // What would pass the upper end is cut off: 0.7 with a range of 0.5 covers 0.7 to 1.
      return from + std::min(depth, 1 - from) * up;
    case kRangeDownOnly:
      // Falls as the controller rises: 0.3 with a range of 0.5 goes from 0.3 down to 0.
      return from - std::min(depth, from) * up;
    case kRangeInterval:
      // The range plays no part here. `maxValue` may be the lower one: 0.8 and 0.2 make the
      // parameter fall, with 0.5 in the middle.
      return from + (maxValue.number.value - from) * up;
    default:
      return from;
  }
}

// ---- Set-up and settings

void YMIDIAssignments::CreateParameters() {
  CreateRowParameters(plugin_, "MIDI controllers", "Controller ", kControllers, kController,
                      controllers,
                      {&YController::enabled, &YController::value, &YController::maxValue,
                       &YController::range, &YController::invert});
  CreateRowParameters(
      plugin_, "MIDI note controllers", "Note controller ", kNoteControllers, kNoteController,
      noteControllers,
      {&YNoteController::enabled, &YNoteController::value, &YNoteController::maxValue});
  // `FindPresetTrigger` follows the adapter of each trigger, so they must have theirs before the
  // first event or load.
  for (YPresetTrigger& trigger : presetTriggers) {
    plugin_.parameters.CreateCustomParameter(trigger.parameter, {}, kFrameworkParameterOrder);
  }
}

void YMIDIAssignments::FindParameters() {
  const auto find = [&](YMIDIAssignment& row) {
    row.parameter = plugin_.parameters.FindParameterByName(row.parameterName);
  };
  for (YController& row : controllers) find(row);
  for (YNoteController& row : noteControllers) find(row);
}

void YMIDIAssignments::StoreControllers(const YStoreContext& context, bool keepsOthers) {
  guarded("YAudioEffectPluginToAudioPluginAdapter::StoreControllers", [&] {
    // `keepsOthers` matters for loading only; storing writes all rows.
    if (context.store || !keepsOthers) {
      StoreRows(context, plugin_, kControllers, kController, controllers);
      StoreRows(context, plugin_, kNoteControllers, kNoteController, noteControllers);
      return;
    }
    const auto isPedal = [&](const YMIDIAssignment& row) { return IsPedal(row); };
    // Asked before either list loads. Otherwise a pedal that came with the first list would pass
    // for the user's and keep out those of the second.
    const bool hasPedal =
        std::ranges::any_of(controllers, isPedal) || std::ranges::any_of(noteControllers, isPedal);
    // A missing list leaves its rows alone here, whereas `StoreRows` would reset them.
    if (const YXMLItem* const list = context.item.FindSubItem(kControllers))
      LoadSoundRows(*list, kController, hasPedal, controllers);
    if (const YXMLItem* const list = context.item.FindSubItem(kNoteControllers))
      LoadSoundRows(*list, kNoteController, hasPedal, noteControllers);
  });
}

template <class Rows>
void YMIDIAssignments::LoadSoundRows(const YXMLItem& list, const YString& rowName, bool hasPedal,
                                     Rows& rows) {
  const auto isPedal = [&](const YXMLItem& item) {
    const YString parameter = item.GetAttributeOrDefault(kParameterName, {});
    return FindPresetTrigger(plugin_.parameters.FindParameterByName(parameter)) != nullptr;
  };
  std::array<YXMLItem*, std::tuple_size_v<Rows>> wanted{};
  // All wanted rows must be known before a pedal moves, or it might move to one that is about to
  // be loaded.
  for (size_t i = 0; i < rows.size(); ++i) {
    YXMLItem* const item = list.FindSubItem(GetRowName(rowName, i));
    if (item && IsStoredOn(*item) && !(hasPedal && isPedal(*item))) wanted[i] = item;
  }
  // The pedals work meanwhile: each is in its new row before it leaves the old one.
  for (size_t i = 0; i < rows.size(); ++i) {
    const bool isTaken = wanted[i] && IsPedal(rows[i]);
    // A pedal in row 2, with rows 0 to 2 wanted, goes to row 3 if that is unused, and row 2 is
    // loaded afterwards. Without a free row the pedal stays and the stored row is dropped.
    if (isTaken && !CopyToFreeRow(rows[i], rows, wanted)) wanted[i] = nullptr;
  }
  for (size_t i = 0; i < rows.size(); ++i) {
    if (wanted[i]) LoadRow(*wanted[i], plugin_, rows[i]);
  }
}

void YMIDIAssignments::StoreSwitches(const YStoreContext& context) {
  YStorable::StoreInteger(context, "ControllersEnabled", controllersEnabled);
  YStorable::StoreInteger(context, "NoteControllersEnabled", noteControllersEnabled);
  // `last` isn't stored, as it tells where the controller is, not how it is set up.
  const YStoreContext child{context.store,
                            context.item.GetOrAddSubItem("PreviousNextPresetController")};
  YStorable::StoreInteger(child, "Enabled", presetSwitch.enabled);
  YStorable::StoreInteger(child, "Controller", presetSwitch.controller);
  YStorable::StoreInteger(child, "Channel", presetSwitch.channel);
}

// ---- Events

int32_t YMIDIAssignments::OnController(int32_t channel, int32_t controller, double value) {
  // The value from 0 to 1 becomes a position from -1 to 1, as `Map` takes it: 0.25 gives -0.5.
  // This must precede `TakeSteps`, which collects what the triggers ask for.
  ApplyControllers(channel, controller, controller, value * 2 - 1);
  return TakeSteps() + SwitchPreset(channel, controller, value);
}

int32_t YMIDIAssignments::OnPitchBend(int32_t channel, double bend) {
  ApplyControllers(channel, kPitchBendController, kPitchBendController, bend);
  // Rows that follow a note's frequency move with the bend. `ApplyFrequency` reads it from the
  // plug-in, which must hold the new bend by now.
  if (noteControllersEnabled && heldNotes_ > 0) {
    for (const YNoteController& row : noteControllers) {
      if (row.Matches(channel)) ApplyFrequency(row, lastNote_);
    }
  }
  return TakeSteps() + SwitchPreset(channel, kPitchBendController, (bend + 1) / 2);
}

int32_t YMIDIAssignments::OnNote(const YMIDINote& note) {
  const int32_t channel = note.channel + 1;
  // A press covers both velocity numbers and a release only the first, so rows for note-on
  // velocity don't react to releases.
  const int32_t last = note.on ? kNoteOnVelocityController : kVelocityController;
  ApplyControllers(channel, kVelocityController, last, note.velocity * 2 - 1);

  if (noteControllersEnabled) {
    heldNotes_ = heldNotes_ + (note.on ? 1 : -1);
    for (const YNoteController& row : noteControllers) {
      if (row.Matches(channel)) ApplyNote(row, note);
    }
  }

  // A note has no travel across the thirds, so a match is enough for one step forward.
  return TakeSteps() + (presetSwitch.Matches(channel, kVelocityController, last) ? 1 : 0);
}

YPresetTrigger* YMIDIAssignments::FindPresetTrigger(int32_t parameter) {
  const auto found = std::ranges::find_if(presetTriggers, [&](const YPresetTrigger& trigger) {
    return trigger.parameter.adapter->firstIndex == parameter;
  });
  return found == presetTriggers.end() ? nullptr : &*found;
}

void YMIDIAssignments::Drive(const YMIDIAssignment& row, double value) {
  // Read once, as another thread may change the row: all calls below then concern the same
  // parameter.
  const int32_t parameter = row.parameter;
  plugin_.parameters.SetParameter(parameter, value);
  if (YPresetTrigger* const trigger = FindPresetTrigger(parameter)) steps_ += trigger->OnMIDI();
  // Reads the value back, so that the host hears what the parameter holds, not what was asked for.
  plugin_.parameters.SendAutomation(parameter, plugin_.parameters.GetParameter(parameter));
}

void YMIDIAssignments::ApplyControllers(int32_t channel, int32_t first, int32_t last,
                                        double position) {
  // Stops the rows only; the preset switch has its own setting.
  if (!controllersEnabled) return;
  for (const YController& row : controllers) {
    if (row.controller >= first && row.controller <= last && row.Matches(channel)) {
      Drive(row, row.Map(position));
    }
  }
}

int32_t YMIDIAssignments::SwitchPreset(int32_t channel, int32_t controller, double value) {
  if (!presetSwitch.Matches(channel, controller, controller)) return 0;
  const double before = std::exchange(presetSwitch.last, value);
  constexpr double kLow = 1.0 / 3, kHigh = 2.0 / 3;
  // Only crossing counts: 0.5 to 0.2 goes back once, 0.2 to 0.1 does nothing, and 0.1 to 0.7 goes
  // forward.
  if (before >= kLow && value < kLow) return -1;
  return before < kHigh && value >= kHigh ? 1 : 0;
}

void YMIDIAssignments::ApplyFrequency(const YNoteController& row, int32_t note) {
  const double frequency = FrequencyOf(note + plugin_.pitchBend);
  double position;
  if (row.mode == kNoteLinear) {
    // 200 Hz gives about 0.009 here, but a third in the logarithmic mode.
    position = (frequency - kLowestFrequency) / (kHighestFrequency - kLowestFrequency);
  } else if (row.mode == kNoteLogarithmic) {
    position =
        std::log(frequency / kLowestFrequency) / std::log(kHighestFrequency / kLowestFrequency);
  } else {
    // The other modes don't follow frequency, so a bend leaves them alone.
    return;
  }
  const double minimum = row.value.number.value, maximum = row.maxValue.number.value;
  Drive(row, minimum + (maximum - minimum) * position);
}

void YMIDIAssignments::ApplyNote(const YNoteController& row, const YMIDINote& note) {
  const double minimum = row.value.number.value, maximum = row.maxValue.number.value;
  // This works below the row's note too: 36 against 48 gives -12, whose remainder is also 0.
  const int32_t distance = note.note - row.note;
  const bool sameNote = distance == 0, sameKey = distance % kNotesPerOctave == 0;
  switch (row.mode) {
    case kNoteLinear:
    case kNoteLogarithmic:
      if (!note.on) return;
      // Kept for `OnPitchBend`, which has no note of its own.
      lastNote_ = note.note;
      return ApplyFrequency(row, note.note);
    case kNoteOnOff:
    case kNoteOnOffAllOctaves:
      if (sameNote || (sameKey && row.mode == kNoteOnOffAllOctaves)) {
        Drive(row, note.on ? maximum : minimum);
      }
      return;
    case kNoteSwitch:
    case kNoteSwitchAllOctaves:
      if (note.on && (sameNote || (sameKey && row.mode == kNoteSwitchAllOctaves))) {
        // Goes by the parameter itself, not a remembered state, so a press also answers changes
        // made elsewhere: at 0.2 it gives the maximum.
        const bool low = plugin_.parameters.GetParameter(row.parameter) < 0.5;
        Drive(row, low ? maximum : minimum);
      }
      return;
    default:
      return;
  }
}
