// The road of a block from the host to the effect and back.
#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>
#include <utility>

#include "dsp/denormals.h"
#include "plugin/audio_plugin_internal.h"
#include "vector/array.h"
#include "vector/statistics.h"

namespace {

/// How long a block of an offline render waits for others, in milliseconds. There is a limit
/// because they may be waiting for this very block.
constexpr uint32_t kOfflinePatience = 1000;

/// That users play with: 2048 frames take 46 milliseconds.
constexpr std::chrono::milliseconds kLongestBlock(50);

/// No host that plays lets so much time pass between two blocks.
constexpr std::chrono::milliseconds kPause(250);

/// Stands for the end of a block that hasn't ended yet.
constexpr auto kStillRuns = std::chrono::steady_clock::time_point::max();

/// What is louder than 120 decibels above full scale, infinite or no number at all comes from a
/// fault before the plug-in. Recursive filters would hold on to it for ever.
float DropInvalid(float sample) {
  return std::abs(sample) < 1e6f ? sample : 0;
}

}  // namespace

bool YAudioPlugin::ProcessBlock(const float* const* inputs, float* const* outputs, int32_t frames,
                                bool replacing) {
  if (frames < 1 || !outputs || !outputs[0]) return true;
  const HostBlock block{inputs,      outputs,     frames, replacing, std::max(channelsPerGroup, 2),
                        hostInputs_, hostOutputs_};
  audioThread_ = std::this_thread::get_id();
  if (wasInterrupted_.exchange(false) && !IsPlaying()) startsFromSilence_ = true;
  lastBlock_ = kStillRuns;
  const struct BlockEnd {
    YAudioPlugin& plugin;
    ~BlockEnd() {
      plugin.lastBlock_ = std::chrono::steady_clock::now();
      ++plugin.blocks_;
    }
  } end{*this};
  const YTryLocker setup(setupLock, rendersOffline ? kOfflinePatience : 0);
  if (!setup || audio_->channels.empty()) {
    if (replacing) PassOn(block);
    return false;
  }
  PrepareForProcessingOnce();
  const bool bypassed = bypass;
  const YLocker processing(processingLock);
  if (std::exchange(startsFromSilence_, false)) StartFromSilence();
  TakeChanges();
  if (audio_->isFirstBlock) {
    audio_->rests = bypassed;
    audio_->bypassFade = bypassed ? Audio::kFade : 0;
    audio_->waking = 0;
    audio_->sinceRestart = -1;
  }
  const bool rests = bypassed && audio_->bypassFade == Audio::kFade;
  if (std::exchange(audio_->rests, rests) && !rests) {
    ForgetSound();
    audio_->waking = GetOnset();
  }
  Audio::Pointers in(*audio_);
  TakeInputs(block, bypassed, in);
  if (rests) {
    CoverRestart(in, frames);
    HandOutBypassed(block, in);
  } else {
    ProcessActive(block, bypassed, in);
  }
  audio_->isFirstBlock = false;
  return true;
}

/// Waits until the host has had a block. Where nothing plays it doesn't wait, and neither does the
/// audio thread itself.
void YAudioPlugin::AwaitPause() const {
  if (audioThread_ == std::this_thread::get_id()) return;
  const uint32_t before = blocks_;
  const auto end = std::min(lastBlock_.load(), std::chrono::steady_clock::now()) + kLongestBlock;
  while (blocks_ == before && std::chrono::steady_clock::now() < end)
    std::this_thread::sleep_for(std::chrono::microseconds(50));
}

bool YAudioPlugin::IsPlaying() const {
  return std::chrono::steady_clock::now() - kPause < lastBlock_.load();
}

/// What a block gets while the set-up changes. Runs without a lock, so it looks at nothing that can
/// change but the host's own channel counts.
void YAudioPlugin::PassOn(const HostBlock& block) {
  for (int32_t group = 0; group < GetOutputGroupCount(); ++group) {
    for (int32_t i = 0; i < block.stride; ++i) {
      float* output = block.GetOutput(group, i);
      const float* input = group == 0 && !inputNames.empty() ? block.GetInput(0, i) : nullptr;
      if (!output || output == input) continue;
      if (input) {
        std::copy_n(input, block.frames, output);
      } else {
        std::fill_n(output, block.frames, 0.0f);
      }
    }
  }
}

