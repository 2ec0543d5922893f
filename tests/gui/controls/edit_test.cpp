/*
 * Checks text entry from single keys to line wrapping: filters, clipboard, selection, masking,
 * length limits and moving through lines. The fixture's Key and Type send input to the focused
 * field and run the desktop, so that Text and the notification count show the outcome. Tests build
 * on the state left by their earlier steps, above all on the cursor and selection, so the order of
 * steps matters. A separate test feeds many texts and widths to the line breaker without any
 * window.
 */
#include "gui/controls/edit.h"

#include <gtest/gtest.h>

#include "gui/controls/combo_edit.h"
#include "gui/window/test_windows.h"
#include "io/xml/xml_item.h"

namespace {

/// A window with a field of 100 by 40 pixels. A character is 4 pixels wide.
class EditTest : public testing::Test, public YEventTarget {
 protected:
  EditTest() {
    window.InitializeWindow(nullptr, "Title", {200, 100}, {100, 100});
    window.moveToScreenCenter = window.autoDetectMinimalSize = false;
    edit.SetSize({100, 40});
    edit.OnNotify.AddHandler<&EditTest::OnNotify>(*this);
    window.ShowModeless();
    edit.SetFocus();
    desktop.Run();
  }
  void OnNotify(const YOnNotifyParams&) { ++notifications; }
  // The held keys go down before the main key and come up after it, so that the field sees them as
  // modifiers.
  void Key(int key, std::initializer_list<int> held = {}) {
    for (const int each : held) desktop.PressKey(each);
    desktop.PressKey(key);
    desktop.ReleaseKey(key);
    for (const int each : held) desktop.ReleaseKey(each);
    desktop.Run();
  }
  void Type(std::u16string_view text) {
    desktop.Type(text);
    desktop.Run();
  }
  std::string Text() const { return edit.GetText().ToStdString(); }

  static constexpr int kShift = 16;
  static constexpr int kCtrl = 17;

