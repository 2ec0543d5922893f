#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "core/shared_value.h"
#include "dsp/blast_guard.h"
#include "dsp/delay_line.h"
#include "dsp/gain_fades.h"
#include "dsp/iir_filter.h"

/// The mean of the last values of a stream.
class YMovingMean {
 public:
  void SetLength(int32_t length);
  void Push(const float* values, int32_t count);
  bool IsValid() const { return std::isfinite(sum_); }
  /// Changes all values that it holds. This may come with each block, so it mostly takes no time.
  void Scale(double factor);
  double Get() const { return sum_ > 0 ? sum_ * scale_ / static_cast<double>(ring_.size()) : 0; }

 private:
  std::vector<float> ring_{0};
  int32_t next_ = 0;
  double sum_ = 0;    // of the ring
  double scale_ = 1;  // the ring holds the values divided by this
};

/// Keeps the output as loud as the input: it measures both as the ear hears them, over a window of
/// time, and glides the output's gain towards their ratio. Measures up to 8 channels.
///
/// First come `Setup`, `Turn` and `SetDelay`, then for each block `MeasureInput`, `SetUserGain`,
/// `PlayUserGain` behind each part of it, and `MatchOutput`. Between two blocks, everything may
/// change in any order. What is told here only lets the gain be right at once, and where that guess
/// is wrong, `YBlastGuard` keeps it from doing harm.
class YLoudnessMatcher {
 public:
  /// Where all but the largest block stay, what was measured counts on.
  void Setup(double sampleRate, int32_t channels, int32_t mostDelay, int32_t largestBlock,
             double windowSeconds);
  /// Begins or ends matching. While sound runs, the gain takes 20 milliseconds to its new place.
  void Turn(bool on);
  /// How late the output is, in samples, and how many of them come behind the effect. Another delay
  /// begins in silence, as the output does then; the gain stays. Allocates nothing up to
  /// `mostDelay`.
  void SetDelay(int32_t samples, int32_t outputDelay);
  /// Starts anew: the output fades in from silence. After this as after turning it on, it isn't
  /// raised for the first two seconds.
  void Reset();
  /// The output starts from silence, and so does the delayed input; the gain stays.
  void ForgetSound();
  /// The output gets other settings with the next block, and by them no part of it becomes louder
  /// than what was heard last by more than this factor, which is at least 1.
  void BeginSettings(double louder) {
    louder_ = louder;
    measuredGain_ = 0;
  }

  /// Without inputs, a usual loudness stands in for theirs.
  void MeasureInput(const float* const* inputs, int32_t channels, int32_t frames);
  /// The factor that the user has set for the whole sound. While matching, it changes nothing but
  /// how hard effects behind it are driven. Where some channels don't get it, it is a change like
  /// any other, and isn't played either.
  void SetUserGain(double gain, bool isForAll);
  /// Whether that is still on its way. It should go in short steps then.
  bool IsUserGainGliding() const { return isOn_ && userGain_.IsGliding(); }
  /// Where it has got to, up to a sample of the block.
  void PlayUserGain(double gain, int32_t end) {
    isOn_ ? userGain_.Play(gain, end) : userGain_.Skip(gain);
  }
  /// With the part of the sound that the block holds, where 0 is the whole: the gain that a band
  /// alone needs would make the whole song a blast.
  void MatchOutput(float* const* outputs, int32_t channels, int32_t frames, int32_t part = 0);

  /// The user's gain that would make the output as loud as the input, for any thread; 0 while one
  /// is silent, and after a change until the new sound is measured.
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

  /// What some sound has needed, with the user's gain of that time.
  struct Need {
    double gain = 1;
    double userGain = 1;
    bool isMeasured = false;
    /// What the same sound needs with another gain.
    double With(double user) const {
      return isMeasured ? gain * userGain / user : WithOtherSettings(user);
    }
    /// What other settings need. There, a lower gain may make up for something that is louder.
    double WithOtherSettings(double user) const { return gain * std::min(userGain / user, 1.0); }
  };

  int32_t GetWindowLength() const {
    return static_cast<int32_t>(stream_.sampleRate * stream_.windowSeconds);
  }
  /// Samples that the gain takes to another place.
  int32_t GetGlideLength() const { return static_cast<int32_t>(stream_.sampleRate * 0.02); }
  /// Whether the output may be louder than without matching. Once it is off, that goes on until the
  /// gain is back.
  bool CanBeLouder() const { return isOn_ || gain_ > 1 || !partFade_.IsOver(); }
  /// The guard works for as long, and then until it has let go: what it still holds down is what
  /// the user wants.
  bool IsGuarded() const { return CanBeLouder() || guard_.IsHolding(); }
  void Clear();
  /// Other settings and other parts may need less than the gain that they would get. It falls at
  /// once then, as measuring takes a while.
  void NoticeChanges(int32_t partBefore);
  void BeginSound(double needed);
  void LowerGain(double most);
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
  int32_t outputDelay_ = 0;
  bool isOn_ = false;
  int32_t deaf_ = 0;       // samples left until the delayed input belongs to the output
  int32_t warmUp_ = 0;     // samples left in which the gain may not exceed 1
  int32_t unsettled_ = 0;  // samples left until the windows hold nothing from before
  int32_t glide_ = 0;      // samples that a jump takes; within a block if 0
  int32_t rest_ = 0;       // what is left of them
  double inputMean_ = 0;
  double gain_ = 1;  // at the end of the last block

  bool startsFromSilence_ = false;  // with the next block
  int32_t part_ = 0;                // that is heard
  double louder_ = 0;               // by settings that begin with the next block; 0 without
  Need whole_;                      // of the sound with all its parts
  Need present_;                    // of what is heard

  YUserGain userGain_;
  YPartFade partFade_;
  YBlastGuard guard_;
  YShared<double> measuredGain_ = 0;
};
