/*
 * Joins the adapters into the one row of parameters that the host sees, and carries values both
 * ways. Adapters are added first; BuildParameterTable then sorts them and gives out the indices,
 * and has to run again after every change of the list. Calls from the host find their adapter
 * through AskParameter. A change by the user opens an edit in HoldParameter, which UpdateEdits
 * closes after a quiet time. Requests to redraw are marked on the adapter and carried by a
 * worker's event to Refresh::Run.
 */
#include "plugin/parameters/host_parameters.h"

#include <algorithm>
#include <cmath>

#include "core/event.h"
#include "core/thread.h"
#include "plugin/audio_plugin.h"
#include "plugin/effect.h"
#include "plugin/parameters/parameter_lookup.h"
#include "plugin/parameters/parameters.h"
#include "plugin/parameters/special_parameters.h"
#include "plugin/plugin_editor.h"
#include "text/exception.h"

namespace {

constexpr uint8_t kQuietTicks = 5;  // a quarter of a second

}  // namespace

/// Brings requests to show a value again from any thread to the editor's own, at most ten times a
/// second.
struct YHostParameters::Refresh : YEventTarget {
  class Worker : public YThread {
   public:
    explicit Worker(Refresh& owner) : refresh_(owner) {}
    // Stops the thread while the object is still a Worker, since Thread is overridden here.
    ~Worker() override { Stop(); }

   private:
    uint32_t Thread() override;
    Refresh& refresh_;
  };

  explicit Refresh(YHostParameters& owner);
  void Run(const YOnNotifyParams&);

  YHostParameters& parameters;
  // A request has come in that Run has not yet taken up.
  std::atomic<bool> requested{false};
  // An event is under way, so the worker must not add another.
  std::atomic<bool> posted{false};
  YEvent<YOnNotifyParams> onRequest;
  // Stands last, so that it is destroyed first: the thread uses the flags and the event above.
  Worker worker{*this};
};

YHostParameters::YHostParameters(YAudioPlugin& plugin)
    : plugin_(plugin), refresh_(new Refresh(*this)) {}

// Defined here, where Refresh is a complete type.
YHostParameters::~YHostParameters() = default;

/// Hands the adapter of a host index and its own index to `use`. An index that no parameter has, or
/// an error on the way, gives the neutral answer.
template <class Result, class Use>
Result YHostParameters::AskParameter(const char* place, int32_t index, Result neutral, Use&& use) {
  return guarded(place, neutral, [&]() -> Result {
    if (index < 0 || index >= hostParameterCount_) return neutral;
    // Finds the first adapter that begins behind the index; the one before it holds the parameter.
    // With adapters beginning at 0, 1 and 12, index 5 stops at 12 and gives the second adapter
    // with its own index 4. This relies on firstIndex rising along the list, and on the first
    // adapter beginning at 0.
    const auto behind = std::upper_bound(adapters_.begin(), adapters_.end(), index,
                                         [](int32_t wanted, const YAutomationAdapter* adapter) {
                                           return wanted < adapter->firstIndex;
                                         });
    YAutomationAdapter& adapter = **(behind - 1);
    return use(adapter, index - adapter.firstIndex);
  });
}

void YHostParameters::SetParameter(int32_t index, double value, bool quiet) {
  // Clamping would let NaN through, because every comparison with it is false.
  if (std::isnan(value)) return;
  value = std::clamp(value, 0.0, 1.0);
  AskParameter("YAudioPlugin::SetParameter", index, 0,
               [&](YAutomationAdapter& adapter, int32_t sub) {
                 adapter.SetValue(sub, value, quiet);
                 return 0;
               });
}

void YHostParameters::SetParameterIfChanged(int32_t index, double value, bool quiet) {
  // A value between 0 and 1 that was rounded to a 32-bit float on its way is off by about 3e-8 at
  // most, so it does not count as changed.
  if (std::abs(GetParameter(index) - value) > 1e-7) SetParameter(index, value, quiet);
}

double YHostParameters::GetParameter(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameter", index, 0.0,
      [](YAutomationAdapter& adapter, int32_t sub) { return adapter.GetValue(sub); });
}

void YHostParameters::StoreParameterAt(int32_t index, double value, YXMLItem& settings) {
  AskParameter("YAudioPlugin::StoreParameterAt", index, 0,
               [&](YAutomationAdapter& adapter, int32_t sub) {
                 adapter.StoreValueAt(sub, value, settings);
                 return 0;
               });
}

YString YHostParameters::GetParameterName(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterName", index, YString(),
      [](YAutomationAdapter& adapter, int32_t sub) { return adapter.GetParameterName(sub); });
}

