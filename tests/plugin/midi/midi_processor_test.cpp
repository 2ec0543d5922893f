/*
 * Feeds raw MIDI messages to a processor and checks the notes, bends and counts of held keys that
 * come out. Recorder overrides the processor's methods for notes and pitch bend, notes down what
 * arrives and hands it on to the base class. Its Send clears the list first, so events shows what
 * the latest message caused.
 */
#include "plugin/midi/midi_processor.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Writes down what it is told.
struct Recorder : YMIDIProcessor {
  void ProcessNote(const YMIDINote& note) override {
    // Reads like "off 60 held 1/2": one press of this key and two on the channel still count,
    // those held by the pedal included.
    events.push_back((note.on ? "on " : "off ") + std::to_string(note.note) + " held " +
                     std::to_string(note.heldOfKey) + "/" + std::to_string(note.heldOfChannel));
    last = note;
    YMIDIProcessor::ProcessNote(note);
  }
  void ProcessPitchBend(int32_t offset, double time, uint8_t channel, double value) override {
    bend = value;
    YMIDIProcessor::ProcessPitchBend(offset, time, channel, value);
  }
  bool Send(uint8_t status, uint8_t first, uint8_t second, int32_t offset = 0) {
    const uint8_t message[4] = {status, first, second, 0};
    events.clear();
    return ProcessMIDIEvent(offset, message);
  }

  std::vector<std::string> events;
  YMIDINote last;
  double bend = 0;
};

TEST(MIDIProcessor, DecodesMessages) {
  Recorder midi;
  midi.transport.position = 8;
  midi.eventRate = 48000;
  // 24000 samples at a rate of 48000 are half a second, which takes the time from 8 to exactly 9;
  // the one sample more in the offset must not show.
  EXPECT_TRUE(midi.Send(0x92, 60, 127, 24001));
  EXPECT_EQ(midi.last.channel, 2);
  EXPECT_DOUBLE_EQ(midi.last.velocity, 126 / 127.0);
  EXPECT_DOUBLE_EQ(midi.last.time, 9);
  // By the MIDI standard a note-on with velocity 0 is a release. The softest real press has 1,
  // which becomes (1 - 1) / 127 = 0 and still is a press.
  EXPECT_TRUE(midi.Send(0x92, 60, 0));
  EXPECT_FALSE(midi.last.on);
  midi.Send(0x90, 61, 1);
  EXPECT_TRUE(midi.last.on);
  EXPECT_EQ(midi.last.velocity, 0);

  // There is no exact middle in 14 bits: 8192 / 16383 * 2 - 1 is about 0.00006.
  midi.Send(0xE0, 0, 0x40);
  EXPECT_NEAR(midi.bend, 0.00006, 1e-5);
  midi.Send(0xE0, 0x7F, 0x7F);
  EXPECT_DOUBLE_EQ(midi.bend, 1);
  EXPECT_TRUE(midi.Send(0xB0, 10, 0));
  EXPECT_EQ(midi.pan, -1);
  // Program changes and system messages are reported as not handled.
  EXPECT_FALSE(midi.Send(0xC0, 5, 0));
  EXPECT_FALSE(midi.Send(0xF0, 5, 0));
}

TEST(MIDIProcessor, CountsTheKeysThatThePedalHolds) {
  Recorder midi;
  midi.Send(0x80, 60, 0);
  EXPECT_THAT(midi.events, IsEmpty()) << "a key that wasn't down went up";
  midi.Send(0xB0, 64, 127);
  midi.Send(0x90, 60, 100);
  midi.Send(0x90, 62, 100);
  midi.Send(0x80, 60, 0);
  // The release is passed on at once, marked as sustained, but the key goes on counting until the
  // pedal comes up.
  EXPECT_THAT(midi.events, ElementsAre("off 60 held 1/2"));
  EXPECT_TRUE(midi.last.sustained);
  midi.Send(0x80, 60, 0);  // some keyboards say it twice
  midi.Send(0xB0, 64, 0);
  // Key 62 is still pressed by hand and so gets no release; it is the 1 that remains.
  EXPECT_THAT(midi.events, ElementsAre("off 60 held 0/1"));

  midi.Send(0x90, 60, 100);
  EXPECT_THAT(midi.events, ElementsAre("on 60 held 1/2"));
  // Controller 123 means all notes off. Each key gets a release of its own, with the counts
  // already lowered.
  midi.Send(0xB0, 123, 0);
  EXPECT_THAT(midi.events, ElementsAre("off 60 held 0/1", "off 62 held 0/0"));
}

TEST(MIDIProcessor, ChildrenHearTheirChannels) {
  Recorder parent, child;
  parent.children = {&child};
  // One bit for each channel, counted from zero like the low bits of the status byte: bit 3 hears
  // 0x93.
  child.channelMask = 1u << 3;
  parent.Send(0x90, 60, 100);
  EXPECT_THAT(child.events, IsEmpty());
  parent.Send(0x93, 60, 100);
  EXPECT_THAT(child.events, ElementsAre("on 60 held 1/1"));
  const YShared<bool> off = false;
  child.isEnabled = &off;
  // Send empties the list of the parent but not that of the child, which would still hold the note
  // from before.
  child.events.clear();
  parent.Send(0x93, 61, 100);
  EXPECT_THAT(child.events, IsEmpty());
}

}  // namespace
