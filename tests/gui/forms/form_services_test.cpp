/*
 * Loads windows from XML form definitions and checks which controls, layouts, values and list
 * items come of them. YFormServices is handed to SkinnedWindows, which is set up before a window
 * is made; Parse turns text into an element, and Load wraps elements in a form and adds them to
 * the fixture's window. Loading again adds to what is there and clears nothing. Unknown names are
 * skipped, while a value without a type or too deep a nesting throws YException. Some tests go on
 * to show the window, run the desktop and measure sizes, save pictures or press keys.
 */
#include "gui/forms/form_services.h"

#include <gmock/gmock.h>

#include <set>

#include "gui/controls/menu_bar.h"
#include "gui/controls/splitter.h"
#include "gui/controls/tracker.h"
#include "gui/controls/tree_control.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/window/layout.h"
#include "text/formatter.h"
#include "values/list_value.h"
#include "values/number_value.h"

namespace {

YXMLItem Parse(const std::string& text) {
  YMemoryStream stream(YDataBlock::Borrow(text.data(), text.size()));
  YXMLItem item;
  item.LoadFromStream(stream);
  return item;
}

class FormTest : public testing::Test {
 protected:
  /// Fills the window with the elements of a text.
  void Load(const std::string& elements) {
    window.LoadProperties(Parse("<form>" + elements + "</form>"));
  }
  template <class Control = YControl>
  Control& Child(size_t index) {
    // Both at() and the cast to a reference throw when the child is missing or of another type, so
    // a wrong form fails the test at this point.
    return dynamic_cast<Control&>(*window.children.at(index));
  }

  const SkinnedWindows windows{"Silver", 1, {1280, 800}, std::make_unique<YFormServices>()};
  YControl window{nullptr, "form"};
};

TEST(Forms, ShowEverything) {
  YXMLItem form;
  form.LoadFromFile(FORM);
  for (const char* const skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      const SkinnedWindows windows(YString::FromLiteral(skin), factor,
                                   {1100 * factor, 700 * factor},
                                   std::make_unique<YFormServices>());
      YControl window(nullptr, "form");
      window.InitializeWindow(nullptr, "Form", {1, 1});
      window.LoadProperties(form);
      window.ShowModeless();
      const auto& pages = window.clientControl->children;
      EXPECT_EQ(pages.size(), 5u);
      for (const auto& page : pages) {
        // Leaves one page visible at a time, so each picture shows one of the five; two skins and
        // two scales make 20 pictures.
        for (const auto& each : pages) each->SetVisible(each == page);
        windows.desktop->Run();
        KeepScreen(*windows.desktop, "form-" + page->identifier.ToStdString() + "-" + skin +
                                         (factor == 2 ? "-2" : ""));
      }
    }
  }
}

/// Unknown names would pass in silence.
TEST_F(FormTest, TheFormOfTheDemonstrationHasEverything) {
  YXMLItem form;
  form.LoadFromFile(FORM);
  std::set<std::string> parts;
  std::set<std::string> values;
  YXMLTreeIterator elements(form);
  while (const YXMLItem* const element = elements.Next()) {
    const std::string name = element->GetName().ToStdString();
    if (name == "value" || name == "maxvalue") {
      values.insert(element->GetRequiredAttribute("type").ToStdString());
      EXPECT_TRUE(YWindows::GetInstance()->GetServices().LoadValue(*element)) << *values.rbegin();
    } else if (name != "item" && name != "items") {
      parts.insert(name);
    }
  }
  // These totals are tied to the form: a new kind of value or element in it, or the loss of one,
  // changes them.
  EXPECT_EQ(values.size(), 30u);
  EXPECT_EQ(parts.size(), 31u + 10u);
  size_t made = 0;
  for (const std::string& name : parts) {
    Load("<" + name + "/>");
    // Loads add up in the same window, so each name must raise the sum of controls and layouts by
    // exactly one. A name the services don't know would leave it as it was.
    EXPECT_EQ(window.children.size() + window.layouts.size(), ++made) << name;
  }
}

