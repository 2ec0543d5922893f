/*
 * Two kinds of MIDI assignment, from controllers and from notes, are edited by panels with a
 * common base: a list of assignments beside the fields for the selected row. A new selection, a
 * learned message or a newly chosen parameter ends in Actualise, which points the value controls
 * at the variables of the current row. From then on those controls edit the assignment itself, and
 * the handlers report the edit to the host through the adapter of the value. What differs between
 * the kinds goes through the virtual functions GetNumber and ShowValues.
 */
#include "plugin/editor/midi/assignment_panels.h"

#include <algorithm>

#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/string_list_with_tree.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/window/layout.h"
#include "values/list_value.h"
#include "values/unit_values.h"

namespace {

constexpr int32_t kListWidth = 150;
constexpr int32_t kLongestMode = 115;

/// A place in the range of the parameter that the selected assignment drives, in the units of that
/// parameter.
class YParameterPlace final : public YValueNumber<double> {
 public:
  // AddPlace calls this while the panel is still being constructed, so the constructor may store
  // the reference to the panel but must not ask it for anything.
  YParameterPlace(YAudioPlugin& plugin, const YAssignmentPanel& panel)
      : YValueNumber(0.0, 0, 1), plugin_(plugin), panel_(panel) {}

 protected:
  // The parameter is looked up on each call, because the same control serves every row of the
  // list. The number is a position from 0 to 1, so 0.5 reads as whatever the driven parameter
  // shows at its middle.
  YString Format(double number) const override {
    return plugin_.parameters.GetParameterValueNameFrom01(panel_.GetDrivenParameter(), number);
  }
  // The text is parsed in the units of the driven parameter, the reverse of Format. It reports
  // success for every text, so what an unreadable one becomes is decided by
  // ParseParameterValueName.
  bool Read(const YString& text, double& number) const override {
    number = plugin_.parameters.ParseParameterValueName(panel_.GetDrivenParameter(), text);
    return true;
  }

 private:
  YAudioPlugin& plugin_;
  const YAssignmentPanel& panel_;
};

/// All parameters of the plug-in, in their groups.
std::unique_ptr<YStringListBoxWithTreeWindow> MakeSelector(YAudioPlugin& plugin, int32_t selected) {
  // The third text, "Global", is handed to the window apart from the items, whose own groups come
  // from their paths.
  auto selector = std::make_unique<YStringListBoxWithTreeWindow>(
      YString("ParameterSelector"), Translate("Select parameter"), Translate("Global"));
  const int32_t count = plugin.parameters.GetParameterCount();
  for (int32_t i = 0; i < count; ++i) {
    YStringList path;
    // The parts of an ID become the levels of the tree: "Filter - Cutoff" gives the item "Cutoff"
    // in the group "Filter". An ID without the separator gives a path of one part.
    plugin.parameters.GetParameterID(i).SplitByText(" - ", path);
    // The index travels with the item, so OnParameterChosen gets the parameter's number back
    // without searching for its name.
    selector->AddItem(path, i);
  }
  // An index outside the parameters, such as a negative one, opens the window with nothing
  // preselected.
  if (selected >= 0 && selected < count) selector->SetSelectedItem(selected);
  return selector;
}

}  // namespace

// ---- Panels that can be switched off

YSwitchedPanel::YSwitchedPanel(YControl* parentControl, const YString& name, const YString& title,
                               const YString& panelHelp, YShared<bool>& on)
    : YPanel(parentControl, name, true), on_(on) {
  SetCaption(title, YCaptionType::Normal);
  SetShowHelp(0);  // the help button of the window serves all
  SetHelp(panelHelp);
  // The button works on the same shared flag as the panel, so OnEnable needs no argument: it only
  // has to bring the panel in line with the flag.
  AddOwnedObject(std::make_unique<YCaptionButton>(
                     YString("Enable"), YContentDataRef::FromText(Translate("Enable")), on))
      .OnClick.AddHandler<&YSwitchedPanel::OnEnable>(*this);
  // Set here directly, so that the first Actualise finds nothing to change unless the flag has
  // moved in the meantime.
  childrenTakeInput = on;
}

void YSwitchedPanel::Actualise() {
  YPanel::Actualise();
  // The flag can also change without a click, for example when a preset is loaded, so it is
  // compared on every call. Returning early spares a Refresh when nothing has changed.
  if (childrenTakeInput == on_) return;
  childrenTakeInput = on_;
  Refresh();
}

// ---- Assignments

YAssignmentPanel::~YAssignmentPanel() = default;