YString YHostParameters::GetParameterID(int32_t index) {
  return AskParameter("YAudioPlugin::GetParameterID", index, YString(),
                      [](YAutomationAdapter& adapter, int32_t sub) {
                        // Empty parts fall out together with their dash: no prefix, "Envelope" and
                        // "Attack" give "Envelope - Attack".
                        return JoinParameterNames(
                            JoinParameterNames(adapter.prefix, adapter.GetName()),
                            adapter.GetParameterName(sub));
                      });
}

YString YHostParameters::GetParameterValueName(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterValueName", index, YString(),
      [](YAutomationAdapter& adapter, int32_t sub) { return adapter.GetValueName(sub); });
}

YString YHostParameters::GetParameterValueNameFrom01(int32_t index, double value) {
  return AskParameter("YAudioPlugin::GetParameterValueNameFrom01", index, YString(),
                      [&](YAutomationAdapter& adapter, int32_t sub) {
                        return adapter.GetValueNameFrom01(sub, value);
                      });
}

double YHostParameters::ParseParameterValueName(int32_t index, const YString& text) {
  return AskParameter(
      "YAudioPlugin::ParseParameterValueName", index, 0.0,
      [&](YAutomationAdapter& adapter, int32_t sub) { return adapter.ParseValueName(sub, text); });
}

YString YHostParameters::GetParameterUnitsName(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterUnitsName", index, YString(),
      [](YAutomationAdapter& adapter, int32_t sub) { return adapter.GetUnitsName(sub); });
}

YAutomationType YHostParameters::GetParameterType(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterType", index, YAutomationType::Continuous,
      [](YAutomationAdapter& adapter, int32_t sub) { return adapter.GetType(sub); });
}

double YHostParameters::GetParameterDefaultValue(int32_t index) {
  return AskParameter(
      "YAudioPlugin::GetParameterDefaultValue", index, 0.5,
      [](YAutomationAdapter& adapter, int32_t sub) { return adapter.GetDefaultValue(sub); });
}

// Built at the first question and dropped by BuildParameterTable, so the reference must not be
// kept beyond that. The identifiers go in by host index, which makes the place in the list the
// index of the parameter.
const YParameterLookup& YHostParameters::GetLookup() {
  if (!lookup_) {
    std::vector<YString> identifiers;
    for (int32_t i = 0; i < hostParameterCount_; ++i) identifiers.push_back(GetParameterID(i));
    lookup_ = std::make_unique<YParameterLookup>(std::move(identifiers));
  }
  return *lookup_;
}

int32_t YHostParameters::FindParameterIndexByID(const YString& id) {
  return GetLookup().Find(id);
}

// Tries the present identifiers first. Only when that fails is `found` written, with the present
// identifier of the parameter that the older name led to, or an empty string if that index belongs
// to no parameter.
int32_t YHostParameters::FindParameterByName(const YString& name, YString* found) {
  const int32_t index = GetLookup().Find(name);
  if (index >= 0) return index;
  const int32_t older = GetLookup().FindOlder(name);
  if (found) *found = GetParameterID(older);
  return older;
}

// ---- To the host

void YHostParameters::SendAutomation(int32_t index, double value) {
  if (plugin_.host) plugin_.host->SendAutomation(index, value);
}

void YHostParameters::SendAllParametersToHost() {
  for (int32_t i = 0; i < parameterCount_; ++i) SendAutomation(i, GetParameter(i));
}

void YHostParameters::HoldParameter(int32_t index) {
  // Nobody would end an edit that begins after the editor was closed.
  if (!plugin_.host || !plugin_.IsEditorVisible()) return;
  // Read before the count is set again: only the first change opens an edit, and later ones just
  // prolong it. The count is set before the host is told, so a value that the host sends back from
  // within BeginEdit already meets a held parameter.
  const bool isHeld = IsHeld(index);
  heldTicks_[index] = kQuietTicks;
  if (!isHeld) plugin_.host->BeginEdit(index);
}

bool YHostParameters::IsHeld(int32_t index) const {
  return index >= 0 && index < hostParameterCount_ && heldTicks_[index] > 0;
}

void YHostParameters::SetParameterFromHost(int32_t index, double value) {
  // While the user holds a parameter, values from the host are dropped, so that they don't pull
  // the control away from him.
  if (!IsHeld(index)) SetParameterIfChanged(index, value);
}

