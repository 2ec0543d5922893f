/*
 * Ties the enumerations of envelope and signal generator curves to tables of their names. The
 * enumerators count from 0 in the order of their table, so a value is also the index of its name.
 * GetIdentifiers picks the table by the type of its argument, while the signal shapes, which have
 * no enumeration here, are reached through a function of their own.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "text/enum_identifiers.h"

/// The curves of envelopes and signal generators, as presets name them.

/// How an envelope goes from one point to the next.
enum class YEnvelopePointType : int32_t {
  Mode1,
  Mode2,
  Mode3,
  Free1,
  Double1,
  Smooth1,
  Smooth2,
  Stairs,
  Pulses,
  Saw,
  Triangles,
  Sines
};
// The order must follow the enumerators: Stairs is 7, and its name stands at index 7. An entry
// added in the middle of one alone would shift those after it.
constexpr std::string_view kEnvelopePointTypeNames[] = {
    "Mode 1",   "Mode 2", "Mode 3", "Free 1", "Double 1",  "Smooth 1",
    "Smooth 2", "Stairs", "Pulses", "Saw",    "Triangles", "Sines"};
constexpr YEnumIdentifiers GetIdentifiers(YEnvelopePointType) {
  return YEnumIdentifiers(kEnvelopePointTypeNames);
}

enum class YEnvelopeSmoothingType : int32_t { Mode1, Mode2 };
constexpr std::string_view kEnvelopeSmoothingTypeNames[] = {"Mode 1", "Mode 2"};
constexpr YEnumIdentifiers GetIdentifiers(YEnvelopeSmoothingType) {
  return YEnumIdentifiers(kEnvelopeSmoothingTypeNames);
}

enum class YSignalGeneratorKind : int32_t { Normal, Harmonics };
constexpr std::string_view kSignalGeneratorKindNames[] = {"Normal", "Harmonics"};
constexpr YEnumIdentifiers GetIdentifiers(YSignalGeneratorKind) {
  return YEnumIdentifiers(kSignalGeneratorKindNames);
}

/// The 16 waveforms between which a signal generator moves.
constexpr std::string_view kSignalShapeNames[] = {"Exponencial",  "Triangle",
                                                  "Sine power 8", "Sine power 4",
                                                  "Sine square",  "Sine",
                                                  "Harmonics",    "More harmonics",
                                                  "Disharmonics", "Sine square root",
                                                  "Sine 4-root",  "Rectangle",
                                                  "Saw",          "Full saw",
                                                  "Noise",        "Mess"};
constexpr YEnumIdentifiers YSignalShapes() {
  return YEnumIdentifiers(kSignalShapeNames);
}
