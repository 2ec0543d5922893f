#pragma once

#include <optional>
#include <span>
#include <vector>

#include "gui/draw/geometry.h"

/// The stereo field as a cloud of points: up is what both channels have in common, sideways what
/// differs. Each frame of sound adds a point, and older ones fade.
class YPhaseCloud {
 public:
  /// Pixels along each side; the middle one stands for silence.
  static constexpr int kSize = 257;
  static constexpr int kBlock = 2048;
  /// Whatever is quieter falls into the middle.
  static constexpr float kSilence = 1e-6f;

  /// Both have `kBlock` frames. Quiet sounds are enlarged, so that they fill the picture as well.
  void Add(const float* left, const float* right);

  /// How dark each point is, from 0 to 1, row by row.
  std::span<const float> GetPoints() const { return points_; }

  /// Whether nothing can be seen any more outside the middle.
  bool HasFaded() const;

  /// The ellipse that lies around the cloud. `axis` leads from the centre to its end on the long
  /// axis, `side` to that on the other.
  struct Ellipse {
    YPointF center;
    YPointF axis;
    YPointF side;
  };
  std::optional<Ellipse> FitEllipse() const;

  /// How fast points appear, and how slowly they fade. Both from 0 to 1.
  double attack = 0.5;
  double release = 0.5;

 private:
  std::vector<float> points_ = std::vector<float>(kSize * kSize);
  double loudest_ = 0;
};
