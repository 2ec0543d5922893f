// The fixed waveforms of the signal generator. Their names stand in curve_names.h.
#pragma once

#include <array>
#include <cstdint>

#include "text/string.h"

/// One period, or one step of a step sequence.
using YSignalPeriod = std::array<float, 8192>;
using YSignalStep = std::array<float, 1024>;

inline constexpr int kSignalShapes = 16;
inline constexpr int kStepShapes = 37;
inline constexpr double kSineShape = 5;

/// Index 0 to 15 and 0 to 36. The tables are computed on first use.
const YSignalPeriod& YGetSignalShape(int index);
const YSignalStep& YGetStepShape(int index);
/// Empty for a shape that doesn't exist.
YString YGetStepShapeName(int index);
