/*
 * Tests the textured style from the skin file to the pixel. Skins are loaded through the helper
 * Skin, whose definition a test may change first, and the style is then asked for sizes, colours
 * and places or made to draw. The sheet from DrawSkinSheet serves both as a sample for single
 * colours and as a fingerprint of the whole look. The last part follows the choice of a skin
 * through folders, settings and saving, including what remains in force when a file is missing or
 * faulty.
 */
#include "gui/style/textured_style.h"

#include <gtest/gtest.h>

#include <clocale>

#include "gui/draw/bitmap_drawer.h"
#include "gui/draw/image_file.h"
#include "gui/style/shown_control.h"
#include "gui/style/skin.h"
#include "gui/style/skin_sheet.h"
#include "gui/style/style_settings.h"
#include "library/module.h"
#include "support/empty_home.h"
#include "support/reports.h"

namespace {
using enum YControlType;

// Leaves out the alpha, so where that matters a test must check it by itself.
uint32_t GetRGB(YColor color) {
  return static_cast<uint32_t>(color.red << 16 | color.green << 8 | color.blue);
}

// ---- The skins

TEST(Skins, ShowTheColoursThatTheyAreDesignedWith) {
  // The places follow from the layout of the sheet at the factor 1. For "pressed", the fifth
  // column starts at 18 + 4 * 109 = 454 and its second button, 26 below the first at 70, covers
  // the rows from 96, so {460, 106} lies on it. Whoever moves a sample there must move its place
  // here.
  const struct {
    const char* what;
    YPoint place;
    uint32_t silver;
    uint32_t dark;
  } cases[] = {{"window", {4, 392}, 0xD3D0C6, 0x252522},
               {"title", {400, 0}, 0x3F7291, 0x2C424F},
               {"line below it", {400, 31}, 0x1F3C4B, 0x101010},
               {"panel", {400, 380}, 0xE7E5DE, 0x373633},
               {"its caption", {400, 50}, 0xC3D0D9, 0x333E45},
               {"display", {500, 660}, 0xDDE1C4, 0xD2D7B0},
               {"its rim", {500, 690}, 0x29404D, 0x090909},
               {"field", {100, 196}, 0xF7F6F3, 0x1F1F1E},
               {"value", {24, 214}, 0xD5D3AE, 0x535338},
               {"line below it", {24, 226}, 0x67663C, 0xB9C379},
               {"pressed", {460, 106}, 0xF4B240, 0xAC4C10},
               {"menu", {700, 396}, 0xEFEDE7, 0x2D2D2A},
               {"its row", {700, 440}, 0xCDCBA5, 0x535338},
               {"chosen row", {560, 448}, 0xC3C18B, 0xB7B57B}};
  for (const char* name : {"Silver", "Default"}) {
    YTexturedStyle style;
    Skin(YString::FromCString(name)).LoadInto(style);
    const YBitmap sheet = DrawSkinSheet(style, 1);
    for (const auto& [what, place, silver, dark] : cases) {
      const YColor pixel = sheet.Row(place.y)[place.x];
      // The first letter of the name picks the column of the table.
      const YColor wanted = YColor::FromRGB(*name == 'S' ? silver : dark);
      // The largest difference of the three channels counts. Up to 2 is allowed, so 0x407392 would
      // still pass for 0x3F7291.
      const int off =
          std::max({std::abs(pixel.red - wanted.red), std::abs(pixel.green - wanted.green),
                    std::abs(pixel.blue - wanted.blue)});
      EXPECT_LE(off, 2) << name << ", " << what << std::hex << ": " << GetRGB(pixel);
    }
  }
}

/// The pictures lie in the build folder, for whoever changes a skin.
TEST(Skins, DrawEverythingAtAllSizes) {
  for (const char* name : {"Silver", "Default"}) {
    for (const char* factor : {"1", "1.5", "2"}) {
      const double size = YString::FromCString(factor).ToDouble();
      YTexturedStyle style;
      // Resize changes the definition, so it has to come before LoadInto. The sheet gets the same
      // factor to keep its places in step with the controls.
      Skin(YString::FromCString(name)).Resize(size).LoadInto(style);
      const std::string path = std::string(SKIN_SHEETS "/") + name + "-" + factor + ".png";
      YStdFileStream file(YString::FromUTF8(path), YOpenWrite | YOpenCreate);
      SavePNG(DrawSkinSheet(style, size), file);
    }
  }
}

TEST(Skins, GiveWindowsOfTheirOwnAnEdge) {
  for (const char* name : {"Silver", "Default"}) {
    YTexturedStyle style;
    Skin(YString::FromCString(name)).LoadInto(style);
    ShownControl window(Window, {60, 60});
    for (const bool isInHost : {false, true}) {
      window.anchored = isInHost;
      YBitmap picture({60, 60});
      YDrawerToYBitmap drawer(picture);
      style.DrawControl(window, drawer);
      // Compares the outermost pixel with one 5 further in, halfway down and so away from the
      // corners. They differ where the window has an edge and are equal where it is anchored in a
      // host.
      EXPECT_EQ(picture.Row(30)[0] == picture.Row(30)[5], isInHost) << name;
    }
  }
}

// ---- Measures

TEST(TexturedStyle, SizesFollowTheUser) {
  // Each call loads a fresh style, so that no size is left over from the factor before.
  const auto measure = [](double factor) {
    YTexturedStyle style;
    Skin().Resize(factor).LoadInto(style);
    return std::tuple(style.GetDefaultSize(ShownControl(ListBox, {})),
                      style.GetStdIcon(YStdIcon::Close, nullptr, 0).Size(), style.ScaleX(-10),
                      style.GetStdFont(YStdFont::Normal, nullptr, 0).GetHeight(),
                      style.GetDefaultSize(ShownControl(Knob, {})));
  };
  EXPECT_EQ(measure(1), std::tuple(YPoint(140, 100), YPoint(16, 16), -10, 12.0, YPoint(120, 40)));
  EXPECT_EQ(measure(2), std::tuple(YPoint(280, 200), YPoint(32, 32), -20, 24.0, YPoint(240, 80)));
  const auto [list, icon, ten, font, knob] = measure(1.25);
  // Control sizes follow the factor exactly, as 140 * 1.25 = 175, but the icon stays at 16 pixels,
  // and -10 becomes -12 and not -12.5.
  EXPECT_EQ(std::tuple(list, icon, ten), std::tuple(YPoint(175, 125), YPoint(16, 16), -12));
  // ScaleX(-10) stays above -1000 only if the style holds the factor below 100.
  EXPECT_GT(std::get<2>(measure(1e300)), -1000) << "settings may hold anything";
}

TEST(TexturedStyle, ChecksAndDialsGrowWithTheirText) {
  const auto measure = [](double factor) {
    YTexturedStyle style;
    Skin().Resize(factor).LoadInto(style);
    const ShownControl box(CheckBox, {100, 40}), knob(Knob, {200, 80});
    return std::tuple(style.GetStdSize(YStdSize::CheckBoxIconSize),
                      style.GetStdSize(YStdSize::ListBoxItemCheckBoxSize),
                      style.GetClientRects(box).inner.left, style.GetClientRects(knob).inner.left);
  };
  // The last two numbers are where the content of a check box and of a knob begins, beside the
  // picture. They must move along with it, or the text would run into the picture or stand too far
  // off.
  EXPECT_EQ(measure(1), std::tuple(14, 12, 18, 44));
  EXPECT_EQ(measure(1.25), measure(1)) << "a slightly larger picture looks worse";
  EXPECT_EQ(measure(2), std::tuple(28, 24, 36, 88));
}

TEST(TexturedStyle, WindowsLeaveEnlargedControlsTheirRoom) {
  YTexturedStyle style;
  Skin().Resize(2).LoadInto(style);
  ShownControl button(Button, {});
  EXPECT_EQ(style.GetDefaultSize(button), (YPoint{60, 44}));
  // A minimal content with its borders added must come to the same size as the default one, or a
  // window that goes by the content would cut its buttons.
  EXPECT_EQ(style.ClientToControlSize(button, style.GetMinimalClientSize(button)),
            (YPoint{60, 44}));
}

TEST(TexturedStyle, CaptionsHoldTheirButtonsAtAnySize) {
  for (const double factor : {0.25, 0.7, 1.0, 2.0}) {
    YTexturedStyle style;
    Skin().Resize(factor).LoadInto(style);
    const int32_t button = style.GetDefaultSize(ShownControl(CaptionButton, {})).y;
    for (const YControlType type : {Window, Panel, ListBox, Menu}) {
      ShownControl control(type, {100, 100});
      control.captionType = YCaptionType::Small;
      // The inner rectangle starts below the caption, so its top is the room that a caption button
      // has. Small factors are included because rounding weighs most there.
      EXPECT_GE(style.GetClientRects(control).inner.top, button) << factor;
    }
  }
}

class TexturedStyleTest : public testing::Test {
 protected:
  // The skin stays a member, so a test can change its definition and load it into the same style
  // again.
  TexturedStyleTest() { skin.LoadInto(style); }

