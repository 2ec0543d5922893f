/*
 * Tracks which preset an object holds and gives it another one: by step, at random, or by crossing
 * several. Each of these reads the presets file afresh, lists its presets, and passes an expanded
 * state to `Load`, which records the new place only once the object has accepted it. A place pairs
 * an index with an escaped path, so that a preset can be found again after the file has changed.
 * The place is copied in and out under a lock, while a separate count of loads tells
 * `YPresetLibrary` whether a draft is outdated.
 */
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

// `count` must not be 0, as the remainder would be undefined; callers rule out an empty list
// first.
size_t DrawIndex(size_t count) {
  return YSharedRandomState::Draw() % count;
}

/// Takes a preset out of the list at random.
YXMLItem DrawPreset(std::vector<YXMLItem*>& presets) {
  // Erasing the entry keeps a later draw from returning the same element, which itself stays in
  // its document.
  const auto drawn = presets.begin() + static_cast<ptrdiff_t>(DrawIndex(presets.size()));
  YXMLItem item;
  YPresetManagerBase::ReadCompressedElement(**drawn, item);
  presets.erase(drawn);
  return item;
}

/// How many presets are crossed with the first one.
int CountPartners(int64_t candidates, bool isMulti) {
  if (isMulti) return static_cast<int>(std::clamp<int64_t>(candidates / 2, 1, 8));
  // The cast cuts off the fraction: 30 candidates give 3.1, so 3 partners. Two candidates give 1
  // in either branch, so a list of two or more never runs dry.
  return std::clamp(static_cast<int>(std::pow(candidates, 0.3333)), 1, 5);
}

/// Empty for kinds without names.
YString GetPath(const YXMLItem& preset) {
  // Within a part, backslashes are doubled before slashes are escaped; the other order would
  // double the backslash just added. "A/B" in the folder "Drums" becomes "/Drums/A\/B".
  const YString* const name = preset.FindAttribute("name");
  if (!name) return {};
  YString path;
  const auto addInFront = [&](YString part) {
    part.ReplaceChar(u'\\', "\\\\");
    part.ReplaceChar(u'/', "\\/");
    path = "/" + part + path;
  };
  addInFront(*name);
  const YXMLItem* folder = preset.GetParent();
  // The root has no parent and stays out of the path, so a preset outside of all folders is just
  // "/Wide".
  for (; folder && folder->GetParent(); folder = folder->GetParent()) {
    addInFront(folder->GetAttributeOrDefault("Name", {}));
  }
  return path;
}

std::vector<YXMLItem*> CollectAllPresets(const YXMLItem& element) {
  const YXMLItem* root = &element;
  while (root->GetParent()) root = root->GetParent();
  return YPresetManagerBase::CollectPresets(*root);
}

/// The index of a preset that was there before, or -1 when it is gone or one of several.
int64_t FindAgain(const std::vector<YXMLItem*>& presets, const YPresetManagerBase::Place& place) {
  const auto isSame = [&](const YXMLItem* preset) { return GetPath(*preset) == place.path; };
  const auto index = static_cast<size_t>(place.index);
  // An index of -1 turns into a huge `size_t` and fails the bounds check. Looking here first also
  // settles presets with equal paths, which the search below would reject.
  if (index < presets.size() && isSame(presets[index])) return place.index;
  if (place.path.IsEmpty() || std::ranges::count_if(presets, isSame) != 1) return -1;
  return std::ranges::find_if(presets, isSame) - presets.begin();
}

/// The part of a path that is the preset's own.
YString GetLastPart(const YString& path) {
  int32_t start = 0;
  for (int32_t i = 0; i < path.Length(); ++i) {
    if (path[i] == u'/') start = i;
    // Skips the escaped character, so that "/Drums/A\/B" yields "/A\/B" and not "/B".
    if (path[i] == u'\\') ++i;
  }
  return path.Mid(start);
}

/// Whether one of the same name stands where a preset was: its folder was renamed.
bool IsStillThere(const std::vector<YXMLItem*>& presets, const YPresetManagerBase::Place& place) {
  const auto index = static_cast<size_t>(place.index);
  return index < presets.size() && GetLastPart(GetPath(*presets[index])) == GetLastPart(place.path);
}

constexpr YString kIndex = "CurrentPresetIndex", kPath = "CurrentPreset";

void StorePlace(const YStoreContext& context, YPresetManagerBase::Place& place) {
  // An index without a path clears the old path, which would otherwise be paired with the wrong
  // index.
  if (!context.store && context.item.FindAttribute(kIndex)) {
    place.path = context.item.GetAttributeOrDefault(kPath, {});
  }
  YStorable::StoreAlways(context, kIndex, place.index);
  if (!context.store) return;
  // The element may still carry the path of an earlier place.
  if (place.path.IsEmpty()) {
    context.item.RemoveAttribute(kPath);
  } else {
    context.item.SetAttribute(kPath, place.path);
  }
}

}  // namespace

bool YPresetManagerBase::GetPresetContent(const YXMLItem& preset, YString& content) {
  const YString* name = preset.FindAttribute("name");
  if (!name) return false;
  content = name->IsEmpty() ? YString("Unnamed preset") : *name;
  return true;
}

