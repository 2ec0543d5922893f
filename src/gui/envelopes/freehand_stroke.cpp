#include "gui/envelopes/freehand_stroke.h"

#include <algorithm>
#include <limits>

void YFreehandStroke::MoveTo(YPoint place) {
  if (place.x < first_) {
    rows.insert(rows.begin(), static_cast<size_t>(first_ - place.x), 0);
    first_ = place.x;
  }
  if (place.x > GetLast()) rows.resize(static_cast<size_t>(place.x - first_ + 1));

  const int32_t step = place.x < end_.x ? -1 : 1;
  const double slope =
      place.x == end_.x ? 0 : static_cast<double>(place.y - end_.y) / (place.x - end_.x);
  for (int32_t x = end_.x; x != place.x; x += step) {
    if (x != end_.x) rows[x - first_] = end_.y + slope * (x - end_.x);
  }
  rows[place.x - first_] = place.y;
  end_ = place;
}

double YFreehandStroke::GetRow(int32_t column) const {
  return rows[std::clamp(column, GetFirst(), GetLast()) - first_];
}

std::vector<int32_t> YFreehandStroke::FindCorners() const {
  std::vector<int32_t> corners;
  AddCorners(corners, GetFirst());
  std::ranges::reverse(corners);
  corners.push_back(origin_);
  AddCorners(corners, GetLast());
  return corners;
}

/// Goes from the origin to one end. From each corner, the places behind it leave a range of slopes
/// for a line that passes them all; the first place outside of it needs a corner before it.
void YFreehandStroke::AddCorners(std::vector<int32_t>& corners, int32_t end) const {
  constexpr double kTolerance = 0.9;
  constexpr double kAny = std::numeric_limits<double>::max();
  const int32_t step = end < origin_ ? -1 : 1;
  int32_t corner = origin_;
  double least = -kAny, most = kAny;
  for (int32_t x = origin_; x != end;) {
    x += step;
    if (const double slope = (GetRow(x) - GetRow(corner)) / std::abs(x - corner);
        slope < least || slope > most) {
      corner = x - step;
      corners.push_back(corner);
      least = -kAny;
      most = kAny;
    }
    const double way = std::abs(x - corner), height = GetRow(x) - GetRow(corner);
    least = std::max(least, (height - kTolerance) / way);
    most = std::min(most, (height + kTolerance) / way);
  }
  if (end != origin_) corners.push_back(end);
}
