/*
 * Mirrors the folders of a presets document as tree items, each of which builds its own children.
 * The items refer to the XML elements, so the document must outlive them.
 */
#include "presets/window/preset_tree.h"

#include "io/xml/xml_item.h"
#include "text/translation.h"

YPresetTree::YPresetTree(YXMLItem& folder) : folder_(folder) {
  if (folder.GetParent()) {
    content = YContentDataRef::FromText(folder.GetRequiredAttribute("Name"));
  } else {
    content = YContentDataRef::FromText(Translate("Default"));
    content.MakeUnique().font = YStdFont::Italic;
  }
  for (YXMLItemIterator folders(folder, "Directory"); YXMLItem* item = folders.Next();) {
    AddItem(std::make_unique<YPresetTree>(*item));
  }
}

YPresetTree* YPresetTree::FindById(const YXMLItem* id) {
  // Compares addresses, so folders of the same name stay apart.
  if (&folder_ == id) return this;
  for (const auto& child : GetChildren()) {
    if (YPresetTree* const found = static_cast<YPresetTree&>(*child).FindById(id)) return found;
  }
  return nullptr;
}
