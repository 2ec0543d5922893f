/*
 * Paints one page with samples of the controls, icons, bitmaps and fonts of a style. DrawAll lays
 * down the window, then the panels, then what stands on them; this order matters because each
 * control is drawn over a copy of what the page already shows. A control gets its own cell, in
 * which the style draws it and a callback adds texts or items, and the cell is then copied back.
 * Places are written for the factor 1 and scaled on use. Another test reads single pixels of this
 * page, so moving a sample also moves what that test looks at.
 */
#include "gui/style/skin_sheet.h"

#include "gui/draw/bitmap_drawer.h"
#include "gui/draw/text_flags.h"
#include "gui/style/shown_control.h"

namespace {
using enum YControlType;

// Reports the one state it was made with, so that whatever the style draws through it can ask for
// the state of the shown control.
class Drawer : public YDrawerToYBitmap {
 public:
  Drawer(YBitmap& target, uint8_t state) : YDrawerToYBitmap(target), state_(state) {}
  uint8_t GetState() const override { return state_; }

 private:
  uint8_t state_;
};

/// Places are made for the factor 1.
class Sheet {
 public:
  // The factor must be the one that the style was loaded with: the sheet scales only places and
  // control sizes, while the style brings its own borders and letters. At 1.5 the page is 1200 by
  // 1050.
  Sheet(YTexturedStyle& style, double factor) : style_(style), factor_(factor) {
    page.CreateSystemBitmap(Scale({800, 700}), true);
  }
  void DrawAll();

  YBitmap page;

 private:
  // Cuts off fractions. Places are summed up unscaled and scaled once, so the error does not grow:
  // the second column at 1.5 is 127 * 1.5 = 190.5, drawn at 190.
  int32_t Scale(int32_t length) const { return static_cast<int32_t>(length * factor_); }
  YPoint Scale(YPoint point) const { return {Scale(point.x), Scale(point.y)}; }

  struct Text {
    const char* text = "";
    uint8_t layout = YTextCenter;
    YStdFont font = YStdFont::Normal;
  };
  /// Draws the control over what is there, as renderers do, and `parts` over it.
  template <class Parts>
  void Draw(ShownControl& control, YPoint place, Parts parts) {
    // The qualified call takes the base class's version, even where YTexturedStyle has one of its
    // own.
    style_.YBaseStyle::PrepareControl(control);
    YBitmap cell(control.GetEffectiveSize(), true);
    // The ground comes first, since a control may be translucent or leave pixels untouched.
    cell.CopyRectangle(cell.Bounds(), page, Scale(place));
    Drawer drawer(cell, control.state);
    style_.DrawControl(control, drawer);
    // The callback draws into the cell, so its coordinates start at the control's corner and not
    // at the page's.
    parts(drawer);
    page.CopyRectangle(YRect::At(Scale(place), cell.Size()), cell, {});
  }
  // With Text() the overload for texts is chosen, not the template: both fit equally well, and
  // then the plain function wins.
  void Draw(ShownControl& control, YPoint place) { Draw(control, place, Text()); }
  void Draw(ShownControl& control, YPoint place, const Text& text) {
    Draw(control, place, [&](YDrawer& drawer) {
      YRect rect = style_.GetClientRects(control).inner;
      style_.AdjustContentRect(control, rect);
      Write(control, drawer, rect, text);
    });
  }
  void Write(const ShownControl& control, YDrawer& drawer, const YRect& rect, const Text& text,
             bool enabled = true) {
    // State 0 gives a single item the disabled font and colour while its control stays enabled, as
    // for the last item of the menu bar.
    const uint8_t state = enabled ? control.state : uint8_t{0};
    drawer.AlignedTextOut(
        style_.GetStdFont(text.font, &control, state), rect, YString::FromCString(text.text),
        text.layout | YTextSingleLine | YTextVerticalCenter,
        style_.GetStdColor(YStdColor::Text, &control, state), YColorOp::AlphaBlend);
  }
  void DrawCaption(ShownControl& control, YPoint place, const char* title, YStdFont font,
                   int32_t height, YColor color) {
    Draw(control, place, [&](YDrawer& drawer) {
      // A control at x 0 is taken for the window itself, whose title starts at 18; panels start
      // theirs at 10.
      drawer.AlignedTextOut(style_.GetStdFont(font, &control, YDrawEnabled),
                            {Scale(place.x == 0 ? 18 : 10), 0, control.width, Scale(height)},
                            YString::FromCString(title), YTextSingleLine | YTextVerticalCenter,
                            color, YColorOp::AlphaBlend);
    });
  }
  void DrawPanel(YPoint place, YPoint size, const char* title) {
    ShownControl panel(Panel, Scale(size));
    panel.captionType = YCaptionType::Normal;
    // Draw prepares the panel too, but too late for the text colour, which is worked out before
    // DrawCaption is entered.
    style_.YBaseStyle::PrepareControl(panel);
    DrawCaption(panel, place, title, YStdFont::Bold, 20,
                style_.GetStdColor(YStdColor::Text, &panel, YDrawEnabled));
  }

