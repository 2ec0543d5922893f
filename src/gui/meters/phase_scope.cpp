/*
 * Carries sound from the audio thread into a fading cloud of points and paints that with an
 * ellipse around it. AddFrames puts frames into a queue and asks for a repaint; Actualise moves
 * them block by block into the cloud, which painting only reads. In return hasFaded_ tells the
 * audio thread when silence needn't be queued any more.
 */
#include "gui/meters/phase_scope.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "gui/controls/switcher.h"
#include "gui/draw/bitmap_drawer.h"
#include "gui/window/layout.h"
#include "values/unit_values.h"

YAudioPhaseScope::YAudioPhaseScope(YControl* parentControl, const YString& name)
    : YAudioPhaseScopeBase(parentControl, name) {
  AddLayout<YLayoutTop>();
  AddSetting("Attack", cloud_.attack,
             Translate("<name>Attack</name> defines how slowly the points of the scope appear."));
  AddSetting("Release", cloud_.release,
             Translate("<name>Release</name> defines how slowly the points fade. It changes the "
                       "picture only, not the sound."));
}

void YAudioPhaseScope::AddSetting(const YString& name, double& variable,
                                  const YString& settingHelp) {
  // The value works on the cloud's own variable, so a change counts from the next block that is
  // added.
  auto& button = AddChild<YValueButton>(name, std::make_unique<YValuePercents>(&variable));
  button.controlType = YControlType::Edit;
  button.help = settingHelp;
  button.layoutRatioX = 100;
  button.layoutRatioY = 0;
  button.ApplyStyleDefaultSize();
  YContentDataRef label = YContentDataRef::FromText(Translate(name));
  label.MakeUnique().borderX = 0;
  YStatic::CreateLabel(*this, label, button);
}

void YAudioPhaseScope::SetSampleRate(double rate) {
  constexpr double kShownRate = 48000;
  // A rate of 96000 gives 2, so every second frame counts. 44100 gives 1, and the lower limit
  // keeps 22050 from giving 0.
  every_ = std::max(static_cast<int>(std::lround(rate / kShownRate)), 1);
}

void YAudioPhaseScope::AddFrames(const float* left, const float* right, int count, float peak) {
  // Once all has faded, a pause costs nothing. The last sounds need a whole block to be shown.
  const bool isSilent = peak < YPhaseCloud::kSilence;
  const int block = YPhaseCloud::kBlock * every_;
  // The count stops at a whole block, so it can't overflow in a long pause and the comparison
  // below can ask for equality.
  silentFrames_ = isSilent ? std::min(silentFrames_ + count, block) : 0;
  // Silence alone isn't enough: points fade only when blocks are added, so silent frames are
  // queued until nothing is left to see.
  if (silentFrames_ == block && hasFaded_) return;
  queue_.Write(left, right, count, every_);
  invalidator_.InvalidateAll();
}

void YAudioPhaseScope::Actualise() {
  std::array<float, YPhaseCloud::kBlock> left, right;
  while (queue_.Read(left.data(), right.data(), YPhaseCloud::kBlock)) {
    cloud_.Add(left.data(), right.data());
  }
  hasFaded_ = cloud_.HasFaded();
  Invalidate();
}

void YAudioPhaseScope::PaintContent(YDrawer& drawer) {
  YAudioPhaseScopeBase::PaintContent(drawer);
  const YDrawerClipGuard clip(drawer, clientRect);
  // There is no ellipse when all points are too pale to count.
  if (const auto ellipse = cloud_.FitEllipse()) DrawEllipse(drawer, *ellipse);
}

bool YAudioPhaseScope::RenderBitmap(YColor ink) {
  YDrawerToYBitmap::CreateBitmap(picture_, {YPhaseCloud::kSize, YPhaseCloud::kSize});
  YColor* pixel = picture_.Pixels();
  // The cloud gives its points row by row, in the order of the pixels, so the bitmap must have
  // exactly its size.
  for (const float point : cloud_.GetPoints()) {
    *pixel++ = ink.WithAlpha(static_cast<uint8_t>(point * ink.alpha));
  }
  // Unlike the base class it needs no recording, and the ground is drawn even when the cloud is
  // empty.
  return true;
}

void YAudioPhaseScope::DrawEllipse(YDrawer& drawer, const YPhaseCloud::Ellipse& ellipse) const {
  const YRect& area = clientRect;
  // Maps the first and last column of the cloud to the edges: a width of 513 gives a scale of 2,
  // and column 256 lands 512 pixels from the left.
  const double scaleX = (area.Width() - 1.0) / (YPhaseCloud::kSize - 1);
  const double scaleY = (area.Height() - 1.0) / (YPhaseCloud::kSize - 1);
  const auto at = [&](double along, double across) {
    const auto& [center, axis, side] = ellipse;
    return YPointF{area.left + (center.x + along * axis.x + across * side.x) * scaleX,
                   area.top + (center.y + along * axis.y + across * side.y) * scaleY};
  };

  const YColor color = drawer.GetStdColor(YStdColor::Red);
  constexpr int kCorners = 100;
  drawer.MoveToF(at(1, 0));
  // The last corner is the first one again, which closes the line.
  for (int i = 1; i <= kCorners; ++i) {
    const double angle = i * 2 * std::numbers::pi / kCorners;
    drawer.LineToF(at(std::cos(angle), std::sin(angle)), color, YColorOp::AlphaBlend);
  }
  // The long axis goes on to the edges.
  drawer.MoveToF(at(10, 0));
  // What goes beyond the control is cut off by the clipping in PaintContent.
  drawer.LineToF(at(-10, 0), color, YColorOp::AlphaBlend);
  const int32_t radius = std::max(3, drawer.ScaleX(3));
  for (const int end : {1, -1}) {
    const YPointF place = at(end, 0);
    drawer.FillCircle(
        {static_cast<int32_t>(std::lround(place.x)), static_cast<int32_t>(std::lround(place.y))},
        radius, drawer.GetStdColor(YStdColor::Shape), YColorOp::AlphaBlend);
  }
}
