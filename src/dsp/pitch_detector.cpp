#include "dsp/pitch_detector.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "vector/complex.h"

namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kLowest = 50, kHighest = 2000;  // Hz, in which peaks are looked for

/// Brings an angle to −π to π.
double Wrap(double angle) {
  if (angle > 0) return -Wrap(-angle);
  const auto halfTurns = static_cast<int64_t>(-angle / kPi);
  return angle + 2 * kPi * static_cast<double>((1 + halfTurns) / 2);
}

}  // namespace

YPitchDetectorFFT::YPitchDetectorFFT() : YAudioFFTReader(4096, 0.5) {
  Setup(44100);
}

void YPitchDetectorFFT::Setup(double sampleRate) {
  pitch_ = lastCandidate_ = 0;
  countdown_ = 0;
  const double framesPerSecond = sampleRate / Hop();
  confirmations_ = static_cast<int>(std::floor(framesPerSecond * confirmationTime + 0.5));
  maximumStep_ = 0;
  if (smoothing + 1e-50 < 1) {
    maximumStep_ =
        (std::pow(smoothing, 4) * 20 + 0.01) / framesPerSecond * std::max(confirmations_, 1);
  }
  const int bins = FrameSize() / 2;
  binWidth_ = sampleRate / FrameSize();
  // A file may claim any rate.
  const auto toBin = [&](double frequency) {
    return binWidth_ > 0 ? static_cast<int>(std::min(frequency / binWidth_, bins - 1.0)) : 0;
  };
  firstBin_ = toBin(kLowest);
  endBin_ = toBin(kHighest);
  magnitudes_.assign(bins, 0);
  peaks_.assign(bins, 0);
  phases_.assign(bins, 0);
  previousPhases_.assign(bins, 0);
  frequencies_.assign(bins, 0);
}

void YPitchDetectorFFT::ProcessFrame(float* spectrum) {
  if (endBin_ <= firstBin_) return;
  ComputeFrequencies(spectrum);
  const int bins = FrameSize() / 2;
  sComplexMagnitude(spectrum, magnitudes_.data(), bins);
  const float loudest = *std::ranges::max_element(magnitudes_);
  if (minimumLevel > 0 && bins * minimumLevel > loudest) return;
  const int peak = FindPeakBin();
  if (peak < 1) return;
  const double candidate = frequencies_[peak];
  if (candidate >= minimumFrequency && candidate <= maximumFrequency) Confirm(candidate);
}

/// How far a phase has moved since the last frame tells how far the frequency lies off the centre
/// of its bin.
void YPitchDetectorFFT::ComputeFrequencies(const float* spectrum) {
  sComplexPhase(spectrum + 2 * firstBin_, &phases_[firstBin_], endBin_ - firstBin_);
  const double advance = 2 * kPi * Hop() / FrameSize();  // from frame to frame, for one bin
  for (int k = firstBin_; k < endBin_; ++k) {
    const double moved = phases_[k] - previousPhases_[k] - k * advance;
    previousPhases_[k] = phases_[k];
    frequencies_[k] = (Wrap(moved) / advance + k) * binWidth_;
  }
}

/// Lowers all that isn't the top of a hill to the ground.
void YPitchDetectorFFT::KeepHillTops() {
  const float ground = *std::ranges::min_element(peaks_);
  const int last = static_cast<int>(peaks_.size()) - 1;
  const auto flatten = [&](int from, int step) {
    float above = peaks_[from];
    for (int i = from + step; i >= 0 && i <= last && peaks_[i] < above; i += step) {
      above = std::exchange(peaks_[i], ground);
    }
  };
  for (int i = 1; i < last; ++i) {
    if (peaks_[i] <= peaks_[i - 1] || peaks_[i] <= peaks_[i + 1]) continue;
    flatten(i, -1);
    flatten(i, 1);
  }
}

int YPitchDetectorFFT::FindLargest(int first) const {
  return static_cast<int>(std::max_element(&peaks_[first], &peaks_[endBin_]) - peaks_.data());
}

int YPitchDetectorFFT::FindPeakBin() {
  const int bins = static_cast<int>(magnitudes_.size());
  peaks_ = magnitudes_;
  KeepHillTops();
  const int strongest = FindLargest(firstBin_);
  // Beside a tone that is out of reach there is only noise to be found.
  if (peaks_[strongest] < 1) return -1;
  const float threshold = 0.01f * peaks_[strongest];
  const auto counts = [&](float magnitude) { return magnitude >= threshold; };
  int first = firstBin_;
  if (std::any_of(&peaks_[first], &peaks_[std::max(strongest - 1, first)], counts)) {
    // There are peaks below the strongest one. The fundamental is where the harmonics agree.
    peaks_ = magnitudes_;
    const auto lowest = std::find_if(&peaks_[first], &peaks_[strongest], counts);
    first = static_cast<int>(lowest - peaks_.data());
    for (int i = first; i < strongest; ++i) {
      if (!counts(peaks_[i])) peaks_[i] = 0;
    }
    for (int i = first; i < bins; ++i) {
      peaks_[i] = 4 * i < bins
                      ? peaks_[i] * magnitudes_[2 * i] * magnitudes_[3 * i] * magnitudes_[4 * i]
                      : 0;
    }
  }
  const int found = FindLargest(first);
  if (found < 2 * firstBin_) return found;
  // An octave below there may be a weaker, but true fundamental.
  for (const int octave : {found / 2, found / 2 + 1, found / 2 - 1}) {
    if (octave >= 0 && peaks_[octave] >= 0.1f * peaks_[found]) return octave;
  }
  return found;
}

void YPitchDetectorFFT::Confirm(double candidate) {
  if (confirmations_ > 0) {
    const bool isSame = candidate >= 0.8 * lastCandidate_ && candidate <= 1.25 * lastCandidate_;
    lastCandidate_ = candidate;
    if (!isSame) {
      countdown_ = confirmations_;
      return;
    }
    if (--countdown_ > 0) return;
    countdown_ = confirmations_;
  }
  SetPitch(candidate);
}

void YPitchDetectorFFT::SetPitch(double candidate) {
  if (maximumStep_ > 0 && pitch_ >= 1) {
    const double present = std::log10(pitch_);
    candidate = std::pow(
        10, std::clamp(std::log10(candidate), present - maximumStep_, present + maximumStep_));
  }
  pitch_ = candidate;
}
