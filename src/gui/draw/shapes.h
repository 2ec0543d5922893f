#pragma once

#include <span>

#include "gui/draw/painter.h"

/// The shapes that drawers offer, over any colour operation. Edges are smooth where they aren't
/// straight, and no pixel is drawn twice unless the shape is too small for its own sides.

void DrawRectangle(const YPainter& painter, const YRect& rect);
void FillRectangle(const YPainter& painter, const YRect& rect);

/// The radius of corners is limited by half the width and half the height.
void DrawRoundRectangle(const YPainter& painter, const YRect& rect, int32_t radius);
void FillRoundRectangle(const YPainter& painter, const YRect& rect, int32_t radius);

void DrawCircle(const YPainter& painter, YPoint center, int32_t radius);
void FillCircle(const YPainter& painter, YPoint center, int32_t radius);

/// Lines include both ends. Ends are cut to the clip rectangle before a line is drawn.
void DrawLine(const YPainter& painter, YPoint from, YPoint to);
/// The painters take turns like the fields of a chess board. Every pixel is drawn fully.
void DrawDottedLine(const YPainter& even, const YPainter& odd, YPoint from, YPoint to);
void DrawLine(const YPainter& painter, YPointF from, YPointF to);

/// The last point is joined to the first. Edges have no smoothing.
void FillPolygon(const YPainter& painter, std::span<const YPoint> points);
