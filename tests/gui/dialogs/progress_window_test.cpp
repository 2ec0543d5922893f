/*
 * Checks the times that a progress window shows and how cancelling ends the work. The times are
 * exact because the clock of the desktop moves only when a test advances it. For cancelling, Start
 * raises an event whose handler, Work, runs a loop of steps; a click on the button asks a
 * question, Answer queues the keys for it, and a yes reaches the loop as an exception.
 */
#include "gui/dialogs/progress_window.h"

#include <gmock/gmock.h>

#include "gui/controls/button.h"
#include "gui/dialogs/skinned_windows.h"
#include "text/exception.h"

namespace {

class ProgressWindowTest : public testing::Test, public YEventTarget {
 protected:
  // Searches depth first and gives null if there is no such name. The callers here dereference the
  // result at once, so the name must exist.
  static YControl* Find(YControl& window, const YString& name) {
    for (const auto& child : window.children) {
      if (child->identifier == name) return child.get();
      if (YControl* const found = Find(*child, name)) return found;
    }
    return nullptr;
  }
  static std::string GetStatistics(YControl& window) {
    return dynamic_cast<YStatic&>(*Find(window, "Statistics"))
        .GetContent()
        ->GetText()
        .ToStdString();
  }
  void Answer(const YOnClickParams&) {
    for (const int key : answer) {
      windows.desktop->PressKey(key);
      windows.desktop->ReleaseKey(key);
    }
  }
  /// The work starts as it does in the product: in the handler of an event.
  void Start() {
    YEvent<YOnNotifyParams> start;
    start.AddHandler<&ProgressWindowTest::Work>(*this);
    // The event is only queued here; the next line runs Work from within the processing of events.
    start.AddPending({});
    YEventProcessor::ProcessEvents();
  }
  void Work(const YOnNotifyParams&) {
    YProgressWindow window(YContentDataRef::FromText("Processing presets"), nullptr, 0, 100, true);
    YControl& cancel = *Find(window, "cancel");
    // Answers what the click asks.
    cancel.raisesLeftDown = true;
    // Runs when the button is pressed, so the keys are waiting by the time the question opens.
    cancel.OnLeftDown.AddHandler<&ProgressWindowTest::Answer>(*this);
    window.ShowModeless();
    windows.desktop->Advance(200);  // right after another window has closed, clicks are dropped
    const YPoint place = window.GetPositionInParent() + cancel.GetAbsolutePosition();
    windows.desktop->Click({place.x + 50, place.y + 10});
    try {
      // The loop counts in a member, so the number of finished steps outlives the exception. A
      // full run takes 50 x 60 milliseconds, or 3 seconds.
      for (steps = 0; steps < 50; ++steps) {
        windows.desktop->Advance(60);
        window.SetProgress(steps + 1);
      }
      KeepScreen(*windows.desktop, "progress");
      wasCancelled = false;
    } catch (const YException&) {
      wasCancelled = true;
    }
  }

  SkinnedWindows windows{"Silver"};
  std::vector<int> answer;
  int steps = 0;
  bool wasCancelled = false;
};

TEST_F(ProgressWindowTest, TellsHowLongItTakes) {
  YProgressWindow window(YContentDataRef::FromText("Working"), nullptr, 0, 4, false, 2);
  window.ShowModeless();
  windows.desktop->Advance(30'000);
  EXPECT_EQ(GetStatistics(window), "Elapsed: 0 min, 30 sec\nEstimated: \nRemaining: ");
  window.SetProgress(1);
  // 1 of 4 after 30 seconds means 120 in total, of which 90 remain.
  EXPECT_EQ(GetStatistics(window),
            "Elapsed: 0 min, 30 sec\nEstimated: 2 min, 0 sec\nRemaining: 1 min, 30 sec");
  window.SetProgress(2, 1);
  // The second level stands at 2 of 4 and the first is complete: 1 + 0.5 = 1.5.
  EXPECT_DOUBLE_EQ(dynamic_cast<YProgressBar&>(*Find(window, "progress")).GetPosition(), 1.5);
  window.SetProgress(0, 1);
  EXPECT_THAT(GetStatistics(window), testing::StartsWith("Elapsed: 0 min, 30 sec"));
  window.weights[0] = 0;
  window.doneBefore = 0.5;
  window.SetProgress(3);
  window.SetProgress(2, 1);
  // 30 seconds for one half of the work make one minute in total.
  EXPECT_EQ(GetStatistics(window),
            "Elapsed: 0 min, 30 sec\nEstimated: 1 min, 0 sec\nRemaining: 0 min, 30 sec");
  // Going back to 0 on the first level restarts the clock, whereas on the second level, above, the
  // elapsed time was kept.
  window.SetProgress(0);
  EXPECT_EQ(GetStatistics(window), "Elapsed: 0 min, 0 sec\nEstimated: \nRemaining: ");
}

TEST_F(ProgressWindowTest, EndsTheWorkWhenTheUserCancels) {
  answer = {YKeyEnter};
  Start();
  EXPECT_EQ(steps, 50) << "Enter means no";
  EXPECT_FALSE(wasCancelled);
  // Tab moves from the default answer to the other one before Enter.
  answer = {YKeyTab, YKeyEnter};
  Start();
  EXPECT_LT(steps, 5);
  EXPECT_TRUE(wasCancelled);
}

}  // namespace
