/*
 * Feeds key events as a VST host reports them, a character plus a virtual key code, to
 * ProcessVSTKeyDown and compares the text that the editor logs. Each row runs twice, pressed and
 * released, with a new TestEditor each time, so that nothing carries over.
 */
#include "plugin/hosts/host_keys.h"

#include <gtest/gtest.h>

#include "plugin/test_editor.h"

namespace {

TEST(HostKeys, ReachTheEditorAsItsOwn) {
  const struct {
    // Shift decides the case: 'a' arrives as 97 without it and as 65 with it.
    char16_t character;
    int32_t key;
    bool shift;
    const char* pressed;
    const char* released;
  } cases[] = {
      {u'a', 0, false, " '97' +65", " -65"},
      {u'a', 0, true, " '65' +65", " -65"},
      {u'3', 0, true, " '35'", ""},
      {u'3', 0, false, " '51' +51", " -51"},
      {u'\u0159', 0, false, " '345'", ""},
      {0, 11, false, " +37", " -37"},          // left
      {0, 7, false, " '32'", ""},              // space
      {u'8', 32, false, " '56' +56", " -56"},  // of the numeric pad
      {u'\r', 4, false, " +13", " -13"},
      {0, 40, false, "", ""},  // a function key
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.pressed);
    for (const bool down : {true, false}) {
      TestEditor editor;
      editor.shift = test.shift;
      ProcessVSTKeyDown(editor, down, test.character, test.key);
      EXPECT_EQ(editor.keys, down ? test.pressed : test.released);
    }
  }
}

}  // namespace
