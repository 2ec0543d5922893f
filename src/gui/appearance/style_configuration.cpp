/*
 * Builds the two windows that configure a style: one chooses among skins and scales them, the
 * other loads and saves definitions; both edit the main colours. A change goes through `Try`,
 * which applies it at once, marks the style as modified and refreshes the windows. `before_` holds
 * the choice from the time of opening. Ending with "Ok" drops the mark and saves the style, while
 * any other end, the destructor included, returns to `before_` through `TakeBack`. The textured
 * window adds its controls to the common base and always shows the style's own settings, not what
 * was last clicked.
 */
#include "gui/appearance/style_configuration.h"

#include <algorithm>
#include <array>
#include <utility>

#include "gui/appearance/color_button.h"
#include "gui/appearance/color_swatch.h"
#include "gui/controls/list_box.h"
#include "gui/controls/message_window.h"
#include "gui/controls/standard_buttons.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/draw/attributes.h"
#include "gui/draw/color_text.h"
#include "gui/style/style_settings.h"
#include "gui/style/textured_style.h"
#include "gui/window/layout.h"
#include "gui/window/panels.h"
#include "gui/window/windows.h"
#include "io/files/file_stream.h"
#include "io/files/path.h"
#include "presets/preset_manager.h"
#include "presets/window/preset_buttons.h"
#include "presets/window/preset_picture.h"
#include "text/exception.h"
#include "values/unit_values.h"

namespace {

// The index of a name is part of the attribute under which its colour is stored, such as
// "maincolor2" for the editors. Another order would give stored colours to the wrong parts.
constexpr const char* kMainColors[] = {"General control background", "Control title background",
                                       "Background of editors", "Highlight of selectors"};
using MainColors = std::array<YColor, std::size(kMainColors)>;

constexpr char kExtension[] = "yrf";

YString AddNumber(const YString& name, size_t index) {
  return name + YString::FromInteger(static_cast<int64_t>(index));
}

/// Settings and presets number their colours. Those that are missing stay.
void ReadColors(const YXMLItem& item, const YString& name, MainColors& colors) {
  for (size_t i = 0; i < colors.size(); ++i) {
    const YString* const text = item.FindAttribute(AddNumber(name, i));
    // So a preset with only "value0" changes the first colour and leaves the other three.
    if (text) colors[i] = ParseColorText(*text);
  }
}

void WriteColors(const MainColors& colors, const YString& name, YXMLItem& item) {
  for (size_t i = 0; i < colors.size(); ++i) {
    item.SetAttribute(AddNumber(name, i), ColorToText(colors[i]));
  }
}

}  // namespace

// ---- What can be changed in every style

class YBaseStyleConfiguration : public YControl, public YPresetBase, public YPresetPicture {
 public:
  YBaseStyleConfiguration(YControl& owner, YBaseStyle& style);
  /// An editor that its host destroys takes the window along.
  ~YBaseStyleConfiguration() override { TakeBack(); }

  void AddColors(YControl& parent);
  void AddEndButtons(bool withDefinition);

  // Presets use "value0" to "value3", while the settings of the style use "maincolor0" to
  // "maincolor3".
  void StorePreset(YXMLItem& preset) override { WriteColors(mainColors_, "value", preset); }
  bool LoadPreset(YXMLItem& preset) override;
  bool DrawPreset(const YXMLItem& preset, YContentData& content, const YControl& control) override;

 protected:
  YXMLItem GetSettings() const;
  /// Changes the style, and all windows follow. It stays as it was when that fails.
  template <class Change>
  void Try(Change change);

 private:
  // Writes all of `mainColors_` to the style, so the array has to match the style before a single
  // colour is changed.
  void ApplyColors();
  void TakeBack();
  template <auto Handler>
  void ShowFileDialog(bool saves, const YString& title);
  void ShowDialog(std::unique_ptr<YControl> dialog);
  void ShowError(const YString& message, const YException& reason);

  void OnMainColorChange(const YOnNotifyParams&);
  void OnLoadDefinition(const YOnClickParams&);
  void OnSaveDefinition(const YOnClickParams&);
  void LoadDefinition(const YOnStringParams& file);
  void SaveDefinition(const YOnStringParams& file);
  void OnClosed(const YOnNotifyParams&);

