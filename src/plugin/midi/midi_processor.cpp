/*
 * Decodes MIDI messages, counts held keys and passes the results on to child processors.
 * `ProcessMIDIEvent` picks a virtual method by the kind of message, and the versions here forward
 * to the children that take the channel. Notes go through `ProcessNotePerform` first, which counts
 * them per key and channel; while the pedal is down a release is only marked, and `ReleaseKey`
 * completes it later. An override that doesn't call the version here cuts the children off from
 * that call.
 */
#include "plugin/midi/midi_processor.h"

#include <algorithm>

#include "text/exception.h"

namespace {

// Hosts and instruments agree on these controllers.
enum Controller : uint8_t {
  kVolume = 7,
  kPan = 10,
  kSustainPedal = 64,
  kAllNotesOff = 123,
  kMonoModeOn = 126,
};

double Fraction(uint8_t data) {
  // The mask keeps the result between 0 and 1; 64 gives about 0.504.
  return (data & 0x7F) / 127.0;
}

}  // namespace

template <class Call>
void YMIDIProcessor::Forward(uint8_t channel, Call&& call) {
  for (YMIDIProcessor* child : children) {
    // A child without a switch counts as on.
    if (child->isEnabled && !*child->isEnabled) continue;
    // Channel 3 needs bit 3 of the mask. The remainder keeps the shift within its 32 bits.
    if (child->channelMask >> (channel % 32) & 1) call(*child);
  }
}

double YMIDIProcessor::GetEventTime(int32_t offset) const {
  // At 120 quarter notes per minute and a rate of 44100, an offset of 22050 adds one quarter note.
  return transport.position + offset * transport.tempo / (eventRate * 60);
}

bool YMIDIProcessor::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
  return guarded("YMIDIProcessor::ProcessMIDIEvent", false, [&] {
    // The time below is reckoned from the reduced offset as well.
    if (offset > 0) --offset;
    const uint8_t channel = message[0] & 0x0F;
    const double time = GetEventTime(offset);
    switch (message[0] & 0xF0) {
      case 0x80:
      case 0x90: {
        const int velocity = message[2] & 0x7F;
        YMIDINote note;
        note.offset = offset;
        note.time = time;
        note.channel = static_cast<int8_t>(channel);
        note.note = message[1] & 0x7F;
        // The lower limit keeps a velocity byte of 0 from turning negative.
        note.velocity = std::max(velocity - 1, 0) / 127.0;
        // In MIDI, a note-on with velocity 0 means a release.
        note.on = (message[0] & 0xF0) == 0x90 && message[2] != 0;
        ProcessNotePerform(note);
        return true;
      }
      case 0xA0:
        ProcessAftertouch(offset, time, channel, message[1], Fraction(message[2]));
        return true;
      case 0xB0:
        return ProcessMIDIController(offset, time, channel, message[1], Fraction(message[2]));
      case 0xC0:
        ProcessProgramChange(offset, time, channel, message[1]);
        // The children have been told, but the caller learns that the message wasn't handled.
        return false;
      case 0xD0:
        // 0xFF can't be mistaken for a key, as MIDI notes end at 127.
        ProcessAftertouch(offset, time, channel, kChannelPressure, Fraction(message[1]));
        return true;
      case 0xE0:
        // Two 7-bit halves make 0 to 16383, mapped to -1 to 1. The resting position 8192 gives
        // about 0.00006, not exactly 0.
        ProcessPitchBend(offset, time, channel, (message[2] << 7 | message[1]) / 8191.5 - 1);
        return true;
      default:
        return false;
    }
  });
}

void YMIDIProcessor::ProcessNotePerform(YMIDINote note) {
  guarded("YMIDIProcessor::ProcessNotePerform", [&] {
    const int channel = note.channel, number = note.note;
    // The note needs no upper check, since its type ends at 127.
    if (channel < 0 || channel >= kChannels || number < 0) return;
    Key& key = keys_[channel][number];
    if (note.on) {
      ++key.held;
      ++held_[channel];
    } else if (key.held < 1) {
      // A release without a press is dropped, so it neither lowers the counts nor reaches
      // listeners.
      return;
    } else if (pedalDown_) {
      // A second note-off for the same press must not count: the pedal would release more than is
      // held.
      if (key.heldByPedal < key.held) ++key.heldByPedal;
    } else {
      --key.held;
      --held_[channel];
    }
    // With the pedal down a release still goes out, with unchanged counts and `sustained` set.
    note.heldOfKey = key.held;
    note.heldOfChannel = held_[channel];
    note.sustained = pedalDown_;
    ProcessNote(note);
  });
}

