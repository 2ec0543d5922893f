/*
 * Runs blocks through a cascade of second-order sections. Each block brings its coefficients
 * along; they are compared with the stored taps, and only a difference touches the filter state,
 * which carries the signal's memory from block to block.
 */
#include "dsp/iir_filter.h"

#include <algorithm>
#include <new>

#include "dsp/denormals.h"
#include "vector/array.h"
#include "vector/for_width.h"

template <class T>
void YIIRFilter<T>::Run(std::span<const YIIRFilterDesign> sections, const T* src, T* dst,
                        int length) {
  // Taps and memory stay too, so the same sections can later go on from there.
  if (sections.empty()) return;
  // Must be read before the resize: going from 2 sections to 3 compares 12 with 18.
  const bool isNew = taps_.size() != sections.size() * kTaps;
  taps_.resize(sections.size() * kTaps);
  bool changed = false;
  double* taps = taps_.data();
  for (const YIIRFilterDesign& section : sections) {
    const double current[kTaps] = {section.b0, section.b1, section.b2, 1, -section.f1, -section.f2};
    changed = changed || !std::equal(current, current + kTaps, taps);
    taps = std::copy_n(current, kTaps, taps);
  }
  // A new state starts from silence; swapping only the taps keeps the memory.
  if (isNew) {
    Create();
  } else if (changed) {
    ForWidth<T>(sIIRSetTaps, dIIRSetTaps)(taps_.data(), state_.get());
  }
  // One guard keeps the sections busy on silence, the other one whatever follows.
  VECTOR_INDEPENDENT
  for (int i = 0; i < length; ++i) dst[i] = src[i] + kDenormalGuard;
  ForWidth<T>(sIIRFilter, dIIRFilter)(dst, dst, length, state_.get());
  for (int i = 0; i < length; ++i) dst[i] += kDenormalGuard;
}

template <class T>
void YIIRFilter<T>::Create() {
  IIRState* state = nullptr;
  const int sections = static_cast<int>(taps_.size()) / kTaps;
  const VecStatus status =
      ForWidth<T>(sIIRInitBiquad, dIIRInitBiquad)(&state, taps_.data(), sections, nullptr);
  if (status == VecStatus::NoMemory) throw std::bad_alloc();
  // Frees the previous state, if any, through `Release`.
  state_.reset(state);
}

template <class T>
void YIIRFilter<T>::Release::operator()(IIRState* state) const {
  ForWidth<T>(sIIRFree, dIIRFree)(state);
}

// The header declares these extern, so their code has to come from here.
template class YIIRFilter<float>;
template class YIIRFilter<double>;
