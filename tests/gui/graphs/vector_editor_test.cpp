/*
 * Checks an editor for a direction, which scales what it is given to length 1 and keeps 0, 0 as it
 * is. The first test sets the direction by a variable, an XML attribute and a saved state; the
 * second uses the mouse in a shown window and counts the notifications. ExpectVector compares the
 * results within 1e-12.
 */
#include "gui/graphs/vector_editor.h"

#include "gui/graphs/generator_screen.h"
#include "gui/graphs/skinned_window.h"
#include "gui/window/layout.h"
#include "io/xml/xml_item.h"

namespace {

void ExpectVector(YPointF vector, YPointF expected) {
  EXPECT_NEAR(vector.x, expected.x, 1e-12);
  EXPECT_NEAR(vector.y, expected.y, 1e-12);
}

TEST(VectorEditor, KeepsADirection) {
  const TestWindows windows;
  YControl window(nullptr, "window");
  YPointF outside = {3, 4};
  auto& editor = window.AddChild<YVector2DEditor>("vector", &outside);
  ExpectVector(outside, {0.6, 0.8});

  YXMLItem element("vector2deditor");
  const double diagonal = std::sqrt(0.5);
  // Comma and semicolon both separate, and a part that is missing or unreadable counts as 0. The
  // squares of 1e200 would overflow, yet the direction survives; 1e999 is beyond a double and
  // gives no direction.
  for (const auto& [text, expected] : {std::pair("3,4", YPointF{0.6, 0.8}),
                                       {"-3;4", {-0.6, 0.8}},
                                       {"0,0", {0, 0}},
                                       {"5", {1, 0}},
                                       {"x,1", {0, 1}},
                                       {"", {0, 0}},
                                       {"1e200,1e200", {diagonal, diagonal}},
                                       {"1e999,1", {0, 0}}}) {
    element.SetAttribute("value", YString::FromCString(text));
    editor.LoadProperties(element);
    SCOPED_TRACE(text);
    ExpectVector(outside, expected);
  }

  // The length is sqrt(1 + 8) = 3, so x is 1/3. Saved with twelve digits, it is still close enough
  // for the last comparison.
  editor.SetVector({1, std::sqrt(8)});
  YXMLItem state("state");
  editor.SaveState(state);
  EXPECT_EQ(state.GetRequiredAttribute("x"), "0.333333333333");
  // Without the variable the editor goes on with a vector of its own, while outside keeps the old
  // one to compare with.
  editor.SetVariable(nullptr);
  ExpectVector(editor.GetVector(), {0, 0});
  editor.RestoreState(state);
  ExpectVector(editor.GetVector(), outside);
}

TEST(VectorEditor, FollowsTheMouse) {
  for (const char* skin : {"Silver", "Default"}) {
    SkinnedWindow screen({200, 180}, YString::FromCString(skin), 2);
    auto& editor = screen.window.AddChild<YVector2DEditor>("vector");
    auto& wide = screen.window.AddChild<YVector2DEditor>("wide");
    wide.SetVector({1, -1});
    wide.minClientWidth = 80;
    auto& row = screen.window.AddLayout<YLayoutTop>();
    row.AddControl(editor);
    row.AddControl(wide);
    screen.Show();
    Listener changes;
    editor.OnNotify.AddHandler<&Listener::Count>(changes);

    auto& desktop = *screen.windows.desktop;
    const YPoint center =
        editor.GetAbsolutePosition() + YPoint{(editor.width - 1) / 2, (editor.height - 1) / 2};
    desktop.MoveTo({center.x + 20, center.y});
    desktop.Run();
    EXPECT_EQ(changes.count, 0);
    desktop.Press();
    desktop.Run();
    ExpectVector(editor.GetVector(), {1, 0});
    // The distance is 50, so the direction is -30 / 50 and 40 / 50; y grows downwards as on the
    // screen.
    desktop.MoveTo({center.x - 30, center.y + 40});
    desktop.Release();
    desktop.Run();
    ExpectVector(editor.GetVector(), {-0.6, 0.8});
    // The press and the move count, the release does not.
    EXPECT_EQ(changes.count, 2);
    screen.Save(std::string("vector-editor-") + skin);
    const YBitmap picture = screen.GetPicture();
    const int32_t right = editor.GetAbsolutePosition().x + editor.width - 1;
    EXPECT_EQ(picture.Row(center.y)[right], picture.Row(center.y - 60)[right])
        << "the circle lies within the frame";
    desktop.Click({center.x, center.y});
    desktop.Run();
    ExpectVector(editor.GetVector(), {0, 0});
  }
}

}  // namespace
