// The presets file and the document in it.
#include <span>
#include <string>
#include <unordered_map>

#include "io/files/file.h"
#include "io/files/file_lock.h"
#include "io/files/memory_stream.h"
#include "io/files/path.h"
#include "io/xml/hexa_stream.h"
#include "io/xml/xml_item.h"
#include "presets/preset_manager.h"
#include "text/exception.h"
#include "text/formatter.h"

namespace {

void Collect(const YXMLItem& folder, std::vector<YXMLItem*>& presets) {
  for (YXMLItemIterator own(folder, "preset"); YXMLItem* preset = own.Next();) {
    presets.push_back(preset);
  }
  for (YXMLItemIterator folders(folder, "Directory"); const YXMLItem* child = folders.Next();) {
    Collect(*child, presets);
  }
}

/// What tells an element from others of its kind in the same folder. Only the case of A-Z makes no
/// difference: a preset that is taken for another one is lost.
std::u16string GetFolderKey(const YXMLItem& folder) {
  return folder.GetRequiredAttribute("Name").ToLower().ToStdWide();
}

/// Colours and envelopes have no names: such a preset is known by all that it holds, but for the
/// mark of the exchange with other users.
std::u16string GetPresetKey(const YXMLItem& preset) {
  if (const YString* const name = preset.FindAttribute("name")) return name->ToLower().ToStdWide();
  YXMLItem content = preset;
  content.RemoveAttribute("ExchangeIndex");
  YMemoryStream text;
  content.SaveToStream(text, true);
  const std::span<const uint8_t> bytes = text.GetDataBlock().Bytes();
  return u'\0' + std::u16string(bytes.begin(), bytes.end());  // no name begins so
}

/// The children of a folder by their keys.
class ChildTable {
 public:
  using GetKey = std::u16string (*)(const YXMLItem& item);
  ChildTable(const YXMLItem& folder, const YString& element, GetKey getKey) : getKey_(getKey) {
    for (YXMLItemIterator items(folder, element); YXMLItem* item = items.Next();) {
      items_.emplace(getKey(*item), item);
    }
  }

  /// The one that stands for an element of another folder, or null.
  YXMLItem* Find(const YXMLItem& item) const {
    const auto found = items_.find(getKey_(item));
    return found == items_.end() ? nullptr : found->second;
  }

 private:
  GetKey getKey_;
  std::unordered_map<std::u16string, YXMLItem*> items_;
};

/// Without this, data that holds nothing would pass for a preset without settings, or for a file
/// whose presets have all been taken.
void CheckNotBlank(const YXMLItem& document) {
  if (document.GetName().IsEmpty()) {
    throw YException(Translate("The XML does not contain any elements."));
  }
}

void ChangeDocument(const YString& path, YXMLItem& document,
                    const YPresetManagerBase::Change& change) {
  YFile::CreatePath(YPath::GetDirectory(path));
  const YFileLock lock(path);
  YPresetManagerBase::LoadPresetsFile(path, document);
  if (!change(document)) return;
  if (document.GetName().IsEmpty()) document.SetName("presets");
  document.SaveToFile(path);
}

}  // namespace

void YPresetManagerBase::LoadPresetsFile(const YString& path, YXMLItem& document) {
  if (!YFile::Exists(path)) return;
  try {
    document.LoadWholeFile(path);
  } catch (const YException& exception) {
    throw YException(YFormat(Translate("The presets file \"{0}\" can't be read. It stays as it is: "
                                       "mend it, or move it away to begin anew. {1}"),
                             path, exception.message));
  }
}

void YPresetManagerBase::ChangePresetsFile(const YString& path, const Change& change) {
  YXMLItem document;
  ChangeDocument(path, document, change);
}

void YPresetManagerBase::ChangePresets(YXMLItem& document, const Change& change) const {
  ChangeDocument(GetPresetsFilePath(), document, [&](YXMLItem& present) {
    if (present.GetName().IsEmpty()) present.SetName(name + "presets");
    CompressPresets(present);
    if (!change(present)) return false;
    CompressPresets(present);
    return true;
  });
}

