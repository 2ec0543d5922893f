#include "plugin/parameters/parameter_glides.h"

#include <cmath>

#include "text/exception.h"

void YParameterGlides::Build(const std::vector<YAutomationAdapter*>& adapters) {
  glides_.clear();
  for (YAutomationAdapter* adapter : adapters) {
    for (int32_t sub = 0; sub < adapter->parameterCount; ++sub) {
      if (adapter->IsInterpolated(sub)) glides_.push_back({adapter, sub});
    }
  }
  Skip();
}

void YParameterGlides::Skip() {
  for (Glide& glide : glides_) glide.start = glide.adapter->GetValue(glide.sub);
}

bool YParameterGlides::Prepare(int32_t frames) {
  return guarded("YAudioPlugin::InterpolationPrepare", false, [&] {
    bool any = false;
    for (Glide& glide : glides_) {
      glide.target = glide.adapter->GetValue(glide.sub);
      glide.active = frames > 1 && std::abs(glide.target - glide.start) > 1e-5;
      if (!glide.active) {
        glide.start = glide.target;
        continue;
      }
      any = true;
      glide.step = (glide.target - glide.start) / frames;
      glide.current = glide.start;
      glide.adapter->SetInterpolated(glide.sub, true);
      glide.adapter->SetGlidingValue(glide.sub, glide.current);
    }
    return any;
  });
}

void YParameterGlides::Advance(int32_t frames) {
  guarded("YAudioPlugin::InterpolationProcess", [&] {
    for (Glide& glide : glides_) {
      if (!glide.active) continue;
      glide.current += frames * glide.step;
      glide.adapter->SetGlidingValue(glide.sub, glide.current);
    }
  });
}

void YParameterGlides::Finish() {
  guarded("YAudioPlugin::InterpolationFinish", [&] {
    for (Glide& glide : glides_) {
      if (!glide.active) continue;
      glide.start = glide.target;
      glide.adapter->SetInterpolated(glide.sub, false);
    }
  });
}
