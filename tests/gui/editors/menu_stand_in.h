#pragma once

#include "gui/editors/envelope_graph.h"
#include "gui/editors/envelope_menu.h"
#include "gui/window/control.h"

/// A window with the title of the envelope menu and nothing else, for as long as there is no other.
[[gnu::weak]] std::unique_ptr<YControl> YMakeEnvelopeMenu(const YEnvelopeMenuRequest& request) {
  const size_t count = request.targets.size();
  const YString title = count == request.graph.GetEnvelope().points.size()
                            ? YString("Properties of all points")
                        : count == 1 ? YString("Point properties")
                                     : "Properties of " + YString::FromInteger(count) + " points";
  return std::make_unique<YWindow>(nullptr, YString("EnvelopeMenu"), title, YPoint{200, 100});
}