std::vector<YXMLItem*> YPresetManagerBase::CollectPresets(const YXMLItem& folder) {
  std::vector<YXMLItem*> presets;
  Collect(folder, presets);
  return presets;
}

int32_t YPresetManagerBase::CompressPresets(YXMLItem& document) {
  int32_t count = 0;
  for (YXMLTreeIterator items(document); YXMLItem* item = items.Next();) {
    if (!item->GetName().EqualsNoCase("preset")) continue;
    const YString* name = item->FindAttribute("name");
    if (!name) return 0;
    if (item->FindAttribute("compressed")) continue;

    YMemoryStream stream;
    item->SaveToCompressedStream(stream);
    stream.Seek(0);
    YXMLItem packed(item->GetName());
    packed.SetAttribute("compressed", "1");
    packed.SetAttribute("name", *name);
    // The exchange must see where a preset comes from.
    if (const YString* mark = item->FindAttribute("ExchangeIndex")) {
      packed.SetAttribute("ExchangeIndex", *mark);
    }
    YHexaStream::EncodeFromStream(packed, stream, false);
    *item = std::move(packed);
    ++count;
  }
  return count;
}

void YPresetManagerBase::ReadCompressedElement(const YXMLItem& preset, YXMLItem& item) {
  if (!preset.FindAttribute("compressed")) {
    item = preset;
    return;
  }
  try {
    YMemoryStream stream;
    YHexaStream::DecodeToStream(preset, stream, false);
    item = YXMLItem();
    item.LoadFromCompressed(stream);
    CheckNotBlank(item);
  } catch (const YException& exception) {
    // Who steps through presets doesn't see which one it is.
    throw YException(YFormat(Translate("The preset \"{0}\" is damaged: replace or delete it. {1}"),
                             preset.GetAttributeOrDefault("name", {}), exception.message));
  }
}

int32_t YPresetManagerBase::SetExchangeIndex(YXMLItem& folder, bool overwrite,
                                             int32_t exchangeIndex) {
  const YString mark = YString::FromInteger(exchangeIndex);
  int32_t count = 0;
  for (YXMLItem* preset : CollectPresets(folder)) {
    if (!overwrite && preset->FindAttribute("ExchangeIndex")) continue;
    preset->SetAttribute("ExchangeIndex", mark);
    ++count;
  }
  return count;
}

int32_t YPresetManagerBase::MergeDirectory(YXMLItem& target, YXMLItem& source,
                                           int32_t exchangeIndex) {
  const YString mark = YString::FromInteger(exchangeIndex);
  int32_t count = 0;
  const ChildTable presets(target, "preset", GetPresetKey);
  for (YXMLItemIterator items(source, "preset"); YXMLItem* preset = items.Next();) {
    if (presets.Find(*preset)) continue;
    preset->SetAttribute("ExchangeIndex", mark);
    target.AddSubItem({}) = std::move(*preset);
    ++count;
  }
  const ChildTable folders(target, "Directory", GetFolderKey);
  for (YXMLItemIterator items(source, "Directory"); YXMLItem* folder = items.Next();) {
    if (YXMLItem* present = folders.Find(*folder)) {
      count += MergeDirectory(*present, *folder, exchangeIndex);
    } else {
      count += SetExchangeIndex(*folder, true, exchangeIndex);
      target.AddSubItem({}) = std::move(*folder);
    }
  }
  return count;
}

int32_t YPresetManagerBase::MergePresetsFile(const YString& target, const YString& source,
                                             int32_t exchangeIndex) {
  YXMLItem added;
  added.LoadWholeFile(source);
  CheckNotBlank(added);
  int32_t count = 0;
  ChangePresetsFile(target, [&](YXMLItem& document) {
    count = MergeDirectory(document, added, exchangeIndex);
    return count > 0;
  });
  return count;
}
