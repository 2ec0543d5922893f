/*
 * Links the host's editor calls to a plug-in that it refers to but does not own.
 */
#pragma once

#include "platform/vst/vst2.h"
#include "plugin/hosts/vst2_adapter.h"

/// The editor as a VST 2.4 host drives it.
class Vst2::YAudioPluginVSTAdapter::YEditor final : public Vst2::AEffEditor {
 public:
  explicit YEditor(YAudioPlugin& plugin) : plugin_(plugin) {}

  bool getRect(ERect** rect) override;
  bool open(void* parentWindow) override;
  void close() override;
  void idle() override;
  bool onKeyDown(const VstKeyCode& key) override { return OnKey(true, key); }
  bool onKeyUp(const VstKeyCode& key) override { return OnKey(false, key); }

 private:
  bool OnKey(bool down, const VstKeyCode& key);

  YAudioPlugin& plugin_;
  // `getRect` gives the host a pointer to this record, so it can't be a local there.
  ERect rect_{};
};
