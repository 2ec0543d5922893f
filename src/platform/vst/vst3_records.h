// The records and values that a VST 3 plug-in and its host exchange. Plain declarations; the host
// program uses them as well. The names follow the interface.
#pragma once

#include <cstdint>

namespace Vst3 {

using tresult = std::int32_t;
// Success is 0, so compare a result and don't test it for truth: kResultFalse is 1 and would pass
// an `if`. A test for below 0 misses errors as well, since 2 to 6 are positive.
enum : tresult {
  kResultOk = 0,
  kResultTrue = 0,
  kResultFalse = 1,
  kInvalidArgument = 2,
  kNotImplemented = 3,
  kInternalError = 4,
  kNotInitialized = 5,
  kOutOfMemory = 6,
  kNoInterface = -1,
};

using TBool = std::uint8_t;
using String128 = char16_t[128];
using ParamID = std::uint32_t;
using ParamValue = double;
using SpeakerArrangement = std::uint64_t;
using MediaType = std::int32_t;
using BusDirection = std::int32_t;

enum : MediaType { kAudio = 0, kEvent = 1 };
enum : BusDirection { kInput = 0, kOutput = 1 };
enum BusType : std::int32_t { kMain = 0, kAux = 1 };
enum BusFlag : std::uint32_t { kDefaultActive = 1 };

/// One bit for each loudspeaker.
namespace Speakers {
inline constexpr SpeakerArrangement kEmpty = 0;
inline constexpr SpeakerArrangement kStereo = 3;
// A bit of its own, 0x80000, and not half of kStereo: kStereo & kMono is 0.
inline constexpr SpeakerArrangement kMono = 1 << 19;
// Bits 0, 1, 2, 4, 5, 8, 9 and 10 are set, hence eight channels. Counting set bits gives the
// channel count of the other arrangements too: two for kStereo, none for kEmpty.
inline constexpr SpeakerArrangement k80Music = 0x737;
}  // namespace Speakers

enum SampleSize : std::int32_t { kSample32 = 0, kSample64 = 1 };
enum ProcessMode : std::int32_t { kRealtime = 0, kPrefetch = 1, kOffline = 2 };

enum ParameterFlag : std::int32_t { kCanAutomate = 1, kIsBypass = 1 << 16 };
// Bits to be joined: changed values together with a changed latency are 4 | 8 = 12.
enum RestartFlag : std::int32_t {
  kIoChanged = 2,
  kParamValuesChanged = 4,
  kLatencyChanged = 8,
};
enum FactoryFlag : std::int32_t { kUnicode = 16 };
inline constexpr std::int32_t kManyInstances = 0x7FFFFFFF;

/// Controller numbers past the 128 of MIDI.
enum ControllerNumber : std::int16_t { kAfterTouch = 128, kPitchBend = 129 };

// Like the records below, it crosses a binary border: both sides find fields by offset, so order,
// widths and array lengths must stay. It holds edges, not a size: left 100 and right 500 make a
// width of 400.
struct ViewRect {
  std::int32_t left;
  std::int32_t top;
  std::int32_t right;
  std::int32_t bottom;
};

struct PFactoryInfo {
  char vendor[64];
  char url[256];
  char email[128];
  std::int32_t flags;
};

struct PClassInfo {
  // Sixteen raw bytes that may include zeros, so compare and copy them by length, not as a string.
  char cid[16];
  std::int32_t cardinality;
  char category[32];
  char name[64];
};

// Starts with the fields of PClassInfo in the same order, so offsets agree up to `name`; the rest
// is appended.
struct PClassInfo2 {
  char cid[16];
  std::int32_t cardinality;
  char category[32];
  char name[64];
  std::uint32_t classFlags;
  char subCategories[128];
  char vendor[64];
  char version[64];
  char sdkVersion[64];
};

struct PClassInfoW {
  char cid[16];
  std::int32_t cardinality;
  char category[32];
  // 64 counts 16-bit units here, which makes 128 bytes. From `classFlags` on, offsets therefore
  // differ from PClassInfo2, and one can't be cast to the other.
  char16_t name[64];
  std::uint32_t classFlags;
  char subCategories[128];
  char16_t vendor[64];
  char16_t version[64];
  char16_t sdkVersion[64];
};

struct BusInfo {
  MediaType mediaType;
  BusDirection direction;
  std::int32_t channelCount;
  String128 name;
  std::int32_t busType;
  std::uint32_t flags;
};

struct RoutingInfo {
  MediaType mediaType;
  std::int32_t busIndex;
  std::int32_t channel;
};

struct ParameterInfo {
  ParamID id;
  String128 title;
  String128 shortTitle;
  String128 units;
  // Counts steps, not values: 0 is continuous, 1 a switch, and 3 gives four values, at normalized
  // 0, 1/3, 2/3 and 1.
  std::int32_t stepCount;
  ParamValue defaultNormalizedValue;
  std::int32_t unitId;
  std::int32_t flags;
};

struct FrameRate {
  std::uint32_t framesPerSecond;
  std::uint32_t flags;
};

struct Chord {
  std::uint8_t keyNote;
  std::uint8_t rootNote;
  std::int16_t chordMask;
};

/// The host's transport. Musical positions are in quarter notes; `state` says which fields hold.
struct ProcessContext {
  // Test single bits instead of comparing the whole, as a host may set others too. kCycleValid
  // covers both ends of the cycle, kTimeSigValid both halves of the signature.
  enum State : std::uint32_t {
    kPlaying = 1 << 1,
    kCycleActive = 1 << 2,
    kRecording = 1 << 3,
    kProjectTimeMusicValid = 1 << 9,
    kTempoValid = 1 << 10,
    kBarPositionValid = 1 << 11,
    kCycleValid = 1 << 12,
    kTimeSigValid = 1 << 13,
    kContTimeValid = 1 << 17,
  };