TEST_F(FormTest, ControlsJoinTheNewestLayout) {
  // The checkbox comes after the left element has closed and still joins its layout, because the
  // newest one counts, not the enclosing element. The panel with clientlayout becomes the client
  // control and gets no layout. Capitals, as in BUTTON, make no difference.
  Load(R"(<top><BUTTON/><left><static/></left><checkbox/><panel clientlayout="1"/></top><panel/>)");
  ASSERT_EQ(window.layouts.size(), 2u);
  EXPECT_EQ(Child(0).layout, window.layouts[0].get());
  EXPECT_EQ(Child(1).layout, window.layouts[1].get());
  EXPECT_EQ(Child(2).layout, window.layouts[1].get());
  EXPECT_EQ(window.clientControl, &Child(3));
  EXPECT_FALSE(Child(3).layout);
  EXPECT_FALSE(Child(4).layout) << "outside of any";
}

TEST_F(FormTest, WhatIsUnknownIsPassedBy) {
  // The button inside the unknown element is dropped with it, so the tracker is the sole child.
  // The tracker itself is made, but without a value.
  Load(R"(<sofa><button/></sofa><tracker><value type="sofa"/></tracker>)");
  ASSERT_EQ(window.children.size(), 1u);
  EXPECT_FALSE(Child<YTracker>(0).GetValue());
}

TEST_F(FormTest, WhatWasMadeBeforeAFaultStays) {
  // A value without a type throws, unlike one of an unknown type. The button, the edit and the
  // tracker were made by then, the last button wasn't.
  EXPECT_THROW(Load("<button/><edit/><tracker><value/></tracker><button/>"), YException);
  EXPECT_EQ(window.children.size(), 3u);
  EXPECT_THROW(Load("<occupyborder><button/></occupyborder>"), YException);
}

TEST_F(FormTest, DefinitionsHaveLimits) {
  const auto nest = [](const std::string& name, int levels) {
    std::string text;
    for (int i = 0; i < levels; ++i) text += "<" + name + ">";
    for (int i = 0; i < levels; ++i) text += "</" + name + ">";
    return text;
  };
  // With the form element around them, 63 panels make 64 levels and pass, while 64 make 65 and
  // throw. The 63 items come to 65 as well, inside treecontrol and form.
  Load(nest("panel", 63));
  EXPECT_THROW(Load(nest("panel", 64)), YException);
  EXPECT_THROW(Load("<treecontrol>" + nest("item", 63) + "</treecontrol>"), YException);

  // No result is compared: the test passes if the huge numbers can be loaded, laid out and drawn
  // without an exception or an endless wait.
  Load(R"(<splitter columns="2000000000" rows="2000000000"/>
          <grid rows="2000000000" columns="2000000000"><button hspan="2000000000"/></grid>)");
  window.InitializeWindow(nullptr, {}, {100, 100});
  window.ShowModeless();
  windows.desktop->Run();
}

