// The way from a host to the sound, each class driving the next one. Beside it, the way back.
//
//   YAudioPluginVSTAdapter, YAudioPluginVST3Adapter    hosts/
//     |  each speaks the language of one kind of host  ^  YAudioPluginAdapter
//   YAudioPlugin                                       audio_plugin.h
//     |  cuts blocks and routes channels for any host
//   YAudioEffectPluginToAudioPluginAdapter             effect_plugin.h
//     |  is such a plug-in, with an effect inside      ^  YPluginRequestHandler
//   YAudioEffectPluginHost                             effect_link.h
//     |  holds an effect of this module or another
//   YAudioEffectPlugin                                 effect.h
//        makes the sound
//
// What a host automates stands beside these: YHostParameters (parameters/host_parameters.h).
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <thread>
#include <vector>

#include "core/lock.h"
#include "core/shared_value.h"
#include "plugin/hosts/host_interface.h"
#include "plugin/midi/midi_processor.h"
#include "plugin/parameters/host_parameters.h"
#include "plugin/processing/channel_mode.h"
#include "plugin/unseen_changes.h"
#include "text/string.h"

class YPluginEditor;
class YXMLItem;
struct YStoreContext;

/// The host-neutral plug-in: what a host interface drives. It cuts the host's blocks, routes
/// channels, samples up, keeps loudness and bypass in step, shows the effect's parameters to the
/// host and turns MIDI into calls. A derived class puts the effect inside.
///
/// Order of calls: construct; the derived class names the channels, creates the parameters and
/// numbers them; the host side sets `host`, then rate, block size and channels; `InitProcessing`;
/// blocks.
///
/// Four locks, always taken in this order: `settingsLock`, under which settings are stored while
/// blocks go on, `setupLock`, `editorLock`, and `processingLock`, which is held during a block. The
/// audio thread never waits for the first two while the host plays. `AllLocks` takes all together:
/// whoever changes the set-up needs them.
class YAudioPlugin : public YMIDIProcessor {
 public:
  using AutomationAdapter = YAutomationAdapter;

  YAudioPlugin();
  ~YAudioPlugin() override;
  YAudioPlugin(const YAudioPlugin&) = delete;
  YAudioPlugin& operator=(const YAudioPlugin&) = delete;

  // ---- Identity and channels, set once at initialisation

  YString productName;
  YString vendorName = "Kestova";
  YString hostInterfaceName;  // "VST" or "VST3"
  /// The product name without blanks, as the configuration files use it.
  YString GetCompactName() const;

  /// One name for each channel, the main input first, then the side chains. The host's channel
  /// arrays hold `channelsPerGroup` pointers for each of these groups, one group after the other.
  std::vector<YString> inputNames;
  std::vector<YString> outputNames;
  int32_t channelsPerGroup = 2;
  bool acceptsMIDI = false;
  bool producesMIDI = false;
  /// Whether the effect wants tempo and position. The host side then keeps `transport` up to date,
  /// and each part of a cut block gets its own position.
  bool wantsTime = true;

  YAudioPluginAdapter* host = nullptr;

  // ---- Set-up, on any thread but the audio thread. Each takes effect with `InitProcessing`, which
  // ---- the last three call themselves.

  void SetSampleRate(double rate);
  /// The most frames that the host will hand over in one block. Buffers are sized for it.
  void SetMaximumBlockSize(int32_t frames);
  /// How many channels of each group the host connects.
  void SetChannelCounts(int32_t inputs, int32_t outputs);
  void SetUpsamplingFactor(int32_t factor);
  void SetChannelMode(YChannelMode mode);

  YShared<bool> highQualityUpsampling = true;
  YShared<bool> loudnessMatching = false;
  YShared<bool> measuresLoudness = false;  // for a while, whatever the user has chosen
  YShared<double> loudnessWindow = 0.4;    // over how many seconds loudness is compared
  bool deltaOutput = false;                // only what processing adds
  YShared<YChannelMode> channelMode = YChannelMode::LeftRight;
  std::array<uint8_t, 8> surroundEnables{1, 1, 1, 1, 1, 1, 1, 1};

  /// Sets everything up anew; the sound goes on where rate and channels stay. An override holds
  /// `AllLocks`, calls this first, then prepares its effect and calls `UpdateDelays`, as only then
  /// the effect's latency is known.
  virtual void InitProcessing();
  /// The same from silence: where the flow of sound was interrupted, and when the user wants it.
  void RestartProcessing();
  /// Brings what runs beside the effect to its latency. For those who hold `AllLocks`, and for a
  /// block.
  void UpdateDelays();
  /// Whether the host has had a block lately.
  bool IsPlaying() const;
  /// The host has stopped: a change of set-up has no block to wait for.
  void EndProcessing() { lastBlock_.store({}); }
  /// The host may go on elsewhere. After a pause, the next block starts from silence.
  void NoteInterruption() { wasInterrupted_ = true; }

