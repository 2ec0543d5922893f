// What every operation of this room returns.
#pragma once

#include <cstdint>

/// Below 0 the operation stopped at a check and wrote nothing; above 0 it ran to its end and has
/// something to report.
enum VecStatus : int32_t {
  kVecOk = 0,
  kVecBadLength = -6,         // a length or count below its minimum
  kVecNullPointer = -8,       // tested before everything else
  kVecNoMemory = -9,          // an allocation failed
  kVecZeroCoefficient = -10,  // a filter section with a0 or b0 equal to 0
  kVecBadOrder = -15,         // an FFT order out of range
  kVecBadScaling = -16,       // an FFT scaling flag other than 1, 2, 4 or 8
  kVecWrongKind = -17,        // a filter state or FFT set-up made for another operation
  kVecBadSectionCount = -25,  // a filter of less than one section
  kVecDomainError = 19,       // an element lay outside the function's domain; all are written
  kVecOtherVendor = 20,       // the level is chosen, but the processor is not an Intel one
  kVecNoProcessorInfo = 36,   // the processor can't be asked for its cache size
  kVecNoCacheSize = 37,       // it was asked and named none
};
