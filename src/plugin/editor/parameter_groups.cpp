/*
 * Turns the effect's parameter descriptions into controls inside the panel. Build first makes the
 * areas, then walks the descriptions in the order of the chosen style and appends each one to the
 * current container and grid. A group opens a new container and grid, which the parameters after
 * it fill until the next group. container_, grid_, row_ and framed_ carry that position from one
 * step to the next, so the steps depend on their order. The entries stay with the panel and
 * receive what the controls report. The main panel finally builds the advanced window through the
 * same path.
 */
#include "plugin/editor/parameter_groups.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/scroller.h"
#include "gui/window/content_controls.h"
#include "gui/window/layout.h"
#include "plugin/parameters/parameter_description.h"
#include "text/translation.h"

namespace {

constexpr int32_t kGroupWidth = 195;
constexpr int32_t kListWidth = 126;
constexpr int32_t kAdvancedWidth = 360;

/// Each parameter takes a cell for its label and one for its control.
constexpr int32_t kCells = 2;

YContainer& AddArea(YControl& owner, const char* name) {
  auto& area = owner.AddChild<YContainer>(YString::FromLiteral(name));
  area.minWidth = area.minHeight = 0;
  return area;
}

/// Tells what scrolls it that it needs another height.
class Group final : public YPanel {
 public:
  Group(YControl* area, const YString& name, bool framed, YScroller* scroller)
      : YPanel(area, name, framed), scroller_(scroller) {}
  bool HandleEvent(const YSystemEvent& event) override {
    // Without a scroller there is nothing to tell, and YPanel alone handles the collapse. It gets
    // the event in either case.
    if (event.kind == YSystemEvent::CollapsedChanged && scroller_) scroller_->Actualise();
    return YPanel::HandleEvent(event);
  }

 private:
  YScroller* const scroller_;
};

}  // namespace

// The panel's effect has to be set already, as ReplaceControls does before it makes a Builder.
// Without an editor mode the style is Sliders. The number of the style also serves as the index
// into moves, columns and the flags in Joins, whose elements have to keep the order sliders,
// knobs, buttons.
YPluginParameters::Builder::Builder(YPluginParameters& panel)
    : panel_(panel),
      effect_(*panel.effect_),
      style_(effect_.info.sharedState->editorMode
                 ? static_cast<YParameterStyle>(*effect_.info.sharedState->editorMode)
                 : YParameterStyle::Sliders) {}

/// Where the generic controls go, and where the effect may add its own.
void YPluginParameters::Builder::MakeAreas() {
  const uint16_t flags = effect_.info.flags;
  YControl& all = *panel_.content_;
  YPluginEditorRecord& areas = panel_.areas_;
  areas = {&all, nullptr, &panel_};
  panel_.standardArea_ = &all;
  if (panel_.noUserArea) {
    panel_.standardArea_ = &AddArea(all, "standard");
    all.AddLayout<YLayoutLeft>().AddControl(*panel_.standardArea_);
    return;
  }
  if (!(flags & kPluginSplitLayout)) return;

  const bool fixedSide = flags & kPluginUserAreaVariant;
  YControl* left = &all;
  // With two columns, standard and user share the container left, and the side area is the
  // container right. Without them all three are children of content_ itself, which left == &all
  // tells the code below.
  if (flags & kPluginTwoColumns) {
    left = &AddArea(all, "left");
    auto& right = AddArea(all, "right");
    areas.sideArea = &right;
    left->ratioFromMinimum = right.ratioFromMinimum = !fixedSide;
    if (fixedSide) right.layoutRatioX = 0;
    auto& columns = all.AddLayout<YLayoutHorizontal>();
    columns.AddControl(*left);
    columns.AddControl(right);
  }
  auto& standard = AddArea(*left, "standard");
  auto& user = AddArea(*left, "user");
  standard.layoutRatioY = 0;
  panel_.standardArea_ = &standard;
  areas.userArea = &user;
  if (left == &all) {
    auto& right = AddArea(all, "right");
    areas.sideArea = &right;
    if (fixedSide) {
      all.AddLayout<YLayoutRight>().AddControl(right);
    } else {
      all.SetClientControl(&right);
    }
  }
  const auto stack = [&](YLayout& column) {
    column.AddControl(standard);
    column.AddControl(user);
  };
  if (left == &all && !fixedSide) {
    stack(left->AddLayout<YLayoutLeft>());
  } else {
    stack(left->AddLayout<YLayoutVertical>());
  }
}

