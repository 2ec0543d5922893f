#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "core/event.h"
#include "io/xml/xml_item.h"
#include "plugin/audio_plugin.h"
#include "plugin/effect_link.h"
#include "plugin/midi/midi_assignments.h"

/// Listens while the host goes on playing. Whoever starts it calls `Step` every tenth of a second
/// until the answer is false; ending it before that cancels it.
class YMeasurement {
 public:
  virtual ~YMeasurement() = default;

  /// Throws when there was no sound to measure.
  virtual bool Step() = 0;
  virtual int32_t GetStepCount() const = 0;
  /// Whether cancelling it now leaves nothing half done.
  virtual bool MayStop() const { return true; }
};

/// Turns an effect, which knows nothing of hosts, into a plug-in: it creates the effect, shows its
/// parameters, lets MIDI drive them, hands it the host's blocks and keeps the whole state. The
/// product's own plug-in derives from it and adds presets and settings slots.
///
/// Construct, then `Initialize`; from then on it is a `YAudioPlugin` as any other.
class YAudioEffectPluginToAudioPluginAdapter : public YAudioPlugin,
                                               public YEventTarget,
                                               private YPluginRequestHandler {
 public:
  YAudioEffectPluginToAudioPluginAdapter();
  ~YAudioEffectPluginToAudioPluginAdapter() override;

  /// Creates the effect and everything around it, and loads the user's default settings. Throws
  /// "Error creating plugin." when there is no effect; `GetEffect` stays null then.
  void Initialize(const YString& product, const YString& vendor,
                  YCallbackRecord::Function effectInterface, const YEditorSize& minimumEditorSize);
  YAudioEffectPlugin* GetEffect() const { return effect_; }

  void InitProcessing() override;

  // ---- Settings

  /// The whole state, as hosts keep it.
  void Store(const YStoreContext& context) override;
  /// The part of it that presets and settings slots hold: the effect's state and the MIDI
  /// assignments. Loading sets processing up anew, and only changes the assignments that are on in
  /// the settings.
  void StoreSettings(const YStoreContext& context) { StoreSettings(context, true); }
  /// Brings back what was stored, to the letter: other assignments are gone.
  void RestoreSettings(YXMLItem& settings);

  /// Notices when the host or the user loads other settings.
  class SettingsWatch {
   public:
    explicit SettingsWatch(const YAudioPlugin& plugin)
        : watched_(plugin), loads_(plugin.settingsLoads.load()) {}
    /// To be told before the watcher itself loads some.
    void ExpectLoad() { ++loads_; }
    bool IsOutdated() const { return watched_.settingsLoads > loads_; }

   private:
    const YAudioPlugin& watched_;
    std::atomic<uint32_t> loads_;
  };

  /// Plays something that isn't the user's choice: presets that are being measured, or a mix that
  /// may still be cancelled. Until it ends, or other settings are loaded, a project that the host
  /// saves holds what the user had before.
  class Interlude : public SettingsWatch {
   public:
    explicit Interlude(YAudioEffectPluginToAudioPluginAdapter& plugin);
    ~Interlude() { End(); }

    const YXMLItem& GetSettings() const { return settings_; }
    void BringBack();
    /// What plays now is the user's choice.
    void End();

   private:
    YAudioEffectPluginToAudioPluginAdapter& plugin_;
    YXMLItem settings_;  // from before
  };

  /// Draws every parameter anew for 1; less moves each by at most that part of its range.
  void GenerateRandomSettings(double amount);
  /// Breeds settings from presets. Returns how many there were; with 0, nothing has changed.
  int32_t GenerateRandomSettingsSmart();

  /// Compares output and input for four seconds and moves the effect's output gain until they are
  /// equally loud. Null when loudness matching knew the gain already. Throws when there is nothing
  /// to measure.
  std::unique_ptr<YMeasurement> ComputeOptimalOutputGain();
  /// Takes the nearest one within the range. Returns false when the effect has no output gain.
  bool SetOutputGain(double factor);
  /// Writes that parameter alone into settings of the effect.
  void StoreOutputGain(YXMLItem& settings) const;

  /// How many samples a gliding parameter keeps a value at most.
  int32_t GetMaximumLFOBlockSize() const { return context_.maximumLFOBlockSize; }
  void SetMaximumLFOBlockSize(int32_t samples) { context_.maximumLFOBlockSize = samples; }

  // ---- MIDI

  YMIDIAssignments midi{*this};
  /// The window for them. Where windows are known, it is defined.
  class ControllerEditor;
  /// What MIDI has sent last, for an editor that learns it. Raised on its thread.
  struct Received {
    int32_t channel;  // from 1
    int32_t number;   // of the note or controller
  };
  YEvent<YOnItemParams<Received>> OnControllerReceived;
  YEvent<YOnItemParams<Received>> OnNoteReceived;

  void ProcessNote(const YMIDINote& note) override;
  void ProcessAftertouch(int32_t offset, double time, uint8_t channel, uint8_t note,
                         double value) override;
  void ProcessPitchBend(int32_t offset, double time, uint8_t channel, double value) override;
  bool ProcessMIDIController(int32_t offset, double time, uint8_t channel, uint8_t controller,
                             double value) override;

  // ---- What the host asks

  int32_t GetEffectInputCount() const override;
  int32_t GetEffectOutputCount() const override;
  int32_t GetInputChannelCount() const override;
  int32_t GetOutputChannelCount() const override;
  int32_t GetInputGroupCount() const override;
  int32_t GetEffectLatency() override;
  double GetLongestDelay() override;
  int32_t GetEffectTail() override;
  int32_t GetQuietParameter() const override;
  void ProcessUpdate() override;

 protected:
  /// Has the loudness of input and output compared for a scope, whatever the user has chosen. That
  /// begins with the next `InitProcessing`.
  class LoudnessMeasurement {
   public:
    explicit LoudnessMeasurement(YAudioPlugin& plugin, double windowSeconds);
    ~LoudnessMeasurement();
    LoudnessMeasurement(const LoudnessMeasurement&) = delete;
    LoudnessMeasurement& operator=(const LoudnessMeasurement&) = delete;

    /// The gain isn't meant for settings that come in between.
    static void ThrowIfOutdated(const SettingsWatch& settings);

   private:
    YAudioPlugin& plugin_;
    const double usualWindow_;
  };
  void ThrowIfBypassed() const;
  /// Sets the output gain to what was measured. Throws when that is nothing.
  void ApplyMeasuredGain();
  class OutputGainMeasurement;

  /// What storing or loading settings holds: nothing changes while they are stored, and the audio
  /// thread goes on.
  class SettingsLocks {
   public:
    SettingsLocks(YAudioPlugin& plugin, const YStoreContext& context);

   private:
    std::optional<YLocker> storing_;
    std::optional<AllLocks> loading_;
  };

  /// Stores the user's choice, whatever is playing.
  void StoreChosenSettings(YXMLItem& settings);

  // ---- Presets, which the product's plug-in keeps. The operations do what the preset manager's of
  // ---- the same name do.

  /// Loads the next preset for 1, the previous one for -1. Called on the audio thread of an offline
  /// render, otherwise on the user-interface thread while an editor is open.
  virtual bool LoadPresetByOffset(int32_t /*offset*/) { return false; }
  /// The same while the host plays and nobody sees an editor. Called on the audio thread, which
  /// can't wait for a file: another thread has to load it.
  virtual void LoadPresetElsewhere(int32_t /*offset*/) {}
  virtual int32_t RandomizeFromPresets() { return 0; }
  /// Part of `StoreSettings`.
  virtual void StoreCurrentPresetIndex(const YStoreContext& /*context*/) {}

  void PrepareForProcessingOnce() override;
  void TakeChanges() override;
  void ForgetSound() override;
  void BeforeProcessing(const float* const* inputs, float* const* outputs, int32_t frames,
                        bool replacing) override;
  void Process(const float* const* inputs, float* const* outputs, int32_t frames) override;

 private:
  /// The last event of a kind on its way to the editor's thread.
  struct Mailbox {
    void Put(int32_t channel, int32_t number) { content = channel << 8 | number; }
    void Deliver(YEvent<YOnItemParams<Received>>& event);
    std::atomic<int32_t> content = 0;
  };

  void OnRequest(YPlugin::Request request, int32_t argument) override;
  /// For callers that hold `AllLocks`.
  void InitProcessing_LockedPart();
  void UpdateMaxBufferSize();
  /// Null when the effect has none.
  YParameterDescription* FindOutputGain() const;
  double GetOutputGain() const;  // a factor
  void StoreChannelMode(const YStoreContext& context);
  void StoreSettings(const YStoreContext& context, bool keepsOtherAssignments);
  /// Tells loudness matching of other settings, for callers that hold `AllLocks`.
  void MeasureSettingsAnew(const std::vector<double>& levelsBefore);
  /// For the next block, or for the editor's thread while there is one and the host plays.
  void RequestPresetSwitch(int32_t step) { pendingPresetStep_ += step; }

  YPluginSharedState sharedState_;
  YAudioEffectPlugin::ProcessingContext context_;
  std::atomic<int32_t> pendingPresetStep_ = 0;
  // For the next `ProcessUpdate`.
  std::atomic<bool> processingInitialized_ = false;
  std::atomic<bool> editorOutdated_ = false;
  Mailbox receivedController_, receivedNote_;
  std::vector<double> heardLevels_;           // before settings that no block has played yet
  std::vector<const Interlude*> interludes_;  // used under the settings lock
  YAudioEffectPluginHost effectHost_{*this};
  YAudioEffectPlugin* effect_ = nullptr;
};
