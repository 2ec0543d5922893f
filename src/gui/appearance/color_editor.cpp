/*
 * Keeps one colour in step across the number trackers, the mouse field, the hex text and the
 * ground of the panel. What the user picks, pastes or enters ends in `Choose`, which stores the
 * colour, calls `ShowColor` and posts `OnNotify`; `SetColor` does the same for callers but posts
 * nothing. `ShowColor` spreads a colour over the controls. The numbers live in `channels_` and
 * `components_`, and `GetColor` puts the colour together from the former, not from the followed
 * variable.
 */
#include "gui/appearance/color_editor.h"

#include <algorithm>

#include "gui/appearance/color_button.h"
#include "gui/appearance/color_swatch.h"
#include "gui/controls/edit.h"
#include "gui/controls/tracker.h"
#include "gui/draw/color_text.h"
#include "gui/draw/drawer.h"
#include "gui/window/caption_button.h"
#include "gui/window/clipboard.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "gui/window/window_state.h"
#include "io/xml/xml_item.h"
#include "text/exception.h"

namespace {

/// The bright colours, and below each of them the dark one.
constexpr int32_t kPaletteColumns = 8;
// The order matters: with eight columns, entry i stands above entry i + 8, as 0xFF0000 does above
// 0x800000.
constexpr uint32_t kPalette[] = {0x808080, 0xFF0000, 0xFFFF00, 0x00FF00, 0x00FFFF, 0x0000FF,
                                 0xFF00FF, 0xFFFFFF, 0x000000, 0x800000, 0x808000, 0x008000,
                                 0x008080, 0x000080, 0x800080, 0x404040};

constexpr YString kClipboardFormat = "KestovaColor";

YColor ReadColor(const YXMLItem& item, const YString& attribute) {
  return ParseColorText(item.GetAttributeOrDefault(attribute, {}));
}

/// What is seen of a colour on a ground that shows through.
YColor Blend(YColor color, YColor ground) {
  // The two weights add up to 255, so the result stays within a byte. With 200 above 100 and an
  // alpha of 51 it is (200 * 51 + 100 * 204) / 255 = 120.
  const auto blend = [&](int32_t above, int32_t below) {
    return static_cast<uint8_t>((above * color.alpha + below * (255 - color.alpha)) / 255);
  };
  return {blend(color.blue, ground.blue), blend(color.green, ground.green),
          blend(color.red, ground.red)};
}

}  // namespace

YColorEditor::YColorEditor(YControl* parentControl, const YString& name,
                           const YVariableRef<YColor>& color)
    : YPanel(parentControl, name, true), color_(YColor::FromRGB(0xFFFFFF)) {
  // `RestoreState` looks at this flag, too: while it is false, a stored colour is not taken back.
  saveSubControlState = false;
  color_.Follow(color);

  const auto addButton = [&](const YString& buttonName, YStdIcon icon) -> auto& {
    return AddOwnedObject(
               std::make_unique<YCaptionButton>(buttonName, YContentDataRef::FromStdIcon(icon)))
        .OnClick;
  };
  addButton("copy", YStdIcon::ClipboardCopy).AddHandler<&YColorEditor::OnCopy>(*this);
  addButton("paste", YStdIcon::ClipboardPaste).AddHandler<&YColorEditor::OnPaste>(*this);
  presetButtons_.emplace(presets_, *this, YPresetButtons::WithRandom);
  // `LoadPreset` goes through `SetColor`, which posts nothing, so listeners learn of a preset from
  // here.
  presets_.OnChange.ForwardTo(OnNotify);

  AddPalette();
  // Has to exist before `AddNumbers`, which asks the field for its mode to check the right box.
  field_ = &AddChild<YColorEditorField>("field");
  field_->OnNotify.AddHandler<&YColorEditor::OnFieldChanged>(*this);
  AddLayout<YLayoutLeft>().AddControl(*field_);
  AddNumbers();
  // Comes last, since it touches the trackers, the field, the text and the labels.
  ShowColor(color_.Get());
}

/// The controls refer to members.
YColorEditor::~YColorEditor() {
  // Members are destroyed before the base class, so trackers left to the base would outlive the
  // values they show.
  DestroyChildren();
}

void YColorEditor::AddPalette() {
  auto& grid = AddLayout<YLayoutGrid>(kPaletteColumns);
  for (const uint32_t rgb : kPalette) {
    auto& button = AddChild<YColorButton>({}, YColor::FromRGB(rgb));
    button.OnClick.AddHandler<&YColorEditor::OnPaletteClick>(*this);
    grid.AddControl(button);
  }
}

