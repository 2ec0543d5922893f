#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "core/shared_value.h"
#include "plugin/processing/time_info.h"

/// One key going down or up.
struct YMIDINote {
  int32_t offset = 0;  // in the block, in samples
  double time = 0;     // in quarter notes
  int8_t channel = 0;  // 0 to 16
  int8_t note = 0;
  double velocity = 0;  // 0 to 1
  bool on = false;
  // After the event; `ProcessNotePerform` fills them.
  int32_t heldOfKey = 0;
  int32_t heldOfChannel = 0;
  bool sustained = false;
};

/// Turns the host's MIDI messages into calls with musical values, and keeps count of the keys that
/// a sustain pedal holds. Other processors can listen; each gets the same calls.
///
/// Runs on the thread that delivers the events and takes no lock.
class YMIDIProcessor {
 public:
  static constexpr int kChannels = 17;
  static constexpr int kNotes = 128;
  static constexpr uint8_t kChannelPressure = 0xFF;  // in place of a note

  virtual ~YMIDIProcessor() = default;

  /// Raw messages, and notes from hosts that send them as records.
  virtual bool ProcessMIDIEvent(int32_t offset, const uint8_t* message);
  void ProcessNotePerform(YMIDINote note);

  virtual void ProcessNote(const YMIDINote& note);
  virtual void ProcessAllNotesOff(int32_t offset, double time);
  virtual void ProcessMonoModeOn(int32_t offset, double time, uint8_t channel);
  virtual void ProcessAftertouch(int32_t offset, double time, uint8_t channel, uint8_t note,
                                 double value);
  virtual void ProcessProgramChange(int32_t offset, double time, uint8_t channel, uint8_t program);
  virtual void ProcessVolume(int32_t offset, double time, uint8_t channel, double value);
  virtual void ProcessPan(int32_t offset, double time, uint8_t channel, double value);
  /// From -1 to 1, as `ProcessPan`; everything else runs from 0 to 1.
  virtual void ProcessPitchBend(int32_t offset, double time, uint8_t channel, double value);
  virtual bool ProcessMIDIController(int32_t offset, double time, uint8_t channel,
                                     uint8_t controller, double value);

  /// MIDI out.
  void GenerateNote(int32_t offset, uint8_t channel, uint8_t note, double velocity, bool on);
  virtual void GenerateMIDIEvent(int32_t /*offset*/, const uint8_t* /*message*/) {}

  double volume = 0.5;
  double pan = 0;
  double pitchBend = 0;
  std::vector<YMIDIProcessor*> children;     // not owned
  uint32_t channelMask = ~0u;                // the channels that this processor takes as a child
  const YShared<bool>* isEnabled = nullptr;  // off: takes nothing as a child

  YTransport transport;
  YShared<double> eventRate = 44100;  // samples per second in which events give their offset

 private:
  template <class Call>
  void Forward(uint8_t channel, Call&& call);
  double GetEventTime(int32_t offset) const;
  void ReleaseKey(int32_t offset, double time, int channel, int note);

  struct Key {
    int32_t held = 0;
    int32_t heldByPedal = 0;
  };
  std::array<std::array<Key, kNotes>, kChannels> keys_{};
  std::array<int32_t, kChannels> held_{};
  bool pedalDown_ = false;
};
