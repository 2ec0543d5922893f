#include "effect/editor/phase_cloud.h"

#include <algorithm>
#include <cmath>

namespace {
constexpr int kMiddle = YPhaseCloud::kSize / 2;
/// Of the way from the middle to the edge, for the loudest point.
constexpr double kReach = 0.9;
/// Quieter sounds aren't enlarged further.
constexpr double kQuietest = 0.001;
/// What remains after each block of the peak that the size follows.
constexpr double kPeakFall = 0.8;
/// Paler points don't count for the ellipse.
constexpr float kPalest = 0.1f;
/// Keeps what fades from becoming denormal numbers.
constexpr float kTiny = 1e-15f;
}  // namespace

void YPhaseCloud::Add(const float* left, const float* right) {
  const auto fade = static_cast<float>(0.9 + 0.1 * release);
  for (float& point : points_) point = (point + kTiny) * fade;

  // Frames that are no numbers have no place, neither here nor in the picture.
  const auto isPoint = [](float mid, float side) {
    return std::isfinite(mid) && std::isfinite(side);
  };
  float peak = 0;
  for (int i = 0; i < kBlock; ++i) {
    const float mid = left[i] + right[i], side = right[i] - left[i];
    if (isPoint(mid, side)) peak = std::max({peak, std::abs(mid), std::abs(side)});
  }
  loudest_ = std::max(loudest_, static_cast<double>(peak));
  const auto scale = static_cast<float>(kMiddle * kReach / std::max(loudest_, kQuietest));
  loudest_ *= kPeakFall;

  const auto step = static_cast<float>(0.4 - 0.38 * attack);
  for (int i = 0; i < kBlock; ++i) {
    const float mid = left[i] + right[i], side = right[i] - left[i];
    if (!isPoint(mid, side)) continue;
    const int row = kMiddle - static_cast<int>(mid * scale);
    const int column = kMiddle + static_cast<int>(side * scale);
    float& point = points_[row * kSize + column];
    point = std::min(point + step, 1.0f);
  }
}

std::optional<YPhaseCloud::Ellipse> YPhaseCloud::FitEllipse() const {
  const auto forEach = [&](auto&& use) {
    for (int y = 0; y < kSize; ++y) {
      for (int x = 0; x < kSize; ++x) {
        const float weight = points_[y * kSize + x];
        if (weight >= kPalest) use(x, y, weight);
      }
    }
  };

  double sum = 0, sumX = 0, sumY = 0;
  forEach([&](double x, double y, double weight) {
    sum += weight;
    sumX += x * weight;
    sumY += y * weight;
  });
  if (sum == 0) return std::nullopt;
  const YPointF center = {sumX / sum, sumY / sum};

  // The cloud points to where its lower half lies, with the upper half turned over.
  double towardsX = 0, towardsY = 0;
  forEach([&](double x, double y, double weight) {
    const double side = y >= center.y ? weight : -weight;
    towardsX += side * (x - center.x);
    towardsY += side * (y - center.y);
  });
  const double angle = towardsX == 0 && towardsY == 0 ? 0 : std::atan2(towardsY, towardsX);
  const double cosine = std::cos(angle), sine = std::sin(angle);

  double along = 0, across = 0;
  forEach([&](double x, double y, double weight) {
    const double dx = x - center.x, dy = y - center.y;
    along += std::pow(dx * cosine + dy * sine, 2) * weight;
    across += std::pow(dx * sine - dy * cosine, 2) * weight;
  });
  // The shape counts, not the size: it fills the picture, as far as its place allows.
  const double size = std::sqrt(along + across);
  const double room = size == 0 ? 0 : 1 / size;
  const double length = (kMiddle - std::abs(center.x - kMiddle)) * std::sqrt(along) * room;
  const double width = (kMiddle - std::abs(center.y - kMiddle)) * std::sqrt(across) * room;
  return Ellipse{center, {length * cosine, length * sine}, {-width * sine, width * cosine}};
}
