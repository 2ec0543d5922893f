#include "gui/dialogs/note_windows.h"

#include "gui/dialogs/skinned_windows.h"

namespace {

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
  windows.desktop->Type(u"Me\r");
  EXPECT_EQ(preset.RunModal(), static_cast<int32_t>(YModalValue::Ok)) << "Enter sends";
  EXPECT_EQ(preset.GetName(), "Me");

  KeepWindow(*windows.desktop, "note", [&] { note.RunModal(); });
  KeepWindow(*windows.desktop, "preset", [&] { preset.RunModal(); });
}

}  // namespace
