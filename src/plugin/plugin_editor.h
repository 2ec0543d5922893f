#pragma once

#include "plugin/hosts/host_interface.h"

/// What the plug-in needs of its open editor. The editor implements it and stands in
/// `YAudioPlugin::editor` while it is open. All calls come on the user-interface thread, except
/// `Invalidate`.
class YPluginEditor {
 public:
  virtual ~YPluginEditor() = default;

  virtual YEditorSize GetSize() const = 0;
  virtual void SetSize(const YEditorSize& size) = 0;
  /// Lays out and repaints everything, as after loading settings.
  virtual void Refresh() = 0;
  /// Asks for a repaint from any thread.
  virtual void Invalidate() = 0;
  /// Shows the present value of one of the effect's parameters.
  virtual void UpdateParameter(int32_t effectIndex) = 0;
  virtual void UpdateAllParameters() = 0;
};
