// The exact road of the functions in vector/functions.h: one element at a time, and every special
// value. Level code takes it wherever its fast road doesn't reach.
#pragma once

#include "vector/status.h"

/// An infinite angle is outside the domain. Errors also raise the processor's flag for invalid
/// operations.
VecStatus SinCosElement(float x, float* sine, float* cosine);

/// Outside the domain lie 0 with a negative exponent, whose power is infinite all the same, and
/// negative numbers with an exponent that is no integer.
VecStatus PowScalarElement(float x, float exponent, float* power);
