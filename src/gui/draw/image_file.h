#pragma once

#include "gui/draw/bitmap.h"

class YStream;

/// Pictures as files. Loading replaces what the bitmap held and throws for damaged files; a picture
/// with a palette, or a grey one, stays indexed. The stream stands at the start of the picture.

void LoadPNG(YBitmap& bitmap, YStream& stream);
void SavePNG(const YBitmap& bitmap, YStream& stream);

/// Styles keep their images in this format. A `native` bitmap is one that windows draw on.
void LoadTGA(YBitmap& bitmap, YStream& stream, bool native = false);

/// Throws for a picture that no screen could show: a damaged header mustn't cost gigabytes.
void CheckImageSize(YPoint size);
