#pragma once

#include <memory>

#include "gui/controls/tree_control.h"

class YXMLItem;

/// A folder of a presets document as tree controls show it, with the folders in it. The root stands
/// for the document itself. It is made anew when the document changes.
class YPresetTree : public YTreeControlItem {
 public:
  /// Makes the items for a document and its folders.
  explicit YPresetTree(YXMLItem& folder);

  /// The item that stands for an element, or null.
  YPresetTree* FindById(const YXMLItem* id);
  YXMLItem& GetFolder() const { return folder_; }

 private:
  YXMLItem& folder_;
};
