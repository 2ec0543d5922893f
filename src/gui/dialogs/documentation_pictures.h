#pragma once

#include "text/string.h"

class YBitmap;
class YCaptionButton;
class YControl;

/// Pictures for the documentation. Both save a PNG file in a folder under a name that is free
/// there, and return the name; it is empty when there is nothing to see.

/// Cuts the control out of a picture of its window. One that isn't wholly in view is drawn.
YString YSaveControlImage(YControl& control, const YBitmap& windowPicture, const YString& folder);
/// The same for a button in the control's caption. One that isn't on the screen is drawn.
YString YSaveCaptionButtonImage(const YControl& control, YCaptionButton& button,
                                const YBitmap& windowPicture, const YString& folder);
