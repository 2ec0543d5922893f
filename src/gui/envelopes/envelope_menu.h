#pragma once

#include <memory>
#include <vector>

#include "gui/draw/geometry.h"

class YEnvelopeGraph;
class YGraphEditor;
class YWindowMenu;

/// What a right click on an envelope opens: the options of the envelope and the properties of some
/// of its points, given by their indices. All of it works at once.
struct YEnvelopeMenuRequest {
  YGraphEditor& editor;
  YEnvelopeGraph& graph;
  YPoint point;  // of the click, in the editor's coordinates
  std::vector<size_t> targets;
  bool offersInsert;
};
/// The caller keeps the window until it has closed, and opens it at the pointer.
std::unique_ptr<YWindowMenu> YMakeEnvelopeMenu(const YEnvelopeMenuRequest& request);
