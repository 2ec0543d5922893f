#include "gui/dialogs/note_windows.h"

#include "gui/dialogs/skinned_windows.h"

namespace {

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
  EXPECT_EQ(note.RunModal(), static_cast<int32_t>(YModalValue::Cancel));
  EXPECT_EQ(note.GetEmail(), "me@home");
  EXPECT_EQ(note.GetText(), "a\nb");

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
