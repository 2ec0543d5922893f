/*
 * Ties graphs to the editors that show them, and works out their colour and their axis mappings.
 */
#include "gui/graphs/graph.h"

#include <algorithm>

#include "gui/draw/drawer.h"
#include "gui/graphs/graph_editor.h"

YGraph::~YGraph() {
  // RemoveGraph leaves `editors_` alone, so this loop may run over it.
  for (YGraphEditor* editor : editors_) editor->RemoveGraph(*this);
}

void YGraph::Invalidate() {
  for (YGraphEditor* editor : editors_) editor->Invalidate();
}

YColor YGraph::GetColor(YDrawer& drawer) const {
  const YColor base = color.alpha != 0 ? color : drawer.GetStdColor(styleColor);
  // An opacity of 0 still gives an alpha of 1; an alpha of 200 at 0.5 gives 100.
  const float alpha = std::clamp(static_cast<float>(base.alpha) * opacity, 1.0f, 255.0f);
  return base.WithAlpha(static_cast<uint8_t>(alpha));
}

void YGraphWithRanges::UpdateMapping(const YGraphEditor& editor) {
  const Ranges ranges = GetRanges();
  x_ = editor.GetMapping(YHorizontal, ranges.minX, ranges.maxX);
  y_ = editor.GetMapping(YVertical, ranges.minY, ranges.maxY);
}
