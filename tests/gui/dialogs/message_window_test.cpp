/*
 * Checks message boxes: which answer a key, a click or closing gives, what happens to the pointer
 * meanwhile, and that long texts stay on the screen. Calls such as AskQuestion return once the
 * user has answered, so tests queue the input first and call afterwards. Boxes made with
 * MakeQuestion or MakeError and shown modeless do not wait, which lets a test look at them while
 * they are open.
 */
#include "gui/controls/message_window.h"

#include "gui/dialogs/progress_window.h"
#include "gui/dialogs/skinned_windows.h"

namespace {

class MessageWindowTest : public testing::Test {
 protected:
  /// What the user does once the window is there.
  void Then(std::function<void()> action) { windows.desktop->Then(std::move(action)); }
  // Leaves the key pending, unlike SkinnedWindows::PressKey, which delivers it at once. It must
  // wait for a window that does not exist yet.
  void PressAndRelease(int key) {
    windows.desktop->PressKey(key);
    windows.desktop->ReleaseKey(key);
  }
  static YContentDataRef Text(const YString& text) { return YContentDataRef::FromText(text); }

  SkinnedWindows windows{"Silver"};
};

TEST_F(MessageWindowTest, EnterGivesTheDefaultAnswerAndEscapeMeansNo) {
  for (const bool defaultYes : {false, true}) {
    PressAndRelease(YKeyEnter);
    EXPECT_EQ(YMessageDialogWindow::AskQuestion(Text("Sure?"), nullptr, defaultYes), defaultYes);
    PressAndRelease(YKeyEscape);
    EXPECT_FALSE(YMessageDialogWindow::AskQuestion(Text("Sure?"), nullptr, defaultYes));
  }
}

TEST_F(MessageWindowTest, ClosingAQuestionMeansNo) {
  windows.desktop->Close();
  // The default is yes here, so the no can come only from closing.
  EXPECT_FALSE(YMessageDialogWindow::AskQuestion(Text("Sure?"), nullptr, true));
}

/// The button that asks may lie where the answer will be.
TEST_F(MessageWindowTest, TakesNoClickBeforeItCanBeRead) {
  const auto question = YMessageDialogWindow::MakeQuestion(Text("Delete everything?"), nullptr);
  question->ShowModeless();
  windows.Run();
  // A point 9 to the right of and below the corner of the first button, in coordinates of the
  // screen.
  const YPoint yes = question->GetPositionInParent() +
                     windows.Find(*question, "Button0").GetAbsolutePosition() + YPoint{9, 9};
  // The same click comes twice. Right after the window has appeared it must leave the question
  // open; 600 milliseconds later it must close it.
  for (const bool isRead : {false, true}) {
    windows.desktop->Click({yes.x, yes.y});
    windows.Run();
    EXPECT_EQ(question->dialogOpen, !isRead);
    windows.desktop->Advance(600);
  }
}

TEST_F(MessageWindowTest, HasTheUsualPointerWhileTheUserWaits) {
  YWindows::GetInstance()->SetCursorOverride(YStdCursor::Wait);
  // Queued before the key, so it looks at the pointer while the message is open. Afterwards the
  // waiting pointer must be back.
  Then([&] { EXPECT_FALSE(YWindows::GetInstance()->cursorOverride); });
  PressAndRelease(YKeyEscape);
  YMessageDialogWindow::ShowInformation(Text("Done."), nullptr);
  EXPECT_EQ(YWindows::GetInstance()->cursorOverride, YStdCursor::Wait);
}

TEST_F(MessageWindowTest, ErrorsInControlsKeepNobodyWaiting) {
  YWindows::GetInstance()->GetServices().ShowError("The clipboard is gone.", nullptr);
  // The call has returned although nobody has answered, and its window is still open. Enter then
  // closes it.
  EXPECT_EQ(YWindows::GetInstance()->windows.size(), 1u);
  PressAndRelease(YKeyEnter);
  windows.desktop->Run();
  EXPECT_TRUE(YWindows::GetInstance()->windows.empty());
}

TEST_F(MessageWindowTest, ShowsSystemMessagesWithoutWindowsOfOurs) {
  YShowSystemMessage("No skin.");
  // The text has gone to the desktop itself and not into a window with a skin.
  EXPECT_EQ(windows.desktop->texts, std::vector<std::u16string>{u"No skin."});
}

/// Paths, and lists of what went wrong, may be of any length.
TEST_F(MessageWindowTest, StaysOnTheScreen) {
  // Grows from 6 characters in steps of 11 until it has 391, with no space among the added ones
  // where a line could break. The other text is extreme in height, with 400 lines.
  YString path = "File \"";
  while (path.Length() < 390) path += "/recordings";
  YString lines;
  for (int i = 0; i < 400; ++i) lines += "Preset " + YString::FromInteger(i) + "\n";
  const std::pair<const char*, YString> cases[] = {{"path", path + "\" could not be opened."},
                                                   {"lines", lines}};
  for (const auto& [name, text] : cases) {
    const auto expectOnScreen = [&](const YControl& window) {
      const YRect rect = window.GetRectInParent();
      // The common part equals the rectangle only if no edge sticks out of the work area.
      EXPECT_EQ(rect & YControl::GetWorkArea(nullptr), rect) << name;
      EXPECT_LT(rect.Width(), 900) << name;
    };
    const auto message = YMessageDialogWindow::MakeError(Text(text), nullptr);
    message->ShowModeless();
    windows.desktop->Run();
    expectOnScreen(*message);
    KeepScreen(*windows.desktop, std::string("error-") + name);
    // Closed here so that it does not appear in the picture of the progress window.
    message->CancelWindow();

    YProgressWindow progress(Text(text), nullptr, 0, 1, true);
    progress.ShowModeless();
    windows.desktop->Run();
    expectOnScreen(progress);
    KeepScreen(*windows.desktop, std::string("progress-") + name);
    // From a short text back to the long one: the window has to stay on the screen when its text
    // changes while it is open, too.
    progress.SetInformation(Text("Ready"));
    progress.SetInformation(Text(text));
    expectOnScreen(progress);
  }
}

TEST(MessagePictures, AreKeptForLookingAt) {
  for (const char* skin : {"Silver", "Default"}) {
    const SkinnedWindows windows(YString::FromCString(skin));
    // KeepWindow queues the picture and the cancelling before it starts the call, which would
    // otherwise wait forever. The skin is part of the name, as in "question-Silver", so the second
    // round does not overwrite the first.
    const auto show = [&](const char* name, auto run) {
      KeepWindow(*windows.desktop, std::string(name) + "-" + skin, run);
    };
    show("question", [] {
      YMessageDialogWindow::AskQuestion(
          YContentDataRef::FromText("Are you sure you want to cancel the operation?"), nullptr);
    });
    show("error", [] {
      YMessageDialogWindow::ShowError(
          YContentDataRef::FromText("Could not open file \"/home/me/Music/<Kick & Snare>.preset\". "
                                    "It may have been moved or deleted, or another program is "
                                    "writing it. Check the folder and try again."),
          nullptr);
    });
    show("information", [] {
      YMessageDialogWindow::ShowInformation(
          YContentDataRef::FromText("All presets are up to date."), nullptr);
    });
  }
}

}  // namespace
