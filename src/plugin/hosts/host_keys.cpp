#include "plugin/hosts/host_keys.h"

#include <iterator>

#include "platform/desktop.h"
#include "plugin/plugin_editor.h"

namespace {

/// The keys of the host interfaces, by their numbers. The others have a character or mean nothing
/// to an editor.
uint32_t TranslateVSTVirtualKey(int32_t key) {
  constexpr uint8_t kKeys[] = {
      0,                   //
      plat::KeyBackspace,  // 1
      plat::KeyTab,        //
      0,                   // clear
      plat::KeyEnter,      // 4
      0,                   // pause
      plat::KeyEscape,     // 6
      plat::KeySpace,      //
      plat::KeyPageDown,   // "next"
      plat::KeyEnd,        //
      plat::KeyHome,       // 10
      plat::KeyLeft,       //
      plat::KeyUp,         //
      plat::KeyRight,      //
      plat::KeyDown,       //
      plat::KeyPageUp,     // 15
      plat::KeyPageDown,   //
      0,                   // select
      0x2A,                // print
      plat::KeyEnter,      // that of the numeric pad
      0,                   // snapshot
      plat::KeyInsert,     // 21
      plat::KeyDelete,     //
      0x2F,                // help
  };
  return key >= 0 && key < static_cast<int32_t>(std::size(kKeys)) ? kKeys[key] : 0;
}

/// Hosts pass on what the key types by itself.
char16_t ShiftCharacter(char16_t character) {
  if (character >= u'a' && character <= u'z') return static_cast<char16_t>(character - 'a' + 'A');
  if (character >= u'0' && character <= u'9') return u")!@#$%^&*("[character - u'0'];
  return character;
}

}  // namespace

bool ProcessVSTKeyDown(YPluginEditor& editor, bool down, char16_t character, int32_t key) {
  uint32_t code = TranslateVSTVirtualKey(key);
  if (code == plat::KeySpace) character = u' ';
  // Some hosts add the control character to keys such as Enter.
  if (character < u' ') return code != 0 && editor.OnKey(down, code);

  if (editor.IsShiftHeld()) character = ShiftCharacter(character);
  const bool typed = down && editor.OnCharacter(character);
  if (character >= u'a' && character <= u'z') character = ShiftCharacter(character);
  const bool named =
      (character >= u'A' && character <= u'Z') || (character >= u'0' && character <= u'9');
  const bool pressed = named && editor.OnKey(down, character);
  return typed || pressed;
}