  TestWindows windows;
  plat::MemoryDesktop& desktop = *windows.desktop;
  YControl window{nullptr, "window"};
  YEdit& edit = window.AddChild<YEdit>("edit");
  int notifications = 0;
};

TEST_F(EditTest, TakesWhatItsFilterAcceptsAndSharesTheClipboard) {
  edit.SetFilter(YCharFilter::Integer());
  // The letters are dropped, and only the four accepted characters notify. The filter lets a minus
  // through in the middle too.
  Type(u"a1-2b3");
  EXPECT_EQ(Text(), "1-23");
  EXPECT_EQ(notifications, 4);
  Key('A', {kCtrl});
  Key('C', {kCtrl});
  EXPECT_EQ(desktop.PasteText(), u"1-23");

  desktop.CopyText(u"1\t2\n3");
  // The text is still selected after copying, so the paste replaces it. The tab and line break do
  // not pass the integer filter.
  Key('V', {kCtrl});
  EXPECT_EQ(Text(), "123");
  edit.SetFilter(YCharFilter::Float());
  Type(u"x,4");
  EXPECT_EQ(Text(), "123.4");
  Key('A', {kCtrl});
  // Pasted numbers are put into plain form: the typographic minus becomes a hyphen, the comma a
  // point, and the unit is left out.
  desktop.CopyText(u"\u22124,5 dB");
  Key('V', {kCtrl});
  EXPECT_EQ(Text(), "-4.5");
  desktop.CopyText(u"1\t2\n3");
  edit.SetFilter(YCharFilter::All());
  Key('A', {kCtrl});
  // With every character allowed, a field of one line turns the tab and the line break into
  // spaces.
  Key('V', {kCtrl});
  EXPECT_EQ(Text(), "1 2 3");
  desktop.PressKey(kCtrl);
  Type(u"4");
  desktop.ReleaseKey(kCtrl);
  EXPECT_EQ(Text(), "1 2 3") << "a command, not a text";
}

TEST_F(EditTest, MovesSelectsAndErases) {
  Type(u"one two");
  // Two steps left with Shift select "wo", which the typed w replaces.
  Key(YKeyLeft, {kShift});
  Key(YKeyLeft, {kShift});
  Type(u"w");
  EXPECT_EQ(Text(), "one tw");
  Key(YKeyHome);
  Key(YKeyDelete);
  Key(YKeyEnd);
  Key(YKeyBackspace);
  EXPECT_EQ(Text(), "ne t");
  Key('A', {kCtrl});
  Key(YKeyBackspace);
  EXPECT_EQ(Text(), "");
  // Erasing in an empty field must do nothing.
  Key(YKeyBackspace);
  EXPECT_EQ(Text(), "");

  edit.SetText(YString::FromWide(u"a über b"));
  // Two clicks with no time between them select a word. Characters 2 to 5 lie 8 to 23 pixels into
  // the text, so 14 hits it; the end of the selection, 6, is exclusive, and the umlaut belongs to
  // the word.
  desktop.Click({114, 120});
  desktop.Click({114, 120});
  desktop.Run();
  EXPECT_EQ(edit.GetSelection().first, 2);
  EXPECT_EQ(edit.GetSelection().end, 6);
}

TEST_F(EditTest, CutsOnlyWhatItCouldCopy) {
  edit.SetText("secret");
  edit.SelectAll();
  edit.Cut();
  EXPECT_EQ(Text(), "");
  EXPECT_EQ(desktop.PasteText(), u"secret");

  // A masked text can neither be copied nor cut, so it stays in the field, and it is kept out of
  // the saved state too.
  edit.SetMaskCharacter(u'*');
  edit.SetText("word");
  edit.SelectAll();
  edit.Cut();
  EXPECT_EQ(Text(), "word");
  YXMLItem state("state");
  edit.SaveState(state);
  EXPECT_FALSE(state.HasAttribute("text"));
}

TEST_F(EditTest, TakesATextFromTheMenuOfAComboEdit) {
  auto& combo = window.AddChild<YComboEdit>("combo");
  combo.SetItems({"10", "20", "30"});
  combo.SetSize({100, 20});
  combo.SetFocus();
  for (const int key : {YKeyDown, YKeyDown, YKeyEnter}) Key(key);
  EXPECT_EQ(combo.GetText().ToStdString(), "20");
}

TEST_F(EditTest, KeepsToItsLongestLength) {
  edit.SetMaxLength(3);
  edit.SetText("abc");
  // Selects the b. As the field is full, the typed d is refused and the selection stays. The paste
  // then frees one place and fills it with x, dropping the y.
  edit.SetSelection(1, 2);
  Type(u"d");
  EXPECT_EQ(Text(), "abc");
  desktop.CopyText(u"xy");
  edit.Paste();
  EXPECT_EQ(Text(), "axc");
  edit.SetText("abcdef");
  edit.SetCursor(6);
  // A lower limit also shortens the text that is there, and the cursor must come back from beyond
  // the new end.
  edit.SetMaxLength(2);
  EXPECT_EQ(Text(), "ab");
  EXPECT_EQ(edit.GetCursor(), 2);
}

TEST_F(EditTest, WalksThroughWrappedLines) {
  edit.SetMultiLine(true);
  // "aaaa bbbb" needs 36 pixels and fits, while "cccc" wraps. The lines start at 0, 10 and 15, and
  // the space at 9 and the line break at 14 belong to none of them.
  edit.SetSize({42, 40});
  Type(u"aaaa bbbb cccc");
  Key(YKeyEnter);
  Type(u"dd");
  EXPECT_EQ(Text(), "aaaa bbbb cccc\ndd");
  // From 17, which is column 2 of "dd", the cursor goes to 10 + 2.
  Key(YKeyUp);
  EXPECT_EQ(edit.GetCursor(), 12) << "the same column of the line above";
  Key(YKeyHome);
  EXPECT_EQ(edit.GetCursor(), 10);
  Key(YKeyPageUp);
  Key(YKeyEnd);
  EXPECT_EQ(edit.GetCursor(), 9);
}

TEST_F(EditTest, TakesATextThatDiffersInCaseOnly) {
  edit.SetText("Bank");
  // A comparison that ignores case would take this for the same text and keep the capital.
  edit.SetText("bank");
  EXPECT_EQ(Text(), "bank");
}

TEST_F(EditTest, ShowsEveryTextOnItsOneLine) {
  // SetText keeps the line break, unlike a paste, and it counts as one character for the cursor.
  edit.SetText("a\nb");
  Key(YKeyHome);
  Key(YKeyEnd);
  EXPECT_EQ(edit.GetCursor(), 3);
  Key(YKeyBackspace);
  EXPECT_EQ(Text(), "a\n");
}

TEST(EditLines, LoseNoCharacterAndAlwaysEnd) {
  YFont font;
  font.LoadFromMemory(MakePixelFont());
  font.SetSize(8);
  const int32_t advance = font.GetCharacterWidth(u'a');
  for (const char* text :
       {"", "\n", "a\n", "aaa bbb", "aaaaaaaaa", "a bbbbbbbbb c", "   ", "a\n\nb"}) {
    // Widths in characters. Even at 0, where nothing fits, the breaker has to finish and cover the
    // text.
    for (const int32_t width : {0, 1, 3, 5}) {
      YEditLines lines;
      const auto whole = YString::FromCString(text);
      lines.Build(whole, font, width * advance);
      int32_t end = 0;
      for (int32_t i = 0; i < lines.Count(); ++i) {
        // Between two lines at most one character may be left out, and only a space or control
        // character. "aaa bbb" at width 3 gives 0 to 3 and 4 to 7, leaving out the space at 3.
        const int32_t separator = lines[i].start - end;
        EXPECT_TRUE(separator == 0 || (separator == 1 && whole[end] <= u' ')) << text;
        end = lines[i].start + lines[i].length;
        for (int32_t at = lines[i].start; at < end; ++at) EXPECT_EQ(lines.Find(at), i) << text;
      }
      EXPECT_EQ(end, whole.Length()) << text;
      // The position behind the last character, where a cursor can stand, belongs to the last
      // line.
      EXPECT_EQ(lines.Find(end), lines.Count() - 1) << text;
    }
  }
}
}  // namespace