TEST_F(FormTest, WindowsTakeTheirSize) {
  window.InitializeWindow(nullptr, {}, {100, 100});
  window.LoadProperties(Parse(R"(<form sizex="700" sizey="300">
                                   <multilineedit clientlayout="1"/></form>)"));
  window.ShowModeless();
  windows.desktop->Run();
  EXPECT_EQ(YWindows::GetInstance()->GetWindowSystem().GetRectangle(window).Size(),
            (YPoint{700, 300}));
}

TEST_F(FormTest, RowsTakeTheirHeight) {
  window.InitializeWindow(nullptr, {}, {1, 1});
  Load(R"(<grid><listbox itemheight="40"><item/></listbox>
            <treecontrol itemheight="40"><item/></treecontrol></grid>)");
  window.ShowModeless();
  EXPECT_EQ(Child<YListBox>(0).GetItemRect(0).Height(), 40);
  const auto& tree = Child<YTreeControl>(1);
  EXPECT_EQ(tree.GetItemRect(tree.GetRoot()).Height(), 40);
}

/// What a value shows, with its fine and its coarse step.
YString Describe(YValue& value) {
  const auto describe = [&](const auto* number) {
    return number ? YFormat("{0}, {1}, {2}", value.GetDisplayText(), number->increment,
                            number->maxIncrement)
                  : YString();
  };
  // A failed cast gives null and adds an empty string, so what remains is the text of the kind
  // that matches.
  return describe(dynamic_cast<YValueNumber<double>*>(&value)) +
         describe(dynamic_cast<YValueNumber<int32_t>*>(&value)) +
         (dynamic_cast<YValueEnum*>(&value) ? value.GetDisplayText() : YString());
}

TEST_F(FormTest, ValuesTakeWhatTheirElementMentions) {
  // Each expected text holds the value, the fine and the coarse step. The Int32 shows 5 because
  // its minimum lies above the 0 a plain int starts with, nan gives way to the default, and an
  // increment of 20 raises the coarse step to 20 as well.
  const std::pair<const char*, const char*> kCases[] = {
      {R"(type="int")", "0, 1, 10"},
      {R"(type="Int32" min="5" max="500")", "5, 1, 10"},
      {R"(type="double" min="0" max="1")", "0.0000, 0.1000, 1.0000"},
      {R"(type="double" value="nan" default="5" max="1e999")", "5.0000, 0.1000, 1.0000"},
      {R"(type="double" value="5" inc="20")", "5.0000, 20.0000, 20.0000"},
      {R"(type="volume")", "0.00 dB, 0.0004, 0.1000"},
      {R"(type="pitch")", "+1.00, 0.0375, 0.3750"},
      {R"(type="Frequency" value="440")", "440 Hz, 1.0000, 100.0000"},
      {R"(type="controltype" value="panel")", "panel"},
      {R"(type="country" value="zimbabwe")", "Zimbabwe"},
  };
  for (const auto& [definition, expected] : kCases) {
    const std::string text = std::string("<value ") + definition + "/>";
    const auto value = YWindows::GetInstance()->GetServices().LoadValue(Parse(text));
    EXPECT_EQ(Describe(*value), YString::FromCString(expected)) << definition;
  }
}

TEST_F(FormTest, ListsAndTreesHaveTheirItems) {
  Load(R"(<listbox selected="2"><item text="a" check="6"/><ITEM hascheckbox="0"/>
            <item selected="-1" enabled="0"/></listbox>
          <treecontrol><item text="root" selected="1"><item text="a" open="0"><item/></item>
            <item text="b" selected="1"/></item><item text="ignored"/></treecontrol>
          <filelistbox><item text="a"/></filelistbox>
          <directorytree><item text="a"/></directorytree>)");
  auto& list = Child<YListBox>(0);
  ASSERT_EQ(list.GetItemCount(), 3);
  EXPECT_EQ(list.GetCurrentIndex(), 2);
  EXPECT_EQ(list.GetItemAt(0).GetCheckState(), YCheckBoxState::Grayed);
  EXPECT_FALSE(list.GetItemAt(1).HasCheckBox());
  EXPECT_TRUE(list.GetItemAt(1).IsEnabled());
  EXPECT_TRUE(list.GetItemAt(2).IsSelected());
  EXPECT_FALSE(list.GetItemAt(2).IsEnabled());

  auto& tree = Child<YTreeControl>(1);
  EXPECT_EQ(tree.GetSelectedItem()->GetText(), "b") << "the last one that is marked";
  // Rows are counted as they are shown: root is 0, a is 1, b is 2. The item inside the closed a
  // takes no index.
  EXPECT_EQ(tree.GetItemIndex(tree.GetSelectedItem()), 2) << "behind a closed one";

  // Items in the definition are ignored by the file list and the directory tree.
  EXPECT_EQ(Child<YListBox>(2).GetItemCount(), 0);
  EXPECT_EQ(Child<YTreeControl>(3).GetRoot()->GetText(), "/");
}

struct Choices : YEventTarget {
  void OnMenu(const YOnMenuParams& choice) { made.push_back(choice.menu->GetResult()); }
  std::vector<int64_t> made;
};

TEST_F(FormTest, MenusOpenBelowTheirEntries) {
  window.InitializeWindow(nullptr, "Menus", {1, 1});
  Load(R"(<top><menubar><item text="File"><item text="Open" icon="load" id="-2"/>
            <item text="More" id="7"><item text="A" icon="eye" id="3"/></item></item>
          <item text="Help"/></menubar></top>
          <edit multiline="1" clientlayout="1" minclientsizex="300" minclientsizey="200"/>)");
  window.ShowModeless();
  Choices choices;
  // Keys go to the control with the focus, so the menu bar needs it before the first press.
  Child(0).SetFocus();
  Child<YMenuBar>(0).OnMenu.AddHandler<&Choices::OnMenu>(choices);
  const auto press = [&](std::initializer_list<YKey> keys) {
    for (const YKey key : keys) windows.PressKey(key);
  };
  press({YKeyEnter, YKeyDown, YKeyRight});
  KeepScreen(*windows.desktop, "form-menu");
  press({YKeyEnter, YKeyRight, YKeyEnter, YKeyUp, YKeyEnter});
  // The item A in the submenu of More is chosen first, then Open, whose negative id arrives
  // unchanged.
  EXPECT_THAT(choices.made, testing::ElementsAre(3, -2));
}

}  // namespace
