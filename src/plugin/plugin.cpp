/*
 * Turns numbered commands with untyped arguments into calls on a plug-in, and moves parameter
 * values between their descriptions and XML nodes or random draws. `YAudioEffectPlugin::Command`
 * answers 100 to 107 itself and leaves the rest to `YPlugin::Command`. Loading and randomizing
 * write into `info.parameters` and then call UpdateProcessing. Requests go the other way, through
 * the function and context that command 0 keeps in `host_`, so that command has to come before
 * whatever calls SendRequest.
 */
#include "plugin/plugin.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "io/xml/storable.h"
#include "io/xml/xml_item.h"

namespace {

/// What "all of it" means for a random amount, and from where on switches are drawn anew.
bool IsFull(double amount) {
  // Doubles next to 1 lie about 1e-16 apart, so in effect only exactly 1 counts as full and 0.999
  // doesn't.
  return std::abs(amount - 1) < 1e-50;
}
bool DrawsSwitches(double amount) {
  return amount + 1e-50 >= 0.5;
}

/// The attribute that holds a parameter in the settings. In group form the number behind it goes,
/// so that the first band's settings fit the third.
YString GetKey(const YParameterDescription& parameter, bool groupForm) {
  YString key = "parameter" + parameter.id;
  if (!groupForm) return key;
  // An id "Gain 2" gives "parameterGain 2", and in group form "parameterGain". Ids within one
  // group therefore have to differ in more than their trailing number, or they share an attribute.
  int32_t length = key.Length();
  while (length > 0 &&
         (key[length - 1] <= u' ' || (key[length - 1] >= u'0' && key[length - 1] <= u'9'))) {
    --length;
  }
  return key.Mid(0, length);
}

/// Bytes are written as signed numbers; reading keeps the low eight bits.
YString WriteByte(uint8_t value) {
  return YString::FromInteger(static_cast<int8_t>(value));
}

int64_t ReadInteger(const YXMLItem& node, const YString& key, int64_t otherwise) {
  const YString* text = node.FindAttribute(key);
  return text ? text->ToInteger() : otherwise;
}
uint8_t ReadByte(const YXMLItem& node, const YString& key, uint8_t otherwise) {
  return static_cast<uint8_t>(ReadInteger(node, key, otherwise));
}
int32_t ReadLimited(const YXMLItem& node, const YString& key, int32_t otherwise, int32_t minimum,
                    int32_t maximum) {
  // The limits apply to the 64-bit number, before narrowing could wrap it around: 4294967297
  // becomes the maximum, not 1. With the minimum applied last, the maximum may lie below it, as
  // for an empty list, where the limits 0 and -1 give 0.
  const int64_t value = ReadInteger(node, key, otherwise);
  return static_cast<int32_t>(std::max<int64_t>(std::min<int64_t>(value, maximum), minimum));
}

void StoreParameterValue(YXMLItem& node, const YParameterDescription& parameter, bool groupForm) {
  const YString key = GetKey(parameter, groupForm);
  switch (parameter.kind) {
    case YParameterKind::Float:
      node.SetAttributeDouble(key, parameter.number.value);
      break;
    case YParameterKind::Integer:
      node.SetAttributeInt(key, parameter.integer.value);
      break;
    case YParameterKind::Enumeration:
      // With the name instead of the index, a saved choice survives a new order of the items.
      node.SetAttribute(key + "Enum", parameter.GetItemName(parameter.list.index));
      break;
    case YParameterKind::Switch:
      node.SetAttribute(key, WriteByte(parameter.toggle.value));
      break;
    case YParameterKind::Group:
      if (parameter.group.on) node.SetAttribute(key, WriteByte(*parameter.group.on));
      break;
    case YParameterKind::Text:
      node.SetAttribute(key, parameter.textValue);
      break;
    default:
      break;
  }
}

void LoadParameterValue(const YXMLItem& node, YParameterDescription& parameter, bool groupForm) {
  const YString key = GetKey(parameter, groupForm);
  switch (parameter.kind) {
    case YParameterKind::Float: {
      auto& number = parameter.number;
      const YString* text = node.FindAttribute(key);
      number.value =
          std::clamp(text ? text->ToDouble() : number.defaultValue, number.minimum, number.maximum);
      break;
    }
    case YParameterKind::Integer: {
      auto& integer = parameter.integer;
      integer.value =
          ReadLimited(node, key, integer.defaultValue, integer.minimum, integer.maximum);
      break;
    }
    case YParameterKind::Enumeration: {
      auto& list = parameter.list;
      const YString* item = node.FindAttribute(key + "Enum");
      // Settings may hold the item's name or, under the plain key, its index; the flag keeps which
      // of them was found. A name that the list doesn't have gives the default, while an index is
      // limited to the list.
      list.readByName = item != nullptr;
      if (item) {
        const int32_t index = parameter.FindItem(*item);
        list.index = index < 0 ? list.defaultIndex : index;
      } else {
        const int32_t last = static_cast<int32_t>(list.names.size()) - 1;
        list.index = ReadLimited(node, key, list.defaultIndex, 0, last);
      }
      break;
    }
    case YParameterKind::Switch:
      parameter.toggle.value = ReadByte(node, key, parameter.toggle.defaultValue);
      break;
    case YParameterKind::Group:
      if (parameter.group.on) {
        *parameter.group.on = ReadByte(node, key, parameter.group.defaultValue);
      }
      break;
    case YParameterKind::Text:
      parameter.textValue = node.GetAttributeOrDefault(key, {});
      break;
    default:
      break;
  }
}

/// The group that starts at a parameter: all up to the next heading.
std::span<YParameterDescription> GetGroup(std::span<YParameterDescription> parameters,
                                          int32_t index) {
  if (index < 0 || static_cast<size_t>(index) >= parameters.size()) return {};
  const auto first = parameters.begin() + index;
  // The search starts behind the first parameter, or the heading itself would end its group. Of
  // heading, float, switch, heading, index 0 gives the first three and index 3 the last alone.
  const auto end = std::find_if(first + 1, parameters.end(), [](const auto& parameter) {
    return parameter.kind == YParameterKind::Group;
  });
  return {first, end};
}

}  // namespace

