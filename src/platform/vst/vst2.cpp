/*
 * Turns the C callbacks of the effect record into virtual calls on the object that the record
 * points back to. AudioEffectX::dispatcher() takes the opcodes it knows and leaves the rest to
 * AudioEffect::dispatcher(); requests the other way go through callHost(). An open editor gets its
 * idle time from the host or, until the host first supplies it, from idleTimer_. After the close
 * opcode the object is deleted as soon as its outermost Call ends.
 */
#include "platform/vst/vst2.h"

namespace Vst2 {

AudioEffect::AudioEffect(audioMasterCallback host, std::int32_t programs, std::int32_t parameters)
    : host_(host) {
  effect_.magic = kEffectMagic;
  // The record holds plain function pointers, so these lambdas capture nothing and find their
  // object through effect_.object.
  effect_.dispatcher = [](AEffect* effect, std::int32_t opcode, std::int32_t index,
                          std::int64_t value, void* pointer, float option) {
    AudioEffect& self = of(effect);
    // If the host closes the plug-in from inside another call, the count goes from 2 to 1 when the
    // inner one ends, and the object lives until the outer one returns.
    const Call call(self);
    const std::int64_t answer = self.dispatcher(opcode, index, value, pointer, option);
    // Set only after dispatcher() has run close(). The answer is a local value because `call` may
    // delete the object on the way out.
    if (opcode == Opcode::kClose) self.isClosed_ = true;
    return answer;
  };
  effect_.setParameter = [](AEffect* effect, std::int32_t index, float value) {
    if (of(effect).hasParameter(index)) of(effect).setParameter(index, value);
  };
  effect_.getParameter = [](AEffect* effect, std::int32_t index) {
    return of(effect).hasParameter(index) ? of(effect).getParameter(index) : 0.0f;
  };
  effect_.processReplacing = [](AEffect* effect, float** inputs, float** outputs,
                                std::int32_t frames) {
    of(effect).processReplacing(inputs, outputs, frames);
  };
  // Hosts of this version never call these two, since the flags don't offer them; an old one may,
  // without asking.
  effect_.process = [](AEffect*, float**, float**, std::int32_t) {};
  effect_.processDoubleReplacing = [](AEffect*, double**, double**, std::int32_t) {};
  effect_.numPrograms = programs;
  effect_.numParams = parameters;
  effect_.numInputs = 1;
  effect_.numOutputs = 2;
  effect_.flags = EffectFlag::kCanReplacing;
  effect_.ioRatio = 1;
  effect_.object = this;
  effect_.uniqueID = fourCharacters("NoEf");
  effect_.version = 1;
}

AudioEffect::~AudioEffect() = default;

// Without an override there is no state to save: the size is 0 and the data pointer stays
// untouched.
std::int32_t AudioEffect::getChunk(void**, bool) {
  return 0;
}

std::int32_t AudioEffect::setChunk(void*, std::int32_t, bool) {
  return 0;
}

// The index must be valid already, since this path bypasses the range check in the record's
// callback.
void AudioEffect::setParameterAutomated(std::int32_t index, float value) {
  setParameter(index, value);
  callHost(HostOpcode::kAutomate, index, 0, nullptr, value);
}

// The flag follows the pointer, so the host sees whether there is a window. An open editor has to
// be closed before it is taken away, because onIdleTimer() uses editor_ without a null check.
void AudioEffect::setEditor(std::unique_ptr<AEffEditor> editor) {
  editor_ = std::move(editor);
  setFlag(EffectFlag::kHasEditor, editor_ != nullptr);
}

// The timer starts only when the host has never sent an idle call. Counting from 0 again gives the
// host a new period of grace at each opening.
bool AudioEffect::openEditor(void* parentWindow) {
  constexpr unsigned kMilliseconds = 20;
  if (!editor_ || !editor_->open(parentWindow)) return false;
  idleTicks_ = 0;
  if (!hostGivesTime_) {
    idleTimer_.emplace(
        kMilliseconds, [](void* self) { static_cast<AudioEffect*>(self)->onIdleTimer(); }, this);
  }
  return true;
}

// The timer stops first, so that no tick reaches a closed editor. The close opcode comes through
// here too, so an editor must bear close() when it isn't open.
void AudioEffect::closeEditor() {
  idleTimer_.reset();
  if (editor_) editor_->close();
}

void AudioEffect::onIdleTimer() {
  // Any host that has a timer of its own has asked by then, and nobody has missed anything.
  constexpr std::int32_t kPatience = 10;
  // Keeps the object alive if the editor's idle() lets the host close the plug-in.
  const Call call(*this);
  // At 20 ms a tick, the first ten do nothing; the eleventh, after about 220 ms, is the first to
  // reach the editor.
  if (++idleTicks_ > kPatience) editor_->idle();
}

void AudioEffect::setFlag(std::int32_t flag, bool on) {
  effect_.flags = on ? effect_.flags | flag : effect_.flags & ~flag;
}

std::int64_t AudioEffect::callHost(std::int32_t opcode, std::int32_t index, std::int64_t value,
                                   void* pointer, float option) {
  return host_ ? host_(&effect_, opcode, index, value, pointer, option) : 0;
}

std::int32_t AudioEffect::getMasterVersion() {
  const auto version = static_cast<std::int32_t>(callHost(HostOpcode::kVersion));
  // The 0 that callHost() gives without a host becomes 1 too.
  return version ? version : 1;
}

std::int64_t AudioEffect::dispatcher(std::int32_t opcode, std::int32_t index, std::int64_t value,
                                     void* pointer, float option) {
  // The text is emptied before the index is checked, so a wrong index yields an empty text and not
  // old bytes.
  const auto parameterText = [&](void (AudioEffect::*operation)(std::int32_t, char*)) {
    if (!pointer) return;
    *static_cast<char*>(pointer) = 0;
    if (hasParameter(index)) (this->*operation)(index, static_cast<char*>(pointer));
  };
  // A key arrives spread over three arguments, and `value` keeps only its low byte: 0x141 becomes
  // 0x41.
  const auto key = [&] {
    return VstKeyCode{index, static_cast<unsigned char>(value), static_cast<unsigned char>(option)};
  };

  switch (opcode) {
    case Opcode::kOpen:
      open();
      break;
    case Opcode::kClose:
      // The editor goes first, while whatever close() gives up is still there for it.
      closeEditor();
      close();
      break;
    case Opcode::kSetProgram:
      // The range is checked before the cast to 32 bits, which would turn 4294967296 into program
      // 0.
      if (value >= 0 && value < effect_.numPrograms) setProgram(static_cast<std::int32_t>(value));
      break;
    case Opcode::kGetProgram:
      return program_;
    case Opcode::kGetProgramName:
      if (pointer) *static_cast<char*>(pointer) = 0;
      break;
    case Opcode::kGetParameterLabel:
      parameterText(&AudioEffect::getParameterLabel);
      break;
    case Opcode::kGetParameterDisplay:
      parameterText(&AudioEffect::getParameterDisplay);
      break;
    case Opcode::kGetParameterName:
      parameterText(&AudioEffect::getParameterName);
      break;
    case Opcode::kSetSampleRate:
      setSampleRate(option);
      break;
    case Opcode::kSetBlockSize:
      setBlockSize(static_cast<std::int32_t>(value));
      break;
    case Opcode::kMainsChanged:
      value ? resume() : suspend();
      break;
    case Opcode::kEditorGetRect:
      return editor_ && pointer && editor_->getRect(static_cast<ERect**>(pointer));
    case Opcode::kEditorOpen:
      return openEditor(pointer);
    case Opcode::kEditorClose:
      closeEditor();
      break;
    case Opcode::kEditorIdle:
      // The host's first idle call retires the timer, and the flag keeps openEditor() from
      // starting it again.
      hostGivesTime_ = true;
      idleTimer_.reset();
      if (editor_) editor_->idle();
      break;
    case Opcode::kEditorKeyDown:
      return editor_ && editor_->onKeyDown(key());
    case Opcode::kEditorKeyUp:
      return editor_ && editor_->onKeyUp(key());
    case Opcode::kSetKnobMode:
      return editor_ && editor_->setKnobMode(static_cast<std::int32_t>(value));
    case Opcode::kIdentify:
      return fourCharacters("NvEf");
    case Opcode::kGetChunk:
      return pointer ? getChunk(static_cast<void**>(pointer), index != 0) : 0;
    // The upper limit keeps the cast from changing the size: 4294967297 would arrive as 1.
    case Opcode::kSetChunk:
      return pointer && value >= 0 && value <= INT32_MAX
                 ? setChunk(pointer, static_cast<std::int32_t>(value), index != 0)
                 : 0;
  }
  return 0;
}

bool AudioEffectX::getSpeakerArrangement(VstSpeakerArrangement** input,
                                         VstSpeakerArrangement** output) {
  *input = *output = nullptr;
  return false;
}

std::int64_t AudioEffectX::dispatcher(std::int32_t opcode, std::int32_t index, std::int64_t value,
                                      void* pointer, float option) {
  // Two views of the same argument; the opcode decides which one applies, if either.
  const auto text = static_cast<char*>(pointer);
  const auto pin = static_cast<VstPinProperties*>(pointer);

  switch (opcode) {
    case Opcode::kProcessEvents:
      return pointer ? processEvents(static_cast<VstEvents*>(pointer)) : 0;
    case Opcode::kCanBeAutomated:
      return 1;
    case Opcode::kGetInputProperties:
      return pin && getInputProperties(index, pin);
    case Opcode::kGetOutputProperties:
      return pin && getOutputProperties(index, pin);
    case Opcode::kGetCategory:
      return hasFlag(EffectFlag::kIsSynth) ? 2 : 0;
    case Opcode::kSetSpeakerArrangement:
      // No null check here, since either arrangement may be missing. The input one travels as an
      // integer in `value`.
      return setSpeakerArrangement(reinterpret_cast<VstSpeakerArrangement*>(value),
                                   static_cast<VstSpeakerArrangement*>(pointer));
    case Opcode::kGetEffectName:
      return text && getEffectName(text);
    case Opcode::kGetVendorString:
      return text && getVendorString(text);
    case Opcode::kGetProductString:
      return text && getProductString(text);
    case Opcode::kGetVendorVersion:
      return getVendorVersion();
    case Opcode::kCanDo:
      return text ? canDo(text) : 0;
    case Opcode::kGetVstVersion:
      return 2400;
    case Opcode::kGetCurrentMidiProgram:
      return -1;
    case Opcode::kGetSpeakerArrangement:
      // Both addresses are needed, because getSpeakerArrangement() writes through both.
      return value && pointer &&
             getSpeakerArrangement(reinterpret_cast<VstSpeakerArrangement**>(value),
                                   static_cast<VstSpeakerArrangement**>(pointer));
    case Opcode::kSetTotalSamples:
      return value;
    default:
      // The class name matters: a plain virtual call would come straight back here.
      return AudioEffect::dispatcher(opcode, index, value, pointer, option);
  }
}

VstTimeInfo* AudioEffectX::getTimeInfo(std::int32_t filter) {
  // The host returns an address as an integer, so the 0 of a missing host becomes null.
  return reinterpret_cast<VstTimeInfo*>(callHost(HostOpcode::kGetTime, 0, filter));
}

std::int32_t AudioEffectX::getCurrentProcessLevel() {
  return static_cast<std::int32_t>(callHost(HostOpcode::kGetProcessLevel));
}

void AudioEffectX::wantEvents() {
  callHost(HostOpcode::kWantMidi, 0, 1);
}

void AudioEffectX::sendVstEventsToHost(VstEvents* events) {
  callHost(HostOpcode::kProcessEvents, 0, 0, events);
}

void AudioEffectX::ioChanged() {
  callHost(HostOpcode::kIOChanged);
}

void AudioEffectX::updateDisplay() {
  callHost(HostOpcode::kUpdateDisplay);
}

void AudioEffectX::beginEdit(std::int32_t index) {
  callHost(HostOpcode::kBeginEdit, index);
}

void AudioEffectX::endEdit(std::int32_t index) {
  callHost(HostOpcode::kEndEdit, index);
}

bool AudioEffectX::sizeWindow(std::int32_t width, std::int32_t height) {
  // The width travels in the index argument and the height in the value.
  return callHost(HostOpcode::kSizeWindow, width, height) != 0;
}

}  // namespace Vst2
