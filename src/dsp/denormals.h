#pragma once

/// Added to signals, spectra and coefficients, far below anything audible: recursions that run on
/// silence then never reach denormal numbers, on which processors compute many times slower.
inline constexpr float kDenormalGuard = 1e-15f;
