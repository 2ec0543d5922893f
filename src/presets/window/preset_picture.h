#pragma once

class YControl;
class YContentDataRef;
class YPresetManagerBase;
class YXMLItem;
struct YContentData;

/// What an object implements beside `YPresetBase` when menus and lists show its presets as
/// pictures. The user isn't asked for names of such presets.
class YPresetPicture {
 public:
  /// The object of a manager, or null when its presets have names.
  static YPresetPicture* Find(const YPresetManagerBase& manager);

  /// Puts the picture of a preset into `content`, in the colours and at the scale of `control`,
  /// which will show it. Returns false for a preset that doesn't suit the object; lists leave it
  /// out.
  virtual bool DrawPreset(const YXMLItem& preset, YContentData& content,
                          const YControl& control) = 0;

  /// What a row of `control` shows for a preset; empty when it gets no row.
  YContentDataRef MakeContent(const YXMLItem& preset, const YControl& control);

 protected:
  ~YPresetPicture() = default;
};
