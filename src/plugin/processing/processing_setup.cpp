#include <algorithm>
#include <utility>

#include "plugin/audio_plugin_internal.h"

namespace {

/// There is room for this latency from the start, since a block that changes the cross-over must
/// not allocate.
constexpr int32_t kMostLatency = 4096;

/// For a moment, a change of settings may be louder than both of them by this factor: the gap while
/// the sound fades in anew would be worse than that.
constexpr double kMostOvershoot = 2;

/// Gives a queue the length of a delay. What it holds goes on, as far as the length allows it.
void SetDelay(YArrayQueue<float>& queue, int32_t length, int32_t largestBlock) {
  queue.Reserve(std::max(length, kMostLatency) + largestBlock);
  queue.Discard(queue.Count() - length);
  queue.AppendZeros(length - queue.Count());
}

void Silence(YArrayQueue<float>& queue) {
  const int32_t length = queue.Count();
  queue.Clear();
  queue.AppendZeros(length);
}

}  // namespace

void YAudioPlugin::SetSampleRate(double rate) {
  const YLocker locker(setupLock);
  sampleRate_ = eventRate = rate;
}

void YAudioPlugin::SetMaximumBlockSize(int32_t frames) {
  const YLocker locker(setupLock);
  // Some hosts name the largest number there is. Should such a block come, the buffers grow.
  maximumBlockSize_ = std::clamp(frames, 1, 1 << 16);
}

void YAudioPlugin::SetChannelCounts(int32_t inputs, int32_t outputs) {
  const int32_t before = std::max(hostInputs_, hostOutputs_);
  hostInputs_ = inputs;
  hostOutputs_ = outputs;
  if (std::max(inputs, outputs) != before) InitProcessing();
}

void YAudioPlugin::SetUpsamplingFactor(int32_t factor) {
  factor = std::clamp(factor, 1, YUpsampler::kMostFactor);
  if (factor == upsamplingFactor_) return;
  const AllLocks locks(*this);
  upsamplingFactor_ = factor;
  InitProcessing();
}

void YAudioPlugin::SetChannelMode(YChannelMode mode) {
  const AllLocks locks(*this);
  channelMode = mode;
  InitProcessing();
}

/// Channels of a group as the host connects them; all, before it has said anything.
int32_t YAudioPlugin::GetHostChannelCount() const {
  const int32_t count = std::max(hostInputs_, hostOutputs_);
  return count < 0 ? channelsPerGroup : count;
}

int32_t YAudioPlugin::GetEffectInputCount() const {
  return inputNames.empty() ? 0 : std::min(GetHostChannelCount(), audio_->effectLimit);
}

int32_t YAudioPlugin::GetEffectOutputCount() const {
  if (!GetInfo(audio_->mode).monoStyle) {
    return std::min(GetHostChannelCount(), audio_->effectLimit);
  }
  return audio_->inputs == 2 ? audio_->effectLimit : GetHostChannelCount();
}

int32_t YAudioPlugin::GetInputChannelCount() const {
  return inputNames.empty() ? 0 : std::min(GetHostChannelCount(), audio_->channelLimit);
}

int32_t YAudioPlugin::GetOutputChannelCount() const {
  return std::min(GetHostChannelCount(), audio_->channelLimit);
}

int32_t YAudioPlugin::GetInputGroupCount() const {
  return static_cast<int32_t>(inputNames.size()) / channelsPerGroup;
}

int32_t YAudioPlugin::GetOutputGroupCount() const {
  return static_cast<int32_t>(outputNames.size()) / channelsPerGroup;
}

void YAudioPlugin::InitProcessing() {
  const AllLocks locks(*this);
  Audio& audio = *audio_;

  eventRate = sampleRate_;
  audio.factor = upsamplingFactor_;
  audio.innerRate = GetInnerSampleRate();
  if (std::exchange(audio.mode, channelMode) != channelMode) NoteRestart();
  audio.delta = deltaOutput;
  audio.effectLimit = GetInfo(channelMode).effectChannels;
  audio.channelLimit = GetInfo(channelMode).channels;

  audio.stride = std::max(channelsPerGroup, 2);
  const int32_t mostGroups = Audio::kSlots / audio.stride;
  audio.inputs = std::min(GetInputChannelCount(), audio.stride);
  audio.outputs = std::min(GetOutputChannelCount(), audio.stride);
  audio.inputGroups = std::min(GetInputGroupCount(), mostGroups);
  audio.outputGroups = std::min(GetOutputGroupCount(), mostGroups);

  std::copy(surroundEnables.begin(), surroundEnables.end(), audio.surround.begin());
  audio.surroundCount = static_cast<int32_t>(
      std::count(audio.surround.begin(), audio.surround.begin() + audio.GetWidth(), true));
  if (channelMode == YChannelMode::Surround) {
    audio.effectLimit = std::min(audio.effectLimit, audio.surroundCount);
  }

  const int32_t slots = std::max(audio.inputGroups, audio.outputGroups) * audio.stride;
  audio.channels.resize(slots);
  for (Audio::Channel& channel : audio.channels) {
    channel.input.resize(maximumBlockSize_);
    channel.output.resize(maximumBlockSize_);
    channel.bypassed.resize(maximumBlockSize_);
  }
  if (!audio.upsampler.Setup(audio.factor, highQualityUpsampling, sampleRate_, slots,
                             maximumBlockSize_)) {
    NoteRestart();
  }

  audio.loudness.Setup(sampleRate_, audio.GetWidth(), kMostLatency, maximumBlockSize_,
                       loudnessWindow);
  audio.loudness.Turn(loudnessMatching || measuresLoudness);
  UpdateDelays();
  if (audio.isFirstBlock) audio.loudness.Reset();
}

