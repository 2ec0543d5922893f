#pragma once

#include <string>

/// The file that this code was loaded from: the plug-in's own, or the program's in a test.
std::string OwnLibraryPath();

/// A library that this one loads.
class LoadedLibrary {
 public:
  /// Loads nothing when the file can't be loaded.
  explicit LoadedLibrary(const std::string& path);
  ~LoadedLibrary();
  LoadedLibrary(const LoadedLibrary&) = delete;
  LoadedLibrary& operator=(const LoadedLibrary&) = delete;

  explicit operator bool() const { return handle_ != nullptr; }
  /// An exported function by its name, or null.
  void* Find(const char* name) const;

 private:
  void* handle_;
};
