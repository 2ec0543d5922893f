/*
 * Packs the whole state of a plug-in into a block of bytes by way of a compressed XML document,
 * and unpacks it again, rejecting a document without elements before the plug-in is touched.
 */
#include "plugin/hosted_plugin.h"

#include "core/exception.h"
#include "io/memory_stream.h"
#include "io/storable.h"

YDataBlock StoreHostState(YAudioPlugin& plugin) {
  YXMLItem settings("settings");
  plugin.Store({true, settings});
  YMemoryStream stream;
  settings.SaveToCompressedStream(stream);
  return stream.GetDataBlock();
}

void LoadHostState(YAudioPlugin& plugin, const YDataBlock& state) {
  YMemoryStream stream(state);
  YXMLItem settings;
  settings.LoadFromCompressed(stream);
  // Without an element, every setting would fall to its default.
  if (settings.GetName().IsEmpty()) {
    throw YException(Translate("The XML does not contain any elements."));
  }
  plugin.Store({false, settings});
}
