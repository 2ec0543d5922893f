/*
 * Gives the loading elements their pictures and colours, fitted to the user's settings. The
 * constructor reads factors and main colours from the document; pictures are then found by name,
 * decoded, counted against a common limit and scaled, and recoloured in a separate step. Copies
 * made for enlarged parts share the archive and the pixel count.
 */
#include "gui/style/style_source.h"

#include <algorithm>

#include "gui/draw/bitmap_filters.h"
#include "gui/draw/image_file.h"
#include "gui/style/style_attributes.h"
#include "text/exception.h"

namespace {
/// From this factor on, a picture looks better enlarged than as it was drawn.
constexpr double kWorthwhile = 1.5;

/// Settings may hold anything, and windows must stay usable with it.
double ReadFactor(const YXMLItem& root, const YString& name) {
  // Zero, negative numbers and NaN fail the comparison and give 1; the rest is limited, so 0.1
  // becomes 0.25 and 20 becomes 8.
  double factor = 1;
  ReadAttribute(root, name, factor);
  return factor > 0 ? std::clamp(factor, 0.25, 8.0) : 1;
}
}  // namespace

YStyleSource::YStyleSource(YResourceArchive& archive)
    : resizeX(ReadFactor(archive.GetIndex(), "ResizeX")),
      resizeY(ReadFactor(archive.GetIndex(), "ResizeY")),
      archive_(archive) {
  for (size_t i = 0; i < mainColors.size(); ++i) {
    mainColors[i] = YColor::FromRGB(0xFFFFFF);
    ReadAttribute(GetRoot(), "maincolor" + YString::FromInteger(static_cast<int64_t>(i)),
                  mainColors[i]);
  }
}

YResourceArchive::Entry* YStyleSource::FindImage(const YString& name) const {
  for (const auto& entry : archive_.GetEntries()) {
    if (entry->GetName().EqualsNoCase(name)) return entry.get();
  }
  return nullptr;
}

void YStyleSource::LoadPicture(YBitmap& bitmap, YResourceArchive::Entry& entry, bool native) const {
  LoadTGA(bitmap, entry.GetContents(), native);
  *pixels_ += int64_t{bitmap.Width()} * bitmap.Height();
  // The sum is shared with the copies from `Enlarged`, so they can't start again from zero.
  if (*pixels_ > kMostImagePixels) YThrowInvalidContents("The images are too large.");
}

YBitmap YStyleSource::LoadImage(const YString& name, bool scaled) const {
  YResourceArchive::Entry* const entry = FindImage(name);
  if (!entry) return YBitmap({1, 1});
  YBitmap bitmap;
  LoadPicture(bitmap, *entry);
  // Sizes of 1.2 and 1.3 leave the picture to `pictureFactor`; 2 and 1 double its width only.
  const bool follows =
      scaled && (std::min(resizeX, resizeY) < 1 || std::max(resizeX, resizeY) >= kWorthwhile);
  const double factorX = follows ? resizeX : pictureFactor;
  const double factorY = follows ? resizeY : pictureFactor;
  if (factorX == 1 && factorY == 1) return bitmap;
  // Taken from the normal picture, before the larger one replaces it in `bitmap`. At least one
  // pixel remains: 1 times 0.25 would be cut to 0.
  const YPoint size = {std::max(ScaleLength(bitmap.Width(), factorX), 1),
                       std::max(ScaleLength(bitmap.Height(), factorY), 1)};
  // Made smaller, a picture stays sharp.
  if (YResourceArchive::Entry* const large = FindImage(name + "@2")) {
    LoadPicture(bitmap, *large);
  }
  bitmap.CreateScaledCopy(size);
  return bitmap;
}

YStyleSource YStyleSource::Enlarged() const {
  YStyleSource enlarged = *this;
  // Smaller ones would be hard to hit.
  const double factor = std::min(resizeX, resizeY);
  // The smaller factor serves both directions, which keeps the shape: 2 and 3 give 2.
  if (factor >= kWorthwhile) enlarged.pictureFactor = factor;
  return enlarged;
}

// The colours work one after another, each on the result of the one before, so their order
// matters. A weight of 0 skips its colour.
void YStyleSource::Recolor(YBitmap& bitmap, const Tint& tint) const {
  for (size_t i = 0; i < mainColors.size(); ++i) {
    if (tint.weights[i] == 0) continue;
    const YColor color = mainColors[i].Weakened(tint.weights[i]);
    if (tint.withSaturation) {
      ColorizeBitmapHueSaturation(bitmap, color);
    } else {
      ColorizeBitmapHue(bitmap, color);
    }
  }
}

void YStyleSource::Recolor(YColor& color, const Tint& tint) const {
  // A single pixel goes through the same filters, so plain colours match the tinted pictures.
  YBitmap pixel({1, 1});
  *pixel.Pixels() = color;
  Recolor(pixel, tint);
  color = *pixel.Pixels();
}
