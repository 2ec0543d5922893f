// The road of a block from the host to the effect and back.
#include <algorithm>

#include "dsp/array_kernels.h"
#include "dsp/denormals.h"
#include "plugin/audio_plugin_internal.h"

namespace {

/// Reads the host's channel arrays, in which anything may be missing. `count` is how many channels
/// of each group the host connects; the rest of the group isn't there. Below 1 it hasn't said.
struct HostChannels {
  int32_t stride;
  int32_t count;

  // With a stride of 8 and a count of 6, channels 6 and 7 are missing; with a count of 0 or 8,
  // none is.
  bool IsConnected(int32_t channel) const {
    return count < 1 || count >= stride || channel < count;
  }

  /// A missing channel takes the one before it, and a mono host feeds both channels of a pair. Null
  /// stands for silence.
  const float* GetInput(const float* const* inputs, int32_t group, int32_t channel) const {
    if (!inputs) return nullptr;
    const float* const* first = inputs + group * stride;
    // The first channel has to exist, because the search below ends there at the latest. With
    // channels 0 and 1 given and 2 and 3 null, channel 3 steps back to 1.
    if (!first[0]) return nullptr;
    if (!IsConnected(channel)) return count == 1 && stride == 2 ? first[0] : nullptr;
    while (!first[channel]) --channel;
    return first[channel];
  }

  /// Null where nothing is connected. An array that stands for two channels gets the first.
  float* GetOutput(float* const* outputs, int32_t group, int32_t channel) const {
    float* const* first = outputs + group * stride;
    if (!IsConnected(channel)) return nullptr;
    // Only the direct neighbour is compared. Without this, adding the result would put two
    // channels into one array.
    return channel > 0 && first[channel] == first[channel - 1] ? nullptr : first[channel];
  }
};

}  // namespace

