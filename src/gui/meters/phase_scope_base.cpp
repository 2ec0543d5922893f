/*
 * Paints a stretch of a stereo recording as a picture of its stereo field. PaintContent has the
 * virtual RenderBitmap fill picture_, then draws the guide lines and blends the picture over them.
 * A derived class replaces only the source of the points and keeps the rest. The recording belongs
 * to the owner and is read anew with each painting.
 */
#include "gui/meters/phase_scope_base.h"

#include <algorithm>
#include <cmath>

#include "dsp/audiofile/sample_buffer.h"
#include "gui/draw/bitmap_drawer.h"
#include "gui/draw/text_flags.h"
#include "gui/meters/phase_cloud.h"
#include "vector/array.h"

YAudioPhaseScopeBase::YAudioPhaseScopeBase(YControl* parentControl, const YString& name)
    : YControl(parentControl, name) {
  tabStop = false;
  layoutRatioX = layoutRatioY = 0;
  layoutPlacement = YAlignCenter;
  minClientWidth = minClientHeight = YPhaseCloud::kSize;
  ApplyStyleDefaultSize();
}

void YAudioPhaseScopeBase::PaintContent(YDrawer& drawer) {
  // Comes first, because without points the ground is left out as well.
  if (!RenderBitmap(drawer.GetStdColor(YStdColor::Shape))) return;
  const YDrawerClipGuard clip(drawer, clientRect);
  DrawGround(drawer);
  drawer.StretchBlt(clientRect, picture_, picture_.Bounds(), 255, YColorOp::AlphaBlend);
}

void YAudioPhaseScopeBase::DrawGround(YDrawer& drawer) const {
  const YColor color = drawer.GetStdColor(YStdColor::Shape).Inverted().Weakened(80);
  const auto draw = [&](YPoint from, YPoint to) {
    drawer.MoveTo(from);
    drawer.LineTo(to, color, YColorOp::AlphaBlend);
  };
  // Where only one of the channels sounds.
  const YRect& area = clientRect;
  const YPoint border = {area.Width() / 6, area.Height() / 6};
  const YRect inner = area.Shrunk(border);
  // With the left channel alone, sum and difference have the same size but opposite signs, which
  // gives the diagonal from the upper left. The right one alone gives the other.
  draw(inner.TopLeft(), {inner.right, inner.bottom});
  draw({inner.left, inner.bottom}, {inner.right, inner.top});
  const int32_t middle = (area.left + area.right) / 2;
  // Equal channels have no difference and fall on this line.
  draw({middle, area.top}, {middle, area.bottom});

  YFont& letters = drawer.GetStdFont(YStdFont::Large2);
  drawer.AlignedTextOut(letters, {area.left, area.top, inner.left, inner.top}, "L",
                        YTextRight | YTextSingleLine, color, YColorOp::AlphaBlend);
  drawer.AlignedTextOut(letters, {inner.right, area.top, area.right, inner.top}, "R",
                        YTextLeft | YTextSingleLine, color, YColorOp::AlphaBlend);
}

bool YAudioPhaseScopeBase::RenderBitmap(YColor ink) {
  // Released before the checks, so that no old picture is kept when there is nothing to show.
  picture_.Release();
  if (!sound || sound->ChannelCount() != 2 || sound->Length() == 0) return false;
  constexpr int32_t kSize = YPhaseCloud::kSize;
  constexpr int32_t kMiddle = (kSize - 1) / 2;
  constexpr int32_t kRadius = kSize / 2 - 1;
  YDrawerToYBitmap::CreateBitmap(picture_, {kSize, kSize});
  YColor* const pixels = picture_.Pixels();

  const int32_t last = sound->Length() - 1;
  // The last frame of the range is included, hence the 1. The default of rangeEnd is cut to the
  // end of the recording.
  const int32_t end = std::clamp(rangeEnd, 0, last) + 1;
  int32_t start = std::clamp(rangeStart, 0, last);
  // A start behind the end would give zero or less; the loop then draws nothing, but the division
  // below needs a positive number.
  const int64_t shown = std::max(end - start, 1);
  // The more frames, the paler each one: 10000 frames give 206, a million give 2, and about 8000
  // or fewer the full 255.
  const double strength = std::clamp<double>(kRadius * kRadius * 128 / shown, 1, 255);
  // Each run fills the picture; those that are quiet are only paler.
  constexpr int32_t kRun = 10240;
  for (; start < end; start += kRun) {
    const int32_t count = std::min(kRun, end - start);
    const float* const left = sound->Channel(0) + start;
    const float* const right = sound->Channel(1) + start;
    constexpr float kSilence = 1e-10f;
    const double peak = std::max({MaxAbsArray(left, count), MaxAbsArray(right, count), kSilence});
    // Neither sum nor difference exceeds twice the peak, so points stay within kRadius of the
    // middle.
    const double scale = kRadius / (2 * peak);
    const double gain = peak > kSilence ? std::min(std::sqrt(peak), 1.0) : 0.1;
    // At least 2, or single points of long or quiet ranges would vanish. A peak of 0.25 halves the
    // strength.
    const auto alpha = static_cast<int32_t>(std::clamp(strength * gain, 2.0, 255.0));
    for (int32_t i = 0; i < count; ++i) {
      const double x = kMiddle + scale * (right[i] - left[i]);
      const double y = kMiddle - scale * (left[i] + right[i]);
      // Files of floating-point samples may hold some that are no number.
      if (!(x >= 0 && x < kSize && y >= 0 && y < kSize)) continue;
      YColor& pixel = pixels[static_cast<int32_t>(y) * kSize + static_cast<int32_t>(x)];
      // Frames that meet in a pixel add up. The sum is capped before the cast, which would wrap
      // round.
      pixel = ink.WithAlpha(static_cast<uint8_t>(std::min(pixel.alpha + alpha, 255)));
    }
  }
  return true;
}
