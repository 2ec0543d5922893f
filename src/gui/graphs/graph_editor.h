#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "gui/graphs/axis_renderer.h"
#include "gui/graphs/graph.h"
#include "gui/window/control.h"

class YZoomer;

/// Shows graphs on common axes and lets the user edit them:
///
///   auto& editor = AddChild<YGraphEditor>("bands");
///   editor.bottom.renderer = &frequencies;
///   editor.AddGraph(bandGraph);
///
/// The first graph lies on top and gets the events first. What no graph wants zooms: the wheel, a
/// rectangle drawn with Alt, digits, and the zoomers along the edges.
class YGraphEditor : public YControl {
 public:
  YGraphEditor(YControl* parent, const YString& name);
  ~YGraphEditor() override;

  /// The first one may tell the editor its ranges.
  void AddGraph(YGraph& graph, bool takeRanges = false);

  /// Both axes can be zoomed at first.
  void SetZoomable(bool alongX, bool alongY);

  /// The text of a value; null writes percents.
  using TextFunction = YString (*)(double value);

  /// One side of the plot. Change what belongs to it before the editor is shown, or call `Refresh`.
  struct Side {
    bool labels = true;
    double minimum = 0;
    double maximum = 1;
    TextFunction text = nullptr;
    /// Places labels and grid lines by a scale of its own. Without one they stand this far apart,
    /// with the grid divided further.
    const YAxisRenderer* renderer = nullptr;
    int32_t labelDistance = 60;
    int32_t subdivisions = 4;

    YString Format(double value) const;
  };
  Side bottom;
  Side left{.labelDistance = 30};
  Side right{.labels = false, .labelDistance = 30};  // draws no grid

  /// The lines below and left of the plot.
  bool showsAxisLines = true;
  /// Shows the values under the pointer, unless a graph has a better hint.
  bool showsPointerValue = false;

  // ---- For graphs

  /// Where graphs draw, in the editor's coordinates.
  const YRect& GetPlot() const { return plot_; }
  /// The part of a full range that is visible, from 0 to 1.
  struct Span {
    double from = 0;
    double to = 1;
  };
  const Span& GetVisible(YAxis axis) const { return visible_[axis]; }
  /// Leads from a full range, of which the editor may show a part, to the plot.
  YAxisMapping GetMapping(YAxis axis, double minimum = 0, double maximum = 1) const;
  /// The place of the mouse, in the editor's coordinates, while it is over the plot.
  std::optional<YPoint> GetPointerInPlot() const;
  /// Shows a text beside the pointer. It holds for the paint in which a graph sets it.
  void SetHint(const YString& text, YColor color = {0, 0, 0, 0});
  /// The grid lines that were drawn last, as places from 0 to 1, for graphs that snap to them.
  const std::vector<double>& GetGrid(YAxis axis) const { return grid_[axis]; }
  /// The grid line or end of the axis next to a place, or that place while there is no grid.
  double SnapToGrid(YAxis axis, double place) const;

  YPoint GetContentSize() override;
  YPoint GetCurrentContentSize() override;
  uint8_t GetStretchFlags() const override { return StretchX | StretchY; }
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  bool HandleEvent(const YSystemEvent& event) override;
  bool LetsSelect() const override { return std::ranges::any_of(graphs_, &YGraph::LetsSelect); }
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  friend YGraph;
  void RemoveGraph(YGraph& graph);

  // ---- Zooming

  bool CanZoom(YAxis axis) const;
  void OnZoom(const YOnNotifyParams&) { UpdateZoom(); }
  /// Takes over what the zoomers show.
  void UpdateZoom();
  void ZoomAt(YPoint point, bool in);
  void ZoomToLevel(int32_t level);
  /// The place of a point in the full ranges, from 0 to 1.
  YPointF GetPlaceAt(YPoint point) const;
  bool HandleZoomDrag(const YSystemEvent& event);
  void ZoomToRectangle();
  bool HandleZoomKey(const YSystemEvent& event);
  void DrawZoomRectangle(YDrawer& drawer) const;

  struct Margins {
    int32_t left, top, right, bottom;
  };
  Margins GetMargins() const;
  void UpdateGraphs();
  const YAxisRenderer* FindScale(const Side& side) const;

  class SidePainter;
  void DrawSide(YDrawer& drawer, const Side& side, const YRect& area);
  void DrawAxisLines(YDrawer& drawer) const;
  void DrawGraphs(YDrawer& drawer);
  YString GetPointerText(YPoint pointer) const;
  void DrawHint(YDrawer& drawer, YPoint pointer, const YString& text, YColor color) const;

  std::vector<YGraph*> graphs_;
  YRect plot_;
  std::vector<double> grid_[2];
  Span visible_[2];

  /// By their axes. The upright one counts from the top.
  YZoomer* zoomers_[2];
  enum class Drag { None, Rectangle, Pan } drag_ = Drag::None;
  YPointF dragStart_;
  YPointF dragEnd_;

  YString hint_;
  YColor hintColor_;
};
