/*
 * The fields that say which MIDI messages count, a channel and a controller or note number, are
 * built here together with the "Learn" button in the caption of their panel. The choices are lists
 * in which the position of a name is the value that gets stored, so their order carries meaning.
 * Construction adds the controls once, and each call of Show then points them at another pair of
 * variables.
 */
#include "plugin/editor/midi/midi_source.h"

#include <iterator>
#include <string_view>

#include "gui/controls/switcher.h"
#include "gui/window/layout.h"
#include "plugin/midi/midi_assignments.h"
#include "text/translation.h"
#include "values/list_value.h"
#include "values/unit_values.h"

namespace {

// Controllers have the numbers 0 to 127. The entries appended after them in GetControllerNames
// therefore begin at 128.
constexpr int32_t kControllers = 128;
constexpr int32_t kChannels = 16;
constexpr int32_t kLongestName = 170;  // in pixels

/// What the MIDI standard calls its controllers. Those that are missing have only a number.
constexpr struct {
  // The numbers must ascend without repeats, because GetControllerNames walks the table once in
  // step with its counter. An entry out of order would never match, and all entries after it would
  // lose their names.
  int32_t number;
  const char* name;
} kControllerNames[] = {
    {0, "Bank select"},
    {1, "Modulation wheel"},
    {2, "Breath controller"},
    {4, "Foot controller"},
    {5, "Portamento time"},
    {6, "Data entry MSB"},
    {7, "Main volume"},
    {8, "Balance"},
    {10, "Pan"},
    {12, "Effect control 1"},
    {13, "Effect control 2"},
    {16, "General purpose 1"},
    {17, "General purpose 2"},
    {18, "General purpose 3"},
    {19, "General purpose 4"},
    {64, "Damper pedal"},
    {65, "Portamento"},
    {66, "Sostenuto"},
    {67, "Soft pedal"},
    {68, "Legato footswitch"},
    {69, "Hold 2"},
    {70, "Sound variation"},
    {71, "Timbre/harmonic content"},
    {72, "Release time"},
    {73, "Attack time"},
    {74, "Brightness"},
    {80, "General purpose 5"},
    {81, "General purpose 6"},
    {82, "General purpose 7"},
    {83, "General purpose 8"},
    {84, "Portamento control"},
    {91, "Effects 1 depth"},
    {92, "Effects 2 depth"},
    {93, "Effects 3 depth"},
    {94, "Effects 4 depth"},
    {95, "Effects 5 depth"},
    {96, "Data increment"},
    {97, "Data decrement"},
    {121, "Reset controllers"},
    {122, "Local control"},
    {123, "All notes off"},
    {124, "Omni off"},
    {125, "Omni on"},
    {126, "Mono on"},
    {127, "Poly on"},
};

YStringList GetChannelNames() {
  // "All" stands at position 0, so channels 1 to 16 have their own number as position and the list
  // has 17 entries.
  YStringList names{"All"};
  for (int32_t i = 1; i <= kChannels; ++i) names.Append(YString::FromInteger(i));
  return names;
}

YStringList GetControllerNames() {
  YStringList names;
  auto named = std::begin(kControllerNames);
  for (int32_t i = 0; i < kControllers; ++i) {
    YString name = YString::FromInteger(i);
    // The iterator moves on only after a match. At 3 it already waits at 4, so the entry is just
    // "3"; at 4 it gives "4 - Foot controller" and moves on to 5. The test for the end comes
    // first, because the last match leaves nothing to read.
    if (named != std::end(kControllerNames) && named->number == i) {
      name += " - " + YString::FromLiteral((named++)->name);
    }
    names.Append(name);
  }
  // In the order of `YPseudoController`.
  names.Append(Translate("Aftertouch"));
  // These entries continue the numbering: aftertouch is 128, pitch-bend 129 and the two kinds of
  // velocity 130 and 131. Inserting a name earlier would change the meaning of stored numbers.
  names.Append(Translate("Pitch-bend"));
  names.Append(Translate("Velocity (on & off)"));
  names.Append(Translate("Velocity (on)"));
  return names;
}

// The panel owns the button, so the reference is good for as long as the panel exists.
YCaptionButton& AddLearnButton(YPanel& panel) {
  YCaptionButton& button = panel.AddOwnedObject(std::make_unique<YCaptionButton>(
      YString("Learn"), YContentDataRef::FromText(Translate("Learn"))));
  // Makes the button stay on after a click, so learning lasts until it is clicked again.
  button.switchable = true;
  button.help = Translate(
      "<name>Learn</name> enables or disables MIDI learn. While it is on, each controller or key "
      "that you use is taken over here.");
  return button;
}

YMovingValue<int32_t> AddChannel(YPanel& panel) {
  // This grid also receives the number, which AddNumber puts into the last layout. The channel has
  // to be added first.
  panel.AddLayout<YLayoutGrid>(4);
  const auto channel =
      YAddMovingValue<YSwitcher>(panel, "Channel", Translate("Channel"),
                                 Translate("<name>Channel</name> defines controller MIDI channel."),
                                 std::make_unique<YValueList>(0, GetChannelNames()));
  channel.control.layoutRatioX = 0;
  channel.control.minClientWidth = 30;
  return channel;
}

YMovingValue<int32_t> AddNumber(YPanel& panel, YMIDISource::Kind kind) {
  // A note has its own type of value, while a controller is chosen from the list of names.
  if (kind == YMIDISource::Note) {
    return YAddMovingValue<YSwitcher>(
        panel, "Note", Translate("Note"),
        Translate("<name>Note</name> defines controller's target MIDI note. It is used only in "
                  "On/off and Switch modes."),
        std::make_unique<YValueMIDINote>());
  }
  const auto controller =
      YAddMovingValue<YSwitcher>(panel, "Controller", Translate("Controller"),
                                 Translate("<name>Controller</name> defines source controller."),
                                 std::make_unique<YValueList>(0, GetControllerNames()));
  // Reserves room for the longest name, so the width need not depend on the controller that is
  // shown.
  controller.control.minClientWidth = kLongestName;
  return controller;
}

}  // namespace

// The initialisers run in the order of the declarations in the class, which puts the channel
// before the number, as the grid requires.
YMIDISource::YMIDISource(YPanel& panel, Kind kind)
    : learn(AddLearnButton(panel)), channel_(AddChannel(panel)), number_(AddNumber(panel, kind)) {}

// Only addresses are passed on, so both variables must live until the next call or until the
// controls are gone. The former variables keep their values.
void YMIDISource::Show(YShared<int32_t>& channel, YShared<int32_t>& number) const {
  channel_.Show(channel);
  number_.Show(number);
}
