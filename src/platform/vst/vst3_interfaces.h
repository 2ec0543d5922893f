// The interfaces through which a VST 3 plug-in and its host call each other. Plain declarations;
// the host program uses them as well. The names follow the interface.
//
// An interface is a class without data and without a virtual destructor: its first word points to
// the table of its operations, in the order in which they are declared. Whoever is handed an
// interface by queryInterface() or a create operation owns one reference to it.
#pragma once

#include <cstdint>
#include <cstring>

#include "platform/vst/vst3_records.h"

namespace Vst3 {

/// The 16 bytes that name an interface or a class, written as hexadecimal digits.
struct Uid {
  char bytes[16];

  constexpr explicit Uid(const char (&digits)[33]) : bytes{} {
    const auto digit = [](char c) { return c <= '9' ? c - '0' : c - 'A' + 10; };
    for (int i = 0; i < 16; ++i) {
      bytes[i] = static_cast<char>(digit(digits[2 * i]) << 4 | digit(digits[2 * i + 1]));
    }
  }
  bool operator==(const char* other) const { return std::memcmp(bytes, other, 16) == 0; }
};

class FUnknown {
 public:
  static constexpr Uid iid{"0000000000000000C000000000000046"};

  virtual tresult queryInterface(const char* id, void** object) = 0;
  virtual std::uint32_t addRef() = 0;
  virtual std::uint32_t release() = 0;

 protected:
  ~FUnknown() = default;
};

/// A file, or a part of one, that belongs to the host. It may read and write less than asked for.
class IBStream : public FUnknown {
 public:
  static constexpr Uid iid{"C3BF6EA2309947529B6BF9901EE33E9B"};
  enum SeekMode : std::int32_t { kSeekSet = 0, kSeekCur = 1, kSeekEnd = 2 };

  virtual tresult read(void* buffer, std::int32_t size, std::int32_t* sizeRead) = 0;
  virtual tresult write(void* buffer, std::int32_t size, std::int32_t* sizeWritten) = 0;
  virtual tresult seek(std::int64_t position, std::int32_t mode, std::int64_t* result) = 0;
  virtual tresult tell(std::int64_t* position) = 0;
};

class IHostApplication : public FUnknown {
 public:
  static constexpr Uid iid{"58E595CCDB2D49698B6AAF8C36A664E5"};

  virtual tresult getName(char16_t* name) = 0;  // a String128
  virtual tresult createInstance(const char* classId, const char* interfaceId, void** object) = 0;
};

/// Hears of changes that the plug-in makes itself; on the user-interface thread alone.
class IComponentHandler : public FUnknown {
 public:
  static constexpr Uid iid{"93A0BEA30BD045DB8E890B0CC1E46AC6"};

  virtual tresult beginEdit(ParamID id) = 0;
  virtual tresult performEdit(ParamID id, ParamValue normalized) = 0;
  virtual tresult endEdit(ParamID id) = 0;
  virtual tresult restartComponent(std::int32_t flags) = 0;
};

/// More that many component handlers understand.
class IComponentHandler2 : public FUnknown {
 public:
  static constexpr Uid iid{"F040B4B3A36045ECABCDC045B4D5A2CC"};

  /// Whether the project holds something that isn't saved.
  virtual tresult setDirty(TBool state) = 0;
  virtual tresult requestOpenEditor(const char* name) = 0;
  virtual tresult startGroupEdit() = 0;
  virtual tresult finishGroupEdit() = 0;
};

/// The values that one parameter takes during a block, in the order of their sample offsets.
class IParamValueQueue : public FUnknown {
 public:
  static constexpr Uid iid{"01263A18ED074F6F98C9D3564686F9BA"};

  virtual ParamID getParameterId() = 0;
  virtual std::int32_t getPointCount() = 0;
  virtual tresult getPoint(std::int32_t index, std::int32_t* sampleOffset, ParamValue* value) = 0;
  virtual tresult addPoint(std::int32_t sampleOffset, ParamValue value, std::int32_t* index) = 0;
};

class IParameterChanges : public FUnknown {
 public:
  static constexpr Uid iid{"A47796630BB64A56B44384A8466FEB9D"};

  virtual std::int32_t getParameterCount() = 0;
  virtual IParamValueQueue* getParameterData(std::int32_t index) = 0;
  virtual IParamValueQueue* addParameterData(const ParamID* id, std::int32_t* index) = 0;
};

class IEventList : public FUnknown {
 public:
  static constexpr Uid iid{"3A2C4214346349FEB2C4F397B9695A44"};