// ---- The current preset

YPresetManagerBase::Place YPresetManagerBase::GetCurrentPlace() const {
  const YLocker locker(placeLock_);
  return place_;
}

void YPresetManagerBase::SetCurrentPlace(Place place) {
  const YLocker locker(placeLock_);
  place_ = std::move(place);
}

YPresetManagerBase::Place YPresetManagerBase::Locate(const YXMLItem& preset) {
  const std::vector<YXMLItem*> presets = CollectAllPresets(preset);
  // Compares addresses, not content, so that each of several equal presets gets its own index.
  const auto found = std::ranges::find(presets, &preset);
  const auto index = found == presets.end() ? -1 : found - presets.begin();
  return {static_cast<int32_t>(index), GetPath(preset)};
}

YXMLItem* YPresetManagerBase::FindPreset(const YXMLItem& element, const Place& place) {
  const std::vector<YXMLItem*> presets = CollectAllPresets(element);
  const int64_t index = FindAgain(presets, place);
  return index < 0 ? nullptr : presets[static_cast<size_t>(index)];
}

void YPresetManagerBase::StoreCurrentPresetIndex(const YStoreContext& context) {
  Place place = GetCurrentPlace();
  StorePlace(context, place);
  // Saving changes neither the place nor the count; reading settings counts as a load, so a draft
  // made before doesn't become the current preset.
  if (context.store) return;
  SetCurrentPlace(std::move(place));
  ++loads_;
}

// ---- Loading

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
  if (presets.empty()) return false;
  const auto count = static_cast<int64_t>(presets.size());
  const Place place = GetCurrentPlace();
  int64_t index = FindAgain(presets, place);
  if (index < 0) {
    // Say B is deleted from A, B, C at index 1. C now has index 1, so stepping forward starts from
    // 0 and arrives at C, while stepping back goes from 1 to A.
    index = place.index;
    // Where it was deleted, the following one has taken its place.
    if (offset > 0 && !place.path.IsEmpty() && !IsStillThere(presets, place)) --index;
  }
  index += offset;
  // Keeps the remainder from being negative: with 4 presets, -1 becomes 399, and 399 % 4 is 3, the
  // last one.
  if (index < 0) index = std::max<int64_t>(index + 100 * count, 0);
  for (int64_t i = 0; i < count; ++i) {
    const YXMLItem& preset = *presets[static_cast<size_t>(index % count)];
    try {
      if (ApplyPresetItem(preset)) return true;
    } catch (const YException&) {
      // The song goes on: the next step of a foot switch, which shows no message, leads further.
      SetCurrentPreset(preset);
      throw;
    }
    // Adding `count - 1` is one step back in the remainder, so presets that the object refuses are
    // passed in the direction of travel.
    index += offset < 0 ? count - 1 : 1;
  }
  return false;
}

bool YPresetManagerBase::LoadRandomPreset() {
  YXMLItem document;
  if (!ReadPresetsFile(document)) return false;
  std::vector<YXMLItem*> presets = CollectPresets(document);
  while (!presets.empty()) {
    const auto drawn = presets.begin() + static_cast<ptrdiff_t>(DrawIndex(presets.size()));
    if (ApplyPresetItem(**drawn)) return true;
    // A refused preset leaves the list, so the loop ends even if the object takes none.
    presets.erase(drawn);
  }
  return false;
}

bool YPresetManagerBase::ApplyPresetItem(const YXMLItem& preset) {
  YXMLItem state;
  ReadCompressedElement(preset, state);
  // The place comes from `preset`, since the expanded `state` isn't part of the document.
  return Load(state, Locate(preset));
}

bool YPresetManagerBase::Load(YXMLItem& state, Place place) {
  // Settings bring the place from the time when they were saved.
  StorePlace(Saving(state), place);
  // A refusal leaves place and count as they were, and posts no event.
  if (!object_.LoadPreset(state)) return false;
  SetCurrentPlace(std::move(place));
  ++loads_;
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
  // Without "Randomizer" nothing is drawn here; with it, the lowest bit decides whether
  // "Randomizer Multi" is tried.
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
  if (!Load(mix, GetCurrentPlace())) return 0;
  // The square is computed in 64 bits and capped: 50,000 presets would give 2,500,000,000, too
  // much for `int32_t`.
  const int64_t weight = multi ? count * count : count;
  return static_cast<int32_t>(std::min<int64_t>(weight, std::numeric_limits<int32_t>::max()));
}

void YPresetManagerBase::AddPreset(YXMLItem preset) {
  YXMLItem document;
  ChangePresets(document, [&](YXMLItem& present) {
    present.AddSubItem({}) = std::move(preset);
    return true;
  });
}

YXMLItem YPresetManagerBase::MakePreset(const YString& presetName) const {
  YXMLItem preset("preset");
  object_.StorePreset(preset);
  preset.RemoveAttribute(kPath);  // nobody needs to know what was loaded before
  // Set after the object has stored its state, so this name wins over one written there.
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
      // An exception here skips the deletion, so the pending file is lost only after its presets
      // were merged.
      MergePresetsFile(path, pending, 0);
      YFile::Delete(pending);
    });
  }
  return path;
}
