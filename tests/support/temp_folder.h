/*
 * Gives a test a fresh folder under the system's temporary one and reads or writes files in it by
 * name.
 */
#pragma once

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "text/string.h"

/// A folder of its own for a test, deleted at the end.
class TempFolder {
 public:
  TempFolder() {
    std::string pattern = std::filesystem::temp_directory_path() / "ycorvane-XXXXXX";
    // mkdtemp fills in the six X's in place and makes the folder; path_ then copies the name out
    // of the local pattern.
    path_ = mkdtemp(pattern.data());
  }
  ~TempFolder() { std::filesystem::remove_all(path_); }
  TempFolder(const TempFolder&) = delete;
  TempFolder& operator=(const TempFolder&) = delete;

  YString operator/(const std::string& name) const {
    return YString::FromUTF8((path_ / name).native());
  }
  const std::filesystem::path& Path() const { return path_; }

  std::string Read(const std::string& name) const {
    std::ifstream file(path_ / name, std::ios::binary);
    // A file that cannot be opened reads as empty.
    return {std::istreambuf_iterator<char>(file), {}};
  }
  void Write(const std::string& name, const std::string& bytes) const {
    std::ofstream(path_ / name, std::ios::binary) << bytes;
  }

 private:
  std::filesystem::path path_;
};