/// Copies the host's input, late by the latency when the effect rests.
void YAudioPlugin::TakeInputs(const HostBlock& block, bool bypassed, float** in) {
  const int32_t frames = block.frames;
  const bool rests = audio_->rests;
  const bool fades = !rests && (bypassed || audio_->bypassFade > 0);
  const float guard = rests ? 0 : kDenormalGuard;
  audio_->ForEachInput([&](int32_t slot, int32_t group, int32_t i) {
    Audio::Channel& channel = audio_->channels[slot];
    if (channel.input.size() < static_cast<size_t>(frames)) channel.input.resize(frames);
    float* copy = in[slot] = channel.input.data();
    const float* input = block.GetInput(group, i);
    if (input) {
      for (int32_t k = 0; k < frames; ++k) copy[k] = DropInvalid(input[k]) + guard;
    } else {
      std::fill_n(copy, frames, guard);
    }
    if (fades) {
      if (channel.bypassed.size() < static_cast<size_t>(frames)) channel.bypassed.resize(frames);
      std::copy_n(copy, frames, channel.bypassed.data());
    }
    if (audio_->latency < 1) return;

    // The line always runs, so that going into bypass starts with what belongs there.
    if (input) {
      channel.bypassDelay.Append(input, frames);
    } else {
      channel.bypassDelay.AppendZeros(frames);
    }
    if (rests || fades) {
      channel.bypassDelay.Read(rests ? copy : channel.bypassed.data(), frames);
    } else {
      channel.bypassDelay.Discard(frames);
    }
  });
}

void YAudioPlugin::HandOutBypassed(const HostBlock& block, float** in) {
  audio_->ForEachOutput([&](int32_t slot, int32_t group, int32_t i) {
    float* output = block.GetOutput(group, i);
    if (!output) return;
    const bool hasInput = group < audio_->inputGroups;
    if (block.replacing) std::fill_n(output, block.frames, 0.0f);
    if (hasInput) AddScaledArray(output, in[slot], block.frames, 1.0f);
  });
}

void YAudioPlugin::FadeBypass(float** out, int32_t frames, bool bypassed) {
  Audio& audio = *audio_;
  audio.ForEachOutput([&](int32_t slot, int32_t group, int32_t) {
    if (group >= audio.inputGroups) return;
    const float* const dry = audio.channels[slot].bypassed.data();
    for (int32_t k = 0; k < frames; ++k) {
      out[slot][k] += audio.GetBypassFade(k, bypassed) * (dry[k] - out[slot][k]);
    }
  });
  const int32_t passed = std::max(frames - audio.waking, 0);
  audio.waking = std::max(audio.waking - frames, 0);
  audio.bypassFade = std::clamp(audio.bypassFade + (bypassed ? passed : -passed), 0, Audio::kFade);
}

void YAudioPlugin::ProcessActive(const HostBlock& block, bool bypassed, float** in) {
  Audio& audio = *audio_;
  const int32_t frames = block.frames;
  Audio::Pointers out(audio);
  audio.ForEachOutput([&](int32_t slot, int32_t group, int32_t i) {
    std::vector<float>& own = audio.channels[slot].output;
    if (own.size() < static_cast<size_t>(frames)) own.resize(frames);
    float* output = block.GetOutput(group, i);
    out[slot] = block.replacing && output ? output : own.data();
  });

  BeforeProcessing(in, out, frames, block.replacing);
  audio.loudness.MeasureInput(in, audio.inputGroups > 0 ? audio.inputs : 0, frames);
  audio.loudness.SetUserGain(outputGain, !audio.leadsPastEffect);
  if (restartSmoothing_.exchange(false)) parameters.glides.Skip();
  const bool isPair = audio.GetWidth() == 2 && block.IsPair();
  if (audio.factor < 2) {
    ProcessBlockCore(in, out, frames, isPair);
  } else {
    ProcessUpsampled(in, out, frames, isPair);
  }
  audio.loudness.MatchOutput(out, audio.outputs, frames, heardPart);
  AfterProcessing(in, out, frames, block.replacing);
  if (bypassed || audio.bypassFade > 0) FadeBypass(out, frames, bypassed);
  CoverRestart(out, frames);

  if (block.replacing) return;
  audio.ForEachOutput([&](int32_t slot, int32_t group, int32_t i) {
    if (float* output = block.GetOutput(group, i)) {
      AddScaledArray(output, out[slot], frames, 1.0f);
    }
  });
}

