#pragma once

#include "plugin/parameters/parameter_description.h"

/// Texts of the effect's own kinds of parameter; see `YParameterText`. Each reads back what it
/// shows.

/// "Mono" or percent.
YString WidthValueText(YParameterDescription& record, const YString& text);
/// Seconds as milliseconds.
YString DelayValueText(YParameterDescription& record, const YString& text);
/// "30% left", "center" or "30% right"; a number alone counts percent to the right.
YString PanoramaValueText(YParameterDescription& record, const YString& text);