// Expects a call every 50 ms, which makes five ticks a quarter of a second. A count stays full as
// long as the mouse is held; after that it runs 4, 3, 2, 1, 0, and the fifth call ends the edit. A
// new change in between fills it up again.
void YHostParameters::UpdateEdits(const YPluginEditor& editor) {
  // Once the time runs, a button that is pressed is about something else.
  const bool waits =
      std::count(heldTicks_.begin(), heldTicks_.end(), kQuietTicks) > 0 && editor.IsMouseHeld();
  for (int32_t i = 0; i < hostParameterCount_; ++i) {
    if (!IsHeld(i) || (waits && heldTicks_[i] == kQuietTicks)) continue;
    heldTicks_[i] = heldTicks_[i] - 1;
    if (!IsHeld(i) && plugin_.host) plugin_.host->EndEdit(i);
  }
}

// Ends at once what UpdateEdits would let run out, and needs no editor for it.
void YHostParameters::EndEdits() {
  for (int32_t i = 0; i < hostParameterCount_; ++i) {
    if (!IsHeld(i)) continue;
    heldTicks_[i] = 0;
    if (plugin_.host) plugin_.host->EndEdit(i);
  }
}

// ---- To the editor

YHostParameters::Refresh::Refresh(YHostParameters& owner) : parameters(owner) {
  onRequest.AddHandler<&Refresh::Run>(*this);
}

uint32_t YHostParameters::Refresh::Worker::Thread() {
  while (!IsTerminationRequested()) {
    // One is enough, however long it takes until somebody delivers it.
    if (refresh_.requested && !refresh_.posted.exchange(true)) refresh_.onRequest.AddPending({});
    signal.Wait(100);
  }
  return 0;
}

void YHostParameters::Refresh::Run(const YOnNotifyParams&) {
  // Cleared before the adapters are looked at, so a request that arrives during the loop leads to
  // another run instead of getting lost.
  requested = posted = false;
  for (YAutomationAdapter* adapter : parameters.adapters_) {
    // An adapter without this mark is passed over, even if its automation is due. Whoever sets
    // needsAutomation therefore has to ask for a refresh as well, and afterwards.
    if (!adapter->needsRefresh.exchange(false)) continue;
    adapter->UpdateEditor();
    if (adapter->needsAutomation.exchange(false)) adapter->SendAllAutomation();
  }
}

void YHostParameters::NeedUpdateEditor(YAutomationAdapter& adapter) {
  // The mark comes before the request. The other way round, Run could clear the request before it
  // sees the mark, which would then wait for somebody else's request.
  adapter.needsRefresh = true;
  refresh_->requested = true;
}

void YHostParameters::StartEditorUpdates() {
  refresh_->worker.SetPriority(YThread::Lowest);
  refresh_->worker.Resume();
}

// ---- Automation adapters

void YHostParameters::AddAutomationAdapter(std::unique_ptr<YAutomationAdapter> adapter) {
  // Registered before the move, which empties the pointer. The object itself stays where it is, so
  // the address in the list remains valid.
  AddAutomationAdapter(*adapter);
  ownAdapters_.push_back(std::move(adapter));
}

// The list does not own the adapter, which has to live until it is removed. It has no valid host
// index before the next BuildParameterTable.
void YHostParameters::AddAutomationAdapter(YAutomationAdapter& adapter) {
  adapter.plugin = &plugin_;
  adapters_.push_back(&adapter);
}

