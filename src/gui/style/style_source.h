#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "gui/draw/bitmap.h"
#include "gui/draw/color.h"
#include "library/resource_archive.h"

/// What the parts of a style are made from: a style file, and the user's colours and sizes, which
/// are attributes of its document. It is used while they load; nothing keeps it.
class YStyleSource {
 public:
  explicit YStyleSource(YResourceArchive& archive);

  YXMLItem& GetRoot() const { return archive_.GetIndex(); }
  YResourceArchive::Entry& FindResource(const YString& name) const { return archive_.Find(name); }
  /// An image of the file; a single transparent pixel when it has none of that name. A scaled one
  /// follows the user's sizes as soon as they differ enough for it to look better than before, and
  /// is made from one of twice the size if the file has that, called "name@2".
  YBitmap LoadImage(const YString& name, bool scaled = false) const;
  bool HasImage(const YString& name) const { return FindImage(name); }
  /// Reads the picture of an entry. Elements may show the same one again and again, so it throws
  /// once all of them together are larger than one may be.
  void LoadPicture(YBitmap& bitmap, YResourceArchive::Entry& entry, bool native = false) const;

  /// The same source for what is as large as its picture, such as check marks and dials: the
  /// pictures, and the room that is left for them, grow with the user's sizes and keep their shape.
  YStyleSource Enlarged() const;

  /// How strongly something takes on each of the main colours.
  struct Tint {
    std::array<uint8_t, 4> weights{};
    bool withSaturation = true;  // else only their hue
  };
  void Recolor(YBitmap& bitmap, const Tint& tint) const;
  void Recolor(YColor& color, const Tint& tint) const;

  std::array<YColor, 4> mainColors;
  double resizeX = 1;
  double resizeY = 1;
  double pictureFactor = 1;

 private:
  YResourceArchive::Entry* FindImage(const YString& name) const;

  YResourceArchive& archive_;
  std::shared_ptr<int64_t> pixels_ = std::make_shared<int64_t>(0);  // of all pictures so far
};
