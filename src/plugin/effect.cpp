/*
 * Turns numbered commands with untyped arguments into calls of the effect's methods, and stores,
 * loads and randomizes its parameters by their descriptions. YAudioEffectPlugin takes the
 * processing commands and passes the others on to YPlugin. After loading, UpdateProcessing runs
 * before ApplyParameterValues, which copies the values of Float parameters to latched. Messages to
 * the host go the other way, through SendRequest and the function that SetHost was given.
 */
#include "plugin/effect.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "dsp/signalgenerator/signal_generator.h"
#include "io/xml/storable.h"
#include "io/xml/xml_item.h"
#include "presets/preset_manager.h"

namespace {

/// What "all of it" means for a random amount, and from where on switches are drawn anew.
bool IsFull(double amount) {
  // 1e-50 is far below the spacing of doubles near 1, so in effect just 1 itself counts as full;
  // 0.999 is a partial amount.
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
  // The id "Gain 3" gives "parameterGain 3", and "parameterGain" in group form, as the space goes
  // along with the digit. Ids within one group therefore have to differ in more than the number at
  // their end.
  int32_t length = key.Length();
  while (length > 0 &&
         (key[length - 1] <= u' ' || (key[length - 1] >= u'0' && key[length - 1] <= u'9'))) {
    --length;
  }
  return key.Mid(0, length);
}

// Runs from index up to the next group, which is left out: with groups at 0 and 5, index 0 gives 0
// to 4. An index outside the parameters gives an empty span, so that the callers' loops do
// nothing.
std::span<YParameterDescription> GetGroup(std::span<YParameterDescription> parameters,
                                          int32_t index) {
  if (index < 0 || static_cast<size_t>(index) >= parameters.size()) return {};
  const auto first = parameters.begin() + index;
  const auto end = std::find_if(first + 1, parameters.end(), [](const auto& parameter) {
    return parameter.kind == YParameterKind::Group;
  });
  return {first, end};
}

}  // namespace

YPlugin::YPlugin() = default;
YPlugin::~YPlugin() = default;

