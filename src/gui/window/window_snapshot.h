#pragma once

class YControl;

/// Saves a picture of the control's window among the user's documents, under the next free number.
/// A failure is shown to the user.
void SaveWindowSnapshot(YControl& control);
