#pragma once

#include <cstdint>

/// The system's number of the calling thread.
int32_t CurrentThreadId();

/// Gives a thread ordinary scheduling, `niceness` steps behind (or before) the process it lives in.
/// Steps before it need a right that most users lack: such a thread then runs like the process, or
/// stays as low as it is. Returns false when there is no such thread.
bool SetThreadNiceness(int32_t thread, int niceness);
