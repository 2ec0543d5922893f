/*
 * Drives the colour editor, and the button that opens it, through a simulated desktop, and checks
 * that trackers, colour field, hex text, clipboard and presets all agree on one colour. A test
 * clicks, types or calls a control directly, lets the desktop run so that pending work is done,
 * and then reads the controls back. The fixture's listener counts change notices, and tests reset
 * that count between steps, so the order of the steps matters. Two tests stand apart from the
 * fixture: one trades colours with other programs over the clipboard, the other saves pictures in
 * two skins and at two scales.
 */
#include "gui/appearance/color_editor.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <thread>

#include "gui/appearance/color_button.h"
#include "gui/controls/edit.h"
#include "gui/controls/tracker.h"
#include "gui/draw/color_text.h"
#include "gui/graphs/generator_screen.h"
#include "gui/graphs/skinned_window.h"
#include "gui/window/caption_button.h"
#include "gui/window/clipboard.h"
#include "gui/window/layout.h"
#include "gui/window/style_drawer.h"
#include "io/xml/xml_item.h"
#include "support/display.h"

namespace {

// Looks only among the direct children. The cast is unchecked, so Control has to be the real type
// of the child with that name.
template <class Control = YControl>
Control& Find(const YControl& within, const YString& name) {
  const auto child = std::ranges::find(within.children, name, &YControl::identifier);
  EXPECT_NE(child, within.children.end()) << name.ToStdString();
  return static_cast<Control&>(**child);
}

/// By the textbook, all from 0 to 1.
std::array<double, 3> ConvertToRGB(double hue, double saturation, double value) {
  // Takes from the value a part that depends on the sector of the hue circle. For hue 0 at full
  // saturation and value, red (shift 5) gives min(5, -1), clamped to 0, and stays 1; green gives
  // min(3, 1) and blue min(1, 3), both 1, and drop to 0.
  const auto channel = [&](double shift) {
    const double sector = std::fmod(shift + hue * 6, 6);
    return value - value * saturation * std::clamp(std::min(sector, 4 - sector), 0.0, 1.0);
  };
  return {channel(5), channel(3), channel(1)};
}

// Gives each test a shown window with one editor in it. The listener is declared first so that it
// outlives the window whose editor notifies it, and the handler is added after Show, so notices
// from opening are not counted.
class ColorEditor : public testing::Test {
 protected:
  ColorEditor() {
    screen.window.SetClientControl(&editor);
    screen.Show();
    editor.OnNotify.AddHandler<&Listener::Count>(changes);
  }
  // Adds the place of the root window, since the mouse calls of the desktop take screen
  // coordinates.
  YPoint OnScreen(const YControl& control, YPoint point) {
    const YControl& window = *control.rootWindow;
    return control.GetAbsolutePosition() + YPoint{window.x, window.y} + point;
  }
  void Click(const YControl& control, YPoint point) {
    const YPoint place = OnScreen(control, point);
    screen.windows.desktop->Click({place.x, place.y});
    screen.windows.desktop->Run();
  }
  void Click(const YControl& control) { Click(control, {control.width / 2, control.height / 2}); }
  void PressKey(int key) {
    screen.windows.desktop->PressKey(key);
    screen.windows.desktop->ReleaseKey(key);
    screen.windows.desktop->Run();
  }
  /// What the parts of an editor say, which must be one and the same.
  std::string Read(const YColorEditor& from) {
    const auto number = [&](const YString& name) {
      return static_cast<uint8_t>(Find<YTracker>(from, name).GetValue()->GetText().ToInteger());
    };
    const YColor color = {number("Blue"), number("Green"), number("Red"), number("Alpha")};
    EXPECT_EQ(color, from.GetColor());
    const YHSV hsv = Find<YColorEditorField>(from, "field").GetHSV();
    EXPECT_EQ(hsv.hue, number("Hue"));
    EXPECT_EQ(hsv.saturation, number("Saturation"));
    EXPECT_EQ(hsv.value, number("Value"));
    // HSV has whole steps, so turning it back cannot be exact. At full saturation and value one of
    // the 256 hue steps moves a channel by 6 * 255 / 256, nearly 6, hence the tolerance.
    const YColor picked = ConvertHSVToRGB(hsv, color.alpha);
    for (const auto channel : {&YColor::blue, &YColor::green, &YColor::red})
      EXPECT_NEAR(picked.*channel, color.*channel, 6) << "hues are steps";
    const YString text = Find<YEdit>(from, "hex").GetText();
    EXPECT_EQ(ParseColorText(text), color);
    return text.ToStdString();
  }