  Skin skin{"Default"};
  YTexturedStyle style;
};

TEST_F(TexturedStyleTest, CaptionsTakeRoomAboveTheContent) {
  ShownControl panel(Panel, {100, 60});
  // The right and bottom edges belong to the rectangle: 8 to 91 are 84 pixels, which is 100 less a
  // border of 8 on either side. ClientToControlSize goes the same way back.
  EXPECT_EQ(style.GetClientRects(panel).inner, (YRect{8, 8, 91, 51}));
  EXPECT_EQ(style.ClientToControlSize(panel, {84, 44}), (YPoint{100, 60}));
  // Without a caption the top border takes its place: rows 0 to 7 count, and row 8 is content.
  EXPECT_TRUE(style.IsInCaption(panel, {50, 7}));
  EXPECT_FALSE(style.IsInCaption(panel, {50, 8}));
  EXPECT_EQ(style.GetCollapsedSize(panel), (YPoint{0, 16}));

  panel.captionType = YCaptionType::Normal;
  // The caption adds 18 to the border of 8. That leaves 60 - 26 - 8 = 26 for the content, and a
  // collapsed panel keeps 26 + 8 = 34.
  EXPECT_EQ(style.GetClientRects(panel).inner, (YRect{8, 26, 91, 51}));
  EXPECT_EQ(style.ClientToControlSize(panel, {84, 26}), (YPoint{100, 60}));
  EXPECT_TRUE(style.IsInCaption(panel, {50, 25}));
  EXPECT_EQ(style.GetCollapsedSize(panel), (YPoint{0, 34}));

  panel.windowFrameMetrics = true;
  // With these metrics only the two borders are added, 10 + 8 + 8 = 26; the 18 of the caption are
  // left out.
  EXPECT_EQ(style.AddBorders(panel, false, 10), 26);
}

TEST_F(TexturedStyleTest, ColoursFitTheGroundAndTheState) {
  const auto get = [&](YStdColor color, const YControl& control, uint8_t state = YDrawEnabled) {
    return style.GetStdColor(color, &control, state);
  };
  ShownControl panel(Panel, {10, 10});
  // Preparing comes before the questions below, as the answers depend on the ground that the
  // control stands for.
  style.PrepareControl(panel);
  ShownControl display(Control, {10, 10});
  style.PrepareControl(display);
  EXPECT_EQ(GetRGB(get(YStdColor::Text, panel)), 0xF7F7D9u) << "light on dark";
  EXPECT_EQ(GetRGB(get(YStdColor::Text, display)), 0x080807u) << "dark on paper";
  // 102 of 255 is an opacity of two fifths; the disabled text lets the ground shine through.
  EXPECT_EQ(get(YStdColor::Text, panel, 0).alpha, 102) << "disabled";
  EXPECT_GT(get(YStdColor::Red, panel).red, get(YStdColor::Red, display).red);
  EXPECT_EQ(GetRGB(style.GetStdColor(YStdColor::Red, nullptr, 0)), 0xF04628u);
  const auto getIcon = [&](const YControl& control) {
    // Pixel {8, 8} is about the middle of an icon of 16 by 16.
    return GetRGB(style.GetStdIcon(YStdIcon::Left, &control, YDrawEnabled).Row(8)[8]);
  };
  EXPECT_EQ(getIcon(panel), 0xE4E5DAu);
  EXPECT_EQ(getIcon(display), 0x2C3034u);
  // Takes effect without preparing the control again and gives the panel the text colour of the
  // display.
  panel.invertColors = true;
  EXPECT_EQ(GetRGB(get(YStdColor::Text, panel)), 0x080807u);
}

TEST_F(TexturedStyleTest, TrackersTellTheValueAtAPlace) {
  ShownControl tracker(Tracker, {201, 20});
  tracker.valueButton = true;
  EXPECT_EQ(style.GetTrackerPosition(tracker, 0), 0);
  // The places run from 0 to 200, so 100 is the middle. A place beyond the end gives more than 1,
  // which means the caller has to limit the value.
  EXPECT_NEAR(style.GetTrackerPosition(tracker, 100), 0.5, 0.01);
  EXPECT_GT(style.GetTrackerPosition(tracker, 300), 1);
  EXPECT_TRUE(style.GetTrackerValueButtonRect(tracker).IsEmpty()) << "this skin has none";
  // A tracker without any width must give 0 and not divide by it.
  EXPECT_EQ(style.GetTrackerPosition(ShownControl(Tracker, {0, 20}), 5), 0);

  YXMLItem& item = skin.Definition().GetRequiredSubItem("tracker");
  item.SetAttribute("enablevaluebutton", "1");
  item.SetAttribute("bordersize", "10");
  item.AddSubItem("valuebutton").AddSubItem("normal").SetAttribute("width", "30");
  skin.LoadInto(style);
  // The button takes the last 30 of the 201 pixels, 171 to 200 with both ends.
  EXPECT_EQ(style.GetTrackerValueButtonRect(tracker), (YRect{171, 0, 200, 19}));
  // Beside the button 171 pixels are left, and the borders of 10 take 20 of them. The value thus
  // runs over 151 places from 10 to 160, whose middle is 10 + 75.
  EXPECT_EQ(style.GetTrackerPosition(tracker, 10 + 75), 0.5);
  // Of 38 pixels the button would leave only 8, less than the two borders need.
  tracker.width = 38;
  EXPECT_TRUE(style.GetTrackerValueButtonRect(tracker).IsEmpty()) << "no room";
}

TEST_F(TexturedStyleTest, ScrollBarsShowWhatIsVisible) {
  // The arrows take 16 pixels at each end, which leaves 100 from 16 to 116. For a quarter, 25 of
  // the 100 positions are visible, so the thumb is 25 long and starts at 16 + 25 = 41. A page
  // larger than the whole fills the track. A tiny share still gets a thumb of 15, which at the
  // last position ends exactly at 116.
  const struct {
    const char* what;
    int32_t maximum, position, pageSize;
    int32_t start, end;
  } cases[] = {{"a quarter", 99, 25, 25, 41, 66},
               {"all", 9, 0, 20, 16, 116},
               {"a little", 9999, 0, 1, 16, 31},
               {"the end", 9999, 9999, 1, 101, 116}};
  for (const auto& [what, maximum, position, pageSize, start, end] : cases) {
    ShownControl bar(HScrollBar, {132, 16});
    bar.maximum = maximum;
    bar.position = position;
    bar.pageSize = pageSize;
    YBitmap bitmap({132, 16});
    YDrawerToYBitmap drawer(bitmap);
    // Drawing is what works out thumbStart and thumbEnd, so they can be read only after it.
    style.DrawControl(bar, drawer);
    EXPECT_EQ(bar.thumbStart, start) << what;
    EXPECT_EQ(bar.thumbEnd, end) << what;
  }
  ShownControl bar(VScrollBar, {16, 132});
  // Set by hand, as this bar is never drawn.
  bar.thumbStart = 40;
  bar.thumbEnd = 60;
  // The x of 100 lies far beside the bar, which is 16 wide: only the place along the bar counts.
  // Both arrows give Link, the track beside the thumb Arrow, and the thumb Move, with its end at
  // 60 included.
  const auto getCursor = [&](int32_t y) { return style.GetScrollBarCursor(bar, {100, y}); };
  EXPECT_EQ(getCursor(15), YStdCursor::Link);
  EXPECT_EQ(getCursor(39), YStdCursor::Arrow);
  EXPECT_EQ(getCursor(60), YStdCursor::Move);
  EXPECT_EQ(getCursor(117), YStdCursor::Link);
}

// ---- Style files

TEST_F(TexturedStyleTest, AFaultyStyleFileLeavesTheOldLook) {
  // Takes every pixel of the sheet, so a change in any control, icon or font shown there is
  // noticed.
  const auto draw = [&] {
    const YBitmap sheet = DrawSkinSheet(style, 1);
    return std::vector<YColor>(sheet.Pixels(), sheet.Pixels() + sheet.Width() * sheet.Height());
  };
  const std::vector<YColor> before = draw();
  // Each entry spoils one thing in a skin that would load otherwise and names the message that
  // must come of it.
  const struct {
    const char* message;
    std::function<void(YXMLItem&)> damage;
  } cases[] = {
      {"Could not find required attribute (iconcolor).",
       [](YXMLItem& root) { root.RemoveAttribute("iconcolor"); }},
      {"Could not find required attribute (text).",
       [](YXMLItem& root) { root.GetRequiredSubItem("colors").ClearAttributes(); }},
      {"Cannot find requested resource (none).",
       [](YXMLItem& root) {
         root.GetRequiredSubItem("fonts").GetRequiredSubItem("bold").SetAttribute("id", "none");
       }},
      {"Could not find required subitem (splitter).",
       [](YXMLItem& root) { root.GetRequiredSubItem("splitter").Remove(); }},
      {"Invalid file contents. The letters, borders or controls are too large.",
       [](YXMLItem& root) { root.SetAttribute("deflayoutspace", "201"); }},
      {"Invalid file contents. The letters, borders or controls are too large.",
       [](YXMLItem& root) {
         root.GetRequiredSubItem("fonts").GetRequiredSubItem("bold").SetAttribute("height", "201");
       }},
      {"Invalid file contents. The letters, borders or controls are too large.",
       [](YXMLItem& root) {
         root.GetRequiredSubItem("window").GetRequiredSubItem("image").SetAttribute("borderx",
                                                                                    "30000");
       }},
      {"Invalid file contents. The letters, borders or controls are too large.",
       [](YXMLItem& root) {
         root.GetRequiredSubItem("button").GetRequiredSubItem("image").SetAttribute("hcorner",
                                                                                    "30000");
       }},
      {"Invalid file contents. The letters, borders or controls are too large.",
       [](YXMLItem& root) {
         root.GetRequiredSubItem("window")
             .GetRequiredSubItem("largecaption")
             .SetAttribute("captionheight", "30000");
       }},
      {"Invalid file contents. The letters, borders or controls are too large.",
       [](YXMLItem& root) {
         root.GetRequiredSubItem("minimalcontrolsizes").SetAttribute("buttonx", "30000");
       }},
      {"Invalid file contents. The images are too large.",
       [](YXMLItem& root) {
         YXMLItem& look = root.GetRequiredSubItem("splitter").GetRequiredSubItem("vimage");
         // It is one and the same picture 4000 times, so what gets refused is the sum and not the
         // number of different pictures.
         for (int i = 0; i < 4000; ++i) {
           look.GetRequiredSubItem("normal").AddSubItem("image").SetAttribute("id",
                                                                              "bitmapnotice@2");
         }
       }},
  };
  for (const auto& [message, damage] : cases) {
    // A new skin for each case keeps the damages from adding up. It is Silver while the style
    // holds Default, so any part taken over before the error would change the sheet.
    Skin faulty("Silver");
    damage(faulty.Definition());
    EXPECT_EQ(MessageOf([&] { faulty.LoadInto(style); }), YString::FromCString(message));
    EXPECT_EQ(draw(), before) << message;
  }
}

TEST(StyleFiles, ADialMayBeFaulty) {
  Skin skin;
  skin.Definition().GetRequiredSubItem("knob").GetRequiredSubItem("image").SetAttribute("fill",
                                                                                        "?");
  // The fault in the knob is reported and not thrown, so loading goes on. The report is expected
  // before the load that causes it, and drawing the sheet afterwards shows that the style can
  // still draw its knobs.
  const ExpectedReport report("Load knob: Invalid YBitmapFill identifier to parse (?).");
  YTexturedStyle style;
  skin.LoadInto(style);
  DrawSkinSheet(style, 1);
}

TEST(StyleFiles, AnotherOneServesWhereTheChosenOneIsMissing) {
  const TempFolder folder;
  // Storing overwrites the wish in settings with the skin that was really taken, and that is what
  // gets returned.
  const auto apply = [&](const YString& name) {
    YTexturedStyle style;
    style.stylesFolder = YString::FromUTF8(folder.Path().native());
    YXMLItem settings;
    settings.SetAttribute("Style", name);
    style.ApplySettings(settings);
    style.StoreSettings(settings);
    return settings.GetRequiredAttribute("Style");
  };
  const auto add = [&](const char* name) {
    std::filesystem::copy(SKINS "/Silver.yrf", folder.Path() / name);
  };
  EXPECT_EQ(MessageOf([&] { apply("Silver"); }),
            "No styles are available. Please reinstall the software.");
  add("Blue.yrf");
  add("amber.YRF");
  // A folder with a fitting name comes first in the alphabet but must not be taken for a skin.
  std::filesystem::create_directory(folder.Path() / "a.yrf");
  // Upper and lower case make no difference, neither in the ending nor in the order: by plain
  // character codes "Blue" would come before "amber".
  EXPECT_EQ(apply("Silver"), "amber");
  EXPECT_EQ(apply("Blue"), "Blue");
  add("Default.yrf");
  // Default goes before the alphabetical order as soon as it is there.
  EXPECT_EQ(apply("Silver"), "Default");
  EXPECT_EQ(apply(""), "Default");
}

TEST(StyleFiles, TheUsersOwnFolderHidesTheCommonOne) {
  const EmptyHome home;
  const YTexturedStyle style;
  EXPECT_EQ(style.GetStylesFolder(), SKINS);
  std::filesystem::create_directories(home.Path() / "Kestova/YTexturedStyles");
  // The folder is looked up at each call, so one created in the meantime counts for a style that
  // already exists.
  EXPECT_EQ(style.GetStylesFolder(), home / "Kestova/YTexturedStyles");
}

TEST(StyleFiles, TheLibraryBringsOneAlong) {
  YTexturedStyle style;
  // A style that has loaded nothing has no settings to store and says so.
  EXPECT_EQ(MessageOf([&] {
              YXMLItem settings;
              style.StoreSettings(settings);
            }),
            "Style resources have not been loaded.");
  // Works with no folder or settings given, from the definition inside the library.
  style.LoadDefinition();
  EXPECT_EQ(GetRGB(style.GetStdColor(YStdColor::Text, nullptr, 0)), 0x101214u);
}

TEST(StyleSettings, SurviveInAnyLanguage) {
  const EmptyHome home;
  const YModuleReference module;
  // German writes a comma in decimal numbers, which would turn 1.2 into "1,2" or cut it to 1 if
  // numbers were written or read by the locale.
  ASSERT_NE(std::setlocale(LC_ALL, "de_DE.UTF-8"), nullptr) << "the package locales-all is missing";
  YXMLItem settings;
  {
    // The first style is gone at the end of this block, so the second can know the changes only
    // from what was saved.
    const auto first = YStyleSettings::CreateStyle();
    first->StoreSettings(settings);
    EXPECT_EQ(settings.GetRequiredAttribute("Style"), "Silver");
    EXPECT_EQ(settings.GetRequiredAttribute("maincolor1"), "407392FF");
    settings.SetAttribute("ResizeX", "1.2");
    settings.SetAttribute("maincolor1", "112233FF");
    first->ApplySettings(settings);
    YStyleSettings::Save(*first);
  }
  YStyleSettings::CreateStyle()->StoreSettings(settings);
  // The locale holds for the whole process, so it is set back for the tests that follow.
  std::setlocale(LC_ALL, "C");
  EXPECT_EQ(settings.GetRequiredAttribute("ResizeX"), "1.2");
  // Was not changed above, so it must come back as it was.
  EXPECT_EQ(settings.GetRequiredAttribute("ResizeY"), "1");
  EXPECT_EQ(settings.GetRequiredAttribute("maincolor1"), "112233FF");
}

TEST(StyleSettings, AFaultySkinLeavesTheWayBackOpen) {
  const EmptyHome home;
  const YModuleReference module;
  std::filesystem::create_directories(home.Path() / "Kestova/YTexturedStyles");
  // Writes a skin into the user's own folder, replacing one of the same name. It takes the skin by
  // value because an archive that is no longer needed can be moved in.
  const auto save = [&](const char* name, Skin skin) {
    YStdFileStream file(home / (std::string("Kestova/YTexturedStyles/") + name + ".yrf"),
                        YOpenWrite | YOpenCreate);
    skin.SaveTo(file);
  };
  // Gives the name and the factor as the style itself reports them, such as "Good 1.2".
  const auto getChoice = [](YStyle& style) {
    YXMLItem settings;
    style.StoreSettings(settings);
    return settings.GetRequiredAttribute("Style") + " " + settings.GetRequiredAttribute("ResizeX");
  };
  save("Mine", Skin());
  YXMLItem settings;
  settings.SetAttribute("Style", "Mine");
  settings.SetAttribute("ResizeX", "1.2");
  const auto chosen = YStyleSettings::CreateStyle();
  chosen->ApplySettings(settings);
  YStyleSettings::Save(*chosen);

  Skin faulty;
  faulty.Definition().RemoveAttribute("iconcolor");
  // The file of the saved choice is replaced by one that cannot be loaded, while the settings
  // still name it.
  save("Mine", std::move(faulty));
  const auto next = YStyleSettings::CreateStyle();
  EXPECT_EQ(getChoice(*next), " 1.2") << "the library's own, as large as before";
  EXPECT_EQ(next->ScaleX(10), 12);
  // Saving while the library's skin stands in must not wipe out the choice of "Mine"; the last
  // check of this test depends on it.
  YStyleSettings::Save(*next);

  save("Good", Skin());
  settings.SetAttribute("Style", "Good");
  // The settings still hold the factor 1.2 from above, so only the name changes.
  next->ApplySettings(settings);
  settings.SetAttribute("Style", "Mine");
  settings.SetAttribute("ResizeX", "2");
  // A refused change must leave nothing behind: neither the name nor the factor 2 is taken over,
  // and 10 still scales to 12.
  EXPECT_THROW(next->ApplySettings(settings), YException);
  EXPECT_EQ(getChoice(*next), "Good 1.2");
  EXPECT_EQ(next->ScaleX(10), 12);

  save("Mine", Skin());
  // "Good" was applied but never saved, so a new style goes back to "Mine", which can be loaded
  // again.
  EXPECT_EQ(getChoice(*YStyleSettings::CreateStyle()), "Mine 1.2") << "still the user's choice";
}
}  // namespace