bool YAudioPlugin::ProcessBlock(const float* const* inputs, float* const* outputs, int32_t frames,
                                bool replacing) {
  // Nothing to write counts as done. False is kept for blocks that the effect didn't get.
  if (frames < 1 || !outputs || !outputs[0]) return true;
  const YTryLocker setup(setupLock);
  // The host's thread doesn't wait for a set-up. The order of this condition matters: `audio_` is
  // looked at only once the lock is held.
  if (!setup || audio_->channels.empty()) {
    if (replacing) PassOn(inputs, outputs, frames);
    return false;
  }
  const YLocker processing(processingLock);
  Audio& audio = *audio_;
  const int32_t width = audio.GetWidth(), stride = audio.stride;
  const HostChannels hostInputs{stride, hostInputs_}, hostOutputs{stride, hostOutputs_};
  // Read once, so that a switch in the middle of a block can't split it between the two ways.
  const bool bypassed = bypass;

  Audio::Pointers in(audio), out(audio);
  for (int32_t group = 0; group < audio.inputGroups; ++group) {
    for (int32_t i = 0; i < width; ++i) {
      Audio::Channel& channel = audio.channels[group * stride + i];
      // Buffers only grow here. The pointer is taken afterwards, because growing may move the
      // samples.
      if (channel.input.size() < static_cast<size_t>(frames)) channel.input.resize(frames);
      float* copy = in[group * stride + i] = channel.input.data();
      const float* input = hostInputs.GetInput(inputs, group, i);
      // A tiny offset keeps decaying sound in the effect from sinking into denormal numbers, which
      // are slow to compute. Bypassed sound gets none.
      const float guard = bypassed ? 0 : kDenormalGuard;
      if (input) {
        for (int32_t k = 0; k < frames; ++k) copy[k] = input[k] + guard;
      } else {
        std::fill_n(copy, frames, guard);
      }
      if (audio.latency < 1) continue;
      // The line always runs, so that going into bypass starts with what belongs there.
      if (input) {
        channel.bypassDelay.Append(input, frames);
      } else {
        channel.bypassDelay.AppendZeros(frames);
      }
      // As many samples leave the line as have entered, so its length holds: 480 samples become
      // 544 with a block of 64, then 480 again. In bypass the delayed sound replaces the copy made
      // above.
      if (bypassed) {
        channel.bypassDelay.Read(copy, frames);
      } else {
        channel.bypassDelay.Discard(frames);
      }
    }
  }

  const auto forEachOutput = [&](auto&& use) {
    for (int32_t group = 0; group < audio.outputGroups; ++group) {
      for (int32_t i = 0; i < audio.outputs; ++i) {
        use(group * stride + i, hostOutputs.GetOutput(outputs, group, i));
      }
    }
  };
  const int32_t inputSlots = audio.inputGroups * stride;

  if (bypassed) {
    forEachOutput([&](int32_t slot, float* output) {
      if (!output) return;
      // Output groups beyond the input groups have nothing to pass on: they get silence when
      // replacing, else the host's sound stays.
      if (slot >= inputSlots) {
        if (replacing) std::fill_n(output, frames, 0.0f);
      } else if (replacing) {
        std::copy_n(in[slot], frames, output);
      } else {
        AddScaledArray(output, in[slot], frames, 1.0f);
      }
    });
    return true;
  }

  forEachOutput([&](int32_t slot, float* output) {
    std::vector<float>& own = audio.channels[slot].output;
    if (own.size() < static_cast<size_t>(frames)) own.resize(frames);
    // The effect gets a buffer for each output slot, connected or not. It may write straight into
    // the host's, even if that is also the input, because `in` holds copies.
    out[slot] = replacing && output ? output : own.data();
  });
  // A pair that is one signal has no sides to tell apart.
  const bool isPair = width == 2 &&
                      (hostInputs.count == 1 ||
                       hostInputs.GetInput(inputs, 0, 0) != hostInputs.GetInput(inputs, 0, 1)) &&
                      (hostOutputs.count == 1 || hostOutputs.GetOutput(outputs, 0, 1));

  BeforeProcessing(in, out, frames, replacing);
  if (audio.matchesLoudness) {
    // This has to come before the effect, since the channel mode may rewrite the buffers of `in`.
    audio.loudness.MeasureInput(in, audio.inputGroups > 0 ? audio.inputs : 0, frames);
  }
  if (upsamplingFactor_ < 2) {
    ProcessBlockCore(in, out, frames, isPair);
  } else {
    ProcessUpsampled(in, out, frames, isPair);
  }
  // When the result is added to the host's sound, that happens further down, so matching touches
  // only what the effect made.
  if (audio.matchesLoudness) audio.loudness.MatchOutput(out, audio.outputs, frames);
  AfterProcessing(in, out, frames, replacing);

  if (!replacing) {
    forEachOutput([&](int32_t slot, float* output) {
      if (output) AddScaledArray(output, out[slot], frames, 1.0f);
    });
  }
  return true;
}

/// What a block gets while the set-up changes. Runs without a lock, so it looks at nothing that can
/// change but the host's own channel counts.
void YAudioPlugin::PassOn(const float* const* inputs, float* const* outputs, int32_t frames) {
  const int32_t stride = std::max(channelsPerGroup, 2);
  const HostChannels hostInputs{stride, hostInputs_}, hostOutputs{stride, hostOutputs_};
  for (int32_t group = 0; group < GetOutputGroupCount(); ++group) {
    for (int32_t i = 0; i < stride; ++i) {
      float* output = hostOutputs.GetOutput(outputs, group, i);
      // Only the first group can hear the input; the others, and a plug-in without inputs, get
      // silence.
      const float* input =
          group == 0 && !inputNames.empty() ? hostInputs.GetInput(inputs, 0, i) : nullptr;
      // A host that works in place has the sound there already.
      if (!output || output == input) continue;
      if (input) {
        std::copy_n(input, frames, output);
      } else {
        std::fill_n(output, frames, 0.0f);
      }
    }
  }
}

