#pragma once

#include <array>
#include <vector>

#include "gui/window/panels.h"

/// Columns and rows of controls, with separators between them that the user drags. The sizes are
/// shares of the room there is, so they hold when the window grows.
///
///   auto& splitter = AddChild<YSplitter>("splitter");
///   splitter.SetGridSize(2, 1);
///   splitter.SetCellControl(0, 0, &splitter.AddChild<YTreeControl>("folders"));
class YSplitter : public YPanel {
 public:
  explicit YSplitter(YControl* parent, const YString& name = {}, bool withBackground = false);

  void SetGridSize(int32_t columns, int32_t rows);
  /// The column and the row take their shares from the control's layout ratios. Null empties the
  /// cell.
  void SetCellControl(int32_t column, int32_t row, YControl* control);

  void LoadProperties(const YXMLItem& element) override;
  YPoint GetContentSize() override;
  uint8_t GetStretchFlags() const override;
  void ApplyLayout() override;
  void PaintContent(YDrawer& drawer) override;
  void GetHelpDescription(YXMLItem& item) const override;
  bool HasOwnHelp() const override { return true; }
  bool HandleEvent(const YSystemEvent& event) override;
  YStdCursor GetPointerShape(YPoint point, YCursor*& cursor) const override;
  bool SaveState(YXMLItem& item) override;
  void RestoreState(const YXMLItem& item) override;

 private:
  /// A column or a row.
  struct Track {
    double size = 100;
    int32_t minimum = 1;
  };
  using Tracks = std::vector<Track>;

  static constexpr int32_t kNone = -1;
  /// Separators, by the track before them: one between columns, one between rows, or where both
  /// cross.
  using Separators = std::array<int32_t, 2>;

  int32_t GetCount(YAxis axis) const { return static_cast<int32_t>(tracks_[axis].size()); }
  int32_t GetThickness(YAxis axis) const;
  YControl* GetCell(int32_t column, int32_t row) const;
  void UpdateMinimums();
  void Distribute(YAxis axis);
  int32_t GetSeparatorStart(YAxis axis, int32_t index) const;
  Separators FindSeparators(YPoint point) const;
  void Drag(YAxis axis, int32_t place);
  template <class Use>
  void ForEachStoredSize(Use use);

  std::array<Tracks, 2> tracks_;  // by the axis along which they follow each other
  std::vector<YControl*> cells_;  // row by row
  Separators dragged_ = {kNone, kNone};
  YPoint grab_;  // from the start of the separators to the pointer
};