int64_t YPlugin::Command(YEffectCommand command, YEventArguments& arguments) {
  switch (command) {
    case YEffectCommand::SetHost:
      return reinterpret_cast<int64_t>(
          SetHost(arguments[0].As<void*>(), arguments[1].As<YCallbackRecord::Function>()));
    case YEffectCommand::Release: {
      // Waits until whoever holds the lock has left. The scope ends before the delete, so that the
      // locker doesn't unlock after the object is gone.
      const YLocker nobodyIsInside(*lock);
    }
      delete this;
      return 0;
    case YEffectCommand::GetInformation:
      return reinterpret_cast<int64_t>(&info);
    case YEffectCommand::Connected:
      OnConnected();
      return 0;
    case YEffectCommand::ParameterChanged: {
      const auto index = static_cast<int32_t>(arguments[0].value);
      ParameterChanged(index);
      // An index outside the parameters has no flags to ask, and so counts as one that needs the
      // update.
      const bool known = index >= 0 && static_cast<size_t>(index) < info.parameters.size();
      if (!known || info.parameters[index].Has(kParameterNeedsUpdate)) UpdateProcessing();
      return 0;
    }
    case YEffectCommand::CreateEditor:
      CreateEditor(*arguments[0].As<YPluginEditorRecord*>());
      return 0;
    case YEffectCommand::DestroyEditor:
      DestroyEditor(*arguments[0].As<YPluginEditorRecord*>());
      return 0;
    case YEffectCommand::Store:
      return Store(*arguments[0].As<YXMLItem*>());
    case YEffectCommand::Load:
      return Load(*arguments[0].As<YXMLItem*>());
    case YEffectCommand::Hook13:
      return 0;
    case YEffectCommand::RandomizeParameters:
      return RandomizeParameters(*arguments[0].As<const double*>());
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

void YPlugin::ApplyParameterValues() {
  for (YParameterDescription& parameter : info.parameters) {
    if (parameter.kind == YParameterKind::Float) {
      parameter.number.latched = parameter.number.value;
    }
  }
}

bool YPlugin::Store(YXMLItem& node) {
  for (const YParameterDescription& parameter : info.parameters) {
    parameter.Store(node, GetKey(parameter, false));
  }
  OnStoreLoad(Saving(node));
  return false;
}

bool YPlugin::Load(YXMLItem& node) {
  for (YParameterDescription& parameter : info.parameters) {
    parameter.Load(node, GetKey(parameter, false));
  }
  {
    // The lock covers what the effect reads for itself; the parameters have been loaded before it
    // is taken.
    const YLocker locker(*lock);
    OnStoreLoad(Loading(node));
  }
  AfterLoad();
  UpdateProcessing();
  ApplyParameterValues();
  return false;
}

void YPlugin::StoreGroup(int32_t index, YXMLItem& node) {
  for (const YParameterDescription& parameter : GetGroup(info.parameters, index)) {
    parameter.Store(node, GetKey(parameter, true));
  }
}

void YPlugin::StoreParameterAt(double position, const YParameterDescription& parameter,
                               YXMLItem& node) {
  YParameterDescription copy = parameter;
  // The copy still points to the effect's own group switch, so setting a position could change the
  // real one. A local value takes its place and is stored instead.
  YShared<uint8_t> on = 0;
  if (copy.group.on) copy.group.on = &on;
  copy.SetNormalized(position);
  copy.Store(node, GetKey(copy, false));
}

void YPlugin::LoadGroup(int32_t index, YXMLItem& node) {
  const std::span<YParameterDescription> group = GetGroup(info.parameters, index);
  {
    const YLocker locker(*lock);
    for (YParameterDescription& parameter : group) parameter.Load(node, GetKey(parameter, true));
    AfterLoad();
    UpdateProcessing();
    ApplyParameterValues();
  }
  info.updatePending = true;  // with the next block, the plug-in sees to the latency as well
  // Both kinds of request go out after the lock is released. For an index outside the parameters
  // the group is empty and the loop below sends nothing, but this one still goes.
  SendRequest(kAllParametersChanged);
  // Hosts that record automation are told of each.
  const int32_t end = index + static_cast<int32_t>(group.size());
  for (int32_t i = index; i < end; ++i) SendRequest(kParameterChanged, i);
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
      // In a list of 4, index 1 gives 1.5 / 4 = 0.375.
      const double present = parameter.kind == YParameterKind::Enumeration
                                 ? (list.index + 0.5) / static_cast<double>(list.names.size())
                                 : parameter.GetNormalized();
      // draw * 2 - 1 lies between -1 and 1, so the new value spreads evenly around the present
      // one: from 0.5 with an amount of 0.2, a draw of 0.75 gives 0.6, and the range is 0.3 to
      // 0.7. A full amount ignores the present value.
      parameter.SetNormalized(IsFull(amount) ? draw : present + (draw * 2 - 1) * amount);
      parameter.number.latched = parameter.number.value;
      break;
    }
    case YParameterKind::Switch:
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
    // A divisor of 4 chooses about one time in four; 1 and 0 both choose each time, as max keeps
    // the modulo from dividing by zero. A number is drawn even for a special without a generator.
    const bool chosen = YSharedRandomState::Draw() % std::max(special.randomDivisor, 1u) == 0;
    if (chosen && special.generator) special.generator->presets.Randomize();
  }
}

// RandomizeParameters doesn't reach the presets of groups; they are drawn anew by this call alone.
void YPlugin::RandomizeAttachedObjects() {
  for (YParameterDescription& parameter : info.parameters) {
    if (parameter.group.presets) parameter.group.presets->Randomize();
  }
}

std::vector<double> YAudioEffectPlugin::GetValues() const {
  std::vector<double> values;
  for (const YParameterDescription& parameter : info.parameters) {
    // Groups and buttons add a value as well, so that positions match the parameters' indices.
    values.push_back(parameter.GetNormalized());
  }
  return values;
}

int64_t YAudioEffectPlugin::Command(YEffectCommand command, YEventArguments& arguments) {
  switch (command) {
    case YEffectCommand::SetupProcessing: {
      const int32_t result = SetupProcessing(static_cast<int32_t>(arguments[0].value),
                                             *arguments[1].As<const double*>(),
                                             static_cast<int32_t>(arguments[2].value));
      UpdateProcessing();
      ApplyParameterValues();
      return result;
    }
    case YEffectCommand::ProcessBlock:
      ProcessBlock(*arguments[0].As<const ProcessingContext*>(),
                   arguments[1].As<const float* const*>(), arguments[2].As<float* const*>(),
                   static_cast<int32_t>(arguments[3].value));
      return 0;
    case YEffectCommand::Hook102:
      return 1;
    case YEffectCommand::GetLatency:
      return GetLatency();
    case YEffectCommand::Hook104:
      return 0;
    case YEffectCommand::GetTailSize:
      return GetTailSize();
    case YEffectCommand::ProcessUpdate:
      ProcessUpdate();
      return 0;
    case YEffectCommand::InitProcessingGUI:
      InitProcessingGUI();
      return 0;
    default:
      return YPlugin::Command(command, arguments);
  }
}
