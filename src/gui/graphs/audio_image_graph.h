#pragma once

#include <cstdint>

#include "gui/draw/bitmap.h"
#include "gui/graphs/graph.h"

class YAudioSampleBuffer;

/// A picture of recorded sound: its waveform or its level, one column for each pixel. It is drawn
/// once for each size and each part of the sound, and then only copied.
class YAudioImageGraph : public YGraph {
 public:
  /// The owner keeps the sound until it sets another one or null, and then has the editor painted.
  /// The picture may be drawn into one of the owner's, which lives as long.
  void SetBuffer(const YAudioSampleBuffer* buffer, YBitmap* picture = nullptr);

  /// What the other axis shows. The levels in dB begin at −90 and at −120.
  enum Scale : int32_t { Waveform, Amplitude, Power, Decibels90, Decibels120 };
  Scale scale = Waveform;
  /// Time runs upwards, and the highest values stand at the left.
  bool upright = false;
  uint8_t alpha = 200;

  void UpdateMapping(const YGraphEditor&) override { picture_->Release(); }
  void Draw(YGraphEditor& editor, YDrawer& drawer) override;

 private:
  void Render(const YGraphEditor& editor, YDrawer& drawer);

  const YAudioSampleBuffer* buffer_ = nullptr;
  YBitmap ownPicture_;
  YBitmap* picture_ = &ownPicture_;
};
