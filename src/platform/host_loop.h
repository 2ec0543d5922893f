#pragma once

/// Does what waits in the loop of the program around us, and returns at once. A host would stand
/// still behind a modal window of ours otherwise, since that window's loop holds the host's thread.
///
/// Answers false where there is no loop to run: that of GTK and Qt is known, and other hosts go on
/// when ours has ended.
bool RunHostLoop();
