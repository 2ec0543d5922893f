#pragma once

#include "gui/draw/drawing_modes.h"

class YDrawer;
struct YEnvelope;

/// Draws the curve of an envelope across a drawer, within a border of one pixel.
void DrawEnvelopePreview(const YEnvelope& envelope, YDrawer& drawer, YColorOp op);