  double GetSampleRate() const { return sampleRate_; }
  double GetInnerSampleRate() const { return sampleRate_ * upsamplingFactor_; }
  int32_t GetUpsamplingFactor() const { return upsamplingFactor_; }
  /// The most frames that `Process` will get.
  int32_t GetMaximumInnerBlockSize() const { return maximumBlockSize_ * upsamplingFactor_; }

  /// Channels that the effect gets, channels that are processed at all, and groups of them.
  virtual int32_t GetEffectInputCount() const;
  virtual int32_t GetEffectOutputCount() const;
  virtual int32_t GetInputChannelCount() const;
  virtual int32_t GetOutputChannelCount() const;
  virtual int32_t GetInputGroupCount() const;
  virtual int32_t GetOutputGroupCount() const;

  /// Samples at the effect's rate; a tail of -1 never ends.
  virtual int32_t GetEffectLatency() { return 0; }
  virtual int32_t GetEffectTail() { return -1; }
  /// The longest delay within the effect's sound, in seconds.
  virtual double GetLongestDelay() { return 0; }
  /// Samples at the host's rate, up-sampling included.
  int32_t ComputeLatency();
  int32_t GetTailSamples();
  /// Tells the host when the latency has changed.
  virtual void UpdateLatency();

  // ---- Audio

  /// Processes one block. The arrays hold a pointer for each channel, null for a missing one;
  /// inputs and outputs may be the same. `replacing` false adds to what the outputs hold. The
  /// inputs and the arrays stay as they are. Returns false when a change of set-up was going on:
  /// the input was then passed on.
  bool ProcessBlock(const float* const* inputs, float* const* outputs, int32_t frames,
                    bool replacing);

  YShared<bool> bypass = false;
  /// The host writes a file instead of playing, so blocks may take their time: they wait for a
  /// change of set-up to end.
  YShared<bool> rendersOffline = false;

  /// The host's time as the effect gets it.
  void GetTimeInfo(YTimeInfo& time) const;
  /// The next block starts from the present values instead of gliding to them.
  void RestartParameterSmoothing() { restartSmoothing_ = true; }
  /// The output gain that would make the output as loud as the input, as loudness matching has
  /// measured it; 0 while there is no sound to go by.
  double GetMeasuredGain() const;
  /// Tells it that the effect has got other settings, with that output gain, and how much louder
  /// they make any part of the sound at most: than the settings before, and than those that the
  /// last block had. Where the first would be a blast until a lower gain has arrived, the sound
  /// fades in anew.
  void MeasureOutputAnew(double gain, double louder, double louderThanHeard);

  // ---- Parameters

  /// The adapters work on what a derived class holds, so its destructor clears them.
  YHostParameters parameters{*this};
  /// The one that hardly any project automates.
  virtual int32_t GetQuietParameter() const { return 0; }

  // ---- Editor

  /// The root control of an editor. Where windows are known, it is defined.
  class YEditor;

  /// Makes the editor. The sound knows no windows, so whoever puts the plug-in together says how;
  /// without it there is no editor.
  std::function<std::unique_ptr<YPluginEditor>()> makeEditor;
  /// Null until a host wants to see it. Closing the host's window only hides it. Changed under
  /// `editorLock`, on the user-interface thread.
  std::unique_ptr<YPluginEditor> editor;
  /// Makes the editor unless there is one. Returns whether there is one now.
  bool CreateEditor();
  /// Classes with something that the editor shows call it before that ends.
  void DestroyEditor();
  /// For a host that is about to make a window. Nothing without an editor.
  std::optional<YEditorSize> FindEditorSize();
  /// Shows the editor inside a host's window, given by its native number.
  bool ShowEditor(uint64_t hostWindow);
  void HideEditor();
  const std::atomic<bool>& IsEditorVisible() const { return editorVisible_; }

  int32_t editorMode = 0;  // control style of the parameter panel
  YEditorSize editorMinimumSize;
  /// Resizes the editor if the host has the room. Returns whether it had.
  bool ResizeEditor(const YEditorSize& size);
  /// Periodic work for an open editor, on its thread.
  virtual void ProcessUpdate() { unseenChanges_.Tick(); }

  // ---- Settings

  /// Stores or loads the whole state.
  virtual void Store(const YStoreContext& context);
  /// How often settings were loaded, be it a state or a preset. Changes under `setupLock`.
  std::atomic<uint32_t> settingsLoads = 0;
  /// The same for whole states alone, and under `settingsLock`.
  std::atomic<uint32_t> stateLoads = 0;
  void SetDefaultSettingsToCurrent();
  /// Whether setting them would replace others.
  bool HasOtherDefaultSettings();
  /// Returns whether there were any.
  bool LoadDefaultSettings();

  /// The presets that the plug-in brings along, read on first use.
  const std::vector<YXMLItem*>& GetPresetCollection();
  /// Takes those of a file in their place, if it can be read then.
  void LoadPresetCollection(const YString& path);

  // ---- To the host

  void GenerateMIDIEvent(int32_t offset, const uint8_t* message) override;

  // ---- Locks

  YMutex settingsLock;
  YMutex setupLock;
  YLock editorLock;
  YLock processingLock;