  Listener changes;
  SkinnedWindow screen{{800, 600}};
  YColorEditor& editor = screen.window.AddChild<YColorEditor>("editor", YColor::FromRGB(0x407392));
};

TEST_F(ColorEditor, ShowsOneColorInAllItsParts) {
  EXPECT_EQ(Read(editor), "407392FF");
  const auto expect = [&](const std::string& color) {
    EXPECT_EQ(Read(editor), color);
    EXPECT_EQ(std::exchange(changes.count, 0), 1) << color;
  };
  const auto& palette = editor.layouts.front()->GetControls();
  ASSERT_EQ(palette.size(), 16u);
  Click(*palette[9]);
  expect("800000FF");

  auto& hex = Find<YEdit>(editor, "hex");
  // Six digits leave out alpha, which becomes FF; eight digits end with it.
  for (const auto& [typed, shown] : {std::pair(u"ff8000", "FF8000FF"), {u"12345678", "12345678"}}) {
    hex.SetFocus();
    hex.SelectAll();
    screen.windows.desktop->Type(typed);
    PressKey(YKeyEnter);
    expect(shown);
  }
  Find<YTracker>(editor, "Alpha").SetFocus();
  PressKey(YKeyHome);
  expect("12345600");
  Find<YTracker>(editor, "Value").SetFocus();
  PressKey(YKeyHome);
  expect("00000000");
  // Black has no hue, so the editor must keep the hue beside the colour. For 123456 it is (4 + (18
  // - 52) / 68) / 6 of the circle, and 256 times that is 149.3, shown as 149.
  PressKey(YKeyEnd);
  EXPECT_EQ(Find<YTracker>(editor, "Hue").GetValue()->GetText(), "149") << "as before the black";
  changes.count = 0;

  // Steps that are too small to be seen add up.
  editor.SetColor(YColor::FromRGB(0xFFF5F5));
  Find<YTracker>(editor, "Hue").SetFocus();
  // The colour starts at hue 0, saturation 10, value 255. There a hue step moves a channel by only
  // 10 * 6 / 256, about 0.23, so many steps leave the rounded colour as it was. A hue read back
  // from the colour after each step would be stuck at 0. Every step still notifies.
  for (int i = 0; i < 43; ++i) PressKey(YKeyRight);
  EXPECT_EQ(editor.GetColor(), ConvertHSVToRGB({43, 10, 255}));
  EXPECT_EQ(std::exchange(changes.count, 0), 43);

  // Setting the colour from code sends no notice, not even once pending work has run.
  editor.SetColor(YColor::FromRGB(0x00FF00));
  screen.windows.desktop->Run();
  EXPECT_EQ(changes.count, 0);
}

TEST_F(ColorEditor, PicksWhatIsUnderTheMouse) {
  auto& field = Find<YColorEditorField>(editor, "field");
  const auto pick = [&](YPoint point) {
    Click(field, point);
    const YHSV hsv = field.GetHSV();
    return std::array<int, 3>{hsv.hue, hsv.saturation, hsv.value};
  };
  using Picked = std::array<int, 3>;
  // Hue is on the strip at first: row 85 gives 255 - 85 = 170. Saturation and value still come
  // from 407392, whose channels run from 64 to 146: the value is 146 and the saturation (146 - 64)
  // * 255 / 146, or 143.
  EXPECT_EQ(pick({280, 85}), (Picked{170, 143, 146}));
  EXPECT_EQ(pick({200, 55}), (Picked{170, 200, 200}));
  // Column 263 still counts as the square and is held at saturation 255; from column 264 on, the
  // strip answers, as a later pick shows.
  EXPECT_EQ(pick({263, 0}), (Picked{170, 255, 255}));
  // A click on a label puts that component on the strip and leaves the other two to the square,
  // here hue across and value upwards.
  Click(Find(editor, "Saturationlabel"));
  EXPECT_EQ(pick({85, 55}), (Picked{85, 255, 200}));
  EXPECT_EQ(pick({264, 155}), (Picked{85, 100, 200}));
  Click(Find(editor, "Valuelabel"));
  EXPECT_EQ(pick({42, 205}), (Picked{42, 50, 200}));
  EXPECT_EQ(Read(editor).size(), 8u);

  // A drag that leaves the field stays at its edge, and ends with the button.
  const auto moveTo = [&](YPoint point) {
    const YPoint place = OnScreen(field, point);
    screen.windows.desktop->MoveTo({place.x, place.y});
  };
  // With value on the strip, rows of the square are saturation: row 300 would give 255 - 300 = -45
  // and is held at 0, as column -5 is held at hue 0. After the release, column 100 must not change
  // the hue any more.
  moveTo({10, 10});
  screen.windows.desktop->Press();
  moveTo({-5, 300});
  screen.windows.desktop->Run();
  EXPECT_EQ(field.GetHSV().saturation, 0);
  screen.windows.desktop->Release();
  moveTo({100, 100});
  screen.windows.desktop->Run();
  EXPECT_EQ(field.GetHSV().hue, 0);
}

TEST_F(ColorEditor, ItsFieldShowsTrueColors) {
  auto& field = Find<YColorEditorField>(editor, "field");
  const YPoint place = OnScreen(field, {});
  const YHSV shown = {100, 180, 220};
  field.SetHSV(shown);
  for (const auto mode : {YColorEditorField::Mode::Hue, YColorEditorField::Mode::Saturation,
                          YColorEditorField::Mode::Value}) {
    field.SetMode(mode);
    const YBitmap picture = screen.GetPicture();
    const auto expect = [&](YPoint point, int hue, int saturation, int value) {
      const YColor color = picture.Row(place.y + point.y)[place.x + point.x];
      // Hue is divided by 256 because it runs in a circle, where step 256 would be 0 again; for
      // saturation and value 255 is the full amount.
      const auto [red, green, blue] = ConvertToRGB(hue / 256.0, saturation / 255.0, value / 255.0);
      EXPECT_NEAR(color.red, red * 255, 2);
      EXPECT_NEAR(color.green, green * 255, 2);
      EXPECT_NEAR(color.blue, blue * 255, 2);
    };
    for (int i = 0; i < 256; i += 3) {
      // The marker stands elsewhere: on no point of this line.
      const YPoint point = {i, i / 4};
      // With hue on the strip the marker is at {180, 35}, where the line passes at row 45. With
      // saturation there it is at {100, 35} and with value at {100, 75}, where the line passes at
      // row 25.
      const int x = i, y = 255 - point.y, strip = 255 - i;
      if (mode == YColorEditorField::Mode::Hue) {
        expect(point, shown.hue, x, y);
        expect({280, i}, strip, 255, 255);
      } else if (mode == YColorEditorField::Mode::Saturation) {
        expect(point, x, shown.saturation, y);
        expect({280, i}, shown.hue, strip, shown.value);
      } else {
        expect(point, x, y, shown.value);
        expect({280, i}, shown.hue, shown.saturation, strip);
      }
    }
  }
}

TEST_F(ColorEditor, LabelsStandOutFromWhatIsSeenThroughTheColor) {
  const auto getColor = [&] {
    return std::get<YColor>(Find<YStatic>(editor, "Redlabel").GetContent()->textColor);
  };
  // Alpha 7C is 124 of 255, so about half of what is seen comes from the ground behind. The same
  // colour therefore needs white text in one skin and black in the other.
  editor.SetColor(ParseColorText("877C507C"));
  EXPECT_EQ(getColor(), YColor::FromRGB(0xFFFFFF)) << "a dark ground";
  Skin("Silver").LoadInto(screen.style);
  editor.Refresh();
  EXPECT_EQ(getColor(), YColor::FromRGB(0));
}

TEST_F(ColorEditor, CopiesToOthers) {
  editor.SetColor(YColor::FromRGB(0xFF0000));
  // Button 0 copies and button 1 pastes, by their order among the owned objects.
  const auto click = [&](YColorEditor& on, size_t button) {
    on.ownedObjects[button]->Click(false);
    screen.windows.desktop->Run();
  };
  click(editor, 1);
  EXPECT_EQ(changes.count, 0) << "nothing to paste";
  click(editor, 0);
  YXMLItem copied;
  YClipboard::GetDocument("KestovaColor", copied);
  EXPECT_EQ(copied.GetName(), "YColor");
  EXPECT_EQ(copied.GetText(), "FF0000FF");

  copied.SetText("11223344");
  YClipboard::SetDocument("KestovaColor", copied);
  click(editor, 1);
  EXPECT_EQ(Read(editor), "11223344");
  EXPECT_EQ(changes.count, 1);
}

TEST_F(ColorEditor, KeepsColorsAsPresets) {
  YXMLItem preset("preset");
  editor.StorePreset(preset);
  EXPECT_EQ(preset.GetRequiredAttribute("value"), "407392FF");
  preset.SetAttribute("value", "FF000080");
  editor.LoadPreset(preset);
  EXPECT_EQ(Read(editor), "FF000080");
  YContentData content;
  ASSERT_TRUE(editor.DrawPreset(preset, content, screen.window));
  YBitmap picture({48, 24});
  YStyleDrawer drawer(picture, screen.window);
  content.object->Draw(drawer, picture.Bounds(), YStdFont::Normal, {});
  EXPECT_NE(picture.Row(12)[24], YColor());
  EXPECT_NE(picture.Row(0)[0], picture.Row(12)[24]) << "seen even where the colour isn't";

  YPresetManagerT<YColorEditor> manager(editor, "ycolor");
  manager.SaveNewPreset({});
  editor.SetColor(YColor());
  const auto next = std::ranges::find(editor.ownedObjects, YString("presetnext"),
                                      [](const auto& button) { return button->identifier; });
  (*next)->Click(false);
  screen.windows.desktop->Run();
  EXPECT_EQ(Read(editor), "FF000080");
  EXPECT_EQ(changes.count, 1);

  // A window that keeps the state of its controls gives it back.
  YXMLItem state("state");
  editor.SaveState(state);
  editor.SetColor(YColor());
  editor.RestoreState(state);
  EXPECT_EQ(Read(editor), "000000FF");
  // The state was saved while this flag was off, so saving stores the colour either way and the
  // flag decides whether restoring applies it.
  editor.saveSubControlState = true;
  editor.RestoreState(state);
  EXPECT_EQ(Read(editor), "FF000080");
}

TEST_F(ColorEditor, OpensFromAButtonThatFollows) {
  YColor color = YColor::FromRGB(0x102030, 128);
  auto& button = screen.window.AddChild<YColorSelectButton>("color", &color);
  button.OnNotify.AddHandler<&Listener::Count>(changes);
  const auto open = [&]() -> YColorEditor& {
    screen.windows.desktop->Advance(1000);
    button.Click({});
    screen.windows.desktop->Run();
    return static_cast<YColorEditor&>(*YWindows::GetInstance()->windows.back());
  };
  const auto end = [&](YColorEditor& window, int way) {
    if (way == 0) Click(Find(window, "buttonok"));
    if (way == 1) Click(Find(window, "buttoncancel"));
    if (way == 2) PressKey(YKeyEscape);
    if (way == 3) screen.windows.desktop->Close();
    screen.windows.desktop->Run();
    EXPECT_FALSE(window.windowOpen);
  };
  const YColor before = color;
  // Counts down so that accepting, way 0, comes last: it changes the colour for good, and a later
  // round would no longer open with the old one. Both accepting and cancelling send one more
  // notice.
  for (int way = 3; way >= 0; --way) {
    YColorEditor& window = open();
    EXPECT_EQ(window.GetColor(), before);
    Click(*window.layouts[1]->GetControls()[1]);
    EXPECT_EQ(ColorToText(color), "FF0000FF") << "at once";
    EXPECT_EQ(std::exchange(changes.count, 0), 1);
    end(window, way);
    EXPECT_EQ(color, way == 0 ? YColor::FromRGB(0xFF0000) : before) << way;
    EXPECT_EQ(std::exchange(changes.count, 0), 1);
  }

  // What was typed needs no Enter of its own, and Enter after a drag accepts instead of picking the
  // first colour of the palette.
  YColorEditor& typed = open();
  Find<YEdit>(typed, "hex").SetFocus();
  Find<YEdit>(typed, "hex").SelectAll();
  screen.windows.desktop->Type(u"00ff00");
  end(typed, 0);
  EXPECT_EQ(ColorToText(color), "00FF00FF");
  YColorEditor& dragged = open();
  Click(*dragged.layouts[1]->GetControls()[1]);
  Click(Find(dragged, "field"), {255, 255});
  PressKey(YKeyEnter);
  EXPECT_FALSE(dragged.windowOpen);
  EXPECT_EQ(ColorToText(color), "000000FF");

  open();
  // The button goes away while its editor is open and has to take it along, so that just the
  // test's own window is left.
  screen.window.DestroyChildren();
  screen.windows.desktop->Run();
  EXPECT_EQ(YWindows::GetInstance()->windows.size(), 1u);
}

/// As text in a format of our own, which other programs can read and write.
TEST(ColorClipboard, ReachesOtherPrograms) {
  const EmptyHome home;
  const TestDisplay display;
  auto style = std::make_unique<PlainStyle>();
  style->SetRenderer(std::make_unique<YRenderer_YBitmap>());
  YWindows::CreateGlobalInstance(std::make_unique<TestServices>(), std::move(style));
  {
    YColorEditor editor(nullptr, "editor", YColor::FromRGB(0xFF0000));
    editor.InitializeWindow(nullptr, "Colors", {400, 300});
    editor.ShowModeless();
    editor.ownedObjects[0]->Click(false);
    std::string copied;
    std::atomic<bool> isDone = false;
    // The owner of an X selection hands out its data on request, so this thread has to go on
    // processing messages while another one runs the programs. Waiting for them here would leave
    // their requests unanswered.
    std::thread others([&] {
      const std::string xclip = "xclip -selection clipboard -t KestovaColor ";
      Program reader("sh -c 'until " + xclip + "-o 2>/dev/null; do sleep 0.05; done'");
      for (std::string line; !(line = reader.ReadLine()).empty();) copied += line;
      // Puts a new colour on the clipboard and waits until it can be read back. Nothing is
      // printed, so ReadLine returns when the shell ends; xclip stays in the background to serve
      // the text, and its output is redirected lest it hold the pipe open.
      Program("sh -c 'echo \"<YColor>0000FF80</YColor>\" | " + xclip +
              "-i >/dev/null 2>&1; until " + xclip +
              "-o 2>/dev/null | grep -q 0000FF80; do sleep 0.05; done'")
          .ReadLine();
      isDone = true;
    });
    while (!isDone) YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
    others.join();
    EXPECT_NE(copied.find("FF0000FF"), copied.npos) << copied;
    editor.ownedObjects[1]->Click(false);
    YWindows::GetInstance()->GetWindowSystem().ProcessPendingMessages();
    EXPECT_EQ(ColorToText(editor.GetColor()), "0000FF80");
  }
  YWindows::DestroyGlobalInstance();
}

TEST(ColorPictures, InBothSkins) {
  // Saves two pictures for each skin and scale, eight in all, under names such as
  // color-button-Silver-1.
  for (const char* skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      const std::string suffix = std::string(skin) + "-" + std::to_string(factor);
      SkinnedWindow screen({800, 520}, YString::FromCString(skin), factor);
      auto& row = screen.window.AddLayout<YLayoutTop>();
      auto& button = screen.window.AddChild<YColorSelectButton>("color", YColor::FromRGB(0x407392));
      row.AddControl(button);
      auto& disabled = screen.window.AddChild<YColorButton>("disabled", YColor::FromRGB(0xF0E000));
      disabled.SetEnabled(false);
      row.AddControl(disabled);
      auto& panel = screen.window.AddChild<YColorEditor>("panel", YColor::FromRGB(0xFFD080, 160));
      panel.SetCaption("Colour", YCaptionType::Small);
      screen.window.SetClientControl(&panel);
      screen.Show();
      screen.Save("color-button-" + suffix);
      button.Click({});
      screen.windows.desktop->Advance(500);
      screen.Save("color-editor-" + suffix);
    }
  }
}

}  // namespace
