#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "gui/draw/color.h"
#include "gui/draw/geometry.h"

class YBitmap;
class YStream;

/// How much of a colour each pixel takes, from 0 to 255. Glyphs are masks, and so are the symbols
/// on the buttons of some controls.
class YAlphaMask {
 public:
  /// Covered pixels side by side, the last one included.
  struct Run {
    int32_t row;
    int32_t first;
    int32_t last;
  };

  /// Starts over with nothing covered.
  void SetSize(YPoint size);
  YPoint Size() const { return size_; }
  bool IsEmpty() const { return coverage_.empty(); }

  const uint8_t* Row(int32_t y) const { return coverage_.data() + Offset(y); }
  uint8_t* Row(int32_t y) { return coverage_.data() + Offset(y); }

  /// Lists the covered runs from the top left on, so that drawing leaves all other pixels alone.
  /// Belongs after the last change.
  void BuildSpans();
  /// Null unless they were built.
  const std::vector<Run>* Spans() const { return spans_ ? &*spans_ : nullptr; }

  /// Reads a mask in the format in which the system carries its symbols.
  void Load(YStream& stream);
  void LoadFromMemory(const void* data, size_t size);

  /// Takes the alpha of a picture.
  void FromBitmap(const YBitmap& bitmap);
  /// Makes `target` a picture of the mask in one colour.
  void ToColoredBitmap(YBitmap& target, YColor color) const;

 private:
  size_t Offset(int32_t y) const { return static_cast<size_t>(y) * static_cast<size_t>(size_.x); }

  YPoint size_;
  std::vector<uint8_t> coverage_;
  std::optional<std::vector<Run>> spans_;
};
