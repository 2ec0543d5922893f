/*
 * Lets a host list a plug-in's classes, create one by its id, and read the buses and parameters
 * that the created object declares. A factory finds the class, has it made and asks the new object
 * for the wanted interface, which is where reference counting passes to the host. Buses of all
 * kinds share one vector, so a bus index is a position among those of the same media type and
 * direction. Parameters lie in a vector in the order of adding, with a map from id to place beside
 * it. Derived classes add both before the host can read them.
 */
#include "platform/vst/vst3.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/vst/text.h"

namespace Vst3 {

namespace {

/// Answers `object` when one of the interfaces that it serves is asked for.
template <class... Interfaces, class Object>
bool answers(Object* object, const char* id, void** result) {
  // The cast to each interface moves the pointer to that base's own part of the object, which a
  // void pointer could not do later. The reference is taken here for the caller, and the fold
  // below stops at the first match, so only one is taken.
  const auto matches = [&]<class Interface>(Interface* interface) {
    if (Interface::iid != id) return false;
    interface->addRef();
    *result = interface;
    return true;
  };
  return (matches(static_cast<Interfaces*>(object)) || ...);
}

/// Widens a record's 8-bit text, which holds plain ASCII.
template <std::size_t size>
void widen(const char (&from)[size], char16_t (&to)[size]) {
  // Copies the whole array, terminator and the rest included. Both sizes are deduced as one, so
  // fields of different length don't compile. Characters convert by value, which is right for
  // ASCII only.
  std::copy(std::begin(from), std::end(from), std::begin(to));
}

}  // namespace

tresult CPluginFactory::queryInterface(const char* id, void** object) {
  if (!id || !object) return kInvalidArgument;
  if (answers<IPluginFactory3, IPluginFactory2, IPluginFactory>(this, id, object)) return kResultOk;
  if (answers<FUnknown>(static_cast<IPluginFactory*>(this), id, object)) return kResultOk;
  *object = nullptr;
  return kNoInterface;
}

const CPluginFactory::Class* CPluginFactory::classAt(std::int32_t index) const {
  // A negative index turns into a huge place here, but the sign is tested first, so it is never
  // used.
  const auto place = static_cast<std::size_t>(index);
  return index >= 0 && place < classes_.size() ? &classes_[place] : nullptr;
}

tresult CPluginFactory::getFactoryInfo(PFactoryInfo* info) {
  if (!info) return kInvalidArgument;
  *info = info_;
  return kResultOk;
}

tresult CPluginFactory::getClassInfo(std::int32_t index, PClassInfo* info) {
  const Class* found = classAt(index);
  if (!found || !info) return kInvalidArgument;
  // The short record is the beginning of the long one.
  std::memcpy(info, &found->info, sizeof *info);
  return kResultOk;
}

tresult CPluginFactory::getClassInfo2(std::int32_t index, PClassInfo2* info) {
  const Class* found = classAt(index);
  if (!found || !info) return kInvalidArgument;
  *info = found->info;
  return kResultOk;
}

tresult CPluginFactory::getClassInfoUnicode(std::int32_t index, PClassInfoW* info) {
  const Class* found = classAt(index);
  if (!found || !info) return kInvalidArgument;
  const PClassInfo2& from = found->info;
  // The id and both category texts stay 8-bit in the wide record and are copied as bytes; only the
  // other texts are widened.
  std::memcpy(info->cid, from.cid, sizeof info->cid);
  info->cardinality = from.cardinality;
  std::memcpy(info->category, from.category, sizeof info->category);
  widen(from.name, info->name);
  info->classFlags = from.classFlags;
  std::memcpy(info->subCategories, from.subCategories, sizeof info->subCategories);
  widen(from.vendor, info->vendor);
  widen(from.version, info->version);
  widen(from.sdkVersion, info->sdkVersion);
  return kResultOk;
}

tresult CPluginFactory::createInstance(const char* classId, const char* interfaceId,
                                       void** object) {
  if (!classId || !interfaceId || !object) return kInvalidArgument;
  *object = nullptr;
  const auto found = std::find_if(classes_.begin(), classes_.end(), [&](const Class& entry) {
    // Class ids are 16 raw bytes that may contain zeros, so they can't be compared as strings.
    return std::memcmp(entry.info.cid, classId, sizeof entry.info.cid) == 0;
  });
  if (found == classes_.end()) return kNoInterface;
  // Adopts the one reference that create() hands over. With an AudioEffect the count goes from 1
  // to 2 when queryInterface() succeeds and back to 1 when `instance` goes, leaving the caller's.
  // If the interface is unknown it falls from 1 to 0 and the object is deleted.
  const auto instance = Ref<FUnknown>::adopt(found->create());
  return instance ? instance->queryInterface(interfaceId, object) : kNoInterface;
}

tresult AudioEffect::queryInterface(const char* id, void** object) {
  if (!id || !object) return kInvalidArgument;
  if (answers<IComponent, IAudioProcessor, IConnectionPoint>(this, id, object)) return kResultOk;
  // FUnknown is a base of all three interfaces, so a direct cast would be ambiguous. Going through
  // IComponent also gives the same FUnknown pointer each time, by which hosts can tell whether two
  // interfaces belong to one object.
  if (answers<IPluginBase, FUnknown>(static_cast<IComponent*>(this), id, object)) return kResultOk;
  *object = nullptr;
  return kNoInterface;
}

std::uint32_t AudioEffect::release() {
  // Uses the result of the atomic decrement itself; reading the count again could show another
  // thread's change.
  const std::uint32_t left = --references_;
  if (left > 0) return left;
  // A brief hold during destruction then counts 1, 2, 1. From 0 it would count 0, 1, 0 and delete
  // the object a second time.
  references_ = 1;  // whom the object calls while it ends may hold it for a moment once more
  delete this;
  return 0;
}

tresult AudioEffect::initialize(FUnknown* context) {
  if (initialized_) return kResultFalse;
  initialized_ = true;
  context_ = Ref(context);
  return kResultOk;
}

tresult AudioEffect::terminate() {
  initialized_ = false;
  context_ = {};
  // Buses are only ever appended, so leftovers would show up twice if they were added again after
  // another initialize().
  buses_.clear();
  return kResultOk;
}

void AudioEffect::addAudioInput(std::u16string_view name, SpeakerArrangement arrangement,
                                BusType type, std::uint32_t flags) {
  // An arrangement has one bit for each speaker, so the set bits give the channel count: binary 11
  // makes 2 channels.
  addBus(kAudio, kInput, name, std::popcount(arrangement), arrangement, type, flags);
}

void AudioEffect::addAudioOutput(std::u16string_view name, SpeakerArrangement arrangement,
                                 BusType type, std::uint32_t flags) {
  addBus(kAudio, kOutput, name, std::popcount(arrangement), arrangement, type, flags);
}

void AudioEffect::addEventInput(std::u16string_view name) {
  // Events have no speakers to count, so the number of channels is given outright.
  addBus(kEvent, kInput, name, 16, Speakers::kEmpty, kMain, kDefaultActive);
}

void AudioEffect::addEventOutput(std::u16string_view name) {
  addBus(kEvent, kOutput, name, 16, Speakers::kEmpty, kMain, kDefaultActive);
}

void AudioEffect::addBus(MediaType media, BusDirection direction, std::u16string_view name,
                         int channels, SpeakerArrangement arrangement, BusType type,
                         std::uint32_t flags) {
  Bus& bus = buses_.emplace_back();
  bus.info = {media, direction, channels, {}, type, flags};
  copyText(bus.info.name, name);
  bus.arrangement = arrangement;
}

void AudioEffect::removeAudioBusses() {
  // Event buses stay, in their order; audio buses added afterwards count from index 0 again.
  std::erase_if(buses_, [](const Bus& bus) { return bus.info.mediaType == kAudio; });
}

const AudioEffect::Bus* AudioEffect::busAt(MediaType type, BusDirection direction,
                                           std::int32_t index) const {
  for (const Bus& bus : buses_) {
    // The index is tested last, so only buses of the right kind count it down. For audio output 1
    // among audio input, audio output, event input, audio output, the second entry lowers it to 0
    // and the fourth is the answer.
    if (bus.info.mediaType == type && bus.info.direction == direction && index-- == 0) return &bus;
  }
  return nullptr;
}

std::int32_t AudioEffect::getBusCount(MediaType type, BusDirection direction) {
  return static_cast<std::int32_t>(std::count_if(buses_.begin(), buses_.end(), [&](const Bus& bus) {
    return bus.info.mediaType == type && bus.info.direction == direction;
  }));
}

tresult AudioEffect::getBusInfo(MediaType type, BusDirection direction, std::int32_t index,
                                BusInfo* info) {
  const Bus* bus = busAt(type, direction, index);
  if (!bus || !info) return kInvalidArgument;
  *info = bus->info;
  return kResultOk;
}

tresult AudioEffect::activateBus(MediaType type, BusDirection direction, std::int32_t index,
                                 TBool) {
  // Nothing to remember: every block says which buses it brings.
  return busAt(type, direction, index) ? kResultOk : kInvalidArgument;
}

tresult AudioEffect::getBusArrangement(BusDirection direction, std::int32_t index,
                                       SpeakerArrangement* arrangement) {
  const Bus* bus = busAt(kAudio, direction, index);
  if (!bus || !arrangement) return kInvalidArgument;
  *arrangement = bus->arrangement;
  return kResultOk;
}

tresult AudioEffect::canProcessSampleSize(std::int32_t sampleSize) {
  return sampleSize == kSample32 ? kResultTrue : kResultFalse;
}

tresult AudioEffect::setupProcessing(ProcessSetup* setup) {
  if (!setup) return kInvalidArgument;
  // A refused set-up leaves the previous one in force.
  if (canProcessSampleSize(setup->symbolicSampleSize) != kResultTrue) return kResultFalse;
  setup_ = *setup;
  return kResultOk;
}

void EditControllerEx1::addParameter(std::u16string_view title, std::int32_t stepCount,
                                     ParamValue defaultNormalized, std::int32_t flags, ParamID id) {
  // Must come before push_back, while the size is still the new entry's index. Ids must be unique:
  // a repeated one would redirect the map to the newer entry, leaving the older reachable by index
  // alone.
  places_[id] = list_.size();
  list_.push_back(
      {id, stepCount, defaultNormalized, flags, defaultNormalized, std::u16string(title)});
}

EditControllerEx1::Parameter* EditControllerEx1::find(ParamID id) {
  const auto place = places_.find(id);
  // The pointer goes into the vector, so it holds only until the next addParameter().
  return place == places_.end() ? nullptr : &list_[place->second];
}

tresult EditControllerEx1::getParameterInfo(std::int32_t index, ParameterInfo* info) {
  if (!info || index < 0 || index >= getParameterCount()) return kInvalidArgument;
  const Parameter& parameter = list_[static_cast<std::size_t>(index)];
  *info = {};
  info->id = parameter.id;
  copyText(info->title, std::u16string_view(parameter.title));
  info->stepCount = parameter.stepCount;
  info->defaultNormalizedValue = parameter.defaultNormalized;
  info->flags = parameter.flags;
  return kResultOk;
}

ParamValue EditControllerEx1::normalizedParamToPlain(ParamID id, ParamValue normalized) {
  const Parameter* parameter = find(id);
  if (!parameter || parameter->stepCount <= 0) return normalized;
  const int steps = parameter->stepCount;
  // n steps make n + 1 values, each with an equal share of the range. With 3 steps, 0.5 gives
  // floor(2.0) = 2, while 1.0 gives 4 and needs the clamp to become 3.
  return std::clamp(std::floor(normalized * (steps + 1)), 0.0, double(steps));
}

ParamValue EditControllerEx1::plainParamToNormalized(ParamID id, ParamValue plain) {
  const Parameter* parameter = find(id);
  if (!parameter || parameter->stepCount <= 0) return plain;
  // Values survive the way there and back: with 3 steps, 2 becomes 0.667, and floor(0.667 * 4) is
  // 2 again.
  return std::clamp(plain / parameter->stepCount, 0.0, 1.0);
}

ParamValue EditControllerEx1::getParamNormalized(ParamID id) {
  const Parameter* parameter = find(id);
  // An unknown id reads as 0, just like a parameter that stands at 0.
  return parameter ? parameter->normalized : 0;
}

tresult EditControllerEx1::setParamNormalized(ParamID id, ParamValue normalized) {
  Parameter* parameter = find(id);
  if (!parameter) return kInvalidArgument;
  parameter->normalized = std::clamp(normalized, 0.0, 1.0);
  return kResultOk;
}

tresult EditControllerEx1::setComponentHandler(IComponentHandler* handler) {
  // The new reference is taken before the old one is released, so passing the same handler again
  // can't end it in between.
  handler_ = Ref(handler);
  return kResultOk;
}

}  // namespace Vst3
