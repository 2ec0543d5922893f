#pragma once

#include <functional>
#include <memory>

#include "gui/window/control.h"
#include "plugin/audio_plugin.h"
#include "plugin/plugin_editor.h"

/// What stands in an editor. It is made for the root control and builds its controls there; it ends
/// before they do, so it may keep references to them.
class YEditorContents : public YEventTarget {
 public:
  /// Show the present value of one of the effect's parameters, or of all.
  virtual void UpdateParameter(int32_t effectIndex) = 0;
  virtual void UpdateAllParameters() = 0;
};

/// The root control. While it is shown, it gives the plug-in its time on this thread.
class YAudioPlugin::YEditor final : public YControl {
 public:
  explicit YEditor(YAudioPlugin& owner);

  void RequestSize(YPoint size) override;
  YPoint GetRoom() const override;
  void OnTimer() override;

  /// Comes about twenty times a second while the editor can be seen.
  YCallback<YOnNotifyParams> OnTick;
  YAudioPlugin& plugin;
};

/// The editor of a plug-in: a window of ours inside one of the host's.
///
///   plugin.makeEditor = [&] { return std::make_unique<YEditorWindow>(plugin, build); };
class YEditorWindow final : public YPluginEditor, public YEventTarget {
 public:
  using Build = std::function<std::unique_ptr<YEditorContents>(YAudioPlugin::YEditor& root)>;

  YEditorWindow(YAudioPlugin& plugin, Build build);
  ~YEditorWindow() override;

  /// Builds the contents anew, as after a change of the editor mode.
  void Rebuild();
  /// The same for those who stand in the contents: once they are through with what they do.
  void PostRebuild() { onRebuild_.AddPending({}); }
  YAudioPlugin::YEditor& GetRoot() { return root_; }

  void FitScreen() override;
  YEditorSize GetSize() const override;
  YEditorSize GetMinimumSize() const override;
  /// The size becomes that of every new editor.
  void SetDefaultSizeToCurrent() const;
  void SetSize(const YEditorSize& size) override;
  void Refresh() override;
  void UpdateParameter(int32_t effectIndex) override;
  void UpdateAllParameters() override;

  void Attach(uint64_t hostWindow) override;
  void Detach() override;
  void ResizeHostWindows(const YEditorSize& size) override;
  void ProcessMessages() override;
  int GetDescriptor() const override;
  bool IsLost() const override;

  bool OnKey(bool down, uint32_t virtualKey) override;
  bool OnCharacter(char16_t character) override;
  bool IsShiftHeld() const override;
  bool IsMouseHeld() const override;

 private:
  void BuildContents();
  void DestroyContents();
  YEditorSize GetScale() const;
  void OnRebuild(const YOnNotifyParams&) { Rebuild(); }

  YAudioPlugin::YEditor root_;
  Build build_;
  std::unique_ptr<YEditorContents> contents_;
  YEvent<YOnNotifyParams> onRebuild_;
};
