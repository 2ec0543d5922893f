/*
 * Moves parameters in straight lines to new values while a block is processed in parts. `Begin`
 * picks the targets, `Advance` hands out the value reached before each part, and `Finish` gives
 * the adapters their own values back. Whatever is left of a glide waits in `rest` and `current`
 * for the next `Begin`.
 */
#include "plugin/parameters/parameter_glides.h"

#include <algorithm>
#include <cmath>

#include "text/exception.h"

namespace {

constexpr double kDuration = 0.02;

/// How far automation may go in that time and still be followed at once.
constexpr double kSteepest = 0.25;

constexpr double kInaudible = 1e-5;

}  // namespace

void YParameterGlides::Build(const std::vector<YAutomationAdapter*>& adapters) {
  glides_.clear();
  for (YAutomationAdapter* adapter : adapters) {
    for (int32_t sub = 0; sub < adapter->parameterCount; ++sub) {
      if (adapter->IsInterpolated(sub)) glides_.push_back({adapter, sub});
    }
  }
  // Without this, the first block would let each parameter glide up from 0.
  Skip();
}

void YParameterGlides::Skip() {
  for (Glide& glide : glides_) {
    const double value = glide.adapter->GetValue(glide.sub);
    glide = {glide.adapter, glide.sub, value, value};
  }
}

void YParameterGlides::Glide::SetTarget(double value, int32_t frames, double sampleRate) {
  const bool follows = changed;
  // The comparison is with the target, which small changes leave alone, so a slow drift adds up
  // until it counts.
  changed = std::abs(value - target) > kInaudible;
  if (!changed) return;
  // At 48000 Hz a first change takes 960 frames. If the next block brings another, 0.05 away, that
  // needs only 192, so a block of 256 frames sets the length and the glide ends with it.
  const double part = follows ? std::min(std::abs(value - current) / kSteepest, 1.0) : 1;
  target = value;
  rest = std::max(frames, static_cast<int32_t>(part * kDuration * sampleRate));
}

void YParameterGlides::Glide::Move(int32_t frames) {
  // A `rest` of 0 takes the other branch, which avoids dividing by it.
  if (frames < rest) {
    current += (target - current) * frames / rest;
    rest -= frames;
  } else {
    current = target;
    rest = 0;
  }
}

void YParameterGlides::Begin(int32_t frames, int32_t longestPart, double sampleRate) {
  guarded("YAudioPlugin::InterpolationPrepare", [&] {
    // In one step, a glide would only come late.
    if (longestPart >= frames && frames >= kDuration * sampleRate) return Skip();
    for (Glide& glide : glides_) {
      glide.SetTarget(glide.adapter->GetValue(glide.sub), frames, sampleRate);
      glide.active = glide.rest > 0;
      if (glide.active) glide.adapter->SetInterpolated(glide.sub, true);
    }
  });
}

bool YParameterGlides::Advance(int32_t frames) {
  return guarded("YAudioPlugin::InterpolationProcess", false, [&] {
    bool any = false;
    for (Glide& glide : glides_) {
      if (!glide.active) continue;
      glide.Move(frames);
      glide.adapter->SetGlidingValue(glide.sub, glide.current);
      // A glide that has arrived no longer counts here, but stays active and supplies its target
      // until `Finish`.
      any |= glide.rest > 0;
    }
    return any;
  });
}

void YParameterGlides::Finish(int32_t frames) {
  guarded("YAudioPlugin::InterpolationFinish", [&] {
    for (Glide& glide : glides_) {
      if (!glide.active) continue;
      glide.Move(frames);
      glide.adapter->SetInterpolated(glide.sub, false);
    }
  });
}