  std::uint32_t state;
  double sampleRate;
  std::int64_t projectTimeSamples;
  std::int64_t systemTime;
  std::int64_t continuousTimeSamples;
  double projectTimeMusic;
  double barPositionMusic;
  double cycleStartMusic;
  double cycleEndMusic;
  double tempo;
  std::int32_t timeSigNumerator;
  // A bar lasts numerator * 4 / denominator quarter notes, so 6/8 gives 3. Check kTimeSigValid
  // before dividing.
  std::int32_t timeSigDenominator;
  Chord chord;
  std::int32_t smpteOffsetSubframes;
  FrameRate frameRate;
  std::int32_t samplesToNextClock;
};

struct ProcessSetup {
  std::int32_t processMode;
  std::int32_t symbolicSampleSize;
  // The upper bound for `numSamples`; a block may be shorter.
  std::int32_t maxSamplesPerBlock;
  double sampleRate;
};

struct AudioBusBuffers {
  std::int32_t numChannels;
  // Bit n stands for channel n: 3 marks both channels of a stereo bus as silent.
  std::uint64_t silenceFlags;
  // One pointer for each of `numChannels`. The element type fits only while `symbolicSampleSize`
  // is kSample32.
  float** channelBuffers32;
};

struct NoteOnEvent {
  std::int16_t channel;
  std::int16_t pitch;
  float tuning;
  float velocity;
  std::int32_t length;
  std::int32_t noteId;
};

// Not laid out like NoteOnEvent: `velocity` sits here where `tuning` sits there, so the two can't
// share code that goes by offset.
struct NoteOffEvent {
  std::int16_t channel;
  std::int16_t pitch;
  float velocity;
  std::int32_t noteId;
  float tuning;
};

struct DataEvent {
  std::uint32_t size;
  std::uint32_t type;
  // Points to `size` bytes that the record doesn't own; copying an event copies just the pointer.
  const std::uint8_t* bytes;
};

struct PolyPressureEvent {
  std::int16_t channel;
  std::int16_t pitch;
  float pressure;
  std::int32_t noteId;
};

struct Event {
  enum Type : std::uint16_t {
    kNoteOnEvent = 0,
    kNoteOffEvent = 1,
    kDataEvent = 2,
    kPolyPressureEvent = 3,
  };

  std::int32_t busIndex;
  std::int32_t sampleOffset;
  double ppqPosition;
  std::uint16_t flags;
  std::uint16_t type;
  // `type` decides which member holds, so look at it before reading one.
  union {
    NoteOnEvent noteOn;
    NoteOffEvent noteOff;
    DataEvent data;
    PolyPressureEvent polyPressure;
  };
};

class IEventList;
class IParameterChanges;

/// One block: sound, changes, events and transport. Every pointer may be null.
struct ProcessData {
  std::int32_t processMode;
  std::int32_t symbolicSampleSize;
  std::int32_t numSamples;
  // Counts buses, not channels: a stereo main input with a stereo side chain gives 2 here, and
  // `numChannels` is 2 in each entry of `inputs`.
  std::int32_t numInputs;
  std::int32_t numOutputs;
  AudioBusBuffers* inputs;
  AudioBusBuffers* outputs;
  IParameterChanges* inputParameterChanges;
  IParameterChanges* outputParameterChanges;
  IEventList* inputEvents;
  IEventList* outputEvents;
  ProcessContext* processContext;
};

}  // namespace Vst3
