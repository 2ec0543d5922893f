#pragma once

#include <memory>
#include <optional>

#include "gui/draw/style_items.h"
#include "text/list.h"
#include "text/string.h"

class YXMLItem;

/// A folder of a presets document as tree controls show it, with the folders in it. The root stands
/// for the document itself.
struct YPresetTree {
  /// What tree controls know about an item.
  enum Flags : uint8_t { Checked = 1, Enabled = 4, Open = 16, HasCheckBox = 32 };

  /// Appends the folders of an element, each with its own. The document must outlive the tree.
  void Build(YXMLItem& folder);
  /// Takes a folder out and hands it over.
  std::unique_ptr<YPresetTree> RemoveChild(int32_t index);
  /// The node that stands for an element, or null.
  YPresetTree* FindById(const YXMLItem* id);
  /// What tree controls show, and in which of the style's fonts. Folders have that of the control.
  YString GetText() const;
  std::optional<YStdFont> GetFont() const;

  uint8_t flags = Enabled | Open | HasCheckBox;
  YPresetTree* parent = nullptr;
  YPresetTree* next = nullptr;
  YPresetTree* previous = nullptr;
  int32_t depth = 0;
  YOwnedList<YPresetTree> children;
  YString name;
  YXMLItem* element = nullptr;
};
