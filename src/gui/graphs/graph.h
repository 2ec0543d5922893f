#pragma once

#include <vector>

#include "gui/draw/color.h"
#include "gui/draw/geometry.h"
#include "gui/draw/style_items.h"
#include "gui/window/axis.h"

class YAxisRenderer;
class YDrawer;
class YGraphEditor;
class YXMLItem;
struct YSystemEvent;

/// How the values of an axis lie on its pixels. Scales that aren't straight, such as that of
/// frequencies, are a matter of the values.
struct YAxisMapping {
  double value = 0;  // the one at `pixel`
  double pixel = 0;
  double scale = 1;  // pixels for each unit; below 0 where values grow upwards

  /// An axis without length or without values maps all to its start.
  static constexpr YAxisMapping Between(double firstValue, double lastValue, double firstPixel,
                                        double lastPixel) {
    const double scale = (lastPixel - firstPixel) / (lastValue - firstValue);
    return {firstValue, firstPixel, firstValue == lastValue ? 0 : scale};
  }
  constexpr double ToPixel(double aValue) const { return pixel + (aValue - value) * scale; }
  constexpr double ToValue(double aPixel) const {
    return scale == 0 ? value : value + (aPixel - pixel) / scale;
  }
  friend constexpr bool operator==(const YAxisMapping&, const YAxisMapping&) = default;
};

/// Something that a `YGraphEditor` shows on its axes and that may be changed with the mouse: bands,
/// curves, waveforms. A graph has no window and no size. It may end before its editors or after
/// them.
///
/// Everything is called on the thread of the user interface, under the lock of the editor's window.
class YGraph {
 public:
  YGraph() = default;
  YGraph(const YGraph&) = delete;
  YGraph& operator=(const YGraph&) = delete;
  virtual ~YGraph();

  /// Has its editors painted again.
  void Invalidate();

  struct Ranges {
    double minX = 0;
    double maxX = 1;
    double minY = 0;
    double maxY = 1;
  };
  virtual Ranges GetRanges() const { return {}; }
  /// A scale for the labels and the grid, in place of the editor's own.
  virtual const YAxisRenderer* GetScale(YAxis) { return nullptr; }
  /// The editor has changed its size, or which part of the ranges it shows.
  virtual void UpdateMapping(const YGraphEditor&) {}
  /// Draws in the editor's coordinates. It may give the editor a hint to show beside the pointer.
  virtual void Draw(YGraphEditor&, YDrawer&) {}
  /// What an event does to the graph. True keeps it from the graphs behind this one, and from the
  /// editor.
  virtual bool HandleEvent(YGraphEditor&, const YSystemEvent&) { return false; }
  /// Whether the user selects and deletes things in the graph.
  virtual bool LetsSelect() const { return false; }
  /// The pointer over a point of the editor. False leaves it to others.
  virtual bool GetPointerShape(const YGraphEditor&, YPoint, YStdCursor&) const { return false; }
  /// Adds what can be done with the graph to the help on its editor.
  virtual void GetHelpDescription(YXMLItem&) const {}
  /// Stores what the user would miss. Returns whether there was anything.
  virtual bool Store(YXMLItem&) const { return false; }
  virtual void Load(const YXMLItem&) {}

  /// The graph's own colour or that of the style, never quite transparent.
  YColor GetColor(YDrawer& drawer) const;

  YStdColor styleColor = YStdColor::Shape;
  YColor color = {0, 0, 0, 0};  // in place of the style's, unless it is transparent
  float opacity = 1;

  bool editable = true;
  bool visible = true;
  /// Drawn after those without this.
  bool drawnLast = false;
  /// Drawn by a control of its own above the editor, so that it can change often without the axes
  /// and the other graphs being painted again. Set before the graph is added.
  bool drawnAbove = false;
  class YOverlayPainter;
  YOverlayPainter* overlayPainter = nullptr;

 private:
  friend YGraphEditor;
  std::vector<YGraphEditor*> editors_;
};

/// A graph that keeps the mapping of both its axes.
class YGraphWithRanges : public YGraph {
 public:
  void UpdateMapping(const YGraphEditor& editor) override;

 protected:
  YAxisMapping x_;
  YAxisMapping y_;
};