YPlugin::YPlugin() = default;
YPlugin::~YPlugin() = default;

int64_t YPlugin::Command(int64_t operation, YEventArguments& arguments) {
  switch (operation) {
    case 0:
      return reinterpret_cast<int64_t>(
          SetHost(arguments[0].As<void*>(), arguments[1].As<YCallbackRecord::Function>()));
    // Whoever holds the lock gets to leave first. The inner scope lets go of it before the object
    // is deleted, and after `delete this` no member may be touched, so the answer is a constant.
    case 1: {
      const YLocker nobodyIsInside(*lock);
    }
      delete this;
      return 0;
    case 2:
      return reinterpret_cast<int64_t>(&info);
    case 3:
      OnConnected();
      return 0;
    case 4: {
      const auto index = static_cast<int32_t>(arguments[0].value);
      ParameterChanged(index);
      // An index outside the list, such as -1, isn't looked up and counts as a change that needs
      // the update.
      const bool known = index >= 0 && static_cast<size_t>(index) < info.parameters.size();
      if (!known || info.parameters[index].Has(kParameterNeedsUpdate)) UpdateProcessing();
      return 0;
    }
    case 5:
      CreateEditor(*arguments[0].As<YPluginEditorRecord*>());
      return 0;
    case 6:
      DestroyEditor(*arguments[0].As<YPluginEditorRecord*>());
      return 0;
    case 11:
      return Store(*arguments[0].As<YXMLItem*>());
    case 12:
      return Load(*arguments[0].As<YXMLItem*>());
    case 13:
      OnCommand13();
      return 0;
    case 14:
      return OnCommand14(arguments[0].value);
    case 15:
      return RandomizeParameters(*arguments[0].As<const double*>());
    case 20:
      return OnCommand20(arguments[0].value, arguments[1].value);
    default:
      return -1;
  }
}

YPlugin* YPlugin::SetHost(void* host, YCallbackRecord::Function request) {
  host_.context = host;
  host_.function = request;
  return this;
}

int64_t YPlugin::SendRequest(Request request, int32_t argument) {
  YEventArguments arguments;
  arguments[0].value = argument;
  return host_.Invoke(request, arguments);
}

// The callers here run UpdateProcessing first, so `latched` takes what that leaves in `value`.
void YPlugin::ApplyParameterValues() {
  for (YParameterDescription& parameter : info.parameters) {
    if (parameter.kind == YParameterKind::Float) {
      parameter.number.latched = parameter.number.value;
    }
  }
}

bool YPlugin::Store(YXMLItem& node) {
  for (const YParameterDescription& parameter : info.parameters) {
    StoreParameterValue(node, parameter, false);
  }
  OnStoreLoad({true, node});
  return false;
}

// A missing attribute resets its parameter to the default, or a text to nothing, so the former
// values aren't merged with the loaded ones. Only OnStoreLoad runs under the lock taken here,
// which is released before AfterLoad and UpdateProcessing.
bool YPlugin::Load(YXMLItem& node) {
  for (YParameterDescription& parameter : info.parameters) {
    LoadParameterValue(node, parameter, false);
  }
  {
    const YLocker locker(*lock);
    OnStoreLoad({false, node});
  }
  AfterLoad();
  UpdateProcessing();
  ApplyParameterValues();
  return false;
}

