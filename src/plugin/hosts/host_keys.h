#pragma once

#include <cstdint>

class YPluginEditor;

/// A key as both host interfaces describe it: the character that it types, or 0, and one of their
/// own numbers for keys without one. Returns whether the editor wanted it.
bool ProcessVSTKeyDown(YPluginEditor& editor, bool down, char16_t character, int32_t key);
