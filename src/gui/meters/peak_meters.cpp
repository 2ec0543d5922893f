/*
 * Shows stereo peak meters side by side between two dB scales. Peaks come in through
 * YPeakMeters::AddPeaks, which picks two neighbouring channels and passes them to the levels of
 * one meter. The bars hold pointers to the shared values in there, so a repaint is all they need
 * to follow. Clicks go the other way: the number under a meter resets maxima, and a bar opens the
 * menu that sets firstChannel_, which the audio thread reads with the next block.
 */
#include "gui/meters/peak_meters.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/draw/font.h"
#include "gui/graphs/bar_meter.h"
#include "gui/graphs/static_axis.h"
#include "gui/window/layout.h"
#include "gui/window/style.h"
#include "io/xml/xml_writer.h"
#include "text/formatter.h"

namespace {

/// Of the amplitude's square root: levels above this, about 1.8 dB below full scale, are red.
constexpr double kLoud = 0.9;
// The scales use it too, for their width and for the height of their foot, so a change here keeps
// both in line.
constexpr YPoint kMaximumSize = {32, 16};
/// Leaves room for the labels.
constexpr int32_t kLeastScale = 90;

/// Keeps the scales as high as the bars: the same rows stand above and below both.
YStatic& AddText(YControl& owner, YLayout& layout, const YString& name, const YString& text) {
  auto content = YContentDataRef::FromText(text, YTextCaption | YTextCenter);
  content.MakeUnique().borderX = 0;  // the names need all the room that there is
  auto& label = owner.AddChild<YStatic>(name, content, true);
  label.useParentHelp = true;
  layout.AddControl(label);
  return label;
}

/// The levels beside the meters.
class Scale : public YStaticAxis {
 public:
  using YStaticAxis::YStaticAxis;
  /// Letters come in whole sizes, which may be wider than the factors say. The lowest level has the
  /// longest name.
  YPoint GetContentSize() override {
    YStyle& style = GetStyle();
    const int32_t label = style.GetStdFont(font, this, 0).GetTextWidth(renderer_.labels[0].text);
    // No height is asked for, as AddScale sets the least one.
    return {std::max(style.ScaleTextWidth(kMaximumSize.x), label), 0};
  }
};

}  // namespace

// The number under a meter. A click resets the maxima of all meters, or with Ctrl held only that
// of its own.
class YPeakMeter::MaximumButton : public YButton {
 public:
  MaximumButton(YPeakMeter& meter, YPeakMeters& all)
      : YButton(&meter, "Content", GetText(meter)), meter_(meter), all_(all) {
    controlType = YControlType::NoBackground;
    font = YStdFont::Small;
    minClientWidth = kMaximumSize.x;
    minClientHeight = kMaximumSize.y;
    layoutRatioY = 0;
    useParentHelp = true;
    tabStop = false;
  }

  bool HandleEvent(const YSystemEvent& event) override {
    // Click isn't told about modifier keys, so Ctrl is noted before the base class handles the
    // event and may call Click.
    onlyThis_ = event.modifiers & YModifierCtrl;
    return YButton::HandleEvent(event);
  }
  void Click(YPoint) override {
    if (onlyThis_) {
      meter_.levels.ResetMaximum();
      Invalidate();
    } else {
      all_.ResetMaxima();
    }
  }

 private:
  // Static, since it runs for the constructor of the base class, before meter_ is set. The text is
  // made anew from the atomic maximum whenever the provider is asked, so a reset needs only a
  // repaint. The meter must outlive the content that refers to it.
  static YContentDataRef GetText(const YPeakMeter& meter) {
    YContentData content;
    content.textProvider = [&meter] { return FormatLevel(meter.levels.GetMaximum()); };
    content.textLayout = YTextCaption;
    content.borderX = 0;
    return YContentDataRef(std::move(content));
  }

  YPeakMeter& meter_;
  YPeakMeters& all_;
  bool onlyThis_ = false;
};

YPeakMeter::YPeakMeter(YPeakMeters& meters, const YString& name) : YContainer(&meters, name) {
  layoutRatioX = 0;
  useParentHelp = true;
  AddText(*this, AddLayout<YLayoutTop>(), "name", name);
  AddLayout<YLayoutBottom>().AddControl(*new MaximumButton(*this, meters));
  auto& bars = AddLayout<YLayoutHorizontal>();
  for (int i = 0; i < YPeakLevels::kChannels; ++i) {
    auto& bar = AddChild<YBarMeter>("Channel" + YString::FromInteger(i));
    bar.useParentHelp = true;
    bar.OnLeftClick.AddHandler<&YPeakMeters::ShowChannelMenu>(meters);
    auto& level = bar.AddRange<YBarMeter::Range2Colors>();
    // Only the end follows the level; the start keeps its default.
    level.end = &levels.shownLevel[i];
    auto& hold = bar.AddRange<YBarMeter::Range2Colors>();
    // Both ends share one value, which makes the range a mark instead of a bar.
    hold.start = hold.end = &levels.shownHold[i];
    // A peak of 0.8 is shown at 0.894 and stays below the split, one of 0.85 at 0.922 passes it.
    level.split = hold.split = kLoud;
    bars.AddControl(bar);
  }
}

