/*
 * Builds a small document of folders and presets, makes a tree of it and checks which elements
 * become items, what text these show and how a folder without a name is refused.
 */
#include "presets/window/preset_tree.h"

#include <gtest/gtest.h>

#include "io/xml/xml_item.h"
#include "support/printers.h"

namespace {

TEST(PresetTree, ShowsTheFoldersOfADocument) {
  YXMLItem document("presets");
  const auto add = [](YXMLItem& to, const YString& name) -> YXMLItem& {
    YXMLItem& folder = to.AddSubItem("Directory");
    folder.SetAttribute("Name", name);
    return folder;
  };
  YXMLItem& inner = add(add(document, "A"), "Inner");
  document.AddSubItem("preset");
  add(document, "B");

  YPresetTree root(document);
  ASSERT_EQ(root.GetChildren().size(), 2u);
  const YPresetTree* const node = root.FindById(&inner);
  ASSERT_TRUE(node);
  EXPECT_EQ(node->GetParent(), root.GetChildren()[0].get());
  // A comes first in the document, so the element after it is the preset between A and B, which
  // gets no item.
  EXPECT_EQ(root.FindById(document.GetFirst()->GetNext()), nullptr) << "a preset";
  EXPECT_EQ(node->GetContent()->GetText(), "Inner");
  EXPECT_EQ(root.GetContent()->GetText(), "Default");
  EXPECT_EQ(root.GetContent()->font, YStdFont::Italic);

  document.AddSubItem("Directory");
  EXPECT_EQ(MessageOf([&] { YPresetTree{document}; }), "Could not find required attribute (Name).");
}

}  // namespace