  YBaseStyle& style_;
  // Copied before the window can change anything, and constant from then on.
  const YBaseStyle::Choice before_;
  // Tells whether there is something to take back. `Try` sets it; "Ok" and `TakeBack` clear it.
  bool modified_ = false;
  // The colour buttons get pointers to these elements, so the array has to stay in place as long
  // as they live.
  MainColors mainColors_;
  YPresetManagerT<YBaseStyleConfiguration> presets_{*this, "ybasestyleconfiguration"};
  std::unique_ptr<YPresetButtons> presetButtons_;
  // Holds one dialog or message at a time; showing another destroys the one before.
  std::unique_ptr<YControl> dialog_;
};

YBaseStyleConfiguration::YBaseStyleConfiguration(YControl& owner, YBaseStyle& style)
    : YControl(nullptr, "YBaseStyleConfiguration"), style_(style), before_(style.GetChoice()) {
  InitializeWindow(&owner, Translate("Style configuration"), {1, 1});
  saveSubControlState = false;  // the settings of the style keep what they show
  ReadColors(before_.settings, "maincolor", mainColors_);
  // Closing is handled by an event, not by the destructor alone, because the window object may
  // live on after it has closed.
  OnNotify2.AddHandler<&YBaseStyleConfiguration::OnClosed>(*this);
}

void YBaseStyleConfiguration::AddColors(YControl& parent) {
  presetButtons_ = std::make_unique<YPresetButtons>(presets_, parent);
  parent.AddLayout<YLayoutGrid>(4);
  for (size_t i = 0; i < mainColors_.size(); ++i) {
    // The button works on the array's element itself, so `OnMainColorChange` needs no colour from
    // the event and just applies the array.
    auto& button =
        parent.AddChild<YColorSelectButton>(AddNumber("maincoloreditor", i), &mainColors_[i]);
    button.help =
        Translate("<name>Color button</name> shows a color editor to configure particular color.");
    button.minClientWidth = 52;
    button.minClientHeight = 32;
    button.OnNotify.AddHandler<&YBaseStyleConfiguration::OnMainColorChange>(*this);
    YStatic::CreateLabel(parent, YContentDataRef::FromText(TranslateLiteral(kMainColors[i])),
                         button);
  }
}

void YBaseStyleConfiguration::AddEndButtons(bool withDefinition) {
  const YDialogButtons end(*this);
  end.ok.help =
      Translate("<name><img icon=ok> button</name> accepts the settings and closes the window.");
  end.cancel.help = Translate("<name><img icon=cancel> button</name> cancels any changes.");
  // The window for skins stops here and has only the two end buttons.
  if (!withDefinition) return;
  auto& load = AddChild<YButton>(
      "loaddef", YContentDataRef::FromText(Translate("Load definition")),
      YHandlerEntry<YOnClickParams>::To<&YBaseStyleConfiguration::OnLoadDefinition>(*this));
  load.help = Translate("<name>Load definition button</name> loads style resource from a file.");
  auto& save = AddChild<YButton>(
      "savedef", YContentDataRef::FromText(Translate("Save definition")),
      YHandlerEntry<YOnClickParams>::To<&YBaseStyleConfiguration::OnSaveDefinition>(*this));
  save.help =
      Translate("<name>Save definition button</name> saves current style resource into a file.");
  // The order in the row: the file buttons first, then the two that end the window.
  for (YButton* const button : {&load, &save, &end.ok, &end.cancel}) end.layout.AddControl(*button);
}

// ---- Changes

YXMLItem YBaseStyleConfiguration::GetSettings() const {
  YXMLItem settings;
  style_.StoreSettings(settings);
  return settings;
}

// Runs the change and lets the windows follow. A `YException` from either step ends in a message
// and goes no further, so callers carry on in both cases and should read the style again if they
// show its state.
template <class Change>
void YBaseStyleConfiguration::Try(Change change) {
  // What was on its way when the window closed comes too late.
  if (!windowOpen) return;
  try {
    change();
    // Set only once the change has gone through, so a failed first change leaves nothing to take
    // back. It comes before the refresh, so that a change whose refresh fails can still be undone.
    modified_ = true;
    YWindows::GetInstance()->RefreshStyle(style_);
  } catch (const YException& exception) {
    ShowError(Translate("Error loading specified style definition."), exception);
  }
}

