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
  add(document, "C");

  YPresetTree root;
  root.Build(document);
  ASSERT_EQ(root.children.Count(), 3);
  YPresetTree* const node = root.FindById(&inner);
  ASSERT_TRUE(node);
  EXPECT_EQ(node->depth, 2);
  EXPECT_EQ(node->parent, root.children[0].get());
  EXPECT_EQ(node->GetText(), "Inner");
  EXPECT_EQ(root.GetText(), "Default");
  EXPECT_EQ(root.GetFont(), YStdFont::Italic);
  EXPECT_EQ(root.FindById(document.GetFirst()->GetNext()), nullptr);

  EXPECT_EQ(root.RemoveChild(1)->name, "B");
  EXPECT_EQ(root.children[0]->next, root.children[1].get());
  EXPECT_EQ(root.children[1]->previous, root.children[0].get());
  EXPECT_EQ(MessageOf([&] { root.RemoveChild(2); }), "Index out of range.");
  document.AddSubItem("Directory");
  EXPECT_EQ(MessageOf([&] { YPresetTree().Build(document); }),
            "Could not find required attribute (Name).");
}

}  // namespace