/// A peak fades away over some `recent` samples, so that it tells the same in blocks of any length.
void YAudioPlugin::Audio::Channel::Remember(const float* sound, int32_t frames, int32_t recent) {
  const int32_t counted = std::min(frames, recent);
  float lowest = 0, highest = 0;
  sMinMax(sound + frames - counted, counted, &lowest, &highest);
  const float rest = 1 - static_cast<float>(counted) / static_cast<float>(recent);
  peak = std::max({-lowest, highest, peak * rest});
  step = sound[frames - 1] - (frames > 1 ? sound[frames - 2] : last);
  last = sound[frames - 1];
}

/// What was heard before a restart swings out over the silence, and the new sound fades in as soon
/// as it has come through.
void YAudioPlugin::CoverRestart(float** out, int32_t frames) {
  constexpr double kSwingTime = 0.0011, kFadeTime = 0.012;
  Audio& audio = *audio_;
  const double fade = kFadeTime * sampleRate_;
  const int32_t age = audio.sinceRestart;
  audio.ForEachOutput([&](int32_t slot, int32_t, int32_t) {
    float* const sound = out[slot];
    if (!sound) return;
    Audio::Channel& channel = audio.channels[slot];
    if (age == 0) {
      // Bright sound has steps as high as itself, from which it would swing far beyond its peaks.
      const double longest = 1.5 * channel.peak / std::abs(channel.step);
      channel.swing = {channel.last, channel.step, std::min(kSwingTime * sampleRate_, longest)};
    }
    const auto [value, step, time] = channel.swing;
    for (int32_t k = 0; age >= 0 && k < frames; ++k) {
      const double place = age + k + 1;
      double old = (value + (step + value / time) * place) * std::exp(-place / time);
      if (std::abs(old) < kDenormalGuard) old = 0;
      const double part = std::clamp((place - audio.silence) / fade, 0.0, 1.0);
      sound[k] = static_cast<float>(old + part * part * (3 - 2 * part) * sound[k]);
    }
    channel.Remember(sound, frames, static_cast<int32_t>(fade));
  });
  if (age < 0) return;
  const bool isOver = age + frames > audio.silence + 2 * fade;
  audio.sinceRestart = isOver ? -1 : age + frames;
}

void YAudioPlugin::ProcessUpsampled(float** in, float** out, int32_t frames, bool isPair) {
  Audio& audio = *audio_;
  Audio::Pointers innerIn(audio), innerOut(audio);
  audio.ForEachInput([&](int32_t slot, int32_t, int32_t) {
    innerIn[slot] = audio.upsampler.Up(slot, in[slot], frames);
  });
  audio.ForEachOutput([&](int32_t slot, int32_t, int32_t) {
    innerOut[slot] = audio.upsampler.GetOutput(slot, frames);
  });

  ProcessBlockCore(innerIn, innerOut, frames * audio.factor, isPair);

  const auto limit = static_cast<float>(GetOutputLimit());
  audio.ForEachOutput([&](int32_t slot, int32_t, int32_t) {
    audio.upsampler.Down(slot, out[slot], frames);
    if (limit >= 0) ClampArray(out[slot], frames, -limit, limit);
  });
}

