/*
 * Draws one long text with markup into a bitmap, at two widths side by side, and writes a picture
 * for each of two skins. It goes without a window: a panel that is never shown provides the style
 * and the background. Nothing is compared, so a wrong layout is noticed only by someone who looks
 * at the pictures.
 */
#include "gui/dialogs/skinned_windows.h"
#include "gui/markup/stml.h"
#include "gui/window/style_drawer.h"

namespace {

/// Help texts, a table, pictures in a line and all styles, at two widths in both skins.
TEST(MarkupPictures, AreKeptForLookingAt) {
  // Defines the tags name, value and reference that the text below uses. They have to come first
  // in the string that is parsed.
  static constexpr char kTags[] =
      "<tagset name=\"name\"><b><cred></tagset><tagset name=\"value\"><cgreen></tagset>"
      "<tagset name=\"reference\"><cred><i></tagset>";
  static constexpr char kText[] =
      "<center invert=1 singleline=1><l2>Control meaning</l2></center>"
      "<justify><s/></justify><name>Range mode</name> defines how the parameter range is deduced. "
      "<p><value>Up and down</value> mode makes the values go above and below selected "
      "<reference>Value</reference>, which is considered the center. The interval is compressed if "
      "necessary. For example, when value is 10% and range 100%, possible outputs are going from "
      "0% to 20%, thus maximal interval around 10%.<p><value>Full range mode</value> is similar, "
      "except the interval is never compressed, so the selected value may not be the center "
      "anymore. For example, when value is 10% and range 50%, possible outputs are going from 0% "
      "to 50%. But if value is 50%, then the interval is from 25% to 75%.<hline>"
      "<li>Click <img icon=right> to load the next preset, or hold <ci>Ctrl</ci> to go back.</li>"
      "<li size=1>A second item that is long enough to need more than one line at both widths of "
      "this picture.</li>"
      "<left><b>bold</b> <i>italic</i> <s>small</s> <l1>large1</l1> <l2>large2</l2>"
      "<tr border=1 borderalpha=60 cellspaces=4><td fillalpha=20 width=MaxStdIconSizeX "
      "valign=center><img icon=save valign=center></td><td border=1><b>Tablet mode</b><p>Enables "
      "better support for tablets.</td><td valign=bottom>bottom</td></tr>"
      "<center fill=DDE1C4>filled<indicator height=14 width=80% align=center value=0.3 middle=0.5>"
      "<rectangle height=10 width=50 color=00843C bordercolor=000000>";
  for (const char* skin : {"Silver", "Default"}) {
    const SkinnedWindows windows(YString::FromCString(skin));
    YControl panel(nullptr, "panel");
    panel.controlType = YControlType::Panel;
    YSTML text(YString::FromCString(kTags) + YString::FromCString(kText));
    // Room for both columns with margins: 10 + 300 + 20 + 600 + 10 = 940, and 10 + 540 + 10 = 560.
    YBitmap page({940, 560}, true);
    YStyleDrawer drawer(page, panel);
    // Gives the page a known ground before the panel is drawn over it.
    drawer.FillRectangle(page.Bounds(), YColor::FromRGB(0xFFFFFF), YColorOp::Copy);
    // The panel takes the size of the page before the style prepares and draws it, so that its
    // background covers everything.
    panel.width = page.Width();
    panel.height = page.Height();
    panel.GetStyle().PrepareControl(panel);
    panel.GetStyle().DrawControl(panel, drawer);
    int32_t left = 10;
    for (const int32_t width : {300, 600}) {
      // The same object is drawn twice, so the lines broken for 300 must not persist at 600.
      text.Draw(drawer, YRect::At({left, 10}, {width, 540}), kControlFont, {0, 0, 0, 0});
      left += width + 20;
    }
    Keep(page, std::string("markup-") + skin);
  }
}

}  // namespace
