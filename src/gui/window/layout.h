#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "core/object.h"
#include "gui/draw/geometry.h"
#include "gui/window/axis.h"

class YControl;
class YXMLItem;

/// What the layouts of a control need, added up from the outermost to the innermost.
struct YLayoutExtents {
  YPoint used;         // by strips along the edges, gaps included
  YPoint inner;        // what must remain within the strips
  YPoint spareBefore;  // the part of the gap behind the innermost strip that nothing needs: behind
  YPoint spareAfter;   // left and top strips, and before right and bottom ones
};

/// Places some of the children of a control. The control hands its client area to its first layout,
/// which places its controls and leaves the rest to the next one; what the last one leaves is for
/// the client control.
///
/// The control owns its layouts: `control.AddLayout<YLayoutBottom>()`. A layout doesn't own the
/// controls that it places; they are children of its owner. Layouts keep nothing between two
/// passes, and belong to the thread of the user interface.
class YLayout : public YObject {
 public:
  YLayout() = default;
  YLayout(const YLayout&) = delete;
  YLayout& operator=(const YLayout&) = delete;
  /// The controls stay.
  ~YLayout() override;

  virtual void LoadProperties(const YXMLItem& element);
  /// Reads what the element of a control says to the layout that it was added to.
  virtual void LoadControlProperties(YControl& control, const YXMLItem& element);

  /// Places the control after the others. One that another layout holds leaves that one first.
  virtual void AddControl(YControl& control);
  virtual void DetachControl(YControl& control);
  const std::vector<YControl*>& GetControls() const { return controls_; }

  /// Places the controls and returns what is left of the area.
  virtual YRect Arrange(const YControl& owner, YRect area) = 0;

  /// Adds what the layout needs, by the smallest sizes of its controls or by those that they have.
  enum Sizes { Minimal, Current };
  virtual void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) = 0;
  /// Whether more width (1) and more height (2) would be used.
  virtual uint8_t GetStretchFlags() const { return 0; }

  /// Added to the distance between controls that the style wants.
  int32_t space = 0;
  /// Given to every control that is added later, unless negative.
  YPoint defaultBorder = {-1, -1};

 protected:
  void AttachControl(YControl& control);
  /// The distance between neighbours and behind strips.
  int32_t GetGap(const YControl& owner) const;

  std::vector<YControl*> controls_;
};

/// Puts a control into a cell: it fills an axis on which it has weight or adapts to the other one;
/// else it keeps its size and stands where its placement says.
void PlaceInCell(YControl& control, const YRect& cell);

/// The extent along `axis` that goes with one along the other axis, of a control that adapts.
int32_t GetPlasticExtent(YControl& control, YAxis axis, int32_t otherExtent);

/// Stacks controls in a column or a row. Those with weight share the free space.
class YLayoutStack : public YLayout {
 public:
  void LoadControlProperties(YControl& control, const YXMLItem& element) override;
  void AddControl(YControl& control) override;

 protected:
  /// `axis` is the one along which the controls stand.
  explicit YLayoutStack(YAxis axis) : axis_(axis) {}

  /// What the visible controls need along the stack, without those that share the free space.
  struct Totals {
    int32_t fixed = 0;
    int32_t adapting = 0;  // controls with weight that adapt: how long they would like to be
    int64_t weight = 0;
  };
  bool HasVisibleControls() const;
  int32_t GetThickness(Sizes sizes) const;
  Totals Measure(int32_t thickness, int32_t gap, Sizes sizes) const;
  int32_t GetMinimalLength(const Totals& totals, int32_t gap, Sizes sizes) const;
  void Place(const YRect& rect, int32_t gap) const;

  const YAxis axis_;
};

/// Stacks controls along one edge of the area.
class YLayoutSide : public YLayoutStack {
 public:
  enum Side { Left, Top, Right, Bottom };

  explicit YLayoutSide(Side side)
      : YLayoutStack(side == Left || side == Right ? YVertical : YHorizontal), side_(side) {}

  YRect Arrange(const YControl& owner, YRect area) override;
  void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) override;
  uint8_t GetStretchFlags() const override;

 private:
  bool IsBefore() const { return side_ == Left || side_ == Top; }
  void AdaptSingleControl(int32_t length) const;

  const Side side_;
};

