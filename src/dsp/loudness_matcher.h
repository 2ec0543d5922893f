#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/shared_value.h"
#include "dsp/delay_line.h"
#include "dsp/gain_fades.h"
#include "dsp/iir_filter.h"

/// The mean of the last values of a stream.
class YMovingMean {
 public:
  void SetLength(int32_t length);
  void Push(const float* values, int32_t count);
  bool IsValid() const { return std::isfinite(sum_); }
  void Scale(double factor);
  double Get() const { return sum_ > 0 ? sum_ / static_cast<double>(ring_.size()) : 0; }

 private:
  std::vector<float> ring_{0};
  int32_t next_ = 0;
  double sum_ = 0;
};

/// Keeps the output as loud as the input: it measures both as the ear hears them, over a window of
/// time, and glides the output's gain towards their ratio. Measures up to 8 channels.
class YLoudnessMatcher {
 public:
  /// Where all but the largest block stay, what was measured counts on.
  void Setup(double sampleRate, int32_t channels, int32_t mostDelay, int32_t largestBlock,
             double windowSeconds);
  /// How late the output is, in samples. Another delay begins in silence, as the output does then;
  /// the gain stays. Allocates nothing up to `mostDelay`.
  void SetInputDelay(int32_t samples);
  /// The output starts from silence, and so does the delayed input; the gain stays.
  void ForgetSound();

  /// The output gets other settings with the next block, and by them no part of it becomes louder
  /// than by this factor. What was heard before doesn't count.
  void BeginSettings(double louder);

  /// Begins or ends matching. While sound runs, the gain takes 20 milliseconds to its new place.
  void Turn(bool on);
  /// Whether the output still needs it.
  bool IsActive() const { return isOn_ || gain_ != 1 || !partFade_.IsOver() || IsScaling(); }
  /// Starts anew: the output fades in from silence. After this as after turning it on, it isn't
  /// raised for the first two seconds.
  void Reset();

  /// Without inputs, a usual loudness stands in for theirs.
  void MeasureInput(const float* const* inputs, int32_t channels, int32_t frames);

  /// What a block of output holds.
  struct Source {
    static constexpr int32_t kParts = 64;
    int32_t part = 0;   // of the sound, below `kParts`; 0 is the whole
    double gain = 1;    // a factor that the user has set for all parts
    int32_t delay = 0;  // samples until a new part comes through
    bool operator==(const Source&) const = default;
  };
  /// Comes before each `MatchOutput`. The gain that a band alone needs would make the whole song a
  /// blast. So when another part begins, a gain that is too high falls at once to what that part
  /// needed when it was heard last, or to what the whole did if that is less: a band that was quiet
  /// then may be loud now. With other settings it falls only as far as these may be louder.
  void SetSource(const Source& source);
  /// Comes behind it where the output starts from silence and its parameters don't glide: nothing
  /// is left to make up for, and no part to fade out.
  void SkipFades();
  void MatchOutput(float* const* outputs, int32_t channels, int32_t frames);

  /// A parameter makes the output louder by a factor: from the next block on it glides there, as
  /// `YParameterGlides` has it, and is heard `delay` samples later. The gain goes the opposite way
  /// over the same samples. What was heard before counts as if it had been as loud already, or the
  /// gain would follow only after a whole window.
  void ScaleOutput(double factor, int32_t delay);
  /// Whether such a parameter is on its way.
  bool IsScaling() const { return !parameterDebt_.IsOver(); }

  /// What would make the output as loud as the input, for any thread; 0 while one is silent.
  double GetMeasuredGain() const { return measuredGain_; }

 private:
  static constexpr int kChannels = 8;
  struct Channel {
    YIIRFilter<float> inputFilter, outputFilter;
    YAudioFilters::Delay<float> inputDelay;
  };

  struct Stream {
    double sampleRate = 0;
    int32_t channels = 0;
    int32_t mostDelay = 0;
    double windowSeconds = 0;
    bool operator==(const Stream&) const = default;
  };

  int32_t GetWindowLength() const {
    return static_cast<int32_t>(stream_.sampleRate * stream_.windowSeconds);
  }
  /// Samples that the gain takes to another place.
  int32_t GetGlideLength() const { return static_cast<int32_t>(stream_.sampleRate * 0.02); }
  /// Empties the windows, and fills them again after so many samples.
  void MeasureAnew(int32_t deaf);
  void Clear();
  void BeginPart(double needed);
  /// By the present part, as far as that is known, and never more than by the whole.
  double GetNeededGain() const;
  /// Returns the gain to go to.
  double MeasureOutput(const float* const* outputs, int32_t channels, int32_t frames);
  /// Adds the channel's power, as the ear weighs it, to `power_`.
  void AddPower(YIIRFilter<float>& filter, const float* src, int32_t frames);
  void Grow(int32_t frames);

  Stream stream_;
  Channel channels_[kChannels];
  YIIRFilterCascade<2> weighting_;
  YMovingMean inputPower_, outputPower_;
  std::vector<float> power_, buffer_;
  int32_t inputDelay_ = 0;
  bool isOn_ = false;
  int32_t deaf_ = 0;    // samples left until the delayed input belongs to the output
  int32_t warmUp_ = 0;  // samples left in which the gain may not exceed 1
  int32_t glide_ = 0;   // samples that a jump takes; within a block if 0
  int32_t rest_ = 0;    // what is left of them
  double inputMean_ = 0;
  double gain_ = 1;  // at the end of the last block
  YParameterDebt parameterDebt_;
  YPartFade partFade_;

  std::optional<Source> source_;  // of the last block; none before the first one
  int32_t unsettled_ = 0;         // samples left until the window holds nothing from before it
  std::optional<double> louder_;  // of settings that begin with the next block
  /// By part, for a source with a gain of 1; 0 for what wasn't heard.
  std::array<double, Source::kParts> neededGains_{};

  YShared<double> measuredGain_ = 0;
};
