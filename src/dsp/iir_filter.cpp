#include "dsp/iir_filter.h"

#include "dsp/denormals.h"

template <typename T>
void YIIRFilter<T>::Run(std::span<const YIIRFilterDesign> sections, const T* src, T* dst,
                        int length) {
  if (sections.empty()) return;
  if (memory_.size() != sections.size() * 2) memory_.assign(sections.size() * 2, 0);
  for (int i = 0; i < length; ++i) {
    double value = src[i] + kDenormalGuard;
    double* memory = memory_.data();
    for (const YIIRFilterDesign& section : sections) {
      const double output = section.b0 * value + memory[0];
      memory[0] = section.b1 * value + memory[1] + section.f1 * output;
      memory[1] = section.b2 * value + section.f2 * output;
      value = output;
      memory += 2;
    }
    dst[i] = static_cast<T>(value) + kDenormalGuard;
  }
}

template class YIIRFilter<float>;
template class YIIRFilter<double>;