  void DrawStates(YPoint place, const char* name, uint8_t state);
  void DrawDials();
  void DrawBars();
  void DrawList();
  void DrawMenu();
  void DrawPictures();

  YTexturedStyle& style_;
  const double factor_;
};

void Sheet::DrawAll() {
  // The window fills the page and is drawn first, as it would cover anything drawn before it.
  ShownControl window(Window, page.Size());
  window.anchored = true;  // as the design shows it, in a host
  window.captionType = YCaptionType::Large;
  window.resizableX = true;
  DrawCaption(window, {}, "Elements", YStdFont::Large1, 32, YColor::FromRGB(0xFFFFFF));

  DrawPanel({8, 40}, {784, 350}, "Buttons and values");
  // The states are sums: 1 is enabled, 2 adds the focus, 4 hot and 8 pressed, so 13 is pressed and
  // hot. Disabled is 0.
  static constexpr struct {
    const char* name;
    uint8_t state;
  } kStates[] = {{"Normal", 1},  {"Hot", 5},           {"Focused", 3}, {"Focused, hot", 7},
                 {"Pressed", 9}, {"Pressed, hot", 13}, {"Disabled", 0}};
  YPoint place = {18, 70};
  for (const auto& [name, state] : kStates) {
    DrawStates(place, name, state);
    // Seven columns, 109 apart, start at 18; the last one begins at 672 and its knob, 104 wide,
    // ends at 776, still inside the panel.
    place.x += 109;
  }
  DrawPanel({8, 394}, {380, 298}, "Dials, bars and tabs");
  DrawDials();
  DrawBars();
  DrawList();
  DrawMenu();
  DrawPictures();
}

void Sheet::DrawStates(YPoint place, const char* name, uint8_t state) {
  // Moves down by the height of the control and a gap of 4. The parameter place is a copy, so
  // DrawAll's column is not touched.
  const auto draw = [&](ShownControl& control, int32_t height, const Text& text) {
    Draw(control, place, text);
    place.y += height + 4;
  };
  ShownControl button(Button, Scale({100, 22}), state);
  draw(button, 22, {name});
  ShownControl titleButton(CaptionButton, Scale({100, 22}), state);
  draw(titleButton, 22, {name});
  ShownControl panelButton(CaptionButton, Scale({28, 16}), state);
  draw(panelButton, 16, {"M", YTextCenter, YStdFont::Bold});
  // Two rows, check boxes and then radio buttons, each with the three check states side by side.
  // They go around the helper because it would move down after every box.
  for (const bool radioButton : {false, true}) {
    for (int32_t i = 0; i < 3; ++i) {
      ShownControl box(CheckBox, Scale({34, 20}), state);
      box.check = static_cast<YCheckBoxState>(i);
      box.radioButton = radioButton;
      Draw(box, place + YPoint{i * 34, 0}, {"A", YTextLeft});
    }
    place.y += 22;
  }
  for (const auto& [value, text] : {std::pair(0.0, "0.0%"), {0.35, "35.0%"}, {1.0, "100.0%"}}) {
    ShownControl tracker(Tracker, Scale({100, 20}), state);
    tracker.span.to = value;
    draw(tracker, 20, {text});
  }
  ShownControl progress(ProgressBar, Scale({100, 16}), state);
  progress.span.to = 0.6;
  draw(progress, 16, {"60%", YTextCenter, YStdFont::Small});
  ShownControl edit(Edit, Scale({100, 20}), state);
  draw(edit, 20, {"Linear-phase", YTextLeft});
  ShownControl knob(Knob, {Scale(104), Scale(40)}, state);
  knob.span.to = 0.45;
  draw(knob, 40, {"Gain", YTextLeft, YStdFont::Bold});
}

void Sheet::DrawDials() {
  YPoint place = {18, 424};
  // The states are normal, focused, normal and disabled.
  for (const auto& [value, state] : {std::pair(0.0, 1), {0.3, 3}, {0.8, 1}, {1.0, 0}}) {
    ShownControl rotator(Rotator, Scale({73, 88}), static_cast<uint8_t>(state));
    rotator.span.to = value;
    Draw(rotator, place);
    place.x += 82;
  }
}

void Sheet::DrawBars() {
  ShownControl horizontal(HScrollBar, Scale({330, 16}));
  horizontal.maximum = 99;
  horizontal.pageSize = 20;
  horizontal.position = 30;
  Draw(horizontal, {18, 520});
  ShownControl vertical(VScrollBar, Scale({16, 254}));
  vertical.maximum = 99;
  vertical.position = 50;
  Draw(vertical, {362, 424});

  ShownControl tabs(TabSet, Scale({330, 22}));
  Draw(tabs, {18, 544}, [&](YDrawer& drawer) {
    for (int32_t i = 0; i < 3; ++i) {
      const YRect tab = YRect::At(Scale({10 + 62 * i, 0}), Scale({60, 22}));
      // The first tab is the chosen one and gets the bold font as well.
      style_.DrawTabItem(tabs, drawer, tab, i == 0);
      Write(tabs, drawer, tab, {"Curve", YTextCenter, i == 0 ? YStdFont::Bold : YStdFont::Normal});
    }
  });
  ShownControl menuBar(MenuBar, Scale({330, 22}));
  Draw(menuBar, {18, 572}, [&](YDrawer& drawer) {
    for (int32_t i = 0; i < 3; ++i) {
      const YRect item = YRect::At(Scale({50 * i, 0}), Scale({50, 22}));
      // The second item is highlighted. The third is disabled, and Write must be told so too,
      // since the control's own state is enabled.
      style_.DrawMenuBarItem(menuBar, drawer, item, i == 1, i < 2);
      Write(menuBar, drawer, item, {"File"}, i < 2);
    }
  });
  ShownControl ground(Empty, Scale({330, 6}));
  Draw(ground, {18, 602}, [&](YDrawer& drawer) {
    style_.DrawSplitter(ground, drawer, YRect::OfSize({ground.width, 6}), false, false);
  });
}

void Sheet::DrawList() {
  ShownControl list(ListBox, Scale({190, 298}));
  list.captionType = YCaptionType::Small;
  Draw(list, {392, 394}, [&](YDrawer& drawer) {
    // These are states of rows, not of controls: here 4 stands for an enabled row, as the call of
    // Write below shows, and not for a hot one.
    static constexpr struct {
      const char* text;
      uint8_t state;
      bool current;
    } kRows[] = {{"Warm wide", 4, false},
                 {"Mastering (selected)", 4 + 8 + 1, false},
                 {"Mono below 200 Hz", 4 + 2, false},
                 {"Vocal width (current)", 4, true},
                 {"Both", 4 + 8 + 1, true},
                 {"Disabled entry", 0, false}};
    YPoint place = {14, 30};
    // Used without Scale, because the style hands out this size already enlarged.
    const int32_t mark = style_.GetStdSize(YStdSize::ListBoxItemCheckBoxSize);
    for (const auto& [text, state, current] : kRows) {
      const YRect row =
          YRect::At(Scale(place), Scale({162, style_.GetStdSize(YStdSize::ListBoxItemHeight)}));
      style_.DrawItemBackground(list, drawer, row, state, current);
      style_.DrawCheckBoxIcon(
          list, drawer,
          YRect::At({row.left + 3, row.top + (row.Height() - mark) / 2}, {mark, mark}), state);
      Write(list, drawer, {row.left + mark + 8, row.top, row.right, row.bottom}, {text, YTextLeft},
            state & 4);
      place.y += 18;
    }
    const YPoint root = Scale({22, 160});
    // Lines come before the expanders, which then cover them where they meet. The long line joins
    // two entries 54 apart, and each gets a short branch to the right.
    style_.DrawTreeLine(list, drawer, root, root + YPoint{0, 54});
    for (const bool expanded : {true, false}) {
      const YPoint box = root + YPoint{0, expanded ? 0 : 54};
      style_.DrawTreeLine(list, drawer, box, box + YPoint{16, 0});
      style_.DrawTreeExpander(list, drawer, {box.x - 5, box.y - 5, box.x + 6, box.y + 6}, expanded);
    }
  });
}

void Sheet::DrawMenu() {
  ShownControl menu(Menu, Scale({204, 190}));
  Draw(menu, {588, 394}, [&](YDrawer& drawer) {
    static constexpr YStdIcon kIcons[] = {YStdIcon::Process, YStdIcon::Eye, YStdIcon::CheckBoxOn,
                                          YStdIcon::Web, YStdIcon::Pencil};
    for (int32_t i = 0; i < 5; ++i) {
      const YRect row = YRect::At(Scale({4, 5 + 36 * i}), Scale({196, 35}));
      // The second row is the current one and the fourth has the state 4 + 8. Rows are 36 apart,
      // so the current one starts 5 + 36 = 41 below the top of the menu.
      style_.DrawItemBackground(menu, drawer, row, i == 3 ? 12 : 4, i == 1);
      const YBitmap& icon = style_.GetStdIcon(kIcons[i], &menu, YDrawEnabled);
      drawer.BitBlt(YRect::At(row.TopLeft() + Scale({8, 9}), icon.Size()), icon, {}, 255,
                    YColorOp::AlphaBlend);
      const YRect title = {row.left + Scale(34), row.top + Scale(2), row.right,
                           row.top + Scale(18)};
      Write(menu, drawer, title, {"MIDI settings", YTextLeft, YStdFont::Bold});
      Write(menu, drawer, title + YPoint{0, Scale(15)},
            {"Displays a set-up for controllers.", YTextLeft, YStdFont::Small});
    }
  });
}

void Sheet::DrawPictures() {
  // Draws straight onto the page without a cell, so the places below are those of the page.
  Drawer drawer(page, YDrawEnabled);
  const auto draw = [&](const YBitmap& picture, YPoint& place, int32_t step) {
    // Returning before place moves on leaves no gap for a missing picture.
    if (picture.Width() == 1) return;  // The skin has none.
    drawer.BitBlt(YRect::At(Scale(place), picture.Size()), picture, {}, 255, YColorOp::AlphaBlend);
    place.x += step;
  };
  YPoint icons = {18, 616};
  for (int32_t i = 0; i < GetIdentifiers(YStdIcon()).Count(); ++i) {
    // Fifteen icons fit in a row: the last starts at 18 + 14 * 22 = 326, and the next would be at
    // 348, beyond 340.
    if (icons.x > 340) icons = {18, icons.y + 22};
    draw(style_.GetStdIcon(static_cast<YStdIcon>(i), nullptr, YDrawEnabled), icons, 22);
  }
  YPoint bitmaps = {590, 592};
  for (int32_t i = 0; i < 4; ++i) {
    // The count starts at 1, so the value 0 of YStdBitmap is left out.
    draw(style_.GetStdBitmap(static_cast<YStdBitmap>(i + 1), nullptr, YDrawEnabled), bitmaps, 50);
  }
  // This window is never drawn. It only tells the style on which ground the sample texts stand.
  ShownControl ground(Window, {1, 1});
  style_.YBaseStyle::PrepareControl(ground);
  YPoint place = {590, 648};
  for (int32_t i = 0; i < GetIdentifiers(YStdFont()).Count() - 1; ++i) {
    const auto font = static_cast<YStdFont>(i);
    Write(ground, drawer, YRect::At(Scale(place), Scale({100, 22})), {"Text", YTextLeft, font});
    // Four fonts stand in the first row, 42 apart. After the fourth, i == 3, the place goes to the
    // second row, where they are 60 apart.
    place = i == 3 ? YPoint{590, 668} : place + YPoint{i < 4 ? 42 : 60, 0};
  }
}
}  // namespace

YBitmap DrawSkinSheet(YTexturedStyle& style, double factor) {
  Sheet sheet(style, factor);
  sheet.DrawAll();
  // The page is a member of the local sheet and not a local itself, so it would not be moved
  // without being told to.
  return std::move(sheet.page);
}
