/*
 * Opens the envelope editor over a window on a simulated desktop and works it with keys and
 * clicks. The editor changes the fixture's envelope in place, so the tests read the results
 * straight from there and count notifications through a listener. Input takes effect when the
 * desktop runs, which is why a run comes before the checks. The last test expects nothing and just
 * saves pictures of the control and the editor.
 */
#include "gui/editors/envelope_editor.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/editors/menu_stand_in.h"
#include "gui/graphs/graph_editor.h"
#include "gui/graphs/skinned_window.h"

namespace {

YControl& Find(const YControl& within, const YString& name) {
  // Looks at the direct children, not at what lies deeper.
  const auto child = std::ranges::find(within.children, name, &YControl::identifier);
  EXPECT_NE(child, within.children.end());
  return **child;
}

struct Listener : YEventTarget {
  void Count(const YOnNotifyParams&) { ++count; }
  int count = 0;
};

class EnvelopeEditorTest : public testing::Test {
 protected:
  EnvelopeEditorTest() {
    envelope.points = {{0, 0.2}, {0.4, 0.8}, {1, 0.3}};
    envelope.points[1].type = YEnvelopePointType::Sines;
    screen.Show();
  }
  /// In the middle of a button in whichever window.
  void Click(const YControl& control) {
    // The control's position counts from its window, so the window's own place on the desktop is
    // added below.
    const YPoint place =
        control.GetAbsolutePosition() + YPoint{control.width / 2, control.height / 2};
    const YPoint window = {control.rootWindow->x, control.rootWindow->y};
    screen.windows.desktop->Click({place.x + window.x, place.y + window.y});
    screen.windows.desktop->Run();
  }

  SkinnedWindow screen{{800, 600}};
  YEnvelope envelope;
  YLock lock;
  Listener changes;
};

TEST_F(EnvelopeEditorTest, CancelGivesBackTheEnvelopeWithItsOptions) {
  const YEnvelope before = envelope;
  // The OK round comes first and leaves its count unchecked: a notification from that button would
  // carry over and make 2 of the 1 expected after the next deletion.
  for (const bool cancels : {false, true}) {
    YEnvelopeEditor editor(&screen.window, "shape", "Edit signal shape", envelope, &lock);
    editor.OnNotify.AddHandler<&Listener::Count>(changes);
    editor.ShowModeless();
    screen.windows.desktop->Run();
    auto& plot = static_cast<YGraphEditor&>(Find(editor, "graph"));
    plot.SetFocus();
    // A pressed while key 17 is held selects all points, so that the delete key then empties the
    // envelope.
    screen.windows.desktop->PressKey(17);
    screen.windows.desktop->PressKey('A');
    screen.windows.desktop->ReleaseKey('A');
    screen.windows.desktop->ReleaseKey(17);
    screen.windows.desktop->PressKey(YKeyDelete);
    screen.windows.desktop->ReleaseKey(YKeyDelete);
    screen.windows.desktop->Run();
    EXPECT_TRUE(envelope.points.empty());
    // Deleting three points is heard once. Setting the count back to 0 leaves it free for the
    // button.
    EXPECT_EQ(std::exchange(changes.count, 0), 1);
    // These go straight into the envelope, past the editor, so that cancelling has more than
    // points to bring back.
    envelope.drawingMode = envelope.snapToGridX = true;
    envelope.overrideUnitsY = 5;
    Click(Find(editor, cancels ? YString("cancelbutton") : YString("okbutton")));
    EXPECT_FALSE(editor.visible);
    if (cancels) {
      EXPECT_EQ(changes.count, 1) << "the restored envelope has to be heard";
      EXPECT_TRUE(envelope == before);
    } else {
      EXPECT_TRUE(envelope.points.empty());
      // The second round needs the points again, as its editor takes the envelope as it finds it.
      envelope = before;
    }
    screen.windows.desktop->Advance(
        1000);  // clicks soon after a window has closed were meant for it
  }
}

TEST_F(EnvelopeEditorTest, TheControlIsDisabledWhileItHasNoEnvelope) {
  auto& label = screen.window.AddChild<YControl>("label");
  auto& control = screen.window.AddChild<YEnvelopeEditorControl>("transform", &envelope, &lock);
  control.linkedControl = &label;
  screen.window.SetClientControl(&control);
  control.SetEnvelope(nullptr);
  // The linked label has to follow the control, so neither may stay enabled.
  EXPECT_FALSE(control.enabled || label.enabled);
  control.SetEnvelope(&envelope, &lock);
  EXPECT_TRUE(control.enabled && label.enabled);
}

TEST(EnvelopeEditorPictures, InBothSkins) {
  YEnvelope envelope;
  envelope.minY = -1;
  envelope.AddEndPoints(-1, 1);
  // Goes between the two ends, where index 1 then finds it for the smoothing.
  envelope.points.insert(envelope.points.begin() + 1, {0.4, 0.3});
  envelope.points[1].smoothX1 = 0.5;
  for (const char* skin : {"Silver", "Default"}) {
    for (const int32_t factor : {1, 2}) {
      // Keeps the pictures of the four rounds apart, as in "Silver-2".
      const std::string suffix = std::string(skin) + "-" + std::to_string(factor);
      SkinnedWindow screen({720, 520}, YString::FromCString(skin), factor);
      auto& control = screen.window.AddChild<YEnvelopeEditorControl>("transform", &envelope);
      control.SetCaption("Shape transformation", YCaptionType::Small);
      screen.window.SetClientControl(&control);
      screen.Show();
      screen.Save("envelope-control-" + suffix);
      YEnvelopeEditor editor(&screen.window, "shape", "Edit signal shape", envelope);
      editor.ShowModeless();
      screen.Save("envelope-editor-" + suffix);
    }
  }
}

}  // namespace
