// The plug-in's parameters as the host sees them, and the adapters behind them.
#include <algorithm>
#include <cmath>

#include "plugin/audio_plugin_internal.h"
#include "plugin/effect.h"
#include "plugin/parameters/parameter_lookup.h"
#include "plugin/parameters/parameters.h"
#include "plugin/parameters/special_parameters.h"
#include "text/exception.h"

/// Hands the adapter of a host index and its own index to `use`. An index that no parameter has, or
/// an error on the way, gives the neutral answer.
template <class Result, class Use>
Result YAudioPlugin::AskParameter(const char* place, int32_t index, Result neutral, Use&& use) {
  return guarded(place, neutral, [&]() -> Result {
    if (index < 0 || index >= hostParameterCount_) return neutral;
    const auto behind = std::upper_bound(adapters_.begin(), adapters_.end(), index,
                                         [](int32_t wanted, const AutomationAdapter* adapter) {
                                           return wanted < adapter->firstIndex;
                                         });
    AutomationAdapter& adapter = **(behind - 1);
    return use(adapter, index - adapter.firstIndex);
  });
}

void YAudioPlugin::SetParameter(int32_t index, double value, bool quiet) {
  if (std::isnan(value)) return;
  value = std::clamp(value, 0.0, 1.0);
  AskParameter("YAudioPlugin::SetParameter", index, 0,
               [&](AutomationAdapter& adapter, int32_t sub) {
                 adapter.SetValue(sub, value, quiet);
                 return 0;
               });
}

void YAudioPlugin::SetParameterIfChanged(int32_t index, double value, bool quiet) {
  if (std::abs(GetParameter(index) - value) > 1e-7) SetParameter(index, value, quiet);
}

double YAudioPlugin::GetParameter(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameter", index, 0.0,
      [](AutomationAdapter& adapter, int32_t sub) { return adapter.GetValue(sub); });
}

void YAudioPlugin::StoreParameterAt(int32_t index, double value, YXMLItem& settings) {
  AskParameter("YAudioPlugin::StoreParameterAt", index, 0,
               [&](AutomationAdapter& adapter, int32_t sub) {
                 adapter.StoreValueAt(sub, value, settings);
                 return 0;
               });
}

YString YAudioPlugin::GetParameterName(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterName", index, YString(),
      [](AutomationAdapter& adapter, int32_t sub) { return adapter.GetParameterName(sub); });
}

YString YAudioPlugin::GetParameterID(int32_t index) {
  return AskParameter("YAudioPlugin::GetParameterID", index, YString(),
                      [](AutomationAdapter& adapter, int32_t sub) {
                        return JoinParameterNames(
                            JoinParameterNames(adapter.prefix, adapter.GetName()),
                            adapter.GetParameterName(sub));
                      });
}

YString YAudioPlugin::GetParameterValueName(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterValueName", index, YString(),
      [](AutomationAdapter& adapter, int32_t sub) { return adapter.GetValueName(sub); });
}

YString YAudioPlugin::GetParameterValueNameFrom01(int32_t index, double value) {
  return AskParameter("YAudioPlugin::GetParameterValueNameFrom01", index, YString(),
                      [&](AutomationAdapter& adapter, int32_t sub) {
                        return adapter.GetValueNameFrom01(sub, value);
                      });
}

double YAudioPlugin::ParseParameterValueName(int32_t index, const YString& text) {
  return AskParameter(
      "YAudioPlugin::ParseParameterValueName", index, 0.0,
      [&](AutomationAdapter& adapter, int32_t sub) { return adapter.ParseValueName(sub, text); });
}

YString YAudioPlugin::GetParameterUnitsName(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterUnitsName", index, YString(),
      [](AutomationAdapter& adapter, int32_t sub) { return adapter.GetUnitsName(sub); });
}

YAutomationType YAudioPlugin::GetParameterType(int32_t index) {
  return AskParameter("YAudioPlugin::GetParameterType", index, YAutomationType::Continuous,
                      [](AutomationAdapter& adapter, int32_t sub) { return adapter.GetType(sub); });
}

double YAudioPlugin::GetParameterDefaultValue(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterDefaultValue", index, 0.5,
      [](AutomationAdapter& adapter, int32_t sub) { return adapter.GetDefaultValue(sub); });
}

const YParameterLookup& YAudioPlugin::GetLookup() {
  if (!lookup_) {
    std::vector<YString> identifiers;
    for (int32_t i = 0; i < hostParameterCount_; ++i) identifiers.push_back(GetParameterID(i));
    lookup_ = std::make_unique<YParameterLookup>(std::move(identifiers));
  }
  return *lookup_;
}

int32_t YAudioPlugin::FindParameterIndexByID(const YString& id) {
  return GetLookup().Find(id);
}

int32_t YAudioPlugin::FindParameterByName(const YString& name, YString* found) {
  const int32_t index = GetLookup().Find(name);
  if (index >= 0) return index;
  const int32_t older = GetLookup().FindOlder(name);
  if (found) *found = GetParameterID(older);
  return older;
}

void YAudioPlugin::SendAllParametersToHost() {
  for (int32_t i = 0; i < parameterCount_; ++i) SendAutomation(i, GetParameter(i));
}

// ---- Automation adapters

void YAudioPlugin::AddAutomationAdapter(std::unique_ptr<AutomationAdapter> adapter) {
  AddAutomationAdapter(*adapter);
  ownAdapters_.push_back(std::move(adapter));
}

void YAudioPlugin::AddAutomationAdapter(AutomationAdapter& adapter) {
  adapter.plugin = this;
  adapters_.push_back(&adapter);
}