// Besides the button, this places the list, which must therefore exist already. The list takes the
// left side first, and the button and the panels added later are stacked from the top in what
// remains.
YButton& YAssignmentPanel::AddParameterButton() {
  list_.minClientWidth = kListWidth;
  AddLayout<YLayoutLeft>().AddControl(list_);
  // The text stays empty until Actualise fills in the name of the driven parameter.
  auto& button = AddChild<YButton>("Parameter", YContentDataRef::FromText({}));
  button.SetHelp(
      Translate("<name>Parameter button</name> lets you choose the parameter being controlled. The "
                "set contains all automatable parameters."));
  AddLayout<YLayoutTop>().AddControl(button);
  return button;
}

YPanel& YAssignmentPanel::AddPanel(const YString& name, const YString& title) {
  auto& panel = AddChild<YPanel>(name, true);
  panel.SetCaption(title, YCaptionType::Normal);
  panel.SetShowHelp(0);
  // With its own help button hidden, the panel takes its help from the controls inside it.
  panel.helpFromSubControls = true;
  AddLayout<YLayoutTop>().AddControl(panel);
  return panel;
}

YMovingValue<double> YAssignmentPanel::AddPlace(const YString& name, const YString& label,
                                                const YString& placeHelp) {
  // The first place creates the grid and the second joins it. YAddMovingValue puts controls into
  // the last layout of the panel, so the fields that derived panels add later land in this grid
  // too.
  if (values_.layouts.empty()) values_.AddLayout<YLayoutGrid>(4);
  return YAddMovingValue<YTracker>(values_, name, label, placeHelp,
                                   std::make_unique<YParameterPlace>(plugin_, *this));
}

void YAssignmentPanel::Connect() {
  list_.OnSelectionChange.AddHandler<&YAssignmentPanel::OnSelection>(*this);
  list_.OnItemCheck.AddHandler<&YAssignmentPanel::OnItemCheck>(*this);
  // Both places share one handler, which tells them apart by the sender.
  for (YControl* const place : {&value_.control, &maxValue_.control}) {
    place->OnNotify.AddHandler<&YAssignmentPanel::OnPlaceChange>(*this);
  }
  parameter_.OnClick.AddHandler<&YAssignmentPanel::OnParameterButton>(*this);
  source_.learn.OnClick.AddHandler<&YAssignmentPanel::OnLearn>(*this);
  // The sentence is appended to the help that YMIDISource has set, so it appears here but not at
  // the "Learn" button of the preset switch.
  source_.learn.help += " " + Translate("A row of the list works only when it is ticked.");
}

YMIDIAssignment& YAssignmentPanel::GetAssignment(int32_t row) const {
  // The cast is unchecked. It holds because YControllerListBox fills itself with items of this
  // type alone.
  return static_cast<YControllerListBoxItem&>(list_.GetItemAt(row)).GetAssignment();
}

void YAssignmentPanel::Select(int32_t row, bool learn) {
  list_.SelectIndex(row);
  // The flag is set before Actualise, which copies it to the "Learn" button. Passing false also
  // stops a row that was learning, while the flags of other rows stay as they are. The row must
  // exist in the list, since neither it nor the bit is checked here.
  learning_[static_cast<size_t>(row)] = learn;
  Actualise();
}

void YAssignmentPanel::Actualise() {
  // The base class goes first, to bring the enabled state of the child controls up to date.
  YSwitchedPanel::Actualise();
  YMIDIAssignment& selected = GetSelected();
  list_.Actualise();
  parameter_.SetContent(
      YContentDataRef::FromText(list_.GetItemAt(list_.GetCurrentIndex()).GetText()));
  // There is one "Learn" button but a flag for each row, so the button has to be set again
  // whenever the selection moves.
  source_.learn.SetSwitched(learning_[static_cast<size_t>(list_.GetCurrentIndex())]);
  source_.Show(selected.channel, GetNumber(selected));
  // Show stores the address of the variable, so these fields edit this row until the next call
  // binds them to another one.
  value_.Show(selected.value.number.value);
  maxValue_.Show(selected.maxValue.number.value);
  ShowValues(selected);
}

// ---- What the host lists among the parameters

void YAssignmentPanel::OnItemCheck(const YOnItemParams<YListBoxItem*>& event) {
  // The item's SetCheckState is what writes the switch into the assignment. This handler only
  // reports it to the host.
  static_cast<YControllerListBoxItem*>(event.item)->GetAssignment().enabled.adapter->SendEdit();
}

