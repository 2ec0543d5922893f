#include "gui/meters/phase_cloud.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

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

bool YPhaseCloud::HasFaded() const {
  constexpr float kVisible = 1.0f / 255;
  int visible = 0;
  for (const float point : points_) visible += point >= kVisible;
  return visible <= (points_[points_.size() / 2] >= kVisible);
}

std::optional<YPhaseCloud::Ellipse> YPhaseCloud::FitEllipse() const {
  // Going through all points is the work here, so it happens once: the rest needs only the weight
  // of each row, and its moments. Places count from the middle.
  struct Row {
    double y, weight, x, xx;
  };
  std::array<Row, kSize> rows;
  for (int i = 0; i < kSize; ++i) {
    const float* const points = &points_[i * kSize];
    constexpr int kLanes = 8;
    float weight[kLanes] = {}, x[kLanes] = {}, xx[kLanes] = {};
    const auto add = [&](int column, int lane) {
      const float point = points[column] >= kPalest ? points[column] : 0;
      const auto place = static_cast<float>(column - kMiddle);
      weight[lane] += point;
      x[lane] += point * place;
      xx[lane] += point * place * place;
    };
    int column = 0;
    for (; column + kLanes <= kSize; column += kLanes) {
      for (int lane = 0; lane < kLanes; ++lane) add(column + lane, lane);
    }
    for (; column < kSize; ++column) add(column, 0);
    const auto total = [](const float(&lanes)[kLanes]) {
      return std::accumulate(lanes, lanes + kLanes, 0.0);
    };
    rows[i] = {i - double{kMiddle}, total(weight), total(x), total(xx)};
  }

  double sum = 0, sumX = 0, sumY = 0, sumXX = 0, sumXY = 0, sumYY = 0;
  for (const Row& row : rows) {
    sum += row.weight;
    sumX += row.x;
    sumY += row.y * row.weight;
    sumXX += row.xx;
    sumXY += row.y * row.x;
    sumYY += row.y * row.y * row.weight;
  }
  if (sum == 0) return std::nullopt;
  const YPointF center = {sumX / sum, sumY / sum};

  // The cloud points to where its lower half lies, with the upper half turned over.
  double towardsX = 0, towardsY = 0;
  for (const Row& row : rows) {
    const double side = row.y >= center.y ? 1 : -1;
    towardsX += side * (row.x - center.x * row.weight);
    towardsY += side * (row.y - center.y) * row.weight;
  }
  const double angle = towardsX == 0 && towardsY == 0 ? 0 : std::atan2(towardsY, towardsX);
  const double cosine = std::cos(angle), sine = std::sin(angle);

  const double spreadX = sumXX - sumX * center.x, spreadY = sumYY - sumY * center.y;
  const double tilt = 2 * cosine * sine * (sumXY - sumX * center.y);
  const double along = std::max(cosine * cosine * spreadX + sine * sine * spreadY + tilt, 0.0);
  const double across = std::max(sine * sine * spreadX + cosine * cosine * spreadY - tilt, 0.0);
  // The shape counts, not the size: it fills the picture, as far as its place allows.
  const double size = std::sqrt(along + across);
  const double room = size == 0 ? 0 : 1 / size;
  const double length = (kMiddle - std::abs(center.x)) * std::sqrt(along) * room;
  const double width = (kMiddle - std::abs(center.y)) * std::sqrt(across) * room;
  return Ellipse{{kMiddle + center.x, kMiddle + center.y},
                 {length * cosine, length * sine},
                 {-width * sine, width * cosine}};
}
