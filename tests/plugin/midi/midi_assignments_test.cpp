/*
 * Sends MIDI bytes to a test plug-in and checks what its controller rows, note rows and preset
 * triggers make of them. The fixture points the first row of each kind at one parameter, the
 * width, but leaves both rows off, so a test switches on what it needs. Many checks go through
 * After, which puts the width at 0.123, sends one event and reads the width back; a result of
 * 0.123 thus means that the event was ignored. Preset steps are collected in plugin.steps and read
 * after Play has run a block.
 */
#include "plugin/midi/midi_assignments.h"

#include <numeric>

#include "plugin/plugin_fixture.h"

namespace {

using testing::ElementsAre;
using testing::Pair;

// The low four bits are free for the channel, counted from zero: kController | 4 goes out on the
// fifth one.
constexpr uint8_t kController = 0xB0, kNoteOn = 0x90, kNoteOff = 0x80, kPitchBend = 0xE0;

/// The first row of each kind drives the width, which nothing else changes.
class MIDIAssignments : public PluginTest {
 protected:
  MIDIAssignments() {
    plugin.midi.controllersEnabled = plugin.midi.noteControllersEnabled = true;
    Drive(row);
    Drive(noteRow);
  }
  // Name and index are set together, the index being looked up from the name, as a row keeps both.
  // The row's own toggle stays off although the switches for whole kinds of rows are on.
  void Drive(YMIDIAssignment& assignment) {
    assignment.parameterName = "Band 1 - Width";
    assignment.parameter = width = plugin.parameters.FindParameterByName(assignment.parameterName);
    assignment.enabled.toggle.value = false;
  }
  double Width() { return plugin.parameters.GetParameter(width); }
  /// What the width becomes, starting from somewhere that no test leads to.
  double After(uint8_t status, uint8_t first, uint8_t second) {
    plugin.parameters.SetParameter(width, 0.123);
    plugin.Send(status, first, second);
    return Width();
  }

