/*
 * Makes an envelope graph usable in two places, as a window of its own and as a control within
 * other windows. Both build the same parts, which put the graph into an editor that fills the host
 * and pass its changes on as the host's notification. Edits reach the real envelope at once, so
 * the window keeps a copy from its start and writes that back when it ends with cancel.
 */
#include "gui/envelopes/envelope_editor.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/standard_buttons.h"
#include "gui/graphs/graph_editor.h"

YEnvelopeEditorParts::YEnvelopeEditorParts(YControl& host, const YString& name, YEnvelope* envelope,
                                           YSynchronizer* lock)
    : editor(host.AddChild<YGraphEditor>(name)), presetButtons(presets, host) {
  graph.SetEnvelope(envelope, lock);
  graph.OnChange.ForwardTo(host.OnNotify);
  if (envelope) {
    const auto show = [&](YAxis axis, double minimum, double maximum, YGraphEditor::Side& side) {
      const auto percent = [](double value) {
        // Plain truncation would turn 0.29 * 100 = 28.999... into 28. Adding a half before `floor`
        // gives 29, and works below zero too: -1 becomes -99.5 and then -100.
        return static_cast<int32_t>(std::floor(value * 100 + 0.5));
      };
      percents[axis].CreateLabels(percent(minimum), percent(maximum), 20);
      side.renderer = &percents[axis];
    };
    const YGraph::Ranges ranges = graph.GetRanges();
    show(YHorizontal, ranges.minX, ranges.maxX, editor.bottom);
    show(YVertical, ranges.minY, ranges.maxY, editor.left);
  }
  editor.minClientWidth = 300;
  editor.minClientHeight = 200;
  editor.AddGraph(graph, true);
  host.SetClientControl(&editor);
  host.saveSubControlState = false;  // the envelope's owner keeps it
}

// ---- The window

/// High enough for all labels from -100 to 100 %.
constexpr YPoint kSize = {608, 430};

// `backup_` is read through the graph in `parts_`, so it has to stay declared behind it.
YEnvelopeEditor::YEnvelopeEditor(YControl* owner, const YString& name, const YString& title,
                                 YEnvelope& envelope, YSynchronizer* lock)
    : YControl(nullptr, name),
      parts_(*this, "graph", &envelope, lock),
      backup_(parts_.graph.GetCopy()) {
  InitializeWindow(owner, title, kSize);
  const YPoint room = GetWorkArea(owner).Size();
  SetSize({std::min(width, room.x), std::min(height, room.y)});
  SetShowHelp(ButtonHelp);
  YOkCancelButtons(*this, true);
  OnNotify2.AddHandler<&YEnvelopeEditor::OnClosed>(*this);
}

/// Escape cancels, too.
void YEnvelopeEditor::OnClosed(const YOnNotifyParams&) {
  if (!HasEndedWith(YModalValue::Cancel)) return;
  {
    // The lock ends with this block, so that handlers of the notification run without it. An
    // envelope that is still as it was causes no notification.
    const YOptionalLocker guard(parts_.graph.GetModelLock());
    YEnvelope& envelope = parts_.graph.GetEnvelope();
    if (envelope == backup_) return;
    envelope = backup_;
  }
  // Whoever handles the end of the window may delete it, and with it what is posted.
  RaiseNotify();
}

// ---- The control

YEnvelopeEditorControl::YEnvelopeEditorControl(YControl* parentControl, const YString& name,
                                               YEnvelope* envelope, YSynchronizer* lock)
    : YControl(parentControl, name), parts_(*this, "Graph", envelope, lock) {
  ApplyStyleDefaultSize();
  parts_.editor.controlType = YControlType::NoBackground;
  SetEnabled(envelope != nullptr);
}

void YEnvelopeEditorControl::SetEnvelope(YEnvelope* envelope, YSynchronizer* lock) {
  parts_.graph.SetEnvelope(envelope, lock);
  SetEnabled(envelope != nullptr);
}
