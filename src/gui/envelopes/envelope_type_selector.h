#pragma once

#include <array>

#include "gui/controls/selector.h"
#include "gui/draw/alpha_mask.h"
#include "values/curve_names.h"

/// All kinds of curves that an envelope can have between two points, each as a small picture above
/// its name. The pictures are masks, which take the colour of what they lie on.
class YEnvelopeTypeSelector : public YSelector {
 public:
  YEnvelopeTypeSelector(YControl* parent, const YString& name, YEnvelopePointType type);

  YEnvelopePointType GetType() const { return static_cast<YEnvelopePointType>(GetSelected()); }

  void AdoptStyleSizes() override;

 private:
  void DrawPictures();

  std::array<YAlphaMask, std::size(kEnvelopePointTypeNames)> pictures_;
};
