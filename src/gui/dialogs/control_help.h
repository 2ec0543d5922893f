#pragma once

#include "text/string.h"

class YControl;

/// What the help on a control is about: the control itself, the one that it is the label of, or the
/// one above with whose help these are explained.
YControl& YGetHelpSubject(YControl& control);

/// The help on a control as markup: its own text, those of its caption buttons and of the controls
/// in it, and how controls of its type are used. Empty when nobody has written any.
///
/// A control with `useParentHelp` is explained with the controls around it, whose texts take the
/// place of its own.
YString YMakeControlHelp(YControl& control);

/// The texts of caption buttons and of the controls within, each in a paragraph.
YString YCollectSubControlHelp(const YControl& control);