void YBaseStyleConfiguration::ApplyColors() {
  // Starting from the present settings keeps everything that isn't a main colour, such as the skin
  // and the size factors.
  YXMLItem settings = GetSettings();
  WriteColors(mainColors_, "maincolor", settings);
  // The qualified name runs the version of `YBaseStyle` whatever the class of the style, so a
  // textured style gets just the common part applied.
  Try([&] { style_.YBaseStyle::ApplySettings(settings); });
}

void YBaseStyleConfiguration::OnMainColorChange(const YOnNotifyParams&) {
  ApplyColors();
}

bool YBaseStyleConfiguration::LoadPreset(YXMLItem& preset) {
  // Goes into the same array that the buttons show, then takes the same way to the style as a
  // colour changed by hand.
  ReadColors(preset, "value", mainColors_);
  ApplyColors();
  return true;
}

bool YBaseStyleConfiguration::DrawPreset(const YXMLItem& preset, YContentData& content,
                                         const YControl&) {
  MainColors colors;
  ReadColors(preset, "value", colors);
  // Four colours of 24 make a picture 96 wide before scaling.
  YShowColors(content, colors, 24);
  return true;
}

// ---- Definitions in files

template <auto Handler>
void YBaseStyleConfiguration::ShowFileDialog(bool saves, const YString& title) {
  // The handler comes as a template argument because `AddHandler` needs to know it at compile
  // time; loading and saving can thus share the rest.
  auto dialog = std::make_unique<YFileDialog>(
      this, YString("BaseStyleLoadDialog"), saves ? YFileDialog::Save : YFileDialog::Load, title,
      YFileTypeFilterList{{Translate("Style definition files"), kExtension}});
  dialog->OnFile.template AddHandler<Handler>(*this);
  ShowDialog(std::move(dialog));
}

void YBaseStyleConfiguration::OnLoadDefinition(const YOnClickParams&) {
  ShowFileDialog<&YBaseStyleConfiguration::LoadDefinition>(false,
                                                           Translate("Load style definition"));
}

void YBaseStyleConfiguration::OnSaveDefinition(const YOnClickParams&) {
  ShowFileDialog<&YBaseStyleConfiguration::SaveDefinition>(true,
                                                           Translate("Save style definition"));
}

void YBaseStyleConfiguration::LoadDefinition(const YOnStringParams& file) {
  Try([&] {
    // The file is opened inside `Try`, so one that can't be opened is reported just like one with
    // a faulty definition.
    YStdFileStream stream(file.text, YOpenRead);
    style_.LoadResources(stream);
  });
  // The definition may bring other main colours. Without reading them back, the next change of one
  // colour would write the other three old ones over them. After a failure this reads what the
  // style still has.
  ReadColors(GetSettings(), "maincolor", mainColors_);
  Invalidate();
}

void YBaseStyleConfiguration::SaveDefinition(const YOnStringParams& file) {
  // Doesn't use `Try`: saving leaves the style as it is, so there is nothing to mark or refresh.
  try {
    YReplacingFileStream stream(file.text);
    style_.SaveResources(stream);
    // Not reached when writing fails, so an incomplete definition is never committed.
    stream.Commit();
  } catch (const YException& exception) {
    ShowError(Translate("Error saving specified style definition."), exception);
  }
}

void YBaseStyleConfiguration::ShowDialog(std::unique_ptr<YControl> dialog) {
  dialog_ = std::move(dialog);
  dialog_->ShowModeless();
}

void YBaseStyleConfiguration::ShowError(const YString& message, const YException& reason) {
  ShowDialog(YMessageDialogWindow::MakeError(
      YContentDataRef::FromText(message + "\n" + reason.message), this));
}

// ---- The end

/// Runs for each way to close the window. All but one mean "no".
void YBaseStyleConfiguration::OnClosed(const YOnNotifyParams&) {
  // A window that was closed without a change passes through here as well; `TakeBack` then finds
  // no mark and does nothing.
  if (!HasEndedWith(YModalValue::Ok)) return TakeBack();
  // Cleared before saving, so the accepted style stays in use even if it can't be stored, and the
  // destructor doesn't take it back.
  modified_ = false;
  try {
    YStyleSettings::Save(style_);
  } catch (const YException& exception) {
    // The message belongs to the owner's window, since this one is closing.
    ShowDialog(YMessageDialogWindow::MakeError(YContentDataRef::FromText(exception.message),
                                               Window().owner));
  }
}