void YColorEditor::AddNumbers() {
  AddLayout<YLayoutGrid>(2);
  constexpr YString kChannels[] = {"Red", "Green", "Blue", "Alpha"};
  for (size_t i = 0; i < channels_.size(); ++i) {
    const YString& name = kChannels[i];
    auto& label = AddChild<YStatic>(name + "label", YContentDataRef::FromText(Translate(name)));
    AddTracker(label, name, channels_[i])
        .OnNotify.AddHandler<&YColorEditor::OnChannelChanged>(*this);
  }
  constexpr YString kComponents[] = {"Hue", "Saturation", "Value"};
  for (size_t i = 0; i < components_.size(); ++i) {
    const YString& name = kComponents[i];
    // A component's index is also its number in `YColorEditorField::Mode`. `kComponents`,
    // `components_`, `modeBoxes_` and that enumeration therefore have to keep the same order.
    const bool isShown = i == static_cast<size_t>(field_->GetMode());
    auto& box = AddChild<YCheckBox>(name + "label", YContentDataRef::FromText(Translate(name)),
                                    static_cast<int8_t>(isShown));
    box.OnNotify.AddHandler<&YColorEditor::OnModeChanged>(*this);
    modes_.Add(box);
    modeBoxes_[i] = &box;
    AddTracker(box, name, components_[i])
        .OnNotify.AddHandler<&YColorEditor::OnComponentChanged>(*this);
  }
  hex_ = &AddChild<YEdit>("hex", YString(), true);
  hex_->layoutRatioX = 100;
  hex_->minClientWidth = 96;  // eight digits, and the button for the keyboard
  hex_->OnEnter.AddHandler<&YColorEditor::OnHexEntered>(*this);
  labels_.push_back(
      &YStatic::CreateLabel(*this, YContentDataRef::FromText(Translate("Hex")), *hex_));
}

YTracker& YColorEditor::AddTracker(YControlContent& label, const YString& name, Byte& value) {
  auto& tracker = AddChild<YTracker>(name, value);
  tracker.minClientWidth = 64;
  label.layoutRatioX = 0;
  // This is the grid of two columns that `AddNumbers` has just added: the label or check box goes
  // left, its tracker right.
  layouts.back()->AddControl(label);
  layouts.back()->AddControl(tracker);
  // Kept so that `UpdateLabels` can recolour the text whenever the ground changes.
  labels_.push_back(&label);
  trackers_.push_back(&tracker);
  return tracker;
}

// ---- The colour

YColor YColorEditor::GetColor() const {
  const YSharedControlLock lock(*this);
  const auto& [red, green, blue, alpha] = channels_;
  // `YColor` is built from blue to red, the reverse of the order in `channels_`.
  return {blue.GetByte(), green.GetByte(), red.GetByte(), alpha.GetByte()};
}

YColor YColorEditor::GetTypedColor() const {
  const YString text = hex_->GetText();
  // `ShowColor` writes each new colour into the text, so the text is up to date even if the user
  // typed nothing. Once it has been emptied, the numbers count.
  return text.IsEmpty() ? GetColor() : ParseColorText(text);
}

YHSV YColorEditor::GetHSV() const {
  const auto& [hue, saturation, value] = components_;
  return {hue.GetByte(), saturation.GetByte(), value.GetByte()};
}

void YColorEditor::SetHSV(YHSV hsv) {
  auto& [hue, saturation, value] = components_;
  hue.variable.Set(hsv.hue);
  saturation.variable.Set(hsv.saturation);
  value.variable.Set(hsv.value);
}

void YColorEditor::SetColor(const YVariableRef<YColor>& color) {
  const YControlLock lock(*this);
  color_.Follow(color);
  ShowColor(color_.Get());
}

void YColorEditor::Choose(YColor color) {
  const YControlLock lock(*this);
  // The followed variable is set before the notification, so that a listener finds the new colour
  // there.
  color_.Set(color);
  ShowColor(color);
  PostNotify();
}

void YColorEditor::ShowColor(YColor color) {
  // In the order of `channels_`.
  const uint8_t channels[] = {color.red, color.green, color.blue, color.alpha};
  for (size_t i = 0; i < channels_.size(); ++i) channels_[i].variable.Set(channels[i]);
  // Several hues and saturations give the same colour. Those that the user has just set stay, or a
  // step that is too small to be seen would never lead on.
  YHSV hsv = GetHSV();
  // At a saturation of 0, for example, each hue gives the same grey. If the user moves the hue
  // from 10 to 11 there, the components still convert to `color`, so the 11 stays. Only when they
  // no longer match, as after a change of red, are they worked out anew from the colour.
  if (ConvertHSVToRGB(hsv, color.alpha) != color) hsv = ConvertRGBToHSV(color, hsv);
  SetHSV(hsv);

  // The variables were set directly, so the trackers have to be told to show them.
  for (YTracker* const tracker : trackers_) tracker->Actualise();
  // The field doesn't notify when it is set from here, so this doesn't lead back into
  // `OnFieldChanged`.
  field_->SetHSV(hsv);
  hex_->SetText(ColorToText(color));
  UpdateLabels();
  Invalidate();
}

