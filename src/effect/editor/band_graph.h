#pragma once

#include "gui/graphs/graph_editor.h"
#include "gui/graphs/interval_graph.h"

class YCorvaneAudioEffectPlugin;

/// The effect's bands side by side on the frequency axis: their cross-overs and gains are dragged.
class YBandGraphEditor : public YGraphEditor {
 public:
  YBandGraphEditor(YControl* parent, const YString& name, YCorvaneAudioEffectPlugin& effect);

 private:
  struct Graph : YGraphIntervals {
    void GetHelpDescription(YXMLItem& item) const override;
  };
  void OnLimitChange(const YOnItemParams<int32_t>&);
  void OnRightClick(const YOnItemParams<YPoint>& parameters);

  YCorvaneAudioEffectPlugin& effect_;
  const YAxisRendererFrequencyLog frequencies_;
  YAxisRendererVolumedBValues decibels_;
  Graph graph_;
};
