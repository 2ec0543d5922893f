#pragma once

#include "plugin/editor/parameter_entry.h"

class YLayoutGrid;
struct YLayoutTop;

/// Builds the contents of the panel: areas, then groups and grids in the order of the descriptions.
class YPluginParameters::Builder {
 public:
  explicit Builder(YPluginParameters& panel);
  void Build();

 private:
  void MakeAreas();
  std::vector<int32_t> GetOrder() const;
  bool Belongs(const YParameterDescription& record) const;
  bool Joins(const YParameterDescription& record) const;
  int32_t GetColumns(const YParameterDescription& record, int32_t otherwise) const;

  void StartGrid(int32_t columns);
  void AddGroup(Entry& entry, int32_t position);
  void AddGroupIcon(const YBitmap& icon, YPanel& group);
  void AddGroupPresets(Entry& entry, YPanel& group);
  void AddGroupSwitch(Entry& entry, YPanel& group);
  void AddCaptionSwitch(Entry& entry);
  void AddControl(Entry& entry, int32_t position);
  void AddAdvancedWindow();

  YPluginParameters& panel_;
  YPlugin& effect_;
  const YParameterStyle style_;
  int32_t columns_ = 2;            // of grids that don't say how many
  YControl* container_ = nullptr;  // where the next control goes
  YLayoutGrid* grid_ = nullptr;
  YLayoutTop* row_ = nullptr;  // of groups beside each other
  YPanel* framed_ = nullptr;   // the last group with a caption for buttons
};
