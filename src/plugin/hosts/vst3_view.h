#pragma once

#include <atomic>

#include "plugin/hosts/vst3_adapter.h"

/// The editor as a VST 3 host drives it. The host keeps the view as long as it likes, even longer
/// than the plug-in; both forget each other when either ends.
class YAudioPluginVST3Adapter::YEditor final : public Vst3::IPlugView {
 public:
  explicit YEditor(YAudioPluginVST3Adapter& owner) : owner_(&owner) {}

  /// The plug-in is gone.
  void Disconnect();
  /// Asks the host for another size. Returns whether it agreed.
  bool Resize(const YEditorSize& size);
  /// Whether only our own calls keep the editor alive.
  bool LacksRunLoop() const { return attached_ && !runLoop_; }
  void ProcessMessages();
  void OnTimer();

  Vst3::tresult queryInterface(const char* id, void** object) override;
  uint32_t addRef() override { return ++references_; }
  uint32_t release() override;

  Vst3::tresult isPlatformTypeSupported(const char* type) override;
  Vst3::tresult attached(void* parent, const char* type) override;
  Vst3::tresult removed() override;
  Vst3::tresult onWheel(float) override { return Vst3::kResultFalse; }
  Vst3::tresult onKeyDown(char16_t key, int16_t keyCode, int16_t) override {
    return OnKey(true, key, keyCode);
  }
  Vst3::tresult onKeyUp(char16_t key, int16_t keyCode, int16_t) override {
    return OnKey(false, key, keyCode);
  }
  Vst3::tresult getSize(Vst3::ViewRect* size) override;
  Vst3::tresult onSize(Vst3::ViewRect* newSize) override;
  Vst3::tresult onFocus(Vst3::TBool) override { return Vst3::kResultFalse; }
  Vst3::tresult setFrame(Vst3::IPlugFrame* frame) override;
  Vst3::tresult canResize() override { return Vst3::kResultOk; }
  Vst3::tresult checkSizeConstraint(Vst3::ViewRect* rect) override;

 private:
  /// What the host's loop calls. It counts its references with the view.
  template <class Interface>
  struct Listener : Interface {
    explicit Listener(YEditor& listening) : view(listening) {}
    Vst3::tresult queryInterface(const char* id, void** object) override {
      if (!id || !object) return Vst3::kInvalidArgument;
      const bool known = Interface::iid == id || Vst3::FUnknown::iid == id;
      *object = known ? static_cast<Interface*>(this) : nullptr;
      if (known) addRef();
      return known ? Vst3::kResultOk : Vst3::kNoInterface;
    }
    uint32_t addRef() override { return view.addRef(); }
    uint32_t release() override { return view.release(); }
    YEditor& view;
  };
  struct EventHandler : Listener<Vst3::IEventHandler> {
    using Listener::Listener;
    void onFDIsSet(int) override { view.ProcessMessages(); }
  };
  struct TimerHandler : Listener<Vst3::ITimerHandler> {
    using Listener::Listener;
    void onTimer() override { view.OnTimer(); }
  };

  ~YEditor();
  YPluginEditor* GetEditor() const;
  Vst3::tresult OnKey(bool down, char16_t key, int16_t keyCode);
  void JoinRunLoop();
  void LeaveRunLoop();

  std::atomic<uint32_t> references_ = 1;
  YAudioPluginVST3Adapter* owner_;
  Vst3::Ref<Vst3::IPlugFrame> frame_;
  Vst3::Ref<Vst3::IRunLoop> runLoop_;
  EventHandler eventHandler_{*this};
  TimerHandler timerHandler_{*this};
  bool attached_ = false;
  bool resizing_ = false;
  bool hostGivesSize_ = false;
};
