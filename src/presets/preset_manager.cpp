#include "presets/preset_manager.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "core/random.h"
#include "io/files/file.h"
#include "io/files/path.h"
#include "io/xml/storable.h"
#include "text/exception.h"

namespace {

int64_t DrawIndex(size_t count) {
  return static_cast<int64_t>(YSharedRandomState::Draw() % count);
}

/// Takes a preset out of the list at random.
YXMLItem DrawPreset(std::vector<YXMLItem*>& presets) {
  const auto drawn = presets.begin() + DrawIndex(presets.size());
  YXMLItem item;
  YPresetManagerBase::ReadCompressedElement(**drawn, item);
  presets.erase(drawn);
  return item;
}

/// How many presets are crossed with the first one.
int CountPartners(int64_t candidates, bool isMulti) {
  if (isMulti) return static_cast<int>(std::clamp<int64_t>(candidates / 2, 1, 8));
  return std::clamp(static_cast<int>(std::pow(candidates, 0.3333)), 1, 5);
}

}  // namespace

bool YPresetBase::GetPresetContent(const YXMLItem& preset, YString& content) const {
  const YString* name = preset.FindAttribute("name");
  if (!name) return false;
  content = name->IsEmpty() ? YString("Unnamed preset") : *name;
  return true;
}

void YPresetManagerBase::StoreCurrentPresetIndex(const YStoreContext& context) {
  int32_t index = currentPresetIndex;
  YStorable::StoreAlways(context, "CurrentPresetIndex", index);
  if (!context.store) currentPresetIndex = index;
}

bool YPresetManagerBase::ReadPresetsFile(YXMLItem& document) const {
  try {
    document.LoadFromFile(GetPresetsFilePath());
    return true;
  } catch (const YException&) {
    return false;
  }
}

bool YPresetManagerBase::LoadPresetByOffset(int32_t offset) {
  YXMLItem document;
  if (!ReadPresetsFile(document)) return false;
  const std::vector<YXMLItem*> presets = CollectPresets(document);
  int64_t index = int64_t{currentPresetIndex} + offset;
  if (index < 0) index = std::max<int64_t>(index + 100 * static_cast<int64_t>(presets.size()), 0);
  return LoadPresetAt(presets, index);
}

bool YPresetManagerBase::LoadRandomPreset() {
  YXMLItem document;
  if (!ReadPresetsFile(document)) return false;
  const std::vector<YXMLItem*> presets = CollectPresets(document);
  return !presets.empty() && LoadPresetAt(presets, DrawIndex(presets.size()));
}

bool YPresetManagerBase::LoadPresetAt(const std::vector<YXMLItem*>& presets, int64_t index) {
  if (presets.empty()) return false;
  index %= static_cast<int64_t>(presets.size());
  ApplyPresetItem(*presets[static_cast<size_t>(index)]);
  // Only now: settings bring an index of their own, from the time when they were saved.
  currentPresetIndex = static_cast<int32_t>(index);
  return true;
}

bool YPresetManagerBase::ApplyPresetItem(YXMLItem& preset) {
  if (!preset.FindAttribute("compressed")) return Load(preset);
  YXMLItem item;
  ReadCompressedElement(preset, item);
  return Load(item);
}

bool YPresetManagerBase::Load(YXMLItem& state) {
  if (!object_.LoadPreset(state)) return false;
  OnChange.AddPending({&sender_});
  return true;
}

int32_t YPresetManagerBase::Randomize() {
  YXMLItem document;
  if (!ReadPresetsFile(document)) return 0;
  const auto find = [&](const YString& folder) {
    return document.FindSubItem("Directory", "Name", folder);
  };
  // The order of the draws is fixed: one state of the generator gives one mix.
  const YXMLItem* const single = find("Randomizer");
  const bool triesMulti = !single || (YSharedRandomState::Draw() & 1);
  const YXMLItem* const multi = triesMulti ? find("Randomizer Multi") : nullptr;
  const YXMLItem& source = multi ? *multi : single ? *single : document;

  std::vector<YXMLItem*> presets = CollectPresets(source);
  const auto count = static_cast<int64_t>(presets.size());
  if (count < 2) return 0;
  YXMLItem mix = DrawPreset(presets);
  for (int i = CountPartners(count, multi); i > 0; --i) {
    YXMLItem partner = DrawPreset(presets);
    mix.Merge(partner, true);
  }
  mix.GetOrAddSubItem("ActivePreset").SetAttribute("Edit", "1");

  // The mix is none of the presets, so stepping goes on from where it was.
  const int32_t current = currentPresetIndex;
  if (!Load(mix)) return 0;
  currentPresetIndex = current;
  const int64_t weight = multi ? count * count : count;
  return static_cast<int32_t>(std::min<int64_t>(weight, std::numeric_limits<int32_t>::max()));
}

void YPresetManagerBase::SaveNewPreset(const YString& presetName) {
  YXMLItem preset = MakePreset(presetName);
  YXMLItem document;
  ChangePresets(document, [&](YXMLItem& present) {
    present.AddSubItem({}) = std::move(preset);
    return true;
  });
}

YXMLItem YPresetManagerBase::MakePreset(const YString& presetName) const {
  YXMLItem preset("preset");
  object_.StorePreset(preset);
  if (!presetName.IsEmpty()) preset.SetAttribute("name", presetName);
  return preset;
}

YString YPresetManagerBase::GetPresetsFilePath() const {
  const YString folder = YFile::GetSystemPath(YSystemFolder::UserData);
  const YString path = YPath::Combine(folder, GetPresetsFileName());
  const YString pending = YPath::Combine(YPath::GetDirectory(folder), GetPresetsFileName());
  if (YFile::Exists(pending)) {
    // A file that can't be merged stays, and the next call tries again.
    guarded("YPresetManagerBase::GetPresetsFilePath", [&] {
      MergePresetsFile(path, pending, 0);
      YFile::Delete(pending);
    });
  }
  return path;
}