// Makes adapters for the parameters of an effect, and may be called again, for instance when the
// dynamic ones have changed: what already has an adapter is passed over. The caller has to build
// the table afterwards.
void YHostParameters::CreateParameters(YPlugin& effect, const YString& prefix) {
  YPluginInfo& info = effect.info;
  // Comes before any adapter is made, because the constructor of ParameterEnvelope dereferences
  // it.
  effect.lock = &plugin_.processingLock;
  plugin_.wantsTime = info.flags & kPluginWantsTime;

  int32_t effectIndex = 0;
  YString group;
  const auto createOrdinary = [&](YParameterDescription& record, bool temporary) {
    // Counts every record, also those that get no adapter, and runs on from the fixed to the
    // dynamic ones: behind three fixed records the first dynamic one has index 3.
    const int32_t index = effectIndex++;
    // Stands before the test for active records, since an inactive one ends its group too.
    if (record.Has(kParameterEndsGroup)) group.SetEmpty();
    if (!record.Has(kParameterActive)) return;
    switch (record.kind) {
      case YParameterKind::None:
      case YParameterKind::Text:
        return;
      case YParameterKind::Button:
        throw YException("Invalid plugin parameter type.");
      case YParameterKind::Group:
        // The name applies to the records that follow, even if the group has no switch and so gets
        // no parameter itself.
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
    // Grows only, and leaves null for records that were skipped.
    effectAdapters_.resize(std::max<size_t>(effectAdapters_.size(), index + 1));
    effectAdapters_[index] = adapter.get();
    AddAutomationAdapter(std::move(adapter));
  };
  const auto createSpecial = [&](YSpecialDescription& record, bool temporary) {
    if (record.kind != YSpecialKind::Adapter) {
      // One record may have several adapters, so it is recognised by its address in any of them.
      // The records must therefore stay where they are in memory.
      const bool isThere = std::ranges::any_of(adapters_, [&](const YAutomationAdapter* adapter) {
        const auto* special = dynamic_cast<const ParameterSpecialMainBase*>(adapter);
        return special && &special->description == &record;
      });
      if (isThere) return;
      for (auto& adapter : CreateSpecialParameters(record, effect)) {
        adapter->temporary = temporary;
        adapter->prefix = prefix;
        AddAutomationAdapter(std::move(adapter));
      }
    } else if (YAutomationAdapter* adapter = record.adapter; adapter && !adapter->plugin) {
      // Reached only while the adapter belongs to no plugin. RemoveAdapters clears that pointer,
      // so an adapter that was taken out can be added again.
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

// Takes only kinds that carry a value. The adapter is owned here, and the caller gets a reference
// that lasts until the adapter is removed; the description is given a pointer to it as well.
ParameterBaseCustom& YHostParameters::CreateCustomParameter(YParameterDescription& description,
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

// Null stands for an index out of range, a record without a parameter, or an adapter that was
// removed.
YAutomationAdapter* YHostParameters::FindEffectParameter(int32_t effectIndex) const {
  const bool known = effectIndex >= 0 && static_cast<size_t>(effectIndex) < effectAdapters_.size();
  return known ? effectAdapters_[effectIndex] : nullptr;
}

void YHostParameters::BuildParameterTable() {
  // Stable, so adapters of equal order keep the order in which they were added, and with it their
  // indices.
  std::stable_sort(
      adapters_.begin(), adapters_.end(),
      [](const YAutomationAdapter* a, const YAutomationAdapter* b) { return a->order < b->order; });
  hostParameterCount_ = parameterCount_ = 0;
  for (YAutomationAdapter* adapter : adapters_) {
    // Each adapter begins where the one before ends: counts of 1, 11 and 20 give 0, 1 and 12, and
    // 32 parameters in all.
    adapter->firstIndex = hostParameterCount_;
    hostParameterCount_ += adapter->parameterCount;
    if (!adapter->temporary) parameterCount_ += adapter->parameterCount;
  }
  heldTicks_.resize(hostParameterCount_);
  // Its places are the old host indices.
  lookup_.reset();
  // RemoveAdapters calls this with the lock already held, so it has to be a lock that one thread
  // may take twice.
  const YLocker locker(plugin_.processingLock);
  glides.Build(adapters_);
}

void YHostParameters::DestroyTemporaryAutomationAdapters() {
  guarded("YAudioPlugin::DestroyTemporaryAutomationAdapters", [&] {
    RemoveAdapters([](const YAutomationAdapter& adapter) { return adapter.temporary; });
  });
}

void YHostParameters::ClearAutomationAdapters() {
  // No new refresh is posted from here on, and one that is already under way finds an empty list.
  refresh_->worker.Stop();
  RemoveAdapters([](const YAutomationAdapter&) { return true; });
}

// Works in two steps. Under the lock the adapters leave the list and the table and glides are
// rebuilt without them; only then, with the lock released, are they let go, so that processing
// does not wait for their destruction.
template <class Condition>
void YHostParameters::RemoveAdapters(Condition&& condition) {
  std::vector<YAutomationAdapter*> removed;
  {
    // A block may be gliding one of them.
    const YLocker locker(plugin_.processingLock);
    std::erase_if(adapters_, [&](YAutomationAdapter* adapter) {
      if (!condition(*adapter)) return false;
      removed.push_back(adapter);
      return true;
    });
    BuildParameterTable();
  }
  for (YAutomationAdapter* adapter : removed) {
    // The slot becomes null instead of being erased, since the slots behind it are found by effect
    // index.
    std::replace(effectAdapters_.begin(), effectAdapters_.end(), adapter,
                 static_cast<YAutomationAdapter*>(nullptr));
    // Has to come before the next line, which destroys the adapter if it is owned here. One owned
    // elsewhere lives on, and its single sends then do nothing.
    adapter->plugin = nullptr;
    std::erase_if(ownAdapters_, [&](const auto& own) { return own.get() == adapter; });
  }
}
