#pragma once

#include <span>

#include "gui/draw/color.h"

struct YContentData;

/// Fills a content with colours side by side: how presets of colours look. The width of each is one
/// before scaling by the style.
void YShowColors(YContentData& content, std::span<const YColor> colors, int32_t width);
