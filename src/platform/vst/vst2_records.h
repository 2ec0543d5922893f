// What crosses the border between a VST 2.4 plug-in and its host: the effect record, the records
// that opcodes point to, and the opcodes themselves. Plain declarations; the host program uses them
// as well. The names follow the interface.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Vst2 {

struct AEffect;

/// The way from the plug-in to its host; the opcodes stand in HostOpcode.
using audioMasterCallback = std::int64_t (*)(AEffect* effect, std::int32_t opcode,
                                             std::int32_t index, std::int64_t value, void* pointer,
                                             float option);

/// The plug-in as its host sees it.
struct AEffect {
  using Process = void (*)(AEffect* effect, float** inputs, float** outputs, std::int32_t frames);
  using ProcessDouble = void (*)(AEffect* effect, double** inputs, double** outputs,
                                 std::int32_t frames);

  std::int32_t magic;
  std::int64_t (*dispatcher)(AEffect* effect, std::int32_t opcode, std::int32_t index,
                             std::int64_t value, void* pointer, float option);
  Process process;  // accumulates; deprecated
  void (*setParameter)(AEffect* effect, std::int32_t index, float value);
  float (*getParameter)(AEffect* effect, std::int32_t index);
  std::int32_t numPrograms;
  std::int32_t numParams;
  std::int32_t numInputs;
  std::int32_t numOutputs;
  std::int32_t flags;
  std::int64_t reservedForHost[2];
  std::int32_t initialDelay;
  std::int32_t deprecated[2];
  float ioRatio;
  void* object;
  void* user;
  std::int32_t uniqueID;
  std::int32_t version;
  Process processReplacing;
  ProcessDouble processDoubleReplacing;
  char future[56];
};

/// Four characters as one number, the first in the most significant byte.
constexpr std::int32_t fourCharacters(const char (&text)[5]) {
  std::uint32_t value = 0;
  for (int i = 0; i < 4; ++i) value = value << 8 | static_cast<unsigned char>(text[i]);
  return static_cast<std::int32_t>(value);
}

inline constexpr std::int32_t kEffectMagic = fourCharacters("VstP");

namespace EffectFlag {
enum : std::int32_t {
  kHasEditor = 1,
  kCanReplacing = 16,
  kProgramChunks = 32,
  kIsSynth = 256,
};
}

/// From the host to the plug-in.
namespace Opcode {
enum : std::int32_t {
  kOpen = 0,
  kClose = 1,
  kSetProgram = 2,
  kGetProgram = 3,
  kGetProgramName = 5,
  kGetParameterLabel = 6,
  kGetParameterDisplay = 7,
  kGetParameterName = 8,
  kSetSampleRate = 10,
  kSetBlockSize = 11,
  kMainsChanged = 12,
  kEditorGetRect = 13,
  kEditorOpen = 14,
  kEditorClose = 15,
  kEditorIdle = 19,
  kIdentify = 22,
  kGetChunk = 23,
  kSetChunk = 24,
  kProcessEvents = 25,
  kCanBeAutomated = 26,
  kGetInputProperties = 33,
  kGetOutputProperties = 34,
  kGetCategory = 35,
  kSetSpeakerArrangement = 42,
  kGetEffectName = 45,
  kGetVendorString = 47,
  kGetProductString = 48,
  kGetVendorVersion = 49,
  kCanDo = 51,
  kGetVstVersion = 58,
  kEditorKeyDown = 59,
  kEditorKeyUp = 60,
  kSetKnobMode = 61,
  kGetCurrentMidiProgram = 63,
  kGetSpeakerArrangement = 69,
  kSetTotalSamples = 73,
};
}

/// From the plug-in to the host.
namespace HostOpcode {
enum : std::int32_t {
  kAutomate = 0,
  kVersion = 1,
  kWantMidi = 6,
  kGetTime = 7,
  kProcessEvents = 8,
  kIOChanged = 13,
  kSizeWindow = 15,
  kGetSampleRate = 16,
  kGetBlockSize = 17,
  kGetProcessLevel = 23,
  kGetVendorString = 32,
  kGetProductString = 33,
  kGetVendorVersion = 34,
  kCanDo = 37,
  kUpdateDisplay = 42,
  kBeginEdit = 43,
  kEndEdit = 44,
};
}

/// What a host answers to kGetProcessLevel.
namespace ProcessLevel {
enum : std::int32_t { kOffline = 4 };
}

/// The room for each kind of text, terminator included. The interface itself allows 8 characters
/// for the texts of a parameter; every host offers more, and these are the sizes that all of them
/// bear.
namespace TextSize {
enum : std::size_t {
  kParameterName = 25,
  kParameterLabel = 64,
  kParameterDisplay = 64,
  kProgramName = 24,
  kEffectName = 32,
  kVendorString = 64,
  kProductString = 64,
};
}

/// An editor's size and place.
struct ERect {
  std::int16_t top;
  std::int16_t left;
  std::int16_t bottom;
  std::int16_t right;
};

/// The host's transport. Positions are in quarter notes unless they say otherwise.
struct VstTimeInfo {
  double samplePos;
  double sampleRate;
  double nanoSeconds;
  double ppqPos;
  double tempo;
  double barStartPos;
  double cycleStartPos;
  double cycleEndPos;
  std::int32_t timeSigNumerator;
  std::int32_t timeSigDenominator;
  std::int32_t smpteOffset;
  std::int32_t smpteFrameRate;
  std::int32_t samplesToNextClock;
  std::int32_t flags;
};

namespace TimeFlag {
enum : std::int32_t {
  kTransportChanged = 1,
  kPlaying = 2,
  kCycleActive = 4,
  kAutomationWriting = 64,
  kAutomationReading = 128,
  kNanosValid = 256,
  kPpqPosValid = 512,
  kTempoValid = 1024,
  kBarsValid = 2048,
  kCyclePosValid = 4096,
  kTimeSigValid = 8192,
};
}

/// What every event begins with; `type` says which record it is.
struct VstEvent {
  std::int32_t type;
  std::int32_t byteSize;
  std::int32_t deltaFrames;
  std::int32_t flags;
};

namespace EventType {
enum : std::int32_t { kMidi = 1, kSysEx = 6 };
}

struct VstMidiEvent {
  std::int32_t type;
  std::int32_t byteSize;
  std::int32_t deltaFrames;
  std::int32_t flags;
  std::int32_t noteLength;
  std::int32_t noteOffset;
  unsigned char midiData[4];
  char detune;
  char noteOffVelocity;
  char reserved[2];
};

/// A list of events. `events` goes on for `numEvents` pointers, past the end of this declaration.
struct VstEvents {
  std::int32_t numEvents;
  std::int64_t reserved;
  VstEvent* events[2];
};

/// One input or output channel.
struct VstPinProperties {
  char label[64];
  std::int32_t flags;
  std::int32_t arrangementType;
  char shortLabel[8];
  char future[48];
};

struct VstSpeakerProperties {
  float azimuth;
  float elevation;
  float radius;
  float reserved;
  char name[64];
  std::int32_t type;
  char future[28];
};

struct VstSpeakerArrangement {
  std::int32_t type;
  std::int32_t numChannels;
  VstSpeakerProperties speakers[8];
};

/// A key that the host passes on to the editor.
struct VstKeyCode {
  std::int32_t character;
  unsigned char virt;
  unsigned char modifier;
};

}  // namespace Vst2
