#include "presets/preset_library.h"

#include <algorithm>

#include "io/xml/xml_item.h"
#include "presets/preset_manager.h"
#include "text/exception.h"

namespace {

/// Tells in exported files whose presets they hold. Older files don't say.
constexpr YString kKind = "Kind";

bool IsFolder(const YXMLItem& item) {
  return !item.GetParent() || item.GetName().EqualsNoCase("Directory");
}

/// The exchange with other users marks presets by itself.
YXMLItem WithoutMarks(YXMLItem item) {
  item.RemoveAttribute("ExchangeIndex");
  for (YXMLItem* const preset : YPresetManagerBase::CollectPresets(item)) {
    preset->RemoveAttribute("ExchangeIndex");
  }
  return item;
}

/// Folders are known by their names, presets by all that they hold.
bool StandsFor(const YXMLItem& item, const YXMLItem& shown) {
  if (!IsFolder(shown)) return WithoutMarks(item) == WithoutMarks(shown);
  return IsFolder(item) &&
         item.GetAttributeOrDefault("Name", {}) == shown.GetAttributeOrDefault("Name", {});
}

/// The element of another version of the document that stands for the one shown, or null. Of
/// several that are alike it is the same one: the second, or the third.
YXMLItem* FindAgain(YXMLItem& document, const YXMLItem& shown) {
  if (!shown.GetParent()) return &document;
  YXMLItem* const folder = FindAgain(document, *shown.GetParent());
  if (!folder) return nullptr;
  int alike = 0;
  for (const YXMLItem* item = shown.GetPrevious(); item; item = item->GetPrevious()) {
    if (StandsFor(*item, shown)) ++alike;
  }
  for (YXMLItem& item : folder->SubItems()) {
    if (StandsFor(item, shown) && alike-- == 0) return &item;
  }
  return nullptr;
}

/// Somebody may have put more into a folder than the user agrees to lose.
bool HoldsMore(const YXMLItem& present, const YXMLItem& shown) {
  return WithoutMarks(present) != WithoutMarks(shown);
}

/// Windows can't show folders without a name.
void CheckFolders(const YXMLItem& document) {
  for (YXMLItemIterator folders(document, "Directory"); const YXMLItem* folder = folders.Next();) {
    folder->GetRequiredAttribute("Name");
    CheckFolders(*folder);
  }
}

}  // namespace

YPresetLibrary::YPresetLibrary(YPresetManagerBase& manager)
    : manager_(manager), document_(std::make_unique<YXMLItem>()) {}

YPresetLibrary::~YPresetLibrary() = default;

void YPresetLibrary::Read() {
  const YString path = manager_.GetPresetsFilePath();
  auto document = std::make_unique<YXMLItem>();
  YPresetManagerBase::LoadPresetsFile(path, *document);
  if (document->GetName().IsEmpty()) document->SetName(manager_.name + "presets");
  CheckFolders(*document);
  document_ = std::move(document);
  if (YPresetManagerBase::CompressPresets(*document_) == 0) return;
  try {
    YPresetManagerBase::ChangePresetsFile(
        path, [](YXMLItem& present) { return YPresetManagerBase::CompressPresets(present) > 0; });
  } catch (const YException&) {
    // Those who may only read the file can still load what is in it.
  }
}

YXMLItem* YPresetLibrary::ReadAgain(const YXMLItem& shown) {
  YPresetLibrary present(manager_);
  present.Read();
  YXMLItem* const same = FindAgain(*present.document_, shown);
  document_ = std::move(present.document_);
  return same;
}

YXMLItem* YPresetLibrary::FindCurrentPreset() const {
  return manager_.FindCurrentPreset(*document_);
}

YXMLItem* YPresetLibrary::MakeCurrent(YXMLItem* preset, uint32_t loads) {
  if (preset && loads == manager_.GetLoadCount()) manager_.SetCurrentPreset(*preset);
  return preset;
}

/// Without an element when there is nothing, or nothing that can be read.
YXMLItem YPresetLibrary::ReadPresent() const {
  try {
    YXMLItem document;
    YPresetManagerBase::LoadPresetsFile(manager_.GetPresetsFilePath(), document);
    return document;
  } catch (const YException&) {
    return YXMLItem();
  }
}

/// One without a name is known by all that it holds, which is the same then.
void YPresetLibrary::LoadPreset(const YXMLItem& preset) const {
  const YXMLItem document = ReadPresent();
  const YXMLItem* const present =
      preset.FindAttribute("name")
          ? YPresetManagerBase::FindPreset(document, YPresetManagerBase::Locate(preset))
          : nullptr;
  manager_.ApplyPresetItem(present ? *present : preset);
}

