// The plug-in's side of VST 3. A plug-in's one object derives from AudioEffect (buses and sound)
// and EditControllerEx1 (parameters); CPluginFactory describes it to hosts and creates it.
#pragma once

#include <atomic>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/vst/vst3_interfaces.h"

namespace Vst3 {

/// What GetPluginFactory hands out, with one more reference each time. The object counts its
/// references but never deletes itself: the module keeps it as a static object, since hosts ask for
/// it again after the last release.
class CPluginFactory final : public IPluginFactory3 {
 public:
  struct Class {
    PClassInfo2 info;
    /// Makes an instance whose one reference belongs to the caller, or null.
    FUnknown* (*create)();
  };

  CPluginFactory(const PFactoryInfo& info, std::vector<Class> classes)
      : info_(info), classes_(std::move(classes)) {}

  tresult queryInterface(const char* id, void** object) override;
  std::uint32_t addRef() override { return ++references_; }
  std::uint32_t release() override { return --references_; }
  tresult getFactoryInfo(PFactoryInfo* info) override;
  std::int32_t countClasses() override { return static_cast<std::int32_t>(classes_.size()); }
  tresult getClassInfo(std::int32_t index, PClassInfo* info) override;
  tresult createInstance(const char* classId, const char* interfaceId, void** object) override;
  tresult getClassInfo2(std::int32_t index, PClassInfo2* info) override;
  tresult getClassInfoUnicode(std::int32_t index, PClassInfoW* info) override;
  tresult setHostContext(FUnknown*) override { return kNotImplemented; }

 private:
  const Class* classAt(std::int32_t index) const;

  std::atomic<std::uint32_t> references_ = 0;
  PFactoryInfo info_;
  std::vector<Class> classes_;
};

/// Component and processor: the reference count of the whole object, its buses and its set-up.
class AudioEffect : public IComponent, public IAudioProcessor, public IConnectionPoint {
 public:
  AudioEffect(const AudioEffect&) = delete;
  AudioEffect& operator=(const AudioEffect&) = delete;

  /// Finds the interfaces of this class. A class with more interfaces looks for its own first.
  tresult queryInterface(const char* id, void** object) override;
  /// A class with further bases must override both and call these, so that every interface of the
  /// object shares the one count. The last release deletes the object.
  std::uint32_t addRef() override { return ++references_; }
  std::uint32_t release() override;

  /// Keeps the host's context. Answers kResultFalse, and does nothing, when the object is already
  /// initialized: hosts do it once for each half.
  tresult initialize(FUnknown* context) override;
  /// Drops the context and all buses.
  tresult terminate() override;

  /// kResultFalse: the controller is this same object.
  tresult getControllerClassId(char*) override { return kResultFalse; }
  tresult setIoMode(std::int32_t) override { return kNotImplemented; }
  tresult getRoutingInfo(RoutingInfo*, RoutingInfo*) override { return kNotImplemented; }
  std::int32_t getBusCount(MediaType type, BusDirection direction) override;
  tresult getBusInfo(MediaType type, BusDirection direction, std::int32_t index,
                     BusInfo* info) override;
  tresult activateBus(MediaType type, BusDirection direction, std::int32_t index,
                      TBool state) override;

  tresult getBusArrangement(BusDirection direction, std::int32_t index,
                            SpeakerArrangement* arrangement) override;
  tresult canProcessSampleSize(std::int32_t sampleSize) override;
  /// Keeps the set-up, or refuses samples of 64 bits.
  tresult setupProcessing(ProcessSetup* setup) override;
  tresult setProcessing(TBool) override { return kNotImplemented; }

  /// The two halves are one object and send each other no messages, so there is no peer to keep.
  tresult connect(IConnectionPoint* other) override { return other ? kResultOk : kInvalidArgument; }
  tresult disconnect(IConnectionPoint* other) override { return connect(other); }
  tresult notify(IMessage*) override { return kResultFalse; }

 protected:
  AudioEffect() = default;
  virtual ~AudioEffect() = default;

  void addAudioInput(std::u16string_view name, SpeakerArrangement arrangement, BusType type = kMain,
                     std::uint32_t flags = kDefaultActive);
  void addAudioOutput(std::u16string_view name, SpeakerArrangement arrangement,
                      BusType type = kMain, std::uint32_t flags = kDefaultActive);
  void addEventInput(std::u16string_view name);
  void addEventOutput(std::u16string_view name);
  void removeAudioBusses();

  const ProcessSetup& processSetup() const { return setup_; }

 private:
  struct Bus {
    BusInfo info;
    SpeakerArrangement arrangement;
  };

  void addBus(MediaType media, BusDirection direction, std::u16string_view name, int channels,
              SpeakerArrangement arrangement, BusType type, std::uint32_t flags);
  const Bus* busAt(MediaType type, BusDirection direction, std::int32_t index) const;

  std::atomic<std::uint32_t> references_ = 1;
  bool initialized_ = false;
  Ref<FUnknown> context_;
  std::vector<Bus> buses_;
  ProcessSetup setup_{kRealtime, kSample32, 1024, 44100};
};

/// Controller: the list of parameters that the host sees, and the host's handler for changes. The
/// list holds what the host told it last; the plug-in's own values are another matter.
class EditControllerEx1 : public IEditController {
 public:
  tresult setComponentState(IBStream*) override { return kNotImplemented; }
  std::int32_t getParameterCount() override { return static_cast<std::int32_t>(list_.size()); }
  tresult getParameterInfo(std::int32_t index, ParameterInfo* info) override;
  /// A parameter with n steps has the plain values 0 to n; one without has its normalized values.
  ParamValue normalizedParamToPlain(ParamID id, ParamValue normalized) override;
  ParamValue plainParamToNormalized(ParamID id, ParamValue plain) override;
  ParamValue getParamNormalized(ParamID id) override;
  /// Changes the list alone.
  tresult setParamNormalized(ParamID id, ParamValue normalized) override;
  /// Takes a reference to the new handler and drops the old one. Whoever terminates the controller
  /// passes null.
  tresult setComponentHandler(IComponentHandler* handler) override;
  IPlugView* createView(const char*) override { return nullptr; }

 protected:
  EditControllerEx1() = default;
  ~EditControllerEx1() = default;

  void addParameter(std::u16string_view title, std::int32_t stepCount, ParamValue defaultNormalized,
                    std::int32_t flags, ParamID id);
  /// Null until the host gave one.
  IComponentHandler* componentHandler() const { return handler_.get(); }

 private:
  /// The host's record of it is many times as large, mostly with unused texts.
  struct Parameter {
    ParamID id;
    std::int32_t stepCount;
    ParamValue defaultNormalized;
    std::int32_t flags;
    ParamValue normalized;
    std::u16string title;
  };

  Parameter* find(ParamID id);

  std::vector<Parameter> list_;
  std::unordered_map<ParamID, std::size_t> places_;
  Ref<IComponentHandler> handler_;
};

}  // namespace Vst3
