#pragma once

#include <memory>

#include "gui/controls/tree_control.h"

class YXMLItem;

/// A folder of a presets document as tree controls show it, with the folders in it. The root stands
/// for the document itself.
class YPresetTree : public YTreeControlItem {
 public:
  /// Makes the items for a document and its folders. The document must outlive them.
  explicit YPresetTree(YXMLItem& folder);

  /// The item that stands for an element, or null.
  YPresetTree* FindById(const YXMLItem* id);
  YXMLItem& GetFolder() const { return folder_; }

  /// The folder's name as it is now.
  YString GetText() const override;
  YContentDataRef GetContent() const override;

 private:
  YXMLItem& folder_;
};
