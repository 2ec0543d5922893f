#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "core/command_call.h"
#include "core/lock.h"
#include "core/object.h"
#include "plugin/effect_info.h"
#include "plugin/processing/time_info.h"

class YControl;
class YPluginParameters;
class YXMLItem;
struct YStoreContext;

/// Where an effect builds the controls of its own editor.
struct YPluginEditorRecord {
  YControl* userArea = nullptr;
  YControl* sideArea = nullptr;  // null when the panel's layout has none
  /// The controls of the parameters, for buttons in the captions of groups.
  YPluginParameters* panel = nullptr;
};

/// The operations of an effect by number, as separately built modules call them.
enum class YEffectCommand : int64_t {
  SetHost = 0,
  Release = 1,  // deletes the effect
  GetInformation = 2,
  Connected = 3,
  ParameterChanged = 4,
  CreateEditor = 5,
  DestroyEditor = 6,
  GetEffect = 7,  // the effect's interface function answers it: the object itself
  Store = 11,
  Load = 12,
  RandomizeParameters = 15,

  // Of effects that process audio
  SetupProcessing = 100,
  ProcessBlock = 101,
  GetLatency = 103,
  GetTailSize = 105,
  ProcessUpdate = 106,
  InitProcessingGUI = 107,

  // Effects take these, and none does anything for them.
  Hook13 = 13,
  Hook102 = 102,
  Hook104 = 104,
};

/// Base of every effect. An effect knows nothing of hosts: it describes its parameters in `info`,
/// and the plug-in around it calls the operations below. `Command` is the same in numbers, for the
/// border of the module.
class YPlugin : public YObject {
 public:
  /// What an effect asks of its host side.
  enum Request : int64_t {
    kProcessingChanged = 1,
    kAllParametersChanged = 2,
    kParameterChanged = 3,
    kRemoveDynamicParameters = 4,
    kDynamicParametersChanged = 5,
    kConnectEditors = 6,
    kBlockSizeChanged = 7,
  };

  YPlugin();
  ~YPlugin() override;
  YPlugin(const YPlugin&) = delete;
  YPlugin& operator=(const YPlugin&) = delete;

  /// Answers -1 to numbers that it doesn't know.
  virtual int64_t Command(YEffectCommand command, YEventArguments& arguments);

  virtual YPlugin* SetHost(void* host, YCallbackRecord::Function request);
  virtual void OnConnected() {}

  /// Latches the value of each float, for effects that smooth what they use themselves.
  virtual void ApplyParameterValues();
  /// With the place in `info.parameters`, or -1 for a value within one of the special objects.
  virtual void ParameterChanged(int32_t /*index*/) {}
  /// Derives filters, gains and delays from the parameters. Runs on the audio thread too.
  virtual void UpdateProcessing() {}

  /// Makes the effect's own controls in an editor. The sound knows no windows, so whoever puts the
  /// product together says how. What it returns lives until the controls go.
  std::function<std::unique_ptr<YObject>(YPluginEditorRecord&)> makeEditor;
  virtual void CreateEditor(YPluginEditorRecord& editor) {
    if (makeEditor) ownEditor_ = makeEditor(editor);
  }
  virtual void DestroyEditor(YPluginEditorRecord& /*editor*/) { ownEditor_.reset(); }

  /// Write and read one attribute per parameter, then call `OnStoreLoad`. Both answer false.
  virtual bool Store(YXMLItem& node);
  virtual bool Load(YXMLItem& node);
  /// For what the effect keeps beside its parameters. Loading holds `lock`.
  virtual void OnStoreLoad(const YStoreContext& /*context*/) {}
  /// The same for the group that starts at a parameter, in a form that another group of the same
  /// parameters can load.
  virtual void StoreGroup(int32_t index, YXMLItem& node);
  virtual void LoadGroup(int32_t index, YXMLItem& node);
  /// Writes the attribute of one parameter as if its value stood at `position`, from 0 to 1.
  static void StoreParameterAt(double position, const YParameterDescription& parameter,
                               YXMLItem& node);
  virtual void AfterLoad() {}

  /// `amount` 1 draws new values, less moves each by at most that part of its range.
  virtual int32_t RandomizeParameters(double amount);
  virtual void RandomizeSpecialObjects();
  virtual void RandomizeAttachedObjects();
  void RandomizeParameter(YParameterDescription& parameter, double amount, bool force = false);

  /// Answers -1 while no host is connected.
  int64_t SendRequest(Request request, int32_t argument = 0);

  /// Guards the effect's state against the audio thread. The plug-in points it at its processing
  /// lock, which it holds during every block.
  YSynchronizer* lock = &ownLock_;
  YPluginInfo info;

 private:
  YCallbackRecord host_;
  YLock ownLock_;
  std::unique_ptr<YObject> ownEditor_;
};

/// Base of every effect that processes audio.
class YAudioEffectPlugin : public YPlugin {
 public:
  /// What the plug-in knows about the block that it hands over.
  struct ProcessingContext : YTimeInfo {
    bool wantsTime = false;                     // the time is kept up to date
    int32_t maximumBlockSize = 1;               // the effect's own limit
    YShared<int32_t> maximumLFOBlockSize = 32;  // while parameters glide
  };

  int64_t Command(YEffectCommand command, YEventArguments& arguments) override;

  /// Prepares for a rate and a number of channels, and sizes every buffer for blocks of up to
  /// `largestBlock` frames: `ProcessBlock` must not allocate. `UpdateProcessing` follows. This
  /// comes with every preset, too: where rate and channels stay, the sound in filters and delays
  /// goes on.
  virtual int32_t SetupProcessing(int32_t channels, double sampleRate, int32_t largestBlock) = 0;
  /// The flow of sound was interrupted: nothing from before may sound on. Runs on the audio thread
  /// too.
  virtual void ForgetSound() {}
  virtual void InitProcessingGUI() {}
  virtual void ProcessBlock(const ProcessingContext& context, const float* const* inputs,
                            float* const* outputs, int32_t frames) = 0;
  /// Periodic work for an open editor, on its thread.
  virtual void ProcessUpdate() {}
  /// Both in samples at the effect's rate.
  virtual int32_t GetLatency() { return 0; }
  virtual int32_t GetTailSize() { return 0; }
  /// The longest delay within the sound, in seconds. What starts from silence is complete only so
  /// much later than the latency says, and what was heard before goes on for as long.
  virtual double GetLongestDelay() { return 0; }
  /// The factors by which the settings turn parts of the sound up or down, the same parts each
  /// time; 0 for one that is muted. The output gain doesn't count.
  virtual std::vector<double> GetLevels() const { return {}; }
  /// All that can be heard of the settings, the same numbers each time: the positions of the
  /// parameters, to which an effect adds what it keeps beside them.
  virtual std::vector<double> GetValues() const;
};