  virtual std::int32_t getEventCount() = 0;
  virtual tresult getEvent(std::int32_t index, Event* event) = 0;
  virtual tresult addEvent(Event* event) = 0;
};

class IPluginFactory : public FUnknown {
 public:
  static constexpr Uid iid{"7A4D811C52114A1FAED9D2EE0B43BF9F"};

  virtual tresult getFactoryInfo(PFactoryInfo* info) = 0;
  virtual std::int32_t countClasses() = 0;
  virtual tresult getClassInfo(std::int32_t index, PClassInfo* info) = 0;
  virtual tresult createInstance(const char* classId, const char* interfaceId, void** object) = 0;
};

class IPluginFactory2 : public IPluginFactory {
 public:
  static constexpr Uid iid{"0007B650F24B4C0BA464EDB9F00B2ABB"};

  virtual tresult getClassInfo2(std::int32_t index, PClassInfo2* info) = 0;
};

class IPluginFactory3 : public IPluginFactory2 {
 public:
  static constexpr Uid iid{"4555A2ABC1234E579B12291036878931"};

  virtual tresult getClassInfoUnicode(std::int32_t index, PClassInfoW* info) = 0;
  virtual tresult setHostContext(FUnknown* context) = 0;
};

class IPluginBase : public FUnknown {
 public:
  static constexpr Uid iid{"22888DDB156E45AE8358B34808190625"};

  virtual tresult initialize(FUnknown* context) = 0;
  virtual tresult terminate() = 0;
};

/// The plug-in as a part of the host's signal path: its buses and its state.
class IComponent : public IPluginBase {
 public:
  static constexpr Uid iid{"E831FF31F2D54301928EBBEE25697802"};

  virtual tresult getControllerClassId(char* classId) = 0;
  virtual tresult setIoMode(std::int32_t mode) = 0;
  virtual std::int32_t getBusCount(MediaType type, BusDirection direction) = 0;
  virtual tresult getBusInfo(MediaType type, BusDirection direction, std::int32_t index,
                             BusInfo* info) = 0;
  virtual tresult getRoutingInfo(RoutingInfo* input, RoutingInfo* output) = 0;
  virtual tresult activateBus(MediaType type, BusDirection direction, std::int32_t index,
                              TBool state) = 0;
  virtual tresult setActive(TBool state) = 0;
  virtual tresult setState(IBStream* state) = 0;
  virtual tresult getState(IBStream* state) = 0;
};

/// The plug-in's sound. process() runs on the host's audio thread.
class IAudioProcessor : public FUnknown {
 public:
  static constexpr Uid iid{"42043F99B7DA453CA569E79D9AAEC33D"};

  virtual tresult setBusArrangements(SpeakerArrangement* inputs, std::int32_t numInputs,
                                     SpeakerArrangement* outputs, std::int32_t numOutputs) = 0;
  virtual tresult getBusArrangement(BusDirection direction, std::int32_t index,
                                    SpeakerArrangement* arrangement) = 0;
  virtual tresult canProcessSampleSize(std::int32_t sampleSize) = 0;
  virtual std::uint32_t getLatencySamples() = 0;
  virtual tresult setupProcessing(ProcessSetup* setup) = 0;
  virtual tresult setProcessing(TBool state) = 0;
  virtual tresult process(ProcessData* data) = 0;
  virtual std::uint32_t getTailSamples() = 0;
};

class IPlugFrame;
class IPlugView;

/// The plug-in's parameters and its window, all on the host's user-interface thread.
class IEditController : public IPluginBase {
 public:
  static constexpr Uid iid{"DCD7BBE37742448DA874AACC979C759E"};

  virtual tresult setComponentState(IBStream* state) = 0;
  virtual tresult setState(IBStream* state) = 0;
  virtual tresult getState(IBStream* state) = 0;
  virtual std::int32_t getParameterCount() = 0;
  virtual tresult getParameterInfo(std::int32_t index, ParameterInfo* info) = 0;
  virtual tresult getParamStringByValue(ParamID id, ParamValue normalized,
                                        char16_t* text) = 0;  // a String128
  virtual tresult getParamValueByString(ParamID id, char16_t* text, ParamValue* normalized) = 0;
  virtual ParamValue normalizedParamToPlain(ParamID id, ParamValue normalized) = 0;
  virtual ParamValue plainParamToNormalized(ParamID id, ParamValue plain) = 0;
  virtual ParamValue getParamNormalized(ParamID id) = 0;
  virtual tresult setParamNormalized(ParamID id, ParamValue normalized) = 0;
  virtual tresult setComponentHandler(IComponentHandler* handler) = 0;
  virtual IPlugView* createView(const char* name) = 0;
};

/// Tells the host which parameter stands for a MIDI controller, since controllers arrive as
/// parameter changes.
class IMidiMapping : public FUnknown {
 public:
  static constexpr Uid iid{"DF0FF9F749B74669B63AB7327ADBF5E5"};