struct YLayoutLeft : YLayoutSide {
  YLayoutLeft() : YLayoutSide(Left) {}
};
struct YLayoutTop : YLayoutSide {
  YLayoutTop() : YLayoutSide(Top) {}
};
struct YLayoutRight : YLayoutSide {
  YLayoutRight() : YLayoutSide(Right) {}
};
struct YLayoutBottom : YLayoutSide {
  YLayoutBottom() : YLayoutSide(Bottom) {}
};

/// Stacks controls in the whole area and leaves nothing.
class YLayoutClient : public YLayoutStack {
 public:
  explicit YLayoutClient(YAxis axis) : YLayoutStack(axis) {}

  YRect Arrange(const YControl& owner, YRect area) override;
  void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) override;
  uint8_t GetStretchFlags() const override;
};

struct YLayoutVertical : YLayoutClient {
  YLayoutVertical() : YLayoutClient(YVertical) {}
};
struct YLayoutHorizontal : YLayoutClient {
  YLayoutHorizontal() : YLayoutClient(YHorizontal) {}
};

/// A table that fills in reading order and takes the top of the area. Forms are made of it.
class YLayoutGrid : public YLayout {
 public:
  static constexpr int32_t kMaxColumns = 32;

  explicit YLayoutGrid(int32_t columns = 1, int32_t rows = 0);

  void LoadProperties(const YXMLItem& element) override;
  /// A control over several columns keeps the cells that it covers free. For one over several rows
  /// whoever fills the grid does that.
  void LoadControlProperties(YControl& control, const YXMLItem& element) override;

  /// Takes the place of what stands in the next cell.
  void AddControl(YControl& control) override;
  /// A row that holds nothing any more goes, too.
  void DetachControl(YControl& control) override;
  void NewRow();
  void SkipCells(int32_t count);
  void SetRowCount(int32_t count);
  void SetColumnCount(int32_t count);

  YRect Arrange(const YControl& owner, YRect area) override;
  void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) override;
  uint8_t GetStretchFlags() const override;

  /// Whether rows with weight share the free height; else the grid is only as high as it must be.
  bool verticalFill = false;
  /// Of columns this far apart, such as those of labels, none takes free space unless all do.
  int32_t columnSpanCount = 0;

 private:
  struct Row {
    std::array<YControl*, kMaxColumns> cells{};
    int32_t height = 0;
    int32_t weight = 0;
    bool plasticOnly = false;
  };
  class Pass;

  std::vector<Row> rows_;
  int32_t columns_;
  int32_t cursorRow_ = 0;
  int32_t cursorColumn_ = 0;
};

/// Frames the area with a group of controls along each edge and a control in each corner: scroll
/// bars, zoomers.
class YLayoutCorner : public YLayout {
 public:
  /// Does nothing: a control comes in through its "target", or through one of these.
  void AddControl(YControl&) override {}
  void LoadControlProperties(YControl& control, const YXMLItem& element) override;
  /// Top left, top right, bottom left, bottom right. Takes the place of what stands there.
  void SetCorner(int32_t corner, YControl& control);
  void DetachControl(YControl& control) override;

  YRect Arrange(const YControl& owner, YRect area) override;
  void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) override;
  uint8_t GetStretchFlags() const override;

  YLayoutVertical leftGroup;
  YLayoutHorizontal topGroup;
  YLayoutVertical rightGroup;
  YLayoutHorizontal bottomGroup;

 private:
  struct Edges;
  Edges ComputeEdges(const YControl& owner);

  std::array<YControl*, 4> corners_{};
};

/// Shows the first visible one of several controls, in room for the largest of them.
class YLayoutSwitch : public YLayout {
 public:
  YRect Arrange(const YControl& owner, YRect area) override;
  void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) override;
  uint8_t GetStretchFlags() const override;
};

/// Keeps a margin free. It takes no controls.
class YLayoutOccupyBorder : public YLayout {
 public:
  YLayoutOccupyBorder() = default;
  YLayoutOccupyBorder(int32_t left, int32_t top, int32_t right, int32_t bottom)
      : before_{left, top}, after_{right, bottom} {}

  void LoadProperties(const YXMLItem& element) override;
  void AddControl(YControl& control) override;

  YRect Arrange(const YControl& owner, YRect area) override;
  void ComputeExtents(const YControl& owner, YLayoutExtents& extents, Sizes sizes) override;

 private:
  YPoint before_;
  YPoint after_;
};