void YAudioPlugin::ProcessUpsampled(float** in, float** out, int32_t frames, bool isPair) {
  Audio& audio = *audio_;
  Audio::Pointers innerIn(audio), innerOut(audio);
  for (int32_t group = 0; group < audio.inputGroups; ++group) {
    for (int32_t i = 0; i < audio.GetWidth(); ++i) {
      const int32_t slot = group * audio.stride + i;
      innerIn[slot] = audio.upsampler.Up(slot, in[slot], frames);
    }
  }
  const auto forEachOutput = [&](auto&& use) {
    for (int32_t group = 0; group < audio.outputGroups; ++group) {
      for (int32_t i = 0; i < audio.outputs; ++i) use(group * audio.stride + i);
    }
  };
  forEachOutput([&](int32_t slot) { innerOut[slot] = audio.upsampler.GetOutput(slot, frames); });

  // The block is longer in here: 256 frames at a factor of 4 are 1024 for the effect.
  ProcessBlockCore(innerIn, innerOut, frames * upsamplingFactor_, isPair);

  const auto limit = static_cast<float>(GetOutputLimit());
  forEachOutput([&](int32_t slot) {
    audio.upsampler.Down(slot, out[slot], frames);
    // A limit below 0 switches this off. With 1, a sample of 1.25 becomes 1. It follows the way
    // down, which computes the final samples.
    if (limit >= 0) ClampArray(out[slot], frames, -limit, limit);
  });
}

/// Hands the channels over as the channel mode wants them, and puts them back together.
void YAudioPlugin::ProcessBlockCore(float** in, float** out, int32_t frames, bool isPair) {
  Audio& audio = *audio_;
  PrepareForProcessingOnce(in, out, frames);

  const YChannelMode mode = audio.mode;
  if (mode == YChannelMode::Surround) {
    ProcessSurround(in, out, frames);
  } else if (mode == YChannelMode::LeftRight || !isPair) {
    // Without a pair, the modes below are ignored and the channels go in as they are.
    ProcessParts(in, out, frames);
  } else {
    const bool midSide = mode == YChannelMode::Mono || mode == YChannelMode::Stereo ||
                         mode == YChannelMode::MonoStereo;
    // The effect works on the first channel of the pair: here that is the second one.
    const bool swaps = mode == YChannelMode::Right || mode == YChannelMode::Stereo;
    // Then the second channel of each pair takes its delay line instead of the effect's result.
    const bool single = GetInfo(mode).effectChannels < 2;

    const int32_t inputEnd = audio.inputGroups * audio.stride;
    const int32_t outputEnd = audio.outputGroups * audio.stride;
    const auto forEachPair = [&](float** channels, int32_t end, auto&& use) {
      for (int32_t i = 0; i < end; i += audio.stride) use(channels[i], channels[i + 1]);
    };
    // Exchanges pointers, not samples. In Stereo this puts the side first; a second call restores
    // the order.
    const auto swapPairs = [&] {
      if (!swaps) return;
      const auto swap = [](float*& first, float*& second) { std::swap(first, second); };
      forEachPair(in, inputEnd, swap);
      forEachPair(out, outputEnd, swap);
    };
    const auto decode = [&](float* mid, float* side) {
      SumAndDifference(mid, side, mid, side, frames);
    };

    forEachPair(in, inputEnd, [&](float* left, float* right) {
      // Left 0.8 and right 0.2 become a mid of 0.5 and a side of 0.3. Their sum and difference in
      // `decode` are 0.8 and 0.2 again, without another factor.
      if (midSide) HalfSumAndDifference(left, right, left, right, frames);
      if (mode == YChannelMode::LeftRightNegative) ScaleArrayInPlace(right, frames, -1.0f);
    });
    swapPairs();
    ProcessParts(in, out, frames);
    for (int32_t i = 1; single && i < std::min(inputEnd, outputEnd); i += audio.stride) {
      // Comes after the effect, so that it has the last word on the second output.
      audio.channels[i].modeDelay.DelayThrough(out[i], in[i], frames);
      ProcessUnprocessedChannel(out[i], frames);
    }
    // Needed before `decode`: with the side still first, the right channel would come out as side
    // minus mid, its sign turned.
    swapPairs();
    if (midSide) {
      forEachPair(out, outputEnd, decode);
      // The subtraction below works on left and right, so the inputs must leave mid and side as
      // well.
      if (audio.delta) forEachPair(in, inputEnd, decode);
    }
  }

  if (!audio.delta) return;
  for (int32_t group = 0; group < std::min(audio.inputGroups, audio.outputGroups); ++group) {
    for (int32_t i = 0; i < audio.outputs; ++i) {
      const int32_t slot = group * audio.stride + i;
      // What remains is the difference: 0.7 out and 0.5 in leave 0.2. Output groups without an
      // input group stay as they are.
      AddScaledArray(out[slot], in[slot], frames, -1.0f);
    }
  }
}

