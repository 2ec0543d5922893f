#pragma once

#include <cstdint>

#include "gui/window/layout.h"

/// What the layouts share among themselves. A cell is the room of a control with its borders.
namespace layouts {

/// The control's share of the free space; 0 when it keeps its size.
int32_t GetWeight(const YControl& control, YAxis axis);

int32_t GetCellSize(const YControl& control, YAxis axis);
int32_t GetCellSize(const YControl& control, YAxis axis, YLayout::Sizes sizes);
/// Of a control that adapts, for a cell of that size along the other axis.
int32_t GetPlasticCellSize(YControl& control, YAxis axis, int32_t otherSize);

/// Shares the free space by weight. Whoever comes last takes the remainder of the divisions.
int32_t TakeShare(int32_t weight, int32_t& free, int64_t& weights);

/// Adds a strip whose thickness lies along `axis`. `spare` receives what of its gap nothing needs;
/// null when nothing can follow.
void AddStrip(YLayoutExtents& extents, YAxis axis, YPoint* spare, int32_t gap, YPoint size);

/// Adds what a border takes all around.
void TakeBorder(YLayoutExtents& extents, YPoint size);

/// Along which axes a visible control with weight can use more room.
uint8_t GetStretchFlags(const YControl& control);

}  // namespace layouts