void YPlugin::StoreGroup(int32_t index, YXMLItem& node) {
  for (const YParameterDescription& parameter : GetGroup(info.parameters, index)) {
    StoreParameterValue(node, parameter, true);
  }
}

// Works like Load but without OnStoreLoad, so only parameter values travel, and the host is told
// at the end, when they are in place. An index outside the list loads nothing, yet still updates
// and informs the host.
void YPlugin::LoadGroup(int32_t index, YXMLItem& node) {
  for (YParameterDescription& parameter : GetGroup(info.parameters, index)) {
    LoadParameterValue(node, parameter, true);
  }
  AfterLoad();
  UpdateProcessing();
  ApplyParameterValues();
  SendRequest(kAllParametersChanged);
}

void YPlugin::RandomizeParameter(YParameterDescription& parameter, double amount, bool force) {
  if (!force && !parameter.Has(kParameterRandomizable)) return;
  switch (parameter.kind) {
    case YParameterKind::Float:
    case YParameterKind::Integer:
    case YParameterKind::Enumeration: {
      const double draw = YSharedRandomState::Draw15() / 32767.0;
      // Each item of a list has an equal share of the range, and lies in its middle.
      const auto& list = parameter.list;
      const double present = parameter.kind == YParameterKind::Enumeration
                                 ? (list.index + 0.5) / static_cast<double>(list.names.size())
                                 : parameter.GetNormalized();
      // A full amount takes the draw itself; otherwise the draw moves the present value by up to
      // `amount` either way. The second of four items stands at 1.5 / 4 = 0.375; with amount 0.25,
      // a draw of 1 gives 0.625 and a draw of 0 gives 0.125. The sum can leave the range 0 to 1
      // and reaches SetNormalized unlimited.
      parameter.SetNormalized(IsFull(amount) ? draw : present + (draw * 2 - 1) * amount);
      parameter.number.latched = parameter.number.value;
      break;
    }
    case YParameterKind::Switch:
      // Below half the switch keeps its state and no number is drawn; from there on the lowest bit
      // sets it, whatever it was.
      if (DrawsSwitches(amount)) parameter.toggle.value = YSharedRandomState::Draw15() & 1;
      break;
    case YParameterKind::Group:
      if (parameter.group.on && DrawsSwitches(amount))
        *parameter.group.on = YSharedRandomState::Draw15() & 1;
      break;
    default:
      break;
  }
}

int32_t YPlugin::RandomizeParameters(double amount) {
  for (YParameterDescription& parameter : info.parameters) RandomizeParameter(parameter, amount);
  if (IsFull(amount)) RandomizeSpecialObjects();
  UpdateProcessing();
  return 0;
}

void YPlugin::RandomizeSpecialObjects() {
  for (YSpecialDescription& special : info.specials) {
    // A divisor of 4 picks the object about once in four times, 1 picks it each time, and 0 counts
    // as 1 to avoid a division by zero. The draw comes before the generator check, so an object
    // without a generator uses up a number too.
    const bool chosen = YSharedRandomState::Draw() % std::max(special.randomDivisor, 1u) == 0;
    if (chosen && special.generator) special.generator->presets.Randomize();
  }
}

void YPlugin::RandomizeAttachedObjects() {
  for (YParameterDescription& parameter : info.parameters) {
    if (parameter.attached) parameter.attached->RandomizeFromPresets();
  }
}

int64_t YAudioEffectPlugin::Command(int64_t operation, YEventArguments& arguments) {
  switch (operation) {
    case 100: {
      // Setup comes first, so that both updates work on its outcome; they run whatever it answers.
      const int32_t result = SetupProcessing(static_cast<int32_t>(arguments[0].value),
                                             *arguments[1].As<const double*>(),
                                             static_cast<int32_t>(arguments[2].value));
      UpdateProcessing();
      ApplyParameterValues();
      return result;
    }
    case 101:
      ProcessBlock(*arguments[0].As<const ProcessingContext*>(),
                   arguments[1].As<const float* const*>(), arguments[2].As<float* const*>(),
                   static_cast<int32_t>(arguments[3].value));
      return 0;
    case 102:
      return OnCommand102();
    case 103:
      return GetLatency();
    case 104:
      OnCommand104(static_cast<uint32_t>(arguments[0].value));
      return 0;
    case 105:
      return GetTailSize();
    case 106:
      ProcessUpdate();
      return 0;
    case 107:
      InitProcessingGUI();
      return 0;
    default:
      return YPlugin::Command(operation, arguments);
  }
}