/// The indices of the parameters as the style shows them: a description may move.
std::vector<int32_t> YPluginParameters::Builder::GetOrder() const {
  const auto parameters = effect_.info.parameters;
  const auto count = static_cast<int32_t>(parameters.size());
  std::vector<int32_t> order(parameters.size());
  for (int32_t i = 0; i < count; ++i) order[i] = i;
  std::vector<bool> moved(parameters.size());
  // After a move to the right, from stays, since the next index has slid into its place. After a
  // move to the left it advances past the one that slid in, which was looked at before. moved
  // keeps an index from being shifted again when the walk meets it at its new place. With 0 1 2 3
  // and an offset of 2 for index 1, to is 3 and the order becomes 0 2 3 1, with 2 looked at next.
  for (int32_t from = 0; from < count;) {
    const int32_t index = order[from];
    const int32_t offset = parameters[index].moves[static_cast<size_t>(style_)];
    if (moved[index] || offset == 0) {
      ++from;
      continue;
    }
    moved[index] = true;
    const int32_t to = std::clamp(from + offset, 0, count - 1);
    order.erase(order.begin() + from);
    order.insert(order.begin() + to, index);
    if (offset < 0) ++from;
  }
  return order;
}

// A parameter with neither flag, or with both, appears in the main panel and in the advanced
// window; with one flag it appears in that place alone. Hidden wins over both.
bool YPluginParameters::Builder::Belongs(const YParameterDescription& record) const {
  if (record.Has(kParameterHidden)) return false;
  const bool main = record.Has(kParameterInMainPanel), advanced = record.Has(kParameterAdvanced);
  return panel_.isAdvanced_ ? !main || advanced : main || !advanced;
}

bool YPluginParameters::Builder::Joins(const YParameterDescription& record) const {
  constexpr uint32_t kFlags[] = {kParameterJoinsInSliders, kParameterJoinsInKnobs,
                                 kParameterJoinsInButtons};
  return record.Has(kFlags[static_cast<size_t>(style_)]);
}

// Descriptions count columns in parameters, the grid counts cells, two for each: 3 columns make 6.
// otherwise is in cells already, and Build passes 0 to learn that a record asks for no grid of its
// own.
int32_t YPluginParameters::Builder::GetColumns(const YParameterDescription& record,
                                               int32_t otherwise) const {
  const int32_t columns = record.columns[static_cast<size_t>(style_)];
  return columns > 0 ? columns * kCells : otherwise;
}

void YPluginParameters::Builder::StartGrid(int32_t columns) {
  grid_ = &container_->AddLayout<YLayoutGrid>(columns);
}

void YPluginParameters::Builder::Build() {
  MakeAreas();
  const auto parameters = effect_.info.parameters;
  // One slot for each parameter, so that a parameter's index finds its entry; the slots of those
  // skipped below stay null.
  panel_.entries_.resize(parameters.size());
  if (parameters.empty()) return;
  const std::vector<int32_t> order = GetOrder();
  YControl& area = *panel_.standardArea_;
  container_ = &area;

  // A first group that joins needs something before it.
  const auto first = std::find_if(order.begin(), order.end(), [&](int32_t index) {
    return Belongs(parameters[index]) && parameters[index].kind == YParameterKind::Group;
  });
  // Groups join by sharing a row with what precedes them. The loose controls before the first
  // group get a container of their own here, so that row_ exists and container_ isn't the area
  // itself when AddGroup looks.
  if (first != order.end() && Joins(parameters[*first])) {
    container_ = &AddArea(area, "MainContainer");
    row_ = &area.AddLayout<YLayoutTop>();
    row_->AddControl(*container_);
  }
  // These columns serve for each later group that names none.
  columns_ = GetColumns(parameters[order.front()], kCells);
  StartGrid(columns_);

  for (int32_t position = 0; position < static_cast<int32_t>(order.size()); ++position) {
    const int32_t index = order[position];
    YParameterDescription& record = parameters[index];
    if (!Belongs(record) || record.kind == YParameterKind::None) continue;
    panel_.entries_[index] = std::make_unique<Entry>(panel_, record, index);
    Entry& entry = *panel_.entries_[index];
    if (record.kind == YParameterKind::Group) {
      AddGroup(entry, position);
      continue;
    }
    if (position > 0) {
      if (const int32_t columns = GetColumns(record, 0)) StartGrid(columns);
    }
    // framed_ outlasts its group: after an unframed group, such a switch still goes to the caption
    // of the last framed one. Before the first framed group it becomes an ordinary control.
    if (record.kind == YParameterKind::Switch && record.toggle.captionButton && framed_) {
      AddCaptionSwitch(entry);
    } else {
      AddControl(entry, position);
    }
  }

  const bool hasAdvanced = std::any_of(parameters.begin(), parameters.end(), [](const auto& each) {
    return each.Has(kParameterAdvanced);
  });
  // isAdvanced_ ends the recursion, as the advanced window runs this same Build.
  if (hasAdvanced && !panel_.isAdvanced_) AddAdvancedWindow();
}

