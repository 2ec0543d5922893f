#pragma once

#include "text/string.h"

class YControl;

/// Writes the help on a control and all that stands in it as a page for the browser, with the
/// pictures in the folder "images" beside it. Pictures that an older page under this name shows go
/// with that page. What fails is shown to the user.
void YGenerateDocumentation(YControl& control, const YString& path);

/// Writes the page among the user's data and returns its path. It throws what fails.
YString YSaveDocumentation(YControl& control);
/// Opens such a page, which it writes first unless that was done, and shows the user what fails.
void YOpenDocumentation(YControl& control, const YString& saved = {});
