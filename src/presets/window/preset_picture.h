#pragma once

class YContent;
class YControl;
class YXMLItem;

/// What an object implements beside `YPresetBase` when menus and lists show its presets as
/// pictures. The user isn't asked for names of such presets.
class YPresetPicture {
 public:
  /// Puts the picture of a preset into `content`, in the colours and at the scale of `control`,
  /// which will show it. Returns false for a preset that doesn't suit the object; lists leave it
  /// out.
  virtual bool DrawPreset(const YXMLItem& preset, YContent& content, const YControl& control) = 0;

 protected:
  ~YPresetPicture() = default;
};
