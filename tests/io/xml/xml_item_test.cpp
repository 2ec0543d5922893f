/*
 * Checks the tree that YXMLItem keeps in memory: attributes, remembered lookups, copying,
 * iterating and merging, and at the end how YStorable keeps arrays in it. Tree builds the sample
 * that several tests change, and Sketch turns a tree into one line to compare. Sketch also checks
 * the links between parents and siblings on its way, so each comparison covers the structure as
 * well as the content.
 */
#include "io/xml/xml_item.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/random.h"
#include "io/xml/storable.h"
#include "support/printers.h"
#include "text/exception.h"

namespace {

/// An element in short: name[attributes]text(children).
std::string Sketch(const YXMLItem& item) {
  std::string sketch = item.GetName().ToStdString();
  // The separator also remembers whether anything was written: it turns into a space after the
  // first entry, and the closing bracket is added just in that case. The sample tree gives
  // "root(a(a1one a2[x=2]) b)".
  char separator = '[';
  for (const YAttribute& attribute : item.GetAttributes()) {
    sketch += separator;
    sketch += attribute.name.ToStdString() + '=' + attribute.value.ToStdString();
    separator = ' ';
  }
  if (separator == ' ') sketch += ']';
  sketch += item.GetText().ToStdString();
  separator = '(';
  const YXMLItem* previous = nullptr;
  for (const YXMLItem& child : item.SubItems()) {
    // Copies and moves must point children to their new parent, which the text of the sketch alone
    // wouldn't show.
    EXPECT_EQ(child.GetParent(), &item);
    EXPECT_EQ(child.GetPrevious(), previous);
    previous = &child;
    sketch += separator;
    sketch += Sketch(child);
    separator = ' ';
  }
  if (separator == ' ') sketch += ')';
  return sketch;
}

YXMLItem Tree() {
  YXMLItem root("root");
  YXMLItem& a = root.AddSubItem("a");
  a.AddSubItem("a1").SetText("one");
  a.AddSubItem("a2").SetAttribute("x", "2");
  root.AddSubItem("b");
  return root;
}

TEST(XmlItem, KeepsAttributesInNameOrder) {
  YXMLItem item("i");
  item.SetAttribute("b", "1");
  item.SetAttributeInt("A", -7);
  item.SetAttributeDouble("c", 1.5);
  // Replaces the value of b, because names are compared without regard to case; the first spelling
  // stays.
  item.SetAttribute("B", "2");
  // The 64-bit value is written as unsigned, so -1 becomes 2^64 - 1, whereas the -7 above keeps
  // its sign.
  item.SetAttributeInt64("d", -1);
  EXPECT_EQ(Sketch(item), "i[A=-7 b=2 c=1.5 d=18446744073709551615]");
  EXPECT_EQ(item.GetAttributeOrDefault("z", "none"), "none");
  EXPECT_EQ(MessageOf([&] { item.GetRequiredAttribute("z"); }),
            "Could not find required attribute (z).");
}

TEST(XmlItem, RemembersWhatWasFoundThroughChanges) {
  YXMLItem item = Tree();
  item.SetAttribute("m", "found");
  // A successful search is remembered, and GetAttribute without a name returns its value.
  EXPECT_TRUE(item.HasAttribute("M"));
  // Goes in front of m and moves it from index 0 to 1, so the remembered place has to move along.
  // Removing a later moves it back.
  item.SetAttribute("a", "");
  item.SetAttribute("z", "");
  EXPECT_EQ(item.GetAttribute(), "found");
  item.RemoveAttribute("a");
  EXPECT_EQ(item.GetAttribute(), "found");
  item.RemoveAttribute("m");
  EXPECT_NE(MessageOf([&] { item.GetAttribute(); }), "nothing thrown");

  const auto expectNoSubItem = [&] {
    EXPECT_EQ(MessageOf([&] { item.GetSubItem(); }),
              "There is no subitem in the cache. Previous call to HasSubItem probably did not "
              "succeed.");
  };
  EXPECT_TRUE(item.HasSubItem("B"));
  // Removing the remembered child must also clear the memory of it, or the next GetSubItem would
  // return a destroyed item.
  item.GetSubItem().Remove();
  expectNoSubItem();
  EXPECT_TRUE(item.HasSubItem("A"));
  // Assigning replaces all children, so what was found among the old ones must be forgotten too.
  item = Tree();
  expectNoSubItem();
}

TEST(XmlItem, TakesItsOwnDescendant) {
  YXMLItem item = Tree();
  // The source lies inside the target. It has to be taken over before the old children are
  // destroyed, also when it's moved as below.
  item = item.GetRequiredSubItem("a");
  EXPECT_EQ(Sketch(item), "a(a1one a2[x=2])");
  item = std::move(*item.GetFirst());
  EXPECT_EQ(Sketch(item), "a1one");

  YXMLItem other = Tree();
  YXMLItem& inner = other.GetOrAddSubItem("B");
  // Here the target lies inside the source. The copy must show the tree as it was before, with a
  // plain b in it; copying while inserting would find its own result again and never end.
  inner = other;
  EXPECT_EQ(Sketch(other), "root(a(a1one a2[x=2]) root(a(a1one a2[x=2]) b))");
  // The depths are 0 for other, 1 for inner, 2 for a and 3 for a1, so the copied levels are
  // counted from the new place.
  EXPECT_EQ(inner.GetFirst()->GetFirst()->GetDepth(), 3);
}

TEST(XmlItem, CopiesChildren) {
  YXMLItem item("i");
  item.AddSubItem("x");
  item.CopySubItems(Tree());
  EXPECT_EQ(Sketch(item), "i(x a(a1one a2[x=2]) b)");
  YXMLItem& a = item.GetRequiredSubItem("a");
  // The list grows while it's being copied; just the two children that were there at the start may
  // be doubled.
  a.CopySubItems(a);
  EXPECT_EQ(Sketch(a), "a(a1one a2[x=2] a1one a2[x=2])");
}

TEST(XmlItem, FindsChildrenByNameAndAttribute) {
  YXMLItem item("i");
  for (const char* name : {"one", "two"}) {
    item.AddSubItem("Preset").SetAttribute("name", YString::FromCString(name));
    item.AddSubItem("x");
  }
  // Names and value match without regard to case, and the search leaves the attribute remembered
  // in the child it returns.
  EXPECT_EQ(item.FindSubItem("preset", "name", "TWO")->GetAttribute(), "two");
  EXPECT_EQ(item.FindSubItem("preset", "name", "three"), nullptr);

  // Removing the item just returned must not disturb the search for the next one. When Next has
  // returned null, there is no current item left, and GetItem raises an error.
  YXMLItemIterator presets(item, "PRESET");
  while (YXMLItem* preset = presets.Next()) preset->Remove();
  EXPECT_EQ(Sketch(item), "i(x x)");
  EXPECT_EQ(MessageOf([&] { presets.GetItem(); }), "XML item iterator has not been initialized.");
}

TEST(XmlItem, WalksTreesThatChangeOnTheWay) {
  // Deletes the element whose name it is given; the walk goes on behind it.
  const auto walk = [](const YString& deleted) {
    YXMLItem root = Tree();
    YXMLTreeIterator iterator(root);
    std::string names;
    while (YXMLItem* item = iterator.Next()) {
      names += item->GetName().ToStdString() + ' ';
      // Takes the children along: after removing a, the walk goes on with b and never visits a1
      // and a2.
      if (item->GetName() == deleted) iterator.RemoveCurrent();
    }
    return names + Sketch(root);
  };
  EXPECT_EQ(walk(""), "a a1 a2 b root(a(a1one a2[x=2]) b)");
  EXPECT_EQ(walk("a"), "a b root(b)");
  EXPECT_EQ(walk("a2"), "a a1 a2 b root(a(a1one) b)");
  EXPECT_EQ(walk("b"), "a a1 a2 b root(a(a1one a2[x=2]))");
}

TEST(XmlItem, MergesAlikeFromTheSameRandomState) {
  // The draws of state 1 are 41, 18467, 6334, 26500, 19169, 15724, ...
  YXMLItem target("t");
  target.SetText("old");
  target.AddSubItem("a").SetText("mine");
  target.AddSubItem("b").SetText("mine");
  target.AddSubItem("c");
  YXMLItem source("s");
  source.SetText("new");
  source.AddSubItem("A").SetText("theirs");
  source.AddSubItem("d").AddSubItem("left out");
  source.AddSubItem("B").SetText("theirs");
  source.AddSubItem("e");
  source.SetAttribute("x", "1");

  // Set directly before merging, since another draw in between would shift the numbers for all the
  // decisions below.
  YSharedRandomState::Set(1);
  target.Merge(source, true);
  // Text: 41 takes it. "a": 18467 & 7 = 3 mixes them, 6334 leaves the text. "b": 26500 & 7 = 4
  // mixes, 19169 takes the text. "d": 15724 is left, "e": 11478 too; "x": 29358 as well.
  EXPECT_EQ(Sketch(target), "tnew(amine btheirs c)");
  // Children that were mixed are gone from the source; those left out stay, and so do its text and
  // attribute.
  EXPECT_EQ(Sketch(source), "s[x=1]new(d(left out) e)");
}

TEST(Storable, StoresNumberedArrays) {
  YXMLItem item("i");
  int8_t flags[] = {1, 0, 1};
  item.SetAttribute("On1", "1");
  // The last argument is the default. The middle flag equals it, so it isn't stored, and the On1
  // set before is removed.
  YStorable::StoreIntArray(Saving(item), flags, "On", 0, 0);
  float numbers[] = {0.5f, -2};
  YStorable::StoreDoubleArray(Saving(item), numbers, "N", 1);
  EXPECT_EQ(Sketch(item), "i[N1=0.500000 N2=-2.000000 On0=1 On2=1]");

  // Doesn't fit into int8_t and wraps around: -130 + 256 = 126.
  item.SetAttribute("On1", "-130");
  // On2 now exists as an attribute with 1 and as a child with 7; the child wins.
  item.AddSubItem("On2").SetAttribute("value", "7");
  item.SetAttribute("N2", "2.5e1x");
  // The number is read as far as it goes, giving 25. N3 is missing, so the third element becomes
  // the default 0 and doesn't keep its 9.
  float loaded[] = {9, 9, 9};
  YStorable::StoreIntArray(Loading(item), flags, "On", 0, 0);
  YStorable::StoreDoubleArray(Loading(item), loaded, "N", 1);
  EXPECT_EQ(std::vector<int>(std::begin(flags), std::end(flags)), (std::vector<int>{1, 126, 7}));
  EXPECT_EQ(std::vector<float>(std::begin(loaded), std::end(loaded)),
            (std::vector<float>{0.5f, 25, 0}));

  // No attribute has this name, so the elements take the default 1 in place of the loaded values.
  YStorable::StoreIntArray(Loading(item), flags, "Off", 0, 1);
  EXPECT_EQ(flags[2], 1);
}

}  // namespace
