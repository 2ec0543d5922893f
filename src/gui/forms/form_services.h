#pragma once

#include "gui/dialogs/standard_services.h"

/// The services of programs whose windows may be described by documents: they know every kind of
/// control, layout and value by name.
class YFormServices : public YStandardServices {
 public:
  void LoadChildren(YControl& owner, const YXMLItem& element, bool addToLayout) override;
  std::unique_ptr<YValue> LoadValue(const YXMLItem& element) override;
};
