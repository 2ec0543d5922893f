#pragma once

#include <string>

/// The folders that the desktop keeps for a user; each is empty when the system doesn't know it.
namespace PlatformFolders {

std::string GetHome();
/// Where programs keep a user's data.
std::string GetUserData();
/// Where programs keep data for all users: the first of these places that has the folder `name`, or
/// else the first.
std::string GetSharedData(const std::string& name);
/// A folder that users may move, by its key such as "DOCUMENTS".
std::string GetUserFolder(const std::string& key, const std::string& usualName);
std::string GetFonts();
std::string GetTemporary();

}  // namespace PlatformFolders
