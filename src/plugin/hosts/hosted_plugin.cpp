/*
 * Serves the code between a host and the plug-in: it evens out the bar position and play state
 * that a host reports, and carries the whole state to and from a compressed document.
 */
#include "plugin/hosts/hosted_plugin.h"

#include <algorithm>
#include <cmath>

#include "io/files/memory_stream.h"
#include "io/xml/storable.h"
#include "text/exception.h"

double SnapBarStart(double barStart, int32_t denominator) {
  // A denominator of 8 gives steps of 1/2, so 3.3 becomes floor(7.1) / 2 = 3.5. A 2 would divide
  // to 0, so it is raised to 1.
  const int32_t beats = std::max(denominator / 4, 1);
  return std::floor(beats * barStart + 0.5) / beats;
}

void YPlayingState::Update(YTransport& transport, bool isPlaying) {
  constexpr double kJump = 2;  // quarter notes
  const bool wasPlaying = transport.playing;
  transport.positionJumped = false;
  if (!isPlaying) {
    transport.playing = false;
  } else {
    if (std::abs(lastPosition_ - transport.position) > kJump) {
      // A jump leaves `playing` as it was. The new position is remembered, so the next call close
      // to it sets `playing`.
      transport.positionJumped = true;
    } else {
      transport.playing = true;
    }
    lastPosition_ = transport.position;
  }
  transport.playStateChanged = transport.playing != wasPlaying;
}

YDataBlock StoreHostState(YAudioPlugin& plugin,
                          const std::function<void(YXMLItem& settings)>& complete) {
  YXMLItem settings("settings");
  plugin.Store(Saving(settings));
  // The caller may add to the document here, before it is compressed.
  if (complete) complete(settings);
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
  plugin.Store(Loading(settings));
}
