/*
 * Builds all elements of a skin from its document and fits the tables of control sizes to them.
 * Elements are loaded first, then the dials, which may fall back on those of the previous skin.
 * After that the sizes are raised to what the pictures need, and last the captions to what their
 * buttons and text need. Later lookups map a type of control to its element.
 */
#include "gui/style/textured_elements.h"

#include <algorithm>

#include "gui/style/style_attributes.h"
#include "text/exception.h"

// The order of the last steps counts. `LoadDials` writes the knob's sizes, which `RaiseSizes` then
// checks with the others, and `RaiseCaptions` needs the height of the caption button that
// `RaiseSizes` has settled.
YTexturedStyle::Elements::Elements(const YStyleSource& source, Tables& tables,
                                   const Elements* previous) {
  const YXMLItem& root = source.GetRoot();
  const auto load = [&](const char* name, auto& element) {
    element.Load(root.GetRequiredSubItem(YString::FromLiteral(name)), source);
  };
  load("window", window);
  // Skins that are older than the edge have none.
  if (const YXMLItem* edge = root.FindSubItem("windowedge")) windowEdge.Load(*edge, source);
  load("panel", panel);
  load("control", control);
  load("edit", edit);
  load("menu", menu);
  load("button", button);
  load("captionbutton", captionButton);
  const YStyleSource enlarged = source.Enlarged();
  const YXMLItem& box = root.GetRequiredSubItem("checkbox");
  const YXMLItem* const radio = root.FindSubItem("radiobutton");
  checkBox.Load(box, enlarged);
  // Without an item of their own, radio buttons look like check boxes.
  radioButton.Load(radio ? *radio : box, enlarged);
  load("tracker", tracker);
  load("progressbar", progressBar);
  load("hscrollbar", hScrollBar);
  load("vscrollbar", vScrollBar);
  load("tabset", tabSet);
  load("menubar", menuBar);
  LoadItems(source);
  // Has to come before `LoadDials`, which loads over these copies and leaves them as they are
  // where the skin has no dials.
  if (previous) {
    rotator = previous->rotator;
    knob = previous->knob;
  }
  LoadDials(source, tables);
  RaiseSizes(tables);
  RaiseCaptions(tables);
}

// The parts of lists, menus, splitters and trees that aren't whole controls. The "menu" item is
// read a second time here, for its rows; the constructor takes the frame from it.
void YTexturedStyle::Elements::LoadItems(const YStyleSource& source) {
  const YXMLItem& root = source.GetRoot();
  const YXMLItem& list = root.GetRequiredSubItem("listcontrol");
  listSelector.Load(list.GetRequiredSubItem("selector"), source);
  listSelectedItem.Load(list.GetRequiredSubItem("selecteditem"), source);
  const YXMLItem& menuItem = root.GetRequiredSubItem("menu");
  menuSelector.Load(menuItem.GetRequiredSubItem("selector"), source);
  menuSelectedItem.Load(menuItem.GetRequiredSubItem("selecteditem"), source);
  const YXMLItem& splitter = root.GetRequiredSubItem("splitter");
  splitterV.Load(splitter.GetRequiredSubItem("vimage"), source);
  splitterH.Load(splitter.GetRequiredSubItem("himage"), source);

  const YXMLItem& icons = root.GetRequiredSubItem("controlcheckbox");
  for (size_t i = 0; i < checkIcons.size(); ++i) {
    // The attribute's name is "icon" followed by the identifier of the state.
    const YString key = "icon" + YGetIdentifier(static_cast<YCheckBoxState>(i));
    checkIcons[i] = source.Enlarged().LoadImage(icons.GetRequiredAttribute(key));
  }
  ReadAttribute(icons, "alpha", checkIconAlpha);
  const YXMLItem& tree = root.GetRequiredSubItem("treecontrol");
  ReadAttribute(tree, "linecolor", treeLineColor);
  ReadAttribute(tree, "fillcolor", treeFillColor);
  ReadAttribute(tree, "parentcrossoffset", treeParentCrossOffset);
}