void YAudioPlugin::CreateParameters(YPlugin& effect, const YString& prefix) {
  YPluginInfo& info = effect.info;
  effect.lock = &processingLock;
  wantsTime = info.flags & kPluginWantsTime;

  int32_t effectIndex = 0;
  YString group;
  const auto createOrdinary = [&](YParameterDescription& record, bool temporary) {
    const int32_t index = effectIndex++;
    if (record.Has(kParameterEndsGroup)) group.SetEmpty();
    if (!record.Has(kParameterActive)) return;
    switch (record.kind) {
      case YParameterKind::None:
      case YParameterKind::Text:
        return;
      case YParameterKind::Button:
        throw YException("Invalid plugin parameter type.");
      case YParameterKind::Group:
        group = record.name;
        if (!record.group.on) return;
        break;
      default:
        break;
    }
    if (FindEffectParameter(index)) return;
    auto adapter = std::make_unique<ParameterBase>(record, effect, index);
    adapter->groupName = group;
    adapter->prefix = prefix;
    adapter->temporary = temporary;
    effectAdapters_.resize(std::max<size_t>(effectAdapters_.size(), index + 1));
    effectAdapters_[index] = adapter.get();
    AddAutomationAdapter(std::move(adapter));
  };
  const auto createSpecial = [&](YSpecialDescription& record, bool temporary) {
    if (record.kind != YSpecialKind::Adapter) {
      const bool isThere = std::ranges::any_of(adapters_, [&](const AutomationAdapter* adapter) {
        const auto* special = dynamic_cast<const ParameterSpecialMainBase*>(adapter);
        return special && &special->description == &record;
      });
      if (isThere) return;
      for (auto& adapter : CreateSpecialParameters(record, effect)) {
        adapter->temporary = temporary;
        adapter->prefix = prefix;
        AddAutomationAdapter(std::move(adapter));
      }
    } else if (AutomationAdapter* adapter = record.adapter; adapter && !adapter->plugin) {
      adapter->name = JoinParameterNames(record.outerContext, record.innerContext);
      adapter->order = record.order;
      adapter->temporary = temporary;
      adapter->prefix = prefix;
      AddAutomationAdapter(*adapter);
    }
  };

  const bool dynamic = info.flags & kPluginDynamicParameters;
  for (YParameterDescription& record : info.parameters) createOrdinary(record, false);
  if (dynamic) {
    for (YParameterDescription* record : info.dynamicParameters) createOrdinary(*record, true);
  }
  for (YSpecialDescription& record : info.specials) createSpecial(record, false);
  if (dynamic) {
    for (YSpecialDescription* record : info.dynamicSpecials) createSpecial(*record, true);
  }
}

ParameterBaseCustom& YAudioPlugin::CreateCustomParameter(YParameterDescription& description,
                                                         const YString& prefix, int32_t order) {
  switch (description.kind) {
    case YParameterKind::Float:
    case YParameterKind::Integer:
    case YParameterKind::Enumeration:
    case YParameterKind::Switch:
      break;
    default:
      throw YException("Invalid plugin parameter type.");
  }
  auto made = std::make_unique<ParameterBaseCustom>(description);
  ParameterBaseCustom& adapter = *made;
  adapter.prefix = prefix;
  adapter.order = order;
  AddAutomationAdapter(std::move(made));
  description.adapter = &adapter;
  return adapter;
}

YAudioPlugin::AutomationAdapter* YAudioPlugin::FindEffectParameter(int32_t effectIndex) const {
  const bool known = effectIndex >= 0 && static_cast<size_t>(effectIndex) < effectAdapters_.size();
  return known ? effectAdapters_[effectIndex] : nullptr;
}

void YAudioPlugin::BuildParameterTable() {
  std::stable_sort(
      adapters_.begin(), adapters_.end(),
      [](const AutomationAdapter* a, const AutomationAdapter* b) { return a->order < b->order; });
  hostParameterCount_ = parameterCount_ = 0;
  for (AutomationAdapter* adapter : adapters_) {
    adapter->firstIndex = hostParameterCount_;
    hostParameterCount_ += adapter->parameterCount;
    if (!adapter->temporary) parameterCount_ += adapter->parameterCount;
  }
  lookup_.reset();
  const YLocker locker(processingLock);
  audio_->glides.Build(adapters_);
}

void YAudioPlugin::DestroyTemporaryAutomationAdapters() {
  guarded("YAudioPlugin::DestroyTemporaryAutomationAdapters", [&] {
    RemoveAdapters([](const AutomationAdapter& adapter) { return adapter.temporary; });
  });
}

void YAudioPlugin::ClearAutomationAdapters() {
  refresh_->worker.Stop();
  RemoveAdapters([](const AutomationAdapter&) { return true; });
}

template <class Condition>
void YAudioPlugin::RemoveAdapters(Condition&& condition) {
  std::vector<AutomationAdapter*> removed;
  {
    // A block may be gliding one of them.
    const YLocker locker(processingLock);
    std::erase_if(adapters_, [&](AutomationAdapter* adapter) {
      if (!condition(*adapter)) return false;
      removed.push_back(adapter);
      return true;
    });
    BuildParameterTable();
  }
  for (AutomationAdapter* adapter : removed) {
    std::replace(effectAdapters_.begin(), effectAdapters_.end(), adapter,
                 static_cast<AutomationAdapter*>(nullptr));
    adapter->plugin = nullptr;
    std::erase_if(ownAdapters_, [&](const auto& own) { return own.get() == adapter; });
  }
}
