#pragma once

#include "plugin/hosts/host_interface.h"

/// The plug-in's window, as the sound and the host interfaces know it. Whoever draws windows
/// implements it, and `YAudioPlugin::makeEditor` makes it. All calls come on the user-interface
/// thread.
class YPluginEditor {
 public:
  virtual ~YPluginEditor() = default;

  /// The host is about to make a window for the editor, on the screen where the user is.
  virtual void FitScreen() = 0;
  virtual YEditorSize GetSize() const = 0;
  virtual YEditorSize GetMinimumSize() const = 0;
  virtual void SetSize(const YEditorSize& size) = 0;
  /// Lays out and repaints everything, as after loading settings.
  virtual void Refresh() = 0;
  /// Shows the present value of one of the effect's parameters.
  virtual void UpdateParameter(int32_t effectIndex) = 0;
  virtual void UpdateAllParameters() = 0;

  // ---- Inside the host's window, which has a native number

  virtual void Attach(uint64_t hostWindow) = 0;
  /// Takes the editor out again. It stays as it is for the next time.
  virtual void Detach() = 0;
  /// Gives that size to the host's windows around the editor, for hosts that don't do it.
  virtual void ResizeHostWindows(const YEditorSize& size) = 0;

  /// Delivers what waits for our windows. On this desktop nobody but us does that, in the time that
  /// the host gives us.
  virtual void ProcessMessages() = 0;
  /// Readable when something waits.
  virtual int GetDescriptor() const = 0;
  /// Whether the display has gone, so that only a new editor can be shown.
  virtual bool IsLost() const = 0;

  // ---- Keys that the host passes on. The answers say whether somebody wanted them.

  virtual bool OnKey(bool down, uint32_t virtualKey) = 0;
  virtual bool OnCharacter(char16_t character) = 0;
  virtual bool IsShiftHeld() const = 0;
  /// Any button of it.
  virtual bool IsMouseHeld() const = 0;
};