/// A skin may do without dials.
void YTexturedStyle::Elements::LoadDials(const YStyleSource& source, Tables& tables) {
  if (const YXMLItem* item = source.GetRoot().FindSubItem("rotator")) {
    guarded("Load rotator", [&] { rotator.Load(*item, source, source); });
  }
  if (const YXMLItem* item = source.GetRoot().FindSubItem("knob")) {
    guarded("Load knob", [&] {
      const YStyleSource enlarged = source.Enlarged();
      knob.Load(*item, source, enlarged);
      // The knob takes its size from the value button's picture. That was loaded with the plain
      // source, so the factors are applied here: with both of the user's sizes at 2, a picture of
      // 40 x 50 gives 80 x 100. With 2 and 1, `Enlarged` keeps its factor of 1, and the knob stays
      // 40 x 50.
      const YPoint size = knob.valueButton.GetNormal().GetImageSize();
      tables.minimalSizes[YControlType::Knob] = {ScaleLength(size.x, enlarged.pictureFactor),
                                                 ScaleLength(size.y, source.resizeY)};
      tables.defaultSizes[YControlType::Knob] = tables.minimalSizes[YControlType::Knob];
    });
  }
}

void YTexturedStyle::Elements::RaiseSizes(Tables& tables) const {
  using enum YControlType;
  // Sizes only grow, and each direction by itself: 100 x 20 against a natural 30 x 24 gives 100 x
  // 24.
  const auto raise = [&](YControlType type, const YStyleElement& element) {
    const YPoint natural = element.GetNormal().GetNaturalSize();
    for (YPoint* size : {&tables.minimalSizes[type], &tables.defaultSizes[type]}) {
      *size = {std::max(size->x, natural.x), std::max(size->y, natural.y)};
    }
  };
  // `Find` has an element for each of these types, so the result can be dereferenced; a type added
  // here needs one too.
  for (const YControlType type : {Panel, Control, Edit, Menu, Button, CaptionButton, Tracker,
                                  ProgressBar, HScrollBar, VScrollBar, TabSet, MenuBar}) {
    raise(type, *Find(type));
  }
  // Tab sets and menu bars must also have room for a single item, not just for their ground.
  raise(TabSet, tabSet.item);
  raise(MenuBar, menuBar.item);
  // Some skins may suit large screens only, but none is wider than this.
  constexpr double kWidestScreen = 4000;
  for (const auto* sizes : {&tables.minimalSizes, &tables.defaultSizes}) {
    for (const YPoint size : *sizes) {
      // Dividing takes the user's factor out again, so that the limit concerns the skin: 6000
      // pixels at a factor of 2 count as 3000 and pass.
      CheckLength(size.x / tables.resizeX, kWidestScreen);
      CheckLength(size.y / tables.resizeY, kWidestScreen);
    }
  }
}

// Each caption gets room for the higher of two things, the caption button or a line in the
// caption's own font. With a button of 18 and a line of 22, it is 22.
void YTexturedStyle::Elements::RaiseCaptions(const Tables& tables) {
  const int32_t button = tables.minimalSizes[YControlType::CaptionButton].y;
  for (YStyleCaptionedElement* element : {&window, &panel, &control, &edit, &menu}) {
    for (YStyleCaption& caption : element->captions) {
      caption.MakeRoomFor(std::max(button, tables.fonts[caption.font].GetLineHeight()));
    }
  }
}

// Several types share one look: lists and trees that of a control, switchers that of an edit
// field. Null for types without captions.
const YStyleCaptionedElement* YTexturedStyle::Elements::FindCaptioned(YControlType type) const {
  switch (type) {
    case YControlType::Window:
      return &window;
    case YControlType::Panel:
      return &panel;
    case YControlType::Control:
    case YControlType::ListBox:
    case YControlType::TreeControl:
      return &control;
    case YControlType::Edit:
    case YControlType::Switcher:
      return &edit;
    case YControlType::Menu:
      return &menu;
    default:
      return nullptr;
  }
}

// Types that aren't listed go on to `FindCaptioned`, so the result is null only if neither switch
// knows the type.
const YStyleElement* YTexturedStyle::Elements::Find(YControlType type) const {
  switch (type) {
    case YControlType::Button:
      return &button;
    case YControlType::CaptionButton:
      return &captionButton;
    case YControlType::CheckBox:
      return &radioButton.image;
    case YControlType::Tracker:
      return &tracker;
    case YControlType::Rotator:
      return &rotator.image;
    case YControlType::Knob:
      return &knob.image;
    case YControlType::HScrollBar:
      return &hScrollBar;
    case YControlType::VScrollBar:
      return &vScrollBar;
    case YControlType::ProgressBar:
      return &progressBar;
    case YControlType::TabSet:
      return &tabSet;
    case YControlType::MenuBar:
      return &menuBar;
    default:
      return FindCaptioned(type);
  }
}