  /// Holds all four. They are taken in the pause behind a block, so that a short change of set-up
  /// is over before the next one. Whoever holds them may change the latency, and the host hears of
  /// it once the thread has let go of them: it may wait for another thread of its own meanwhile.
  class AllLocks {
   public:
    explicit AllLocks(YAudioPlugin& plugin)
        : setUp_(plugin),
          settings_(plugin.settingsLock),
          setup_(plugin.setupLock),
          editor_(plugin.editorLock),
          processing_(plugin.processingLock) {}

   private:
    /// What comes before and after it all, not where the locks are taken once more.
    struct SetUp {
      explicit SetUp(YAudioPlugin& owner);
      ~SetUp();
      YAudioPlugin& plugin;
    };
    SetUp setUp_;
    YLocker settings_;
    YLocker setup_;
    YLocker editor_;
    YLocker processing_;
  };

 protected:
  // ---- What a derived class fills in. All of it runs on the audio thread, with `setupLock` and
  // ---- `processingLock` held.

  /// First thing in a block, bypassed or not, before `processingLock` is taken: nothing is in use
  /// yet, so this may even set processing up anew.
  virtual void PrepareForProcessingOnce() {}
  /// Next, before the block's input is taken in: what has changed may change the latency.
  virtual void TakeChanges() {}
  /// Sets the two limits below, and `outputGain`.
  virtual void BeforeProcessing(const float* const* /*inputs*/, float* const* /*outputs*/,
                                int32_t /*frames*/, bool /*replacing*/) {}
  /// One part of a block at the effect's rate. Must write every output.
  virtual void Process(const float* const* /*inputs*/, float* const* /*outputs*/,
                       int32_t /*frames*/) {}
  virtual void AfterProcessing(const float* const* /*inputs*/, float* const* /*outputs*/,
                               int32_t /*frames*/, bool /*replacing*/) {}
  /// The channel that the channel mode led past the effect.
  virtual void ProcessUnprocessedChannel(float* /*output*/, int32_t /*frames*/) {}
  /// Up-sampled output stays within plus and minus this value; below 0 it is free.
  virtual double GetOutputLimit() { return -1; }

  /// Whatever filters and delays hold was heard before an interruption.
  virtual void ForgetSound();

  int32_t maximumSubBlock = std::numeric_limits<int32_t>::max();
  int32_t interpolationSubBlock = 256;  // while parameters glide

  /// For loudness matching: which part of its sound the effect puts out, where 0 is the whole, and
  /// the factor that the user has set for all of it, and where it has got to while it glides.
  int32_t heardPart = 0;
  double outputGain = 1;
  double playedGain = 1;

 private:
  struct Audio;  // channels, their buffers and delays, loudness
  struct HostBlock;

  /// An editor whose display has gone can't be shown again, but another can.
  void ReplaceLostEditor();
  int32_t GetHostChannelCount() const;
  int32_t GetUpsamplerDelay();
  void AwaitPause() const;
  void StartFromSilence();
  void NoteRestart(bool isDelayNew = false);
  int32_t GetOnset();

  void PassOn(const HostBlock& block);
  void TakeInputs(const HostBlock& block, bool bypassed, float** in);
  void FadeBypass(float** out, int32_t frames, bool bypassed);
  void HandOutBypassed(const HostBlock& block, float** in);
  void ProcessActive(const HostBlock& block, bool bypassed, float** in);
  void CoverRestart(float** out, int32_t frames);
  void ProcessUpsampled(float** in, float** out, int32_t frames, bool isPair);
  void ProcessBlockCore(float** in, float** out, int32_t frames, bool isPair);
  void ProcessSurround(float** in, float** out, int32_t frames);
  void ProcessParts(float** in, float** out, int32_t frames);

  // Written under `setupLock`; the host asks for the latency without it.
  YShared<double> sampleRate_ = 44100;
  YShared<int32_t> upsamplingFactor_ = 1;
  int32_t maximumBlockSize_ = 1024;
  // Read without a lock when a block is passed on during a change of set-up.
  std::atomic<int32_t> hostInputs_{-1};
  std::atomic<int32_t> hostOutputs_{-1};
  std::atomic<int32_t> reportedLatency_{0};
  std::atomic<bool> restartSmoothing_{false};
  // Who plays, when the last block ended, and how many are over.
  std::atomic<std::thread::id> audioThread_;
  std::atomic<std::chrono::steady_clock::time_point> lastBlock_{};
  std::atomic<uint32_t> blocks_{0};
  std::atomic<bool> wasInterrupted_{false};
  bool startsFromSilence_ = false;  // with the next block that finds the set-up free
  std::atomic<int32_t> setUps_{0};  // how many `AllLocks` there are
  std::atomic<bool> editorVisible_{false};
  YUnseenChanges unseenChanges_{*this};

  YString presetCollectionPath_;
  std::unique_ptr<YXMLItem> presetDocument_;
  std::vector<YXMLItem*> presetCollection_;
  std::unique_ptr<Audio> audio_;
};
