// What every operation of this room returns.
#pragma once

#include <cstdint>

/// Below 0 the operation stopped at a check and wrote nothing; above 0 it ran to its end and has
/// something to report.
enum VecStatus : int32_t {
  kVecOk = 0,
  kVecBadLength = -6,         ///< A length or count below its minimum.
  kVecNullPointer = -8,       ///< Tested before everything else.
  kVecNoMemory = -9,          ///< An allocation failed.
  kVecZeroCoefficient = -10,  ///< A filter section with a0 or b0 equal to 0.
  kVecBadOrder = -15,         ///< An FFT order out of range.
  kVecBadScaling = -16,       ///< An FFT scaling flag other than 1, 2, 4 or 8.
  kVecWrongKind = -17,        ///< A filter state or FFT set-up made for another operation.
  kVecBadSectionCount = -25,  ///< A filter of less than one section.
  kVecDomainError = 19,       ///< An element lay outside the function's domain; all are written.
  kVecOtherVendor = 20,       ///< The level is chosen, but the processor is not an Intel one.
  kVecNoProcessorInfo = 36,   ///< The processor can't be asked for its cache size.
  kVecNoCacheSize = 37,       ///< It was asked and named none.
};
