/*
 * Shows which part of a range is visible, as a scroll bar with up to three zoom buttons.
 * Scrolling, zooming and the setters pass their wishes through `Show` to `UpdateScrollBar`, which
 * limits them to the range, converts them to the bar's whole units, enables the buttons and fills
 * the bound variables. `OnScroll` converts the bar's position back. Code that sets the fields
 * directly must end in `UpdateScrollBar` too, as `MakeParts` and `RestoreState` do.
 */
#include "gui/controls/zoomer.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/button.h"
#include "gui/controls/help_text.h"
#include "gui/controls/scroll_bar.h"
#include "gui/draw/attributes.h"
#include "gui/window/layout.h"
#include "gui/window/window_state.h"

namespace {
/// The scroll bar counts in units, of which the range has this many.
constexpr int32_t kLastUnit = (1 << 30) - 1;
// Zooming in keeps 80% of the page; zooming out divides by the same factor, so one undoes the
// other unless a limit is met.
constexpr double kZoomFactor = 0.8;
/// How much of the page an arrow scrolls.
constexpr double kStep = 0.15;
}  // namespace

YZoomer::YZoomer(YControl* parentControl, const YString& name, YAxis axis, double minimum,
                 double maximum, uint8_t buttons, double minimumPageSize)
    : YControl(parentControl, name),
      minimum_(minimum),
      maximum_(maximum),
      minimumPageSize_(minimumPageSize),
      start_(minimum),
      pageSize_(maximum - minimum) {
  controlType = YControlType::Empty;
  tabStop = false;
  // Comes after the fields are set, because it ends by computing the scroll bar from them.
  MakeParts(axis, buttons);
  ApplyStyleDefaultSize();
}

void YZoomer::MakeParts(YAxis axis, uint8_t buttons) {
  DestroyChildren();
  // The buttons were just destroyed with the other children. Those that aren't made again stay
  // null, which `UpdateScrollBar` allows for; the scroll bar is always made.
  zoomIn_ = zoomOut_ = zoomDefault_ = nullptr;
  layoutRatioX = axis == YHorizontal ? 100 : 0;
  layoutRatioY = axis == YVertical ? 100 : 0;
  scrollBar_ = &AddChild<YScrollBar>("ScrollBar", axis);
  scrollBar_->OnNotify.AddHandler<&YZoomer::OnScroll>(*this);
  // The zoomer saves its own values and sets the bar from them, so the bar has no state to keep.
  scrollBar_->saveSubControlState = scrollBar_->enableSaveState = false;
  SetClientControl(scrollBar_);
  const auto add = [&](Buttons which, const YString& name, YStdIcon icon,
                       const YHandlerEntry<YOnClickParams>& handler) -> YButton* {
    if (!(buttons & which)) return nullptr;
    auto& button = AddChild<YButton>(name, YContentDataRef::FromStdIcon(icon), handler);
    button.controlType = YControlType::NoBackground;
    button.tabStop = false;
    button.useParentHelp = true;
    AddLayout<YLayoutSide>(axis == YHorizontal ? YLayoutSide::Right : YLayoutSide::Bottom)
        .AddControl(button);
    return &button;
  };
  using Entry = YHandlerEntry<YOnClickParams>;
  zoomDefault_ = add(ZoomDefaultButton, "ZoomDefault", YStdIcon::ZoomDefault,
                     Entry::To<&YZoomer::OnZoomDefault>(*this));
  zoomOut_ =
      add(ZoomOutButton, "ZoomOut", YStdIcon::ZoomOut, Entry::To<&YZoomer::OnZoomOut>(*this));
  zoomIn_ = add(ZoomInButton, "ZoomIn", YStdIcon::ZoomIn, Entry::To<&YZoomer::OnZoomIn>(*this));
  UpdateScrollBar(false);
}

// ---- What is shown

void YZoomer::SetParameters(double minimum, double maximum, double start, double pageSize,
                            bool notify) {
  const YControlLock lock(*this);
  minimum_ = minimum;
  maximum_ = maximum;
  Show(start, pageSize, notify);
}

void YZoomer::Show(double start, double pageSize, bool notify) {
  // Callers such as `SetParameters` may already hold this lock, and `UpdateScrollBar` takes it
  // once more, so it has to nest.
  const YControlLock lock(*this);
  start_ = start;
  pageSize_ = pageSize;
  UpdateScrollBar(notify);
}

void YZoomer::SetStart(double start, bool notify) {
  if (start != start_) Show(start, pageSize_, notify);
}

void YZoomer::SetLength(double pageSize, bool notify) {
  if (pageSize != pageSize_) Show(start_, pageSize, notify);
}

void YZoomer::SetZoom(double ratio, bool notify) {
  const double pageSize = (maximum_ - minimum_) * ratio;
  // Keeps the centre: in a range of 0 to 100 with start 20 and page 40, a ratio of 0.2 gives page
  // 20 and start 30, and the centre stays at 40.
  Show(start_ + (pageSize_ - pageSize) / 2, pageSize, notify);
}

