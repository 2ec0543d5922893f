#pragma once

#include <string_view>

/// The document data/ypresets.xml.
extern const std::string_view kBuiltInPresets;
