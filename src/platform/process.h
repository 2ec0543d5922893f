#pragma once

#include <string>
#include <vector>

/// Starts a program by its path, without a shell and without searching for it. It runs in
/// `directory` unless that is empty, inherits no open file and never stays behind as a dead child
/// of this process.
///
/// Returns false when there is no such program. `exitCode`, unless null, makes the call wait for
/// the program's end.
bool StartProgram(const std::vector<std::string>& arguments, const std::string& directory,
                  int* exitCode);

/// Opens a file or an address with the application that the user has chosen for it. Returns false
/// when the desktop offers no way to do that, or says so while the call waits.
bool OpenWithDefaultApplication(const std::string& file, const std::string& directory,
                                int* exitCode);

/// The same for a caller who wants to know whether it works, but doesn't wait until the user is
/// done: the answer takes two seconds at most.
bool TryDefaultApplication(const std::string& file);
