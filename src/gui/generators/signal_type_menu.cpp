/*
 * Builds a menu in two columns: one row with a drawn picture for each built-in shape, then
 * separators and two commands. The loop index selects the curve, the name and the item's result
 * alike, so the order of the shapes is what callers receive.
 */
#include "gui/generators/signal_type_menu.h"

#include "dsp/signalgenerator/shapes.h"
#include "gui/controls/drawn_picture.h"
#include "gui/draw/hsv.h"
#include "gui/graphs/filled_curve.h"
#include "values/curve_names.h"

namespace {

constexpr YPoint kPictureSize = {54, 25};

// A sample of 1 reaches the top of `place`, and −1 lies equally far below the middle.
void DrawShape(YDrawer& drawer, const YRect& place, int32_t shape) {
  const YSignalPeriod& period = YGetSignalShape(shape);
  const YColor color = drawer.GetStdColor(YStdColor::Shape);
  const int32_t middle = (place.top + place.bottom) / 2;
  const int32_t reach = middle - place.top;
  YDrawFilledCurve(
      drawer, place.left, place.right, middle, InvertBrightness(color), color,
      [&](int32_t column) { return middle - reach * double{YGetSampleAt(period, column, place)}; });
}

}  // namespace

YSignalTypeMenu::YSignalTypeMenu(YControl* owner) : YMenu(owner, "SignalTypeMenu") {
  columnCount = 2;
  for (int32_t shape = 0; shape < kSignalShapes; ++shape) {
    // The index is captured by value, so each picture keeps its own shape whenever it is drawn.
    const auto draw = [shape](YDrawer& drawer, const YRect& place) {
      DrawShape(drawer, place, shape);
    };
    YContentDataRef row = YDrawnPicture::Make(kPictureSize, draw, YSignalShapes().GetName(shape));
    row.MakeUnique().borderX = 6;  // in line with the icons below
    AddItem(std::make_unique<YMenuItem>(row, shape));
  }
  // One separator for each column, so that the line crosses the whole menu.
  for (int32_t column = 0; column < columnCount; ++column) AddItem(YMenuItem::CreateSeparator());
  // The commands start at 100, so they differ from shape indices only while there are at most 100
  // shapes.
  AddItem(YMenuItem::CreateWithDescription(Translate("Presets"),
                                           Translate("Shows preset manager window."),
                                           YStdIcon::Process, kPresets));
  AddItem(YMenuItem::CreateWithDescription(Translate("Randomize"),
                                           Translate("Generates random settings using presets."),
                                           YStdIcon::Process, kRandomize));
}
