#pragma once

#include <cstdint>

/// Width and height of an editor in pixels.
struct YEditorSize {
  int32_t width = 0;
  int32_t height = 0;

  friend bool operator==(const YEditorSize&, const YEditorSize&) = default;
};

/// The plug-in's only way back to its host. Each host interface implements it; the plug-in never
/// knows which one is behind it.
///
/// Calls come on whatever thread the plug-in is running: the user-interface thread for edits and
/// preset loading, the audio thread inside a block.
class YAudioPluginAdapter {
 public:
  /// Lets the host record a value from 0 to 1. The host must not set it in the plug-in again.
  virtual void SendAutomation(int32_t index, double value) = 0;
  /// The user takes hold of a parameter, and lets it go. What is sent in between is one edit, which
  /// hosts record, and undo, as a whole.
  virtual void BeginEdit(int32_t index) = 0;
  virtual void EndEdit(int32_t index) = 0;
  virtual void SendBypassAutomation(bool on) = 0;
  /// The settings have changed where the host can't see it. It should offer to save them.
  virtual void ReportChange() = 0;
  /// Hands four bytes of a MIDI message to the host's output, `offset` samples into the current
  /// block.
  virtual void GenerateMIDIEvent(int32_t offset, const uint8_t* message) = 0;
  /// The host should ask for the latency again (`YAudioPlugin::ComputeLatency`).
  virtual void ReportLatency() = 0;
  /// Gives the editor another size, or what the host has room for. Returns false when it stays as
  /// it is.
  virtual bool ChangeEditorSize(const YEditorSize& size) = 0;

 protected:
  ~YAudioPluginAdapter() = default;
};
