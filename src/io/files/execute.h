#pragma once

#include "text/string.h"
#include "text/string_list.h"

/// Other programs, started for the user.
namespace YFile {

/// Runs a program, or opens a document with the application that the user has chosen for it.
/// Returns the exit code when asked to wait, otherwise 0. Throws when the file can't be started.
int32_t Execute(const YString& file, const YStringList& arguments = {},
                const YString& directory = {}, bool wait = false);

/// Opens a web address or a page on the disk in the browser. Nothing happens when there is none.
void ExecuteWWW(const YString& address);
/// Opens a new message in the user's mail program. Throws when there is none, which may take two
/// seconds to find out.
void ExecuteMail(const YString& address, const YString& subject = {});

}  // namespace YFile