/// They stand on the colour itself.
void YColorEditor::UpdateLabels() {
  // The colour may be transparent, so the text has to be readable on its mixture with the panel,
  // which is what `DrawFrame` paints.
  const YColor panel = GetStyle().GetStdColor(YStdColor::Light, this, YDrawEnabled);
  const YColor color = GetReadableColor(Blend(GetColor(), panel));
  // `labelColor_` is empty at first, so the first call gets past this. Later calls touch the
  // labels only when the readable colour changes, not at each step of a drag.
  if (color == labelColor_) return;
  labelColor_ = color;
  field_->SetMarkColor(color);
  for (YControlContent* const label : labels_) {
    YContentDataRef content = label->GetContent();
    content.MakeUnique().textColor = color;
    label->SetContent(content);
  }
}

// ---- What the user does

void YColorEditor::OnPaletteClick(const YOnClickParams& click) {
  // The cast holds because `AddPalette` attaches this handler to colour buttons alone.
  Choose(static_cast<YColorButton*>(click.sender)->GetColor());
}

void YColorEditor::OnChannelChanged(const YOnNotifyParams&) {
  // The tracker has already changed its entry in `channels_`; the colour is put together from all
  // four.
  Choose(GetColor());
}

void YColorEditor::OnComponentChanged(const YOnNotifyParams&) {
  // Hue, saturation and value say nothing about the alpha, so it comes from `channels_`.
  Choose(ConvertHSVToRGB(GetHSV(), GetColor().alpha));
}

void YColorEditor::OnFieldChanged(const YOnNotifyParams&) {
  // `OnComponentChanged` reads `components_`, so the field's values have to be there first.
  SetHSV(field_->GetHSV());
  OnComponentChanged({});
}

void YColorEditor::UpdateMode() {
  // The place of the checked box is the number of the mode: the third box has index 2, which is
  // `Mode::Value`.
  const auto box = std::ranges::find(modeBoxes_, modes_.GetChecked());
  field_->SetMode(static_cast<YColorEditorField::Mode>(box - modeBoxes_.begin()));
}

void YColorEditor::OnHexEntered(const YOnNotifyParams&) {
  Choose(ParseColorText(hex_->GetText()));
}

void YColorEditor::OnCopy(const YOnNotifyParams&) {
  YXMLItem item("YColor");
  item.SetText(ColorToText(GetColor()));
  YClipboard::SetDocument(kClipboardFormat, item);
}

void YColorEditor::OnPaste(const YOnNotifyParams&) {
  YXMLItem item;
  try {
    YClipboard::GetDocument(kClipboardFormat, item);
  } catch (const YException&) {
    return;  // There is no colour to paste.
  }
  Choose(ParseColorText(item.GetText()));
}

// ---- Look

/// Another style has another ground.
void YColorEditor::ApplyLayout() {
  YPanel::ApplyLayout();
  UpdateLabels();
}

/// The colour fills all but the caption and the frame.
void YColorEditor::DrawFrame(YDrawer& drawer) {
  YPanel::DrawFrame(drawer);
  YRect rect = YRect::OfSize(GetEffectiveSize()).Shrunk(1);
  GetStyle().AdjustGroundTop(*this, rect);
  // Painted over the panel's own ground, which shines through as far as the alpha lets it.
  drawer.FillRectangle(rect, GetColor(), YColorOp::AlphaBlend);
}

// ---- Properties, state and presets

void YColorEditor::LoadProperties(const YXMLItem& element) {
  YPanel::LoadProperties(element);
  if (element.FindAttribute("color")) SetColor(ReadColor(element, "color"));
}

bool YColorEditor::SaveState(YXMLItem& item) {
  YPanel::SaveState(item);
  item.SetAttribute("color", ColorToText(GetColor()));
  return true;
}

void YColorEditor::RestoreState(const YXMLItem& item) {
  YPanel::RestoreState(item);
  if (!saveSubControlState) return;
  if (item.FindAttribute("color")) SetColor(ReadColor(item, "color"));
  // Comes after the base class has restored its part, so that the field follows the boxes as they
  // are now.
  UpdateMode();
}

void YColorEditor::StorePreset(YXMLItem& preset) {
  preset.SetAttribute("value", ColorToText(GetColor()));
}

bool YColorEditor::LoadPreset(YXMLItem& preset) {
  // Doesn't use `Choose`, as the notification comes from the `OnChange` of the presets.
  SetColor(ReadColor(preset, "value"));
  return true;
}

bool YColorEditor::DrawPreset(const YXMLItem& preset, YContentData& content, const YControl&) {
  const YColor color = ReadColor(preset, "value");
  YShowColors(content, {&color, 1}, 48);
  return true;
}
