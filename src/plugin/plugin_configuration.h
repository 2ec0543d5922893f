#pragma once

#include <cstdint>
#include <functional>

#include "plugin/hosts/host_interface.h"
#include "text/string.h"

class YXMLItem;

/// The user's preferences, which outlive projects and are shared by all instances. They lie in two
/// XML files with the root "Configuration": one of this product, "GlobalConfiguration.xml", and one
/// that the maker's plug-ins share, "YPluginConfiguration.xml".
///
/// For reading, a file that is missing or damaged counts as an empty document. Each setter reads,
/// changes and saves the whole file, while other instances wait; saving replaces it at once or not
/// at all, and the bytes of a damaged file are kept beside it.
class YPluginConfiguration {
 public:
  static YString GetGlobalConfigurationPath();
  static YString GetPluginConfigurationPath();

  static void LoadGlobal(YXMLItem& document);
  static void Load(YXMLItem& document);
  /// What every setter does: `change` gets the present document.
  using ChangeDocument = std::function<void(YXMLItem& document)>;
  static void ChangeGlobal(const ChangeDocument& change);
  static void Change(const ChangeDocument& change);

  /// The size with which a product's editor opens, 0 by 0 without a choice. `product` is the
  /// compact name. On a screen whose work area is narrower, the width is cut; 0 stands for an
  /// unknown screen. `scale` is what the style makes of a certain length: a size that was set under
  /// another style is the same one at the present scale.
  static YEditorSize GetDefaultSize(const YString& product, int32_t workAreaWidth = 0,
                                    const YEditorSize& scale = {});
  static void SetDefaultSize(const YString& product, const YEditorSize& size,
                             const YEditorSize& scale = {});
  static void ResetDefaultSize(const YString& product);

  /// Control style of the parameter panel: 0 "Sliders", 1 "Knobs", 2 "Buttons". Never throws.
  static int32_t GetEditorMode(int32_t otherwise);
  static void SetEditorMode(int32_t mode);

  /// Whether destructive actions ask first.
  static bool GetConfirmationEnabled();
  static void SetConfirmationEnabled(bool enabled);

  /// Whether presets are exchanged with other users. Nothing leaves the machine before the user has
  /// allowed it.
  static bool GetOnlinePresetExchange();
  static void SetOnlinePresetExchange(bool enabled);

  /// Larger controls for fingers. The flag belongs to the controls; never throws.
  static void LoadTabletMode(int8_t& flag);
  static void SetTabletMode(bool flag);
};
