// The plug-in's side of VST 2.4. A plug-in derives from AudioEffectX and overrides what it answers
// itself; these classes keep the effect record, turn the host's opcodes into calls and give the
// default answers. VSTPluginMain hands getAeffect() to the host, which owns the object from then
// on.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>

#include "platform/host_loop.h"
#include "platform/vst/vst2_records.h"

namespace Vst2 {

/// The window of a plug-in as a VST 2.4 host drives it, all on the host's user-interface thread.
class AEffEditor {
 public:
  virtual ~AEffEditor() = default;

  /// Points `*rect` to the editor's size; the record must stay valid after the call.
  virtual bool getRect(ERect** rect) = 0;
  /// Shows the editor inside the host's window: on Linux an X11 window id.
  virtual bool open(void* parentWindow) = 0;
  virtual void close() = 0;
  /// A time slice, every few dozen milliseconds while the editor is open.
  virtual void idle() {}
  virtual bool onKeyDown(const VstKeyCode&) { return false; }
  virtual bool onKeyUp(const VstKeyCode&) { return false; }
  virtual bool setKnobMode(std::int32_t) { return false; }
};

/// The effect record and the operations that every version of the interface knows.
///
/// The parameter operations are only reached with an index below the parameter count, and no
/// operation is reached with a null pointer in place of something to read or fill. Exceptions must
/// not leave an operation, since the host called it.
class AudioEffect {
 public:
  /// Without a host callback the object is complete, but has nobody to talk to.
  AudioEffect(audioMasterCallback host, std::int32_t programs, std::int32_t parameters);
  virtual ~AudioEffect();
  AudioEffect(const AudioEffect&) = delete;
  AudioEffect& operator=(const AudioEffect&) = delete;

  AEffect* getAeffect() { return &effect_; }

  virtual void open() {}
  virtual void close() {}
  virtual void suspend() {}
  virtual void resume() {}
  virtual void setSampleRate(float rate) { sampleRate_ = rate; }
  virtual void setBlockSize(std::int32_t frames) { blockSize_ = frames; }

  virtual void processReplacing(float** inputs, float** outputs, std::int32_t frames) = 0;

  virtual void setParameter(std::int32_t index, float value) = 0;
  virtual float getParameter(std::int32_t index) = 0;
  /// Each text has the room that TextSize names.
  virtual void getParameterLabel(std::int32_t index, char* text) = 0;
  virtual void getParameterDisplay(std::int32_t index, char* text) = 0;
  virtual void getParameterName(std::int32_t index, char* text) = 0;

  virtual void setProgram(std::int32_t program) { program_ = program; }

  /// Points `*data` to the state, which stays valid until the next call, and returns its size.
  virtual std::int32_t getChunk(void** data, bool isProgram);
  virtual std::int32_t setChunk(void* data, std::int32_t size, bool isProgram);

  /// Calls setParameter() and then has the host record the value.
  void setParameterAutomated(std::int32_t index, float value);

 protected:
  virtual std::int64_t dispatcher(std::int32_t opcode, std::int32_t index, std::int64_t value,
                                  void* pointer, float option);

  /// Gives the plug-in a window, or takes it away with null.
  void setEditor(std::unique_ptr<AEffEditor> editor);

  void setUniqueID(std::int32_t id) { effect_.uniqueID = id; }
  void setNumInputs(std::int32_t channels) { effect_.numInputs = channels; }
  void setNumOutputs(std::int32_t channels) { effect_.numOutputs = channels; }
  /// On any thread, the audio thread included.
  void setInitialDelay(std::int32_t frames) { std::atomic_ref(effect_.initialDelay) = frames; }
  /// Sets or clears bits of EffectFlag.
  void setFlag(std::int32_t flag, bool on);
  bool hasFlag(std::int32_t flag) const { return effect_.flags & flag; }

  float getSampleRate() const { return sampleRate_; }
  std::int32_t getBlockSize() const { return blockSize_; }

