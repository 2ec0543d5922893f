/*
 * Finds out whether a manager's object draws its presets, and wraps such a drawing as the content
 * of a row.
 */
#include "presets/window/preset_picture.h"

#include "gui/draw/drawer.h"
#include "gui/window/content.h"
#include "presets/preset_manager.h"

YPresetPicture* YPresetPicture::Find(const YPresetManagerBase& manager) {
  // Casting the pointer yields null for other objects, where a reference would throw.
  return dynamic_cast<YPresetPicture*>(&manager.GetObject());
}

YContentDataRef YPresetPicture::MakeContent(const YXMLItem& preset, const YControl& control) {
  YContentDataRef content;
  content.MakeUnique().imageLayout = YDrawer::LayoutLeft;
  return DrawPreset(preset, content.MakeUnique(), control) ? content : YContentDataRef();
}
