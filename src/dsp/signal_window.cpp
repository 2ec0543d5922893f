#include "dsp/signal_window.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>

#include "text/exception.h"
#include "vector/for_width.h"
#include "vector/window.h"

namespace {

/// Stores formula(i) for each place i.
template <class T, class Formula>
void Fill(std::vector<T>& values, Formula formula) {
  for (size_t i = 0; i < values.size(); ++i) values[i] = static_cast<T>(formula(double(i)));
}

}  // namespace

template <class T>
void YSignalWindow<T>::Build(int length, YWindowType type) {
  length = std::max(length, 0);
  if (length == Length() && type == type_ && kaiserAttenuation == builtAttenuation_) return;
  if (type < YWindowType::Rectangular || type > YWindowType::Kaiser) {
    throw YException(Translate("Unknown signal window type."));
  }
  values_.assign(length, 1);
  type_ = type;
  builtAttenuation_ = kaiserAttenuation;

  const double step = 1.0 / (length - 1);
  const double turn = 2 * std::numbers::pi * step;
  switch (type) {
    case YWindowType::Rectangular:
      break;
    case YWindowType::Hamming:
      Fill(values_, [&](double i) { return 0.53836 - 0.46164 * std::cos(turn * i); });
      break;
    // The next ones leave tables of less than three places as they are.
    case YWindowType::Hann:
      ForWidth<T>(sWindowHannInPlace, dWindowHannInPlace)(values_.data(), length);
      break;
    case YWindowType::Blackman:
      ForWidth<T>(sWindowBlackmanInPlace, dWindowBlackmanInPlace)(values_.data(), length);
      break;
    case YWindowType::Bartlett:
      ForWidth<T>(sWindowBartlettInPlace, dWindowBartlettInPlace)(values_.data(), length);
      break;
    case YWindowType::Cosine:
      Fill(values_, [&](double i) { return std::sin(turn / 2 * i); });
      break;
    case YWindowType::Lanczos:
      // Without the usual factor π: the ends stay at sin(1).
      Fill(values_, [&](double i) {
        const double x = 2 * step * i - 1;
        return std::fabs(x) < 1e-50 ? 1 : std::sin(x) / x;
      });
      break;
    case YWindowType::Gauss: {
      const double middle = (length - 1) / 2.0;
      Fill(values_, [&](double i) {
        const double x = (i - middle) / (0.4 * middle);
        return std::exp(-0.5 * x * x);
      });
      break;
    }
    case YWindowType::Kaiser: {
      // As wide as the table has places and centred on half of that: the first value has no partner
      // at the other end. Filters that were designed with it sound that way.
      const double beta = kaiserAttenuation >= 20 ? 0.1102 * (kaiserAttenuation - 8.7) : 0;
      const double scale = 1 / BesselI0(beta);
      Fill(values_, [&](double i) {
        const double x = 2 * i / length - 1;
        return BesselI0(beta * std::sqrt(1 - x * x)) * scale;
      });
      break;
    }
  }
  sum_ = std::accumulate(values_.begin(), values_.end(), T(0));
  energy_ = std::inner_product(values_.begin(), values_.end(), values_.begin(), T(0));
}

template class YSignalWindow<float>;
template class YSignalWindow<double>;

double BesselI0(double x) {
  double sum = 1, root = 1;
  for (int k = 1; k <= 25; ++k) {
    root *= x / 2 / k;
    const double term = root * root;
    sum += term;
    if (term < 1e-8 * sum) break;
  }
  return sum;
}
