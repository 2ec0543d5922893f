/*
 * Builds the controls and layouts of a window from the child elements of an XML document. Two
 * tables map element names to functions that make the object in a given owner. `LoadChildren`
 * looks each child up among the controls first and then among the layouts, makes the match and
 * lets it read its properties from the same element. Elements of layouts are walked recursively
 * with the same owner, and their controls go to the owner's newest layout, so the elements must be
 * handled in document order. Depth is checked along the way, and a document that is nested too
 * deeply ends in `YThrowInvalidContents`.
 */
#include "gui/forms/form_services.h"

#include <algorithm>

#include "gui/appearance/color_button.h"
#include "gui/appearance/color_editor.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/combo_edit.h"
#include "gui/controls/directory_tree.h"
#include "gui/controls/file_list_box.h"
#include "gui/controls/knob.h"
#include "gui/controls/menu_bar.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/repeater_button.h"
#include "gui/controls/scroll_bar.h"
#include "gui/controls/splitter.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/tracker.h"
#include "gui/controls/tree_control.h"
#include "gui/controls/zoomer.h"
#include "gui/dialogs/file_selector.h"
#include "gui/generators/signal_generator_editor.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/vector_editor.h"
#include "gui/window/content_controls.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {

/// Makes a control or a layout. The element says the rest.
template <class Made>
struct Element {
  const char* name;
  Made& (*make)(YControl& owner);
};

// The extra arguments belong to the template, so each table entry stays a plain function pointer
// that needs only the owner: `Make<YScrollBar, YVertical>` adds a scroll bar with an empty name
// and `YVertical`.
template <class Control, auto... Arguments>
YControl& Make(YControl& owner) {
  return owner.AddChild<Control>(YString(), Arguments...);
}
template <class Control>
YControl& MakeWithContent(YControl& owner) {
  return owner.AddChild<Control>(YString(), YContentDataRef::FromText({}));
}
template <class Edit>
YControl& MakeEdit(YControl& owner) {
  return owner.AddChild<Edit>(YString(), YString(), true);
}
// Shares its name with the template for controls. The `YLayout&` result in the element type of
// `kLayouts` picks this one there.
template <class Layout>
YLayout& Make(YControl& owner) {
  return owner.AddLayout<Layout>();
}

constexpr Element<YControl> kControls[] = {
    {"control", Make<YControl>},
    {"panel", Make<YPanel, true>},
    {"container", Make<YContainer>},
    {"static", MakeWithContent<YStatic>},
    {"multilinestatic",
     [](YControl& owner) -> YControl& {
       return owner.AddChild<YStaticMultiLine>(YString(), YString());
     }},
    {"button", MakeWithContent<YButton>},
    {"repeaterbutton", MakeWithContent<YRepeaterButton>},
    {"checkbox", MakeWithContent<YCheckBox>},
    {"comboedit", Make<YComboEdit>},
    {"edit", MakeEdit<YEdit>},
    {"multilineedit", MakeEdit<YMultiLineEdit>},
    {"tabset", Make<YTabSet>},
    {"listbox", Make<YListBox>},
    {"treecontrol", Make<YTreeControl>},
    {"menubar", Make<YMenuBar>},
    {"progressbar", Make<YProgressBar>},
    {"scrollbar", Make<YScrollBar, YVertical>},
    {"tracker", Make<YTracker>},
    {"rotator", Make<YRotator>},
    {"knob", Make<YKnob>},
    {"zoomer", Make<YZoomer, YVertical>},
    {"splitter", Make<YSplitter>},
    {"switcher", Make<YSwitcher>},
    {"directorytree", Make<YDirectoryTreeControl>},
    {"coloreditor", Make<YColorEditor>},
    {"colorselectbutton", Make<YColorSelectButton>},
    {"filelistbox", Make<YFileListBox>},
    {"fileselector", Make<YFileSelector>},
    {"grapheditor", Make<YGraphEditor>},
    {"signalgeneratoreditor", Make<YSignalGeneratorEditor>},
    {"vector2deditor", Make<YVector2DEditor>},
};

constexpr Element<YLayout> kLayouts[] = {
    {"grid", Make<YLayoutGrid>},         {"top", Make<YLayoutTop>},
    {"left", Make<YLayoutLeft>},         {"right", Make<YLayoutRight>},
    {"bottom", Make<YLayoutBottom>},     {"corner", Make<YLayoutCorner>},
    {"vertical", Make<YLayoutVertical>}, {"horizontal", Make<YLayoutHorizontal>},
    {"overlay", Make<YLayoutSwitch>},    {"occupyborder", Make<YLayoutOccupyBorder>},
};

// Ignores case, so "Button" finds "button". Null means that the table has no such name, which lets
// `LoadChildren` go on to its next case.
template <class Made, size_t Count>
const Element<Made>* Find(const Element<Made> (&elements)[Count], const YString& name) {
  const auto found = std::ranges::find_if(elements, [&](const Element<Made>& element) {
    return name.EqualsNoCase(YString::FromLiteral(element.name));
  });
  return found == std::end(elements) ? nullptr : found;
}

/// Each level of a document becomes several calls that wait for each other, now and in every pass
/// over the window.
void CheckLevel(const YXMLItem& element) {
  constexpr int32_t kMostLevels = 64;
  // An element whose depth is 63 still passes, one at 64 is refused.
  if (element.GetDepth() >= kMostLevels) YThrowInvalidContents("Too many nested elements.");
}

/// The same for what controls read by themselves, such as the items of trees.
void CheckLevels(const YXMLItem& element) {
  // The element is checked before its children are visited, so this recursion itself stops at the
  // limit.
  CheckLevel(element);
  for (const YXMLItem& child : element.SubItems()) CheckLevels(child);
}

void LoadControl(YControl& control, const YXMLItem& element, bool addToLayout) {
  // The properties are read before the test below, which therefore sees the owner's client control
  // as it is after them.
  control.LoadProperties(element);
  YControl& owner = *control.parent;
  if (!addToLayout || owner.clientControl == &control) return;
  // Needs at least one layout in the owner. `LoadChildren` makes one before it passes true itself;
  // other callers that pass true must have made one too.
  YLayout& newest = *owner.layouts.back();
  newest.AddControl(control);
  newest.LoadControlProperties(control, element);
}

}  // namespace

/// Within the element of a layout, controls belong to its owner. They join the newest layout, so
/// those behind a layout within a layout join that one.
void YFormServices::LoadChildren(YControl& owner, const YXMLItem& element, bool addToLayout) {
  for (const YXMLItem& child : element.SubItems()) {
    CheckLevel(child);
    if (const auto* const control = Find(kControls, child.GetName())) {
      LoadControl(control->make(owner), child, addToLayout);
    } else if (const auto* const layout = Find(kLayouts, child.GetName())) {
      // The layout is made before its children are walked, so that it is `layouts.back()` when
      // they arrive. If "top" holds a "button", then a "left" with an "edit", and then a "knob",
      // the button joins the top layout, while both the edit and the knob join the left one.
      layout->make(owner).LoadProperties(child);
      LoadChildren(owner, child, true);
    } else {
      // An unknown name is no error and makes nothing. Its descendants are checked here because
      // `LoadChildren` does not walk them.
      CheckLevels(child);
    }
  }
}