/// Hands the channels over as the channel mode wants them, and puts them back together.
void YAudioPlugin::ProcessBlockCore(float** in, float** out, int32_t frames, bool isPair) {
  Audio& audio = *audio_;

  const YChannelMode mode = audio.mode;
  if (mode == YChannelMode::Surround) {
    ProcessSurround(in, out, frames);
  } else if (mode == YChannelMode::LeftRight || !isPair) {
    ProcessParts(in, out, frames);
  } else {
    const bool midSide = mode == YChannelMode::Mono || mode == YChannelMode::Stereo ||
                         mode == YChannelMode::MonoStereo;
    // The effect works on the first channel of the pair: here that is the second one.
    const bool swaps = mode == YChannelMode::Right || mode == YChannelMode::Stereo;
    const bool single = GetInfo(mode).effectChannels < 2;

    const int32_t inputEnd = audio.inputGroups * audio.stride;
    const int32_t outputEnd = audio.outputGroups * audio.stride;
    const auto forEachPair = [&](float** channels, int32_t end, auto&& use) {
      for (int32_t i = 0; i < end; i += audio.stride) use(channels[i], channels[i + 1]);
    };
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
      if (midSide) HalfSumAndDifference(left, right, left, right, frames);
      if (mode == YChannelMode::LeftRightNegative) ScaleArrayInPlace(right, frames, -1.0f);
    });
    swapPairs();
    ProcessParts(in, out, frames);
    for (int32_t i = 1; single && i < std::min(inputEnd, outputEnd); i += audio.stride) {
      audio.channels[i].modeDelay.DelayThrough(out[i], in[i], frames);
      ProcessUnprocessedChannel(out[i], frames);
    }
    swapPairs();
    if (midSide) {
      forEachPair(out, outputEnd, decode);
      if (audio.delta) forEachPair(in, inputEnd, decode);
    }
  }

  if (!audio.delta) return;
  audio.ForEachOutput([&](int32_t slot, int32_t group, int32_t) {
    if (group < audio.inputGroups) AddScaledArray(out[slot], in[slot], frames, -1.0f);
  });
}

/// Moves the enabled channels to the front of each group, and leads the others past the effect.
void YAudioPlugin::ProcessSurround(float** in, float** out, int32_t frames) {
  Audio& audio = *audio_;
  if (audio.surroundCount == audio.GetWidth()) return ProcessParts(in, out, frames);

  // The others stand behind: an effect that takes more channels than are enabled finds some.
  Audio::Pointers orderedIn(audio), orderedOut(audio);
  for (int32_t start = 0; start < static_cast<int32_t>(audio.channels.size());
       start += audio.stride) {
    int32_t enabled = start, others = start + audio.surroundCount;
    for (int32_t i = 0; i < audio.GetWidth(); ++i) {
      const int32_t place = audio.surround[i] ? enabled++ : others++;
      orderedIn[place] = in[start + i];
      orderedOut[place] = out[start + i];
    }
  }
  ProcessParts(orderedIn, orderedOut, frames);

  audio.ForEachOutput([&](int32_t slot, int32_t group, int32_t i) {
    if (audio.surround[i]) return;
    if (group < audio.inputGroups) {
      audio.channels[slot].modeDelay.DelayThrough(out[slot], in[slot], frames);
    } else {
      std::fill_n(out[slot], frames, 0.0f);
    }
  });
}

/// Cuts the block, so that parameters can glide through it and each part has its own position.
void YAudioPlugin::ProcessParts(float** in, float** out, int32_t frames) {
  Audio& audio = *audio_;
  YParameterGlides& glides = parameters.glides;
  const double position = transport.position;
  const double step = wantsTime ? transport.tempo / (audio.innerRate * 60) : 0;
  Audio::Pointers partIn(audio), partOut(audio);
  // An effect may keep a gain for a whole part, while the loudness matcher takes it for a glide.
  const int32_t longestGlidingPart = audio.loudness.IsUserGainGliding()
                                         ? std::min(interpolationSubBlock, 32)
                                         : interpolationSubBlock;
  int32_t part = 0;
  glides.Begin(frames, longestGlidingPart, audio.innerRate);
  for (int32_t done = 0; done < frames; done += part) {
    const bool gliding = glides.Advance(part);
    part = gliding ? std::min(maximumSubBlock, longestGlidingPart) : maximumSubBlock;
    part = std::min(part < 1 ? 256 : part, frames - done);
    for (size_t i = 0; i < audio.channels.size(); ++i) {
      if (in[i]) partIn[i] = in[i] + done;
      if (out[i]) partOut[i] = out[i] + done;
    }
    transport.position = position + done * step;
    audio.done = done / audio.factor;
    Process(partIn, partOut, part);
    if (!audio.leadsPastEffect) {
      audio.loudness.PlayUserGain(playedGain, (done + part) / audio.factor);
    }
  }
  audio.done = 0;
  glides.Finish(part);
  transport.position = position;
}

void YAudioPlugin::GetTimeInfo(YTimeInfo& time) const {
  if (transport.playing) {
    time = transport;
  } else {
    time = YTimeInfo{transport.tempo};
  }
}
