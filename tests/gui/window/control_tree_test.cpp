/*
 * Checks the ties between a window and its controls: identifiers, hover, mouse capture, focus,
 * client control, layouts, event listeners and rings of links. Tests that destroy a control first
 * make the window or a sibling point to it, then destroy it, and then look at the pointers or send
 * more input through the desktop. The last two cover partial resets and the reading of properties
 * from XML.
 */
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "gui/window/window_fixture.h"
#include "io/xml/xml_item.h"

namespace {

using ControlTreeTest = WindowTest;

TEST_F(ControlTreeTest, NumbersControlsWithoutAName) {
  const YControl first(&window);
  const YControl named(&window, "named");
  const YControl second(&window);
  EXPECT_EQ(second.identifier.ToInteger(), first.identifier.ToInteger() + 1);
  EXPECT_EQ(named.GetIdPath().ToStdString(), "Test_named");
  // The argument shortens each part of the path, not the whole: "Test" and "named" become "Te" and
  // "na".
  EXPECT_EQ(named.GetIdPath(2).ToStdString(), "Te_na");
}

// Whatever led to a control leads past it once it is gone.
TEST_F(ControlTreeTest, NothingRefersToADeadControl) {
  // A child of red, so that the focus it gets below lies two levels under the window and has to go
  // along with red.
  Box& inner = red.AddChild<Box>("inner", YRect{0, 0, 9, 9}, 0u, log);
  window.AddLayout<YLayoutBottom>().AddControl(red);
  window.SetClientControl(&green);
  green.linkedControl = &red;
  red.collapseLink = &green;
  green.collapseLink = &red;
  red.AddEventListener();
  window.Refresh();
  windows.desktop->MoveTo({105, 195});
  windows.desktop->Press();
  windows.desktop->Run();
  ASSERT_TRUE(window.captureChild && window.hoverChild);
  inner.SetFocus();
  ASSERT_EQ(window.Window().focusedControl, &inner);

  EXPECT_TRUE(window.DestroyChildren());
  EXPECT_TRUE(window.children.empty());
  EXPECT_TRUE(window.layouts.empty());
  EXPECT_EQ(window.Window().eventListeners, std::vector<YControl*>{&window});
  for (const YControl* link : {window.clientControl, window.focusedChild, window.hoverChild,
                               window.captureChild, window.Window().focusedControl})
    EXPECT_EQ(link, nullptr);
  // The button was still down when its control died. The release and the key now reach a window
  // without children.
  windows.desktop->Release();
  windows.desktop->PressKey(YKeyTab);
  windows.desktop->Run();

  // Filled anew, the window works as before.
  window.AddChild<Box>("new", YRect{0, 0, 99, 99}, 0xFFFFFFu, log);
  window.Refresh();
  windows.desktop->Advance(1000);
  log.clear();
  windows.desktop->Click({120, 120});
  EXPECT_EQ(Take(), "new focus\nnew down\nnew up\n");
}

TEST_F(ControlTreeTest, TheMouseFindsOthersThanADeadControl) {
  windows.desktop->MoveTo({120, 120});
  windows.desktop->Press();
  windows.desktop->Run();
  ASSERT_EQ(window.captureChild, &red);
  // Deleted directly rather than through the window, while it holds the mouse capture.
  delete &red;
  EXPECT_EQ(window.hoverChild, nullptr);
  windows.desktop->MoveTo({170, 120});
  windows.desktop->Run();
  EXPECT_EQ(window.hoverChild, &green);
}

TEST_F(ControlTreeTest, RingsCloseAroundADeadControl) {
  // The test owns this one, so it can end it at a chosen moment while the window lives on.
  auto third = std::make_unique<Box>(&window, YString("third"), YRect{0, 0, 9, 9}, 0u, log);
  window.BuildFocusChain();
  red.collapseLink = third.get();
  // The collapse ring runs red, third, green, red; without third it has to read red, green, red.
  third->collapseLink = &green;
  green.collapseLink = &red;
  third.reset();
  EXPECT_EQ(green.nextInFocusOrder, &window);
  EXPECT_EQ(window.previousInFocusOrder, &green);
  EXPECT_EQ(red.collapseLink, &green);
  red.SetCollapsed(true);
  EXPECT_TRUE(green.collapsed);
}

TEST_F(ControlTreeTest, KeepsTheCaptionWhenItIsFilledAnew) {
  red.keptOnChildReset = true;
  EXPECT_FALSE(window.DestroyChildren(1));
  EXPECT_EQ(window.children.size(), 1u);
  window.AddChild<Box>("new", YRect{0, 0, 9, 9}, 0u, log);
  // 5 is more than the two children present, so both stay.
  EXPECT_FALSE(window.DestroyChildren(5));
  EXPECT_EQ(window.children.size(), 2u);
}

TEST_F(ControlTreeTest, ReadsItsProperties) {
  YXMLItem item("panel");
  const std::pair<const char*, const char*> attributes[] = {
      {"id", "Gain"},          {"posx", "-5"},         {"posy", "+5"},
      {"sizex", "12px"},       {"font", "BOLD"},       {"controltype", "sofa"},
      {"collapsed", "1"},      {"layoutratiox", "-3"}, {"layoutplacement", "right,top"},
      {"caption", "Loudness"}, {"closeonescape", "0"}, {"clientlayout", "1"},
  };
  for (const auto& [key, value] : attributes)
    item.SetAttribute(YString::FromCString(key), YString::FromCString(value));
  TestWindow built;
  YControl panel(&built);
  // Starting from no buttons shows that the help button expected below comes from LoadProperties.
  panel.captionButtons = 0;
  panel.LoadProperties(item);
  EXPECT_EQ(panel.identifier.ToStdString(), "Gain");
  // "-5" is read as a number, but "+5" is not and leaves 0.
  EXPECT_EQ((YPoint{panel.x, panel.y}), (YPoint{-5, 0}));
  EXPECT_EQ(panel.width, 12);
  EXPECT_EQ(panel.font, YStdFont::Bold);
  EXPECT_EQ(panel.controlType, YControlType::Empty);
  EXPECT_TRUE(panel.collapsed);
  EXPECT_EQ(panel.layoutRatioX, 0);
  EXPECT_EQ(panel.layoutPlacement, YAlignRight | YAlignTop);
  EXPECT_EQ(panel.captionType, YCaptionType::Normal);
  EXPECT_EQ(panel.captionButtons, YControl::ButtonHelp);
  EXPECT_FALSE(panel.closeOnEscape);
  EXPECT_EQ(built.clientControl, &panel);
}

}  // namespace