void YZoomer::ZoomInAt(double value, bool notify) {
  // Keeps `value` at the same place in the page: for 50 with start 0 and page 100, the new start
  // is 10 and the page 80, so 50 is still in the middle. Near the ends of the range the limits may
  // shift it.
  Show(value - (value - start_) * kZoomFactor, pageSize_ * kZoomFactor, notify);
}

void YZoomer::ZoomOutAt(double value, bool notify) {
  Show(value - (value - start_) / kZoomFactor, pageSize_ / kZoomFactor, notify);
}

void YZoomer::ZoomDefault() {
  Show(minimum_, maximum_ - minimum_, true);
}

void YZoomer::ScrollBackward(bool notify) {
  SetStart(start_ - kStep * pageSize_, notify);
}

void YZoomer::ScrollForward(bool notify) {
  SetStart(start_ + kStep * pageSize_, notify);
}

void YZoomer::UpdateScrollBar(bool notify) {
  const YControlLock lock(*this);
  const double range = maximum_ - minimum_;
  // The page comes first because the last possible start depends on it. If the range is smaller
  // than the minimum page, the minimum page wins and the start falls back to `minimum_`;
  // `std::clamp` wouldn't allow such crossed limits.
  pageSize_ = std::max(minimumPageSize_, std::min(pageSize_, range));
  start_ = std::max(minimum_, std::min(start_, maximum_ - pageSize_));

  // An empty range uses a scale of 1 instead of dividing by zero.
  const double unitsPerValue = (std::abs(range) < 1e-50 ? 1 : 1 / range) * kLastUnit;
  const auto toUnits = [&](double length) {
    // Limited before the cast, since converting a double that doesn't fit an int32_t is undefined.
    return static_cast<int32_t>(std::clamp(length * unitsPerValue, 0.0, double{kLastUnit}));
  };
  // Adding half a unit rounds the page to the nearest unit, while the start is cut off. The page
  // takes at least one unit, however small it is.
  scrollBar_->SetParameters(0, kLastUnit, toUnits(start_ - minimum_),
                            std::max(toUnits(pageSize_ + 0.5 / unitsPerValue), 1));
  scrollBar_->increase = toUnits(kStep * pageSize_);

  const auto enable = [](YButton* button, bool on) {
    if (button) button->SetEnabled(on);
  };
  enable(zoomIn_, pageSize_ > minimumPageSize_);
  enable(zoomOut_, pageSize_ < range);
  enable(zoomDefault_, pageSize_ < range);
  // The bound variables get the limited values, even when nobody is notified.
  if (boundStart) *boundStart = start_;
  if (boundEnd) *boundEnd = start_ + pageSize_;
  // Without `notify` the view isn't repainted either.
  if (!notify) return;
  PostNotify();
  if (view) view->Invalidate();
}

void YZoomer::OnScroll(const YOnNotifyParams&) {
  // The range is a double, so the product is too, and the division loses no fraction. The last
  // unit stands for `maximum_`, but `Show` holds the start one page before it.
  Show(minimum_ + (maximum_ - minimum_) * scrollBar_->position / kLastUnit, pageSize_, true);
}

// ---- Properties, help and state

void YZoomer::LoadProperties(const YXMLItem& element) {
  YControl::LoadProperties(element);
  const YControlLock lock(*this);
  ReadAttribute(element, "mmin", minimum_);
  ReadAttribute(element, "mmax", maximum_);
  ReadAttribute(element, "minpagesize", minimumPageSize_);
  ReadAttribute(element, "pagesize", pageSize_);
  ReadAttribute(element, "position", start_);
  bool isVertical = true;
  ReadAttribute(element, "vertical", isVertical);
  // Rebuilds the parts for the loaded direction with all buttons, whatever the constructor was
  // given, and brings the loaded numbers within their limits.
  MakeParts(isVertical ? YVertical : YHorizontal, All);
}

void YZoomer::GetHelpDescription(YXMLItem& item) const {
  static constexpr const char* kLines[] = {
      "<control>Plus (+) button</control> zooms-in.",
      "<control>Minus (-) button</control> zooms-out.",
      ("<control>Slash (/) button</control> zooms to default ratio, which typically means full "
       "zoom-out.")};
  YControl::GetHelpDescription(item);
  YWriteHelp(
      {"Zoomer", "Zoomer provides a simple way to zoom and move in an enlargeable view. ", kLines},
      item);
}

bool YZoomer::SaveState(YXMLItem& item) {
  YControl::SaveState(item);
  const YSharedControlLock lock(*this);
  item.SetAttributeDouble("mmin", minimum_);
  item.SetAttributeDouble("mmax", maximum_);
  // The state calls the start "pos", while `LoadProperties` reads it as "position".
  item.SetAttributeDouble("pos", start_);
  item.SetAttributeDouble("pagesize", pageSize_);
  return true;
}

void YZoomer::RestoreState(const YXMLItem& item) {
  YControl::RestoreState(item);
  const YControlLock lock(*this);
  ReadAttribute(item, "mmin", minimum_);
  ReadAttribute(item, "mmax", maximum_);
  ReadAttribute(item, "pos", start_);
  ReadAttribute(item, "pagesize", pageSize_);
  // Runs after all four numbers are read, so the start and page are limited by the restored range.
  // Listeners aren't told.
  UpdateScrollBar(false);
}
