// The parts of `YAudioPlugin` that only its own sources see.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "dsp/array_queue.h"
#include "dsp/loudness_matcher.h"
#include "dsp/upsampler.h"
#include "plugin/audio_plugin.h"

/// What lies between the host's block and `Process`. The set-up and the blocks change it,
/// under both locks.
///
/// Channels are counted as in the host's arrays: a slot is the group times `stride` plus the
/// channel.
struct YAudioPlugin::Audio {
  static constexpr int kSlots = 128;

  /// One pointer for each slot in use, null at first.
  class Pointers {
   public:
    explicit Pointers(const Audio& audio) { std::fill_n(slots_, audio.channels.size(), nullptr); }
    operator float**() { return slots_; }

   private:
    float* slots_[kSlots];
  };

  struct Channel {
    std::vector<float> input;   // a copy: the host's input must stay as it is
    std::vector<float> output;  // where nothing is connected, or the host wants it added
    YArrayQueue<float> bypassDelay;
    std::vector<float> bypassed;   // the bypassed signal during a fade
    YArrayQueue<float> modeDelay;  // for what the channel mode leads past the effect

    // At the end of the block before: the last sample, the step that led to it, and the peak of the
    // last milliseconds.
    float last = 0;
    float step = 0;
    float peak = 0;
    void Remember(const float* sound, int32_t frames, int32_t recent);

    /// How the sound from before a restart swings out, with a time in samples.
    struct Swing {
      double value = 0;
      double step = 0;
      double time = 1;
    } swing;
  };
  std::vector<Channel> channels;  // by slot

  int32_t factor = 1;  // of up-sampling
  double innerRate = 44100;
  int32_t stride = 2;
  int32_t inputs = 0;  // processed channels of each group
  int32_t outputs = 0;
  int32_t inputGroups = 0;
  int32_t outputGroups = 0;

  YChannelMode mode = YChannelMode::LeftRight;
  int32_t effectLimit = 0;   // channels of a group that the mode lets through the effect
  int32_t channelLimit = 0;  // and that it processes at all
  std::array<bool, 8> surround{};
  int32_t surroundCount = 0;
  bool leadsPastEffect = false;  // some of the channels
  bool delta = false;

  int32_t latency = 0;  // at the host's rate
  /// Between the sound of the effect, at 0, and the bypassed signal lies a fade of so many samples.
  static constexpr int32_t kFade = 1024;
  int32_t bypassFade = 0;
  /// Once bypassed for good, the effect rests, and starts from silence afterwards. So many samples
  /// pass until it has something to say.
  bool rests = false;
  int32_t waking = 0;
  bool isFirstBlock = true;  // where nothing was heard, nothing fades
  /// So many samples ago something in here or in the effect has started anew, from silence. Below 0
  /// nobody can hear that any more.
  int32_t sinceRestart = -1;
  int32_t silence = 0;  // so many samples of that pass until the new sound may fade in
  int32_t done = 0;     // samples of this block that the effect has processed

  YUpsampler upsampler;
  YLoudnessMatcher loudness;

  /// The part of the bypassed signal in a sample to come.
  float GetBypassFade(int32_t offset, bool bypassed) const {
    const int32_t passed = std::max(offset - waking, 0);
    const int32_t place = std::clamp(bypassFade + (bypassed ? passed : -passed), 0, kFade);
    return static_cast<float>(place) / kFade;
  }

  /// How many of a group's channels are in use on either side.
  int32_t GetWidth() const { return std::max(inputs, outputs); }

  /// Calls `use` with the slot, group and channel of each channel in use.
  template <class Use>
  void ForEachInput(Use&& use) {
    ForEach(inputGroups, GetWidth(), use);
  }
  template <class Use>
  void ForEachOutput(Use&& use) {
    ForEach(outputGroups, outputs, use);
  }

 private:
  template <class Use>
  void ForEach(int32_t groups, int32_t width, Use& use) {
    for (int32_t group = 0; group < groups; ++group) {
      for (int32_t channel = 0; channel < width; ++channel) {
        use(group * stride + channel, group, channel);
      }
    }
  }
};

/// One call of the host. Anything may be missing in its arrays, which stay as they are.
struct YAudioPlugin::HostBlock {
  const float* const* inputs;
  float* const* outputs;
  int32_t frames;
  bool replacing;
  int32_t stride;
  // How many channels of each group the host connects; the rest isn't there. Below 1 it hasn't
  // said.
  int32_t inputCount;
  int32_t outputCount;

  /// A missing channel takes the one before it, and a mono host feeds both channels of a pair. Null
  /// stands for silence.
  const float* GetInput(int32_t group, int32_t channel) const {
    if (!inputs || !inputs[group * stride]) return nullptr;
    const float* const* first = inputs + group * stride;
    if (!IsConnected(channel, inputCount)) {
      return inputCount == 1 && stride == 2 ? first[0] : nullptr;
    }
    while (!first[channel]) --channel;
    return first[channel];
  }

  /// Null where nothing is connected. An array that stands for two channels gets the first.
  float* GetOutput(int32_t group, int32_t channel) const {
    float* const* first = outputs + group * stride;
    if (!IsConnected(channel, outputCount)) return nullptr;
    return channel > 0 && first[channel] == first[channel - 1] ? nullptr : first[channel];
  }

  /// Whether the main channels are a pair: one signal on both has no sides to tell apart.
  bool IsPair() const {
    return (inputCount == 1 || GetInput(0, 0) != GetInput(0, 1)) &&
           (outputCount == 1 || GetOutput(0, 1));
  }

 private:
  bool IsConnected(int32_t channel, int32_t count) const {
    return count < 1 || count >= stride || channel < count;
  }
};
