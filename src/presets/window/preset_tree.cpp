#include "presets/window/preset_tree.h"

#include "io/xml/xml_item.h"
#include "text/translation.h"

void YPresetTree::Build(YXMLItem& folder) {
  element = &folder;
  for (YXMLItemIterator folders(folder, "Directory"); YXMLItem* item = folders.Next();) {
    auto child = std::make_unique<YPresetTree>();
    child->parent = this;
    child->depth = depth + 1;
    child->name = item->GetRequiredAttribute("Name");
    child->Build(*item);
    if (!children.IsEmpty()) {
      child->previous = children[children.Count() - 1].get();
      child->previous->next = child.get();
    }
    children.Append(std::move(child));
  }
}

std::unique_ptr<YPresetTree> YPresetTree::RemoveChild(int32_t index) {
  std::unique_ptr<YPresetTree> child = children.RemoveAt(index);
  if (child->previous) child->previous->next = child->next;
  if (child->next) child->next->previous = child->previous;
  child->parent = child->next = child->previous = nullptr;
  return child;
}

YPresetTree* YPresetTree::FindById(const YXMLItem* id) {
  if (element == id) return this;
  for (const auto& child : children) {
    if (YPresetTree* found = child->FindById(id)) return found;
  }
  return nullptr;
}

YString YPresetTree::GetText() const {
  return parent ? name : Translate("Default");
}

std::optional<YStdFont> YPresetTree::GetFont() const {
  if (parent) return std::nullopt;
  return YStdFont::Italic;
}