/// Nobody hears it from an effect that rests. The bypassed signal itself breaks off only where it
/// gets another delay. Other threads may turn a switch in the middle of a block.
void YAudioPlugin::NoteRestart(bool isDelayNew) {
  Audio& audio = *audio_;
  if (audio.isFirstBlock || (audio.rests && !isDelayNew)) return;
  audio.sinceRestart = 0;
  audio.silence = audio.done + (audio.rests ? audio.latency : GetOnset());
}

/// Samples until an effect that starts from silence is heard as a whole.
int32_t YAudioPlugin::GetOnset() {
  return audio_->latency + static_cast<int32_t>(GetLongestDelay() * sampleRate_);
}

void YAudioPlugin::RestartProcessing() {
  const AllLocks locks(*this);
  StartFromSilence();
  InitProcessing();
}

void YAudioPlugin::StartFromSilence() {
  audio_->isFirstBlock = true;
  ForgetSound();
  for (Audio::Channel& channel : audio_->channels) Silence(channel.bypassDelay);
  RestartParameterSmoothing();
}

void YAudioPlugin::ForgetSound() {
  for (Audio::Channel& channel : audio_->channels) Silence(channel.modeDelay);
  audio_->upsampler.Reset();
  audio_->loudness.ForgetSound();
}

void YAudioPlugin::UpdateDelays() {
  Audio& audio = *audio_;
  const int32_t latency = ComputeLatency();
  if (std::exchange(audio.latency, latency) != latency) NoteRestart(true);
  audio.leadsPastEffect = audio.effectLimit < 2 || (audio.mode == YChannelMode::Surround &&
                                                    audio.surroundCount != audio.GetWidth());

  for (Audio::Channel& channel : audio.channels) {
    SetDelay(channel.bypassDelay, audio.latency, maximumBlockSize_);
    if (audio.leadsPastEffect) {
      SetDelay(channel.modeDelay, GetEffectLatency(), GetMaximumInnerBlockSize());
    } else {
      channel.modeDelay.Clear();
    }
  }
  audio.loudness.SetDelay(audio.latency, GetUpsamplerDelay());
}

int32_t YAudioPlugin::ComputeLatency() {
  const int32_t upsampler =
      YUpsampler::GetLatency(upsamplingFactor_, highQualityUpsampling, sampleRate_);
  return GetEffectLatency() / upsamplingFactor_ + upsampler / upsamplingFactor_;
}

void YAudioPlugin::UpdateLatency() {
  const int32_t latency = ComputeLatency();
  if (reportedLatency_.exchange(latency) != latency && host) host->ReportLatency();
}

int32_t YAudioPlugin::GetTailSamples() {
  const int32_t tail = GetEffectTail();
  if (tail < 0 || upsamplingFactor_ < 2) return tail;
  return tail / upsamplingFactor_ + 16384;
}

double YAudioPlugin::GetMeasuredGain() const {
  return audio_->loudness.GetMeasuredGain();
}

void YAudioPlugin::MeasureOutputAnew(double gain, double louder, double louderThanHeard) {
  const YLocker locker(processingLock);
  const double factor = gain / std::exchange(outputGain, gain);
  // What is louder comes in at once, and would get the gain from before while that glides down.
  if (std::min(1 / factor, louder) > kMostOvershoot) {
    ForgetSound();
    RestartParameterSmoothing();
    NoteRestart();
  }
  audio_->loudness.BeginSettings(louderThanHeard);
}

/// Samples from the effect's output to the plug-in's. Those to its input are as many.
int32_t YAudioPlugin::GetUpsamplerDelay() {
  return (audio_->latency - GetEffectLatency() / audio_->factor) / 2;
}
