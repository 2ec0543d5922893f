// Holds the records that cross the border to a host against their published layout. Nothing here
// reaches the library: a wrong offset ends the build.
#include <cstddef>

#include "platform/vst/vst2_records.h"
#include "platform/vst/vst3_records.h"

// Each row names a record's field and its place in bytes.
#define FIELD(record, field, offset) static_assert(offsetof(record, field) == (offset))
// The size catches what the offsets can't: a change in the last field or in the padding behind it.
#define SIZE(record, size) static_assert(sizeof(record) == (size))

namespace Vst2 {

// The numbers hold for 8-byte pointers, which start at multiples of 8: dispatcher stands at 8
// although magic needs only the first four bytes. From `future` at 136, 56 bytes remain up to 192.
SIZE(AEffect, 192);
FIELD(AEffect, magic, 0);
FIELD(AEffect, dispatcher, 8);
FIELD(AEffect, process, 16);
FIELD(AEffect, setParameter, 24);
FIELD(AEffect, getParameter, 32);
FIELD(AEffect, numPrograms, 40);
FIELD(AEffect, numParams, 44);
FIELD(AEffect, numInputs, 48);
FIELD(AEffect, numOutputs, 52);
FIELD(AEffect, flags, 56);
// The flags end at 60, and four bytes of padding bring this field to 64.
FIELD(AEffect, reservedForHost, 64);
FIELD(AEffect, initialDelay, 80);
FIELD(AEffect, deprecated, 84);
FIELD(AEffect, ioRatio, 92);
// No padding is needed here, since ioRatio fills 92 to 95 and 96 is a multiple of 8.
FIELD(AEffect, object, 96);
FIELD(AEffect, user, 104);
FIELD(AEffect, uniqueID, 112);
FIELD(AEffect, version, 116);
FIELD(AEffect, processReplacing, 120);
FIELD(AEffect, processDoubleReplacing, 128);
FIELD(AEffect, future, 136);
// This checks a value instead of a place: the AudioEffect constructor writes it into the record's
// first field.
static_assert(kEffectMagic == 0x56737450);

// Coordinates are two bytes wide and start with top. ViewRect below has four-byte ones and starts
// with left, so neither can be copied over the other as a block.
SIZE(ERect, 8);
FIELD(ERect, top, 0);
FIELD(ERect, left, 2);
FIELD(ERect, bottom, 4);
FIELD(ERect, right, 6);

// Eight fields of 8 bytes fill 0 to 63 and six of 4 bytes fill 64 to 87, which leaves no padding.
SIZE(VstTimeInfo, 88);
FIELD(VstTimeInfo, samplePos, 0);
FIELD(VstTimeInfo, sampleRate, 8);
FIELD(VstTimeInfo, nanoSeconds, 16);
FIELD(VstTimeInfo, ppqPos, 24);
FIELD(VstTimeInfo, tempo, 32);
FIELD(VstTimeInfo, barStartPos, 40);
FIELD(VstTimeInfo, cycleStartPos, 48);
FIELD(VstTimeInfo, cycleEndPos, 56);
FIELD(VstTimeInfo, timeSigNumerator, 64);
FIELD(VstTimeInfo, timeSigDenominator, 68);
FIELD(VstTimeInfo, smpteOffset, 72);
FIELD(VstTimeInfo, smpteFrameRate, 76);
FIELD(VstTimeInfo, samplesToNextClock, 80);
FIELD(VstTimeInfo, flags, 84);

// No size is checked, because the list of event pointers from 16 on is as long as numEvents says.
FIELD(VstEvents, numEvents, 0);
FIELD(VstEvents, reserved, 8);
FIELD(VstEvents, events, 16);

SIZE(VstMidiEvent, 32);
FIELD(VstMidiEvent, type, 0);
FIELD(VstMidiEvent, byteSize, 4);
FIELD(VstMidiEvent, deltaFrames, 8);
FIELD(VstMidiEvent, flags, 12);
FIELD(VstMidiEvent, noteLength, 16);
FIELD(VstMidiEvent, noteOffset, 20);
FIELD(VstMidiEvent, midiData, 24);
// From here single bytes follow one another, and the reserved ones at 30 and 31 round the record
// up to 32.
FIELD(VstMidiEvent, detune, 28);
FIELD(VstMidiEvent, noteOffVelocity, 29);
FIELD(VstMidiEvent, reserved, 30);

SIZE(VstPinProperties, 128);
FIELD(VstPinProperties, label, 0);
FIELD(VstPinProperties, flags, 64);
FIELD(VstPinProperties, arrangementType, 68);
FIELD(VstPinProperties, shortLabel, 72);

SIZE(VstSpeakerProperties, 112);
FIELD(VstSpeakerProperties, azimuth, 0);
FIELD(VstSpeakerProperties, name, 16);
FIELD(VstSpeakerProperties, type, 80);
// The header takes 8 bytes and each speaker 112, so 904 leaves room for 8 speakers: 8 + 8 * 112.
SIZE(VstSpeakerArrangement, 904);
FIELD(VstSpeakerArrangement, type, 0);
FIELD(VstSpeakerArrangement, numChannels, 4);
FIELD(VstSpeakerArrangement, speakers, 8);

}  // namespace Vst2

