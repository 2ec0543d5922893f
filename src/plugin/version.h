#pragma once

#include <cstdint>

/// The product's version, as hosts show it and as it stands in the settings.
inline constexpr int32_t kMajorVersion = 7;
inline constexpr int32_t kMinorVersion = 10;
inline constexpr int32_t kSettingsVersion = kMajorVersion << 16 | kMinorVersion << 8;