/// Moves the enabled channels to the front of each group, and the others past the effect.
void YAudioPlugin::ProcessSurround(float** in, float** out, int32_t frames) {
  Audio& audio = *audio_;
  // With all channels enabled, packing would change nothing.
  if (audio.surroundCount == audio.GetWidth()) return ProcessParts(in, out, frames);

  Audio::Pointers enabledIn(audio), enabledOut(audio);
  for (int32_t group = 0; group < std::max(audio.inputGroups, audio.outputGroups); ++group) {
    // The next free place in the group. If channels 0 and 2 of three are enabled, they go to 0 and
    // 1; in a second group with a stride of 8, slots 8 and 10 go to 8 and 9.
    int32_t enabled = group * audio.stride;
    for (int32_t i = 0; i < audio.GetWidth(); ++i) {
      const int32_t slot = group * audio.stride + i;
      const bool hasInput = group < audio.inputGroups;
      const bool hasOutput = group < audio.outputGroups && i < audio.outputs;
      if (audio.surround[i]) {
        if (hasInput) enabledIn[enabled] = in[slot];
        if (hasOutput) enabledOut[enabled] = out[slot];
        // Counts even where the input or output is missing, so that both sides of a channel share
        // a place.
        ++enabled;
      } else if (hasInput && hasOutput) {
        audio.channels[slot].modeDelay.DelayThrough(out[slot], in[slot], frames);
      } else if (hasOutput) {
        // The effect doesn't get this buffer, so old samples could be heard without the zeros.
        std::fill_n(out[slot], frames, 0.0f);
      }
    }
  }
  // Only pointers were moved, so the effect writes into the right buffers and nothing has to be
  // moved back.
  ProcessParts(enabledIn, enabledOut, frames);
}

/// Cuts the block, so that parameters can glide through it and each part has its own position.
void YAudioPlugin::ProcessParts(float** in, float** out, int32_t frames) {
  Audio& audio = *audio_;
  const bool cuts = interpolationSubBlock < frames;
  // The exchange comes first, so that the request is used up even in a block that isn't cut.
  if (restartSmoothing_.exchange(false) || !cuts) audio.glides.Skip();
  const bool gliding = cuts && audio.glides.Prepare(frames);
  int32_t part = gliding ? std::min(maximumSubBlock, interpolationSubBlock) : maximumSubBlock;
  // With a length below 1 the loop would never move on.
  if (part < 1) part = 256;

  if (frames <= part) {
    Process(in, out, frames);
  } else {
    const double position = transport.position;
    // Beats per sample at the inner rate: a tempo of 120 at 48000 Hz gives 1/24000, so a part that
    // starts 256 samples in lies about 0.0107 beats later. With 0, each part sees the position of
    // the block.
    const double step = wantsTime ? transport.tempo / (audio.innerRate * 60) : 0;
    Audio::Pointers partIn(audio), partOut(audio);
    const size_t slots = audio.channels.size();
    for (int32_t done = 0; done < frames; done += part) {
      for (size_t i = 0; i < slots; ++i) {
        // Null marks a slot without a buffer and has to stay null, so it gets no offset.
        if (in[i]) partIn[i] = in[i] + done;
        if (out[i]) partOut[i] = out[i] + done;
      }
      transport.position = position + done * step;
      // The last part takes the rest: 1000 frames in parts of 256 end with 232.
      Process(partIn, partOut, std::min(part, frames - done));
      if (gliding) audio.glides.Advance(part);
    }
    // The loop has moved it on; the start of the block is put back.
    transport.position = position;
  }
  if (gliding) audio.glides.Finish();
}

void YAudioPlugin::GetTimeInfo(YTimeInfo& time) const {
  if (transport.playing) {
    time = transport;
  } else {
    // While the transport stands still, the effect learns only the tempo and finds the rest at its
    // defaults.
    time = YTimeInfo{transport.tempo};
  }
}
