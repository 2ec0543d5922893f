// What every operation of this room returns.
#pragma once

#include <cstdint>

/// Below 0 the operation stopped at a check and wrote nothing; above 0 it ran to its end and has
/// something to report.
enum class VecStatus : int32_t {
  Ok = 0,
  BadLength = -6,         // a length or count below its minimum
  NullPointer = -8,       // tested before everything else
  NoMemory = -9,          // an allocation failed
  ZeroCoefficient = -10,  // a filter section with a0 or b0 equal to 0
  BadOrder = -15,         // an FFT order out of range
  BadScaling = -16,       // an FFT scaling flag other than 1, 2, 4 or 8
  WrongKind = -17,        // a filter state or FFT set-up made for another operation
  BadSectionCount = -25,  // a filter of less than one section
  DomainError = 19,       // an element lay outside the function's domain; all are written
  OtherVendor = 20,       // the level is chosen, but the processor is not an Intel one
  NoProcessorInfo = 36,   // the processor can't be asked for its cache size
  NoCacheSize = 37,       // it was asked and named none
};