// Needs a key that is held. Skips `ProcessNotePerform`, which would only mark the release while
// the pedal is down and leave `ProcessAllNotesOff` looping.
void YMIDIProcessor::ReleaseKey(int32_t offset, double time, int channel, int note) {
  YMIDINote event;
  event.offset = offset;
  event.time = time;
  event.channel = static_cast<int8_t>(channel);
  event.note = static_cast<int8_t>(note);
  event.heldOfKey = --keys_[channel][note].held;
  event.heldOfChannel = --held_[channel];
  ProcessNote(event);
}

void YMIDIProcessor::ProcessNote(const YMIDINote& note) {
  // Children get the counts made here and don't count the note in their own keys.
  Forward(note.channel, [&](YMIDIProcessor& child) { child.ProcessNote(note); });
}

void YMIDIProcessor::ProcessAllNotesOff(int32_t offset, double time) {
  guarded("YMIDIProcessor::ProcessAllNotesOff", [&] {
    // Goes to every child, whatever its mask or switch, so that one switched off meanwhile can't
    // keep notes.
    for (YMIDIProcessor* child : children) child->ProcessAllNotesOff(offset, time);
    for (int channel = 0; channel < kChannels; ++channel) {
      for (int note = 0; note < kNotes; ++note) {
        // Cleared as well, or raising the pedal later would release these keys again.
        keys_[channel][note].heldByPedal = 0;
        while (keys_[channel][note].held > 0) ReleaseKey(offset, time, channel, note);
      }
    }
  });
}

void YMIDIProcessor::ProcessMonoModeOn(int32_t offset, double time, uint8_t channel) {
  Forward(channel, [&](YMIDIProcessor& child) { child.ProcessMonoModeOn(offset, time, channel); });
  ProcessAllNotesOff(offset, time);
}

void YMIDIProcessor::ProcessAftertouch(int32_t offset, double time, uint8_t channel, uint8_t note,
                                       double value) {
  Forward(channel, [&](YMIDIProcessor& child) {
    child.ProcessAftertouch(offset, time, channel, note, value);
  });
}

void YMIDIProcessor::ProcessProgramChange(int32_t offset, double time, uint8_t channel,
                                          uint8_t program) {
  Forward(channel, [&](YMIDIProcessor& child) {
    child.ProcessProgramChange(offset, time, channel, program);
  });
}

void YMIDIProcessor::ProcessVolume(int32_t offset, double time, uint8_t channel, double value) {
  volume = value;
  Forward(channel,
          [&](YMIDIProcessor& child) { child.ProcessVolume(offset, time, channel, value); });
}

void YMIDIProcessor::ProcessPan(int32_t offset, double time, uint8_t channel, double value) {
  pan = value;
  Forward(channel, [&](YMIDIProcessor& child) { child.ProcessPan(offset, time, channel, value); });
}

void YMIDIProcessor::ProcessPitchBend(int32_t offset, double time, uint8_t channel, double value) {
  pitchBend = value;
  Forward(channel,
          [&](YMIDIProcessor& child) { child.ProcessPitchBend(offset, time, channel, value); });
}

bool YMIDIProcessor::ProcessMIDIController(int32_t offset, double time, uint8_t channel,
                                           uint8_t controller, double value) {
  return guarded("YMIDIProcessor::ProcessMIDIController", false, [&] {
    Forward(channel, [&](YMIDIProcessor& child) {
      child.ProcessMIDIController(offset, time, channel, controller, value);
    });
    switch (controller) {
      case kVolume:
        ProcessVolume(offset, time, channel, value);
        return true;
      case kPan:
        ProcessPan(offset, time, channel, value * 2 - 1);
        return true;
      case kSustainPedal:
        // A data byte of 64 is the first that counts as down. Going down releases nothing.
        pedalDown_ = value >= 0.5;
        if (pedalDown_ || channel >= kChannels) return true;
        for (int note = 0; note < kNotes; ++note) {
          while (keys_[channel][note].heldByPedal > 0) {
            // Presses that the pedal doesn't hold remain: with 2 held, 1 of them by the pedal, one
            // is left.
            --keys_[channel][note].heldByPedal;
            ReleaseKey(offset, time, channel, note);
          }
        }
        return true;
      case kAllNotesOff:
        ProcessAllNotesOff(offset, time);
        return true;
      case kMonoModeOn:
        ProcessMonoModeOn(offset, time, channel);
        return true;
      default:
        return false;
    }
  });
}

// The channel must be below 16, or it would alter the kind of message. Velocity is cut to a whole
// number: 0.5 gives 63. The message exists only during the call, so an override must copy what it
// keeps.
void YMIDIProcessor::GenerateNote(int32_t offset, uint8_t channel, uint8_t note, double velocity,
                                  bool on) {
  const uint8_t message[4] = {static_cast<uint8_t>((on ? 0x90 : 0x80) | channel), note,
                              static_cast<uint8_t>(velocity * 127), 1};
  GenerateMIDIEvent(offset, message);
}
