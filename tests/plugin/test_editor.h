/*
 * Stands in for the plug-in's editor and records the calls it gets in public fields, which tests
 * read or preset. Sizes, the window handle and the held keys are plain values without any window
 * behind them. Open makes the plug-in create and show one through its own factory hook.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "plugin/audio_plugin.h"
#include "plugin/plugin_editor.h"

/// Writes down what happens to it, in place of a window.
struct TestEditor : YPluginEditor {
  /// Shows one in a host's window.
  static TestEditor& Open(YAudioPlugin& plugin) {
    // The cast below relies on the editor coming from this factory. The plug-in owns it, so the
    // reference ends with plugin.editor.
    plugin.makeEditor = [] { return std::make_unique<TestEditor>(); };
    plugin.ShowEditor(7);
    return static_cast<TestEditor&>(*plugin.editor);
  }

  void FitScreen() override {}
  YEditorSize GetSize() const override { return size; }
  YEditorSize GetMinimumSize() const override { return {700, 500}; }
  void SetSize(const YEditorSize& newSize) override { size = newSize; }
  void Refresh() override { ++refreshes; }
  void UpdateParameter(int32_t index) override { updated.push_back(index); }
  // -1 stands for all parameters, in the same list, so the order among single updates is kept.
  void UpdateAllParameters() override { updated.push_back(-1); }
  void Attach(uint64_t window) override { hostWindow = window; }
  void Detach() override { hostWindow = 0; }
  void ResizeHostWindows(const YEditorSize& newSize) override { hostSize = newSize; }
  void ProcessMessages() override {
    ++runs;
    if (onMessages) onMessages();
  }
  int GetDescriptor() const override { return 3; }
  bool IsLost() const override { return false; }
  bool OnKey(bool down, uint32_t key) override {
    keys += (down ? " +" : " -") + std::to_string(key);
    return true;
  }
  bool OnCharacter(char16_t character) override {
    // Writes the character's code: an a becomes '97' in quotes, while pressing key 65 is noted as
    // +65.
    keys += " '" + std::to_string(character) + "'";
    return false;
  }
  bool IsShiftHeld() const override { return shift; }
  bool IsMouseHeld() const override { return mouse; }

  YEditorSize size{800, 600};
  YEditorSize hostSize;
  uint64_t hostWindow = 0;
  int refreshes = 0;
  int runs = 0;
  std::function<void()> onMessages;
  std::vector<int> updated;
  std::string keys;
  bool shift = false;
  bool mouse = false;
};