  bool hasHost() const { return host_ != nullptr; }
  /// Calls the host back; 0 when there is none.
  std::int64_t callHost(std::int32_t opcode, std::int32_t index = 0, std::int64_t value = 0,
                        void* pointer = nullptr, float option = 0);
  /// The interface version that the host speaks, such as 2400; at least 1.
  std::int32_t getMasterVersion();

 private:
  bool hasParameter(std::int32_t index) const { return index >= 0 && index < effect_.numParams; }
  static AudioEffect& of(AEffect* effect) { return *static_cast<AudioEffect*>(effect->object); }

  /// A window of the plug-in may run the host's loop inside a call, and the host may close the
  /// plug-in from there: the outermost call deletes it.
  class Call {
   public:
    explicit Call(AudioEffect& effect) : effect_(effect) { ++effect.calls_; }
    ~Call() {
      if (--effect_.calls_ == 0 && effect_.isClosed_) delete &effect_;
    }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

   private:
    AudioEffect& effect_;
  };

  bool openEditor(void* parentWindow);
  void closeEditor();
  void onIdleTimer();

  AEffect effect_{};
  std::atomic<std::int32_t> calls_ = 0;
  std::atomic<bool> isClosed_ = false;
  /// Some hosts never give the editor its time slices. Theirs come from here, once the host has had
  /// its chance; after its first one it stays in charge.
  std::optional<HostTimer> idleTimer_;
  std::int32_t idleTicks_ = 0;
  bool hostGivesTime_ = false;
  audioMasterCallback host_;
  std::unique_ptr<AEffEditor> editor_;
  float sampleRate_ = 44100;
  std::int32_t blockSize_ = 1024;
  std::int32_t program_ = 0;
};

/// What the later versions added: names, channels, events, abilities, and requests to the host.
class AudioEffectX : public AudioEffect {
 public:
  using AudioEffect::AudioEffect;

  virtual std::int32_t processEvents(VstEvents*) { return 0; }

  /// Each text has the room that TextSize names. The answers say whether it was filled.
  virtual bool getEffectName(char*) { return false; }
  virtual bool getVendorString(char*) { return false; }
  virtual bool getProductString(char*) { return false; }
  virtual std::int32_t getVendorVersion() { return 0; }
  /// 1 yes, -1 no, 0 don't know.
  virtual std::int32_t canDo(const char*) { return 0; }

  virtual bool getInputProperties(std::int32_t, VstPinProperties*) { return false; }
  virtual bool getOutputProperties(std::int32_t, VstPinProperties*) { return false; }
  /// Either arrangement may be null.
  virtual bool setSpeakerArrangement(VstSpeakerArrangement*, VstSpeakerArrangement*) {
    return false;
  }
  /// Sets both results, to null when there is nothing to tell.
  virtual bool getSpeakerArrangement(VstSpeakerArrangement** input, VstSpeakerArrangement** output);

 protected:
  std::int64_t dispatcher(std::int32_t opcode, std::int32_t index, std::int64_t value,
                          void* pointer, float option) override;

  /// The transport, or null. `filter` holds the TimeFlag bits of what the plug-in wants to know.
  VstTimeInfo* getTimeInfo(std::int32_t filter);
  /// What the host is doing, as far as ProcessLevel names it; 0 when it doesn't say.
  std::int32_t getCurrentProcessLevel();
  /// Tells the host that the plug-in wants MIDI.
  void wantEvents();
  /// The host copies what it keeps.
  void sendVstEventsToHost(VstEvents* events);
  /// Tells the host to read channels and delay in the effect record again.
  void ioChanged();
  /// Tells the host that something else has changed than parameters.
  void updateDisplay();
  /// The user takes hold of a parameter, and lets it go.
  void beginEdit(std::int32_t index);
  void endEdit(std::int32_t index);
  /// Asks the host to resize the editor's window.
  bool sizeWindow(std::int32_t width, std::int32_t height);
};

}  // namespace Vst2
