/*
 * Checks that windows follow a change of skin and scale. A table of factories makes windows with
 * many kinds of controls. Each is made twice, once after the change and once before it, and both
 * must end with the same layout and the same pixels. To compare them, a window is turned into
 * text: one line for each visible control, then a hash of the screen. A last test does the same
 * for a size that was remembered under another factor.
 */
#include <functional>

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/combo_edit.h"
#include "gui/controls/edit_text_dialog.h"
#include "gui/controls/keyboard.h"
#include "gui/controls/knob.h"
#include "gui/controls/list_box.h"
#include "gui/controls/menu_bar.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/scroller.h"
#include "gui/controls/selector.h"
#include "gui/controls/splitter.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/tracker.h"
#include "gui/controls/tree_control.h"
#include "gui/controls/zoomer.h"
#include "gui/dialogs/progress_window.h"
#include "gui/dialogs/skinned_windows.h"
#include "gui/window/caption_button.h"
#include "gui/window/layout.h"
#include "values/list_value.h"
#include "values/number_value.h"

namespace {

YContentDataRef Text(const char* text) {
  return YContentDataRef::FromText(YString::FromCString(text));
}

// Fills a window with a panel of value controls in a grid of two columns, most of them with a
// label. A control is an argument of add, so it exists before the label that refers to it. The
// caption button is an owned object of the panel and gets no label.
void AddValues(YControl& window) {
  auto& panel = window.AddChild<YPanel>("values", true);
  panel.SetCaption("Values", YCaptionType::Normal);
  YCaptionButton& mute =
      panel.AddOwnedObject(std::make_unique<YCaptionButton>(YString("mute"), Text("Mute")));
  mute.help = "Mutes.";
  panel.AddLayout<YLayoutGrid>(2);
  const auto add = [&](const char* name, YControl& control) {
    YStatic::CreateLabel(panel, Text(name), control);
  };
  // Makes a new value on each call, because the controls take them as unique pointers and cannot
  // share one.
  const auto number = [] { return std::make_unique<YValueNumber<double>>(40.0); };
  const auto choice = [] {
    return std::make_unique<YValueList>(1, YStringList{"Mono", "Stereo", "Wide"});
  };
  add("Tracker", panel.AddChild<YTracker>("tracker", number()));
  add("Rotator", panel.AddChild<YRotator>("rotator", number()));
  auto& knob = panel.AddChild<YKnob>("knob", number());
  knob.SetExtraContent(Text("Gain"));
  add("Knob", knob);
  add("Switcher", panel.AddChild<YSwitcher>("switcher", choice()));
  add("Value button", panel.AddChild<YValueButton>("button", number()));
  add("Selector", panel.AddChild<YSelector>("selector", choice()));
  add("Check box", panel.AddChild<YCheckBox>("check", Text("On")));
  add("Edit", panel.AddChild<YEdit>("edit", YString("Text")));
  add("Combo", panel.AddChild<YComboEdit>("combo", YString("Text")));
  add("Progress", panel.AddChild<YProgressBar>("progress", 0, 1));
  add("Zoomer", panel.AddChild<YZoomer>("zoomer", YHorizontal));
  window.SetClientControl(&panel);
}

// Fills a window with controls that are docked at its edges around a splitter: menu and tabs at
// the top, the tree at the left, keyboard and button at the bottom. The client control may be set
// before the last edges are taken.
void AddPages(YControl& window) {
  window.AddLayout<YLayoutTop>().AddControl(window.AddChild<YMenuBar>("menu"));
  // Both ways of fitting tabs are covered; the flag also serves as the name, which keeps the two
  // sets apart in the description.
  for (const bool fit : {false, true}) {
    auto& tabs = window.AddChild<YTabSet>(YString::FromInteger(fit), YTabSet::Fit{fit});
    for (const char* name : {"Colours", "Sizes", "Other things"}) tabs.AddTab(Text(name));
    tabs.AddTab(Text("Fixed"), nullptr, 70);
    window.AddLayout<YLayoutTop>().AddControl(tabs);
  }
  auto& splitter = window.AddChild<YSplitter>("splitter");
  // Two columns and one row: the list goes into cell 0, 0 and the viewer into cell 1, 0.
  splitter.SetGridSize(2, 1);
  splitter.minClientWidth = 400;
  auto& list = splitter.AddChild<YListBox>("list");
  auto& tree = window.AddChild<YTreeControl>("tree");
  tree.layoutRatioX = 0;
  tree.SetRoot(std::make_unique<YTreeControlItem>(Text("All")));
  for (const char* name : {"First", "Second", "Third"}) {
    list.AddItem(std::make_unique<YStringListBoxItem>(YString::FromCString(name)));
    tree.GetRoot()->AddItem(std::make_unique<YTreeControlItem>(Text(name)));
  }
  YString words;
  // 100 times 15 characters make 1500, enough to wrap over many lines, so a change of font or
  // width shows in the layout.
  for (int i = 0; i < 100; ++i) words += "A word or two. ";
  auto& viewer =
      splitter.AddChild<YViewer>("viewer", YContentDataRef::FromText(words, YTextLeft), false);
  list.layoutRatioX = 50;
  splitter.SetCellControl(0, 0, &list);
  splitter.SetCellControl(1, 0, &viewer);
  window.SetClientControl(&splitter);
  window.AddLayout<YLayoutLeft>().AddControl(tree);
  window.AddLayout<YLayoutBottom>().AddControl(
      window.AddChild<YKeyboardControl>("keyboard", YCharFilter::Float(), false));
  window.AddLayout<YLayoutBottom>().AddControl(
      window.AddChild<YButton>("ok", YContentDataRef::FromTextAndImage("Ok", YStdIcon::Ok)));
}

// Makes a window and lets the given function fill it. Its state is not saved, otherwise the size
// of one window could be handed to the next and the comparison would depend on the order.
std::unique_ptr<YControl> MakeWindow(void (*fill)(YControl&)) {
  auto window = std::make_unique<YWindow>(nullptr, YString(), YString("Window"), YPoint{1, 1});
  window->autoSaveState = false;
  fill(*window);
  return window;
}

// Holds factories, not windows, since the test has to decide under which style a window is made.
// The return type is the common base, to which the pointers to the various dialogs convert. The
// name ends up in messages and in the names of pictures.
const struct {
  const char* name;
  std::function<std::unique_ptr<YControl>()> make;
} kWindows[] = {
    {"values", [] { return MakeWindow(AddValues); }},
    {"pages", [] { return MakeWindow(AddPages); }},
    {"question",
     [] {
       return YMessageDialogWindow::MakeQuestion(
           Text("Are you sure you want to cancel the operation?"), nullptr);
     }},
    {"text",
     [] {
       return std::make_unique<YEditTextDialog>(nullptr, Text("Enter new value"),
                                                YString("12.5 dB"), YEditTextDialog::Options{});
     }},
    {"lines",
     [] {
       return std::make_unique<YEditTextDialog>(nullptr, Text("Enter a description"),
                                                YString("Warm,\nand wide"),
                                                YEditTextDialog::Options{.isMultiLine = true});
     }},
    {"progress",
     [] { return std::make_unique<YProgressWindow>(Text("Working"), nullptr, 0, 1, true); }},
};

/// Every control with its place and size.
void Describe(const YControl& control, const std::string& path, std::string& text) {
  // For a root just the size is written, as its place on the screen is not part of its looks. The
  // path starts anew below it, so a list of 200 x 16 at 5, 10 in the window becomes "/list 5 10
  // 200 x 16".
  const YRect rect = control.GetRectInParent();
  const std::string name = path + "/" + control.identifier.ToStdString();
  if (!control.IsRoot()) {
    text += name + " " + std::to_string(rect.left) + " " + std::to_string(rect.top) + " ";
  }
  text += std::to_string(rect.Width()) + " x " + std::to_string(rect.Height()) + "\n";
  for (const auto& child : control.children) {
    // An invisible control is left out with all that it contains.
    if (child->visible) Describe(*child, control.IsRoot() ? "" : name, text);
  }
}

/// A window that was open during a change looks as one that is made afterwards.
TEST(LiveStyle, OpenWindowsFollow) {
  SkinnedWindows windows("Silver");
  YStyle& style = YWindows::GetInstance()->GetCurrentStyle();
  // Loads a skin into the style object that is already in use, then tells the windows about it.
  // Without the refresh, open windows would not learn of the change.
  const auto change = [&](const char* name, double factor) {
    Skin skin(YString::FromCString(name));
    // Compares the text, not the pointers. The heights differ between the skins, so rows of lists
    // and trees have to follow too.
    const YString height = YString::FromCString(name == std::string_view("Silver") ? "18" : "22");
    skin.Definition().SetAttribute("defaultlistboxitemheight", height);
    skin.Definition().SetAttribute("defaulttreeitemheight", height);
    skin.Resize(factor).LoadInto(style);
    YWindows::GetInstance()->RefreshStyle(style);
  };
  for (const auto& [name, make] : kWindows) {
    // Coming from 1.5, the factor 2.0 enlarges a window while 0.8 and 1.0 shrink it.
    for (const double factor : {2.0, 0.8, 1.0}) {
      std::string looks[2];
      // The flag is also the index: looks[0] is of a window made after the change, looks[1] of one
      // that was open during it. Both rounds begin with the same style and end with the same
      // style; the window is destroyed at the end of its round and so is not on the next screen.
      for (const bool isOpen : {false, true}) {
        change("Silver", 1.5);
        if (!isOpen) change("Default", factor);
        const auto window = make();
        window->ShowModeless();
        if (isOpen) change("Default", factor);
        // Both windows must stand at the same place, or the hash of the whole screen would differ
        // even if they look alike.
        YWindows::GetInstance()->GetWindowSystem().SetPosition(*window, {});
        windows.desktop->Run();
        Describe(*window, "", looks[isOpen]);
        const plat::Image screen = windows.desktop->GetScreen();
        // Views the pixels as bytes without copying them: 1280 x 800 at 4 bytes are 4,096,000. The
        // hash tells that something differs, the lines before it tell which control has moved.
        const std::string_view pixels(reinterpret_cast<const char*>(screen.pixels),
                                      sizeof(uint32_t) * screen.size.w * screen.size.h);
        looks[isOpen] += std::to_string(std::hash<std::string_view>()(pixels));
        // Keeps three characters of the factor: 2.0 is printed as "2.000000" and gives
        // "live-values-2.0".
        if (isOpen)
          KeepScreen(*windows.desktop,
                     std::string("live-") + name + "-" + std::to_string(factor).substr(0, 3));
      }
      EXPECT_EQ(looks[0], looks[1]) << name << " at " << factor;
    }
  }
}

/// The size in which the user has left a window belongs to the factors of that time.
TEST(LiveStyle, RememberedSizesFollow) {
  SkinnedWindows windows("Silver", 2);
  // Shows and hides a new window under the same name on each call, so a width can pass from one
  // call to the next just by being remembered. A width of 0 leaves the size as it was opened.
  const auto open = [](int32_t width) {
    YWindow window(nullptr, YString("Remembered"), YString("Window"), {1, 1});
    window.SetClientControl(&window.AddChild<YListBox>("list"));
    window.ShowModeless();
    if (width) window.SetSize({width, window.height});
    window.Hide();
    return window.width;
  };
  open(1000);
  EXPECT_EQ(open(0), 1000);
  // The factor falls from 2 to 1 while no window is open, so the remembered 1000 must come back as
  // 1000 / 2 = 500.
  Skin("Silver").LoadInto(YWindows::GetInstance()->GetCurrentStyle());
  EXPECT_EQ(open(0), 500);
}

}  // namespace
