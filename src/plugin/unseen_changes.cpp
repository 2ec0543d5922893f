#include "plugin/unseen_changes.h"

#include <utility>

#include "io/xml/storable.h"
#include "plugin/audio_plugin.h"
#include "plugin/plugin_editor.h"

void YUnseenChanges::Start() {
  stored_.reset();
  ticksToWait_ = 0;
}

void YUnseenChanges::Tick() {
  if (ticksToWait_ > 0) {
    --ticksToWait_;
  } else {
    constexpr int32_t kQuarterSecond = 5;
    ticksToWait_ = kQuarterSecond - 1;
    Compare(false);
  }
}

void YUnseenChanges::Compare(bool isLast) {
  if (!plugin_.host) return;
  YXMLItem settings, unseen;
  {
    constexpr uint32_t kPatience = 50;
    const YTryLocker locker(plugin_.settingsLock, isLast ? kPatience : 0);
    if (!locker) return;
    // The host knows what it has loaded.
    if (std::exchange(stateLoads_, plugin_.stateLoads) != plugin_.stateLoads) stored_.reset();
    plugin_.Store(Saving(settings));
    if (settings == stored_) return;
    unseen = settings;
    RemoveParameters(unseen);
  }
  const bool isChange = stored_ && unseen != unseen_;
  // A drag is one change, however long it takes.
  if (isChange && !isLast && plugin_.editor->IsMouseHeld()) return;
  stored_ = std::move(settings);
  unseen_ = std::move(unseen);
  if (!isChange) return;
  // Settings hold some objects as a whole, and the host may be automating one of them.
  constexpr int32_t kSecond = 20;
  ticksToWait_ = kSecond;
  plugin_.host->ReportChange();
}

void YUnseenChanges::RemoveParameters(YXMLItem& settings) {
  for (int32_t i = 0; i < plugin_.parameters.GetParameterCount(); ++i) {
    plugin_.parameters.StoreParameterAt(i, 0, settings);
  }
  settings.RemoveAttribute("Bypass");  // the host hears of that, too
}