  // Has to stay above row and noteRow: members are initialized in the order of declaration, and
  // those two refer to arrays inside the plug-in.
  TestPlugin plugin;
  int32_t width = 0;
  YController& row = plugin.midi.controllers[0];
  YNoteController& noteRow = plugin.midi.noteControllers[0];
};

TEST_F(MIDIAssignments, CoverTheirPartOfTheRange) {
  // low and high are what Map gives for -1 and 1. They name the ends of the controller's way, so
  // low is the greater number where the range goes downwards, as in 0.8 to 0.3.
  struct Case {
    YRangeMode mode;
    double value, range;
    double low, high;
  };
  row.maxValue.number.value = 0.9;
  // Modes differ in what they do at the limits. Up and down keeps both sides equal, so 0.1 reaches
  // 0 and 0.2, and 0 can't move. Full keeps its length and shifts: 0.1 with 0.5 would be -0.15 to
  // 0.35 and becomes 0 to 0.5. Up only and down only cut off: 0.8 + 0.5 ends at 1. The interval
  // runs to maxValue, 0.9, whatever the range says.
  for (const Case& c :
       {Case{kRangeUpAndDown, 0.1, 1, 0, 0.2}, Case{kRangeUpAndDown, 0, 1, 0, 0},
        Case{kRangeFull, 0.1, 0.5, 0, 0.5}, Case{kRangeFull, 0.5, 0.5, 0.25, 0.75},
        Case{kRangeFull, 0.9, 1, 0, 1}, Case{kRangeUpOnly, 0.1, 0.5, 0.1, 0.6},
        Case{kRangeUpOnly, 0.8, 0.5, 0.8, 1}, Case{kRangeDownOnly, 0.8, 0.5, 0.8, 0.3},
        Case{kRangeDownOnly, 0.1, 0.5, 0.1, 0}, Case{kRangeInterval, 0.2, 1, 0.2, 0.9}}) {
    SCOPED_TRACE(testing::Message() << c.mode << " at " << c.value << " by " << c.range);
    row.rangeMode = c.mode;
    row.value.number.value = c.value;
    row.range.number.value = c.range;
    row.invert.toggle.value = false;
    EXPECT_DOUBLE_EQ(row.Map(-1), c.low);
    EXPECT_DOUBLE_EQ(row.Map(1), c.high);
    // Inverting swaps the ends, so the top of the controller now has to give what the bottom gave
    // before.
    row.invert.toggle.value = true;
    EXPECT_DOUBLE_EQ(row.Map(1), c.low);
  }
}

TEST_F(MIDIAssignments, DriveAParameterFromEveryKindOfEvent) {
  row.enabled.toggle.value = true;
  row.controller = 74;
  // Rows count channels from one while the status byte counts from zero, so 5 goes with
  // kController | 4.
  row.channel = 5;
  EXPECT_NEAR(After(kController | 4, 74, 127), 1, 1e-9);
  EXPECT_NEAR(After(kController | 3, 74, 127), 0.123, 1e-9) << "another channel";
  EXPECT_NEAR(After(kController | 4, 75, 127), 0.123, 1e-9) << "another controller";
  // Zero takes events of other channels too: the one with | 3, ignored above, now gets through.
  row.channel = 0;
  EXPECT_NEAR(After(kController | 3, 74, 0), 0, 1e-9);

  // Takes pressure per key as well as per channel. The first has the key in front and the pressure
  // in the second data byte, the other has the pressure in the first, hence the swapped arguments.
  row.controller = kAftertouchController;
  EXPECT_NEAR(After(0xA0, 60, 127), 1, 1e-9);
  EXPECT_NEAR(After(0xD0, 127, 0), 1, 1e-9);
  row.controller = kPitchBendController;
  // The two data bytes form 14 bits: 64 * 128 = 8192 of 16383 is 0.50003, not quite a half, so the
  // tolerance is wider here.
  EXPECT_NEAR(After(kPitchBend, 0, 64), 0.5, 1e-4);
  row.controller = kNoteOnVelocityController;
  // Velocities run from 1 to 127 and are moved down by one: (64 - 1) / 127.
  EXPECT_NEAR(After(kNoteOn, 60, 64), 63 / 127.0, 1e-9);
  EXPECT_NEAR(After(kNoteOff, 60, 1), 0.123, 1e-9);
  row.controller = kVelocityController;
  EXPECT_NEAR(After(kNoteOn, 60, 64), 63 / 127.0, 1e-9);
  // Unlike the controller before, this one follows the release too, and takes the width to 0
  // instead of leaving it at 0.123.
  EXPECT_NEAR(After(kNoteOff, 60, 1), 0, 1e-9);

  // Overrules the row, whose own toggle is still on.
  plugin.midi.controllersEnabled = false;
  EXPECT_NEAR(After(kNoteOn, 60, 64), 0.123, 1e-9);
}

TEST_F(MIDIAssignments, StayWhenAPresetDoesNotHaveThem) {
  YController& second = plugin.midi.controllers[1];
  YXMLItem missing("preset"), other("preset"), project("settings");
  row.controller = 20;
  // Saved while all three rows used here are off, with 20 as the controller; the last part of the
  // test goes back to this state.
  plugin.Store(Saving(project));
  second.enabled.toggle.value = true;
  // At this moment just the second row is on, so it is what this preset has to offer. The first
  // row is off with controller 20, and loading must not carry that over.
  plugin.StoreSettings(Saving(other));
  second.enabled.toggle.value = false;

  row.enabled.toggle.value = noteRow.enabled.toggle.value = true;
  row.controller = 21;
  // The empty preset has to come first: the check at the top of the second pass then shows that it
  // didn't switch the second row on, before the other preset does.
  for (YXMLItem* const preset : {&missing, &other}) {
    EXPECT_FALSE(second.enabled.IsOn());
    plugin.StoreSettings(Loading(*preset));
    EXPECT_TRUE(row.enabled.IsOn());
    EXPECT_TRUE(noteRow.enabled.IsOn());
    EXPECT_EQ(row.controller, 21);
  }
  EXPECT_TRUE(second.enabled.IsOn()) << "this one it has";

  // Projects are taken to the letter.
  second.parameterName = "Band 1 - Width";
  second.parameter = width;
  // Unlike a preset, a project also switches rows off and brings back the settings of rows that
  // were off when it was saved.
  plugin.Store(Loading(project));
  EXPECT_FALSE(row.enabled.IsOn() || noteRow.enabled.IsOn() || second.enabled.IsOn());
  EXPECT_EQ(row.controller, 20) << "as it was when it was switched off";
  EXPECT_EQ(row.parameter, width);
  EXPECT_EQ(second.parameter, 0) << "chosen in another project";
  EXPECT_EQ(second.parameterName, "");
}

TEST_F(MIDIAssignments, LetTheHostRecordWhatTheHandDoes) {
  const TestHost host(plugin);
  row.enabled.toggle.value = noteRow.enabled.toggle.value = true;
  row.controller = 74;
  noteRow.parameter = plugin.parameters.FindParameterByName("Globals - Steps");
  noteRow.mode = kNoteOnOff;
  // The steps run from 0 to 10, so 0.33 becomes 3.3 and is rounded to 3. The host must hear 0.3,
  // the value that the parameter took on, rather than the 0.33 of the row.
  noteRow.maxValue.number.value = 0.33;
  plugin.Send(kController, 74, 127);
  plugin.Send(kNoteOn, 48, 100);
  EXPECT_THAT(host.sent, ElementsAre(Pair(width, 1), Pair(noteRow.parameter, 0.3)));
}

TEST_F(MIDIAssignments, PlayAParameterByNotes) {
  noteRow.enabled.toggle.value = true;
  noteRow.mode = kNoteLinear;
  // The width stands for 20 to 20000 Hz here. Note 72 counts as 1046.5 Hz, and (1046.5 - 20) /
  // 19980 is about 0.051.
  EXPECT_NEAR(After(kNoteOn, 72, 100), (1046.5022612 - 20) / 19980, 1e-9);
  // While the key is down, a bend by a semitone goes along.
  EXPECT_NEAR(After(kPitchBend, 127, 127), (1046.5022612 * std::exp2(1 / 12.0) - 20) / 19980, 1e-6);
  // With the key up there is no note left to bend, so the wheel no longer moves the width.
  plugin.Send(kNoteOff, 72);
  EXPECT_NEAR(After(kPitchBend, 0, 64), 0.123, 1e-9);
  noteRow.mode = kNoteLogarithmic;
  // The same span is three decades on a logarithmic scale. Note 60 has half the frequency of note
  // 72: log10(523.25 / 20) / 3 is about 0.47.
  EXPECT_NEAR(After(kNoteOn, 60, 100), std::log10(523.2511306 / 20) / 3, 1e-5);

  // What the width falls back to on release, or on the second press in switch mode.
  noteRow.value.number.value = 0.25;
  noteRow.mode = kNoteOnOff;
  EXPECT_NEAR(After(kNoteOn, 48, 100), 1, 1e-9);
  EXPECT_NEAR(After(kNoteOff, 48, 0), 0.25, 1e-9);
  EXPECT_NEAR(After(kNoteOn, 60, 100), 0.123, 1e-9);
  // Key 36 is an octave below 48 and works now, whereas 60 was ignored in the mode before.
  noteRow.mode = kNoteOnOffAllOctaves;
  EXPECT_NEAR(After(kNoteOn, 36, 100), 1, 1e-9);

  noteRow.mode = kNoteSwitch;
  EXPECT_NEAR(After(kNoteOn, 48, 100), 1, 1e-9);
  // From here on Send is used instead of After, which would overwrite the very state that has to
  // last from one press to the next.
  plugin.Send(kNoteOff, 48);
  EXPECT_NEAR(Width(), 1, 1e-9);
  plugin.Send(kNoteOn, 48, 100);
  EXPECT_NEAR(Width(), 0.25, 1e-9);
}

TEST_F(MIDIAssignments, StepThroughPresets) {
  auto& trigger = plugin.midi.presetSwitch;
  trigger.enabled = true;
  trigger.controller = 20;
  // The preset switch isn't one of the rows and has to work while they are disabled.
  plugin.midi.controllersEnabled = false;
  // The rise from 64 to 127 takes four events but counts as one step, so a slow movement doesn't
  // race through the presets.
  for (const int value : {25, 12, 64, 90, 120, 127, 10}) {  // down, up, down
    plugin.Send(kController, 20, static_cast<uint8_t>(value));
    plugin.Play();
  }
  EXPECT_THAT(plugin.steps, ElementsAre(-1, 1, -1));

  plugin.steps.clear();
  trigger.controller = kVelocityController;
  // Press and release each ask for a step before the next block runs, which makes a single entry
  // of 2.
  plugin.Send(kNoteOn, 60, 100);
  plugin.Send(kNoteOff, 60);
  plugin.Play();
  EXPECT_THAT(plugin.steps, ElementsAre(2)) << "both at once";
  trigger.controller = kNoteOnVelocityController;
  plugin.Send(kNoteOn, 60, 100);
  plugin.Send(kNoteOff, 60);
  plugin.Play();
  // The 2 is left over from above, as the list wasn't cleared. This time the release doesn't
  // count.
  EXPECT_THAT(plugin.steps, ElementsAre(2, 1));
}

/// Of a foot switch, whose press and release may lie in one block.
TEST_F(MIDIAssignments, StepOnceForEachTap) {
  const auto drive = [&](const char* trigger) {
    row.parameterName = YString::FromCString(trigger);
    row.parameter = plugin.parameters.FindParameterByName(row.parameterName);
  };
  row.enabled.toggle.value = true;
  row.controller = 64;
  struct Event {
    int time;  // in samples
    uint8_t value;
  };
  // Cuts the events into blocks of the given size: all that lie before the end of a block are
  // sent, then the block is played. Events must be sorted by time. The result is the sum of the
  // steps, so steps in opposite directions would cancel out.
  const auto play = [&](const std::vector<Event>& events, int frames) {
    plugin.steps.clear();
    auto next = events.begin();
    for (int time = 0; next != events.end(); time += frames) {
      for (; next != events.end() && next->time < time + frames; ++next) {
        plugin.Send(kController, 64, next->value);
        plugin.Send(kController, 1, next->value);  // drives nothing
      }
      plugin.Play(0, frames);
    }
    return std::accumulate(plugin.steps.begin(), plugin.steps.end(), 0);
  };
  constexpr int kMillisecond = 44;
  std::vector<Event> taps;
  // A tap lasts 15 ms, or 660 samples, so blocks of 1024 often hold both press and release, while
  // smaller ones keep them apart. Presses are 9284 samples apart, more than the largest block, so
  // no two of them share one.
  for (int i = 0; i < 20; ++i) {
    taps.push_back({i * 211 * kMillisecond, 127});
    taps.push_back({(i * 211 + 15) * kMillisecond, 0});
  }
  std::vector<Event> trembling;  // slowly down and up again
  for (int i = 0; i < 200; ++i) {
    // The shaking makes the value jump back on its way: i = 2 gives (2 + 10) * 3 / 2 = 18 and i =
    // 3 gives 4. Wherever a threshold lies in the middle, it is crossed several times, yet one
    // step must come out.
    const int position = std::min(i, 200 - i) + (i % 3) * 5;
    trembling.push_back({i * kMillisecond, static_cast<uint8_t>(std::min(position * 3 / 2, 127))});
  }
  for (const int frames : {32, 256, 1024, 8192}) {
    SCOPED_TRACE(frames);
    drive("Preset trigger - next");
    EXPECT_EQ(play(taps, frames), 20);
    EXPECT_EQ(play(trembling, frames), 1);
    drive("Preset trigger - previous");
    EXPECT_EQ(play(taps, frames), -20);
  }

  // A wheel goes back to the middle only, which is two thirds of the way in the smaller range.
  row.controller = kPitchBendController;
  for (const double from : {0.0, 0.3}) {
    SCOPED_TRACE(from);
    row.value.number.value = from;
    plugin.steps.clear();
    // The wheel is pushed up twice and doesn't go below the middle, so 64 has to count as
    // released, or the second push would do nothing.
    for (const uint8_t bend : {64, 127, 64, 127, 64}) {
      plugin.Send(kPitchBend, 0, bend);
      plugin.Play();
    }
    // Negative because the row still drives the trigger for the previous preset, left there by the
    // loop above.
    EXPECT_THAT(plugin.steps, ElementsAre(-1, -1));
  }
}

}  // namespace