void YAssignmentPanel::OnPlaceChange(const YOnNotifyParams& event) {
  // The sender is compared by address. Anything other than the maximum counts as the beginning of
  // the range, which is enough while Connect attaches just these two controls.
  const bool isMaximum = event.sender == &maxValue_.control;
  (isMaximum ? GetSelected().maxValue : GetSelected().value).adapter->SendEdit();
}

// ---- Learning

void YAssignmentPanel::OnLearn(const YOnItemParams<YCaptionButton*>& event) {
  // Just the current row changes. Rows that were set to learn earlier go on learning after another
  // one is selected.
  learning_[static_cast<size_t>(list_.GetCurrentIndex())] = event.item->IsSwitched();
}

void YAssignmentPanel::Learn(const Plugin::Received& received) {
  // Messages may arrive in quick succession while nothing is learning, and this spares them the
  // loop and the redrawing.
  if (learning_.none()) return;
  for (int32_t row = 0; row < list_.GetItemCount(); ++row) {
    // Several rows can learn together: with rows 0 and 3 switched on, one message gives both the
    // same channel and number. The flags are not cleared, so a later message replaces the earlier
    // one until "Learn" is switched off.
    if (!learning_[static_cast<size_t>(row)]) continue;
    YMIDIAssignment& assignment = GetAssignment(row);
    assignment.channel = received.channel;
    // GetNumber returns a reference, so this assignment writes the controller or the note,
    // depending on the kind of panel.
    GetNumber(assignment) = received.number;
  }
  Actualise();
}

// ---- The driven parameter

void YAssignmentPanel::OnParameterButton(const YOnClickParams&) {
  // The window is modeless and outlives this call, so a member owns it. Opening it again replaces
  // the previous one and starts at the parameter that is driven now.
  selector_ = MakeSelector(plugin_, GetDrivenParameter());
  selector_->OnNotify2.AddHandler<&YAssignmentPanel::OnParameterChosen>(*this);
  selector_->ShowModeless(this);
}

void YAssignmentPanel::OnParameterChosen(const YOnNotifyParams&) {
  // The choice counts only when the window was closed with OK. Any other notification leaves the
  // assignment untouched.
  if (!selector_->HasEndedWith(YModalValue::Ok)) return;
  const auto parameter = selector_->GetSelectedValue();
  // OK without a selected parameter changes nothing either.
  if (!parameter) return;
  {
    // Index and name have to change together, because the list item reads both under this lock to
    // build its text. The row is looked up now, so the choice goes to the row selected at this
    // moment, even if the window was opened for another.
    const YLocker locker(plugin_.settingsLock);
    YMIDIAssignment& selected = GetSelected();
    selected.parameter = static_cast<int32_t>(*parameter);
    // The name is stored beside the index, and the list shows the stored name whenever there is
    // one.
    selected.parameterName = plugin_.parameters.GetParameterID(selected.parameter);
  }
  Actualise();
}

// ---- Controllers

YControllerPanel::YControllerPanel(YControl* parentControl, Plugin& plugin)
    : YAssignmentPanel(
          parentControl,
          {.name = "Controllers",
           .title = Translate("Controllers"),
           .help = Translate("<name>Controllers panel</name> contains settings of MIDI "
                             "controllers."),
           .valueName = "Value",
           .valueLabel = Translate("Value"),
           .valueHelp = Translate("<name>Value</name> defines center value (or minimum in case "
                                  "<reference>interval mode</reference> is used)."),
           .maximumHelp = Translate("<name>Max value</name> defines maximum value in case "
                                    "<reference>interval mode</reference> is used.")},
          YMIDISource::Controller, plugin, plugin.midi.controllers, plugin.midi.controllersEnabled),
      depth_(YAddMovingValue<YTracker>(
          GetValuePanel(), "Depth", Translate("Depth"),
          Translate("<name>Depth</name> defines the value range, size of the interval from which "
                    "the values are used."),
          std::make_unique<YValuePercents>())),
      rangeMode_(YAddMovingValue<YSwitcher>(
          GetValuePanel(), "RangeMode", Translate("Range mode"),
          Translate(
              "<name>Range mode</name> defines how the parameter range is deduced. <p><value>Up "
              "and down</value> mode makes the values go above and below selected "
              "<reference>Value</reference>, which is considered the center. The interval is "
              "compressed if necessary. For example, when value is 10% and range 100%, possible "
              "outputs are going from 0% to 20%, thus maximal interval around 10%.<p><value>Full "
              "range mode</value> is similar, except the interval is never compressed, so the "
              "selected value may not be the center anymore. For example, when value is 10% and "
              "range 50%, possible outputs are going from 0% to 50%. But if value is 50%, then the "
              "interval is from 25% to 75%.<p><value>Up/down only modes</value> goes from the "
              "selected value up/down only. For example, when value is 10% and range 50%, possible "
              "outputs are going from 10% to 60% in up only mode.<p><value>Interval mode</value> "
              "is the most simple and goes between specified value and maximal value."),
          std::make_unique<YValueEnum>(0, GetIdentifiers(YRangeMode())))),
      invert_(GetValuePanel().AddChild<YCheckBox>("Invert",
                                                  YContentDataRef::FromText(Translate("Invert")))) {
  invert_.SetHelp(
      Translate("<name>Invert</name> checkbox inverts the controller shape, so minimum becomes "
                "maximum etc."));
  invert_.OnNotify.AddHandler<&YControllerPanel::OnInvert>(*this);
  depth_.control.OnNotify.AddHandler<&YControllerPanel::OnDepth>(*this);
  // Below the other fields, in line with them.
  auto& grid = static_cast<YLayoutGrid&>(*GetValuePanel().layouts.back());
  // Value, maximum, depth and range mode, each with a label, take eight cells, which is two full
  // rows of the grid of four. Skipping one cell leaves the label column empty. The cast above
  // relies on the grid being the last layout of the panel.
  grid.SkipCells(1);
  grid.AddControl(invert_);
}

