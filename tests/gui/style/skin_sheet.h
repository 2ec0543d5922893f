#pragma once

#include "gui/style/textured_style.h"

/// Draws every kind of control in every state onto one picture, for those who make skins.
YBitmap DrawSkinSheet(YTexturedStyle& style, double factor);
