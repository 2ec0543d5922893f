// The constants under the fast road of sPowScalar.
#pragma once

/// ln(1 + i/256), and 1 / (1 + i/256).
struct LogarithmRow {
  double logarithm, reciprocal;
};
extern const LogarithmRow kLogarithms[257];

/// The float below 2^(j/128), and what part of itself this lacks.
struct ExponentialRow {
  float value, lack;
};
extern const ExponentialRow kExponentials[128];