YShared<int32_t>& YControllerPanel::GetNumber(YMIDIAssignment& assignment) const {
  // The cast holds because the list of this panel was filled from plugin.midi.controllers.
  return static_cast<YController&>(assignment).controller;
}

void YControllerPanel::ShowValues(YMIDIAssignment& assignment) {
  auto& controller = static_cast<YController&>(assignment);
  depth_.Show(controller.range.number.value);
  rangeMode_.Show(controller.rangeMode);
  // The check box is not bound to a variable as the fields above are, so its state is copied here
  // and written back by OnInvert.
  invert_.SetOn(controller.invert.IsOn());
}

void YControllerPanel::OnDepth(const YOnNotifyParams&) {
  // The control has the depth of the selected row as its variable, so only the report to the host
  // remains.
  static_cast<YController&>(GetSelected()).range.adapter->SendEdit();
}

void YControllerPanel::OnInvert(const YOnNotifyParams&) {
  YParameterDescription& invert = static_cast<YController&>(GetSelected()).invert;
  // The value has to be stored before SendEdit, so that the host is told of the new state.
  invert.toggle.value = invert_.IsOn();
  invert.adapter->SendEdit();
}

// ---- Notes

YNotePanel::YNotePanel(YControl* parentControl, Plugin& plugin)
    : YAssignmentPanel(
          parentControl,
          {.name = "NoteControllers",
           .title = Translate("Notes"),
           .help = Translate("<name>Notes panel</name> contains settings of MIDI note controllers, "
                             "thus if you want to control parameters using MIDI keys."),
           .valueName = "MinValue",
           .valueLabel = Translate("Min value"),
           .valueHelp = Translate("<name>Min value</name> defines minimum value for the target "
                                  "parameter."),
           .maximumHelp = Translate("<name>Max value</name> defines maximum value for the target "
                                    "parameter.")},
          YMIDISource::Note, plugin, plugin.midi.noteControllers,
          plugin.midi.noteControllersEnabled),
      mode_(YAddMovingValue<YSwitcher>(
          GetValuePanel(), "Mode", Translate("Mode"),
          Translate(
              "<name>Mode</name> controls how the controller works. <value>Logarithmic</value> "
              "scale is useful for oscillator frequencies, however may not be useful for general "
              "parameters. <value>On/off</value> modes react only to single notes and can be used "
              "for triggers. <value>Switch</value> modes are similar, but only recognize when a "
              "note is pressed. In all octaves mode it doesn't matter which octave is used. So "
              "this is useful, when you for example want to use any note C to switch something on "
              "and off."),
          std::make_unique<YValueEnum>(0, GetIdentifiers(YNoteControllerMode())))) {
  // Wide enough for the longest mode name, whichever mode is shown.
  mode_.control.minClientWidth = kLongestMode;
}

YShared<int32_t>& YNotePanel::GetNumber(YMIDIAssignment& assignment) const {
  // The items of this panel come from plugin.midi.noteControllers, which makes the cast valid.
  return static_cast<YNoteController&>(assignment).note;
}

void YNotePanel::ShowValues(YMIDIAssignment& assignment) {
  // The note itself is shown by the base class through GetNumber, which leaves the mode as the one
  // extra field.
  mode_.Show(static_cast<YNoteController&>(assignment).mode);
}