void YBaseStyleConfiguration::TakeBack() {
  // Reading and clearing the mark in one step makes a second call harmless: after "cancel" the
  // destructor comes here again.
  if (!std::exchange(modified_, false)) return;
  // The destructor runs this, too, and an exception that leaves a destructor ends the program.
  guarded("YBaseStyleConfiguration::TakeBack", [this] {
    style_.SetChoice(before_);
    YWindows::GetInstance()->RefreshStyle(style_);
  });
}

// ---- What is special to styles with pictures: there are several to choose from, at any size

class YTexturedStyleConfiguration final : public YBaseStyleConfiguration {
 public:
  YTexturedStyleConfiguration(YControl& owner, YTexturedStyle& style);

  bool ProcessWindowSystemEvent(YControl* child, const YSystemEvent& event) override;

 private:
  /// One of the two factors, in the tracker that shows it.
  struct Factor {
    // The attribute in the settings of the style.
    const char* setting;
    // The panel owns the tracker, and the tracker owns the value; both pointers here only refer to
    // them.
    YTracker* tracker = nullptr;
    YValueStepPercents* value = nullptr;
  };

  YPanel& AddPanel(const YString& name, const YString& title);
  void AddStyles();
  void AddFactor(YPanel& panel, const YString& name, const YString& label, Factor& factor);
  void ShowStyles();

  void OnStyleChange(const YOnNotifyParams&);
  void OnFactorChange(const YOnNotifyParams&);

  // The same object as in the base class, whose member is private, but with the type that knows
  // about skins.
  YTexturedStyle& style_;
  YListBox& stylesList_;
  Factor factors_[2] = {{"ResizeX"}, {"ResizeY"}};
};

YTexturedStyleConfiguration::YTexturedStyleConfiguration(YControl& owner, YTexturedStyle& style)
    : YBaseStyleConfiguration(owner, style),
      style_(style),
      stylesList_(AddChild<YListBox>("styles")) {
  // `AddStyles` and `AddPanel` put their controls into `layouts.back()`, so this layout has to be
  // there before them.
  AddLayout<YLayoutVertical>();
  auto& note = AddChild<YStaticMultiLine>("warning", Translate("Every change is shown at once."));
  note.plastic = true;
  note.layoutRatioY = 0;
  note.layoutBorderX = 8;  // in line with the text of captions
  layouts.back()->AddControl(note);
  AddStyles();
  YPanel& size = AddPanel("size", Translate("Size"));
  AddFactor(size, "resizex", "X", factors_[0]);
  AddFactor(size, "resizey", "Y", factors_[1]);
  // The colours go into a panel of their own, whose layout is separate from that of the window.
  AddColors(AddPanel("colors", Translate("Color settings")));
  AddEndButtons(false);
}

YPanel& YTexturedStyleConfiguration::AddPanel(const YString& name, const YString& title) {
  auto& panel = AddChild<YPanel>(name, true);
  panel.SetCaption(title, YCaptionType::Normal);
  panel.SetShowHelp(0);
  panel.layoutRatioY = 0;
  layouts.back()->AddControl(panel);
  return panel;
}

void YTexturedStyleConfiguration::AddStyles() {
  stylesList_.SetCaption(Translate("Available styles"), YCaptionType::Normal);
  stylesList_.SetShowHelp(0);
  stylesList_.minClientWidth = 300;
  stylesList_.minVisibleRows = 8;
  stylesList_.startsWithFirst = false;
  ShowStyles();
  // Attached after the list has been filled for the first time, so that selecting the present skin
  // isn't taken for a choice of the user's.
  stylesList_.OnSelectionChange.AddHandler<&YTexturedStyleConfiguration::OnStyleChange>(*this);
  layouts.back()->AddControl(stylesList_);
}

/// No row is selected while the library's own skin stands in for one that is missing or faulty.
void YTexturedStyleConfiguration::ShowStyles() {
  stylesList_.Clear();
  for (const YString& file : style_.FindStyleFiles()) {
    stylesList_.AddItem(
        std::make_unique<YStringListBoxItem>(YPath::GetFileNameWithoutExtension(file)));
  }
  // The name comes from the style and not from the last click. After a skin that failed to load,
  // the selection thus shows what is really in use.
  const YString name = GetSettings().GetAttributeOrDefault("Style", {});
  stylesList_.SelectIndex(stylesList_.FindItemByText(name));
}

