/*
 * Shows the effect's bands as intervals on a logarithmic frequency axis and lets the mouse change
 * them. The graph works on pointers to the effect's own limit and gain values, so there is no
 * second copy to keep in step, and the effect must outlive the editor. A changed cross-over is
 * passed on through OnLimitsChanged, while a right click writes the gain directly and asks for a
 * redraw.
 */
#include "effect/editor/band_graph.h"

#include "effect/corvane_effect.h"
#include "io/xml/xml_item.h"

namespace {
// Indexed by band in the constructor, so there must be at least kBands colours here.
constexpr YColor kBandColors[] = {YColor::FromRGB(0x640064), YColor::FromRGB(0x640000),
                                  YColor::FromRGB(0x006400), YColor::FromRGB(0x000064)};
}

YBandGraphEditor::YBandGraphEditor(YControl* parentControl, const YString& name,
                                   YCorvaneAudioEffectPlugin& effect)
    : YGraphEditor(parentControl, name),
      effect_(effect),
      frequencies_(effect.limitValues[0].minimum, effect.limitValues[0].maximum) {
  help = Translate(
      "<name>Band editor</name> shows available bands, cross-over frequencies delimiting them, and "
      "output gains. Use left mouse button to change cross-overs or output gains. Use right mouse "
      "button to reset a gain.");
  minClientHeight = 80;
  SetZoomable(false, false);
  // Band 0 stands for all: its gain range labels the one decibel axis, just as the range of limit
  // 0 spans the frequency axis.
  const YValueNumber<double>& gain = effect.gainValues[0];
  decibels_.CreateLabels(gain.minimum, gain.maximum, static_cast<int32_t>(gain.maximum), true);
  bottom.renderer = &frequencies_;
  left.renderer = &decibels_;

  for (YValueFrequencyLog& limit : effect.limitValues) graph_.limits.push_back(&limit);
  for (int i = 0; i < YCorvaneAudioEffectPlugin::kBands; ++i) {
    graph_.intervals.push_back({.value = &effect.gainValues[i], .color = kBandColors[i]});
  }
  graph_.base = 0.5;
  graph_.selectable = false;
  graph_.OnLimitChange.AddHandler<&YBandGraphEditor::OnLimitChange>(*this);
  graph_.OnRightClick.AddHandler<&YBandGraphEditor::OnRightClick>(*this);
  AddGraph(graph_);
}

// The effect reads the gains with each block, but its filters follow the cross-overs only when
// told.
void YBandGraphEditor::OnLimitChange(const YOnItemParams<int32_t>&) {
  effect_.OnLimitsChanged();
}

void YBandGraphEditor::OnRightClick(const YOnItemParams<YPoint>& parameters) {
  const int32_t band = graph_.GetIntervalAt(parameters.item.x);
  // A negative index means that no band was hit, and must not reach bandGains.
  if (band < 0) return;
  // Gains are in dB, so 0 leaves the level of the band as it is.
  effect_.bandGains[band] = 0;
  Invalidate();
}

void YBandGraphEditor::Graph::GetHelpDescription(YXMLItem& item) const {
  for (const YString& text :
       {Translate("<control>Left mouse button</control> can be used to drag band cross-over "
                  "frequencies and band output gains. For a gain, drag the horizontal line of the "
                  "band. The point in its middle moves the band, or makes it wider and narrower. "
                  "Hold <control>Ctrl</control> to get more precision."),
        Translate("<control>Right mouse button</control> resets the output gain for particular "
                  "band."),
        Translate("<control>Mouse wheel</control> modifies band output gain.")}) {
    item.AddSubItem("controlitem").SetText(text);
  }
}