  virtual tresult getMidiControllerAssignment(std::int32_t bus, std::int16_t channel,
                                              std::int16_t controller, ParamID* id) = 0;
};

class IMessage;

/// The line on which a component and a controller that are two objects talk through the host.
class IConnectionPoint : public FUnknown {
 public:
  static constexpr Uid iid{"70A4156F6E6E4026989148BFAA60D8D1"};

  virtual tresult connect(IConnectionPoint* other) = 0;
  virtual tresult disconnect(IConnectionPoint* other) = 0;
  virtual tresult notify(IMessage* message) = 0;
};

/// The kind of parent window that attached() takes on Linux: an X11 window id.
inline constexpr const char* kPlatformTypeX11 = "X11EmbedWindowID";

class IPlugView : public FUnknown {
 public:
  static constexpr Uid iid{"5BC32507D06049EAA6151B522B755B29"};

  virtual tresult isPlatformTypeSupported(const char* type) = 0;
  virtual tresult attached(void* parent, const char* type) = 0;
  virtual tresult removed() = 0;
  virtual tresult onWheel(float distance) = 0;
  virtual tresult onKeyDown(char16_t key, std::int16_t keyCode, std::int16_t modifiers) = 0;
  virtual tresult onKeyUp(char16_t key, std::int16_t keyCode, std::int16_t modifiers) = 0;
  virtual tresult getSize(ViewRect* size) = 0;
  virtual tresult onSize(ViewRect* newSize) = 0;
  virtual tresult onFocus(TBool state) = 0;
  virtual tresult setFrame(IPlugFrame* frame) = 0;
  virtual tresult canResize() = 0;
  virtual tresult checkSizeConstraint(ViewRect* rect) = 0;
};

/// The host's frame around a view. On Linux it also answers queryInterface() for IRunLoop.
class IPlugFrame : public FUnknown {
 public:
  static constexpr Uid iid{"367FAF01AFA946938D4DA2A0ED0882A3"};

  virtual tresult resizeView(IPlugView* view, ViewRect* newSize) = 0;
};

class IEventHandler : public FUnknown {
 public:
  static constexpr Uid iid{"561E65C913A0496F813A2C35654D7983"};

  virtual void onFDIsSet(int descriptor) = 0;
};

class ITimerHandler : public FUnknown {
 public:
  static constexpr Uid iid{"10BDD94F41424774821FAD8FECA72CA9"};

  virtual void onTimer() = 0;
};

/// Runs a plug-in's window on the host's user-interface thread, since nobody else on Linux does.
class IRunLoop : public FUnknown {
 public:
  static constexpr Uid iid{"18C3536697764F1A9C5B83857A871389"};

  virtual tresult registerEventHandler(IEventHandler* handler, int descriptor) = 0;
  virtual tresult unregisterEventHandler(IEventHandler* handler) = 0;
  virtual tresult registerTimer(ITimerHandler* handler, std::uint64_t milliseconds) = 0;
  virtual tresult unregisterTimer(ITimerHandler* handler) = 0;
};

/// Owns one reference to an interface.
template <class Interface>
class Ref {
 public:
  Ref() = default;
  /// Takes a reference of its own.
  explicit Ref(Interface* object) : object_(object) {
    if (object_) object_->addRef();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(other.object_) { other.object_ = nullptr; }
  Ref& operator=(Ref other) noexcept {
    Interface* const old = object_;
    object_ = other.object_;
    other.object_ = old;
    return *this;
  }
  ~Ref() {
    if (object_) object_->release();
  }

  /// Takes over the reference that came with `object`.
  static Ref adopt(Interface* object) {
    Ref ref;
    ref.object_ = object;
    return ref;
  }

  Interface* get() const { return object_; }
  Interface* operator->() const { return object_; }
  explicit operator bool() const { return object_ != nullptr; }

 private:
  Interface* object_ = nullptr;
};

/// Another interface of the same object; empty when it has none, or when `object` is null.
template <class Interface>
Ref<Interface> query(FUnknown* object) {
  void* found = nullptr;
  if (!object || object->queryInterface(Interface::iid.bytes, &found) != kResultOk) return {};
  return Ref<Interface>::adopt(static_cast<Interface*>(found));
}

}  // namespace Vst3
