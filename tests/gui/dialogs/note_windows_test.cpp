/*
 * Checks what windows for notes return and when they close, by typing into them on the desktop in
 * memory. Input is queued before a window is shown and delivered by Run.
 */
#include "gui/dialogs/note_windows.h"

#include "gui/dialogs/skinned_windows.h"

namespace {

// Counts how often the event is raised; handlers are added for a YEventTarget.
struct Sender : YEventTarget {
  void Send(const YOnNotifyParams&) { ++count; }
  int count = 0;
};

TEST(NoteWindows, HandOutWhatTheUserHasWritten) {
  const SkinnedWindows windows("Silver");
  YNoteWindow note(nullptr, "note", {}, YContentDataRef::FromText("Tell us what you think."));
  windows.desktop->Type(u"me@home");
  windows.desktop->PressKey(YKeyTab);
  windows.desktop->ReleaseKey(YKeyTab);
  windows.desktop->Type(u"a\rb");
  windows.desktop->PressKey(YKeyEscape);
  note.ShowModeless();
  windows.desktop->Run();
  EXPECT_TRUE(note.visible) << "what is written would be lost";
  EXPECT_EQ(note.GetEmail(), "me@home");
  EXPECT_EQ(note.GetText(), "a\nb");
  // The text "a\nb" has three characters, as the typed return counts as one. Once it is empty,
  // Escape closes the window even though the address is still filled in.
  for (int i = 0; i < 3; ++i) windows.desktop->PressKey(YKeyBackspace);
  windows.desktop->PressKey(YKeyEscape);
  windows.desktop->Run();
  EXPECT_FALSE(note.visible);

  YNoteWindowWithAttachement preset("SendPreset");
  Sender sender;
  preset.OnSend.AddHandler<&Sender::Send>(sender);
  preset.ShowModeless();
  windows.desktop->Type(u"Me\r");
  windows.desktop->Run();
  EXPECT_EQ(preset.GetName(), "Me");
  EXPECT_EQ(sender.count, 1) << "Enter sends";
  EXPECT_TRUE(preset.visible) << "it may not arrive";
  preset.CancelWindow();

  KeepWindow(*windows.desktop, "note", [&] { note.RunModal(); });
  KeepWindow(*windows.desktop, "preset", [&] { preset.RunModal(); });
}

}  // namespace