namespace Vst3 {

SIZE(ViewRect, 16);
FIELD(ViewRect, left, 0);
FIELD(ViewRect, top, 4);
FIELD(ViewRect, right, 8);
FIELD(ViewRect, bottom, 12);

// The gaps give the width of each text: 64 bytes for vendor, 256 for url and 128 for email. The
// flags at 448 then end the record at 452.
SIZE(PFactoryInfo, 452);
FIELD(PFactoryInfo, vendor, 0);
FIELD(PFactoryInfo, url, 64);
FIELD(PFactoryInfo, email, 320);
FIELD(PFactoryInfo, flags, 448);

SIZE(PClassInfo, 116);
FIELD(PClassInfo, cid, 0);
FIELD(PClassInfo, cardinality, 16);
FIELD(PClassInfo, category, 20);
FIELD(PClassInfo, name, 52);

// The first 116 bytes match PClassInfo field by field; the additions start where that record ends.
SIZE(PClassInfo2, 440);
FIELD(PClassInfo2, cid, 0);
FIELD(PClassInfo2, cardinality, 16);
FIELD(PClassInfo2, category, 20);
FIELD(PClassInfo2, name, 52);
FIELD(PClassInfo2, classFlags, 116);
FIELD(PClassInfo2, subCategories, 120);
FIELD(PClassInfo2, vendor, 248);
FIELD(PClassInfo2, version, 312);
FIELD(PClassInfo2, sdkVersion, 376);

// Wide characters double some fields: name takes 128 bytes here (52 to 180) instead of 64, and
// vendor, version and sdkVersion grow likewise. The subCategories keep their 128 bytes, so not all
// texts may be widened.
SIZE(PClassInfoW, 696);
FIELD(PClassInfoW, cid, 0);
FIELD(PClassInfoW, cardinality, 16);
FIELD(PClassInfoW, category, 20);
FIELD(PClassInfoW, name, 52);
FIELD(PClassInfoW, classFlags, 180);
FIELD(PClassInfoW, subCategories, 184);
FIELD(PClassInfoW, vendor, 312);
FIELD(PClassInfoW, version, 440);
FIELD(PClassInfoW, sdkVersion, 568);

SIZE(BusInfo, 276);
FIELD(BusInfo, mediaType, 0);
FIELD(BusInfo, direction, 4);
FIELD(BusInfo, channelCount, 8);
FIELD(BusInfo, name, 12);
FIELD(BusInfo, busType, 268);
FIELD(BusInfo, flags, 272);

SIZE(RoutingInfo, 12);
FIELD(RoutingInfo, mediaType, 0);
FIELD(RoutingInfo, busIndex, 4);
FIELD(RoutingInfo, channel, 8);

// Three texts of 256 bytes each run from 4 to 772. The step count then ends at 776, a multiple of
// 8, so the default value follows without padding.
SIZE(ParameterInfo, 792);
FIELD(ParameterInfo, id, 0);
FIELD(ParameterInfo, title, 4);
FIELD(ParameterInfo, shortTitle, 260);
FIELD(ParameterInfo, units, 516);
FIELD(ParameterInfo, stepCount, 772);
FIELD(ParameterInfo, defaultNormalizedValue, 776);
FIELD(ParameterInfo, unitId, 784);
FIELD(ParameterInfo, flags, 788);

SIZE(FrameRate, 8);
SIZE(Chord, 4);
FIELD(Chord, chordMask, 2);

SIZE(ProcessContext, 112);
FIELD(ProcessContext, state, 0);
FIELD(ProcessContext, sampleRate, 8);
FIELD(ProcessContext, projectTimeSamples, 16);
FIELD(ProcessContext, systemTime, 24);
FIELD(ProcessContext, continuousTimeSamples, 32);
FIELD(ProcessContext, projectTimeMusic, 40);
FIELD(ProcessContext, barPositionMusic, 48);
FIELD(ProcessContext, cycleStartMusic, 56);
FIELD(ProcessContext, cycleEndMusic, 64);
FIELD(ProcessContext, tempo, 72);
FIELD(ProcessContext, timeSigNumerator, 80);
FIELD(ProcessContext, timeSigDenominator, 84);
FIELD(ProcessContext, chord, 88);
FIELD(ProcessContext, smpteOffsetSubframes, 92);
FIELD(ProcessContext, frameRate, 96);
// This field ends at 108; four bytes of padding bring the record to 112, a multiple of 8.
FIELD(ProcessContext, samplesToNextClock, 104);

SIZE(ProcessSetup, 24);
FIELD(ProcessSetup, processMode, 0);
FIELD(ProcessSetup, symbolicSampleSize, 4);
FIELD(ProcessSetup, maxSamplesPerBlock, 8);
FIELD(ProcessSetup, sampleRate, 16);

SIZE(AudioBusBuffers, 24);
FIELD(AudioBusBuffers, numChannels, 0);
FIELD(AudioBusBuffers, silenceFlags, 8);
FIELD(AudioBusBuffers, channelBuffers32, 16);

// Five 4-byte numbers end at 20, and padding moves the first pointer to 24. Seven pointers then
// fill the rest: 24 + 7 * 8 = 80.
SIZE(ProcessData, 80);
FIELD(ProcessData, processMode, 0);
FIELD(ProcessData, symbolicSampleSize, 4);
FIELD(ProcessData, numSamples, 8);
FIELD(ProcessData, numInputs, 12);
FIELD(ProcessData, numOutputs, 16);
FIELD(ProcessData, inputs, 24);
FIELD(ProcessData, outputs, 32);
FIELD(ProcessData, inputParameterChanges, 40);
FIELD(ProcessData, outputParameterChanges, 48);
FIELD(ProcessData, inputEvents, 56);
FIELD(ProcessData, outputEvents, 64);
FIELD(ProcessData, processContext, 72);

SIZE(Event, 48);
FIELD(Event, busIndex, 0);
FIELD(Event, sampleOffset, 4);
FIELD(Event, ppqPosition, 8);
FIELD(Event, flags, 16);
FIELD(Event, type, 18);
// The kinds of event share one place, so only `type` tells which may be read. The pointer in
// DataEvent needs a multiple of 8, hence 24 although `type` ends at 20. NoteOnEvent's 20 bytes
// round up to the 24 that remain.
FIELD(Event, noteOn, 24);
FIELD(Event, noteOff, 24);
FIELD(Event, data, 24);
FIELD(Event, polyPressure, 24);

SIZE(NoteOnEvent, 20);
FIELD(NoteOnEvent, channel, 0);
FIELD(NoteOnEvent, pitch, 2);
FIELD(NoteOnEvent, tuning, 4);
FIELD(NoteOnEvent, velocity, 8);
FIELD(NoteOnEvent, length, 12);
FIELD(NoteOnEvent, noteId, 16);

// Here velocity follows pitch and tuning comes last, whereas NoteOnEvent has tuning at 4 and
// velocity at 8.
SIZE(NoteOffEvent, 16);
FIELD(NoteOffEvent, channel, 0);
FIELD(NoteOffEvent, pitch, 2);
FIELD(NoteOffEvent, velocity, 4);
FIELD(NoteOffEvent, noteId, 8);
FIELD(NoteOffEvent, tuning, 12);

SIZE(DataEvent, 16);
FIELD(DataEvent, size, 0);
FIELD(DataEvent, type, 4);
FIELD(DataEvent, bytes, 8);

SIZE(PolyPressureEvent, 12);
FIELD(PolyPressureEvent, channel, 0);
FIELD(PolyPressureEvent, pitch, 2);
FIELD(PolyPressureEvent, pressure, 4);
FIELD(PolyPressureEvent, noteId, 8);

}  // namespace Vst3