YString YPeakMeter::FormatLevel(double level) {
  // Some 140 dB down nothing is left but what keeps the filters awake.
  constexpr double kSilence = 1e-7;
  // Written as a negation so that NaN counts as silence too, and zero never gets to the logarithm.
  if (!(level > kSilence)) return Translate("silence");
  const double decibels = 20 * std::log10(level);
  // A level of 0.5 is -6.02 dB and takes the first format, 0.1 is -20 dB and takes the second.
  return std::abs(decibels) < 10 ? YFormat("{0;.2}", decibels) : YFormat("{0;.1}", decibels);
}

// ---- All of them

YPeakMeters::YPeakMeters(YControl* parentControl, const YString& name,
                         std::initializer_list<YString> meterNames, int32_t channels)
    : YControl(parentControl, name), channels_(channels) {
  controlType = YControlType::NoBackground;
  tabStop = false;
  layoutRatioX = 0;
  layoutPlacement = YAlignCenter;
  AddLayout<YLayoutOccupyBorder>(0, 0, 0, 4);
  // This row must be the last layout added, because AddScale and the loop below put their controls
  // into layouts.back().
  AddLayout<YLayoutHorizontal>();
  AddScale();
  for (const YString& meterName : meterNames) {
    meters_.push_back(new YPeakMeter(*this, meterName));
    layouts.back()->AddControl(*meters_.back());
  }
  AddScale();
}

// Defined here because the header only declares YMenu, and the unique_ptr needs the whole class to
// delete it.
YPeakMeters::~YPeakMeters() = default;

void YPeakMeters::AddScale() {
  auto& scale = AddChild<YContainer>();
  scale.layoutRatioX = 0;
  scale.useParentHelp = true;
  // The empty texts here and at the foot stand where a meter has its name and its maximum.
  AddText(scale, scale.AddLayout<YLayoutTop>(), "name", {});
  auto& foot = AddText(scale, scale.AddLayout<YLayoutBottom>(), "Content", {});
  foot.font = YStdFont::Small;
  foot.minClientHeight = kMaximumSize.y;
  auto& axis = scale.AddChild<Scale>("dB", decibels_);
  axis.showsTicks = false;
  axis.minClientHeight = kLeastScale;
  axis.useParentHelp = true;
  scale.SetClientControl(&axis);
  layouts.back()->AddControl(scale);
}

void YPeakMeters::AddPeaks(int meter, std::span<const double> peaks, int frames) {
  // Read once, so that both peaks belong to the same pair even if the user chooses another one
  // meanwhile. `peaks` must reach up to first + 1.
  const int32_t first = firstChannel_;
  if (meters_[meter]->levels.AddPeaks({peaks[first], peaks[first + 1]}, frames))
    invalidator_.InvalidateAll();
}

void YPeakMeters::Reset(double sampleRate) {
  for (YPeakMeter* meter : meters_) {
    // The rate decides how many frames a mark is held: two seconds at 48000 Hz are 96000 frames.
    meter->levels.SetSampleRate(sampleRate);
    meter->levels.Reset();
  }
  invalidator_.InvalidateAll();
}

void YPeakMeters::ResetMaxima() {
  // Bars and marks stay as they are. The audio thread may add a peak at the same time; its
  // compare-and-exchange then fails and tries again with the new maximum.
  for (YPeakMeter* meter : meters_) meter->levels.ResetMaximum();
  Invalidate();
}

// ---- Which channels

void YPeakMeters::ShowChannelMenu(const YOnClickParams&) {
  if (channels_ <= YPeakLevels::kChannels) return;
  menu_ = std::make_unique<YMenu>(this);
  // Pairs overlap: four channels give 1 & 2, 2 & 3 and 3 & 4.
  for (int32_t first = 0; first + YPeakLevels::kChannels <= channels_; ++first) {
    const YString text = YFormat(Translate("Show channels {0} & {1}"), first + 1, first + 2);
    const YStdIcon icon = first == firstChannel_ ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff;
    // The ampersand in the text has to be escaped. `first` comes back as the result of the menu.
    menu_->AddItem(YMenuItem::CreateWithIcon(YXMLEscaper::Escape(text), icon, first));
  }
  menu_->OnNotify2.AddHandler<&YPeakMeters::OnChannelChoice>(*this);
  menu_->ShowModeless(this);
}

void YPeakMeters::OnChannelChoice(const YOnNotifyParams&) {
  if (menu_->GetResult() == YMenu::kNothingChosen) return;
  firstChannel_ = static_cast<int32_t>(menu_->GetResult());
  // The old maxima belong to channels that are no longer shown.
  ResetMaxima();
}