void YPresetLibrary::ExportFolder(const YXMLItem& folder, const YString& path) const {
  YXMLItem document = ReadPresent();
  const YXMLItem* const present =
      document.GetName().IsEmpty() ? nullptr : FindAgain(document, folder);
  YXMLItem exported = present ? *present : folder;
  exported.SetAttribute(kKind, manager_.name);
  exported.SaveToFile(path);
}

YXMLItem* YPresetLibrary::Change(const YXMLItem& shown, const Action& action) {
  auto document = std::make_unique<YXMLItem>();
  YXMLItem* left = nullptr;
  const YXMLItem* current = nullptr;
  manager_.ChangePresets(*document, [&](YXMLItem& present) {
    CheckFolders(present);
    current = manager_.FindCurrentPreset(present);
    if (YXMLItem* const found = FindAgain(present, shown)) left = action(*found);
    return left != nullptr;
  });
  document_ = std::move(document);
  // Unless it is gone, its place or its folder may be another one now.
  if (left && std::ranges::count(YPresetManagerBase::CollectPresets(*document_), current) > 0) {
    manager_.SetCurrentPreset(*current);
  }
  return left;
}

YPresetLibrary::Draft YPresetLibrary::MakeDraft() const {
  const uint32_t loads = manager_.GetLoadCount();
  return {manager_.MakePreset({}), loads};
}

YXMLItem* YPresetLibrary::AddPreset(const YXMLItem& folder, const YString& name, Draft draft) {
  if (!name.IsEmpty()) draft.preset.SetAttribute("name", name);
  YXMLItem* const added = Change(folder, [&](YXMLItem& present) {
    YXMLItem& item = present.AddSubItem({});
    item = std::move(draft.preset);
    return &item;
  });
  return MakeCurrent(added, draft.loads);
}

YXMLItem* YPresetLibrary::ReplacePreset(const YXMLItem& preset, Draft draft) {
  return MakeCurrent(ReplacePreset(preset, std::move(draft.preset)), draft.loads);
}

YXMLItem* YPresetLibrary::ReplacePreset(const YXMLItem& preset, YXMLItem state) {
  // All else belongs to the state that goes.
  for (const YString& kept : {YString("name"), YString("ExchangeIndex")}) {
    if (const YString* const value = preset.FindAttribute(kept)) state.SetAttribute(kept, *value);
  }
  return Change(preset, [&](YXMLItem& present) {
    present = std::move(state);
    return &present;
  });
}

YXMLItem* YPresetLibrary::AddFolder(const YXMLItem& parent, const YString& name) {
  return Change(parent, [&](YXMLItem& present) {
    YXMLItem& folder = present.AddSubItem("Directory");
    folder.SetAttribute("Name", name);
    return &folder;
  });
}

YXMLItem* YPresetLibrary::RenameFolder(const YXMLItem& folder, const YString& name) {
  return Change(folder, [&](YXMLItem& present) {
    present.SetAttribute("Name", name);
    return &present;
  });
}

YXMLItem* YPresetLibrary::Remove(const YXMLItem& item) {
  return Change(item, [&](YXMLItem& present) -> YXMLItem* {
    if (HoldsMore(present, item)) return nullptr;
    YXMLItem* const folder = present.GetParent();
    present.Remove();
    return folder;
  });
}

void YPresetLibrary::ReadFolder(const YString& path, YXMLItem& folder) const {
  if (!folder.LoadWholeFile(path))
    throw YException(Translate("The XML does not contain any elements."));
  if (folder.GetAttributeOrDefault(kKind, manager_.name) != manager_.name)
    throw YException(Translate("It holds no presets for this window."));
  CheckFolders(folder);
}

int32_t YPresetLibrary::RemoveUnnamed(YXMLItem& folder) {
  int32_t count = 0;
  for (YXMLItem* item = folder.GetFirst(); item;) {
    YXMLItem* const next = item->GetNext();
    if (!item->GetName().EqualsNoCase("preset")) {
      count += RemoveUnnamed(*item);
    } else if (!item->FindAttribute("name")) {
      item->Remove();
      ++count;
    }
    item = next;
  }
  return count;
}

YXMLItem* YPresetLibrary::ReplaceContent(const YXMLItem& folder, const YXMLItem& other) {
  return Change(folder, [&](YXMLItem& present) -> YXMLItem* {
    if (HoldsMore(present, folder)) return nullptr;
    // The old presets go last: a new one in the memory of the current one would pass for it.
    std::vector<YXMLItem*> old;
    for (YXMLItem& item : present.SubItems()) old.push_back(&item);
    present.CopySubItems(other);
    for (YXMLItem* const item : old) item->Remove();
    return &present;
  });
}
