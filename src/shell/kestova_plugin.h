#pragma once

#include <array>
#include <cstdint>

#include "core/thread.h"
#include "io/xml/xml_item.h"
#include "plugin/effect_plugin.h"
#include "presets/preset_manager.h"
#include "values/number_value.h"

/// What every product of the makers puts around its effect: presets, eight settings slots "A" to
/// "H" for comparing, and the choice of up-sampling. The host interfaces create this object; its
/// state is what a project keeps.
class YKestovaAudioEffectPlugin : public YAudioEffectPluginToAudioPluginAdapter,
                                  public YPresetBase {
 public:
  static constexpr int32_t kSlots = 8;

  YKestovaAudioEffectPlugin();
  ~YKestovaAudioEffectPlugin() override;

  /// Leaves `GetEffect` null when there is no effect.
  void Initialize(const YString& product, const YString& vendor,
                  YCallbackRecord::Function effectInterface, const YEditorSize& minimumEditorSize);
  /// Gives a plain plug-in the same effect, for looking at settings that nobody hears.
  void InitializeTwin(YAudioEffectPluginToAudioPluginAdapter& twin) const;

  void Store(const YStoreContext& context) override;
  void UpdateLatency() override;

  /// The window for what is no parameter. Where windows are known, it is defined.
  class SettingsWindow;

  /// Where users find the makers; the editor's menu leaves out what is empty.
  YString webAddress;
  YString mailAddress;
  /// What their server multiplies the year with, to know the forms that come from here.
  int32_t contactMultiplier = 1;

  // ---- Presets

  YPresetManagerT<YKestovaAudioEffectPlugin> presetManager{*this};
  void StorePreset(YXMLItem& preset) override;
  bool LoadPreset(YXMLItem& preset) override;
  /// Loads one preset after the other, makes it as loud as what the host plays, and saves it. At
  /// its end, the settings from before come back. Null when there are no presets.
  std::unique_ptr<YMeasurement> ComputeOutputGainOfAllPresets();

  // ---- Settings slots

  /// What the user has chosen. `OnChangePreset` goes there: it keeps the present settings in their
  /// slot and plays what the other one holds.
  YShared<int32_t> requestedSlot = 0;
  void OnChangePreset();
  /// Goes back to the slot used before, so that repeating it compares the two.
  void OnABButton();
  /// MIDI chooses a slot, too, while the editor is open: that one switches.
  void ProcessProgramChange(int32_t offset, double time, uint8_t channel, uint8_t program) override;

  /// "A" for the first one.
  static YString GetSlotName(int32_t slot) {
    return YString::FromCharacter(static_cast<char16_t>(u'A' + slot));
  }
  int32_t GetCurrentSlot();
  /// The settings in a slot; those of the current one are what is playing.
  YXMLItem GetSlot(int32_t slot);
  /// The first one, from `first` on, whose settings nobody would miss: they are those that all
  /// begin with, or another slot has the same. `kSlots` when there is none.
  int32_t FindSpareSlot(int32_t first);
  /// Goes on playing the same, but in another slot, which loses its own settings. `left` is what
  /// the current slot keeps.
  void ContinueInSlot(int32_t slot, const YXMLItem& left);
  /// The next step after that: goes on playing the same in the slot from before, and the other one
  /// has its own settings again.
  void ContinueInPreviousSlot();
  /// The window that mixes the first four. Where windows are known, it is defined.
  class ABCDEditor;

  // ---- Processing

  /// The wished factor, as the user sees it.
  YValueNumber<int32_t> upsampling{1, 1, 16};
  /// Puts it into effect.
  void UpdateUpsamplingFactor();
  /// Follows a change of `loudnessMatching`.
  void OnAGCChange();

 protected:
  bool LoadPresetByOffset(int32_t offset) override;
  void LoadPresetElsewhere(int32_t offset) override { presetLoader_.Request(offset); }
  void PrepareForProcessingOnce() override;
  int32_t RandomizeFromPresets() override;
  void StoreCurrentPresetIndex(const YStoreContext& context) override;

 private:
  class PresetGainMeasurement;
  void StoreSlots(const YStoreContext& context);
  void LeaveSlot(int32_t next, const YXMLItem& settings);

  /// Steps through the presets while the audio thread goes on. Hosts don't expect to be told
  /// anything by this thread, so the next block does it.
  class PresetLoader final : public YThread {
   public:
    explicit PresetLoader(YKestovaAudioEffectPlugin& plugin) : plugin_(plugin) {}
    ~PresetLoader() override { Stop(); }

    void Request(int32_t offset);
    /// A state is being loaded, which no step from before may replace.
    void Forget() { offset_ = 0; }
    bool IsCurrentThread() const { return id_ == std::this_thread::get_id(); }
    /// Ends a step of this thread from before a state was loaded.
    void ThrowIfOutdated() const;

   private:
    struct Outdated {};
    uint32_t Thread() override;

    YKestovaAudioEffectPlugin& plugin_;
    std::atomic<std::thread::id> id_;
    std::atomic<int32_t> offset_ = 0;
    uint32_t stateLoads_ = 0;
  };

  YCallbackRecord::Function effectInterface_ = nullptr;

  // All of it is used under the settings lock. The current slot's element is out of date, since its
  // settings are the plug-in's own.
  std::array<YXMLItem, kSlots> slots_;
  YXMLItem firstSettings_;  // that all of them begin with
  int32_t currentSlot_ = 0;
  int32_t previousSlot_ = -1;
  int32_t slotBefore_ = -1;  // that one

  std::atomic<bool> hostOutdated_ = false;  // about what `presetLoader_` has loaded
  PresetLoader presetLoader_{*this};        // ends before everything that it uses
};