/// A skin that turned out to be faulty has left no row selected when the next key arrives.
void YTexturedStyleConfiguration::OnStyleChange(const YOnNotifyParams&) {
  const int32_t index = stylesList_.GetCurrentIndex();
  if (!stylesList_.IsValidItemIndex(index)) return;
  // Only the name of the skin is replaced; colours and factors go along unchanged.
  YXMLItem settings = GetSettings();
  settings.SetAttribute("Style", stylesList_.GetItemAt(index).GetText());
  // Unlike for colours and sizes, the call isn't limited to the version of `YBaseStyle`, as the
  // skin is the textured style's own matter.
  Try([&] { style_.ApplySettings(settings); });
  // Runs after success and failure alike and brings the selection back in line with the style.
  ShowStyles();
}

void YTexturedStyleConfiguration::AddFactor(YPanel& panel, const YString& name,
                                            const YString& label, Factor& factor) {
  double present = 1;
  ReadAttribute(GetSettings(), YString::FromLiteral(factor.setting), present);
  auto value = std::make_unique<YValueStepPercents>();
  // From 0.8 to 2 in steps of 0.1 there are 13 sizes.
  value->minimum = 0.8;
  value->maximum = 2;
  value->step = 0.1;
  value->defaultValue = 1;
  value->variable.Set(present);
  // Taken before the value moves into the tracker; afterwards `value` is empty.
  factor.value = value.get();
  factor.tracker = &panel.AddChild<YTracker>(name, std::move(value));
  factor.tracker->OnNotify.AddHandler<&YTexturedStyleConfiguration::OnFactorChange>(*this);
  YStatic::CreateLabel(panel, YContentDataRef::FromText(label), *factor.tracker);
}

/// A tracker would move away from under the pointer, so the size waits until it is let go.
bool YTexturedStyleConfiguration::ProcessWindowSystemEvent(YControl* child,
                                                           const YSystemEvent& event) {
  const bool isRelease = event.kind == YSystemEvent::LeftButtonUp ||
                         event.kind == YSystemEvent::MiddleButtonUp ||
                         event.kind == YSystemEvent::RightButtonUp;
  // One tracker is enough, because `OnFactorChange` reads both factors. This happens after each
  // release anywhere in the window, and a release that changed no factor ends there in the
  // comparison.
  if (isRelease) factors_[0].tracker->PostNotify();
  return YBaseStyleConfiguration::ProcessWindowSystemEvent(child, event);
}

void YTexturedStyleConfiguration::OnFactorChange(const YOnNotifyParams&) {
  // A control holds the mouse, so a drag may still be going on. The release notifies once more.
  if (captureChild) return;
  const YXMLItem before = GetSettings();
  YXMLItem settings = before;
  for (const Factor& factor : factors_) {
    settings.SetAttributeDouble(YString::FromLiteral(factor.setting), factor.value->Get());
  }
  // Without this, each click in the window would refresh all windows and mark the style as
  // modified.
  if (settings == before) return;
  Try([&] { style_.YBaseStyle::ApplySettings(settings); });
}

// ---- For others

std::unique_ptr<YControl> YMakeStyleWindow(YControl& owner) {
  // The cast to a reference throws `std::bad_cast` if the owner's style is not a textured one, so
  // this window may be asked for only with such a style.
  return std::make_unique<YTexturedStyleConfiguration>(
      owner, dynamic_cast<YTexturedStyle&>(owner.GetStyle()));
}

std::unique_ptr<YControl> YMakeDefinitionWindow(YControl& owner) {
  auto window =
      std::make_unique<YBaseStyleConfiguration>(owner, dynamic_cast<YBaseStyle&>(owner.GetStyle()));
  // The window itself serves as the parent of the colours here, where the other kind uses a panel.
  window->AddColors(*window);
  window->AddEndButtons(true);
  return window;
}

// Finds either kind of window, as both derive from `YBaseStyleConfiguration`. One that has been
// closed but not yet destroyed doesn't count, and without an open one the result is null.
YControl* YFindStyleWindow() {
  const auto& windows = YWindows::GetInstance()->windows;
  const auto found = std::ranges::find_if(windows, [](const YControl* window) {
    return window->windowOpen && dynamic_cast<const YBaseStyleConfiguration*>(window);
  });
  return found == windows.end() ? nullptr : *found;
}