// ---- Groups

void YPluginParameters::Builder::AddGroup(Entry& entry, int32_t position) {
  YParameterDescription& record = entry.record;
  YControl& area = *panel_.standardArea_;
  const bool joins = Joins(record);
  if (!row_ || !joins) row_ = &area.AddLayout<YLayoutTop>();

  const bool framed = record.Has(kParameterFramed);
  // content_'s parent is the scroller if ReplaceControls made one. For another kind of parent the
  // cast gives null.
  auto& group = area.AddChild<Group>("Group" + YString::FromInteger(position), framed,
                                     dynamic_cast<YScroller*>(panel_.content_->parent));
  if (framed) framed_ = &group;
  if (joins && container_ != &area) {
    // Groups beside each other collapse together, by the button of the last one.
    container_->collapsable = false;
    // The links form a ring. With A and B, each points to the other; when C joins, C takes over
    // B's link to A and B points to C, so that A, B and C lead round to A again.
    group.collapseLink = container_->collapseLink ? container_->collapseLink : container_;
    container_->collapseLink = &group;
  }
  group.minClientWidth = kGroupWidth;
  group.SetCaption(record.name, YCaptionType::Normal);
  // Captions have no room for a help button each; the one of the window serves all.
  group.SetShowHelp(ButtonClose | ButtonMaximize | ButtonMinimize);
  group.collapsable = panel_.collapsableGroups || record.Has(kParameterCollapsable);
  row_->AddControl(group);
  if (!framed && joins) group.AddLayout<YLayoutOccupyBorder>(8, 0, 0, 0);

  if (record.group.icon) AddGroupIcon(*record.group.icon, group);

  container_ = &group;
  // A group's own count holds for its grid alone; columns_ stays as it is for the next group.
  StartGrid(GetColumns(record, columns_));
  if (record.group.presets) AddGroupPresets(entry, group);
  if (record.group.on) AddGroupSwitch(entry, group);
  if (record.help.IsEmpty()) {
    group.helpFromSubControls = true;
  } else {
    group.SetHelp(record.help);
  }
  group.SetEnabled(record.Has(kParameterEnabled));
  entry.control = &group;
}

void YPluginParameters::Builder::AddGroupIcon(const YBitmap& icon, YPanel& group) {
  auto& shown = group.AddChild<YStatic>("icon", YContentDataRef::FromImage(&icon));
  shown.layoutRatioX = 0;
  group.AddLayout<YLayoutRight>().AddControl(shown);
}

void YPluginParameters::Builder::AddGroupPresets(Entry& entry, YPanel& group) {
  entry.presetButtons = std::make_unique<YPresetButtons>(
      *entry.record.group.presets, group, YPresetButtons::OnlyPresets | YPresetButtons::WithRandom);
}

// Build comes here only for groups whose record has a value in group.on, and Update relies on
// that: it reads the value of each group that has a captionButton.
void YPluginParameters::Builder::AddGroupSwitch(Entry& entry, YPanel& group) {
  entry.captionButton = &group.AddOwnedObject(std::make_unique<YCaptionButton>(
      YString("enable"), YContentDataRef::FromStdIcon(YStdIcon::Enable)));
  entry.captionButton->switchable = true;
  entry.captionButton->OnClick.AddHandler<&Entry::OnCaptionButton>(entry);
}

