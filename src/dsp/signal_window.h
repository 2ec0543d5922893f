// Tables that fade a frame of samples in and out, for spectra and for the design of long filters.
#pragma once

#include <cstdint>
#include <vector>

enum class YWindowType : int32_t {
  Rectangular,
  Hamming,
  Hann,
  Blackman,
  Cosine,
  Lanczos,
  Bartlett,
  Gauss,
  Kaiser,
};

/// The window of one length and type, with the sums by which its owners scale their spectra.
template <class T>
class YSignalWindow {
 public:
  /// Side lobes of the Kaiser window in decibels below its main lobe. Set it before `Build`.
  double kaiserAttenuation = 170;

  /// Computes the table, unless it is the present one. "Unknown signal window type." leaves it as
  /// it was.
  void Build(int length, YWindowType type);

  const T* Values() const { return values_.data(); }
  int Length() const { return static_cast<int>(values_.size()); }
  YWindowType Type() const { return type_; }
  T Sum() const { return sum_; }
  T Energy() const { return energy_; }  // the sum of the squares

 private:
  std::vector<T> values_;
  YWindowType type_ = YWindowType::Hann;
  double builtAttenuation_ = 0;
  T sum_ = 0;
  T energy_ = 0;
};

extern template class YSignalWindow<float>;
extern template class YSignalWindow<double>;

/// The modified Bessel function of the first kind, of order 0.
double BesselI0(double x);
