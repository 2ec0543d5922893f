#pragma once

#include <optional>
#include <vector>

#include "dsp/envelope/segment.h"

struct YEnvelope;

/// Gives the values of an envelope: `Compute` turns its points into curves, once for each change.
/// After that, any number of threads may ask.
class YEnvelopeComputer {
 public:
  static constexpr double kNever = 1.7e308;

  YEnvelopeComputer() = default;
  explicit YEnvelopeComputer(const YEnvelope& envelope) { Compute(envelope); }

  /// Expects points in order, as `YEnvelope::Validate` leaves them.
  void Compute(const YEnvelope& envelope);

  double GetValue(double x) const { return segments_[Find(x)].GetValue(x); }
  /// Writes the values at `x`, `x + step` and so on, for a positive step.
  template <class T>
  void ComputeRange(T* out, double x, double step, int count) const;

  /// Where the level becomes 0 for good; `kNever` when it doesn't.
  double GetSilenceStart() const;

  /// The curves from left to right. The first one leads to the first point, the last one holds the
  /// level of the last point for ever.
  const std::vector<YEnvelopeSegment>& GetSegments() const { return segments_; }

 private:
  size_t Find(double x) const;
  void AddCurves(const YEnvelope& envelope);
  void ConnectSmoothly(const YEnvelope& envelope);
  void RoundCorners(const YEnvelope& envelope);
  struct Corner {
    double start;
    YEnvelopeSegment segment;
  };
  std::optional<Corner> MakeCorner(const YEnvelope& envelope, size_t index) const;

  std::vector<YEnvelopeSegment> segments_{{kNever, {}}};
};

extern template void YEnvelopeComputer::ComputeRange(float*, double, double, int) const;
extern template void YEnvelopeComputer::ComputeRange(double*, double, double, int) const;
