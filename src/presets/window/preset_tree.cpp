#include "presets/window/preset_tree.h"

#include "io/xml/xml_item.h"
#include "text/translation.h"

YPresetTree::YPresetTree(YXMLItem& folder) : folder_(folder) {
  for (YXMLItemIterator folders(folder, "Directory"); YXMLItem* item = folders.Next();) {
    item->GetRequiredAttribute("Name");
    AddItem(std::make_unique<YPresetTree>(*item));
  }
}

YPresetTree* YPresetTree::FindById(const YXMLItem* id) {
  if (&folder_ == id) return this;
  for (const auto& child : GetChildren()) {
    if (YPresetTree* const found = static_cast<YPresetTree&>(*child).FindById(id)) return found;
  }
  return nullptr;
}

YString YPresetTree::GetText() const {
  return folder_.GetAttributeOrDefault("Name", {});
}

YContentDataRef YPresetTree::GetContent() const {
  if (GetParent()) return YContentDataRef::FromText(GetText());
  YContentDataRef content = YContentDataRef::FromText(Translate("Default"));
  content.MakeUnique().font = YStdFont::Italic;
  return content;
}