// ---- Controls

void YPluginParameters::Builder::AddCaptionSwitch(Entry& entry) {
  // control stays null, so FindControl gives null for such a switch, and Update reaches it by
  // captionButton alone.
  entry.captionButton = &framed_->AddOwnedObject(std::make_unique<YCaptionButton>(
      entry.record.id, YContentDataRef::FromText(entry.record.name)));
  entry.captionButton->switchable = true;
  entry.captionButton->help = entry.record.help;
  entry.captionButton->OnClick.AddHandler<&Entry::OnCaptionButton>(entry);
}

void YPluginParameters::Builder::AddControl(Entry& entry, int32_t position) {
  YParameterDescription& record = entry.record;
  if (record.kind == YParameterKind::Button) {
    entry.control = &container_->AddChild<YButton>(
        "Button" + YString::FromInteger(position), YContentDataRef::FromText(record.name),
        YHandlerEntry<YOnClickParams>::To<&Entry::OnButton>(entry));
    if (!record.help.IsEmpty()) entry.control->SetHelp(record.help);
  } else {
    entry.control = YCreateParameterControl(*container_, record, style_);
  }
  if (!entry.control) return;

  if (YShowsParameterName(record, style_)) {
    // A control that shows the name itself covers the label's cell too. The grid has to skip that
    // second cell, or the next parameter would land in it.
    grid_->AddControl(*entry.control);
    entry.control->layoutSpanX = kCells;
    grid_->SkipCells(kCells - 1);
  } else {
    const uint8_t place = style_ == YParameterStyle::Sliders ? YTextLeft : YTextCenter;
    auto& label = container_->AddChild<YStatic>(
        record.id + "Label", YContentDataRef::FromText(record.name, YTextCaption | place));
    label.tabStop = false;
    label.layoutRatioX = 0;
    if (record.Has(kParameterHighlighted)) label.SetFont(YStdFont::Bold);
    entry.control->linkedControl = &label;
    grid_->AddControl(label);
    grid_->AddControl(*entry.control);
    const bool isList = record.kind == YParameterKind::Enumeration ||
                        (record.kind == YParameterKind::Integer && record.integer.switcher);
    if (isList && style_ != YParameterStyle::Sliders) {
      // Beside small controls, a field across the whole panel would be the loudest of all.
      entry.control->layoutRatioX = 0;
      entry.control->minClientWidth = kListWidth;
    }
  }
  entry.control->OnNotify.AddHandler<&Entry::OnControlChange>(entry);
  entry.control->SetEnabled(record.Has(kParameterEnabled));
}

// ---- Advanced settings

void YPluginParameters::Builder::AddAdvancedWindow() {
  auto& window = panel_.advanced_;
  window = std::make_unique<YPluginParameters>(nullptr, panel_.identifier + "Advanced", true, true);
  // main_ is set before the window has controls that could report, since ReportChange goes through
  // it to the main panel. InitializeWindow comes before CreateControls, which asks rootWindow
  // whether it is shown.
  window->main_ = &panel_;
  window->controlType = YControlType::Window;
  window->InitializeWindow(panel_.rootWindow, Translate("Advanced settings"), {1, 1});
  window->CreateControls(&effect_, true);
  // Nothing scrolls where the screen has the room.
  YControl& content = *window->content_;
  content.ComputeMinimumSize();
  // On a work area 1080 high, room is 810: contents of 500 get a height of 500, contents of 1000
  // one of 810.
  const int32_t room = YControl::GetWorkArea(nullptr).Height() * 3 / 4;
  window->SetSize({std::max(content.minWidth, kAdvancedWidth), std::min(content.minHeight, room)});

  auto& button = panel_.standardArea_->AddChild<YButton>(
      "AdvancedButton", YContentDataRef::FromText(Translate("Advanced settings")),
      YHandlerEntry<YOnClickParams>::To<&YPluginParameters::OnAdvancedButton>(panel_));
  panel_.standardArea_->AddLayout<YLayoutTop>().AddControl(button);
}
